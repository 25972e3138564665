#include "audio/directshow/filterlists.h"

#include <uuids.h>

#include "framework/wide.h"
#include "tests/audio/sounds.h"

namespace {

struct List : CListBox
{
    List() { Create({.className = L"LISTBOX", .style = WS_POPUP}); }
    LRESULT Find(const wchar_t* text) const { return Send(LB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(text)); }
};

using DirectShow = SoundTest;

} // namespace

TEST_F(DirectShow, FiltersAndPinsOfAGraphAreFound)
{
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({2, 16, 44100}, 200));
    ComPtr<IGraphBuilder> graph;
    ComPtr<IBaseFilter> source;
    ASSERT_EQ(S_OK, CoCreateInstance(CLSID_FilterGraph, nullptr, CLSCTX_INPROC, IID_PPV_ARGS(&graph)));
    ASSERT_EQ(S_OK, graph->AddSourceFilter(Wide(Path("a.wav")).c_str(), L"Quelle ä", &source));
    IPin* const output = FindOutputPin(source.Get(), 0);
    ASSERT_TRUE(SUCCEEDED(graph->Render(output)));
    EXPECT_FALSE(FindInputPin(source.Get(), 0) || FindOutputPin(source.Get(), 1));
    EXPECT_EQ(source.Get(), FindFilterByName(graph.Get(), "Quelle ä").Get());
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
    const auto renderer =
        std::ranges::find_if(all, [](auto& filter) { return !FindOutputPin(filter.Get(), 0); });
    ASSERT_NE(all.end(), renderer);
    IPin* const end = FindInputPin(renderer->Get(), 0);
    ComPtr<IPin> found;
    EXPECT_EQ(S_OK, FindUpstreamPinByType(end, MEDIATYPE_Stream, 0, &found));
    EXPECT_EQ(output, found.Get());
    EXPECT_EQ(S_OK, FindUpstreamPinByType(end, MEDIATYPE_Audio, 0, &found));
    EXPECT_EQ(E_FAIL, FindUpstreamPinByType(end, MEDIATYPE_Audio, 1, &found));

    const auto references = [&] { return source.Get()->AddRef(), source.Get()->Release(); };
    const ULONG before = references();
    EXPECT_FALSE(HasPropertyPages(source.Get()));
    EXPECT_EQ(E_NOINTERFACE, ShowFilterProperties(source.Get(), nullptr));
    ListFilterPins(source.Get(), PINDIR_OUTPUT, outputs);
    FindUpstreamPinByType(end, MEDIATYPE_Video, 0, &found);
    EXPECT_EQ(before, references());
}

TEST_F(DirectShow, EveryDeviceHasItsOwnEntry)
{
    List list;
    ASSERT_EQ(S_OK, ListCategoryDevices(nullptr, CLSID_AudioInputDeviceCategory, list));
    ASSERT_EQ(S_OK, ListCategoryDevices(nullptr, CLSID_AudioInputDeviceCategory, list)); // equal names
    for (int index = 0; index < list.Count(); ++index) EXPECT_NE(0, list.Send(LB_GETITEMDATA, WPARAM(index)));
    ReleaseListItemObjects(list);

    EXPECT_EQ(S_FALSE, ListCategoryDevices(nullptr, CLSID_TransmitCategory, list));
    EXPECT_EQ(1, list.Count());
    EXPECT_EQ(0, list.Find(L"<< No entries >>"));
    ReleaseListItemObjects(list);
}
