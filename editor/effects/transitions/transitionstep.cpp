/*
 * Draws a single step of a transition over what the target already shows. Render picks the method
 * for the code; most of them work out which area the picture has reached and pass it to Copy as
 * rectangles or to Show as outlines. Their coordinates start at the corner of the place, which is
 * added only when drawing. Copy and Show take the picture pixel for pixel, so it must be as large
 * as the place. Nothing is remembered between steps.
 */
#include "editor/effects/transitions/transitionstep.h"

#include <numeric>

#include "editor/effects/pixels/randomnumbers.h"
#include "editor/effects/pixels/scaling.h"

TransitionStep::TransitionStep(PixelImage& target, const PixelRect& place, const PixelImage& picture,
                               int step, int total)
    : target(target), place(place), picture(picture), step(step), total(total), w(place.Width()),
      h(place.Height())
{
}

void TransitionStep::Render(int code)
{
    // The limits rise, so each test needs only its upper end. Codes below 1 or above 44 draw
    // nothing.
    if (code < 1) return;
    if (code <= 4) return RenderWipe(code);
    if (code <= 6) return RenderBlinds(code == 5);
    if (code == 7) return RenderDissolve();
    if (code <= 11) return RenderDiagonal(code);
    if (code <= 15) return RenderBars(code);
    if (code <= 21) return RenderSweep(code);
    if (code <= 26) return RenderBoxZoom(code);
    if (code <= 32) return RenderShapes(code);
    if (code <= 34) return RenderIris(code == 33);
    if (code <= 42) return RenderSlide(code);
    if (code <= 44) DrawScaled(target, place, picture, Part(255));
}

void TransitionStep::RenderWipe(int code)
{
    // Codes 1 and 2 grow over the height, 3 and 4 over the width. Codes 1 and 3 start at the far
    // edge, so their origin moves back as they grow.
    const int across = code <= 2 ? w : Part(w), down = code <= 2 ? Part(h) : h;
    Copy(code == 3 ? w - across : 0, code == 1 ? h - down : 0, across, down);
}

void TransitionStep::RenderBlinds(bool vertical)
{
    // Rounded up so that ten slats cover everything: 95 pixels give slats of 10. At step 3 of 10,
    // 7 pixels of each are still shut and the last 3 show the picture.
    const int slat = ((vertical ? w : h) - 1) / 10 + 1, shut = int(int64_t(slat) * (total - step) / total);
    for (int i = 0; i < 10; ++i) {
        if (vertical)
            Copy(i * slat + shut, 0, slat - shut, h);
        else
            Copy(0, i * slat + shut, w, slat - shut);
    }
}

// The cells always appear in the same order, so every step can be drawn independently.
void TransitionStep::RenderDissolve()
{
    const int columns = (w + 9) / 10, count = columns * ((h + 9) / 10);
    std::vector<int> cells(count);
    std::iota(cells.begin(), cells.end(), 0);
    RandomNumbers random(7);
    // Each pass draws one of the cells not yet used, so none comes twice. The fixed seed makes the
    // first cells the same in each step, so a later step only adds to them.
    for (int i = 0; i < Part(count); ++i) {
        std::swap(cells[i], cells[random.Between(i, count - 1)]);
        // With 10 columns, cell 23 lies in column 3 and row 2, so at (30, 20).
        Copy(cells[i] % columns * 10, cells[i] / columns * 10, 10, 10);
    }
}

// All four directions are mirrored versions of the wipe from the top left.
void TransitionStep::RenderDiagonal(int code)
{
    // The legs grow to twice the sides, because only then does the slanted edge reach the opposite
    // corner.
    const int x = Part(2 * w), y = Part(2 * h);
    Polygon polygon{{0, y}, {0, 0}, {x, 0}};
    for (auto& [across, down] : polygon) {
        if (code == 8 || code == 9) across = w - across;
        if (code == 9 || code == 11) down = h - down;
    }
    Show({polygon});
}

void TransitionStep::RenderBars(int code)
{
    const int a = Part(w) / 2, b = Part(h) / 2;
    if (code == 12) {
        Copy(0, 0, a, h);
        // The right strip starts at column `a` of the picture. With w = 100 and a = 20, it covers
        // columns 80 to 99 and shows 20 to 39.
        Copy(w - a, 0, a, h, a, 0);
    } else if (code == 13) {
        Copy(0, 0, w, b);
        Copy(0, h - b, w, b, 0, b);
    } else if (code == 14) {
        Copy(w - w / 2 - a, 0, 2 * a, h);
    } else {
        Copy(0, h - h / 2 - b, w, 2 * b);
    }
}

