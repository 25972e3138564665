/*
 * Finds a webcam, builds a DirectShow graph from it to a sample grabber and a null renderer, and
 * hands decoded pictures to the callback. BindDevice supplies the source filter, BuildGraph picks
 * a format and connects the filters, and Run starts the flow; each step relies on the objects that
 * the previous one created. The grabber then passes its buffers to the PictureReceiver, whose
 * CameraDecoder was set up during the connection. WaitForLoss reads the graph's events
 * independently of the pictures.
 */
#include "audio/camera/cameragraph.h"

#include <amvideo.h>
#include <evcode.h>
#include <uuids.h>

#include "audio/camera/cameradecoder.h"
#include "audio/capture/sessionclock.h"
#include "audio/directshow/samplereceiver.h"

namespace {

// REFERENCE_TIME counts in units of 100 ns, so 30 frames per second are an interval of 333333.
constexpr REFERENCE_TIME UnitsPerSecond = 10'000'000;

// Returns null if it isn't a video format of this kind.
VIDEOINFOHEADER* VideoInfo(const AM_MEDIA_TYPE& type)
{
    const bool fits = type.formattype == FORMAT_VideoInfo && type.cbFormat >= sizeof(VIDEOINFOHEADER);
    return fits ? reinterpret_cast<VIDEOINFOHEADER*>(type.pbFormat) : nullptr;
}

CSize SizeOf(const VIDEOINFOHEADER& info)
{
    return {int(info.bmiHeader.biWidth), int(std::abs(info.bmiHeader.biHeight))};
}

} // namespace

// A format in which the camera can deliver pictures.
struct CameraOffer
{
    struct Free
    {
        void operator()(AM_MEDIA_TYPE* type) const { DeleteMediaType(type); }
    };

    std::unique_ptr<AM_MEDIA_TYPE, Free> type;
    VIDEO_STREAM_CONFIG_CAPS limits;
};

namespace {

std::vector<CameraOffer> ListOffers(IAMStreamConfig& config)
{
    std::vector<CameraOffer> offers;
    int count = 0, bytes = 0;
    // GetStreamCaps writes this many bytes into limits, so another size would not fit the
    // structure.
    if (FAILED(config.GetNumberOfCapabilities(&count, &bytes)) || bytes != sizeof CameraOffer::limits)
        return {};
    for (int index = 0; index < count; ++index) {
        CameraOffer offer{};
        AM_MEDIA_TYPE* type = nullptr;
        if (config.GetStreamCaps(index, &type, reinterpret_cast<BYTE*>(&offer.limits)) != S_OK) continue;
        offer.type.reset(type);
        // Later code dereferences VideoInfo for the offers without a check, which relies on this
        // filter.
        if (VideoInfo(*type)) offers.push_back(std::move(offer));
    }
    return offers;
}

// Tries the wanted interval, then the offer's own. The list copies both before the loop overwrites
// AvgTimePerFrame.
bool SetFormat(IAMStreamConfig& config, const CameraOffer& offer, REFERENCE_TIME interval)
{
    VIDEOINFOHEADER& info = *VideoInfo(*offer.type);
    for (const REFERENCE_TIME one : {interval, info.AvgTimePerFrame}) {
        info.AvgTimePerFrame = one;
        if (SUCCEEDED(config.SetFormat(offer.type.get()))) return true;
    }
    return false;
}

} // namespace

class CameraGraph::PictureReceiver final : public SampleReceiver
{
public:
    explicit PictureReceiver(std::function<void(CameraPicture)> onPicture) : onPicture(std::move(onPicture))
    {
    }

    STDMETHODIMP BufferCB(double, BYTE* buffer, LONG length) override
    {
        CameraPicture picture;
        // Taken before decoding, so that the time the conversion needs doesn't shift it.
        picture.time = SteadyMicroseconds();
        if (buffer && length > 0 && decoder.Decode({buffer, size_t(length)}, picture))
            onPicture(std::move(picture));
        return S_OK;
    }

    CameraDecoder decoder;

private:
    const std::function<void(CameraPicture)> onPicture;
};

