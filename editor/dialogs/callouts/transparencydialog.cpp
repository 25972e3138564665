/*
 * Lets a slider set the transparency in percent and shows its effect at once. Each move stores the
 * value, updates the number, has the sample repainted and reports the change.
 */
#include "editor/dialogs/callouts/transparencydialog.h"

#include "editor/dialogs/callouts/calloutsample.h"
#include "editor/dialogs/callouts/resource.h"
#include "editor/resource.h"
#include "skin/skinhost.h"

TransparencyDialog::TransparencyDialog(HWND parent, const CalloutItem& callout)
    : LiveDialog(IDD_TRANSPARENCY, parent, callout)
{
    title = LoadText(IDS_TITLE_TRANSPARENCY);
    Control(IDC_TRANSPARENCY, slider);
    OnMessage(UWM_SLIDER_POSITION, &TransparencyDialog::OnSliderChanged);
}

bool TransparencyDialog::OnInitDialog()
{
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    slider.SetNotifyId(IDC_TRANSPARENCY);
    slider.SetRange(0, 100);
    slider.SetPosition(record.style.transparency);
    ShowValue();
    return LiveDialog::OnInitDialog();
}

void TransparencyDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    // A callout without a filling would leave nothing to see in the sample, so a plain colour with
    // the same transparency takes its place there. The record itself stays as it is.
    const CalloutTextStyle plain{.fillColor = SkinHost::Get().Look().checkedButton.top,
                                 .transparency = record.style.transparency};
    DrawCalloutSample(*this, dc, record.style.noFill ? plain : record.style, 20);
}

void TransparencyDialog::ShowValue()
{
    SetItemText(IDC_TRANSPARENCY_TEXT, Format("%d %%", record.style.transparency));
    Invalidate();
}

void TransparencyDialog::OnSliderChanged()
{
    // The slider's range of 0 to 100 fits into int8_t, which ends at 127.
    record.style.transparency = int8_t(slider.Position());
    ShowValue();
    Changed();
}
