/*
 * Converts between raw interleaved bytes and a block whose channels lie in one shared buffer or in
 * separate ones. Storing fills a single buffer, while reading accepts either layout.
 */
#include "audio/audioblock.h"

#include <algorithm>

bool PcmFormat::IsValid() const
{
    return channels > 0 && channels <= 64 && sampleRate > 0 && sampleRate <= 1000000 && bitsPerSample > 0 &&
           bitsPerSample <= 32 && bitsPerSample % 8 == 0;
}

void AudioBlock::SetInterleaved(const void* samples, size_t bytes)
{
    // A trailing partial frame is dropped: 10 bytes of 16-bit stereo give 2 frames.
    frameCount = IsValid() ? uint32_t(bytes / FrameBytes()) : 0;
    const auto first = static_cast<const uint8_t*>(samples);
    channelData.resize(1);
    channelData[0].assign(first, first + ByteCount());
}

std::vector<uint8_t> AudioBlock::Interleaved(size_t first, size_t count) const
{
    const size_t sample = SampleBytes(), frame = FrameBytes();
    std::vector<uint8_t> frames(count * frame, bitsPerSample == 8 ? 128 : 0);
    if (frames.empty()) return frames;
    // In 16-bit stereo, a single buffer advances by 4 bytes and copies both channels at once,
    // separate buffers by 2.
    const size_t step = channelData.size() == 1 ? frame : sample;
    for (size_t channel = 0; channel < std::min(channelData.size(), size_t(channels)); ++channel) {
        const std::vector<uint8_t>& buffer = channelData[channel];
        const size_t end = std::min(first + count, buffer.size() / step);
        for (size_t i = first; i < end; ++i)
            std::copy_n(&buffer[i * step], step, &frames[(i - first) * frame + channel * sample]);
    }
    return frames;
}
