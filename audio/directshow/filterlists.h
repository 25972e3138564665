// Fills list boxes with the pins of a DirectShow filter, or with devices. "<ERROR>" marks an entry that can't
// be read.
#pragma once

#include <functional>

#include "audio/directshow/filters.h"
#include "framework/controls.h"

CString SelectedText(const CListBox& list);

// First clears the list.
HRESULT ListFilterPins(IBaseFilter* filter, PIN_DIRECTION direction, CListBox& list);

// The result is null if the category has no devices. The first argument may be null.
HRESULT GetCategoryDevices(ICreateDevEnum* categories, const CLSID& category, ComPtr<IEnumMoniker>& devices);
// The item data of each entry is the IMoniker of its device; release it with ReleaseListItemObjects. If
// there is no device, the result is S_FALSE and the only entry is "<< No entries >>". Both enumerators may
// be null. Devices whose name isn't wanted are omitted.
using NameFilter = std::function<bool(const CString& name)>;
HRESULT ListCategoryDevices(ICreateDevEnum* devices, const CLSID& category, CListBox& list,
                            const NameFilter& isWanted = {});
HRESULT FillDeviceList(IEnumMoniker* monikers, CListBox& list, const NameFilter& isWanted = {});
// Does the same with the entries that the function adds for the devices. It may skip a device.
HRESULT ListDevices(IEnumMoniker* monikers, CListBox& list,
                    const std::function<void(const ComPtr<IMoniker>& device)>& add);
// Also clears the list.
void ReleaseListItemObjects(CListBox& list);
