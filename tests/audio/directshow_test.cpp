/*
 * Tests the DirectShow helpers on filter graphs with a short generated sound, on a simulated
 * camera and on hand-made frames. The fixture writes the sound to a file, which a graph then opens
 * as its source, and a hidden list box takes the entries that the listing functions add. The data
 * of these entries must be freed or released by the matching helper before the list is used again.
 */
#include "audio/directshow/filterlists.h"

#include <evcode.h>
#include <uuids.h>
#include <cstring>

#include "audio/camera/cameragraph.h"
#include "spare/audio/audiocapturegraph.h"
#include "spare/audio/framegrabber.h"
#include "spare/audio/graphhelpers.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/patterncamera.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

namespace {

struct List : CListBox
{
    List() { Create({.className = L"LISTBOX", .style = WS_POPUP}); }
    // Searches the whole list and ignores case. Returns the index, or -1 (LB_ERR) if there is no
    // such entry.
    LRESULT Find(const wchar_t* text) const { return Send(LB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(text)); }
};

struct DirectShow : SoundTest
{
    CString WriteSound(int milliseconds) const
    {
        WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({2, 16, 44100}, milliseconds));
        return Path("a.wav");
    }
};

} // namespace

TEST_F(DirectShow, FiltersAndPinsOfAGraphAreFound)
{
    ComPtr<IGraphBuilder> graph;
    ComPtr<IBaseFilter> source;
    ASSERT_EQ(S_OK, CreateObject(CLSID_FilterGraph, graph));
    ASSERT_EQ(S_OK, graph->AddSourceFilter(Wide(WriteSound(200)).c_str(), L"Quelle ä", &source));
    IPin* const output = FindOutputPin(source.Get(), 0);
    ASSERT_TRUE(SUCCEEDED(graph->Render(output)));
    EXPECT_FALSE(FindInputPin(source.Get(), 0) || FindOutputPin(source.Get(), 1));
    EXPECT_EQ(source.Get(), FindFilterByName(graph.Get(), "Quelle ä").Get());
    // Unlike the list box, this search distinguishes upper and lower case.
    EXPECT_FALSE(FindFilterByName(graph.Get(), "quelle ä"));

    List filters, inputs, outputs;
    EXPECT_EQ(S_OK, ListGraphFilters(graph.Get(), filters));
    EXPECT_EQ(3, filters.Count());
    EXPECT_EQ(E_UNEXPECTED, ListPinsOfSelectedFilter(graph.Get(), filters, inputs, outputs));
    filters.Select(int(filters.Find(L"Quelle ä")));
    EXPECT_EQ(S_OK, ListPinsOfSelectedFilter(graph.Get(), filters, inputs, outputs));
    EXPECT_EQ(0, inputs.Count());
    EXPECT_EQ(0, outputs.Find(L"Output"));

    std::vector<ComPtr<IBaseFilter>> all;
    GetFilters(graph.Get(), all);
    // The renderer is the end of the chain, so it is the filter without an output.
    const auto renderer =
        std::ranges::find_if(all, [](auto& filter) { return !FindOutputPin(filter.Get(), 0); });
    ASSERT_NE(all.end(), renderer);
    IPin* const end = FindInputPin(renderer->Get(), 0);
    ComPtr<IPin> found;
    // Searches from the renderer back to the source. The file source delivers a plain byte stream,
    // so the pin of this type is its output. Only one pin on the way gives audio, so index 0 is
    // found and index 1 is not.
    EXPECT_EQ(S_OK, FindUpstreamPinByType(end, MEDIATYPE_Stream, 0, &found));
    EXPECT_EQ(output, found.Get());
    EXPECT_EQ(S_OK, FindUpstreamPinByType(end, MEDIATYPE_Audio, 0, &found));
    EXPECT_EQ(E_FAIL, FindUpstreamPinByType(end, MEDIATYPE_Audio, 1, &found));

    // Release returns the remaining count, so this pair reads the number of references without
    // changing it.
    const auto references = [&] {
        source.Get()->AddRef();
        return source.Get()->Release();
    };
    const ULONG before = references();
    EXPECT_FALSE(HasPropertyPages(source.Get()));
    EXPECT_EQ(E_NOINTERFACE, ShowFilterProperties(source.Get(), nullptr));
    ListFilterPins(source.Get(), PINDIR_OUTPUT, outputs);
    // No pin carries video, so the search finds nothing. It must still release everything that it
    // touched, like the calls before it.
    FindUpstreamPinByType(end, MEDIATYPE_Video, 0, &found);
    EXPECT_EQ(before, references());
}

