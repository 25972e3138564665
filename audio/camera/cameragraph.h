// A webcam in a DirectShow graph, whose pictures end in a function instead of a window. One thread calls it.
#pragma once

#include <control.h>
#include <functional>

#include "audio/camera/webcamcapture.h"
#include "audio/directshow/filters.h"

std::vector<ComPtr<IMoniker>> ListCameras();

struct CameraOffer;

class CameraGraph
{
public:
    // It is called on the camera's thread, until the graph is destroyed.
    explicit CameraGraph(std::function<void(CameraPicture)> onPicture);
    ~CameraGraph();

    // In this order; each says whether it worked.
    bool BindDevice(int index);
    bool BuildGraph(CSize size, int frameRate);
    bool Run();

    const std::vector<CSize>& FrameSizes() const { return sizes; }
    // Whether the camera has gone or broken down within that time.
    bool WaitForLoss(DWORD milliseconds) const;

private:
    class PictureReceiver;

    void NoteSizes(const std::vector<CameraOffer>& offers);
    bool ConnectGrabber(ICaptureGraphBuilder2& builder);
    void RemoveOtherFilters();

    const std::unique_ptr<PictureReceiver> callback;
    ComPtr<IBaseFilter> source;
    ComPtr<IGraphBuilder> graph;
    ComPtr<IMediaControl> control;
    ComPtr<IMediaEvent> events;
    std::vector<CSize> sizes;
};
