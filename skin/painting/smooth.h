// Draws shapes with smooth edges on any device context, in its own coordinates. They appear on the target
// when the object is destroyed.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <cstdint>
#include <memory>
#include <vector>

#include "framework/dc.h"
#include "skin/skinlook.h"

class SmoothGraphics
{
public:
    // Nothing is drawn outside the rectangle.
    SmoothGraphics(const CDC& target, const CRect& rect);
    SmoothGraphics(const SmoothGraphics&) = delete;
    ~SmoothGraphics();

    // Draws any GDI+ shape on a canvas of four times the size. That is slow, so keep the rectangle small.
    Gdiplus::Graphics* operator->() { return Magnify(rect); }

    void FillRoundRect(const CRect& rect, int radius, const Gradient& gradient);
    // Draws a line along the inside of the rectangle's edge.
    void DrawRoundRect(const CRect& rect, int radius, COLORREF color, int width);
    void DrawLine(COLORREF color, float width, std::initializer_list<Gdiplus::PointF> points);
    void DrawLine(const Gdiplus::Pen& pen, std::initializer_list<Gdiplus::PointF> points);

private:
    struct Canvas;

    std::uint32_t& Pixel(int x, int y) { return pixels[size_t(y - rect.top) * rect.Width() + x - rect.left]; }
    Gdiplus::Graphics* Magnify(const CRect& area);
    void TakeCanvas();
    void PaintRoundRect(const CRect& area, int radius, const Gradient& gradient, int lineWidth);

    const CDC& target;
    CRect rect;
    std::vector<std::uint32_t> pixels;
    std::unique_ptr<Canvas> canvas;
};

inline Gdiplus::Color Opaque(COLORREF color)
{
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}
