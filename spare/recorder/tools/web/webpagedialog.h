// Shows a web page in a dialog.
#pragma once

#include "spare/recorder/tools/web/webpageview.h"
#include "skin/skindialog.h"

class WebPageDialog : public SkinDialog
{
public:
    explicit WebPageDialog(HWND parent = nullptr);

    WebPageView view; // set its address before opening the dialog

private:
    bool OnInitDialog() override;
    void Layout();
};
