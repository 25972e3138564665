// The interface of a file that a recording is written to. Only one thread uses it at a time.
#pragma once

#include "framework/progresscallback.h"
#include "recorder/capture/capturequeues.h"

class RecordingTarget
{
public:
    virtual ~RecordingTarget() = default;

    enum Result
    {
        Written,
        Full, // the frame belongs in the next file
        Failed
    };

    virtual bool Open(const CString& path) = 0;
    // The first frame always has a picture.
    virtual Result AddFrame(const CapturedFrame& frame) = 0;
    virtual bool AddSound(std::span<const int16_t> samples) = 0;
    virtual int64_t BytesWritten() const = 0;
    // Returns how much disk space the next two functions need, or after Close, the second one.
    virtual int64_t BytesToComplete() const = 0;

    // May run on another thread while the next file is written.
    [[nodiscard]] virtual bool Close() = 0;
    // Does the slower work after the end of the recording.
    [[nodiscard]] virtual bool Complete(const ProgressCallback&) { return true; }
    // Returns where the frames are stored at the moment, or an empty text if the disk had no room for any.
    virtual CString File() const = 0;
};
