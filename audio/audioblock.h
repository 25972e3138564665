// Uncompressed sound on its way between files, devices and the rest of the program. Nothing here needs
// Windows.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// Samples of 8 bits are unsigned, wider ones signed with their low byte first.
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

// A frame is one sample of each channel.
struct AudioBlock : PcmFormat
{
    uint32_t frameCount = 0;
    // A buffer for each channel, or a single one with the channels in turn.
    std::vector<std::vector<uint8_t>> channelData;

    size_t ByteCount() const { return frameCount * FrameBytes(); }
    // Takes a copy of whole frames in the block's format, with the channels in turn.
    void SetInterleaved(const void* samples, size_t bytes);
    // These frames with the channels in turn. What the buffers do not hold is silence.
    std::vector<uint8_t> Interleaved(size_t first, size_t count) const;
};
