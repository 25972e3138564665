#include "spare/audio/graphhelpers.h"

#include <evcode.h>
#include <uuids.h>
#include <cmath>
#include <cstdarg>
#include <cstdio>

#include "common/files/fileaccess.h"
#include "framework/wide.h"

namespace {

constexpr int64_t unitsPerSecond = 10'000'000;
constexpr wchar_t graphStream[] = L"ActiveMovieGraph";
constexpr char unreadable[] = "<ERROR>";

bool OffersFirst(IPin* pin, const GUID& majorType)
{
    ComPtr<IEnumMediaTypes> types;
    AM_MEDIA_TYPE* type = nullptr;
    if (FAILED(pin->EnumMediaTypes(&types)) || types->Next(1, &type, nullptr) != S_OK) return false;
    const bool isWanted = type->majortype == majorType;
    DeleteMediaType(type);
    return isWanted;
}

ComPtr<IBaseFilter> FilterOf(IPin* pin)
{
    ComPtr<IBaseFilter> filter;
    if (PIN_INFO info{}; pin && SUCCEEDED(pin->QueryPinInfo(&info))) *filter.GetAddressOf() = info.pFilter;
    return filter;
}

// Changes the time format of the graph during its lifetime.
class TimeFormat
{
public:
    TimeFormat(IMediaSeeking* seeking, const GUID& format) : seeking(seeking)
    {
        result = seeking->GetTimeFormat(&before);
        if (SUCCEEDED(result)) result = seeking->SetTimeFormat(&format);
    }
    ~TimeFormat() { seeking->SetTimeFormat(&before); }

    HRESULT result;

private:
    IMediaSeeking* const seeking;
    GUID before{};
};

std::optional<GUID> ConnectedType(IPin* pin)
{
    AM_MEDIA_TYPE type{};
    if (FAILED(pin->ConnectionMediaType(&type))) return std::nullopt;
    FreeMediaType(type);
    return type.majortype;
}

HRESULT MoveTo(IMediaSeeking* seeking, LONGLONG position)
{
    return seeking->SetPositions(&position, AM_SEEKING_AbsolutePositioning, nullptr,
                                 AM_SEEKING_NoPositioning);
}

CString ClsidText(const CLSID& id)
{
    wchar_t text[40]{};
    StringFromGUID2(id, text, int(std::size(text)));
    return Narrow(text);
}

#define EVENT(name)                                                                                          \
    {                                                                                                        \
        name, #name                                                                                          \
    }
constexpr std::pair<LONG, const char*> events[]{EVENT(EC_COMPLETE),
                                                EVENT(EC_USERABORT),
                                                EVENT(EC_ERRORABORT),
                                                EVENT(EC_TIME),
                                                EVENT(EC_REPAINT),
                                                EVENT(EC_STREAM_ERROR_STOPPED),
                                                EVENT(EC_STREAM_ERROR_STILLPLAYING),
                                                EVENT(EC_ERROR_STILLPLAYING),
                                                EVENT(EC_PALETTE_CHANGED),
                                                EVENT(EC_VIDEO_SIZE_CHANGED),
                                                EVENT(EC_QUALITY_CHANGE),
                                                EVENT(EC_SHUTTING_DOWN),
                                                EVENT(EC_CLOCK_CHANGED),
                                                EVENT(EC_PAUSED),
                                                EVENT(EC_OPENING_FILE),
                                                EVENT(EC_BUFFERING_DATA),
                                                EVENT(EC_FULLSCREEN_LOST),
                                                EVENT(EC_ACTIVATE),
                                                EVENT(EC_NEED_RESTART),
                                                EVENT(EC_WINDOW_DESTROYED),
                                                EVENT(EC_DISPLAY_CHANGED),
                                                EVENT(EC_STARVATION),
                                                EVENT(EC_OLE_EVENT),
                                                EVENT(EC_NOTIFY_WINDOW),
                                                EVENT(EC_STREAM_CONTROL_STOPPED),
                                                EVENT(EC_STREAM_CONTROL_STARTED),
                                                EVENT(EC_END_OF_SEGMENT),
                                                EVENT(EC_SEGMENT_STARTED),
                                                EVENT(EC_LENGTH_CHANGED),
                                                EVENT(EC_DEVICE_LOST),
                                                EVENT(EC_SAMPLE_NEEDED),
                                                EVENT(EC_PROCESSING_LATENCY),
                                                EVENT(EC_SAMPLE_LATENCY),
                                                EVENT(EC_SCRUB_TIME),
                                                EVENT(EC_STEP_COMPLETE),
                                                EVENT(EC_NEW_PIN),
                                                EVENT(EC_RENDER_FINISHED),
                                                EVENT(EC_TIMECODE_AVAILABLE),
                                                EVENT(EC_EXTDEVICE_MODE_CHANGE),
                                                EVENT(EC_STATE_CHANGE),
                                                EVENT(EC_PLEASE_REOPEN),
                                                EVENT(EC_STATUS),
                                                EVENT(EC_MARKER_HIT),
                                                EVENT(EC_LOADSTATUS),
                                                EVENT(EC_FILE_CLOSED),
                                                EVENT(EC_ERRORABORTEX),
                                                EVENT(EC_EOS_SOON),
                                                EVENT(EC_CONTENTPROPERTY_CHANGED),
                                                EVENT(EC_BANDWIDTHCHANGE),
                                                EVENT(EC_VIDEOFRAMEREADY),
                                                EVENT(EC_GRAPH_CHANGED),
                                                EVENT(EC_CLOCK_UNSET),
                                                EVENT(EC_VMR_RENDERDEVICE_SET),
                                                EVENT(EC_VMR_SURFACE_FLIPPED),
                                                EVENT(EC_VMR_RECONNECTION_FAILED),
                                                EVENT(EC_PREPROCESS_COMPLETE),
                                                EVENT(EC_CODECAPI_EVENT),
                                                EVENT(EC_BUILT),
                                                EVENT(EC_UNBUILT)};
#undef EVENT

} // namespace

