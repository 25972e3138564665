#include "editor/dialogs/effects/zoompandialog.h"

#include "editor/dialogs/effects/effectarea.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/resource.h"
#include "framework/typednumber.h"

constexpr int MostTilt = 2000;

ZoomPanDialog::ZoomPanDialog() : SkinDialog(IDD_ZOOM_PAN)
{
    noCaption = true;
    Control(IDC_ZOOM_RATE_SLIDER, rateSlider);
    Control(IDC_ZOOM_TILT_SLIDER, tiltSlider);
    OnControl(IDC_ZOOM_RATE, EN_CHANGE, &ZoomPanDialog::OnTyped);
    OnMessage(UWM_SLIDER_POSITION, &ZoomPanDialog::OnSlider);
}

bool ZoomPanDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    for (SkinSlider* slider : {&rateSlider, &tiltSlider}) {
        slider->CreateThumb(IDB_SLIDER_THUMB, 6, 12);
        slider->SetNotifyId(GetDlgCtrlID(*slider));
    }
    rateSlider.SetRange(0, 100 - closestZoomRate);
    tiltSlider.SetRange(0, MostTilt);
    return false;
}

void ZoomPanDialog::ShowValues()
{
    showing = true;
    SetItemText(IDC_ZOOM_RATE, Format("%d", rate));
    SetItemText(IDC_ZOOM_TILT, Format("%.1f", tilt));
    showing = false;
    ShowSliders();
}

void ZoomPanDialog::ShowSliders()
{
    rateSlider.SetPosition(100 - rate);
    tiltSlider.SetPosition(Truncated(tilt));
}

void ZoomPanDialog::OnTyped()
{
    if (showing) return;
    // Ignores small values, because the user may have typed only the first digit of "40".
    if (const int typed = std::atoi(PlainNumber(ItemText(IDC_ZOOM_RATE)).c_str()); typed >= closestZoomRate)
        rate = std::min(typed, 100);
    ShowSliders();
    onChange();
}

LRESULT ZoomPanDialog::OnSlider(WPARAM, LPARAM position)
{
    rate = 100 - int(position);
    ShowValues();
    onChange();
    return 0;
}
