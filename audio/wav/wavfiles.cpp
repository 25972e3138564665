/*
 * Loads, splits, copies, scales and mixes PCM sound. Loading and copying begin with OpenWhole, so
 * a truncated file is refused before a target is touched. Cutting out a range and changing the
 * volume share one streaming copy, CopyFrames, which moves the sound in pieces from a reader to a
 * writer. The writer fills a draft, which is kept as the target only after each step has
 * succeeded. Splitting and mixing work purely in memory.
 */
#include "audio/wav/wavfiles.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "audio/limitedmix.h"
#include "audio/samples.h"
#include "audio/wav/wavreader.h"
#include "audio/wav/wavwriter.h"
#include "common/text/numbers.h"
#include "framework/filedraft.h"

namespace {

bool OpenWhole(WavReader& reader, const CString& path)
{
    return reader.Open(path) && !reader.Layout().isCutOff;
}

// Returns false if the samples, which must have 16 bits, can't be read.
bool AddAmplified(const WavReader& reader, float gain, std::span<int32_t> sums, int64_t first)
{
    // If the request reaches past the end of the sound, only the existing frames are read: with
    // 100 frames left and room for 256, the sums of the other 156 stay as they are. A start beyond
    // the end gives 0 frames, which counts as success.
    const int64_t channels = reader.Layout().format.channels,
                  left = std::max<int64_t>(reader.Layout().FrameCount() - first, 0),
                  count = std::min(std::ssize(sums) / channels, left);
    const std::vector<uint8_t> bytes = reader.Read(first, count);
    std::vector<int16_t> samples(bytes.size() / 2);
    std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
    std::ranges::transform(samples, sums.begin(),
                           [gain](int16_t sample) { return int32_t(std::lround(float(sample) * gain)); });
    return std::ssize(samples) == count * channels;
}

// The target may be the source, which is closed before it is replaced.
bool CopyFrames(WavReader reader, int64_t first, int64_t end, float gain, const CString& target,
                const ProgressCallback& onProgress = {})
{
    constexpr int64_t pieceFrames = 1 << 18;
    const PcmFormat format = reader.Layout().format;
    FileDraft draft(target);
    WavWriter writer;
    bool done = writer.Create(draft.Path(), format);
    // A quiet voice has loud moments. If they were cut off, it would crackle.
    const bool isLimited = gain > 1 && format.bitsPerSample == 16;
    LimitedMix limited(format, first, [&](std::span<int32_t> sums, int64_t at) {
        // AddAmplified stands first so that it runs even after a failure, and `done` behind it
        // keeps an earlier failure from being overwritten.
        done = AddAmplified(reader, gain, sums, at) && done;
    });
    for (; done && first < end; first += pieceFrames) {
        const int64_t count = std::min(pieceFrames, end - first);
        if (isLimited) {
            const std::vector<int16_t> samples = limited.Take(count);
            // `done` is tested again after Take, because the lambda above may have cleared it.
            done = done && writer.Write(samples.data(), samples.size() * 2);
        } else {
            std::vector<uint8_t> frames = reader.Read(first, count);
            if (gain != 1) ScaleSamples(frames, format.bitsPerSample, gain);
            // At least one frame was requested, so an empty result means that the read failed.
            done = !frames.empty() && writer.Write(frames.data(), frames.size());
        }
        done = done && (!onProgress || onProgress(double(first) / double(end)));
    }
    reader = {};
    // Close stands first so that the writer is closed even after a failure. Keep is reached only
    // if everything was written.
    return writer.Close() && done && draft.Keep();
}

} // namespace

int WavFiles::LoadWavFile(const CString& path, AudioBlock& block)
{
    WavReader reader;
    if (!OpenWhole(reader, path)) return 0;
    AudioBlock loaded{reader.Layout().format, uint32_t(reader.Layout().FrameCount())};
    // The caller's block is replaced only after a complete read, so it keeps its old content on
    // failure.
    if (loaded.channelData.emplace_back(reader.Read(0, loaded.frameCount)).size() != loaded.ByteCount())
        return 0;
    block = std::move(loaded);
    return 1;
}

int WavFiles::LoadWavFileSplit(const CString& path, AudioBlock& block)
{
    if (!LoadWavFile(path, block)) return 0;
    SplitChannels(block, block.channelData[0].data());
    return 1;
}

void WavFiles::SplitChannels(AudioBlock& block, const void* interleaved)
{
    const size_t size = block.SampleBytes();
    std::vector channels(size_t(block.channels), std::vector<uint8_t>(block.frameCount * size));
    auto sample = static_cast<const uint8_t*>(interleaved);
    for (size_t frame = 0; frame < block.frameCount; ++frame)
        for (std::vector<uint8_t>& channel : channels) {
            // With 16-bit stereo, frame 3 starts at byte 12 of the source, and its two samples go
            // to byte 6 of their channels.
            std::copy_n(sample, size, channel.data() + frame * size);
            sample += size;
        }
    // This must come last, because `interleaved` may point into the old channelData, as it does in
    // LoadWavFileSplit.
    block.channelData = std::move(channels);
}

int WavFiles::CopyWavRange(const CString& source, const CString& target, double startSeconds,
                           double endSeconds)
{
    WavReader reader;
    // The negated comparison also refuses times that are not a number.
    if (!OpenWhole(reader, source) || !(startSeconds < endSeconds)) return 0;
    // At 44100 Hz, 1.5 seconds become frame 66150. Times outside the sound move to its first frame
    // or its end, so a range that lies entirely outside becomes empty and is refused below.
    const auto frameAt = [&layout = reader.Layout()](double seconds) {
        return std::llround(std::clamp(seconds * layout.format.sampleRate, 0.0, double(layout.FrameCount())));
    };
    const int64_t first = frameAt(startSeconds), end = frameAt(endSeconds);
    return first < end && CopyFrames(std::move(reader), first, end, 1, target);
}

int WavFiles::ScaleWavFile(const CString& source, const CString& target, float gain,
                           const ProgressCallback& onProgress)
{
    WavReader reader;
    if (!OpenWhole(reader, source)) return 0;
    const int64_t frames = reader.Layout().FrameCount();
    return CopyFrames(std::move(reader), 0, frames, gain, target, onProgress);
}

std::vector<uint8_t> WavFiles::MixBuffers(const std::vector<std::span<const uint8_t>>& buffers, int bits)
{
    std::vector<uint8_t> mix;
    for (const std::span<const uint8_t> buffer : buffers) {
        MixSamples(mix, buffer, bits);
        // The part beyond the current mix has nothing to be mixed with, so it is copied: with a
        // mix of 4 bytes and a buffer of 10, bytes 4 to 9 are appended.
        if (buffer.size() > mix.size()) mix.insert(mix.end(), buffer.begin() + std::ssize(mix), buffer.end());
    }
    return mix;
}
