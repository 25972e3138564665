// Reads and cuts the frames of a Flash movie for the frame editor. Use it on one thread at a time.
#pragma once

#include "common/drawing/images.h"
#include "framework/progresscallback.h"

class FlashMovieHost;

class FlashFrameGrabber
{
public:
    FlashFrameGrabber();
    ~FlashFrameGrabber();

    // Supports movies that consist of pictures or video. For other files, Fault returns a message for the
    // user.
    bool Open(const CString& path);
    const CString& Fault() const { return fault; }

    // Both return 0 if no movie is open.
    int TotalFrames() const;
    double FrameRate() const;
    // Returns the frame in the size of the movie, or null if there is none. The first frame is 0.
    ImagePtr RenderFrame(int frame);

    // Writes a new movie without sound from the frames `first` to `last`, both included. An existing file is
    // replaced only after success.
    static bool WriteRange(const CString& source, int first, int last, const CString& output,
                           const ProgressCallback& onProgress);

    // Only tests and unused code call these.

    // Replaces the background of all frames. Returns false if no movie is open.
    bool SetBackground(COLORREF color);
    // Returns the frame as a .bmp file with 32 bits per pixel, or an empty string if there is none.
    CString GetBitmapFile(int frame);

private:
    std::unique_ptr<FlashMovieHost> host;
    CString fault;
};
