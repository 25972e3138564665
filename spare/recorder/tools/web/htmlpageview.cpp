#include "spare/recorder/tools/web/htmlpageview.h"

#include <exdispid.h>
#include <mshtmdid.h>

#include "common/text/textcase.h"
#include "framework/wide.h"

using Microsoft::WRL::ComPtr;

namespace {

// What pages can do besides showing text.
constexpr LONG AllowedContent = DLCTL_DLIMAGES | DLCTL_NO_SCRIPTS | DLCTL_NO_JAVA | DLCTL_NO_RUNACTIVEXCTLS |
                                DLCTL_NO_DLACTIVEXCTLS | DLCTL_NO_BEHAVIORS | DLCTL_NO_CLIENTPULL |
                                DLCTL_SILENT;

struct Text
{
    explicit Text(std::string_view text) : value(SysAllocString(Wide(text).c_str())) {}
    Text(const Text&) = delete;
    ~Text() { SysFreeString(value); }

    const BSTR value;
};

} // namespace

bool IsWebAddress(std::string_view address)
{
    return FindIgnoringCase(address, "https://") == 0 || FindIgnoringCase(address, "http://") == 0;
}

// Connects the browser component with our window. It does without the interfaces that are missing here.
class HtmlPageView::Site : public IOleClientSite,
                           public IOleInPlaceSite,
                           public IOleInPlaceFrame,
                           public IDispatch
{
public:
    explicit Site(HWND window) : window(window) {}
    virtual ~Site() = default;

    STDMETHODIMP QueryInterface(REFIID id, void** object) override
    {
        *object = id == IID_IUnknown || id == IID_IOleClientSite      ? static_cast<IOleClientSite*>(this)
                  : id == IID_IOleWindow || id == IID_IOleInPlaceSite ? static_cast<IOleInPlaceSite*>(this)
                  : id == IID_IOleInPlaceUIWindow || id == IID_IOleInPlaceFrame
                      ? static_cast<IOleInPlaceFrame*>(this)
                  : id == IID_IDispatch || id == DIID_DWebBrowserEvents2 ? static_cast<IDispatch*>(this)
                                                                         : static_cast<void*>(nullptr);
        return *object ? (AddRef(), S_OK) : E_NOINTERFACE;
    }
    STDMETHODIMP_(ULONG) AddRef() override { return ++references; }
    STDMETHODIMP_(ULONG) Release() override
    {
        const ULONG left = --references;
        if (left == 0) delete this;
        return left;
    }

    STDMETHODIMP SaveObject() override { return E_NOTIMPL; }
    STDMETHODIMP GetMoniker(DWORD, DWORD, IMoniker**) override { return E_NOTIMPL; }
    STDMETHODIMP GetContainer(IOleContainer** container) override
    {
        *container = nullptr;
        return E_NOINTERFACE;
    }
    STDMETHODIMP ShowObject() override { return S_OK; }
    STDMETHODIMP OnShowWindow(BOOL) override { return S_OK; }
    STDMETHODIMP RequestNewObjectLayout() override { return E_NOTIMPL; }

    STDMETHODIMP GetWindow(HWND* found) override
    {
        *found = window;
        return S_OK;
    }
    STDMETHODIMP ContextSensitiveHelp(BOOL) override { return E_NOTIMPL; }
    STDMETHODIMP CanInPlaceActivate() override { return S_OK; }
    STDMETHODIMP OnInPlaceActivate() override { return S_OK; }
    STDMETHODIMP OnUIActivate() override { return S_OK; }
    STDMETHODIMP GetWindowContext(IOleInPlaceFrame** frame, IOleInPlaceUIWindow** document, RECT* place,
                                  RECT* clip, OLEINPLACEFRAMEINFO* info) override
    {
        AddRef();
        *frame = this;
        *document = nullptr;
        GetClientRect(window, place);
        *clip = *place;
        info->fMDIApp = FALSE;
        info->hwndFrame = GetAncestor(window, GA_ROOT);
        info->haccel = nullptr;
        info->cAccelEntries = 0;
        return S_OK;
    }
    STDMETHODIMP Scroll(SIZE) override { return E_NOTIMPL; }
    STDMETHODIMP OnUIDeactivate(BOOL) override { return S_OK; }
    STDMETHODIMP OnInPlaceDeactivate() override { return S_OK; }
    STDMETHODIMP DiscardUndoState() override { return E_NOTIMPL; }
    STDMETHODIMP DeactivateAndUndo() override { return E_NOTIMPL; }
    STDMETHODIMP OnPosRectChange(const RECT*) override { return S_OK; }

    STDMETHODIMP GetBorder(RECT*) override { return INPLACE_E_NOTOOLSPACE; }
    STDMETHODIMP RequestBorderSpace(const BORDERWIDTHS*) override { return INPLACE_E_NOTOOLSPACE; }
    STDMETHODIMP SetBorderSpace(const BORDERWIDTHS*) override { return S_OK; }
    STDMETHODIMP SetActiveObject(IOleInPlaceActiveObject*, const OLECHAR*) override { return S_OK; }
    STDMETHODIMP InsertMenus(HMENU, OLEMENUGROUPWIDTHS*) override { return E_NOTIMPL; }
    STDMETHODIMP SetMenu(HMENU, HOLEMENU, HWND) override { return S_OK; }
    STDMETHODIMP RemoveMenus(HMENU) override { return E_NOTIMPL; }
    STDMETHODIMP SetStatusText(const OLECHAR*) override { return S_OK; }
    STDMETHODIMP EnableModeless(BOOL) override { return S_OK; }
    STDMETHODIMP TranslateAccelerator(MSG*, WORD) override { return S_FALSE; }

    STDMETHODIMP GetTypeInfoCount(UINT* count) override
    {
        *count = 0;
        return S_OK;
    }
    STDMETHODIMP GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    STDMETHODIMP GetIDsOfNames(REFIID, OLECHAR**, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    // Answers what pages can do, and checks the addresses that they open. The arguments are in reverse order.
    STDMETHODIMP Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO*,
                        UINT*) override
    {
        if (id == DISPID_AMBIENT_DLCONTROL && result) {
            result->vt = VT_I4;
            result->lVal = AllowedContent;
            return S_OK;
        }
        const VARIANTARG* const values = arguments ? arguments->rgvarg : nullptr;
        const UINT count = arguments ? arguments->cArgs : 0;
        if (id == DISPID_BEFORENAVIGATE2 && count == 7)
            *values[0].pboolVal = IsAllowed(values[5]) ? VARIANT_FALSE : VARIANT_TRUE;
        else if (id == DISPID_FILEDOWNLOAD && count == 2)
            *values[0].pboolVal = values[1].boolVal ? VARIANT_FALSE : VARIANT_TRUE; // cancels downloads
        else if (id == DISPID_NEWWINDOW2 && count == 2)
            *values[0].pboolVal = VARIANT_TRUE;
        else
            return DISP_E_MEMBERNOTFOUND;
        return S_OK;
    }

private:
    static bool IsAllowed(const VARIANT& address)
    {
        const VARIANT& value = address.vt == (VT_BYREF | VT_VARIANT) ? *address.pvarVal : address;
        return value.vt == VT_BSTR && value.bstrVal && IsWebAddress(Narrow(value.bstrVal));
    }

    const HWND window;
    std::atomic<ULONG> references = 0;
};

