// The DirectShow filter of PatternCamera and PatternMicrophone. It implements only what a capture graph
// needs.
#include <windows.h>
#include <strmif.h>
#include <amvideo.h>
#include <evcode.h>
#include <uuids.h>
#include <vfwmsgs.h>
#include <cstring>
#include <span>

#include "audio/capture/sessionclock.h"
#include "audio/directshow/filters.h"
#include "common/drawing/imagefiles.h"
#include "framework/geometry.h"
#include "framework/thread.h"
#include "media/yuvconversion.h"
#include "tests/support/patterncamera.h"
#include "tests/support/testclip.h"

namespace {

const CSize UsualSizes[]{{640, 480}, {320, 240}, {640, 240}}, WideSizes[]{{960, 540}, {640, 360}};
constexpr REFERENCE_TIME Interval = 333'333; // doesn't depend on the requested rate, like in most cameras

bool HasFault(const wchar_t* fault)
{
    return bool(CHandle(OpenEventW(SYNCHRONIZE, FALSE, fault)));
}

std::span<const CSize> Sizes()
{
    return HasFault(PatternCamera::Wide) ? std::span<const CSize>(WideSizes) : UsualSizes;
}

constexpr GUID UnknownForm{0x3F3F3F3F, 0x0000, 0x0010, {0x80, 0x00, 0x00, 0xAA, 0x00, 0x38, 0x9B, 0x71}};

GUID UsualForm()
{
    return HasFault(PatternCamera::Nv12) || HasFault(PatternCamera::Wide) ? MEDIASUBTYPE_NV12
           : HasFault(PatternCamera::Mjpg)                                ? MEDIASUBTYPE_MJPG
                                                                          : MEDIASUBTYPE_RGB32;
}

AM_MEDIA_TYPE TypeOf(CSize size, const GUID& form)
{
    const bool isPixels = form == MEDIASUBTYPE_RGB32;
    const DWORD bytes = size.cx * size.cy * 4; // at most
    const auto info = new (CoTaskMemAlloc(sizeof(VIDEOINFOHEADER))) VIDEOINFOHEADER{
        .AvgTimePerFrame = Interval,
        .bmiHeader{sizeof(BITMAPINFOHEADER), size.cx, size.cy, 1, WORD(form == MEDIASUBTYPE_NV12 ? 12 : 32),
                   isPixels ? DWORD(BI_RGB) : form.Data1, bytes}};
    return {MEDIATYPE_Video, form,         TRUE,
            FALSE,           bytes,        FORMAT_VideoInfo,
            nullptr,         sizeof *info, reinterpret_cast<BYTE*>(info)};
}

// Returns the picture in this format.
CString Encoded(std::vector<uint32_t> pixels, CSize size, const GUID& form)
{
    const int width = size.cx, height = size.cy;
    CString bytes;
    if (form == MEDIASUBTYPE_MJPG) {
        Gdiplus::Bitmap bitmap(width, height, width * 4, PixelFormat32bppRGB,
                               reinterpret_cast<BYTE*>(pixels.data()));
        return EncodeImageAs(bitmap, "image/jpeg");
    }
    if (form == MEDIASUBTYPE_NV12) {
        const size_t all = pixels.size();
        std::vector<uint8_t> luma(all), blue(all / 4), red(all / 4);
        YuvConversion(0.299, 0.114, false)
            .FromPixels({reinterpret_cast<uint8_t*>(pixels.data()), width * 4},
                        {luma.data(), blue.data(), red.data(), width, width / 2, width / 2}, width, 0,
                        height);
        bytes.assign(luma.begin(), luma.end());
        for (size_t i = 0; i < blue.size(); ++i) {
            bytes += char(blue[i]);
            bytes += char(red[i]);
        }
        return bytes;
    }
    for (int y = height - 1; y >= 0; --y)
        bytes.append(reinterpret_cast<const char*>(&pixels[size_t(y) * width]), size_t(width) * 4);
    return bytes;
}

AM_MEDIA_TYPE TypeOf(const WAVEFORMATEX& sound)
{
    return {MEDIATYPE_Audio,
            MEDIASUBTYPE_PCM,
            TRUE,
            FALSE,
            sound.nAvgBytesPerSec, // larger than any sample
            FORMAT_WaveFormatEx,
            nullptr,
            sizeof sound,
            reinterpret_cast<BYTE*>(new (CoTaskMemAlloc(sizeof sound)) WAVEFORMATEX(sound))};
}

AM_MEDIA_TYPE* NewType(const AM_MEDIA_TYPE& type)
{
    return new (CoTaskMemAlloc(sizeof type)) AM_MEDIA_TYPE(type);
}

template<class Interface>
HRESULT Give(Interface* object, auto** result)
{
    *result = object;
    if (object) object->AddRef();
    return object ? S_OK : E_NOINTERFACE;
}

// Objects are never released, because test programs run only for a short time.
#define NEVER_FREED                                                                                          \
    STDMETHODIMP_(ULONG) AddRef() override                                                                   \
    {                                                                                                        \
        return 2;                                                                                            \
    }                                                                                                        \
    STDMETHODIMP_(ULONG) Release() override                                                                  \
    {                                                                                                        \
        return 1;                                                                                            \
    }

template<class Interface, class Item>
struct ListOfOne : Interface
{
    explicit ListOfOne(std::function<Item*()> make) : make(std::move(make)) {}

