// A window over the recorded area that shows its picture and lets the user draw on it. It is visible and
// therefore recorded. It never takes the keyboard focus from the program below.
#pragma once

#include <optional>

#include "framework/wnd.h"
#include "recfile/overlays/dibcanvas.h"
#include "recorder/drawing/stroke.h"

class DrawingOverlay : public CWnd
{
public:
    // Each stroke uses the current style. Its width is in pixels at 100% scaling.
    DrawingOverlay(const CRect& area, const DrawingStyle& style);

    // Returns false if the screen can't be captured.
    bool Open();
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
    DibCanvas screen, picture; // without and with the completed strokes
    std::optional<Stroke> stroke;
};
