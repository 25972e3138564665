/*
 * Turns a range of seconds into 16-bit samples. Positions count samples of the sound: 0 is the
 * first one after the delays of encoder and decoder, and negative ones are silence. Open sets the
 * range, and each Read returns at most the rest of one frame, for which DecodeUpTo brings the
 * decoder forward.
 */
#include "audio/mp3/mp3reader.h"

#include <algorithm>
#include <cmath>

#include "audio/mp3/id3fields.h"

namespace {

int16_t Rounded(float sample, Dither& dither)
{
    // Clamping is needed because the gain can push a sample beyond 16 bits, where the conversion
    // would wrap around.
    constexpr int lostBits = 13;
    return int16_t(std::clamp(dither(FixedSample(sample), lostBits) >> lostBits, int32_t(INT16_MIN),
                              int32_t(INT16_MAX)));
}

} // namespace

bool Mp3Reader::Open(std::vector<uint8_t> bytes, double startSeconds, double lengthSeconds)
{
    file = std::move(bytes);
    // The layout refers to the bytes in `file`, so they must be in place first.
    layout = Mp3Layout(file);
    position = end = 0;
    framesDecoded = 0;
    if (layout.frames.empty() || !decoder.Open()) return false;
    const Mp3Frame first = layout.First();
    // If the channels are independent, such as two languages, only the first one is played.
    format = {first.IsDualChannel() ? 1 : first.Channels(), 16, first.SampleRate()};
    // Decibels become a factor: 6 gives about 2, and the limit of 18 gives about 7.9.
    gain = float(std::pow(10, std::min(Id3VolumeAdjustment(layout.head), 18.0) / 20));
    const auto samples = [&](double seconds) {
        return std::llround(std::clamp(seconds, -1e9, 1e9) * format.sampleRate);
    };
    position = samples(startSeconds);
    // 100 frames of 1152 samples, with 1105 before and 471 after the sound, leave 113624.
    end = std::ssize(layout.frames) * first.Samples() - layout.LeadSamples() - layout.TailSamples();
    if (lengthSeconds > 0) end = std::min<int64_t>(end, position + samples(lengthSeconds));
    return true;
}

std::vector<int16_t> Mp3Reader::Read()
{
    if (position >= end) return {};
    const int64_t frameSamples = layout.First().Samples(), inStream = position + layout.LeadSamples();
    const size_t first = position < 0 ? 0 : size_t(inStream % frameSamples);
    const int64_t left = (position < 0 ? std::min<int64_t>(end, 0) : end) - position;
    // With 1105 lead samples, the call at position 0 returns the last 47 samples of frame 0, and
    // the next one starts with frame 1.
    const size_t count = size_t(std::min(left, frameSamples - int64_t(first)));
    const size_t channels = size_t(format.channels);
    std::vector<int16_t> samples(count * channels);
    if (position >= 0) {
        DecodeUpTo(size_t(inStream / frameSamples));
        for (size_t channel = 0; channel < channels; ++channel) {
            const std::span<const float> decoded = decoder.Samples(int(channel));
            if (decoded.size() < first + count) continue;
            Dither dither = dithers[channel];
            for (size_t i = 0; i < count; ++i)
                samples[i * channels + channel] = Rounded(gain * decoded[first + i], dither);
            dithers[channel] = dither;
        }
    }
    position += int64_t(count);
    return samples;
}

// A frame depends on the previous ones, so decoding starts some frames earlier.
void Mp3Reader::DecodeUpTo(size_t frame)
{
    constexpr size_t runUp = 32;
    // A jump to frame 100 starts at 68. When reading on, framesDecoded is already higher, so just
    // the next frame is decoded.
    framesDecoded = std::max(framesDecoded, frame - std::min(frame, runUp));
    while (framesDecoded <= frame) decoder.Decode(layout.frames[framesDecoded++]);
}
