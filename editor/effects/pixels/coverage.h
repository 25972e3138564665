// Draws figures with smooth edges: calculates how much of each pixel a figure covers, and paints accordingly.
#pragma once

#include <cmath>
#include <vector>

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/pixelimage.h"

using Figure = std::vector<FloatPoint>; // corners that are connected by straight lines
using Figures = std::vector<Figure>;

// These figures are closed. Angles are in degrees, clockwise from the right.
Figure RectangleFigure(const FloatRect& rect);
Figure EllipseFigure(const FloatRect& box);
Figure PieFigure(const FloatRect& box, double start, double sweep);
// Continues at the last corner of the figure with this number of straight lines.
void AppendBezier(Figure& figure, FloatPoint first, FloatPoint second, FloatPoint to, int steps);
Figures Transformed(Figures figures, const Transform& transform);

class Coverage
{
public:
    enum FillRule
    {
        Alternate,
        Winding
    };
    // Only the part inside the clip is calculated. Filling closes the figures, but outlining doesn't.
    static Coverage Filled(const Figures& figures, const PixelRect& clip, FillRule rule = Alternate);
    static Coverage Outlined(const Figures& figures, float width, const PixelRect& clip);

    const PixelRect& Bounds() const { return bounds; }
    int At(int x, int y) const { return bounds.Contains(x, y) ? shares[Index(x, y)] : 0; } // 0 to 255
    void Intersect(const Coverage& other);
    void Subtract(const Coverage& other);

    // The brush returns the colour for the x and y of a pixel. The clip must have been inside the target.
    template<class Brush>
    void PaintWith(PixelImage& target, const Brush& brush) const
    {
        ForEachRow(bounds, [&](int y) {
            const Brush own = brush; // A local copy lets the compiler keep it in registers.
            Pixel* row = target.Row(y);
            const uint8_t* share = &shares[Index(bounds.left, y)];
            for (int x = bounds.left, right = bounds.right; x < right; ++x, ++share) {
                if (*share == 0) continue;
                const Pixel color = own(x, y);
                if (*share == 255 && Alpha(color) == 255)
                    row[x] = color;
                else
                    target.Cover(row[x], WithAlpha(color, Alpha(color) * *share / 255));
            }
        });
    }
    void Paint(PixelImage& target, Pixel color) const;

private:
    Coverage(const Figures& figures, float margin, const PixelRect& clip);
    size_t Index(int x, int y) const { return size_t(y - bounds.top) * bounds.Width() + x - bounds.left; }
    void AddLine(FloatPoint from, FloatPoint to, float width);

    PixelRect bounds;
    std::vector<uint8_t> shares;
};

void FillFigure(PixelImage& target, const Figure& figure, Pixel color);
void OutlineFigure(PixelImage& target, const Figure& figure, float width, Pixel color);

// A brush that changes from one colour to another between two points.
class LinearGradient
{
public:
    LinearGradient(FloatPoint from, Pixel first, FloatPoint to, Pixel second);
    Pixel operator()(int x, int y) const
    {
        return Mix(first, second, int(std::min(255.f, std::max(0.f, start + x * step.x + y * step.y))));
    }

private:
    Pixel first, second;
    float start;
    FloatPoint step;
};

// For radial brushes: returns 0 for the centre of the box's ellipse, and 1 at its edge and beyond.
inline float Outwards(const FloatRect& box, int x, int y)
{
    const float across = (x + 0.5f - box.x) / box.width * 2 - 1,
                down = (y + 0.5f - box.y) / box.height * 2 - 1;
    return std::min(1.f, std::sqrt(across * across + down * down));
}
