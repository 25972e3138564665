// Finds the frames of MPEG audio, of any layer and also of the free bit rate, in buffers that come one after
// the other. Nothing here needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

class MpegStream
{
public:
    using Bytes = std::span<const uint8_t>;

    enum Error
    {
        NoError,
        BufferEnd,      // the next buffer is needed
        LostSync,       // no frame begins where one should
        BadCrc,         // the checksum is wrong; the frame is decoded all the same
        BadDataPointer, // it needs data of earlier frames that are not there
        BadFrame
    };

    // The new buffer begins with the Rest of the one before, and belongs to the caller.
    void SetBuffer(Bytes newBuffer, bool isLastBuffer);
    Bytes Rest() const { return buffer.subspan(next); }

    // Goes to the next whole frame; false, and an error, when there is none.
    bool Next();
    // Both are valid after Next. `Here` begins where the frame does, or where it was expected.
    Mp3Frame Header() const { return header; }
    Bytes Frame() const { return buffer.subspan(here, next - here); }
    Bytes Here() const { return buffer.subspan(here); }
    // Passes over so many bytes from there, also beyond this buffer.
    void Skip(size_t bytes);

    // How many bytes of the buffer lie before `Here` and before `Rest`.
    size_t Offset() const { return here; }
    size_t Consumed() const { return next; }

    Error error = NoError;

private:
    std::optional<size_t> WholeFrameAt(size_t at);
    std::optional<size_t> FreeFrameAt(size_t at, Mp3Frame frame);
    std::optional<bool> IsFollowed(size_t end, Mp3Frame frame) const;

    Bytes buffer;
    bool isLast = false;
    size_t here = 0, next = 0, toSkip = 0;
    Mp3Frame header;
    bool isExpected = true; // a frame or a tag should begin at `next`
    size_t freeBytes = 0;   // of a frame of the free bit rate without its padding; 0 while unknown
};
