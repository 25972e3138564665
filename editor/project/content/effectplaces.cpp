#include "editor/project/content/effectplaces.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "editor/effects/frames/effectlibrary.h"
#include "editor/project/content/projectcontent.h"

namespace {

// How a picture lies in the clip: cropped, then flipped, then turned. Points are parts of the width and the
// height.
class PictureLayout
{
public:
    PictureLayout(const PictureProperties& props, double shape)
        : crop(props.crop.IsEmpty() ? FloatRect{0, 0, 100, 100} : props.crop), flip(props.flip),
          angle(props.rotation * std::numbers::pi / 180), shape(shape)
    {
    }

    struct Point
    {
        double x, y;
    };
    Point ToClip(Point point) const
    {
        return Turned(
            Flipped({(point.x * 100 - crop.x) / crop.width, (point.y * 100 - crop.y) / crop.height}), angle);
    }
    Point ToPicture(Point point) const
    {
        const Point cropped = Flipped(Turned(point, -angle));
        return {(crop.x + cropped.x * crop.width) / 100, (crop.y + cropped.y * crop.height) / 100};
    }
    bool operator==(const PictureLayout&) const = default;

private:
    Point Flipped(Point point) const
    {
        return {flip == 1 ? 1 - point.x : point.x, flip == 2 ? 1 - point.y : point.y};
    }
    Point Turned(Point point, double radians) const
    {
        const double x = (point.x - 0.5) * shape, y = point.y - 0.5;
        const double c = std::cos(radians), s = std::sin(radians);
        return {0.5 + (x * c - y * s) / shape, 0.5 + x * s + y * c};
    }

    FloatRect crop;
    int flip;
    double angle, shape;
};

constexpr double farthest = 10000, rounding = 1e-6; // percent

// The smallest rectangle of whole percents that holds what the old one held.
PixelRect Moved(const PixelRect& rect, const PictureLayout& from, const PictureLayout& to)
{
    double left = farthest, top = farthest, right = -farthest, bottom = -farthest;
    for (const int x : {rect.left, rect.right})
        for (const int y : {rect.top, rect.bottom}) {
            const PictureLayout::Point point = to.ToClip(from.ToPicture({x / 100.0, y / 100.0}));
            left = std::min(left, point.x * 100);
            right = std::max(right, point.x * 100);
            top = std::min(top, point.y * 100);
            bottom = std::max(bottom, point.y * 100);
        }
    const auto whole = [](double percent) { return int(std::clamp(percent, -farthest, farthest)); };
    return {whole(std::floor(left + rounding)), whole(std::floor(top + rounding)),
            whole(std::ceil(right - rounding)), whole(std::ceil(bottom - rounding))};
}

// Its lead and tail become a part of it.
EffectEntry Part(EffectEntry effect, TimeSpan span)
{
    effect.startMs = span.startMs;
    effect.durationMs = span.endMs - span.startMs;
    effect.leadMs = effect.tailMs = 0;
    return effect;
}

} // namespace

void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape)
{
    track.effectSet = before.effectSet;
    const TimelineItem& item = track.items[clip];
    const PictureLayout from(before.items[clip].pictureProps, shape), to(item.pictureProps, shape);
    if (from == to) return;
    std::vector<EffectEntry>& effects = track.effectSet.entries;
    for (EffectEntry& effect : std::exchange(effects, {})) {
        const TimeSpan all{std::max<int64_t>(effect.startMs - effect.leadMs, 0),
                           effect.startMs + effect.durationMs + effect.tailMs};
        const TimeSpan over{std::max(all.startMs, item.startMs), std::min(all.endMs, item.EndMs())};
        if (effect.rect.IsEmpty() || EffectLibrary::MovesPixels(effect.effectId) ||
            over.startMs >= over.endMs) {
            effects.push_back(std::move(effect));
            continue;
        }
        EffectEntry moved = effect;
        moved.rect = Moved(effect.rect, from, to);
        const bool coversOthers = std::ranges::any_of(track.items, [&](const TimelineItem& other) {
            return &other != &item && other.startMs < all.endMs && other.EndMs() > all.startMs;
        });
        if (!coversOthers) {
            effects.push_back(std::move(moved));
            continue;
        }
        // The other clips' pictures are where they were.
        if (all.startMs < over.startMs) effects.push_back(Part(effect, {all.startMs, over.startMs}));
        effects.push_back(Part(std::move(moved), over));
        if (over.endMs < all.endMs) effects.push_back(Part(effect, {over.endMs, all.endMs}));
    }
    std::ranges::stable_sort(effects, {}, &EffectEntry::startMs);
}