std::vector<ComPtr<IMoniker>> ListCameras()
{
    ComPtr<ICreateDevEnum> devices;
    ComPtr<IEnumMoniker> monikers;
    if (FAILED(CreateObject(CLSID_SystemDeviceEnum, devices)) ||
        devices->CreateClassEnumerator(CLSID_VideoInputDeviceCategory, &monikers, 0) != S_OK)
        return {};
    return TakeAll<IMoniker>(monikers.Get());
}

CameraGraph::CameraGraph(std::function<void(CameraPicture)> onPicture)
    : callback(std::make_unique<PictureReceiver>(std::move(onPicture)))
{
}

CameraGraph::~CameraGraph()
{
    // The callback is declared first and thus destroyed last, after the graph that calls it.
    if (control) control->Stop();
}

bool CameraGraph::BindDevice(int index, CString& name)
{
    const std::vector<ComPtr<IMoniker>> cameras = ListCameras();
    const auto hasName = [&](const ComPtr<IMoniker>& camera) {
        return DeviceProperty(camera.Get(), L"FriendlyName") == name;
    };
    // A negative index becomes huge as size_t and counts as out of range. If no name matches, the
    // search yields cameras.size(), which the next check rejects.
    if (!name.empty() && (size_t(index) >= cameras.size() || !hasName(cameras[index])))
        index = int(std::ranges::find_if(cameras, hasName) - cameras.begin());
    if (size_t(index) >= cameras.size()) return false;
    if (name.empty()) name = DeviceProperty(cameras[index].Get(), L"FriendlyName").value_or("");
    return SUCCEEDED(cameras[index]->BindToObject(nullptr, nullptr, IID_PPV_ARGS(&source)));
}

bool CameraGraph::BuildGraph(CSize size, int frameRate)
{
    ComPtr<ICaptureGraphBuilder2> builder;
    if (FAILED(CreateObject(CLSID_FilterGraph, graph)) ||
        FAILED(CreateObject(CLSID_CaptureGraphBuilder2, builder)) || FAILED(graph.As(&control)) ||
        FAILED(graph.CopyTo(IID_IMediaEvent, &events)) || FAILED(builder->SetFiltergraph(graph.Get())) ||
        FAILED(graph->AddFilter(source.Get(), L"Capture Filter")))
        return false;
    ComPtr<IAMStreamConfig> config;
    // Without this interface no format can be chosen, so the graph takes what the device delivers
    // as RGB32.
    if (FAILED(builder->FindInterface(&PIN_CATEGORY_CAPTURE, &MEDIATYPE_Video, source.Get(),
                                      IID_IAMStreamConfig, &config)))
        return ConnectGrabber(*builder.Get(), MEDIASUBTYPE_RGB32);

    std::vector<CameraOffer> offers = ListOffers(*config.Get());
    NoteSizes(offers);
    const auto isOffered = [&](CSize one) { return std::ranges::find(sizes, one) != sizes.end(); };
    // An unavailable size falls back to the usual one, then to that of the first offer.
    if (!isOffered(size)) size = CameraFormat::UsualSize;
    if (!isOffered(size) && !offers.empty()) size = SizeOf(*VideoInfo(*offers.front().type));
    // Many cameras deliver large pictures at the full frame rate only in a compressed format.
    const REFERENCE_TIME wanted = UnitsPerSecond / frameRate;
    const auto intervalOf = [&](const CameraOffer& offer) {
        return std::max(wanted, offer.limits.MinFrameInterval);
    };
    // At 30 wanted frames per second, an offer limited to 10 has an interval of 1000000 and sorts
    // behind one that reaches 333333. Offers with equal intervals keep the driver's order.
    std::ranges::stable_sort(offers, {}, intervalOf);
    // Not every computer has a decoder for each format. We can decode some ourselves.
    for (const CameraOffer& offer : offers) {
        if (SizeOf(*VideoInfo(*offer.type)) != size || !SetFormat(*config.Get(), offer, intervalOf(offer)))
            continue;
        // RGB32 lets DirectShow do the decoding. The camera's own format comes second and needs no
        // other decoder if CameraDecoder supports it.
        for (const GUID& subtype : {MEDIASUBTYPE_RGB32, offer.type->subtype}) {
            if (ConnectGrabber(*builder.Get(), subtype)) return true;
            // Leftover filters could get in the way of the next attempt, which adds its own
            // grabber and renderer.
            RemoveOtherFilters();
        }
    }
    return ConnectGrabber(*builder.Get(), MEDIASUBTYPE_RGB32);
}

