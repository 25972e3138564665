/*
 * Converts fixed-point samples to integers of 8 to 24 significant bits or to mu-law bytes. Every
 * sample passes through the clipping function, which also collects the statistics, before its low
 * bits are dropped. Dithering and mu-law errors continue from block to block for each channel, so
 * one converter belongs to one stream.
 */
#include "spare/audio/mp3engine/output/pcmconverters.h"

#include <bit>
#include <cstdlib>

int32_t ClipSample(int32_t sample, AudioStatistics& statistics)
{
    const int32_t clipped = std::clamp(sample, -FullScale, FullScale - 1);
    if (clipped != sample) {
        ++statistics.clippedSamples;
        statistics.peakClipping = std::max(statistics.peakClipping, std::abs(sample - clipped));
    }
    // Uses the limited value; the real peak is this plus `peakClipping`.
    statistics.peakSample = std::max(statistics.peakSample, std::abs(clipped));
    return clipped;
}

int32_t RoundSample(int32_t sample, int bits, AudioStatistics& statistics)
{
    // With 16 bits a step is 8192, so 12288 plus 4096 gives 2. Half a step is added before
    // clipping, so that rounding up can't exceed the highest value.
    return ClipSample(sample + (1 << (28 - bits)), statistics) >> (29 - bits);
}

int32_t DitherSample(int32_t sample, int bits, Dither& dither, AudioStatistics& statistics)
{
    return ClipSample(dither(sample, 29 - bits), statistics) >> (29 - bits);
}

std::vector<uint8_t> PcmConverter::Convert(const PcmEncoding& encoding, const FixedSound& sound,
                                           AudioStatistics& statistics)
{
    std::vector<uint8_t> converted;
    sound.ForEach([&](size_t channel, int32_t sample) {
        const int32_t rounded = sound.dithers
                                    ? DitherSample(sample, encoding.bits, dithers[channel], statistics)
                                    : RoundSample(sample, encoding.bits, statistics);
        // Moves the value to the high end, by 8 bits for 24 bits in 4 bytes. For PcmU8, flipping
        // the top bit maps -128 to 0 and 0 to 128.
        const uint32_t value = (uint32_t(rounded) << (8 * encoding.bytes - encoding.bits)) ^
                               (encoding.isUnsigned ? 1u << (encoding.bits - 1) : 0);
        for (int byte = 0; byte < encoding.bytes; ++byte)
            converted.push_back(
                uint8_t(value >> 8 * (encoding.isBigEndian ? encoding.bytes - 1 - byte : byte)));
    });
    return converted;
}

std::vector<uint8_t> PcmConverter::PcmMulaw(const FixedSound& sound, AudioStatistics& statistics)
{
    std::vector<uint8_t> converted;
    sound.ForEach([&](size_t channel, int32_t sample) {
        int32_t& error = mulawErrors[channel];
        const int32_t clipped = ClipSample(sound.dithers ? sample + error : sample, statistics);
        converted.push_back(MulawCode(clipped));
        // Measured from the clipped sample, so what clipping cut off isn't carried into the next
        // one.
        error = clipped - MulawSample(converted.back());
    });
    return converted;
}

// The curve starts at 33 of 8192 steps. In our scale, a step has 15 bits.
uint8_t MulawCode(int32_t sample)
{
    constexpr uint32_t bias = 33 << 15;
    const uint8_t sign = sample < 0 ? 0x7f : 0xff;
    const uint32_t magnitude = std::min(uint32_t(std::abs(sample)) + bias, uint32_t(FullScale - 1));
    // With the bias, silence has 21 bits and gets exponent 0. The limit above allows 28 bits, so
    // the exponent is at most 7.
    const uint32_t exponent = uint32_t(std::bit_width(magnitude)) - 21;
    return uint8_t((exponent << 4 | (magnitude >> (exponent + 16) & 15)) ^ sign);
}

int32_t MulawSample(uint8_t code)
{
    // Undoes the inversion and takes the middle of the interval. 0xff gives 33 steps, which is 0
    // without the bias.
    const uint32_t bits = uint8_t(~code), magnitude = ((bits & 15) * 2 + 33) << (bits >> 4 & 7);
    const int32_t sample = int32_t(magnitude - 33) << 15;
    return code & 0x80 ? sample : -sample;
}
