// Sets the action of a click on a callout's hot spot in a Flash movie.
#pragma once

#include "editor/project/content/companions.h"
#include "skin/skindialog.h"

class CalloutActionDialog : public SkinDialog
{
public:
    // The labels are positions in the film that a click can jump to.
    CalloutActionDialog(HWND parent, CalloutItem callout, CStringArray labels = {});

    CalloutItem callout;
    bool inNewBrowser = false; // not stored in the callout

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const CStringArray labels;
    int action, label;
    CString frame, link;
};
