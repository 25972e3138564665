// Fills list boxes with the filters and pins of a DirectShow graph, and with the machine's devices. What
// cannot be read stands there as "<ERROR>".
#pragma once

#include <functional>

#include "audio/directshow/filters.h"
#include "framework/controls.h"

CString SelectedText(const CListBox& list);

// These empty their lists first.
HRESULT ListGraphFilters(IFilterGraph* graph, CListBox& list);
HRESULT ListFilterPins(IBaseFilter* filter, PIN_DIRECTION direction, CListBox& list);
HRESULT ListPinsOfSelectedFilter(IFilterGraph* graph, const CListBox& filters, CListBox& inputs,
                                 CListBox& outputs);

// Null for a category without devices. The first argument may be null, and stays the caller's.
HRESULT GetCategoryDevices(ICreateDevEnum* categories, const CLSID& category, ComPtr<IEnumMoniker>& devices);
// Each entry's item data is the IMoniker of its device, until ReleaseListItemObjects. Without a device the
// result is S_FALSE, and the only entry is "<< No entries >>" with null. Both enumerators may be null, and
// stay the caller's.
HRESULT ListCategoryDevices(ICreateDevEnum* devices, const CLSID& category, CListBox& list);
HRESULT FillDeviceList(IEnumMoniker* monikers, CListBox& list);
// The same with the entries that the function adds for the devices. It may leave a device out.
HRESULT ListDevices(IEnumMoniker* monikers, CListBox& list,
                    const std::function<void(const ComPtr<IMoniker>& device)>& add);
// Empties the list, too.
void ReleaseListItemObjects(CListBox& list);
