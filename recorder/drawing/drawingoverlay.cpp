/*
 * Shows a still picture of an area and lets the mouse draw on it. Pressing the button begins a
 * stroke, and releasing it or losing the mouse capture makes the stroke permanent. One canvas
 * keeps the untouched screen for clearing, the other collects the finished strokes, and painting
 * adds the unfinished one on top.
 */
#include "recorder/drawing/drawingoverlay.h"

#include "recorder/capture/picturesource.h"

DrawingOverlay::DrawingOverlay(const CRect& area, const DrawingStyle& style)
    : area(area), style(style), screen(area.Size()), picture(area.Size())
{
    OnMessage(WM_PAINT, &DrawingOverlay::OnPaint);
    OnMessage(WM_MOUSEACTIVATE, &DrawingOverlay::OnMouseActivate);
    OnMessage(WM_SETCURSOR, &DrawingOverlay::OnSetCursor);
    OnMessage(WM_LBUTTONDOWN, &DrawingOverlay::BeginStroke);
    OnMessage(WM_LBUTTONDBLCLK, &DrawingOverlay::BeginStroke);
    OnMessage(WM_MOUSEMOVE, &DrawingOverlay::FollowMouse);
    OnMessage(WM_LBUTTONUP, &DrawingOverlay::OnLButtonUp);
    OnMessage(WM_CAPTURECHANGED, &DrawingOverlay::EndStroke);
}

bool DrawingOverlay::Open()
{
    // The screen is grabbed before the window exists, so that the window isn't in its own
    // background.
    if (picture.Pixels().empty() || ScreenSource(area).Grab(screen) != PictureSource::Grabbed ||
        !Create({.style = WS_POPUP,
                 .exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                 .rect = area}))
        return false;
    ExcludeFromCapture(*this, false); // unlike all other windows of the recorder
    Clear();
    ShowWindow(*this, SW_SHOWNA);
    UpdateWindow(*this);
    return true;
}

void DrawingOverlay::Clear()
{
    BitBlt(picture, 0, 0, area.Width(), area.Height(), screen, 0, 0, SRCCOPY);
    Invalidate();
}

void DrawingOverlay::OnPaint()
{
    const CPaintDC dc(*this);
    BitBlt(dc, 0, 0, area.Width(), area.Height(), picture, 0, 0, SRCCOPY);
    if (stroke) stroke->Draw(dc);
}

LRESULT DrawingOverlay::OnSetCursor(WPARAM, LPARAM)
{
    SetCursor(LoadCursorW(nullptr, IDC_CROSS));
    return TRUE;
}

void DrawingOverlay::BeginStroke(UINT, CPoint point)
{
    SetCapture(*this);
    stroke = {{style.tool, style.color, Scale(style.width)}, point, point};
    InvalidateStroke();
}

void DrawingOverlay::FollowMouse(UINT, CPoint point)
{
    if (!stroke) return;
    // The old bounds must be repainted too, because a shape that shrinks would leave its former
    // outline behind.
    InvalidateStroke();
    // The pen keeps each short piece at once and goes on from its end. With the other tools, only
    // the end moves.
    if (stroke->style.tool == DrawingStyle::Pen) {
        stroke->Draw(picture);
        stroke->from = stroke->to;
    }
    stroke->to = point;
    InvalidateStroke();
}

void DrawingOverlay::OnLButtonUp(UINT keys, CPoint point)
{
    FollowMouse(keys, point);
    EndStroke();
    // This sends WM_CAPTURECHANGED, which calls EndStroke again, but the stroke is empty by then.
    ReleaseCapture();
}

void DrawingOverlay::EndStroke()
{
    if (stroke) stroke->Draw(picture);
    stroke.reset();
}

void DrawingOverlay::InvalidateStroke()
{
    const CRect bounds = stroke->Bounds();
    InvalidateRect(*this, &bounds, FALSE);
}
