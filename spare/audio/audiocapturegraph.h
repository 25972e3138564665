// Records an audio capture device with a DirectShow graph, which can play the sound, write it to a WAV file,
// or both. The functions return the error of the call that failed, or a success code.
#pragma once

#include <control.h>
#include <memory>

#include "audio/audioblock.h"
#include "audio/directshow/filters.h"

class AudioCaptureGraph
{
public:
    // Sent to the window when GetDeviceChange has news.
    static constexpr UINT GraphEvent = WM_APP + 1;

    AudioCaptureGraph();
    ~AudioCaptureGraph();

    HRESULT BuildCaptureGraph(IBaseFilter* device, HWND listener = nullptr);
    // Call these functions in this order. Each is optional.
    HRESULT SetCaptureFormat(const PcmFormat& format);
    HRESULT AddAuditionFilters();
    // Replaces an existing file.
    HRESULT AddWavDestFilters(const CString& path);

    // Also continues after a pause.
    HRESULT Run();
    HRESULT Pause();
    // Removes both branches and completes the file. Returns false if it could not be written.
    bool Stop();

    IFilterGraph* Graph() const { return graph.Get(); }

    enum DeviceChange
    {
        Unchanged,
        Removed,
        Returned
    };
    DeviceChange GetDeviceChange();

private:
    class WavDest;

    ComPtr<IBaseFilter> capture, smartTee, audioRenderer, wavDest, fileEnd;
    ComPtr<IGraphBuilder> graph;
    ComPtr<ICaptureGraphBuilder2> builder;
    ComPtr<IMediaControl> control;
    ComPtr<IMediaEventEx> events;
    std::unique_ptr<WavDest> file;
};
