// Asks how the times of a series of captions are changed.
#pragma once

#include "editor/dialogs/captions/captiontiming.h"
#include "framework/controls.h"
#include "skin/skindialog.h"

class CaptionTimingDialog : public SkinDialog
{
public:
    CaptionTimingDialog(HWND parent, const std::vector<CaptionItem>& captions);

    // Call it after OK. If the user has selected that option, the series starts at the selected row, even if
    // it is -1.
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
