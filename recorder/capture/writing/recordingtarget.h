// One file that a recording is written to. Only the writer thread calls it.
#pragma once

#include <functional>

#include "recorder/capture/capturequeues.h"

// How far a step is, from 0 to 1.
using ProgressReport = std::function<void(double)>;

class RecordingTarget
{
public:
    virtual ~RecordingTarget() = default;

    enum Result
    {
        Written,
        Full, // the frame belongs in a further file
        Failed
    };

    virtual bool Open(const CString& path) = 0;
    // The first one has a picture.
    virtual Result AddFrame(const CapturedFrame& frame) = 0;
    virtual bool AddSound(std::span<const int16_t> samples) = 0;
    virtual int64_t BytesWritten() const = 0;
    // The room on the disk that the two steps below will take.
    virtual int64_t BytesToComplete() const = 0;

    // Quick: the next file waits.
    virtual bool Close() = 0;
    // What takes longer, after the recording's end.
    virtual bool Complete(const ProgressReport&) { return true; }
    // Where the frames lie now.
    virtual CString File() const = 0;
};
