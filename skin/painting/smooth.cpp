/*
 * Collects drawing in a pixel buffer that is read from the target at the start and written back by
 * the destructor. Rounded rectangles are calculated directly in that buffer, while lines and other
 * GDI+ shapes go on an enlarged canvas that TakeCanvas averages back into it. An open canvas is
 * merged before the buffer is used for anything else, so shapes keep their drawing order. The
 * target is held by reference and must outlive the object.
 */
#include "skin/painting/smooth.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Zoom = 4;

BITMAPINFO TopDown(const CRect& rect)
{
    BITMAPINFO info{};
    // The negative height puts the top row first, as the index calculation in Pixel expects.
    info.bmiHeader = {sizeof info.bmiHeader, rect.Width(), -rect.Height(), 1, 32, BI_RGB};
    return info;
}

// Returns the visible part of the rectangle, or a single pixel if nothing is visible.
CRect VisiblePart(HDC dc, const CRect& rect)
{
    CRect clip;
    GetClipBox(dc, &clip);
    const CRect visible = rect.Common(clip);
    return visible.IsEmpty() ? CRect(rect.TopLeft(), CSize(1, 1)) : visible;
}

std::vector<std::uint32_t> ReadPixels(HDC dc, const CRect& rect)
{
    std::vector<std::uint32_t> pixels(size_t(rect.Width()) * rect.Height());
    CMemoryDC memory(dc, rect.Size());
    BitBlt(memory, 0, 0, rect.Width(), rect.Height(), dc, rect.left, rect.top, SRCCOPY);
    const CBitmap bitmap = memory.TakeBitmap();
    BITMAPINFO info = TopDown(rect);
    GetDIBits(dc, bitmap, 0, rect.Height(), pixels.data(), &info, DIB_RGB_COLORS);
    return pixels;
}

// Colours are 0x00RRGGBB. `share` is the part of the second colour in 256ths.
std::uint32_t Mix(std::uint32_t first, std::uint32_t second, std::uint32_t share)
{
    const auto mix = [=](std::uint32_t mask) {
        // Red and blue share one calculation, since 8 free bits lie between them. 0x80 per
        // component rounds the result, and a share of 256 gives exactly the second colour.
        return ((first & mask) * (256 - share) + (second & mask) * share + (0x808080 & mask)) >> 8 & mask;
    };
    return mix(0xFF00FF) | mix(0x00FF00);
}

} // namespace

struct SmoothGraphics::Canvas
{
    std::uint32_t& Pixel(int x, int y)
    {
        return pixels[size_t(y - area.top * Zoom) * area.Width() * Zoom + x - area.left * Zoom];
    }

    // The order of these members matters: the bitmap draws into the memory of `pixels`, which
    // takes its size from `area`.
    CRect area;
    std::vector<std::uint32_t> pixels =
        std::vector<std::uint32_t>(size_t(area.Width()) * area.Height() * Zoom * Zoom);
    Gdiplus::Bitmap bitmap{area.Width() * Zoom, area.Height() * Zoom, area.Width() * Zoom * 4,
                           PixelFormat32bppRGB, reinterpret_cast<BYTE*>(pixels.data())};
    Gdiplus::Graphics graphics{&bitmap};
};

SmoothGraphics::SmoothGraphics(const CDC& target, const CRect& whole)
    : target(target), rect(VisiblePart(target, whole)), pixels(ReadPixels(target, rect))
{
}

SmoothGraphics::~SmoothGraphics()
{
    TakeCanvas();
    const BITMAPINFO info = TopDown(rect);
    SetDIBitsToDevice(target, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, 0, rect.Height(),
                      pixels.data(), &info, DIB_RGB_COLORS);
}

Gdiplus::Graphics* SmoothGraphics::Magnify(const CRect& area)
{
    if (canvas && canvas->area == area) return &canvas->graphics;
    TakeCanvas();
    canvas.reset(new Canvas{area});
    // Each pixel becomes a block of 4 x 4, so untouched blocks average back to the same colour.
    for (int y = 0; y < area.Height() * Zoom; ++y)
        for (int x = 0; x < area.Width() * Zoom; ++x)
            canvas->Pixel(area.left * Zoom + x, area.top * Zoom + y) =
                Pixel(area.left + x / Zoom, area.top + y / Zoom);
    Gdiplus::Graphics& graphics = canvas->graphics;
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    graphics.SetPixelOffsetMode(Gdiplus::PixelOffsetModeHalf);
    graphics.ScaleTransform(Zoom, Zoom);
    // The shift applies before the scaling, so shapes keep the target's coordinates: the point
    // (left + 1, top) lands on (4, 0).
    graphics.TranslateTransform(float(-area.left), float(-area.top));
    return &graphics;
}

