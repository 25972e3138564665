// Paints gradients in bands of palette colours, which also work on displays with 256 colours.
#pragma once

#include "framework/handles.h"

using CPalette = Owner<HPALETTE, ReleaseGdiObject>;

enum PaletteChannels
{
    RedChannel = 1,
    GreenChannel = 2,
    BlueChannel = 4
};

// Creates 236 steps from black to full brightness, which leaves room for Windows' own 20 colours.
CPalette CreateGradientPalette(int channels);

// Directions: 0 from dark at the top to light at the bottom, 1 the reverse, 2 and 3 the same from left to
// right. The first and the last band have rounded corners that extend a few pixels beyond the rectangle.
void FillPaletteGradient(HDC dc, const RECT& rect, int bands, int direction, int channels);
// Selects the palette of these channels while it paints.
void FillPaletteGradientRealized(HDC dc, const RECT& rect, int bands, int direction, int channels);
