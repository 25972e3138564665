// Shows a web page in a window, with the browser that is a part of Windows. A page comes from outside: it
// gets no script and no program, stores no file, and leads nowhere but to other pages of the web.
#pragma once

#include <exdisp.h>
#include <wrl/client.h>

#include "framework/wnd.h"

class HtmlPageView : public CWnd
{
public:
    HtmlPageView();
    ~HtmlPageView() override { Destroy(); }

    // Without the browser the window stays empty.
    bool Create(HWND parent, const CRect& place, int id);
    // False for what is no address of the web, and without a browser.
    bool Navigate(const CString& address);
    // Asks for the printer.
    bool Print();

    IWebBrowser2* Browser() const { return browser.Get(); }

private:
    class Site;

    bool CreateBrowser();
    void Resize();
    LRESULT CloseBrowser(WPARAM, LPARAM);

    Microsoft::WRL::ComPtr<IWebBrowser2> browser;
    DWORD eventsCookie = 0;
    bool ownsApartment = false;
};

bool IsWebAddress(std::string_view address);
