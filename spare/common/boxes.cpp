#include "spare/common/boxes.h"

#include <cmath>
#include <numbers>

#include "common/drawing/images.h"
#include "framework/dc.h"

namespace {

constexpr int TextMargin = 4;

struct VerticalGradient : Gdiplus::LinearGradientBrush
{
    VerticalGradient(const Gdiplus::Rect& rect, Gdiplus::Color top, Gdiplus::Color bottom)
        : LinearGradientBrush(rect, top, bottom, Gdiplus::LinearGradientModeVertical)
    {
        // Rounding may place the first row before the gradient, which would repeat itself there.
        SetWrapMode(Gdiplus::WrapModeTileFlipXY);
    }
};

void FillRoundRect(HDC dc, const CRect& rect, const Gdiplus::Brush& brush)
{
    const CRgn corners(CreateRoundRectRgn(rect.left, rect.top, rect.right + 1, rect.bottom + 1, 6, 6));
    const Gdiplus::Region region(corners);
    Gdiplus::Graphics graphics(dc);
    graphics.SetClip(&region);
    graphics.FillRectangle(&brush, GdiplusRect(rect));
}

void DrawLine(HDC dc, const CRect& rect, std::string_view text, COLORREF color)
{
    const int oldMode = SetBkMode(dc, TRANSPARENT);
    const COLORREF oldColor = SetTextColor(dc, color);
    CDC(dc).DrawText(text, rect.Shrunk(TextMargin, 0), DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    SetTextColor(dc, oldColor);
    SetBkMode(dc, oldMode);
}

void DrawButton(HDC dc, const CRect& rect, std::string_view text, Gdiplus::Color fill, Gdiplus::Color arrow)
{
    FillRoundRect(dc, rect, Gdiplus::SolidBrush(fill));
    const int side = rect.Height() / 3;
    const double height = std::sin(std::numbers::pi / 3) * side;
    const int margin = int((rect.Height() - height) / 2);
    const int right = rect.right - margin, top = rect.top + margin;
    const Gdiplus::Point corners[] = {
        {right, top}, {right - side / 2, int(top + height)}, {right - side, top}};
    const Gdiplus::SolidBrush brush(arrow);
    Gdiplus::Graphics(dc).FillPolygon(&brush, corners, 3, Gdiplus::FillModeWinding);
    DrawLine(dc, CRect(rect.left, rect.top, right - side, rect.bottom), text, RGB(255, 255, 255));
}

} // namespace

void FillRectGradientClipped(HDC dc, const RECT& rect, int barWidth, int gap, int step, Gdiplus::Color top,
                             Gdiplus::Color bottom)
{
    if (barWidth < 1 || gap < 0 || step < 1) return;
    Gdiplus::Graphics graphics(dc);
    graphics.SetClip(GdiplusRect(rect));
    for (int x = rect.left + barWidth + gap, height = step; x < rect.right; x += barWidth + gap) {
        const Gdiplus::Rect bar(x, rect.bottom - height, barWidth, height);
        const VerticalGradient brush(bar, top, bottom);
        graphics.FillRectangle(&brush, bar);
        height += step;
    }
}

void FillRoundRectGradient(HDC dc, const RECT& rect, Gdiplus::Color top, Gdiplus::Color bottom)
{
    FillRoundRect(dc, rect, VerticalGradient(GdiplusRect(rect), top, bottom));
}

void FillRoundRectWithText(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color fill,
                           COLORREF textColor)
{
    FillRoundRect(dc, rect, Gdiplus::SolidBrush(fill));
    DrawLine(dc, rect, text, textColor);
}

void DrawDropDownButton(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow)
{
    DrawButton(dc, rect, text, {180, 180, 180}, arrow);
}

void DrawDropDownButtonDark(HDC dc, const RECT& rect, std::string_view text, Gdiplus::Color arrow)
{
    DrawButton(dc, rect, text, {160, 160, 160}, arrow);
}

bool SetRoundWindowRegion(HWND window)
{
    CRect client;
    GetClientRect(window, &client);
    CRgn region(CreateRoundRectRgn(1, 1, client.right, client.bottom, 10, 10));
    if (!SetWindowRgn(window, region, TRUE)) return false;
    (void)region.Detach(); // the window keeps it
    return true;
}
