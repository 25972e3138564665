// Colours made from others, and the small arrow that many controls carry.
#pragma once

#include "framework/dc.h"

// The colour with that much added to each component.
COLORREF Shade(COLORREF color, int add);
inline COLORREF DarkenColor(COLORREF color, int amount)
{
    return Shade(color, -amount);
}
// The colour with a part of another one, from 0 to 1.
COLORREF Mix(COLORREF color, COLORREF other, double part);
// The text colour that was asked for, or black or white where it could not be read on the background.
COLORREF Readable(COLORREF text, COLORREF background);

enum class Pointing
{
    Left,
    Right,
    Up,
    Down
};
// It reaches that far to both sides of its centre.
void DrawChevron(const CDC& dc, const POINT& center, Pointing pointing, int half, COLORREF color);
