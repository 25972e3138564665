/*
 * Does the arithmetic on raw samples: mixing, changing the volume, and converting rate and
 * channels. The byte version of MixSamples puts 16-bit samples together and passes them to the
 * same Mixed as the int16_t version. ScaleSamples and Converted calculate in floating point and
 * clamp before they go back to integers.
 */
#include "audio/samples.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// Returns 1 for silence and 0 for the loudest sample.
float Headroom(int16_t sample)
{
    return float(32768 - std::abs(sample)) / 32768;
}

int16_t Mixed(int16_t one, int16_t other)
{
    // A product above 0.25 means that the headrooms add up to more than 1, so the sum of the
    // samples stays within 16 bits. 16384 and 16000 give 0.5 * 0.512 = 0.256 and are added to
    // 32384. Twice 16384 gives exactly 0.25, and one of them is kept.
    if (Headroom(one) * Headroom(other) > 0.25f) return int16_t(one + other);
    return std::abs(other) > std::abs(one) ? other : one;
}

uint8_t Mixed(uint8_t one, uint8_t other)
{
    constexpr float gain = 1.30103f;
    return uint8_t(std::min(float((one + other) >> 1) * gain, 255.f));
}

} // namespace

void MixSamples(std::span<int16_t> mix, std::span<const int16_t> other)
{
    for (size_t i = 0; i < std::min(mix.size(), other.size()); ++i) mix[i] = Mixed(mix[i], other[i]);
}

void MixSamples(std::span<uint8_t> mix, std::span<const uint8_t> other, int bits)
{
    const size_t bytes = std::min(mix.size(), other.size());
    for (size_t i = 0; bits == 8 && i < bytes; ++i) mix[i] = Mixed(mix[i], other[i]);
    // An odd byte at the end stays as it is.
    for (size_t i = 0; bits == 16 && i + 1 < bytes; i += 2) {
        const int16_t mixed = Mixed(int16_t(mix[i] | mix[i + 1] << 8), int16_t(other[i] | other[i + 1] << 8));
        std::memcpy(&mix[i], &mixed, 2);
    }
}

void ScaleSamples(std::span<uint8_t> samples, int bits, float gain)
{
    const size_t size = size_t(bits / 8);
    const int64_t limit = int64_t{1} << (bits - 1);
    // Inverting this bit converts between signed and unsigned samples.
    const uint32_t sign = bits == 8 ? 0 : uint32_t(limit);
    for (size_t at = 0; at + size <= samples.size(); at += size) {
        uint32_t stored = 0;
        std::memcpy(&stored, &samples[at], size);
        // With 8 bits, 192 is 64 above silence. A gain of 3 makes that 192, which is clamped to
        // 127 and stored as 255.
        const double scaled = double((stored ^ sign) - limit) * gain;
        stored = uint32_t(std::llround(std::clamp(scaled, double(-limit), double(limit - 1))) + limit) ^ sign;
        std::memcpy(&samples[at], &stored, size);
    }
}

// Draws a curve through four samples. Straight lines would make a voice dull and add a metallic sound.
std::vector<int16_t> Converted(const SoundRange& range, int rate, int channels, int64_t first, int64_t end)
{
    const auto& [own, start, source] = range;
    const int64_t there = std::ssize(source) / own.channels;
    // Mono is copied to both channels, and stereo is mixed to mono.
    const auto sample = [&](int64_t frame, int channel) {
        // Before the first and after the last frame, the curve uses that frame again.
        const int16_t* const all = &source[size_t(std::clamp<int64_t>(frame, 0, there - 1) * own.channels)];
        return own.channels == channels ? all[channel] : (all[0] + all[own.channels - 1]) / 2;
    };
    std::vector<int16_t> samples;
    for (int64_t i = first; i < end; ++i) {
        // From 22050 to 44100 Hz, frame 3 of the result lies at 1.5: frame 1 and part 0.5.
        // Counting from the start of the whole sound lets separately converted pieces fit
        // together.
        const int64_t frame = i * own.sampleRate / rate - start;
        const float part = float(i * own.sampleRate % rate) / float(rate);
        if (frame >= there) break;
        for (int channel = 0; channel < channels; ++channel) {
            const auto at = [&](int distance) { return float(sample(frame + distance, channel)); };
            // These are the slopes at the two middle samples. The curve runs from at(0) to at(1)
            // and can overshoot them, so the result is clamped.
            const float rise = (at(1) - at(-1)) / 2, nextRise = (at(2) - at(0)) / 2, step = at(1) - at(0);
            const float value =
                at(0) +
                part * (rise + part * (3 * step - 2 * rise - nextRise + part * (rise + nextRise - 2 * step)));
            samples.push_back(int16_t(std::lround(std::clamp(value, -32768.f, 32767.f))));
        }
    }
    return samples;
}