ComPtr<IBaseFilter> FindFilterByName(IFilterGraph* graph, const CString& name)
{
    std::vector<ComPtr<IBaseFilter>> filters;
    GetFilters(graph, filters);
    for (const auto& filter : filters)
        if (FilterName(filter.Get()) == name) return filter;
    return nullptr;
}

IPin* FindOutputPin(IBaseFilter* filter, int index)
{
    ComPtr<IPin> pin;
    FindPinByDirection(filter, PINDIR_OUTPUT, index, &pin);
    return pin.Get();
}

HRESULT FindUpstreamPinByType(IPin* start, const GUID& majorType, int index, IPin** found)
{
    if (!found) return E_POINTER;
    *found = nullptr;
    for (ComPtr<IBaseFilter> filter = FilterOf(start); filter;) {
        std::vector<ComPtr<IPin>> pins;
        if (const HRESULT result = GetPins(filter.Get(), pins); FAILED(result)) return result;
        filter = nullptr;
        for (const auto& pin : pins) {
            PIN_DIRECTION direction{};
            if (SUCCEEDED(pin->QueryDirection(&direction)) && direction == PINDIR_OUTPUT) {
                if (OffersFirst(pin.Get(), majorType) && index-- == 0) return pin.CopyTo(found);
            } else if (ComPtr<IPin> upstream; SUCCEEDED(pin->ConnectedTo(&upstream))) {
                filter = FilterOf(upstream.Get());
            }
        }
    }
    return E_FAIL;
}

void DebugPrint(const char* format, ...)
{
    char text[1024];
    va_list values;
    va_start(values, format);
    std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    OutputDebugStringW(Wide(text).c_str());
}

HRESULT ListGraphFilters(IFilterGraph* graph, CListBox& list)
{
    if (!graph) return E_NOINTERFACE;
    list.Clear();
    std::vector<ComPtr<IBaseFilter>> filters;
    const HRESULT result = GetFilters(graph, filters);
    if (FAILED(result)) list.Add(unreadable);
    for (const auto& filter : filters) list.Add(FilterName(filter.Get()).value_or(unreadable));
    return result;
}

HRESULT ListPinsOfSelectedFilter(IFilterGraph* graph, const CListBox& filters, CListBox& inputs,
                                 CListBox& outputs)
{
    const ComPtr<IBaseFilter> filter = FindFilterByName(graph, SelectedText(filters));
    if (!filter) return E_UNEXPECTED;
    const HRESULT result = ListFilterPins(filter.Get(), PINDIR_INPUT, inputs);
    return FAILED(result) ? result : ListFilterPins(filter.Get(), PINDIR_OUTPUT, outputs);
}

