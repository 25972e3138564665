/*
 * Builds a DirectShow graph around one capture device and adds up to two branches to it, one to
 * hear the sound and one to write it. In the writing branch, a sample grabber passes each buffer
 * to WavDest, which gives it to the WAV writer, and a null renderer ends the branch.
 * BuildCaptureGraph comes first, since the other steps use its graph and device. Stop takes both
 * branches out again but keeps the graph and the device, so new branches can be added afterwards.
 */
#include "spare/audio/audiocapturegraph.h"

#include <evcode.h>
#include <uuids.h>

#include "audio/directshow/samplereceiver.h"
#include "audio/outputdevice.h"
#include "spare/audio/graphhelpers.h"
#include "audio/wav/wavwriter.h"

namespace {

// The result points into the format block of the type, so it is valid only until the type is
// freed. Null means another kind of format or a block that is too short.
WAVEFORMATEX* WaveFormat(const AM_MEDIA_TYPE& type)
{
    const bool fits = type.formattype == FORMAT_WaveFormatEx && type.cbFormat >= sizeof(WAVEFORMATEX);
    return fits ? reinterpret_cast<WAVEFORMATEX*>(type.pbFormat) : nullptr;
}

} // namespace

// Receives the samples from the sample grabber of the graph.
class AudioCaptureGraph::WavDest : public SampleReceiver
{
public:
    STDMETHODIMP BufferCB(double, BYTE* samples, LONG bytes) override
    {
        // An empty buffer is no error and writes nothing.
        return bytes <= 0 || writer.Write(samples, size_t(bytes)) ? S_OK : E_FAIL;
    }

    WavWriter writer;
};

AudioCaptureGraph::AudioCaptureGraph() = default;

AudioCaptureGraph::~AudioCaptureGraph()
{
    // Stops the graph and closes the file before the members are released. Afterwards the window
    // must get no more messages about this graph.
    Stop();
    if (events) events->SetNotifyWindow(0, 0, 0);
}

HRESULT AudioCaptureGraph::BuildCaptureGraph(IBaseFilter* device, HWND listener)
{
    if (!device) return E_POINTER;
    HRESULT result = CreateObject(CLSID_FilterGraph, graph);
    if (SUCCEEDED(result)) result = CreateObject(CLSID_CaptureGraphBuilder2, builder);
    if (SUCCEEDED(result)) result = builder->SetFiltergraph(graph.Get());
    if (SUCCEEDED(result)) result = graph.As(&control);
    if (SUCCEEDED(result)) result = graph->QueryInterface(IID_IMediaEventEx, &events);
    // The result isn't checked: without notifications, the graph can still record.
    if (SUCCEEDED(result) && listener) events->SetNotifyWindow(OAHWND(listener), GraphEvent, 0);
    capture = device;
    return FAILED(result) ? result : graph->AddFilter(device, L"Audio Capture");
}

HRESULT AudioCaptureGraph::SetCaptureFormat(const PcmFormat& format)
{
    // Each buffer holds 50 ms, and six of them 300 ms. For 44100 Hz, 16 bits and stereo, that is
    // 176400 / 20 = 8820 bytes each.
    constexpr int buffersOfASecond = 20, buffers = 6;
    const WAVEFORMATEX wave = WaveFormatOf(format);
    // Remains if no output pin has a wave format that can be set. With several such pins, the
    // result of the last one is returned.
    HRESULT result = E_FAIL;
    for (int index = 0; IPin* const pin = FindOutputPin(capture.Get(), index); ++index) {
        ComPtr<IAMBufferNegotiation> negotiation;
        ALLOCATOR_PROPERTIES wanted{buffers, LONG(wave.nAvgBytesPerSec / buffersOfASecond), wave.nBlockAlign,
                                    0};
        // Only a suggestion, whose failure is ignored. It has to be made before the pin is
        // connected, hence before the branches are added.
        if (SUCCEEDED(pin->QueryInterface(IID_IAMBufferNegotiation, &negotiation)))
            negotiation->SuggestAllocatorProperties(&wanted);
        ComPtr<IAMStreamConfig> config;
        AM_MEDIA_TYPE* type = nullptr;
        if (FAILED(pin->QueryInterface(IID_IAMStreamConfig, &config)) || FAILED(config->GetFormat(&type)))
            continue;
        // Changes the pin's own media type in place, so its other fields keep the values that the
        // device gave.
        if (WAVEFORMATEX* const own = WaveFormat(*type)) {
            *own = wave;
            type->lSampleSize = wave.nBlockAlign;
            result = config->SetFormat(type);
        }
        DeleteMediaType(type);
    }
    return result;
}

