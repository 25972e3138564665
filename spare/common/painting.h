// Paints gradients, outlines, noise and grids.
#pragma once

#include <windows.h>

// Paints a gradient of strips that are one pixel wide. It starts with the colour and gets darker by `step`
// from strip to strip. Mind the order of the components: red, BLUE, green. Directions: 0 right, 1 left, 2
// down, 3 up, 4 from the middle to the left and right, 5 from both sides to the middle, 6 from the middle
// up and down, 7 from the top and bottom to the middle. The last strip lies one pixel outside the
// rectangle.
void FillGradientRectShort(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step);
void FillGradientRectSquare(HDC dc, const RECT& rect, int direction, int red, int blue, int green, int step,
                            int lowestRed, int lowestBlue, int lowestGreen);
// Rounds the corners if the corner size is above 0.
void FillGradientRect(HDC dc, const RECT& rect, int direction, int cornerSize, int red, int blue, int green,
                      int step, int lowestRed, int lowestBlue, int lowestGreen);

// Draws four lines with the current pen and drawing mode. The right and bottom lines lie on the coordinates
// themselves, one pixel further out than usual in GDI.
void DrawRectOutline(HDC dc, const RECT& rect);

// Changes the three components of every pixel at random, each by up to half the amplitude.
void AddColorNoise(HDC dc, const RECT& rect, int amplitude);

// Draws black grid lines with a white line beside each, and a square around each crossing.
void DrawGridMarks(HDC dc, const RECT& rect, int markSize, int columns, int rows);