    NEVER_FREED
    STDMETHODIMP QueryInterface(REFIID, void**) override { return E_NOINTERFACE; }
    STDMETHODIMP Next(ULONG, Item** items, ULONG* count) override
    {
        if (count) *count = !isTaken;
        if (std::exchange(isTaken, true)) return S_FALSE;
        *items = make();
        return S_OK;
    }
    STDMETHODIMP Skip(ULONG) override
    {
        isTaken = true;
        return S_OK;
    }
    STDMETHODIMP Reset() override
    {
        isTaken = false;
        return S_OK;
    }
    STDMETHODIMP Clone(Interface**) override { return E_NOTIMPL; }

    const std::function<Item*()> make;
    bool isTaken = false;
};

struct PatternPin : IPin, IAMStreamConfig, IKsPropertySet
{
    PatternPin(IBaseFilter& filter, bool isMicrophone) : filter(filter), isMicrophone(isMicrophone) {}

    AM_MEDIA_TYPE Type() const { return isMicrophone ? TypeOf(sound) : TypeOf(size, form); }

    NEVER_FREED
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        if (id == IID_IAMStreamConfig) return Give<IAMStreamConfig>(this, object);
        if (id == IID_IKsPropertySet) return Give<IKsPropertySet>(this, object);
        return Give<IPin>(id == IID_IPin || id == IID_IUnknown ? this : nullptr, object);
    }

    STDMETHODIMP Connect(IPin* other, const AM_MEDIA_TYPE*) override
    {
        const AM_MEDIA_TYPE type = Type();
        ALLOCATOR_PROPERTIES wanted{2, LONG(type.lSampleSize), 1, 0}, given;
        if (const HRESULT result = other->ReceiveConnection(this, &type); FAILED(result)) return result;
        peer = other;
        peer.As(&input);
        CoCreateInstance(CLSID_MemoryAllocator, nullptr, CLSCTX_INPROC, IID_PPV_ARGS(&allocator));
        allocator->SetProperties(&wanted, &given);
        return input->NotifyAllocator(allocator.Get(), FALSE);
    }
    STDMETHODIMP Disconnect() override
    {
        peer.Reset();
        input.Reset();
        allocator.Reset();
        return S_OK;
    }
    STDMETHODIMP ConnectedTo(IPin** other) override
    {
        return SUCCEEDED(Give(peer.Get(), other)) ? S_OK : VFW_E_NOT_CONNECTED;
    }
    STDMETHODIMP ConnectionMediaType(AM_MEDIA_TYPE* type) override
    {
        *type = Type();
        return S_OK;
    }
    STDMETHODIMP QueryPinInfo(PIN_INFO* info) override
    {
        *info = {&filter, PINDIR_OUTPUT, L"Capture"};
        return S_OK;
    }
    STDMETHODIMP QueryDirection(PIN_DIRECTION* direction) override
    {
        *direction = PINDIR_OUTPUT;
        return S_OK;
    }
    STDMETHODIMP EnumMediaTypes(IEnumMediaTypes** types) override
    {
        return Give(new ListOfOne<IEnumMediaTypes, AM_MEDIA_TYPE>([this] { return NewType(Type()); }), types);
    }
    STDMETHODIMP ReceiveConnection(IPin*, const AM_MEDIA_TYPE*) override { return E_NOTIMPL; }
    STDMETHODIMP QueryId(LPWSTR*) override { return E_NOTIMPL; }
    // A filter that is connected to this pin asks for its format.
    STDMETHODIMP QueryAccept(const AM_MEDIA_TYPE* type) override
    {
        return isMicrophone && type->subtype == MEDIASUBTYPE_PCM ? S_OK : S_FALSE;
    }
    STDMETHODIMP QueryInternalConnections(IPin**, ULONG*) override { return E_NOTIMPL; }
    STDMETHODIMP EndOfStream() override { return E_NOTIMPL; }
    STDMETHODIMP BeginFlush() override { return E_NOTIMPL; }
    STDMETHODIMP EndFlush() override { return E_NOTIMPL; }
    STDMETHODIMP NewSegment(REFERENCE_TIME, REFERENCE_TIME, double) override { return E_NOTIMPL; }

