// Records an audio capture device through a DirectShow graph: the sound is heard while it goes into a WAV
// file, either or both. The results are those of the calls that fail, else a success.
#pragma once

#include <control.h>
#include <memory>

#include "audio/audioblock.h"
#include "audio/directshow/filters.h"

class AudioCaptureGraph
{
public:
    // To the window, when GetDeviceChange has something to tell.
    static constexpr UINT GraphEvent = WM_APP + 1;

    AudioCaptureGraph();
    ~AudioCaptureGraph();

    HRESULT BuildCaptureGraph(IBaseFilter* device, HWND listener = nullptr);
    // In this order; each may be left out.
    HRESULT SetCaptureFormat(const PcmFormat& format);
    HRESULT AddAuditionFilters();
    // An older file is overwritten.
    HRESULT AddWavDestFilters(const CString& path);

    // Also after a pause.
    HRESULT Run();
    HRESULT Pause();
    // Takes both branches off and completes the file. False when that could not be written.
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
