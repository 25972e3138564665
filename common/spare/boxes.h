// Boxes with rounded corners, and bars, in colours that may be translucent.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include "framework/text.h"

// Bars that stand on the bottom edge, each higher by the step than the one to its left; the first has no
// height.
void FillRectGradientClipped(HDC dc, const RECT& rect, int barWidth, int gap, int step, Gdiplus::Color top,
                             Gdiplus::Color bottom);

void FillRoundRectGradient(HDC dc, const RECT& rect, Gdiplus::Color top, Gdiplus::Color bottom);
// The text is in the font of the device context.
void FillRoundRectWithText(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color fill,
                           COLORREF textColor);
// A grey box with a white text and an arrow that points down at its right.
void DrawDropDownButton(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow);
void DrawDropDownButtonDark(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow);

// Cuts the corners off a window without a frame.
bool SetRoundWindowRegion(HWND window);
