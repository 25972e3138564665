// The program's name and version, and its maker.
#pragma once

#include "recorder/tools/resource.h"
#include "skin/skindialog.h"

class AboutDialog : public SkinDialog
{
public:
    explicit AboutDialog(HWND parent = nullptr) : SkinDialog(IDD_ABOUT, parent) { title = "About"; }
};