TEST_F(DirectShow, EveryDeviceHasItsOwnEntry)
{
    List list;
    ASSERT_EQ(S_OK, ListCategoryDevices(nullptr, CLSID_AudioInputDeviceCategory, list));
    // Adds the same names again.
    ASSERT_EQ(S_OK, ListCategoryDevices(nullptr, CLSID_AudioInputDeviceCategory, list));
    // Entries with the same name need their data too; 0 would mean that an entry was added without
    // any.
    for (int index = 0; index < list.Count(); ++index) EXPECT_NE(0, list.Send(LB_GETITEMDATA, WPARAM(index)));
    ReleaseListItemObjects(list);

    // An empty category gives S_FALSE and a single line that says so. The count of 1 also requires
    // that the entries released above are gone from the list.
    EXPECT_EQ(S_FALSE, ListCategoryDevices(nullptr, CLSID_TransmitCategory, list));
    EXPECT_EQ(1, list.Count());
    EXPECT_EQ(0, list.Find(L"<< No entries >>"));
    ReleaseListItemObjects(list);
}

TEST_F(DirectShow, TheDetailsOfAGraphAreFound)
{
    ComPtr<IGraphBuilder> graph;
    ComPtr<IMediaControl> control;
    ComPtr<IMediaSeeking> seeking;
    ASSERT_EQ(S_OK, CreateObject(CLSID_FilterGraph, graph));
    ASSERT_TRUE(SUCCEEDED(graph->RenderFile(Wide(WriteSound(1250)).c_str(), nullptr)));
    ASSERT_TRUE(SUCCEEDED(graph.As(&control)) &&
                SUCCEEDED(graph->QueryInterface(IID_IMediaSeeking, &seeking)));

    const ComPtr<IBaseFilter> renderer = FindAudioRenderer(graph.Get());
    ASSERT_TRUE(renderer);
    EXPECT_FALSE(FindVideoRenderer(graph.Get()));
    int inputs = 0, outputs = 0, all = 0;
    EXPECT_EQ(S_OK, CountFilterPins(renderer.Get(), inputs, outputs));
    EXPECT_EQ(S_OK, CountAllFilterPins(renderer.Get(), all));
    EXPECT_EQ(std::tuple(1, 0, 1), std::tuple(inputs, outputs, all));
    EXPECT_EQ(E_POINTER, CountAllFilterPins(nullptr, all));

    CString text;
    EXPECT_EQ(S_OK, FormatGraphDuration(seeking.Get(), text));
    EXPECT_EQ("00m:01.250s", text);
    EXPECT_EQ(E_POINTER, FormatGraphDuration(nullptr, text));
    EXPECT_EQ("<00:00.000>", text);
    EXPECT_FALSE(CanFrameStep(graph.Get()) || CanFrameStep(nullptr));
    EXPECT_TRUE(SUCCEEDED(StepOrSeekFrame(seeking.Get(), 25, 10)));
    LONGLONG position = 0;
    EXPECT_EQ(S_OK, seeking->GetCurrentPosition(&position));
    // Positions count units of 100 ns. Ten frames at 25 per second are 4,000,000, and half a frame
    // of 200,000 more puts the position in the middle of a frame, so that rounding can't lead to a
    // neighbouring one.
    EXPECT_EQ(4'200'000, position);

    // Starts with a different value, so that the check fails if the function doesn't write the
    // state.
    OAFilterState state = State_Running;
    EXPECT_EQ(S_OK, GetGraphState(control.Get(), state));
    EXPECT_EQ(State_Stopped, state);
    DWORD registration = 0;
    ASSERT_TRUE(SUCCEEDED(AddGraphToRot(graph.Get(), registration)));
    RemoveGraphFromRot(registration);

    // Wine can't save graphs.
    if (ComPtr<IPersistStream> stored; SUCCEEDED(graph.As(&stored))) {
        EXPECT_EQ(S_OK, SaveGraphFile(graph.Get(), Path("a.grf")));
        EXPECT_TRUE(SUCCEEDED(LoadGraphFile(graph.Get(), Path("a.grf"))));
    }
    EXPECT_EQ(E_FAIL, LoadGraphFile(graph.Get(), Path("a.wav")));
}