void SmoothGraphics::TakeCanvas()
{
    if (!canvas) return;
    // GDI+ may still hold back drawing, but the loop below reads the memory directly.
    canvas->graphics.Flush(Gdiplus::FlushIntentionSync);
    constexpr int count = Zoom * Zoom;
    for (int y = canvas->area.top; y < canvas->area.bottom; ++y)
        for (int x = canvas->area.left; x < canvas->area.right; ++x) {
            // Starts each component at 8, half of the 16 samples, for rounding. The sums fit in 12
            // bits, so blue can't run into red.
            std::uint32_t redBlue = 0x010001 * count / 2, green = 0x000100 * count / 2;
            for (int i = 0; i < count; ++i) {
                const std::uint32_t pixel = canvas->Pixel(x * Zoom + i % Zoom, y * Zoom + i / Zoom);
                redBlue += pixel & 0xFF00FF;
                green += pixel & 0x00FF00;
            }
            Pixel(x, y) = (redBlue / count & 0xFF00FF) | (green / count & 0x00FF00);
        }
    canvas.reset();
}

// Calculates how much of each pixel is covered from the distance between its centre and the edge.
void SmoothGraphics::PaintRoundRect(const CRect& area, int wantedRadius, const Gradient& gradient,
                                    int lineWidth)
{
    TakeCanvas();
    const float halfWidth = area.Width() / 2.0f, halfHeight = area.Height() / 2.0f;
    const float radius = std::min({float(wantedRadius), halfWidth, halfHeight});
    const CRect seen = area.Common(rect);
    for (int y = seen.top; y < seen.bottom; ++y) {
        // Takes the colour at the middle of the row: a height of 4 gives shares of 32, 96, 160 and
        // 224.
        const std::uint32_t color = Mix(Opaque(gradient.top).GetValue(), Opaque(gradient.bottom).GetValue(),
                                        (2 * (y - area.top) + 1) * 128 / area.Height());
        // Positive once the row lies beyond the centres of the corner circles.
        const float dy = std::abs(y + 0.5f - area.top - halfHeight) - halfHeight + radius;
        for (int x = seen.left; x < seen.right; ++x) {
            const float dx = std::abs(x + 0.5f - area.left - halfWidth) - halfWidth + radius;
            // 1 or more is fully inside, 0 or less outside; a centre exactly on the edge gives
            // 0.5.
            const float depth =
                radius + 0.5f - (dx > 0 && dy > 0 ? std::sqrt(dx * dx + dy * dy) : std::max(dx, dy));
            // Subtracting the inner shape leaves the line: with a width of 1, a depth of 1 is
            // fully covered and a depth of 2 not at all.
            const float covered =
                std::clamp(depth, 0.0f, 1.0f) - std::clamp(depth - float(lineWidth), 0.0f, 1.0f);
            if (covered > 0) Pixel(x, y) = Mix(Pixel(x, y), color, std::uint32_t(covered * 256));
        }
    }
}

void SmoothGraphics::FillRoundRect(const CRect& area, int radius, const Gradient& gradient)
{
    // No pixel lies deeper than half the height plus 0.5, so a line this wide fills everything.
    PaintRoundRect(area, radius, gradient, area.Height());
}

void SmoothGraphics::DrawRoundRect(const CRect& area, int radius, COLORREF color, int width)
{
    PaintRoundRect(area, radius, {color, color}, width);
}

void SmoothGraphics::DrawLine(COLORREF color, float width, std::initializer_list<Gdiplus::PointF> points)
{
    DrawLine(Gdiplus::Pen(Opaque(color), width), points);
}

void SmoothGraphics::DrawLine(const Gdiplus::Pen& pen, std::initializer_list<Gdiplus::PointF> points)
{
    CRect bounds;
    // Thick lines and pointed joins reach beyond their points: a width of 2 gives a margin of 6.
    const int margin = 2 * int(pen.GetWidth() + 1);
    for (const Gdiplus::PointF& point : points) {
        const CRect around = CRect({int(point.X), int(point.Y)}, CSize(1, 1)).Shrunk(-margin);
        UnionRect(&bounds, &bounds, &around);
    }
    if (const CRect seen = bounds.Common(rect); !seen.IsEmpty())
        Magnify(seen)->DrawLines(&pen, std::data(points), int(points.size()));
}
