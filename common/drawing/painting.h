// Fills areas with a translucent colour.
#pragma once

#include <windows.h>

// An opacity of 0 changes nothing, and 255 covers the surface completely.
void FillRectAlpha(HDC dc, const RECT& rect, COLORREF color, int opacity);
