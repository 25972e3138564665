#include "editor/app/editormainwindow.h"

#include "editor/app/resource.h"
#include "skin/skinhost.h"

EditorMainWindow::EditorMainWindow() : CDialog(IDD_EDITOR_MAIN)
{
    OnMessage(WM_PAINT, &EditorMainWindow::OnPaint);
    OnMessage(WM_NCHITTEST, &EditorMainWindow::OnNcHitTest);
}

bool EditorMainWindow::OnInitDialog()
{
    SetText(SkinHost::Get().Look().productName);
    return true;
}

static CRect CaptionBand(const CWnd& window)
{
    CRect band = window.ClientRect();
    band.bottom = window.Scale(SkinHost::Get().Look().captionHeight + 1);
    return band;
}

void EditorMainWindow::OnPaint()
{
    const CPaintDC dc(*this);
    const SkinHost& host = SkinHost::Get();
    host.FillDialogBackground(*this, dc);
    host.DrawCaptionBand(*this, host.Look().productName, CaptionBand(*this), dc);
}

LRESULT EditorMainWindow::OnNcHitTest(WPARAM, LPARAM position)
{
    CPoint point = CPoint::FromMessage(position);
    ScreenToClient(*this, &point);
    return CaptionBand(*this).Contains(point) ? HTCAPTION : Default();
}