ComPtr<IBaseFilter> FindRendererByMediaType(IFilterGraph* graph, const GUID& majorType)
{
    std::vector<ComPtr<IBaseFilter>> filters;
    GetFilters(graph, filters);
    for (const auto& filter : filters) {
        int inputs = 0, outputs = 0;
        CountFilterPins(filter.Get(), inputs, outputs);
        if (inputs == 1 && outputs == 0 && ConnectedType(FindInputPin(filter.Get(), 0)) == majorType)
            return filter;
    }
    return nullptr;
}

ComPtr<IBaseFilter> FindAudioRenderer(IFilterGraph* graph)
{
    return FindRendererByMediaType(graph, MEDIATYPE_Audio);
}

ComPtr<IBaseFilter> FindVideoRenderer(IFilterGraph* graph)
{
    return FindRendererByMediaType(graph, MEDIATYPE_Video);
}

HRESULT CountFilterPins(IBaseFilter* filter, int& inputs, int& outputs)
{
    inputs = outputs = 0;
    std::vector<ComPtr<IPin>> pins;
    const HRESULT result = GetPins(filter, pins);
    for (const auto& pin : pins) {
        PIN_DIRECTION direction{};
        if (SUCCEEDED(pin->QueryDirection(&direction))) ++(direction == PINDIR_INPUT ? inputs : outputs);
    }
    return result;
}

HRESULT CountAllFilterPins(IBaseFilter* filter, int& count)
{
    int inputs = 0, outputs = 0;
    const HRESULT result = CountFilterPins(filter, inputs, outputs);
    count = inputs + outputs;
    return result;
}

HRESULT StepOrSeekFrame(IMediaSeeking* seeking, double framesPerSecond, int64_t frame)
{
    if (!seeking) return E_POINTER;
    if (const TimeFormat frames(seeking, TIME_FORMAT_FRAME); SUCCEEDED(frames.result)) {
        LONGLONG position = 0;
        const HRESULT result = seeking->GetCurrentPosition(&position);
        return FAILED(result) ? result : MoveTo(seeking, position + 1);
    }
    if (!(framesPerSecond > 0)) return E_INVALIDARG;
    return MoveTo(seeking, std::llround((double(frame) + 0.5) * double(unitsPerSecond) / framesPerSecond));
}

bool CanFrameStep(IGraphBuilder* graph)
{
    ComPtr<IVideoFrameStep> step;
    return graph && SUCCEEDED(graph->QueryInterface(IID_PPV_ARGS(&step))) &&
           step->CanStep(0, nullptr) == S_OK;
}

HRESULT FormatGraphDuration(IMediaSeeking* seeking, CString& text)
{
    text = "<00:00.000>";
    if (!seeking) return E_POINTER;
    const TimeFormat time(seeking, TIME_FORMAT_MEDIA_TIME);
    LONGLONG duration = 0;
    const HRESULT result = FAILED(time.result) ? time.result : seeking->GetDuration(&duration);
    if (FAILED(result)) return result;
    const int64_t milliseconds = duration / (unitsPerSecond / 1000);
    text = Format("%02dm:%02d.%03ds", int(milliseconds / 60000), int(milliseconds / 1000 % 60),
                  int(milliseconds % 1000));
    return S_OK;
}

HRESULT GetGraphState(IMediaControl* control, OAFilterState& state)
{
    constexpr LONG longestWait = 200;
    return control ? control->GetState(longestWait, &state) : E_POINTER;
}

HRESULT AddGraphToRot(IUnknown* graph, DWORD& registration)
{
    if (!graph) return E_POINTER;
    ComPtr<IRunningObjectTable> table;
    ComPtr<IMoniker> name;
    const CString text =
        Format("FilterGraph %08x pid %08x", unsigned(uintptr_t(graph)), unsigned(GetCurrentProcessId()));
    HRESULT result = GetRunningObjectTable(0, &table);
    if (SUCCEEDED(result)) result = CreateItemMoniker(L"!", Wide(text).c_str(), &name);
    return FAILED(result)
               ? result
               : table->Register(ROTFLAGS_REGISTRATIONKEEPSALIVE, graph, name.Get(), &registration);
}

void RemoveGraphFromRot(DWORD registration)
{
    ComPtr<IRunningObjectTable> table;
    if (SUCCEEDED(GetRunningObjectTable(0, &table))) table->Revoke(registration);
}

