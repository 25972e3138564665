#include "recorder/app/recorderpanel.h"

#include "recorder/app/resource.h"
#include "skin/skinhost.h"

RecorderPanel::RecorderPanel() : CDialog(IDD_RECORDER_PANEL)
{
    OnMessage(WM_PAINT, &RecorderPanel::OnPaint);
    OnMessage(WM_NCHITTEST, &RecorderPanel::OnNcHitTest);
}

bool RecorderPanel::OnInitDialog()
{
    SetText(SkinHost::Get().Look().productName);
    return true;
}

void RecorderPanel::OnPaint()
{
    const CPaintDC dc(*this);
    const SkinHost& host = SkinHost::Get();
    CRect band = ClientRect();
    band.bottom = Scale(host.Look().captionHeight + 1);
    host.FillDialogBackground(*this, dc);
    host.DrawCaptionBand(*this, host.Look().productName, band, dc);
}

// The panel is dragged at any place that has no control.
LRESULT RecorderPanel::OnNcHitTest(WPARAM, LPARAM)
{
    const LRESULT place = Default();
    return place == HTCLIENT ? HTCAPTION : place;
}
