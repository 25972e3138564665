#include "audio/filmsoundreader.h"

#include <cmath>

#include "media/engine/libraries.h"

bool FilmSoundReader::Open(const CString& path)
{
    return InitFFmpegLibraries() == 0 && sound.OpenInput(path, Format.sampleRate, Format.channels) >= 0;
}

std::vector<int16_t> FilmSoundReader::Read(int64_t fromMs, int64_t lengthMs)
{
    if (fromMs != next) {
        sound.SeekDecode(fromMs * 1000);
        framesLeft = 0;
        hasEnded = false;
        mix.emplace(Format, 0, [this](std::span<int32_t> sums, int64_t) { Add(sums); });
    }
    next = fromMs + lengthMs;
    const int64_t frames = Format.sampleRate * lengthMs / 1000;
    std::vector<int16_t> samples;
    if (!hasEnded || framesLeft > 0) samples = mix->Take(frames);
    // The mix adds silence after the end.
    if (hasEnded) samples.resize(size_t(std::clamp<int64_t>(framesLeft, 0, frames)) * Format.channels);
    framesLeft -= frames;
    return samples;
}

void FilmSoundReader::Add(std::span<int32_t> sums)
{
    const int64_t frames = int64_t(sums.size()) / Format.channels;
    std::vector<int16_t> samples;
    sound.DecodeAudioRange(-1, frames * 1'000'000 / Format.sampleRate, samples);
    hasEnded = samples.empty();
    framesLeft += int64_t(samples.size()) / Format.channels;
    const double gain = sound.GainOfPlayers();
    for (size_t i = 0; i < std::min(samples.size(), sums.size()); ++i)
        sums[i] = int32_t(std::lround(samples[i] * gain));
}
