#include "editor/project/content/effectplaces.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/filmtracks.h"
#include "editor/project/content/shownpictures.h"

namespace {

// Describes how a picture is cropped, flipped and rotated in this order. Coordinates are fractions of the
// width and height.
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

// Returns the smallest rectangle, in percent, that contains the same part of the picture.
FloatRect Moved(const FloatRect& rect, const PictureLayout& from, const PictureLayout& to)
{
    constexpr double farthest = 10000;
    double left = farthest, top = farthest, right = -farthest, bottom = -farthest;
    for (const double x : {rect.x, rect.x + rect.width})
        for (const double y : {rect.y, rect.y + rect.height}) {
            const PictureLayout::Point point = to.ToClip(from.ToPicture({x / 100, y / 100}));
            left = std::min(left, point.x * 100);
            right = std::max(right, point.x * 100);
            top = std::min(top, point.y * 100);
            bottom = std::max(bottom, point.y * 100);
        }
    return {float(left), float(top), float(right - left), float(bottom - top)};
}

PixelRect Moved(const PixelRect& rect, const PictureLayout& from, const PictureLayout& to)
{
    constexpr float rounding = 0.001f;
    const FloatRect moved = Moved(FloatRect::Of(rect), from, to);
    return {Truncated(std::floor(moved.x + rounding)), Truncated(std::floor(moved.y + rounding)),
            Truncated(std::ceil(moved.x + moved.width - rounding)),
            Truncated(std::ceil(moved.y + moved.height - rounding))};
}

// These effects have their own position in the settings and only use the size of the rectangle.
bool IsShape(int effectId)
{
    constexpr EffectId::Value shapes[]{EffectId::Rectangle, EffectId::Ellipse, EffectId::Pie,
                                       EffectId::PieSlice,  EffectId::Ring,    EffectId::OpenRing};
    return std::ranges::count(shapes, effectId) > 0;
}

void Move(EffectEntry& effect, const PictureLayout& from, const PictureLayout& to)
{
    if (EffectLibrary::MovesPixels(effect.effectId)) return;
    if (effect.effectId == EffectId::Badge) {
        BadgeSettings badge = effect.params.As<BadgeSettings>();
        const PixelRect place = Moved(PixelRect{badge.left, badge.top, badge.right, badge.bottom}, from, to);
        badge.left = place.left;
        badge.top = place.top;
        badge.right = place.right;
        badge.bottom = place.bottom;
        effect.params.Store(badge);
    } else if (IsShape(effect.effectId)) {
        ShapeSettings shape = effect.params.As<ShapeSettings>();
        const PixelRect scale = effect.rect.IsEmpty() ? PixelRect{0, 0, 100, 100} : effect.rect;
        const float across = scale.Width() / 100.f, down = scale.Height() / 100.f;
        const FloatRect place = Moved(
            FloatRect{shape.startX * across, shape.startY * down, shape.endX * across, shape.endY * down},
            from, to);
        shape.startX = place.x / across;
        shape.startY = place.y / down;
        shape.endX = place.width / across;
        shape.endY = place.height / down;
        effect.params.Store(shape);
    } else if (!effect.rect.IsEmpty()) {
        effect.rect = Moved(effect.rect, from, to);
    }
}

// The lead-in and lead-out become part of the effect.
EffectEntry Part(EffectEntry effect, TimeSpan span)
{
    effect.startMs = span.startMs;
    effect.durationMs = span.endMs - span.startMs;
    effect.leadMs = effect.tailMs = 0;
    return effect;
}

int64_t FirstFrameOf(const Sequence& sequence, const CalloutItem& callout)
{
    return sequence.FirstFrameFrom(callout.startMs - 1); // edits may have rounded the time up
}

// A picture over the whole frame is often a border with a transparent centre.
bool MayShowWhatIsBelow(const TimelineItem& clip)
{
    const FloatRect& place = clip.pictureProps.placement;
    const bool coversAll = place.width * place.height >= 99 * 99;
    return (clip.itemKind == ItemKind::Picture && coversAll) || clip.pictureProps.transparency > 0 ||
           clip.pictureSettings.keyLevel > 0;
}

bool Contains(const FloatRect& place, FloatPoint point)
{
    return point.x >= place.x && point.x <= place.x + place.width && point.y >= place.y &&
           point.y <= place.y + place.height;
}

// A part of a record's time, and the place of the record then.
struct Placed
{
    TimeSpan span;
    FloatRect rect;
};

class RecordMover
{
public:
    RecordMover(const Sequence& before, const Sequence& now, double shape)
        : before(before), now(now), shape(shape)
    {
    }

