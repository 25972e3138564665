/*
 * Walks through the chunks of a WAV file, and builds the header for a new one. ReadWavLayout gets
 * its bytes only through the `read` callback and collects the format and the range of each data
 * chunk. The ranges are trimmed to whole frames inside the file, so FrameCount can simply add them
 * up.
 */
#include "audio/wav/wavlayout.h"

#include <algorithm>
#include <string_view>

namespace {

struct Chunk
{
    bool Is(std::string_view name) const { return name == std::string_view(tag, 4); }

    char tag[4];
    uint32_t bytes;
};

using Reader = std::function<bool(int64_t, void*, size_t)>;

PcmFormat ReadFormat(const Reader& read, int64_t position, uint32_t bytes)
{
    constexpr uint16_t pcm = 1, extensible = 0xfffe;
    constexpr uint32_t innerTagOffset = 24;
    WavFormatChunk chunk;
    if (bytes < sizeof chunk || !read(position, &chunk, sizeof chunk)) return {};
    uint16_t tag = chunk.tag;
    // The extensible form has its real tag in the first 2 bytes of the sub-format. If the chunk is
    // too short for that, the format is refused.
    if (tag == extensible && bytes >= innerTagOffset + sizeof tag)
        read(position + innerTagOffset, &tag, sizeof tag);
    return tag == pcm ? PcmFormat{chunk.channels, chunk.bitsPerSample, int(chunk.sampleRate)} : PcmFormat{};
}

} // namespace

// The RIFF size leaves out its own tag and size field, 8 bytes, so 1000 data bytes give 1036.
WavHeader::WavHeader(const PcmFormat& pcm, uint32_t dataBytes)
    : riffBytes(dataBytes + uint32_t(sizeof(WavHeader) - sizeof(Chunk))),
      format{.channels = uint16_t(pcm.channels),
             .sampleRate = uint32_t(pcm.sampleRate),
             .bytesPerSecond = uint32_t(size_t(pcm.sampleRate) * pcm.FrameBytes()),
             .frameBytes = uint16_t(pcm.FrameBytes()),
             .bitsPerSample = uint16_t(pcm.bitsPerSample)},
      dataBytes(dataBytes)
{
}

int64_t WavLayout::FrameCount() const
{
    int64_t frames = 0;
    for (const Samples& samples : data) frames += samples.bytes / int64_t(format.FrameBytes());
    return frames;
}

std::optional<WavLayout> ReadWavLayout(int64_t fileBytes, const Reader& read)
{
    constexpr int mostChunks = 10000; // limited, because a damaged file may contain only zeros
    Chunk riff{}, wave{}, chunk{};
    if (!read(0, &riff, sizeof riff) || !riff.Is("RIFF") || !read(sizeof riff, wave.tag, 4) ||
        !wave.Is("WAVE"))
        return std::nullopt;
    WavLayout layout{.isCutOff = riff.bytes > fileBytes - 8};
    int64_t position = 12;
    for (int count = 0; count < mostChunks && read(position, &chunk, sizeof chunk); ++count) {
        position += int64_t(sizeof chunk);
        // A format after the first data chunk is ignored, because the ranges were trimmed to the
        // earlier frame size.
        if (chunk.Is("fmt ") && layout.data.empty()) layout.format = ReadFormat(read, position, chunk.bytes);
        if (chunk.Is("data")) {
            if (!layout.format.IsValid()) return std::nullopt;
            const int64_t bytes = std::min<int64_t>(chunk.bytes, fileBytes - position);
            // With 10 bytes left and frames of 4 bytes, 8 bytes are kept.
            layout.data.push_back({position, bytes - bytes % int64_t(layout.format.FrameBytes())});
        }
        // Chunks start at even offsets, so 5 bytes are followed by one of padding.
        position += int64_t(chunk.bytes) + chunk.bytes % 2;
    }
    if (layout.data.empty()) return std::nullopt;
    return layout;
}
