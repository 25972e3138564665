// Finds the parts of a WAV file. Nothing here needs Windows.
#pragma once

#include <functional>
#include <optional>

#include "audio/audioblock.h"

#pragma pack(push, 1)
struct WavFormatChunk
{
    uint16_t tag = 1; // PCM
    uint16_t channels = 0;
    uint32_t sampleRate = 0;
    uint32_t bytesPerSecond = 0;
    uint16_t frameBytes = 0;
    uint16_t bitsPerSample = 0;
};

// The header that we write before the samples.
struct WavHeader
{
    WavHeader(const PcmFormat& format, uint32_t dataBytes);

    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t riffBytes;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    uint32_t formatBytes = sizeof(WavFormatChunk);
    WavFormatChunk format;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataBytes;
};
#pragma pack(pop)
static_assert(sizeof(WavHeader) == 44);

struct WavLayout
{
    // A range of whole frames that exists in the file.
    struct Samples
    {
        int64_t position = 0, bytes = 0;
    };

    PcmFormat format;
    std::vector<Samples> data; // usually one
    bool isCutOff = false;     // The file is shorter than its header claims.

    int64_t FrameCount() const;
};

// Returns nothing if the file isn't a WAV file with PCM samples. `read` must read all bytes or fail.
std::optional<WavLayout> ReadWavLayout(int64_t fileBytes,
                                       const std::function<bool(int64_t position, void*, size_t)>& read);
