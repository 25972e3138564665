// A picture of the recorded area that lies over it and can be drawn on. It is on the screen, so it is
// recorded. It never takes the keyboard: the program beneath stays as it was.
#pragma once

#include <optional>

#include "framework/wnd.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/drawing/stroke.h"

class DrawingOverlay : public CWnd
{
public:
    // Each stroke takes the style of its moment; its width is in unscaled pixels.
    DrawingOverlay(const CRect& area, const DrawingStyle& style);

    // False when the screen cannot be seen.
    bool Open(bool withLayeredWindows);
    void Clear();

private:
    void OnPaint();
    LRESULT OnMouseActivate(WPARAM, LPARAM) { return MA_NOACTIVATE; }
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void BeginStroke(UINT keys, CPoint point);
    void FollowMouse(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void EndStroke();
    void InvalidateStroke();

    const CRect area;
    const DrawingStyle& style;
    DibCanvas screen, picture; // without and with the finished strokes
    std::optional<Stroke> stroke;
};
