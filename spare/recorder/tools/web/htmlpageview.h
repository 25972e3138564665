// Shows a web page with the browser component of Windows. Pages can't run scripts or programs, store files,
// or open anything but other web pages.
#pragma once

#include <exdisp.h>
#include <wrl/client.h>

#include "framework/wnd.h"

class HtmlPageView : public CWnd
{
public:
    HtmlPageView();
    ~HtmlPageView() override { Destroy(); }

    // If the browser component is missing, the window stays empty.
    bool Create(HWND parent, const CRect& place, int id);
    // Returns false if it isn't a web address or if the browser component is missing.
    bool Navigate(const CString& address);
    // Shows the print dialog first.
    bool Print();

    IWebBrowser2* Browser() const { return browser.Get(); }

private:
    class Site;

    bool CreateBrowser();
    void Resize();
    void CloseBrowser();

    Microsoft::WRL::ComPtr<IWebBrowser2> browser;
    DWORD eventsCookie = 0;
    bool ownsApartment = false;
};

bool IsWebAddress(std::string_view address);
