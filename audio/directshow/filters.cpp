/*
 * Wraps the DirectShow calls that enumerate filters and pins, read names and show property pages.
 * GetFilters and GetPins collect an enumerator's elements in a vector of smart pointers, and the
 * search for a pin builds on GetPins. Much of the rest is about ownership: structures that
 * DirectShow fills in carry references or memory that the caller must free.
 */
#include "audio/directshow/filters.h"

#include <olectl.h>

#include "framework/wide.h"

namespace {

bool HasDirection(IPin* pin, PIN_DIRECTION wanted)
{
    PIN_DIRECTION direction{};
    return SUCCEEDED(pin->QueryDirection(&direction)) && direction == wanted;
}

} // namespace

void FreeMediaType(AM_MEDIA_TYPE& type)
{
    // The format block may be null, which CoTaskMemFree accepts. The pointers in `type` keep their
    // old values, so don't use them or free them again.
    CoTaskMemFree(type.pbFormat);
    if (type.pUnk) type.pUnk->Release();
}

void DeleteMediaType(AM_MEDIA_TYPE* type)
{
    FreeMediaType(*type);
    CoTaskMemFree(type);
}

HRESULT GetFilters(IFilterGraph* graph, std::vector<ComPtr<IBaseFilter>>& filters)
{
    ComPtr<IEnumFilters> enumerator;
    const HRESULT result = graph ? graph->EnumFilters(&enumerator) : E_POINTER;
    // If there is no enumerator, the caller's vector keeps its former content, so check the result
    // before using it.
    if (SUCCEEDED(result)) filters = TakeAll<IBaseFilter>(enumerator.Get());
    return result;
}

HRESULT GetPins(IBaseFilter* filter, std::vector<ComPtr<IPin>>& pins)
{
    ComPtr<IEnumPins> enumerator;
    const HRESULT result = filter ? filter->EnumPins(&enumerator) : E_POINTER;
    if (SUCCEEDED(result)) pins = TakeAll<IPin>(enumerator.Get());
    return result;
}

std::optional<CString> FilterName(IBaseFilter* filter)
{
    FILTER_INFO info{};
    if (FAILED(filter->QueryFilterInfo(&info))) return std::nullopt;
    // QueryFilterInfo adds a reference to the graph. Without this release, the graph would outlive
    // its last user.
    if (info.pGraph) info.pGraph->Release();
    return Narrow(info.achName);
}

std::optional<CString> DeviceProperty(IMoniker* device, const wchar_t* name)
{
    ComPtr<IPropertyBag> properties;
    VARIANT value{};
    // The type set here asks the property bag for a string. The result is checked again below,
    // since only a string may be read through bstrVal.
    value.vt = VT_BSTR;
    std::optional<CString> text;
    if (SUCCEEDED(device->BindToStorage(nullptr, nullptr, IID_PPV_ARGS(&properties))) &&
        SUCCEEDED(properties->Read(name, &value, nullptr)) && value.vt == VT_BSTR && value.bstrVal)
        text = Narrow(value.bstrVal);
    // Frees the string, so it must come after the conversion. It also handles the case that
    // nothing was read, as bstrVal is then null.
    VariantClear(&value);
    return text;
}

HRESULT FindPinByDirection(IBaseFilter* filter, PIN_DIRECTION direction, int index, IPin** found)
{
    if (!found) return E_POINTER;
    *found = nullptr;
    std::vector<ComPtr<IPin>> pins;
    if (const HRESULT result = GetPins(filter, pins); FAILED(result)) return result;
    // The index only counts down at pins with the wanted direction, because && skips the rest
    // otherwise. With index 1 and the pins in, out, in, the first lowers it to 0, the second is
    // passed over and the third is returned. A negative index finds nothing.
    for (const auto& pin : pins)
        if (HasDirection(pin.Get(), direction) && index-- == 0) return pin.CopyTo(found);
    return E_FAIL;
}

IPin* FindInputPin(IBaseFilter* filter, int index)
{
    ComPtr<IPin> pin;
    FindPinByDirection(filter, PINDIR_INPUT, index, &pin);
    return pin.Get();
}

bool HasPropertyPages(IBaseFilter* filter)
{
    ComPtr<ISpecifyPropertyPages> pages;
    return filter && SUCCEEDED(filter->QueryInterface(IID_PPV_ARGS(&pages)));
}

HRESULT ShowFilterProperties(IBaseFilter* filter, HWND parent)
{
    return filter ? ShowProperties(filter, FilterName(filter).value_or(""), parent, {}) : E_NOINTERFACE;
}

HRESULT ShowProperties(IUnknown* object, const CString& title, HWND parent, POINT position)
{
    ComPtr<ISpecifyPropertyPages> source;
    CAUUID pages{};
    HRESULT result = object->QueryInterface(IID_PPV_ARGS(&source));
    if (FAILED(result) || FAILED(result = source->GetPages(&pages))) return result;
    result = OleCreatePropertyFrame(parent, UINT(position.x), UINT(position.y), Wide(title).c_str(), 1,
                                    &object, pages.cElems, pages.pElems, 0, 0, nullptr);
    // GetPages allocated this array, and the property frame needs it until it returns. The earlier
    // return has nothing to free.
    CoTaskMemFree(pages.pElems);
    return result;
}