void CameraGraph::NoteSizes(const std::vector<CameraOffer>& offers)
{
    for (const CameraOffer& offer : offers)
        if (const CSize size = SizeOf(*VideoInfo(*offer.type)); std::ranges::find(sizes, size) == sizes.end())
            sizes.push_back(size);
    // Sorts by width only; sizes of equal width stay in the order of the offers.
    std::ranges::stable_sort(sizes, {}, &CSize::cx);
}

// Removes the filters that a failed connection has added.
void CameraGraph::RemoveOtherFilters()
{
    // The filters are collected first, because removing one during an enumeration would invalidate
    // the enumerator.
    std::vector<ComPtr<IBaseFilter>> filters;
    GetFilters(graph.Get(), filters);
    for (const ComPtr<IBaseFilter>& filter : filters)
        if (filter.Get() != source.Get()) graph->RemoveFilter(filter.Get());
}

// DirectShow inserts a decoder if the camera delivers another format and Windows has one.
bool CameraGraph::ConnectGrabber(ICaptureGraphBuilder2& builder, const GUID& subtype)
{
    if (!CameraDecoder::Supports(subtype)) return false;
    ComPtr<IBaseFilter> filter, renderer;
    ComPtr<ISampleGrabber> grabber;
    AM_MEDIA_TYPE type{.majortype = MEDIATYPE_Video, .subtype = subtype};
    if (FAILED(CreateObject(SampleGrabberClass, filter)) ||
        FAILED(CreateObject(NullRendererClass, renderer)) || FAILED(filter.As(&grabber)) ||
        FAILED(grabber->SetMediaType(&type)) || FAILED(graph->AddFilter(filter.Get(), L"Grabber")) ||
        FAILED(graph->AddFilter(renderer.Get(), L"End")))
        return false;
    const auto connect = [&](const GUID& pin) {
        return SUCCEEDED(
            builder.RenderStream(&pin, &MEDIATYPE_Video, source.Get(), filter.Get(), renderer.Get()));
    };
    if (!(connect(PIN_CATEGORY_CAPTURE) || connect(PIN_CATEGORY_PREVIEW)) ||
        FAILED(grabber->GetConnectedMediaType(&type)))
        return false;
    // The request named only the kind of picture. The connected type also has the size and row
    // order that the decoder needs, and its format block must be freed afterwards.
    const bool isReadable = callback->decoder.Open(type);
    FreeMediaType(type);
    // Selects BufferCB rather than SampleCB.
    constexpr LONG ByBuffer = 1;
    return isReadable && SUCCEEDED(grabber->SetCallback(callback.get(), ByBuffer));
}

bool CameraGraph::Run()
{
    // Without a clock, pictures are delivered immediately.
    if (ComPtr<IMediaFilter> filter; SUCCEEDED(graph.As(&filter))) filter->SetSyncSource(nullptr);
    return SUCCEEDED(control->Run());
}

bool CameraGraph::Stop()
{
    return SUCCEEDED(control->Stop());
}

bool CameraGraph::WaitForLoss(DWORD milliseconds) const
{
    LONG code = 0;
    LONG_PTR first = 0, second = 0;
    // A timeout also fails, and then there is no event whose parameters must be freed.
    if (FAILED(events->GetEvent(&code, &first, &second, LONG(milliseconds)))) return false;
    // For EC_DEVICE_LOST, a second parameter of 0 means removed and 1 means available again.
    const bool isLost =
        (code == EC_DEVICE_LOST && second == 0) || code == EC_ERRORABORT || code == EC_COMPLETE;
    events->FreeEventParams(code, first, second);
    return isLost;
}
