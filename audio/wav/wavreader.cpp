/*
 * Opens a WAV file, keeps its layout and reads frames by number, as if its data chunks were one
 * continuous sound. Open must succeed before frames can be read. Each read moves the position of
 * the one file handle, so threads must not read through the same reader at once.
 */
#include "audio/wav/wavreader.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "framework/file.h"

bool WavReader::Open(const CString& path)
{
    file = OpenFileForRead(path);
    const auto read = [this](int64_t position, void* buffer, size_t count) {
        return ReadAt(position, buffer, count);
    };
    LARGE_INTEGER size{};
    const auto found = GetFileSizeEx(file, &size) ? ReadWavLayout(size.QuadPart, read) : std::nullopt;
    layout = found.value_or(WavLayout{});
    if (!found) file.Reset();
    return found.has_value();
}

std::vector<uint8_t> WavReader::Read(int64_t firstFrame, int64_t frameCount) const
{
    const int64_t frameBytes = int64_t(layout.format.FrameBytes());
    int64_t first = firstFrame * frameBytes, end = (firstFrame + frameCount) * frameBytes;
    std::vector<uint8_t> frames;
    for (const WavLayout::Samples& samples : layout.data) {
        // `first` and `end` are relative to the current range. With ranges of 100 and 60 bytes, a
        // request for bytes 80 to 120 takes 80 to 100 here, then becomes -20 to 20 and takes 0 to
        // 20 of the second.
        const int64_t from = std::max<int64_t>(first, 0), to = std::min(end, samples.bytes);
        if (const size_t had = frames.size(); from < to) {
            frames.resize(had + size_t(to - from));
            if (!ReadAt(samples.position + from, &frames[had], size_t(to - from))) return {};
        }
        first -= samples.bytes;
        end -= samples.bytes;
    }
    return frames;
}

bool WavReader::ReadAt(int64_t position, void* buffer, size_t count) const
{
    return SetFilePointerEx(file, {.QuadPart = position}, nullptr, FILE_BEGIN) &&
           ReadBytes(file, buffer, count) == count;
}
