// Derives colours from others, and draws the small arrow of many controls.
#pragma once

#include "framework/dc.h"

// Adds the value to each component of the colour.
COLORREF Shade(COLORREF color, int add);
// Blends the colour with a part of another one, from 0 to 1.
COLORREF Mix(COLORREF color, COLORREF other, double part);
// Returns the text colour, or black or white if the text would be unreadable on the background.
COLORREF Readable(COLORREF text, COLORREF background);

enum class Pointing
{
    Left,
    Right,
    Up,
    Down
};
// The arrow extends by `half` to both sides of its centre.
void DrawChevron(const CDC& dc, const POINT& center, Pointing pointing, int half, COLORREF color);
