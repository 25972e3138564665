// Asks how the times of a series of captions are changed.
#pragma once

#include "editor/dialogs/captions/captiontiming.h"
#include "framework/controls.h"
#include "skin/skindialog.h"

class CaptionTimingDialog : public SkinDialog
{
public:
    CaptionTimingDialog(HWND parent, const std::vector<CaptionItem>& captions);

    // Returns what the user has entered. Call it after OK. `selectedRow` is the selected caption of the list,
    // or -1 if there is none. The series starts there if the user has chosen "The selected caption".
    CaptionTiming Timing(int selectedRow, int64_t playPositionMs) const;

private:
    bool OnInitDialog() override;
    void FollowMode();

    const std::vector<CaptionItem>& captions;
    CComboBox endCaptions;
    CString stepText = "0.01", endTimeText;
    int startCaptionChoice = 0, startTimeChoice = 0, endCaptionChoice = -1;
    int mode = CaptionTiming::InOrder;
};
