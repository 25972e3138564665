// The frames of a Flash movie for the frame editor, which shows and cuts them. One thread at a time uses it.
#pragma once

#include <functional>

#include "framework/progresscallback.h"
#include "common/drawing/images.h"

class FlashMovieHost;

class FlashFrameGrabber
{
public:
    FlashFrameGrabber();
    ~FlashFrameGrabber();

    // Movies that are made of pictures or video can be read. Of any other file Fault tells the user why not.
    bool Open(const CString& path);
    const CString& Fault() const { return fault; }

    // Both are 0 without a movie.
    int TotalFrames() const;
    double FrameRate() const;
    // In the movie's own size; the first frame is 0. Null when there is none.
    ImagePtr RenderFrame(int frame);
    // The same as a .bmp file of 32 bits a pixel; empty when there is none.
    CString GetBitmapFile(int frame);

    // A new, silent movie of the frames from `first` to `last`, both included. `goOn` is told how far the
    // work is, from 0 to 1, and cancels it by saying no. An older file is replaced only after success.
    static bool WriteRange(const CString& source, int first, int last, const CString& output,
                           const ProgressCallback& onProgress);

private:
    std::unique_ptr<FlashMovieHost> host;
    CString fault;
};
