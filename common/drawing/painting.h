// Surfaces painted with plain GDI: stepped gradients, outlines, translucent fills, noise and grids.
#pragma once

#include <windows.h>

// A gradient of strips one pixel wide that begins with the colour and darkens by the step from strip to
// strip, down to the lowest values. Mind the order of the components: red, BLUE, green. Direction: 0 to the
// right, 1 to the left, 2 down, 3 up, 4 from the middle to both sides, 5 from both sides to the middle, 6
// from the middle up and down, 7 from the top and the bottom to the middle. The last strip lies one pixel
// outside the rectangle.
void FillGradientRectShort(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step);
void FillGradientRectSquare(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step,
                            int lowestRed, int lowestBlue, int lowestGreen);
// With a corner size above 0 the corners are rounded.
void FillGradientRect(HDC dc, const RECT& rect, int direction, int cornerSize, int red, int blue, int green,
                      int step, int lowestRed, int lowestBlue, int lowestGreen);

// Four lines in the current pen and drawing mode. The right and the bottom one lie on the coordinates
// themselves, outside what GDI counts as the rectangle.
void DrawRectOutline(HDC dc, const RECT& rect);

// Opacity: 0 leaves the surface as it is, 255 covers it.
void FillRectAlpha(HDC dc, const RECT& rect, COLORREF color, int opacity);

// Changes the three components of every pixel by chance, each by up to half the amplitude.
void AddColorNoise(HDC dc, const RECT& rect, int amplitude);

// Black lines with a white one beside each, from the top left edges on, and a square around each crossing.
void DrawGridMarks(HDC dc, const RECT& rect, int markSize, int columns, int rows);
