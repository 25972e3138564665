// Finds the filters and pins of a DirectShow graph.
#pragma once

#include <windows.h>
#include <strmif.h>
#include <wrl/client.h>
#include <optional>
#include <vector>

#include "framework/text.h"

using Microsoft::WRL::ComPtr;

// Windows includes both filters, but its headers no longer define them.
inline constexpr CLSID SampleGrabberClass{
    0xC1F400A0, 0x3F08, 0x11D3, {0x9F, 0x0B, 0, 0x60, 0x08, 0x03, 0x9E, 0x37}};
inline constexpr CLSID NullRendererClass{
    0xC1F400A4, 0x3F08, 0x11D3, {0x9F, 0x0B, 0, 0x60, 0x08, 0x03, 0x9E, 0x37}};

// Creates an object of this class, such as CLSID_FilterGraph.
template<class Interface>
HRESULT CreateObject(const CLSID& kind, ComPtr<Interface>& object)
{
    return CoCreateInstance(kind, nullptr, CLSCTX_INPROC, IID_PPV_ARGS(&object));
}

// Returns all remaining elements of an enumerator.
template<class Item, class Enumerator>
std::vector<ComPtr<Item>> TakeAll(Enumerator* enumerator)
{
    std::vector<ComPtr<Item>> items;
    for (ComPtr<Item> item; enumerator->Next(1, &item, nullptr) == S_OK;) items.push_back(std::move(item));
    return items;
}

// Frees what the media type refers to.
void FreeMediaType(AM_MEDIA_TYPE& type);
// Frees a media type that DirectShow has allocated, and what it refers to.
void DeleteMediaType(AM_MEDIA_TYPE* type);

HRESULT GetFilters(IFilterGraph* graph, std::vector<ComPtr<IBaseFilter>>& filters);
HRESULT GetPins(IBaseFilter* filter, std::vector<ComPtr<IPin>>& pins);
std::optional<CString> FilterName(IBaseFilter* filter);
// The name is a property such as L"FriendlyName".
std::optional<CString> DeviceProperty(IMoniker* device, const wchar_t* name);

// Indexes start at 0. The result is E_FAIL or null if there are fewer pins.
HRESULT FindPinByDirection(IBaseFilter* filter, PIN_DIRECTION direction, int index, IPin** pin);
// Don't release this pin. It exists as long as its filter.
IPin* FindInputPin(IBaseFilter* filter, int index);

bool HasPropertyPages(IBaseFilter* filter);
// Shows a modal window.
HRESULT ShowFilterProperties(IBaseFilter* filter, HWND parent);
HRESULT ShowProperties(IUnknown* object, const CString& title, HWND parent, POINT position);
