#include "spare/audio/mp3engine/stream/mpegstream.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t longestTagHead = 10, headerBytes = 4;

// Frames of one stream can have different bit rates, padding and channel modes.
bool IsSameStream(Mp3Frame one, Mp3Frame other)
{
    constexpr uint32_t constantBits = 0xfffe0c00;
    return !((one.header ^ other.header) & constantBits) && !one.BitRate() == !other.BitRate();
}

} // namespace

void MpegStream::SetBuffer(Bytes newBuffer, bool isLastBuffer)
{
    buffer = newBuffer;
    isLast = isLastBuffer;
    here = next = std::min(toSkip, buffer.size());
    toSkip -= next;
}

void MpegStream::Skip(size_t bytes)
{
    next = here + std::min(bytes, buffer.size() - here);
    toSkip = here + bytes - next;
    isExpected = true;
}

bool MpegStream::Next()
{
    for (;; ++next) {
        here = next;
        const size_t left = buffer.size() - here;
        const bool isComplete = left >= longestTagHead || (isLast && left >= headerBytes);
        const std::optional<size_t> size = isComplete ? WholeFrameAt(here) : std::nullopt;
        const bool isAtEnd = size && *size && here + *size + longestTagHead > buffer.size();
        if (!size || (isAtEnd && needsNextHeader && !isLast)) {
            error = BufferEnd;
            return false;
        }
        if (*size) {
            next += *size;
            header = *Mp3Frame::OfAnyLayerAt(Here());
            isExpected = true;
            error = NoError;
            return true;
        }
        if (std::exchange(isExpected, false)) {
            ++next;
            error = LostSync;
            return false;
        }
    }
}

// Returns the size of the frame at this position, 0 if there is none, or nothing if more data is needed.
std::optional<size_t> MpegStream::WholeFrameAt(size_t at)
{
    const auto frame = Mp3Frame::OfAnyLayerAt(buffer.subspan(at));
    if (!frame) return 0;
    const bool follows = isExpected && IsSameStream(*frame, header);
    std::optional<size_t> size = frame->Bytes();
    if (!frame->BitRate()) size = follows ? freeBytes + frame->PaddingBytes() : FreeFrameAt(at, *frame);
    if (!size || !*size) return size;
    if (at + *size > buffer.size()) return isLast ? std::optional<size_t>(0) : std::nullopt;
    if (follows) return size;
    // Random bytes can look like a header.
    const std::optional<bool> isFollowed = IsFollowed(at + *size, *frame);
    if (!isFollowed) return std::nullopt;
    return *isFollowed ? *size : 0;
}

// A free-format frame ends where the next one starts, and all have the same size.
std::optional<size_t> MpegStream::FreeFrameAt(size_t at, Mp3Frame frame)
{
    constexpr size_t shortest = 32, longest = 4096;
    for (size_t size = shortest; size <= longest; ++size) {
        const auto second = IsFollowed(at + size, frame);
        if (!second) return std::nullopt;
        if (!*second || at + size == buffer.size()) continue;
        const size_t plain = size - frame.PaddingBytes();
        const Mp3Frame other = *Mp3Frame::OfAnyLayerAt(buffer.subspan(at + size));
        const auto third = IsFollowed(at + size + plain + other.PaddingBytes(), frame);
        if (!third) return std::nullopt;
        if (!*third) continue;
        freeBytes = plain;
        return size;
    }
    return 0;
}

// Returns whether another frame of the stream starts there or the stream ends.
std::optional<bool> MpegStream::IsFollowed(size_t end, Mp3Frame frame) const
{
    if (end + headerBytes > buffer.size()) return isLast ? std::optional(end == buffer.size()) : std::nullopt;
    const auto other = Mp3Frame::OfAnyLayerAt(buffer.subspan(end));
    return other && IsSameStream(*other, frame);
}
