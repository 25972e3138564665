// Smooth-edged figures: how much of each pixel a filled or outlined figure covers, and painting through that.
#pragma once

#include <cmath>
#include <vector>

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/pixelimage.h"

using Figure = std::vector<FloatPoint>; // corners, with straight lines between them
using Figures = std::vector<Figure>;

// These end where they begin. Angles are degrees, clockwise from the right.
Figure RectangleFigure(const FloatRect& rect);
Figure EllipseFigure(const FloatRect& box);
Figure PieFigure(const FloatRect& box, double start, double sweep);
// Goes on from the figure's last corner, in so many straight steps.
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
    // Only what lies inside the clip is worked out. Filling closes the figures, outlining does not.
    static Coverage Filled(const Figures& figures, const PixelRect& clip, FillRule rule = Alternate);
    static Coverage Outlined(const Figures& figures, float width, const PixelRect& clip);

    const PixelRect& Bounds() const { return bounds; }
    int At(int x, int y) const { return bounds.Contains(x, y) ? shares[Index(x, y)] : 0; } // 0 to 255
    void Intersect(const Coverage& other);
    void Subtract(const Coverage& other);

    // The brush gives the colour for a pixel's x and y. The clip must have lain inside the target.
    template<class Brush>
    void PaintWith(PixelImage& target, const Brush& brush) const
    {
        ForEachRow(bounds, [&](int y) {
            const Brush own = brush; // which the compiler can keep in registers while pixels are written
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

// A brush that is the first colour at one point and the second at the other, and stays so beyond them.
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

// For round brushes: 0 for the pixel at the centre of the box's ellipse, 1 at its edge and beyond.
inline float Outwards(const FloatRect& box, int x, int y)
{
    const float across = (x + 0.5f - box.x) / box.width * 2 - 1,
                down = (y + 0.5f - box.y) / box.height * 2 - 1;
    return std::min(1.f, std::sqrt(across * across + down * down));
}
