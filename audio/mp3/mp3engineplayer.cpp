/*
 * Turns an MP3 file in memory into 16-bit samples, at most one MP3 frame per Read. Open finds the
 * frames, the gain and the range from `position` to `end`, in which 0 is the first sample after
 * the encoder's lead. Read returns silence before 0; from there on it has DecodeUpTo bring the
 * decoder to the right frame, then applies gain and dither. An empty result means the end.
 */
#include "audio/mp3/mp3engineplayer.h"

#include <algorithm>
#include <cmath>

bool Mp3EnginePlayer::Open(std::vector<uint8_t> bytes, double startSeconds, double lengthSeconds)
{
    file = std::move(bytes);
    layout = Mp3Layout(file);
    // An empty range makes Read return nothing if Open fails below.
    position = end = 0;
    framesDecoded = 0;
    if (layout.frames.empty() || !driver.Open()) return false;
    const Mp3Frame first = layout.First();
    // Two channels that have nothing to do with each other, such as two languages: the first is played.
    format = {first.IsDualChannel() ? 1 : first.Channels(), 16, first.SampleRate()};
    // Limits the amplification to 18 decibels, a factor of about 7.9.
    gain = float(std::pow(10, std::min(Id3VolumeAdjustment(layout.head), 18.0) / 20));
    const auto samples = [&](double seconds) {
        // The limits keep the product well within 64 bits. A negative start is allowed: -0.5
        // seconds at 44100 Hz gives 22050 samples of silence.
        return std::llround(std::clamp(seconds, -1e9, 1e9) * format.sampleRate);
    };
    position = samples(startSeconds);
    end = std::ssize(layout.frames) * first.Samples() - layout.LeadSamples() - layout.TailSamples();
    // Without a positive length, the sound plays to its end.
    if (lengthSeconds > 0) end = std::min<int64_t>(end, position + samples(lengthSeconds));
    return true;
}

std::vector<int16_t> Mp3EnginePlayer::Read()
{
    if (position >= end) return {};
    const int64_t frameSamples = layout.First().Samples(), inStream = position + layout.LeadSamples();
    // With 1152 samples per frame, sample 3000 of the stream is number 696 of frame 2, and this
    // call returns at most the remaining 456.
    const size_t first = position < 0 ? 0 : size_t(inStream % frameSamples);
    // Silence ends exactly at 0, so no block mixes it with decoded sound.
    const int64_t left = (position < 0 ? std::min<int64_t>(end, 0) : end) - position;
    const size_t count = size_t(std::min(left, frameSamples - int64_t(first)));
    const size_t channels = size_t(format.channels);
    std::vector<int16_t> samples(count * channels);
    if (position >= 0) {
        DecodeUpTo(size_t(inStream / frameSamples));
        for (size_t channel = 0; channel < channels; ++channel) {
            const std::span<const float> decoded = driver.Samples(int(channel));
            // A damaged frame leaves zeros in its place, which keeps the timing of what follows.
            if (decoded.size() < first + count) continue;
            Dither dither = dithers[channel];
            for (size_t i = 0; i < count; ++i)
                samples[i * channels + channel] = dither(gain * decoded[first + i]);
            // Carries the rounding errors over to the next block of this channel.
            dithers[channel] = dither;
        }
    }
    position += int64_t(count);
    return samples;
}

// A frame builds on those before it, of which the decoder must hear the last ones.
void Mp3EnginePlayer::DecodeUpTo(size_t frame)
{
    constexpr size_t runUp = 32;
    // After a jump to frame 100, decoding starts at 68. It never goes back, and if `frame` is
    // already decoded, the driver still holds its samples.
    framesDecoded = std::max(framesDecoded, frame - std::min(frame, runUp));
    while (framesDecoded <= frame) driver.Decode(layout.frames[framesDecoded++]);
}

inline int16_t Mp3EnginePlayer::Dither::operator()(float value)
{
    constexpr int32_t one = 1 << 28, lostBits = 13, lost = (1 << lostBits) - 1;
    const int32_t before = int32_t(random & lost);
    random = random * 1664525 + 1013904223;
    // The difference of two successive random numbers, plus half a step for rounding.
    const int32_t noise = int32_t(random & lost) - before + (lost + 1) / 2;
    const int32_t exact = int32_t(std::min(std::max(-2.0f * one, value * one), 2.0f * one));
    const int32_t shaped = exact + errors[2] - errors[1] + errors[0], rounded = (shaped + noise) & ~lost;
    errors[2] = errors[1];
    errors[1] = errors[0] >> 1;
    errors[0] = shaped - rounded; // without what is clipped, which no later sample could make up for
    // Of 28 fractional bits, 15 remain, so full scale becomes 32768 and has to be limited to
    // 32767.
    return int16_t(std::clamp(rounded >> lostBits, INT16_MIN, INT16_MAX));
}
