/*
 * Fills list boxes with pin names or with the friendly names of devices. For devices, the path
 * leads from a category's enumerator through FillDeviceList to ListDevices, which adds a
 * placeholder if nothing was added. Device entries own a reference to their moniker in the item
 * data, so such a list must be emptied with ReleaseListItemObjects; clearing it directly would
 * leak them.
 */
#include "audio/directshow/filterlists.h"

#include <uuids.h>

#include "framework/wide.h"

namespace {

constexpr char unreadable[] = "<ERROR>";

} // namespace

CString SelectedText(const CListBox& list)
{
    // LB_ERR is negative, so an invalid selection gives an empty text, just as an empty entry
    // does.
    const LRESULT length = list.Send(LB_GETTEXTLEN, WPARAM(list.Selected()));
    if (length <= 0) return {};
    std::wstring text(size_t(length), 0);
    list.Send(LB_GETTEXT, WPARAM(list.Selected()), LPARAM(text.data()));
    return Narrow(text);
}

HRESULT ListFilterPins(IBaseFilter* filter, PIN_DIRECTION direction, CListBox& list)
{
    if (!filter) return E_NOINTERFACE;
    list.Clear();
    std::vector<ComPtr<IPin>> pins;
    const HRESULT result = GetPins(filter, pins);
    if (FAILED(result)) list.Add(unreadable);
    for (const auto& pin : pins) {
        PIN_INFO info{};
        if (FAILED(pin->QueryPinInfo(&info)))
            list.Add(unreadable);
        else if (info.dir == direction)
            list.Add(Narrow(info.achName));
        // QueryPinInfo adds a reference to the filter, which must be released for pins of the
        // other direction too. After a failure, the pointer is still null from the initialization.
        if (info.pFilter) info.pFilter->Release();
    }
    return result;
}

HRESULT GetCategoryDevices(ICreateDevEnum* given, const CLSID& category, ComPtr<IEnumMoniker>& devices)
{
    ComPtr<ICreateDevEnum> categories = given;
    const HRESULT result = given ? S_OK : CreateObject(CLSID_SystemDeviceEnum, categories);
    // For a category without devices this succeeds with S_FALSE and a null enumerator, so callers
    // must check the pointer as well as the result.
    return FAILED(result) ? result : categories->CreateClassEnumerator(category, &devices, 0);
}

HRESULT ListCategoryDevices(ICreateDevEnum* given, const CLSID& category, CListBox& list,
                            const NameFilter& isWanted)
{
    ComPtr<IEnumMoniker> devices;
    const HRESULT result = GetCategoryDevices(given, category, devices);
    return FAILED(result) ? result : FillDeviceList(devices.Get(), list, isWanted);
}

HRESULT FillDeviceList(IEnumMoniker* monikers, CListBox& list, const NameFilter& isWanted)
{
    return ListDevices(monikers, list, [&](ComPtr<IMoniker> device) {
        const auto name = DeviceProperty(device.Get(), L"FriendlyName");
        if (!name || (isWanted && !isWanted(*name))) return;
        const int index = list.Add(*name);
        // Detach hands the reference to the list entry. If the entry couldn't be added, `device`
        // keeps it and releases it at the end of the call.
        if (index >= 0) list.Send(LB_SETITEMDATA, WPARAM(index), LPARAM(device.Detach()));
    });
}

HRESULT ListDevices(IEnumMoniker* monikers, CListBox& list,
                    const std::function<void(const ComPtr<IMoniker>& device)>& add)
{
    // The list isn't cleared, so only new entries count. If it had 2 and all devices are skipped,
    // the placeholder becomes the third and the result is S_FALSE.
    const int had = list.Count();
    if (monikers)
        for (const ComPtr<IMoniker>& device : TakeAll<IMoniker>(monikers)) add(device);
    if (list.Count() > had) return S_OK;
    list.Add("<< No entries >>");
    return S_FALSE;
}

void ReleaseListItemObjects(CListBox& list)
{
    // Item data of 0 means that the entry owns nothing. Any other value is taken for a COM
    // pointer, so don't use this for lists that store numbers there.
    for (int index = 0; index < list.Count(); ++index)
        if (const LRESULT data = list.Send(LB_GETITEMDATA, WPARAM(index)); data && data != LB_ERR)
            reinterpret_cast<IUnknown*>(data)->Release();
    list.Clear();
}
