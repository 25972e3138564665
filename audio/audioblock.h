// Uncompressed sound, as it is passed between files, devices and the rest of the program. Nothing here needs
// Windows.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// 8-bit samples are unsigned. Longer ones are signed and little-endian.
struct PcmFormat
{
    int channels = 0;
    int bitsPerSample = 0;
    int sampleRate = 0;

    size_t SampleBytes() const { return size_t(bitsPerSample / 8); }
    size_t FrameBytes() const { return SampleBytes() * size_t(channels); }
    bool IsValid() const;
    bool operator==(const PcmFormat&) const = default;
};

// A frame consists of one sample for each channel.
struct AudioBlock : PcmFormat
{
    uint32_t frameCount = 0;
    // One buffer for each channel, or a single buffer with interleaved channels.
    std::vector<std::vector<uint8_t>> channelData;

    size_t ByteCount() const { return frameCount * FrameBytes(); }
    // Copies whole interleaved frames, which must have the block's format.
    void SetInterleaved(const void* samples, size_t bytes);
    // Returns these frames, interleaved. Missing frames are silence.
    std::vector<uint8_t> Interleaved(size_t first, size_t count) const;
};
