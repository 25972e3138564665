#include "skin/painting/smooth.h"

namespace {

constexpr int Zoom = 4;

BITMAPINFO TopDown(const CRect& rect)
{
    BITMAPINFO info{};
    info.bmiHeader = {sizeof info.bmiHeader, rect.Width(), -rect.Height(), 1, 32, BI_RGB};
    return info;
}

// What can be seen of the rectangle; one pixel when that is nothing.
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

std::vector<std::uint32_t> Enlarged(const std::vector<std::uint32_t>& pixels, int width)
{
    std::vector<std::uint32_t> large(pixels.size() * Zoom * Zoom);
    for (size_t i = 0; i < large.size(); ++i) {
        const size_t x = i % (width * Zoom), y = i / (width * Zoom);
        large[i] = pixels[y / Zoom * width + x / Zoom];
    }
    return large;
}

void AddRoundRect(Gdiplus::GraphicsPath& path, const Gdiplus::RectF& rect, float radius)
{
    const float size = std::max(0.1f, 2 * radius), right = rect.GetRight() - size,
                bottom = rect.GetBottom() - size;
    path.AddArc(rect.X, rect.Y, size, size, 180, 90);
    path.AddArc(right, rect.Y, size, size, 270, 90);
    path.AddArc(right, bottom, size, size, 0, 90);
    path.AddArc(rect.X, bottom, size, size, 90, 90);
    path.CloseFigure();
}

} // namespace

SmoothGraphics::SmoothGraphics(const CDC& target, const CRect& whole)
    : target(target), rect(VisiblePart(target, whole)), pixels(ReadPixels(target, rect)),
      canvas(Enlarged(pixels, rect.Width())),
      bitmap(rect.Width() * Zoom, rect.Height() * Zoom, rect.Width() * Zoom * 4, PixelFormat32bppRGB,
             reinterpret_cast<BYTE*>(canvas.data())),
      graphics(&bitmap)
{
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    graphics.SetPixelOffsetMode(Gdiplus::PixelOffsetModeHalf);
    graphics.ScaleTransform(Zoom, Zoom);
    graphics.TranslateTransform(float(-rect.left), float(-rect.top));
}

SmoothGraphics::~SmoothGraphics()
{
    graphics.Flush(Gdiplus::FlushIntentionSync);
    const size_t width = rect.Width();
    for (size_t i = 0; i < pixels.size(); ++i) {
        const std::uint32_t* const corner = &canvas[i / width * Zoom * width * Zoom + i % width * Zoom];
        std::uint32_t red = 0, green = 0, blue = 0;
        for (int y = 0; y < Zoom; ++y)
            for (int x = 0; x < Zoom; ++x) {
                const std::uint32_t pixel = corner[y * width * Zoom + x];
                red += pixel >> 16 & 0xFF;
                green += pixel >> 8 & 0xFF;
                blue += pixel & 0xFF;
            }
        constexpr int count = Zoom * Zoom, half = count / 2;
        pixels[i] = (red + half) / count << 16 | (green + half) / count << 8 | (blue + half) / count;
    }
    const BITMAPINFO info = TopDown(rect);
    SetDIBitsToDevice(target, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, 0, rect.Height(),
                      pixels.data(), &info, DIB_RGB_COLORS);
}

void SmoothGraphics::FillRoundRect(const CRect& area, int radius, const Gradient& gradient)
{
    const Gdiplus::RectF box(area.left, area.top, area.Width(), area.Height());
    Gdiplus::GraphicsPath path;
    AddRoundRect(path, box, radius);
    // The brush repeats itself: it begins and ends outside, so that no line of the other colour shows.
    const Gdiplus::LinearGradientBrush brush(Gdiplus::PointF(0, box.Y - 1),
                                             Gdiplus::PointF(0, box.GetBottom() + 1), Opaque(gradient.top),
                                             Opaque(gradient.bottom));
    graphics.FillPath(&brush, &path);
}

void SmoothGraphics::DrawRoundRect(const CRect& area, int radius, COLORREF color, int width)
{
    const float half = width / 2.0f;
    Gdiplus::GraphicsPath path;
    AddRoundRect(
        path, {area.left + half, area.top + half, float(area.Width() - width), float(area.Height() - width)},
        radius - half);
    const Gdiplus::Pen pen(Opaque(color), width);
    graphics.DrawPath(&pen, &path);
}

void SmoothGraphics::DrawLine(COLORREF color, float width, std::initializer_list<Gdiplus::PointF> points)
{
    const Gdiplus::Pen pen(Opaque(color), width);
    graphics.DrawLines(&pen, std::data(points), int(points.size()));
}
