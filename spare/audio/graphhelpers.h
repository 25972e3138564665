// Further functions for DirectShow graphs: they examine, save, show and name their parts. They return the
// error of the call that failed, or S_OK.
#pragma once

#include <control.h>

#include "audio/directshow/filterlists.h"

// Returns the first filter with exactly this name, or null.
ComPtr<IBaseFilter> FindFilterByName(IFilterGraph* graph, const CString& name);
// Don't release this pin. It exists as long as its filter.
IPin* FindOutputPin(IBaseFilter* filter, int index);
// Searches the output pins up to the source and compares the first media type of each.
HRESULT FindUpstreamPinByType(IPin* start, const GUID& majorType, int index, IPin** pin);
// Returns the first renderer for this type of stream, or null.
ComPtr<IBaseFilter> FindRendererByMediaType(IFilterGraph* graph, const GUID& majorType);
ComPtr<IBaseFilter> FindAudioRenderer(IFilterGraph* graph);
ComPtr<IBaseFilter> FindVideoRenderer(IFilterGraph* graph);

HRESULT CountFilterPins(IBaseFilter* filter, int& inputs, int& outputs);
HRESULT CountAllFilterPins(IBaseFilter* filter, int& count);

// Advances by one frame if the graph counts frames, and otherwise seeks to the middle of the given frame.
HRESULT StepOrSeekFrame(IMediaSeeking* seeking, double framesPerSecond, int64_t frame);
bool CanFrameStep(IGraphBuilder* graph);
// Returns a text such as "01m:05.250s", or "<00:00.000>" after a failure.
HRESULT FormatGraphDuration(IMediaSeeking* seeking, CString& text);
// Waits up to 200 ms if the state is changing.
HRESULT GetGraphState(IMediaControl* control, OAFilterState& state);

// Makes the graph visible to the tools of other programs until it is removed, and keeps it alive.
HRESULT AddGraphToRot(IUnknown* graph, DWORD& registration);
void RemoveGraphFromRot(DWORD registration);

// Save and load a graph with its filters and connections.
HRESULT SaveGraphFile(IGraphBuilder* graph, const CString& path);
HRESULT LoadGraphFile(IGraphBuilder* graph, const CString& path);

// Returns the path of the library that contains the filter, or "<Unknown>".
CString GetFilterServerPath(const CLSID& filter);

// These functions first clear their lists.
HRESULT ListGraphFilters(IFilterGraph* graph, CListBox& list);
HRESULT ListPinsOfSelectedFilter(IFilterGraph* graph, const CListBox& filters, CListBox& inputs,
                                 CListBox& outputs);

// The item data of each entry is a pointer to a CLSID; free it with FreeListItemData. If there is no device,
// the result is S_FALSE and the only entry is "<< No entries >>".
HRESULT ListCategoryClsids(ICreateDevEnum* devices, const CLSID& category, CListBox& list);
HRESULT FillClsidList(IEnumMoniker* monikers, CListBox& list);
HRESULT ListFilterCategories(CListBox& list);
// Also clears the list.
void FreeListItemData(CListBox& list);

// Returns texts such as "Size: 12 bytes" and "File date: 01/31/2026".
bool GetFileSizeAndDate(const CString& path, CString& size, CString& date);
// Adds the name of a graph's event, such as "EC_COMPLETE". Ignores an unknown code.
void AddEventCodeName(CListBox& list, LONG code);

// Writes to the debugger, at most 1023 bytes.
__attribute__((format(gnu_printf, 1, 2))) void DebugPrint(const char* format, ...);
