// Shows the name and version of the program, and the company.
#pragma once

#include "recorder/tools/resource.h"
#include "skin/skindialog.h"

class AboutDialog : public SkinDialog
{
public:
    explicit AboutDialog(HWND parent = nullptr) : SkinDialog(IDD_ABOUT, parent) { title = "About"; }
};
