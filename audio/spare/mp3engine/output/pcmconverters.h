// Turns the engine's samples, with 28 bits behind the point, into those of files and devices. Nothing here
// needs Windows.
#pragma once

#include <span>
#include <vector>

#include "audio/mp3/dither.h"

// How loud a file was.
struct AudioStatistics
{
    uint32_t clippedSamples = 0;
    int32_t peakClipping = 0; // by how much the loudest one was beyond full scale
    int32_t peakSample = 0;
};

struct FixedSound
{
    size_t Samples() const { return channels[0].size(); }
    // In the order of a file.
    template<class Take>
    void ForEach(Take take) const
    {
        for (size_t i = 0; i < Samples(); ++i)
            for (size_t channel = 0; channel < (channels[1].empty() ? 1 : 2); ++channel)
                take(channel, channels[channel][i]);
    }

    std::span<const int32_t> channels[2]; // the second one is empty for a single channel
    bool dithers = true;                  // else samples are rounded
};

constexpr int32_t FullScale = 1 << 28;

// The sample within full scale.
int32_t ClipSample(int32_t sample, AudioStatistics& statistics);
// To so many bits, as a signed number.
int32_t RoundSample(int32_t sample, int bits, AudioStatistics& statistics);
int32_t DitherSample(int32_t sample, int bits, Dither& dither, AudioStatistics& statistics);

struct PcmEncoding
{
    int bits;  // to which a sample is rounded
    int bytes; // with zeros as the lowest ones, where these are more
    bool isBigEndian = false, isUnsigned = false;
};
inline constexpr PcmEncoding PcmU8{8, 1, false, true}, PcmS8{8, 1}, PcmS16Le{16, 2}, PcmS16Be{16, 2, true},
    PcmS24Le{24, 3}, PcmS24Be{24, 3, true}, PcmS32Le{24, 4}, PcmS32Be{24, 4, true};

uint8_t MulawCode(int32_t sample);
int32_t MulawSample(uint8_t code);

// Keeps the rounding errors of two channels between its calls, which return the channels in turn.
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