TEST_F(DirectShow, CategoriesFilesAndEventsHaveNames)
{
    List list;
    EXPECT_EQ(S_OK, ListCategoryClsids(nullptr, CLSID_AudioRendererCategory, list));
    EXPECT_NE(0, list.Send(LB_GETITEMDATA, 0));
    FreeListItemData(list);
    EXPECT_EQ(S_FALSE, ListCategoryClsids(nullptr, CLSID_TransmitCategory, list));
    FreeListItemData(list);
    ListFilterCategories(list);
    EXPECT_GE(list.Count(), 1);
    FreeListItemData(list);
    AddEventCodeName(list, EC_COMPLETE);
    // This code has no name, so it adds no entry and the count stays 1.
    AddEventCodeName(list, 0x7fffff);
    EXPECT_EQ(1, list.Count());
    EXPECT_EQ(0, list.Find(L"EC_COMPLETE"));

    EXPECT_TRUE(HasExtension(GetFilterServerPath(CLSID_FilterGraph), ".dll"));
    EXPECT_EQ("<Unknown>", GetFilterServerPath(GUID{}));
    CString size, date;
    EXPECT_TRUE(AppendBufferToFile(Path("a"), "12345", 5));
    ASSERT_TRUE(GetFileSizeAndDate(Path("a"), size, date));
    EXPECT_EQ("Size: 5 bytes", size);
    EXPECT_EQ(CString("File date: 00/00/2000").size(), date.size());
    EXPECT_FALSE(GetFileSizeAndDate(Path("missing"), size, date));
}

TEST_F(DirectShow, TheLastFramesOfACameraAreKeptAndWritten)
{
    FrameGrabberCallback grabber;
    grabber.width = 2;
    grabber.height = 1;
    grabber.bitsPerPixel = 24;
    grabber.keepsFrames = true;
    grabber.bitmapPath = Path("a.bmp");
    for (int frame = 0; frame < 101; ++frame) {
        // Two pixels of 3 bytes each, in the order blue, green, red, and 2 bytes that pad the row
        // to a multiple of 4. The frame number is the red of the first pixel.
        BYTE pixels[8]{0, 0, BYTE(frame), 0, 0, 200};
        ASSERT_EQ(S_OK, grabber.BufferCB(frame / 25.0, pixels, sizeof pixels));
    }
    const auto frames = grabber.Frames();
    ASSERT_EQ(FrameGrabberCallback::RingCapacity, frames.size());
    // 101 frames were sent but 100 fit, so frame 0 was dropped. The last one, number 100, has the
    // time 100 / 25 = 4 seconds.
    EXPECT_EQ(1, frames.front().data[2]);
    EXPECT_EQ(4, frames.back().time);
    EXPECT_EQ(E_POINTER, grabber.BufferCB(0, nullptr, 0));

    ASSERT_EQ(0, RunFFmpeg("-i " + Path("a.bmp") + " -pix_fmt rgb24 -f rawvideo " + Path("raw")));
    // The bitmap shows the last frame, whose number 100 now comes first because this format puts
    // red before blue.
    EXPECT_EQ((std::vector<uint8_t>{100, 0, 0, 200, 0, 0}), LoadFileToBuffer(Path("raw")));
    EXPECT_EQ(-1, ListVideoDevices(nullptr));
    EXPECT_FALSE(ShowRememberedCameraFormat(nullptr));
}

TEST_F(DirectShow, ACamerasGraphGivesItsFrames)
{
    const PatternCamera camera;
    CWnd box;
    box.Create({.className = L"COMBOBOX", .style = WS_POPUP | CBS_DROPDOWNLIST});
    EXPECT_EQ(1, ListVideoDevices(box));
    EXPECT_EQ(0, box.Send(CB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(L"Pattern camera")));

    FrameGrabberCallback callback;
    callback.width = 640;
    callback.height = 240;
    callback.bitsPerPixel = 32;
    callback.keepsFrames = true;
    callback.bitmapPath = Path("a.bmp");

    CLSID kind;
    CLSIDFromString(PatternCamera::ClassText, &kind);
    ComPtr<IGraphBuilder> graph;
    ComPtr<IBaseFilter> source, filter, end;
    ComPtr<ICaptureGraphBuilder2> builder;
    ComPtr<ISampleGrabber> grabber;
    ComPtr<IMediaControl> control;
    ASSERT_TRUE(CreateObject(kind, source) == S_OK && CreateObject(SampleGrabberClass, filter) == S_OK &&
                CreateObject(NullRendererClass, end) == S_OK &&
                CreateObject(CLSID_FilterGraph, graph) == S_OK &&
                CreateObject(CLSID_CaptureGraphBuilder2, builder) == S_OK);
    for (IBaseFilter* one : {source.Get(), filter.Get(), end.Get()}) graph->AddFilter(one, L"");
    // Four bytes per pixel, to agree with the 32 bits set in the callback. The type must be set
    // before the grabber is connected, because it decides which connection the grabber accepts.
    const AM_MEDIA_TYPE type{.majortype = MEDIATYPE_Video, .subtype = MEDIASUBTYPE_RGB32};
    ASSERT_TRUE(SUCCEEDED(filter.As(&grabber)) && SUCCEEDED(grabber->SetMediaType(&type)));
    builder->SetFiltergraph(graph.Get());
    ASSERT_EQ(S_OK, builder->RenderStream(&PIN_CATEGORY_CAPTURE, &MEDIATYPE_Video, source.Get(), filter.Get(),
                                          end.Get()));

    // With 1 the grabber calls BufferCB, the method that stores the frames; 0 would select
    // SampleCB.
    constexpr LONG byBuffer = 1;
    ASSERT_TRUE(SUCCEEDED(graph.As(&control)) && SUCCEEDED(grabber->SetCallback(&callback, byBuffer)) &&
                SUCCEEDED(control->Run()));
    EXPECT_TRUE(WaitUntil([&] { return callback.Frames().size() >= 3; }));
    // After the stop no new frame can arrive between reading the bitmap and reading the last kept
    // frame, which must be the same picture.
    control->Stop();
    const std::vector<int> written = FrameNumbers(Path("a.bmp"));
    ASSERT_EQ(1u, written.size());
    std::vector<uint8_t> last = callback.Frames().back().data;
    // The first row is the bottom one.
    std::vector<uint32_t> pixels(640 * 240);
    ASSERT_EQ(4 * pixels.size(), last.size());
    for (size_t y = 0; y < 240; ++y) std::memcpy(&pixels[640 * y], &last[4 * 640 * (239 - y)], 4 * 640);
    EXPECT_GE(FrameNumber(pixels.data(), 640, 240), 0);
    EXPECT_EQ(written[0], FrameNumber(pixels.data(), 640, 240));
}

