// Frame effects that draw many small objects at random places, which change every second.
#include <utility>

#include "editor/effects/frames/effecttype.h"
#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/picturefiles.h"
#include "editor/effects/pixels/scaling.h"

namespace {

struct Spot
{
    int x, y;
};

// Returns a random point, including the edges of the rectangle.
Spot Anywhere(RandomNumbers& random, const PixelRect& rect)
{
    return {random.Between(rect.left, rect.right), random.Between(rect.top, rect.bottom)};
}

// Returns whether the pixel isn't nearly white and has a similar colour to its neighbour.
bool BelongsTo(Pixel neighbor, Pixel pixel)
{
    const auto number = [](Pixel color) { return int(ToColorRef(color) & 0xFFFFFF); };
    return 0xFFFFFF - number(pixel) > 4999 && std::abs(number(neighbor) - number(pixel)) <= 600000;
}

// Draws sparkles only at edges in the picture.
void Sparkle(const EffectCall& call, const CountSettings& settings)
{
    RandomNumbers random(call.Second());
    for (int count = settings.count; count > 0; --count) {
        const Spot spot = Anywhere(random, call.rect), aside = Anywhere(random, {0, 0, 2, 2});
        const bool spreads = random.Below(4) == 1;
        if (!call.rect.Contains(spot.x, spot.y)) continue;
        Pixel& pixel = call.frame.Row(spot.y)[spot.x];
        const Pixel color = std::exchange(pixel, opaqueWhite);
        const int x = spot.x + aside.x, y = spot.y + aside.y;
        if (spreads && call.rect.Contains(x, y) && !BelongsTo(color, call.frame.Row(y)[x]))
            call.frame.Row(y)[x] = opaqueWhite;
    }
}

void Stardust(const EffectCall& call, const CountSettings& settings)
{
    Sparkle(call.OnWholeFrame(), settings);
}

void PictureParticles(const EffectCall& call, const ParticleSettings& settings)
{
    const SharedImage picture = CachedPictureForFrame(call.params.picturePath);
    if (!picture || call.rect.IsEmpty()) return;
    // Projects can contain sizes that the sliders don't offer. 0 means the size of the picture.
    const auto size = [](int stored, int own) { return stored < 1 ? own : std::min(stored, 4096); };
    const PixelImage particle =
        Scaled(*picture, size(settings.width, picture->Width()), size(settings.height, picture->Height()));
    RandomNumbers random(call.Second());
    for (int count = settings.count; count > 0; --count) {
        const Spot spot = Anywhere(random, call.rect);
        DrawScaled(call.frame, particle.Bounds().Moved(spot.x, spot.y), particle);
    }
}

struct Stop
{
    float depth; // 0 at the edge, 1 at the centre
    Pixel color;
};

// Fills the ellipse with the colours of the bubble at this place.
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

void Bubbles(const EffectCall& call, const BubbleSettings& settings)
{
    RandomNumbers random(call.Second());
    for (int count = random.Between(1, settings.count); count > 0; --count) {
        const Spot spot = Anywhere(random, call.frame.Bounds());
        const int size = random.Between(settings.smallest, settings.largest);
        const int cyan = random.Between(10, 250), red = random.Between(10, 250);
        DrawBubble(call.frame, FloatRect::Of(PixelRect::At(spot.x, spot.y, size, size)),
                   Argb(255, red, cyan, cyan));
    }
}

void Rings(const EffectCall& call, const RingSettings& settings)
{
    RandomNumbers random(call.Second());
    for (int count = random.Between(10, settings.count); count > 0; --count) {
        const Spot spot = Anywhere(random, call.frame.Bounds()),
                   size = Anywhere(random, {1, 1, settings.largest, settings.largest});
        const int gray = random.Between(200, 255);
        const FloatRect box{spot.x - size.x + 0.5f, spot.y - size.y + 0.5f, float(size.x), float(size.y)};
        OutlineFigure(call.frame, EllipseFigure(box), 1, Argb(255, gray, gray, gray));
    }
}

} // namespace

std::vector<EffectType> ParticleEffects()
{
    return {
        {EffectId::Sparkle,
         UsesRect,
         Sparkle,
         CountSettings{250},
         {{"Max Count", &CountSettings::count, 2, 2000}}},
        {EffectId::PictureParticles,
         UsesRect,
         PictureParticles,
         ParticleSettings{.width = 10, .height = 10, .count = 500},
         {{"Max Particles", &ParticleSettings::count, 100, 500},
          {"Particle Width", &ParticleSettings::width, 1, 20, false},
          {"Particle Height", &ParticleSettings::height, 1, 20, false},
          {"Particle Image", EffectRow::ImageFile}}},
        {EffectId::PictureSequence,
         0,
         nullptr,
         PictureSequenceSettings{.left = 40, .top = 40, .right = 60, .bottom = 60, .count = 3},
         {{"Max Number", &PictureSequenceSettings::count, 1, 10},
          {"Position X", &PictureSequenceSettings::left, 1, 100},
          {"Position Y", &PictureSequenceSettings::top, 1, 100}}},
        {EffectId::Bubbles,
         0,
         Bubbles,
         BubbleSettings{.opacity = 10, .speed = 5, .smallest = 2, .largest = 20, .count = 500},
         {{"Max Count", &BubbleSettings::count, 10, 500},
          EffectRow("Move Speed", &BubbleSettings::speed, 1, 20).Unread(),
          EffectRow("Percent", &BubbleSettings::opacity, 1, 100).Unread(),
          {"Max Radius", &BubbleSettings::largest, 1, 100},
          {"Min Radius", &BubbleSettings::smallest, 1, 20}}},
        {EffectId::Stardust,
         0,
         Stardust,
         CountSettings{250},
         {{"Max Count", &CountSettings::count, 10, 500}}},
        {EffectId::Rings,
         0,
         Rings,
         RingSettings{.count = 500, .x = 10, .largest = 5, .speed = 20, .shift = 10},
         {{"Max Count", &RingSettings::count, 2, 500},
          {"Max Radius", &RingSettings::largest, 1, 100},
          EffectRow("Speed", &RingSettings::speed, 1, 40).Unread(),
          EffectRow("X", &RingSettings::x, 1, 40).Unread(),
          EffectRow("Move X", &RingSettings::shift, 1, 40).Unread()}},
    };
}
