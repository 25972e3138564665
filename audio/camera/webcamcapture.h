// The machine's webcams and their pictures: all that the programs know of a camera.
//
// A thread of its own talks to the device, so nothing but Stop waits for it. One thread starts and stops; the
// rest may be called from any while it runs.
#pragma once

#include <memory>

#include "common/drawing/pixelpicture.h"
#include "framework/geometry.h"
#include "framework/text.h"
#include "framework/thread.h"

struct CameraPicture : PixelPicture
{
    CSize Size() const { return {width, height}; }

    int64_t time = 0; // SteadyMicroseconds when it came
};
using SharedCameraPicture = std::shared_ptr<const CameraPicture>;

struct CameraFormat
{
    static inline const CSize UsualSize{640, 480};

    CSize size; // when the camera does not offer it: the usual one, else the camera's own
    int frameRate = 25;
    int rotation = 0; // quarters of a turn, clockwise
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
        Running, // from the first picture on
        NoCamera,
        Unusable,
        Lost
    };

    WebcamCapture();
    ~WebcamCapture() { Stop(); }

    static std::vector<Device> ListVideoDevices();

    // With the index of that list. Stops the camera before.
    void Start(int device, const CameraFormat& format);
    // A driver that hangs is given up after five seconds.
    void Stop();

    State GetState() const;
    // What the camera offers, the narrowest first; known when it is no longer opening.
    std::vector<CSize> FrameSizes() const;
    SharedCameraPicture Newest() const;
    // Those that have come since the last call; of very many only the last ones.
    std::vector<SharedCameraPicture> TakePictures();

private:
    struct Feed;

    std::shared_ptr<Feed> feed;
    CThread worker;
};

// For the user; empty while nothing is wrong.
CString DescribeCameraFault(WebcamCapture::State state);