    STDMETHODIMP SetFormat(AM_MEDIA_TYPE* type) override
    {
        if (isMicrophone) {
            sound = *reinterpret_cast<WAVEFORMATEX*>(type->pbFormat);
            return S_OK;
        }
        const VIDEOINFOHEADER& info = *reinterpret_cast<VIDEOINFOHEADER*>(type->pbFormat);
        if (info.AvgTimePerFrame != Interval) return VFW_E_INVALIDMEDIATYPE;
        form = type->subtype;
        size = {int(info.bmiHeader.biWidth), int(info.bmiHeader.biHeight)};
        return S_OK;
    }
    STDMETHODIMP GetFormat(AM_MEDIA_TYPE** type) override
    {
        *type = NewType(Type());
        return S_OK;
    }
    STDMETHODIMP GetNumberOfCapabilities(int* count, int* bytes) override
    {
        *count = 2 * int(Sizes().size());
        *bytes = sizeof(VIDEO_STREAM_CONFIG_CAPS);
        return S_OK;
    }
    STDMETHODIMP GetStreamCaps(int index, AM_MEDIA_TYPE** type, BYTE* limits) override
    {
        new (limits) VIDEO_STREAM_CONFIG_CAPS{.MinFrameInterval = Interval, .MaxFrameInterval = Interval};
        const std::span<const CSize> sizes = Sizes();
        const bool isFirst = index < int(sizes.size());
        *type = NewType(TypeOf(sizes[index % sizes.size()],
                               isFirst && HasFault(PatternCamera::Unknown) ? UnknownForm : UsualForm()));
        return S_OK;
    }

    // The only property of the pin is its category.
    STDMETHODIMP Get(REFGUID, DWORD, void*, DWORD, void* value, DWORD, DWORD* bytes) override
    {
        *static_cast<GUID*>(value) = PIN_CATEGORY_CAPTURE;
        *bytes = sizeof(GUID);
        return S_OK;
    }
    STDMETHODIMP Set(REFGUID, DWORD, void*, DWORD, void*, DWORD) override { return E_NOTIMPL; }
    STDMETHODIMP QuerySupported(REFGUID, DWORD, DWORD*) override { return E_NOTIMPL; }

    void SendPicture() const
    {
        ComPtr<IMediaSample> sample;
        BYTE* rows = nullptr;
        if (FAILED(allocator->GetBuffer(&sample, nullptr, nullptr, 0))) return;
        sample->GetPointer(&rows);
        const int number = int(SteadyMicroseconds() / 1000 / PatternCamera::TickMs % PatternCamera::Numbers);
        const CString bytes = Encoded(TestClipPicture(number, size.cx, size.cy), size, form);
        std::ranges::copy(bytes, rows);
        sample->SetActualDataLength(LONG(bytes.size()));
        input->Receive(sample.Get());
    }

    // Sends the sound since the last call.
    void SendSound()
    {
        ComPtr<IMediaSample> sample;
        BYTE* bytes = nullptr;
        const int64_t now = SteadyMicroseconds();
        const int64_t frames =
            std::min<int64_t>((now - heardUntil) * sound.nSamplesPerSec / 1'000'000, sound.nSamplesPerSec);
        if (frames <= 0 || FAILED(allocator->GetBuffer(&sample, nullptr, nullptr, 0))) return;
        heardUntil += frames * 1'000'000 / sound.nSamplesPerSec;
        sample->GetPointer(&bytes);
        std::memset(bytes, PatternMicrophone::Heard, size_t(frames * sound.nBlockAlign));
        sample->SetActualDataLength(LONG(frames * sound.nBlockAlign));
        input->Receive(sample.Get());
    }

    IBaseFilter& filter;
    const bool isMicrophone;
    WAVEFORMATEX sound{WAVE_FORMAT_PCM, 1, 8000, 16000, 2, 16, 0};
    int64_t heardUntil = 0;
    CSize size = Sizes().back();
    GUID form = UsualForm();
    ComPtr<IPin> peer;
    ComPtr<IMemInputPin> input;
    ComPtr<IMemAllocator> allocator;
};

