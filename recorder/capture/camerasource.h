// Records the webcam instead of the screen.
#pragma once

#include "audio/camera/webcamcapture.h"
#include "recorder/capture/picturesource.h"

class CameraSource : public PictureSource
{
public:
    // The camera must already have delivered its first picture.
    explicit CameraSource(const WebcamCapture& camera) : camera(camera), size(camera.Newest()->Size()) {}

    Result Grab(const DibCanvas& picture) override
    {
        std::ranges::copy(camera.Newest()->pixels, picture.Pixels().begin());
        return camera.GetState() == WebcamCapture::Running ? Grabbed : Gone;
    }
    CRect Area() const override { return {CPoint(0, 0), size}; }
    bool ShowsScreen() const override { return false; }

private:
    const WebcamCapture& camera;
    const CSize size;
};
