#include "spare/audio/framegrabber.h"

#include <olectl.h>
#include <uuids.h>

#include "audio/camera/cameragraph.h"
#include "common/drawing/bmpfile.h"
#include "framework/wide.h"

std::vector<FrameGrabberCallback::KeptFrame> FrameGrabberCallback::Frames() const
{
    const std::lock_guard guard(lock);
    std::vector<KeptFrame> frames(ring.begin() + ptrdiff_t(next), ring.end());
    frames.insert(frames.end(), ring.begin(), ring.begin() + ptrdiff_t(next));
    return frames;
}

void FrameGrabberCallback::StoreFrameInRing(double time, std::span<const uint8_t> data)
{
    const std::lock_guard guard(lock);
    KeptFrame frame{time, {data.begin(), data.end()}};
    if (ring.size() < RingCapacity) return ring.push_back(std::move(frame));
    ring[next] = std::move(frame);
    next = (next + 1) % RingCapacity;
}

STDMETHODIMP FrameGrabberCallback::SampleCB(double, IMediaSample* sample)
{
    BYTE* data = nullptr;
    if (!sample) return E_POINTER;
    if (!numberedFolder.empty() && SUCCEEDED(sample->GetPointer(&data)))
        Write(numberedFolder + Format("\\%d.bmp", writtenFiles++),
              {data, size_t(sample->GetActualDataLength())});
    return S_OK;
}

STDMETHODIMP FrameGrabberCallback::BufferCB(double time, BYTE* buffer, LONG length)
{
    // Limited, because the window's thread may be waiting for the graph to stop.
    constexpr UINT longestWait = 1000;
    if (!buffer) return E_POINTER;
    const std::span<const uint8_t> data(buffer, size_t(std::max<LONG>(length, 0)));
    if (keepsFrames) StoreFrameInRing(time, data);
    if (!bitmapPath.empty() && Write(bitmapPath, data) && listener)
        SendMessageTimeoutW(listener, FrameWritten, 0, 0, SMTO_NORMAL, longestWait, nullptr);
    return S_OK;
}

bool FrameGrabberCallback::Write(const CString& path, std::span<const uint8_t> data) const
{
    return WriteBmpFile(path, width, height, bitsPerPixel,
                        {reinterpret_cast<const char*>(data.data()), data.size()});
}

int ListVideoDevices(HWND comboBox)
{
    const auto devices = WebcamCapture::ListVideoDevices();
    if (!comboBox || devices.empty()) return -1;
    for (const WebcamCapture::Device& device : devices)
        SendMessageW(comboBox, CB_ADDSTRING, 0, LPARAM(Wide(device.name).c_str()));
    return int(devices.size());
}

CString CameraPath(size_t index)
{
    const std::vector<ComPtr<IMoniker>> cameras = ListCameras();
    return index < cameras.size() ? DeviceProperty(cameras[index].Get(), L"DevicePath").value_or("") : "";
}

bool ShowRememberedCameraFormat(HWND owner)
{
    wchar_t name[1024]{};
    ComPtr<IBindCtx> context;
    ComPtr<IMoniker> device;
    ComPtr<IBaseFilter> camera;
    ComPtr<IGraphBuilder> graph;
    ComPtr<ICaptureGraphBuilder2> builder;
    ULONG read = 0;
    if (!GetProfileStringW(L"vellin", L"VideoDevice2", L"", name, DWORD(std::size(name))) ||
        FAILED(CreateBindCtx(0, &context)) ||
        FAILED(MkParseDisplayName(context.Get(), name, &read, &device)) ||
        FAILED(device->BindToObject(context.Get(), nullptr, IID_PPV_ARGS(&camera))) ||
        FAILED(CreateObject(CLSID_FilterGraph, graph)) ||
        FAILED(CreateObject(CLSID_CaptureGraphBuilder2, builder)) ||
        FAILED(builder->SetFiltergraph(graph.Get())) ||
        FAILED(graph->AddFilter(camera.Get(),
                                Wide(DeviceProperty(device.Get(), L"FriendlyName").value_or("")).c_str())))
        return false;
    for (const GUID& type : {MEDIATYPE_Interleaved, MEDIATYPE_Video}) {
        ComPtr<IAMStreamConfig> format;
        if (SUCCEEDED(builder->FindInterface(&PIN_CATEGORY_CAPTURE, &type, camera.Get(), IID_IAMStreamConfig,
                                             &format)))
            return SUCCEEDED(ShowProperties(format.Get(), "", owner, {200, 100}));
    }
    return false;
}
