// Lets the user draw on the screen during a recording, with an overlay and a toolbox. The style is kept for
// the next drawing.
#pragma once

#include "recorder/drawing/drawingoverlay.h"
#include "recorder/drawing/drawingtoolbox.h"

class ScreenDrawing
{
public:
    bool IsOpen() const { return overlay.has_value(); }
    // The toolbox opens automatically if it doesn't appear in the recording.
    void Open(const CRect& area);
    // Removes the whole drawing.
    void Close();
    void ShowOrHideToolbox();

private:
    void Clear();

    DrawingStyle style;
    std::optional<DrawingOverlay> overlay;
    DrawingToolbox toolbox{style, [this] { Clear(); }};
};

// Shows a topmost window above the overlay, without giving it the focus.
void ShowAboveDrawing(HWND window);