struct PatternFilter : IBaseFilter
{
    explicit PatternFilter(bool isMicrophone) : pin(*this, isMicrophone) {}

    NEVER_FREED
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        const bool isKnown = id == IID_IBaseFilter || id == IID_IMediaFilter || id == IID_IUnknown;
        return Give<IBaseFilter>(isKnown ? this : nullptr, object);
    }

    STDMETHODIMP Pause() override
    {
        if (HasFault(PatternCamera::Busy)) return HRESULT_FROM_WIN32(ERROR_NO_SYSTEM_RESOURCES);
        sender.RequestStop();
        state = State_Paused;
        return pin.allocator->Commit();
    }
    STDMETHODIMP Run(REFERENCE_TIME) override
    {
        if (const HRESULT result = Pause(); FAILED(result)) return result;
        if (!pin.isMicrophone) light.Reset(CreateEventW(nullptr, TRUE, FALSE, PatternCamera::On));
        sender = CThread([this](std::stop_token stop) { Send(stop); });
        state = State_Running;
        return S_OK;
    }
    STDMETHODIMP Stop() override
    {
        while (HasFault(PatternCamera::Stuck)) Sleep(20);
        if (pin.allocator) pin.allocator->Decommit();
        sender = CThread();
        light.Reset();
        state = State_Stopped;
        return S_OK;
    }
    // A live source has no picture while it is paused.
    STDMETHODIMP GetState(DWORD, FILTER_STATE* result) override
    {
        *result = state;
        return state == State_Paused ? VFW_S_CANT_CUE : S_OK;
    }
    STDMETHODIMP EnumPins(IEnumPins** pins) override
    {
        return Give(new ListOfOne<IEnumPins, IPin>([this] { return &pin; }), pins);
    }
    STDMETHODIMP QueryFilterInfo(FILTER_INFO* info) override
    {
        *info = {L"Pattern"};
        Give(graph, &info->pGraph);
        return S_OK;
    }
    STDMETHODIMP JoinFilterGraph(IFilterGraph* newGraph, LPCWSTR) override
    {
        graph = newGraph;
        return S_OK;
    }
    STDMETHODIMP SetSyncSource(IReferenceClock*) override { return S_OK; }
    STDMETHODIMP GetSyncSource(IReferenceClock** clock) override
    {
        *clock = nullptr;
        return S_OK;
    }
    STDMETHODIMP GetClassID(CLSID* id) override
    {
        return CLSIDFromString(pin.isMicrophone ? PatternMicrophone::ClassText : PatternCamera::ClassText,
                               id);
    }
    STDMETHODIMP FindPin(LPCWSTR, IPin**) override { return E_NOTIMPL; }
    STDMETHODIMP QueryVendorInfo(LPWSTR*) override { return E_NOTIMPL; }

    void Send(std::stop_token stop)
    {
        pin.heardUntil = SteadyMicroseconds();
        for (; !HasFault(PatternCamera::Unplugged); Sleep(Interval / 10'000)) {
            if (stop.stop_requested()) return;
            if (HasFault(PatternCamera::Slow)) continue;
            if (pin.isMicrophone)
                pin.SendSound();
            else
                pin.SendPicture();
        }
        if (ComPtr<IMediaEventSink> events; SUCCEEDED(graph->QueryInterface(IID_IMediaEventSink, &events)))
            events->Notify(EC_DEVICE_LOST, LONG_PTR(this), 0);
    }

    PatternPin pin;
    IFilterGraph* graph = nullptr;
    FILTER_STATE state = State_Stopped;
    CThread sender;
    CHandle light;
};

struct Factory : IClassFactory
{
    explicit Factory(bool isMicrophone) : isMicrophone(isMicrophone) {}

    NEVER_FREED
    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        return Give<IClassFactory>(id == IID_IClassFactory || id == IID_IUnknown ? this : nullptr, object);
    }
    STDMETHODIMP CreateInstance(IUnknown*, REFIID id, void** object) override
    {
        return (new PatternFilter(isMicrophone))->QueryInterface(id, object);
    }
    STDMETHODIMP LockServer(BOOL) override { return S_OK; }

    const bool isMicrophone;
} camera(false), microphone(true);

} // namespace

extern "C" HRESULT WINAPI DllGetClassObject(REFCLSID wanted, REFIID id, void** object)
{
    CLSID microphoneClass;
    CLSIDFromString(PatternMicrophone::ClassText, &microphoneClass);
    return (wanted == microphoneClass ? microphone : camera).QueryInterface(id, object);
}
