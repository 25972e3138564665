#include "recorder/app/recorderpanel.h"

#include "recorder/app/resource.h"

RecorderPanel::RecorderPanel() : SkinDialog(IDD_RECORDER_PANEL)
{
    showBottomBand = false;
}

// The panel is dragged at any place that has no control.
LRESULT RecorderPanel::OnNcHitTest(CPoint screenPoint)
{
    const LRESULT place = SkinDialog::OnNcHitTest(screenPoint);
    return place == HTCLIENT ? HTCAPTION : place;
}
