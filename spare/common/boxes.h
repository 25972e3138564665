// Draws boxes with rounded corners, and bars. Their colours may be translucent.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include "framework/text.h"

// Draws bars that stand on the bottom edge. Each is `step` higher than the one to its left, and the first has
// no height.
void FillRectGradientClipped(HDC dc, const RECT& rect, int barWidth, int gap, int step, Gdiplus::Color top,
                             Gdiplus::Color bottom);

void FillRoundRectGradient(HDC dc, const RECT& rect, Gdiplus::Color top, Gdiplus::Color bottom);
// Draws the text in the font of the device context.
void FillRoundRectWithText(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color fill,
                           COLORREF textColor);
// Draws a grey box with a white text and an arrow pointing down on its right side.
void DrawDropDownButton(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow);
void DrawDropDownButtonDark(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow);

// Gives a window without a frame rounded corners.
bool SetRoundWindowRegion(HWND window);
