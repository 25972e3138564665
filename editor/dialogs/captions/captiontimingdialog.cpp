/*
 * Collects the choices for a new timing of captions and returns them as a CaptionTiming, without
 * changing a caption itself. FollowMode enables the start time just for InOrder and the end time
 * just for Increase. Timing uses the member variables, not the controls, so its result is as
 * current as the last UpdateData.
 */
#include "editor/dialogs/captions/captiontimingdialog.h"

#include "common/text/time.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/resource.h"
#include "framework/resources.h"
#include "framework/typednumber.h"

CaptionTimingDialog::CaptionTimingDialog(HWND parent, const std::vector<CaptionItem>& captions)
    : SkinDialog(IDD_CAPTION_TIMING, parent), captions(captions)
{
    title = LoadText(IDS_TITLE_CAPTION_TIMING);
    Control(IDC_TIMING_END_CAPTION, endCaptions);
    Choice(IDC_TIMING_START_CAPTION, startCaptionChoice);
    Choice(IDC_TIMING_END_CAPTION, endCaptionChoice);
    Choice(IDC_TIMING_IN_ORDER, mode);
    Choice(IDC_TIMING_START_TIME, startTimeChoice);
    Field(IDC_TIMING_STEP, &stepText);
    Field(IDC_TIMING_END_TIME, &endTimeText);
    for (const int id : {IDC_TIMING_IN_ORDER, IDC_TIMING_INCREASE, IDC_TIMING_DECREASE})
        OnCommand(id, &CaptionTimingDialog::FollowMode);
}

bool CaptionTimingDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (const CaptionItem& caption : captions) {
        const CString& text = caption.style.text;
        // Takes the first line only: "One\r\nTwo" becomes "One". Without a line break,
        // find_first_of returns npos, and the whole text is used.
        endCaptions.Add(text.substr(0, text.find_first_of("\r\n")));
    }
    // Must come before FollowMode, which reads the controls back into the fields, including
    // endCaptionChoice.
    endCaptions.Select(int(captions.size()) - 1);
    FollowMode();
    return true;
}

void CaptionTimingDialog::FollowMode()
{
    UpdateData(true);
    EnableWindow(Item(IDC_TIMING_START_TIME), mode == CaptionTiming::InOrder);
    EnableWindow(Item(IDC_TIMING_END_TIME), mode == CaptionTiming::Increase);
}

CaptionTiming CaptionTimingDialog::Timing(int selectedRow, int64_t playPositionMs) const
{
    // The series starts at caption 0 unless the choice is 1, which means the selected row. A step
    // of 1.5 seconds becomes 1500 ms, and one in which atof finds no number becomes 0.
    return {.first = startCaptionChoice == 1 ? selectedRow : 0,
            .last = endCaptionChoice,
            .mode = mode,
            .stepMs = CaptionMs(std::atof(PlainNumber(stepText).c_str())),
            .fromMs = startTimeChoice == 1 ? std::optional(playPositionMs) : std::nullopt,
            .endMs = CaptionMs(ParseDuration(endTimeText))};
}
