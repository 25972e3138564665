// Drawing on the screen during a recording: the overlay with its toolbox. The style lasts from one drawing to
// the next.
#pragma once

#include "recorder/drawing/drawingoverlay.h"
#include "recorder/drawing/drawingtoolbox.h"

class ScreenDrawing
{
public:
    bool IsOpen() const { return overlay.has_value(); }
    // The toolbox comes by itself where the recording does not see it.
    void Open(const CRect& area, bool withLayeredWindows);
    // All that was drawn is gone.
    void Close();
    void ShowOrHideToolbox();

private:
    void Clear();

    DrawingStyle style;
    std::optional<DrawingOverlay> overlay;
    DrawingToolbox toolbox{style, [this] { Clear(); }};
};

// Shows a topmost window above the overlay, without the keyboard.
void ShowAboveDrawing(HWND window);