// DirectShow adds a Smart Tee filter if the device has no pin for this.
HRESULT AudioCaptureGraph::AddAuditionFilters()
{
    if (audioRenderer) return S_OK;
    const HRESULT result =
        builder->RenderStream(&PIN_CATEGORY_PREVIEW, &MEDIATYPE_Audio, capture.Get(), nullptr, nullptr);
    // Stays null if the device has its own preview pin. AddWavDestFilters then connects to the
    // device directly.
    smartTee = FindFilterByName(graph.Get(), "Smart Tee");
    audioRenderer = FindAudioRenderer(graph.Get());
    return result;
}

HRESULT AudioCaptureGraph::AddWavDestFilters(const CString& path)
{
    ComPtr<ISampleGrabber> grabber;
    AM_MEDIA_TYPE type{.majortype = MEDIATYPE_Audio, .subtype = MEDIASUBTYPE_PCM};
    HRESULT result = CreateObject(SampleGrabberClass, wavDest);
    if (SUCCEEDED(result)) result = CreateObject(NullRendererClass, fileEnd);
    if (SUCCEEDED(result)) result = wavDest.As(&grabber);
    // Makes the grabber accept only PCM, which the WAV file needs.
    if (SUCCEEDED(result)) result = grabber->SetMediaType(&type);
    if (SUCCEEDED(result)) result = graph->AddFilter(wavDest.Get(), L"WAV Dest");
    if (SUCCEEDED(result)) result = graph->AddFilter(fileEnd.Get(), L"File Writer");
    // If there is a Smart Tee, it already occupies the device's pin, so the writing branch starts
    // at the tee. This is why the audition filters must be added first.
    IBaseFilter* const source = smartTee ? smartTee.Get() : capture.Get();
    if (SUCCEEDED(result)) result = graph->Connect(FindOutputPin(source, 0), FindInputPin(wavDest.Get(), 0));
    if (SUCCEEDED(result))
        result = graph->Connect(FindOutputPin(wavDest.Get(), 0), FindInputPin(fileEnd.Get(), 0));
    // The actual format is known only once the pins are connected. The file gets this one, which
    // needn't be the one that was requested.
    if (SUCCEEDED(result)) result = grabber->GetConnectedMediaType(&type);
    if (FAILED(result)) return result;
    const WAVEFORMATEX* const wave = WaveFormat(type);
    // Copies the values, because wave points into the type that is freed next.
    const PcmFormat format =
        wave ? PcmFormat{wave->nChannels, wave->wBitsPerSample, int(wave->nSamplesPerSec)} : PcmFormat();
    FreeMediaType(type);
    file = std::make_unique<WavDest>();
    constexpr LONG byBuffer = 1;
    // The grabber calls BufferCB with whole buffers. The receiver belongs to this object and must
    // exist as long as the graph can deliver samples.
    return file->writer.Create(path, format) ? grabber->SetCallback(file.get(), byBuffer) : E_FAIL;
}

HRESULT AudioCaptureGraph::Run()
{
    return control ? control->Run() : E_UNEXPECTED;
}

HRESULT AudioCaptureGraph::Pause()
{
    return control ? control->Pause() : E_UNEXPECTED;
}

bool AudioCaptureGraph::Stop()
{
    // No more samples may arrive when the filters are removed and the receiver is destroyed.
    if (control) control->Stop();
    const auto remove = [&](ComPtr<IBaseFilter>& filter) {
        if (filter) graph->RemoveFilter(filter.Get());
        filter.Reset();
    };
    remove(audioRenderer);
    remove(smartTee);
    remove(wavDest);
    remove(fileEnd);
    // Empties the member, so a second call, such as that of the destructor, finds no file and
    // returns true. The writer is closed here because its result tells whether the file is
    // complete.
    const std::unique_ptr<WavDest> written = std::move(file);
    return !written || written->writer.Close();
}

AudioCaptureGraph::DeviceChange AudioCaptureGraph::GetDeviceChange()
{
    DeviceChange change = Unchanged;
    LONG code = 0;
    LONG_PTR first = 0, second = 0;
    // A timeout of 0 takes the waiting events without blocking. All are removed from the queue,
    // and if the device was lost and came back meanwhile, the last event decides.
    while (events && SUCCEEDED(events->GetEvent(&code, &first, &second, 0))) {
        // The second parameter is 0 when the device was removed and 1 when it is available again.
        if (code == EC_DEVICE_LOST) change = second ? Returned : Removed;
        events->FreeEventParams(code, first, second);
    }
    return change;
}
