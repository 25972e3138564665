// Reads the pictures of a media file one by one, starting at any time.
#pragma once

#include <mutex>

#include "media/engine/input/framereducer.h"
#include "media/engine/input/frameturner.h"
#include "media/engine/input/mediainput.h"

class FrameAccess
{
public:
    FrameAccess() = default;
    FrameAccess(const FrameAccess&) = delete;
    ~FrameAccess() { CloseInput(); }

    // When the token is stopped, nothing more is read from the file.
    int OpenInput(const CString& path, std::stop_token stop = {});
    void CloseInput();
    void ReplaceStop(std::stop_token stop) { input.ReplaceStop(std::move(stop)); }
    const MediaInput& Input() const { return input; }

    // Makes the picture at this time the next one to be read. The time is in microseconds from the file's
    // start. Times outside the film stand for its first or last picture.
    int SeekDecode(int64_t time);
    // Returns the next picture of the stream, upright and with at most 33 megapixels. It is valid until the
    // next call. Returns AVERROR_EOF after the last one.
    int ReadDecodedFrame(int stream, const AVFrame*& frame);
    // Returns whether damage of the file shows in the last picture that was read.
    bool ShowsDamage() const { return current.frame->decode_error_flags && !input.IsAtEnd(); }
    // Returns when the first picture starts and when the last one before `fileEnd` ends, in microseconds.
    // Seeks to the last one.
    std::pair<int64_t, int64_t> MeasurePictures(int64_t fileEnd);
    // Releases the memory of the pictures and the decoder. The next call continues at the same position.
    void Rest();
    int64_t DecoderBytes() const { return input.DecoderBytes(); } // approximately

    bool mirrors = true; // if the film says so; set it before the first picture is read

private:
    struct Picture
    {
        FramePtr frame;
        int64_t time = AV_NOPTS_VALUE; // microseconds from the start of the file
        bool IsThere() const { return time != AV_NOPTS_VALUE; }
        void Clear();
    };

    std::unique_lock<std::mutex> UseAlone();
    int Seek(int64_t time);
    int ChooseStream(int index);
    int64_t TimeOf(const AVFrame& frame) const;
    int PeekNext();
    void TakeNext();
    bool IsNearAhead(int64_t time) const;
    int StartBefore(int64_t time);
    int64_t StreamTime(int64_t time) const;

    MediaInput input;
    FrameReducer reducer;
    FrameTurner turner;
    Picture current;           // the last one that was read
    Picture next;              // already decoded, because its time ends the current one
    bool currentIsDue = false; // A seek has found it, so it is read next.
    int64_t soughtTime = 0;    // by the last seek
    int64_t lastTime = AV_NOPTS_VALUE;
};
