// Frame effects that strew small things over the frame, anew each second.
#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"

namespace {

struct Spot
{
    int x, y;
};

// Both edges of the rectangle are included.
Spot Anywhere(RandomNumbers& random, const PixelRect& rect)
{
    return {random.Between(rect.left, rect.right), random.Between(rect.top, rect.bottom)};
}

void Sparkle(const EffectCall& call)
{
    const auto whiten = [&](int x, int y) {
        if (call.rect.Contains(x, y)) call.frame.Row(y)[x] = opaqueWhite;
    };
    RandomNumbers random(call.Second());
    for (int count = call[0]; count > 0; --count) {
        const Spot spot = Anywhere(random, call.rect), aside = Anywhere(random, {0, 0, 2, 2});
        whiten(spot.x, spot.y);
        if (random.Below(4) == 1) whiten(spot.x + aside.x, spot.y + aside.y);
    }
}

void PictureParticles(const EffectCall& call)
{
    const SharedImage picture = CachedPicture(call.params.picturePath);
    if (!picture || call.rect.IsEmpty()) return;
    const PixelImage particle = Scaled(*picture, call[8], call[12]);
    RandomNumbers random(call.Second());
    for (int count = call[16]; count > 0; --count) {
        const Spot spot = Anywhere(random, call.rect);
        DrawScaled(call.frame, particle.Bounds().Moved(spot.x, spot.y), particle);
    }
}

struct Stop
{
    float depth; // 0 at the edge, 1 at the centre
    Pixel color;
};

// Fills the ellipse with the colours that the bubble has there.
void Shade(PixelImage& frame, const FloatRect& ellipse, const FloatRect& bubble,
           std::initializer_list<Stop> stops)
{
    Coverage::Filled({EllipseFigure(ellipse)}, frame.Bounds()).PaintWith(frame, [&](int x, int y) {
        const float depth = 1 - Outwards(bubble, x, y);
        const Stop* next = stops.begin() + 1;
        while (next->depth < depth) ++next;
        return Mix(next[-1].color, next->color,
                   int((depth - next[-1].depth) / (next->depth - next[-1].depth) * 255));
    });
}

void DrawBubble(PixelImage& frame, const FloatRect& box, Pixel color)
{
    Shade(frame, box, box,
          {{0, clearWhite},
           {0.02f, color},
           {0.13f, clearWhite},
           {0.5f, WithAlpha(color, 20)},
           {1, WithAlpha(color, 127)}});
    const FloatRect upper = box.Part({25, 2, 50, 30}), lower = box.Part({15, 48, 70, 50});
    for (const FloatRect& shine : {upper, lower})
        Shade(frame, shine, box, {{0, opaqueWhite}, {0.2f, clearWhite}, {1, clearWhite}});
    const FloatRect glint{upper.x + upper.width / 4, upper.y + 2, upper.width / 2, upper.height * 0.3f};
    FillFigure(frame, Transformed({EllipseFigure(glint)}, Transform::Turn(-60, box.Center()))[0],
               opaqueWhite);
}

void Bubbles(const EffectCall& call)
{
    RandomNumbers random(call.Second());
    for (int count = random.Between(1, call[20]); count > 0; --count) {
        const Spot spot = Anywhere(random, call.frame.Bounds());
        const int size = random.Between(call[12], call[16]);
        const int cyan = random.Between(10, 250), red = random.Between(10, 250);
        DrawBubble(call.frame, FloatRect::Of(PixelRect::At(spot.x, spot.y, size, size)),
                   Argb(255, red, cyan, cyan));
    }
}

void Rings(const EffectCall& call)
{
    RandomNumbers random(call.Second());
    for (int count = random.Between(10, call[0]); count > 0; --count) {
        const Spot spot = Anywhere(random, call.frame.Bounds()),
                   size = Anywhere(random, {1, 1, call[8], call[8]});
        const int gray = random.Between(200, 255);
        const FloatRect box{spot.x - size.x + 0.5f, spot.y - size.y + 0.5f, float(size.x), float(size.y)};
        OutlineFigure(call.frame, EllipseFigure(box), 1, Argb(255, gray, gray, gray));
    }
}

} // namespace

EffectRoutines ParticleRoutines()
{
    return {{8, Sparkle},
            {particlesEffectId, PictureParticles},
            {70, Bubbles},
            {71, [](const EffectCall& call) { Sparkle(call.OnWholeFrame()); }},
            {73, Rings}};
}