HtmlPageView::HtmlPageView()
{
    OnMessage(WM_SIZE, &HtmlPageView::Resize);
    OnMessage(WM_DESTROY, &HtmlPageView::CloseBrowser);
}

bool HtmlPageView::Create(HWND parent, const CRect& place, int id)
{
    return CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_TABSTOP,
                         .rect = place,
                         .parent = parent,
                         .id = id}) &&
           CreateBrowser();
}

bool HtmlPageView::CreateBrowser()
{
    ownsApartment = SUCCEEDED(OleInitialize(nullptr));
    const ComPtr<Site> site(new Site(*this));
    ComPtr<IOleObject> object;
    ComPtr<IConnectionPointContainer> points;
    ComPtr<IConnectionPoint> events;
    CRect place = ClientRect();
    if (FAILED(CoCreateInstance(CLSID_WebBrowser, nullptr, CLSCTX_INPROC_SERVER, IID_PPV_ARGS(&object))) ||
        FAILED(object->SetClientSite(site.Get())) || FAILED(object.As(&browser)) ||
        FAILED(object.As(&points)) || FAILED(points->FindConnectionPoint(DIID_DWebBrowserEvents2, &events)) ||
        FAILED(events->Advise(static_cast<IDispatch*>(site.Get()), &eventsCookie)) ||
        FAILED(object->DoVerb(OLEIVERB_INPLACEACTIVATE, nullptr, site.Get(), 0, *this, &place))) {
        CloseBrowser();
        return false;
    }
    browser->put_RegisterAsDropTarget(VARIANT_FALSE);
    Resize();
    return true;
}

void HtmlPageView::Resize()
{
    const CSize size = ClientRect().Size();
    if (!browser) return;
    browser->put_Width(size.cx);
    browser->put_Height(size.cy);
}

// The browser holds the site, which refers to our window. So disconnect them before the window is destroyed.
void HtmlPageView::CloseBrowser()
{
    if (const ComPtr<IWebBrowser2> closed = std::move(browser)) {
        ComPtr<IOleObject> object;
        ComPtr<IConnectionPointContainer> points;
        ComPtr<IConnectionPoint> events;
        if (SUCCEEDED(closed.As(&points)) &&
            SUCCEEDED(points->FindConnectionPoint(DIID_DWebBrowserEvents2, &events)))
            events->Unadvise(eventsCookie);
        if (SUCCEEDED(closed.As(&object))) {
            object->Close(OLECLOSE_NOSAVE);
            object->SetClientSite(nullptr);
        }
    }
    if (std::exchange(ownsApartment, false)) OleUninitialize();
}

bool HtmlPageView::Navigate(const CString& address)
{
    if (!browser || !IsWebAddress(address)) return false;
    const Text text(address);
    return SUCCEEDED(browser->Navigate(text.value, nullptr, nullptr, nullptr, nullptr));
}

bool HtmlPageView::Print()
{
    return browser && SUCCEEDED(browser->ExecWB(OLECMDID_PRINT, OLECMDEXECOPT_PROMPTUSER, nullptr, nullptr));
}
