// Provides the webcams and their pictures to the programs.
//
// A separate thread accesses the device, so no function ever waits for it. Start and stop it on one thread.
// The other functions can be called on any thread while it runs.
#pragma once

#include <memory>

#include "common/drawing/pixelpicture.h"
#include "framework/geometry.h"
#include "framework/text.h"
#include "framework/thread.h"

struct CameraPicture : PixelPicture
{
    CSize Size() const { return {width, height}; }

    int64_t time = 0; // SteadyMicroseconds at its arrival
};
using SharedCameraPicture = std::shared_ptr<const CameraPicture>;

struct CameraFormat
{
    static inline const CSize UsualSize{640, 480};

    CSize size; // If the camera lacks it, the usual size is used, or else the camera's first one.
    int frameRate = 25;
    int rotation = 0; // quarter turns, clockwise
};

class WebcamCapture
{
public:
    struct Device
    {
        CString name, description;
    };
    enum State
    {
        Opening,
        Running, // since the first picture
        NoCamera,
        Unusable,
        Lost,
        NotConnected // but there are others
    };

    WebcamCapture();
    ~WebcamCapture() { worker.Release(); }

    static std::vector<Device> ListVideoDevices();
    static inline DWORD longestClose = 5000; // in milliseconds; then a driver counts as hung

    // Takes the index in that list. If the device there has another name by now, uses the one with this name.
    // The previous camera is closed first, unless its driver hangs. If a running camera is removed or
    // stops sending, waits ten seconds for its return, or to the end.
    void Start(int device, const CameraFormat& format, const CString& name = {}, bool waitsToTheEnd = false);
    void Stop() { worker.RequestStop(); }
    // Signalled after Stop when others can use the camera.
    HANDLE Closed() const { return worker.Handle(); }

    State GetState() const;
    // Returns whether a running camera is missing, but may return.
    bool IsAway() const;
    // Returns the supported sizes of the opened camera, the narrowest first.
    std::vector<CSize> FrameSizes() const;
    SharedCameraPicture Newest() const;
    // Returns the pictures since the last call, or only the latest ones if there are too many.
    std::vector<SharedCameraPicture> TakePictures();

private:
    struct Feed;

    std::shared_ptr<Feed> feed;
    CThread worker;
};

// Returns a message for the user, or an empty text if there is no problem. A camera that is still opening is
// one if nobody waits for it any more.
CString DescribeCameraFault(WebcamCapture::State state, bool hasEnded = false);