    std::vector<Placed> Follow(int track, TimeSpan span, const FloatRect& rect) const
    {
        const FrameClock film = FrameClock::OfRate(before.FrameRate());
        std::vector<Placed> parts{{span, rect}};
        const Track* row = before.GetTrack(track);
        for (int i = 0; row && i < row->ItemCount(); ++i) {
            const TimelineItem& clip = row->items[i];
            if (!ShownPictures(film, clip).IsTouchedBy(span)) continue;
            const FloatRect moved =
                Contains(PlacementOf(before, track, clip), rect.Center()) ? MovedOn(track, i, rect) : rect;
            const int64_t first = film.FirstFrom(clip.startMs), fromMs = film.MsOf(first);
            if (first > film.FirstFrom(parts.back().span.startMs - 1) && moved != parts.back().rect) {
                parts.back().span.endMs = fromMs;
                parts.push_back({{fromMs, span.endMs}, moved});
            }
            parts.back().rect = moved;
        }
        return parts;
    }

private:
    // Returns where the part of the clip that was at `rect` is now.
    FloatRect MovedOn(int track, int index, const FloatRect& rect) const
    {
        const TimelineItem &clip = before.tracks[track].items[index],
                           &changed = now.tracks[track].items[index];
        const PictureLayout from(clip.pictureProps, shape), to(changed.pictureProps, shape);
        const FloatRect place = PlacementOf(now, track, changed);
        const FloatRect old = PlacementOf(before, track, clip);
        if (from == to) return MovedWithPlace(rect, old, place);
        return place.Part(Moved(MovedWithPlace(rect, old, {0, 0, 100, 100}), from, to));
    }

    const Sequence &before, &now;
    const double shape;
};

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
        EffectEntry moved = effect;
        if (over.startMs < over.endMs) Move(moved, from, to);
        if (moved == effect) {
            effects.push_back(std::move(effect));
            continue;
        }
        const bool coversOthers = std::ranges::any_of(track.items, [&](const TimelineItem& other) {
            return &other != &item && other.startMs < all.endMs && other.EndMs() > all.startMs;
        });
        if (!coversOthers) {
            effects.push_back(std::move(moved));
            continue;
        }
        // The effect stays unchanged over the other clips.
        if (all.startMs < over.startMs) effects.push_back(Part(effect, {all.startMs, over.startMs}));
        effects.push_back(Part(std::move(moved), over));
        if (over.endMs < all.endMs) effects.push_back(Part(effect, {over.endMs, all.endMs}));
    }
    std::ranges::stable_sort(effects, {}, &EffectEntry::startMs);
}

void PutOnPicture(const Sequence& sequence, CalloutItem& callout)
{
    const int64_t firstMs = FirstFrameOf(sequence, callout);
    const int film = FilmTracks(sequence).TrackAt(firstMs);
    callout.pictureTrackId.clear();
    for (int track = MainFilmTrack(sequence) + 1; track < sequence.TrackCount(); ++track) {
        const Track& row = sequence.tracks[track];
        const TimelineItem* clip = row.trackType == TrackType::Video ? row.FindItemAt(firstMs) : nullptr;
        if (clip && !callout.rect.IsEmpty() && (track == film || !MayShowWhatIsBelow(*clip)) &&
            Contains(PlacementOf(sequence, track, *clip), callout.rect.Center()))
            callout.pictureTrackId = row.trackId;
    }
}

int PictureTrackOf(const Sequence& sequence, const CalloutItem& callout)
{
    // A clip between two frames is only visible in exports with more frames.
    const auto isOn = [&](const Track& track) {
        return track.trackId == callout.pictureTrackId &&
               (track.FindItemAt(FirstFrameOf(sequence, callout)) || track.FindItemAt(callout.startMs));
    };
    if (!callout.pictureTrackId.empty())
        for (int track = 0; track < sequence.TrackCount(); ++track)
            if (isOn(sequence.tracks[track])) return track;
    return MainFilmTrack(sequence);
}

CString PictureTrackIdOf(const Sequence& sequence, int track)
{
    return track == MainFilmTrack(sequence) ? CString() : sequence.tracks[track].trackId;
}

void SwapTracksWithCallouts(ProjectContent& content, int track, int other)
{
    const Sequence before = content.sequence;
    SwapTracks(content.sequence, track, other);
    for (CalloutItem& callout : content.callouts) {
        const int old = PictureTrackOf(before, callout);
        if (old < 0) continue;
        const int now = old == track ? other : old == other ? track : old;
        callout.pictureTrackId = PictureTrackIdOf(content.sequence, now);
    }
}

FloatRect MovedWithPlace(const FloatRect& rect, const FloatRect& before, const FloatRect& now)
{
    if (before == now) return rect;
    const double across = double(now.width) / before.width, down = double(now.height) / before.height;
    return {float(now.x + (rect.x - before.x) * across), float(now.y + (rect.y - before.y) * down),
            float(rect.width * across), float(rect.height * down)};
}

void KeepRecordsOnClips(ProjectContent& content, const Sequence& before, double shape)
{
    const RecordMover mover(before, content.sequence, shape);
    const int main = MainFilmTrack(before);
    for (CaptionItem& caption : content.captions) {
        if (caption.startMs < 0 || caption.style.displayRect.IsEmpty()) continue;
        // A text isn't divided. If its clips have moved differently, it stays where it is.
        const std::vector<Placed> parts = mover.Follow(main, SpanOf(caption), caption.style.displayRect);
        if (parts.size() == 1) caption.style.displayRect = parts.front().rect;
    }
    for (CalloutItem& callout : std::exchange(content.callouts, {})) {
        if (callout.rect.IsEmpty()) {
            content.callouts.push_back(std::move(callout));
            continue;
        }
        for (const auto& [span, rect] :
             mover.Follow(PictureTrackOf(before, callout), SpanOf(callout), callout.rect)) {
            CalloutItem& part = content.callouts.emplace_back(callout);
            part.startMs = span.startMs;
            part.durationMs = span.endMs - span.startMs;
            part.rect = rect;
        }
    }
}
