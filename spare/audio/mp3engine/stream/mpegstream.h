// Finds MPEG audio frames of all layers, including the free bit rate, in consecutive buffers. Nothing here
// needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

class MpegStream
{
public:
    using Bytes = std::span<const uint8_t>;

    enum Error
    {
        NoError,
        BufferEnd,      // needs the next buffer
        LostSync,       // no frame at the expected position
        BadCrc,         // wrong checksum; the frame is decoded nevertheless
        BadDataPointer, // needs data of previous frames that are missing
        BadFrame
    };

    // The new buffer must start with the Rest of the previous one. It still belongs to the caller.
    void SetBuffer(Bytes newBuffer, bool isLastBuffer);
    Bytes Rest() const { return buffer.subspan(next); }

    // If it is set, a frame waits until the buffer also has the start of the next one, or is the last buffer.
    bool needsNextHeader = false;

    // Finds the next whole frame. Returns false and sets the error if there is none.
    bool Next();
    // Both are valid after Next. `Here` starts at the frame, or where it was expected.
    Mp3Frame Header() const { return header; }
    Bytes Frame() const { return buffer.subspan(here, next - here); }
    Bytes Here() const { return buffer.subspan(here); }
    // Skips this many bytes from there, even beyond the end of the buffer.
    void Skip(size_t bytes);

    // Return how many bytes of the buffer come before `Here` and before `Rest`.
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
    bool isExpected = true; // A frame or a tag should start at `next`.
    size_t freeBytes = 0;   // of a frame with the free bit rate, without padding; 0 if unknown
};
