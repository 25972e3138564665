// Converts the engine's fixed-point samples, which have 28 fractional bits, to the formats of files and
// devices. Nothing here needs Windows.
#pragma once

#include <span>
#include <vector>

#include "audio/mp3/dither.h"

// Measures the volume of a file.
struct AudioStatistics
{
    uint32_t clippedSamples = 0;
    int32_t peakClipping = 0; // how far the loudest sample exceeded full scale
    int32_t peakSample = 0;
};

struct FixedSound
{
    size_t Samples() const { return channels[0].size(); }
    // Calls the function for all samples in the order of a file.
    template<class Take>
    void ForEach(Take take) const
    {
        for (size_t i = 0; i < Samples(); ++i)
            for (size_t channel = 0; channel < (channels[1].empty() ? 1 : 2); ++channel)
                take(channel, channels[channel][i]);
    }

    std::span<const int32_t> channels[2]; // the second one is empty for mono
    bool dithers = true;                  // otherwise samples are rounded
};

constexpr int32_t FullScale = 1 << 28;

// Limits the sample to full scale.
int32_t ClipSample(int32_t sample, AudioStatistics& statistics);
// Rounds to a signed number with this many bits.
int32_t RoundSample(int32_t sample, int bits, AudioStatistics& statistics);
int32_t DitherSample(int32_t sample, int bits, Dither& dither, AudioStatistics& statistics);

struct PcmEncoding
{
    int bits;  // to which samples are rounded
    int bytes; // padded with zeros at the low end
    bool isBigEndian = false, isUnsigned = false;
};
inline constexpr PcmEncoding PcmU8{8, 1, false, true}, PcmS8{8, 1}, PcmS16Le{16, 2}, PcmS16Be{16, 2, true},
    PcmS24Le{24, 3}, PcmS24Be{24, 3, true}, PcmS32Le{24, 4}, PcmS32Be{24, 4, true};

uint8_t MulawCode(int32_t sample);
int32_t MulawSample(uint8_t code);

// Keeps the rounding errors of both channels between its calls. Returns interleaved samples.
class PcmConverter
{
public:
    std::vector<uint8_t> Convert(const PcmEncoding& encoding, const FixedSound& sound,
                                 AudioStatistics& statistics);
    std::vector<uint8_t> PcmMulaw(const FixedSound& sound, AudioStatistics& statistics);

    Dither dithers[2];

private:
    int32_t mulawErrors[2]{};
};
