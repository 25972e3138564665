/*
 * Decodes the sounds of a film that aren't alternatives of others and mixes them into one stereo
 * stream. Read takes finished samples from the mix, which calls Add for more blocks as it needs
 * them. Because the mix reads ahead, `framesLeft` and `hasEnded` connect the two, so that Read can
 * tell real sound from the silence behind it.
 */
#include "audio/filmsoundreader.h"

#include <cmath>

#include "media/engine/libraries.h"
#include "media/mediaprobes.h"
#include "media/repeatedsounds.h"

bool FilmSoundReader::Open(const CString& path)
{
    if (InitFFmpegLibraries() != 0) return false;
    MediaInfo info;
    std::vector<AudioStreamInfo> sounds;
    std::vector<VideoStreamInfo> video;
    ProbeMediaInfo(path, info, sounds, video);
    MarkRepeatedSounds(path, info.lengthMs, sounds);
    for (const AudioStreamInfo& each : sounds)
        if (!each.isAlternative) {
            sources.emplace_back().stream = each.streamIndex;
            if (sources.back().sound.OpenInput(path, Format.sampleRate, Format.channels) < 0)
                sources.pop_back();
        }
    return !sources.empty();
}

std::vector<int16_t> FilmSoundReader::Read(int64_t fromMs, int64_t lengthMs)
{
    // `next` starts at -1, so the first call from 0 also comes here and creates the mix. A jump
    // needs a new mix, because the old one still holds sound from the former position.
    if (fromMs != next) {
        for (Source& source : sources) source.sound.SeekDecode(fromMs * 1000);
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
    size_t longest = 0;
    for (Source& source : sources) {
        std::vector<int16_t> samples;
        source.sound.DecodeAudioRange(source.stream, frames * 1'000'000 / Format.sampleRate, samples);
        longest = std::max(longest, samples.size());
        const double gain = source.sound.GainOfPlayers();
        // A sound that ends early just adds nothing to the rest of the block.
        for (size_t i = 0; i < std::min(samples.size(), sums.size()); ++i)
            sums[i] += int32_t(std::lround(samples[i] * gain));
    }
    // Only a block to which no source contributes is the end, so the longest sound decides.
    hasEnded = longest == 0;
    framesLeft += int64_t(longest) / Format.channels;
}
