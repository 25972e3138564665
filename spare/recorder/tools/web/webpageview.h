// A web view that opens its own address when it is created.
#pragma once

#include "spare/recorder/tools/web/htmlpageview.h"

constexpr int ID_FILE_PRINT = 0xE107;

class WebPageView : public HtmlPageView
{
public:
    WebPageView() { OnCommand(ID_FILE_PRINT, &WebPageView::OnFilePrint); }

    bool Create(HWND parent, const CRect& place, int id)
    {
        return HtmlPageView::Create(parent, place, id) && (address.empty() || Navigate(address));
    }

    CString address;

private:
    void OnFilePrint() { Print(); }
};