HRESULT SaveGraphFile(IGraphBuilder* graph, const CString& path)
{
    if (!graph) return E_POINTER;
    ComPtr<IPersistStream> content;
    ComPtr<IStorage> storage;
    ComPtr<IStream> stream;
    HRESULT result = graph->QueryInterface(IID_PPV_ARGS(&content));
    if (SUCCEEDED(result))
        result = StgCreateDocfile(WidePath(path).c_str(),
                                  STGM_CREATE | STGM_TRANSACTED | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, 0,
                                  &storage);
    if (SUCCEEDED(result))
        result = storage->CreateStream(graphStream, STGM_WRITE | STGM_CREATE | STGM_SHARE_EXCLUSIVE, 0, 0,
                                       &stream);
    if (SUCCEEDED(result)) result = content->Save(stream.Get(), TRUE);
    return FAILED(result) ? result : storage->Commit(STGC_DEFAULT);
}

HRESULT LoadGraphFile(IGraphBuilder* graph, const CString& path)
{
    if (!graph) return E_POINTER;
    const std::wstring name = WidePath(path);
    if (StgIsStorageFile(name.c_str()) != S_OK) return E_FAIL;
    ComPtr<IPersistStream> content;
    ComPtr<IStorage> storage;
    ComPtr<IStream> stream;
    HRESULT result = StgOpenStorage(
        name.c_str(), nullptr, STGM_TRANSACTED | STGM_READ | STGM_SHARE_DENY_WRITE, nullptr, 0, &storage);
    if (SUCCEEDED(result)) result = graph->QueryInterface(IID_PPV_ARGS(&content));
    if (SUCCEEDED(result))
        result = storage->OpenStream(graphStream, nullptr, STGM_READ | STGM_SHARE_EXCLUSIVE, 0, &stream);
    return FAILED(result) ? result : content->Load(stream.Get());
}

CString GetFilterServerPath(const CLSID& filter)
{
    const CString key = "Software\\Classes\\CLSID\\" + ClsidText(filter) + "\\InprocServer32";
    wchar_t path[MAX_PATH]{};
    DWORD bytes = sizeof path;
    const LSTATUS result =
        RegGetValueW(HKEY_LOCAL_MACHINE, Wide(key).c_str(), nullptr, RRF_RT_REG_SZ, nullptr, path, &bytes);
    return result == ERROR_SUCCESS ? Narrow(path) : "<Unknown>";
}

HRESULT ListCategoryClsids(ICreateDevEnum* given, const CLSID& category, CListBox& list)
{
    ComPtr<IEnumMoniker> devices;
    const HRESULT result = GetCategoryDevices(given, category, devices);
    return FAILED(result) ? result : FillClsidList(devices.Get(), list);
}

HRESULT FillClsidList(IEnumMoniker* monikers, CListBox& list)
{
    return ListDevices(monikers, list, [&](const ComPtr<IMoniker>& device) {
        const auto text = DeviceProperty(device.Get(), L"CLSID");
        CLSID id{};
        if (!text || FAILED(CLSIDFromString(Wide(*text).c_str(), &id))) return;
        const int index = list.Add(DeviceProperty(device.Get(), L"FriendlyName").value_or(*text));
        if (index >= 0) list.Send(LB_SETITEMDATA, WPARAM(index), LPARAM(new CLSID(id)));
    });
}

HRESULT ListFilterCategories(CListBox& list)
{
    return ListCategoryClsids(nullptr, CLSID_ActiveMovieCategories, list);
}

void FreeListItemData(CListBox& list)
{
    for (int index = 0; index < list.Count(); ++index)
        if (const LRESULT data = list.Send(LB_GETITEMDATA, WPARAM(index)); data != LB_ERR)
            delete reinterpret_cast<CLSID*>(data);
    list.Clear();
}

bool GetFileSizeAndDate(const CString& path, CString& size, CString& date)
{
    WIN32_FILE_ATTRIBUTE_DATA file{};
    FILETIME local{};
    SYSTEMTIME time{};
    if (!GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &file)) {
        DebugPrint("*** Failed(0x%x) to open file (to read size)!\r\n", unsigned(GetLastError()));
        return false;
    }
    FileTimeToLocalFileTime(&file.ftLastWriteTime, &local);
    FileTimeToSystemTime(&local, &time);
    size = Format("Size: %lld bytes", (long long)(GetFileSizeByName(path)));
    date = Format("File date: %02d/%02d/%d", time.wMonth, time.wDay, time.wYear);
    return true;
}

void AddEventCodeName(CListBox& list, LONG code)
{
    const auto found = std::ranges::find(events, code, &std::pair<LONG, const char*>::first);
    if (found != std::end(events))
        list.Add(found->second);
    else
        DebugPrint("  Received unknown event code (0x%x)\r\n", unsigned(code));
}