TEST_F(DirectShow, ACameraContinuesAfterAStop)
{
    const PatternCamera camera;
    // Declared before the graph, so that it outlives the callback that counts in it. It is atomic
    // because pictures can arrive on another thread.
    std::atomic<int> pictures = 0;
    CameraGraph graph([&](const CameraPicture&) { ++pictures; });
    CString name;
    ASSERT_TRUE(graph.BindDevice(0, name) && graph.BuildGraph({320, 240}, 25) && graph.Run());
    ASSERT_TRUE(WaitUntil([&] { return pictures > 0; }));
    ASSERT_TRUE(graph.Stop());
    const int before = pictures;
    // At 25 pictures per second, about five would arrive in this time if the camera still ran.
    Sleep(200);
    EXPECT_EQ(before, pictures);
    ASSERT_TRUE(graph.Run());
    EXPECT_TRUE(WaitUntil([&] { return pictures > before; }));
}

// Wine's capture devices have no pins, so a file replaces them. Playing the sound during the recording isn't
// tested.
TEST_F(DirectShow, CapturedSoundIsWritten)
{
    constexpr CLSID waveParser{0xD51BD5A1, 0x7548, 0x11CF, {0xA5, 0x20, 0, 0x80, 0xC7, 0x7E, 0xF5, 0x8A}};
    ComPtr<IBaseFilter> device, source;
    ComPtr<IGraphBuilder> builder;
    FILTER_INFO info{};
    ASSERT_EQ(S_OK, CreateObject(waveParser, device));
    AudioCaptureGraph graph;
    // The parser takes the place of the device. Building adds it to a graph, which the test then
    // gets from the filter itself.
    ASSERT_EQ(S_OK, graph.BuildCaptureGraph(device.Get()));
    ASSERT_EQ(S_OK, device->QueryFilterInfo(&info));
    ASSERT_EQ(S_OK, info.pGraph->QueryInterface(IID_PPV_ARGS(&builder)));
    // QueryFilterInfo added a reference to the graph, which the caller has to release.
    info.pGraph->Release();
    ASSERT_EQ(S_OK, builder->AddSourceFilter(Wide(WriteSound(2000)).c_str(), L"", &source));
    ASSERT_EQ(S_OK, builder->Connect(FindOutputPin(source.Get(), 0), FindInputPin(device.Get(), 0)));

    EXPECT_EQ(E_FAIL, graph.SetCaptureFormat({1, 16, 22050}));
    ASSERT_EQ(0, graph.AddWavDestFilters(Path("b.wav")));
    ASSERT_TRUE(SUCCEEDED(graph.Run()));
    // A second of this sound has 44100 * 4 = 176,400 bytes, so this is a bit more than half a
    // second.
    ASSERT_TRUE(WaitUntil([&] { return GetFileSizeByName(Path("b.wav")) > 100000; }));
    // A pause in the middle must neither lose nor add sound; otherwise the second click would move
    // away from 1500 ms.
    EXPECT_TRUE(SUCCEEDED(graph.Pause()) && SUCCEEDED(graph.Run()));
    // Two seconds are 352,800 bytes, so nearly everything is written by then. The result isn't
    // checked here, since the clicks are compared below.
    WaitUntil([&] { return GetFileSizeByName(Path("b.wav")) > 352000; });
    EXPECT_TRUE(graph.Stop());
    EXPECT_EQ(AudioCaptureGraph::Unchanged, graph.GetDeviceChange());
    ExpectClicks(Path("b.wav"), {500, 1500});
}
