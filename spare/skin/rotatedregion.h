// The shape of a rotated region on a canvas, and the place of the handle that rotates it. Angles are in
// degrees.
#pragma once

#include "framework/dc.h"

// Returns the area of the rectangle after it was turned clockwise around the point. Also outlines it in green
// on the window.
CRgn CreateRotatedRegion(HWND window, const CRect& rect, CPoint center, int angle);

// Draws a dotted box where the handle would be at this angle, which is measured counterclockwise from the
// right.
void DrawRotationGuide(const CDC& dc, const CRect& rect, int angle);
