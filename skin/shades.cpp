/*
 * Works out colours per component, tests text for contrast, and draws an arrow as an antialiased
 * GDI+ line through three points. Readable builds on Contrast, which in turn compares two
 * luminances.
 */
#include "skin/shades.h"

#include <gdiplus.h>
#include <cmath>

COLORREF Shade(COLORREF color, int add)
{
    // Components stop at the limits: 250 with 24 added gives 255, and 10 with -24 gives 0.
    const auto shaded = [add](int component) { return std::clamp(component + add, 0, 255); };
    return RGB(shaded(GetRValue(color)), shaded(GetGValue(color)), shaded(GetBValue(color)));
}

COLORREF Mix(COLORREF color, COLORREF other, double part)
{
    const auto mixed = [part](int one, int two) { return int(std::lround(one + (two - one) * part)); };
    return RGB(mixed(GetRValue(color), GetRValue(other)), mixed(GetGValue(color), GetGValue(other)),
               mixed(GetBValue(color), GetBValue(other)));
}

namespace {

// How bright a colour is to the eye, from 0 to 1.
double Luminance(COLORREF color)
{
    // Undoes a gamma of about 2.2, because light adds up linearly.
    const auto linear = [](int component) { return std::pow(component / 255.0, 2.2); };
    return 0.2126 * linear(GetRValue(color)) + 0.7152 * linear(GetGValue(color)) +
           0.0722 * linear(GetBValue(color));
}

double Contrast(COLORREF one, COLORREF other)
{
    const auto [dark, light] = std::minmax({Luminance(one), Luminance(other)});
    // Runs from 1 for equal colours to 21 for black on white; the 0.05 also avoids a division by
    // zero.
    return (light + 0.05) / (dark + 0.05);
}

} // namespace

COLORREF Readable(COLORREF text, COLORREF background)
{
    constexpr double Enough = 3;
    constexpr COLORREF Black = RGB(0, 0, 0), White = RGB(255, 255, 255);
    if (Contrast(text, background) >= Enough) return text;
    // The better of the two reaches a contrast of about 4.5 on any background, so it passes the
    // limit.
    return Contrast(Black, background) > Contrast(White, background) ? Black : White;
}

void DrawChevron(const CDC& dc, const CRect& box, Pointing pointing, COLORREF color, int lineWidth)
{
    // The right and bottom edges lie outside the box, hence the 1: a box of 9 x 5 at the origin
    // gives (0, 0), (4, 4) and (8, 0) for Down.
    const Gdiplus::REAL left = box.left, top = box.top, right = box.right - 1, bottom = box.bottom - 1;
    const Gdiplus::REAL middleX = (left + right) / 2, middleY = (top + bottom) / 2;
    Gdiplus::PointF points[3];
    switch (pointing) {
    case Pointing::Left:
        points[0] = {right, top}, points[1] = {left, middleY}, points[2] = {right, bottom};
        break;
    case Pointing::Right:
        points[0] = {left, top}, points[1] = {right, middleY}, points[2] = {left, bottom};
        break;
    case Pointing::Up:
        points[0] = {left, bottom}, points[1] = {middleX, top}, points[2] = {right, bottom};
        break;
    case Pointing::Down:
        points[0] = {left, top}, points[1] = {middleX, bottom}, points[2] = {right, top};
        break;
    }
    Gdiplus::Graphics graphics(dc);
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    // The pen is centred on the points, so half its width reaches past them.
    const Gdiplus::Pen pen(Gdiplus::Color(GetRValue(color), GetGValue(color), GetBValue(color)),
                           Gdiplus::REAL(lineWidth) * 1.5f);
    graphics.DrawLines(&pen, points, 3);
}
