#include "spare/common/palettegradient.h"

#include "framework/dc.h"

namespace {

constexpr int PaletteSize = 236;

COLORREF BandColor(int level, int channels)
{
    const int red = channels & RedChannel ? level : 255 - level;
    const int green = channels & GreenChannel ? level : 255 - level;
    const int blue = channels & BlueChannel ? level : 255;
    return PALETTERGB(red, green, blue);
}

} // namespace

CPalette CreateGradientPalette(int channels)
{
    struct
    {
        WORD version = 0x300, count = PaletteSize;
        PALETTEENTRY entries[PaletteSize]{};
    } palette;
    for (int i = 0; i < PaletteSize; ++i) {
        const BYTE level = BYTE(MulDiv(i, 255, PaletteSize));
        palette.entries[i] = {BYTE(channels & RedChannel ? level : 0),
                              BYTE(channels & GreenChannel ? level : 0),
                              BYTE(channels & BlueChannel ? level : 0), 0};
    }
    return CPalette(CreatePalette(reinterpret_cast<const LOGPALETTE*>(&palette)));
}

void FillPaletteGradient(HDC dc, const RECT& rect, int bands, int direction, int channels)
{
    const CRect whole(rect);
    const bool stacked = direction < 2;
    CRect band = whole;
    for (int i = 0; i < bands; ++i) {
        if (stacked)
            band.bottom = whole.top + MulDiv(i + 1, whole.Height(), bands);
        else
            band.right = whole.left + MulDiv(i + 1, whole.Width(), bands);

        const int level = MulDiv(i, 255, bands);
        const COLORREF color = BandColor(direction % 2 ? 255 - level : level, channels);
        const CBrush brush(CreateSolidBrush(color));
        const CPen pen(CreatePen(PS_SOLID, 1, color));
        const SelectGuard oldBrush(dc, brush), oldPen(dc, pen);
        if (i == 0)
            RoundRect(dc, band.left - 4, band.top, band.right, band.bottom, 10, 10);
        else if (i == bands - 1)
            RoundRect(dc, band.left - 5, band.top, whole.right + 3, band.bottom, 10, 10);
        if (i > 0) FillRect(dc, &band, brush);

        (stacked ? band.top : band.left) = stacked ? band.bottom : band.right;
    }
}

void FillPaletteGradientRealized(HDC dc, const RECT& rect, int bands, int direction, int channels)
{
    const CPalette palette = CreateGradientPalette(channels);
    const HPALETTE old = SelectPalette(dc, palette, FALSE);
    RealizePalette(dc);
    FillPaletteGradient(dc, rect, bands, direction, channels);
    SelectPalette(dc, old, FALSE);
}
