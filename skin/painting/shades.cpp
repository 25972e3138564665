/*
 * Calculates colours one component at a time and picks readable ones by comparing luminance. The
 * chevron is built from thin filled strips and needs no pen.
 */
#include "skin/painting/shades.h"

#include <cmath>

COLORREF Shade(COLORREF color, int add)
{
    const auto shaded = [add](int component) { return std::clamp(component + add, 0, 255); };
    return RGB(shaded(GetRValue(color)), shaded(GetGValue(color)), shaded(GetBValue(color)));
}

COLORREF Mix(COLORREF color, COLORREF other, double part)
{
    // Rounds to the nearest value: half of the way from 0 to 255 gives 128.
    const auto mixed = [part](int one, int two) { return int(std::lround(one + (two - one) * part)); };
    return RGB(mixed(GetRValue(color), GetRValue(other)), mixed(GetGValue(color), GetGValue(other)),
               mixed(GetBValue(color), GetBValue(other)));
}

namespace {

// Returns the perceived brightness of a colour from 0 to 1.
double Luminance(COLORREF color)
{
    const auto linear = [](int component) { return std::pow(component / 255.0, 2.2); };
    return 0.2126 * linear(GetRValue(color)) + 0.7152 * linear(GetGValue(color)) +
           0.0722 * linear(GetBValue(color));
}

double Contrast(COLORREF one, COLORREF other)
{
    // The list form of minmax returns values; the form with two arguments would return references
    // to temporaries that are gone.
    const auto [dark, light] = std::minmax({Luminance(one), Luminance(other)});
    return (light + 0.05) / (dark + 0.05);
}

} // namespace

COLORREF Readable(COLORREF text, COLORREF background)
{
    constexpr double Enough = 3;
    constexpr COLORREF Black = RGB(0, 0, 0), White = RGB(255, 255, 255);
    if (Contrast(text, background) >= Enough) return text;
    // On grey 128, black has a contrast of about 5.4 and white 3.9, so black wins.
    return Contrast(Black, background) > Contrast(White, background) ? Black : White;
}

void DrawChevron(const CDC& dc, const POINT& center, Pointing pointing, int half, COLORREF color)
{
    const bool upright = pointing == Pointing::Up || pointing == Pointing::Down;
    const bool forward = pointing == Pointing::Right || pointing == Pointing::Down;
    const int thickness = half / 3 + 1;
    for (int across = -half; across <= half; ++across) {
        // For Down with a half of 6, strips 3 pixels high start at 2 in the middle and at -4 at
        // both ends, which centres the arrow.
        const int along = (forward ? 1 : -1) * (half / 2 - std::abs(across)) - thickness / 2;
        const CPoint corner = upright ? CPoint(across, along) : CPoint(along, across);
        dc.FillSolidRect(CRect(corner + center, upright ? CSize(1, thickness) : CSize(thickness, 1)), color);
    }
}
