// Shows the name, version and licence of the program, and the company.
#pragma once

#include "recorder/tools/resource.h"
#include "skin/skindialog.h"
#include "skin/windows/help.h"

class AboutDialog : public SkinDialog
{
public:
    explicit AboutDialog(HWND parent = nullptr) : SkinDialog(IDD_ABOUT, parent)
    {
        title = "About";
        Field(IDC_LICENCE_NOTE, &licence);
    }

private:
    CString licence = LicenceNote;
};
