// Gradients in bands of palette colours, for displays of 256 colours too.
#pragma once

#include "framework/handles.h"

using CPalette = Owner<HPALETTE, ReleaseGdiObject>;

enum PaletteChannels
{
    RedChannel = 1,
    GreenChannel = 2,
    BlueChannel = 4
};

// 236 steps from black to full light in the channels, so that Windows' own 20 colours find their place too.
CPalette CreateGradientPalette(int channels);

// Direction: 0 from dark at the top to light at the bottom, 1 the other way round, 2 and 3 the same from left
// to right. The two bands at the ends have rounded corners that lie a few pixels outside the rectangle.
void FillPaletteGradient(HDC dc, const RECT& rect, int bands, int direction, int channels);
// With the palette of these channels selected meanwhile.
void FillPaletteGradientRealized(HDC dc, const RECT& rect, int bands, int direction, int channels);
