// Further questions to DirectShow graphs, and ways to keep, show and name their parts. The results are those
// of the calls that fail, else S_OK.
#pragma once

#include <control.h>

#include "audio/directshow/filterlists.h"

// The first filter that ends a stream of this kind, or null.
ComPtr<IBaseFilter> FindRendererByMediaType(IFilterGraph* graph, const GUID& majorType);
ComPtr<IBaseFilter> FindAudioRenderer(IFilterGraph* graph);
ComPtr<IBaseFilter> FindVideoRenderer(IFilterGraph* graph);

HRESULT CountFilterPins(IBaseFilter* filter, int& inputs, int& outputs);
HRESULT CountAllFilterPins(IBaseFilter* filter, int& count);

// Goes one frame on where the graph counts frames, else to the middle of that frame.
HRESULT StepOrSeekFrame(IMediaSeeking* seeking, double framesPerSecond, int64_t frame);
bool CanFrameStep(IGraphBuilder* graph);
// Such as "01m:05.250s"; "<00:00.000>" after a failure.
HRESULT FormatGraphDuration(IMediaSeeking* seeking, CString& text);
// Waits up to 200 ms for a change that is under way.
HRESULT GetGraphState(IMediaControl* control, OAFilterState& state);

// Shows the graph to the tools of other programs until it is removed, and keeps it alive meanwhile.
HRESULT AddGraphToRot(IUnknown* graph, DWORD& registration);
void RemoveGraphFromRot(DWORD registration);

// A graph with its filters and connections in a file.
HRESULT SaveGraphFile(IGraphBuilder* graph, const CString& path);
HRESULT LoadGraphFile(IGraphBuilder* graph, const CString& path);

// The library that makes the filter, or "<Unknown>".
CString GetFilterServerPath(const CLSID& filter);

// Each entry's item data is the address of a CLSID, until FreeListItemData. Without a device the result is
// S_FALSE, and the only entry is "<< No entries >>" with null.
HRESULT ListCategoryClsids(ICreateDevEnum* devices, const CLSID& category, CListBox& list);
HRESULT FillClsidList(IEnumMoniker* monikers, CListBox& list);
HRESULT ListFilterCategories(CListBox& list);
// Empties the list, too.
void FreeListItemData(CListBox& list);

// "Size: 12 bytes" and "File date: 01/31/2026".
bool GetFileSizeAndDate(const CString& path, CString& size, CString& date);
// The name of a graph's event, such as "EC_COMPLETE". Nothing for an unknown code.
void AddEventCodeName(CListBox& list, LONG code);
