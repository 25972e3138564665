// Reads a webcam through a DirectShow graph and passes its pictures to a function. Use it on one thread.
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
    // The function is called on the camera's thread, until the graph is destroyed.
    explicit CameraGraph(std::function<void(CameraPicture)> onPicture);
    ~CameraGraph();

    // Call these functions in this order. Each returns whether it worked.
    // If the name isn't empty, only binds a device with this name. The index then only counts if several have
    // it. An empty name is set to that of the device.
    bool BindDevice(int index, CString& name);
    bool BuildGraph(CSize size, int frameRate);
    bool Run();

    const std::vector<CSize>& FrameSizes() const { return sizes; }
    // Waits up to that time. Returns whether the camera was removed or has failed.
    bool WaitForLoss(DWORD milliseconds) const;

    // Only tests and unused code call this.

    // Delivers no more pictures until the next Run.
    bool Stop();

private:
    class PictureReceiver;

    void NoteSizes(const std::vector<CameraOffer>& offers);
    bool ConnectGrabber(ICaptureGraphBuilder2& builder, const GUID& subtype);
    void RemoveOtherFilters();

    const std::unique_ptr<PictureReceiver> callback;
    ComPtr<IBaseFilter> source;
    ComPtr<IGraphBuilder> graph;
    ComPtr<IMediaControl> control;
    ComPtr<IMediaEvent> events;
    std::vector<CSize> sizes;
};