// One, two or four blades turn around the centre. Even codes turn clockwise.
void TransitionStep::RenderSweep(int code)
{
    // Codes 16 and 17 give one blade for all four sides, 18 and 19 two blades for two sides each,
    // 20 and 21 four for one side each.
    const int blades = 1 << (code - 16) / 2, sidesOfBlade = 4 / blades;
    const Polygon corners =
        code % 2 == 0 ? Polygon{{0, 0}, {w, 0}, {w, h}, {0, h}} : Polygon{{0, 0}, {0, h}, {w, h}, {w, 0}};
    const int64_t way = int64_t(step) * sidesOfBlade;
    std::vector<Polygon> polygons;
    for (int first = 0; first < 4; first += sidesOfBlade) {
        Polygon& blade = polygons.emplace_back(Polygon{{w - w / 2, h - h / 2}});
        // A blade runs from the centre over the corners it has passed to a point on the current
        // side. For one blade at step 3 of 8, `way` is 12: one whole side, and 4 / 8 of the
        // second. As `step` is below `total`, `last` never exceeds 3.
        const int last = first + int(way / total);
        blade.insert(blade.end(), corners.begin() + first, corners.begin() + last + 1);
        const auto &from = corners[last], &to = corners[(last + 1) % 4];
        const auto between = [&](int axis) {
            return from[axis] + int((to[axis] - from[axis]) * (way % total) / total);
        };
        blade.push_back({between(0), between(1)});
    }
    Show(polygons);
}

void TransitionStep::RenderBoxZoom(int code)
{
    const int width = Part(w), height = Part(h);
    // Codes 22 and 23 grow from the left, 24 and 25 from the right; the odd ones start at the
    // bottom, and 26 in the centre.
    const int x = code == 26 ? (w - width) / 2 : code >= 24 ? w - width : 0;
    const int y = code == 26 ? (h - height) / 2 : code % 2 == 1 ? h - height : 0;
    DrawScaled(target, PixelRect::At(place.left + x, place.top + y, width, height), picture);
}

void TransitionStep::RenderShapes(int code)
{
    const int a = Part(w) / 2, b = Part(h) / 2, x = w - w / 2, y = h - h / 2;
    const auto box = [](int left, int top, int right, int bottom) {
        return Polygon{{left, top}, {right, top}, {right, bottom}, {left, bottom}};
    };
    const int farX = Part(w), farY = Part(h);
    if (code == 27) Copy(x - a, y - b, farX, farY);
    if (code == 28) Show({box(0, 0, w, h), box(a, b, w - a, h - b)});
    // The cross is made of three boxes that touch but don't overlap.
    if (code == 29)
        Show({box(x - a, 0, w / 2 + a, h), box(0, y - b, x - a, h / 2 + b),
              box(w / 2 + a, y - b, w, h / 2 + b)});
    if (code == 30)
        Show({box(0, 0, a, b), box(w - a, 0, w, b), box(w - a, h - b, w, h), box(0, h - b, a, h)});
    // The diamond reaches out by the full width and height, as half of them would leave the
    // corners of the place uncovered.
    if (code == 31) Show({Polygon{{x, y - farY}, {x + farX, y}, {x, y + farY}, {x - farX, y}}});
    // The corners form a diamond that shrinks to nothing.
    if (code == 32)
        Show({box(0, 0, w, h), {{x, y - h + farY}, {x + w - farX, y}, {x, y + h - farY}, {x - w + farX, y}}});
}

void TransitionStep::RenderIris(bool opening)
{
    // The float comes first, so the division keeps its fraction. An ellipse with these proportions
    // needs about 0.71 of the height to reach the corners; 0.8 starts just beyond them.
    const float closing = 0.8f * std::max(w, h) * (total - step) / total;
    const float x = opening ? Part(w) : closing * w / h, y = opening ? Part(h) : closing;
    Figures figures{EllipseFigure({w / 2.f - x, h / 2.f - y, 2 * x, 2 * y})};
    if (!opening) figures.push_back(RectangleFigure(FloatRect::Of(picture.Bounds())));
    Show(figures);
}

void TransitionStep::RenderSlide(int code)
{
    // The side or corner from which the picture enters.
    constexpr int sides[][2]{{0, 1}, {0, -1}, {1, 0}, {-1, 0}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    const auto [sideX, sideY] = sides[code - 35];
    // The offset shrinks to 0 as the picture enters. With w = 100 and Part(w) = 30, code 37 puts
    // it at 70, where its first 30 columns show. The rest is cut off by the edge of the target.
    const int x = sideX * (w - Part(w)), y = sideY * (h - Part(h));
    if (code == 39)
        Copy(x, y, w - x, h - y); // this one is enlarged instead of moved
    else
        Copy(x, y, w, h, 0, 0);
}

void TransitionStep::Copy(int x, int y, int width, int height, int fromX, int fromY)
{
    const PixelImage piece = picture.Part(PixelRect::At(fromX, fromY, width, height));
    // The piece is drawn in its own size, so DrawScaled copies or blends it without the filter.
    DrawScaled(target, piece.Bounds().Moved(place.left + x, place.top + y), piece);
}

void TransitionStep::Show(const std::vector<Polygon>& polygons)
{
    Figures figures;
    for (const Polygon& polygon : polygons) {
        figures.emplace_back();
        for (const auto [x, y] : polygon) figures.back().push_back({float(x), float(y)});
    }
    Show(figures);
}

void TransitionStep::Show(const Figures& figures)
{
    const Transform toTarget = Transform::Move({float(place.left), float(place.top)});
    // Limiting the area to the place keeps the positions read from the picture inside it, even
    // where a figure extends further.
    Coverage::Filled(Transformed(figures, toTarget), target.Bounds().Common(place))
        .PaintWith(target, [&](int x, int y) { return picture.At(x - place.left, y - place.top); });
}
