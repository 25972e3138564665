// A dialog that is nothing but a web page.
#pragma once

#include "recorder/tools/spare/web/webpageview.h"
#include "skin/skindialog.h"

class WebPageDialog : public SkinDialog
{
public:
    explicit WebPageDialog(HWND parent = nullptr);

    WebPageView view; // give it an address first

private:
    bool OnInitDialog() override;
    void Layout();
};
