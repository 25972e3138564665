// What a click on a callout's hot spot does in a Flash film.
#pragma once

#include "editor/project/content/companions.h"
#include "skin/skindialog.h"

class CalloutActionDialog : public SkinDialog
{
public:
    // The labels are places of the film that a click can go to.
    CalloutActionDialog(HWND parent, CalloutItem callout, CStringArray labels = {});

    CalloutItem callout;
    bool inNewBrowser = false; // no callout keeps this

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const CStringArray labels;
    int action, label;
    CString frame, link;
};
