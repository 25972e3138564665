// Shapes with smooth edges on any surface: they are drawn by GDI+ on a canvas four times as large, in the
// target's own coordinates, and go back to it when the object ends.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <cstdint>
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

    Gdiplus::Graphics* operator->() { return &graphics; }

    void FillRoundRect(const CRect& rect, int radius, const Gradient& gradient);
    // A line that lies inside the rectangle's edge.
    void DrawRoundRect(const CRect& rect, int radius, COLORREF color, int width);
    void DrawLine(COLORREF color, float width, std::initializer_list<Gdiplus::PointF> points);

private:
    const CDC& target;
    CRect rect;
    std::vector<std::uint32_t> pixels, canvas;
    Gdiplus::Bitmap bitmap;
    Gdiplus::Graphics graphics;
};

inline Gdiplus::Color Opaque(COLORREF color)
{
    return {GetRValue(color), GetGValue(color), GetBValue(color)};
}
