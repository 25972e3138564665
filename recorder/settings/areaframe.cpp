/*
 * Draws a frame as a filled popup window whose middle is cut out. ShowAround creates the window on
 * first use, then stores the color and calls PlaceFrameWindow. That ends in a redraw, which runs
 * OnPaint, so the color must be set first.
 */
#include "recorder/settings/areaframe.h"

#include "framework/dc.h"

AreaFrame::AreaFrame()
{
    OnMessage(WM_PAINT, &AreaFrame::OnPaint);
    OnMessage(WM_NCHITTEST, &AreaFrame::OnHitTest);
}

void AreaFrame::ShowAround(const CRect& area, COLORREF newColor)
{
    if (!Exists()) {
        Create({.style = WS_POPUP,
                .exStyle =
                    WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT | WS_EX_LAYERED});
        SetLayeredWindowAttributes(*this, 0, 255, LWA_ALPHA);
    }
    color = newColor;
    PlaceFrameWindow(*this, area, Width);
}

void AreaFrame::OnPaint()
{
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), color);
}

void PlaceFrameWindow(HWND window, const CRect& area, int frameWidth)
{
    // A negative shrink widens: for 100 x 50 and a width of 3, outer is 106 x 56.
    const CRect outer = area.Shrunk(-frameWidth);
    CRgn shape(CreateRectRgn(0, 0, outer.Width(), outer.Height()));
    const CRgn hole(
        CreateRectRgn(frameWidth, frameWidth, frameWidth + area.Width(), frameWidth + area.Height()));
    CombineRgn(shape, shape, hole, RGN_DIFF);
    // Detach, because Windows owns the region afterwards.
    SetWindowRgn(window, shape.Detach(), TRUE);
    SetWindowPos(window, HWND_TOPMOST, outer.left, outer.top, outer.Width(), outer.Height(),
                 SWP_NOACTIVATE | SWP_SHOWWINDOW | SWP_NOCOPYBITS);
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
}
