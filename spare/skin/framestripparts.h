// Draws a frame strip in its own size or a part of it, and finds out whether a point is on a frame.
#pragma once

#include "skin/painting/skinframestrip.h"

// Tells whether the point is on a frame whose top left corner is at the origin.
bool HitTest(const SkinFrameStrip& strip, CPoint point, CPoint origin = {});

struct StripDrawing
{
    CPoint source; // the point of the strip that is drawn at the top left corner
    bool stretch =
        false; // fills the rectangle; otherwise the strip keeps its size and is cut off at the edges
    // Puts the strip in the middle of the rectangle. A stretched strip then only becomes smaller, never
    // larger.
    bool center = false;
};
// If the rectangle has no width or height, those of the strip are used. Returns false without a picture.
bool DrawImageInRect(const SkinFrameStrip& strip, const CDC& dc, CRect rect, const StripDrawing& drawing);
