#include "editor/project/content/effectplaces.h"

#include <cmath>
#include <numbers>
#include <set>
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
    // The shape is the width of the original picture divided by its height.
    PictureLayout(const PictureProperties& props, double shapeOfPicture)
    {
        // Names every member, because a blur must follow each change that moves the picture.
        const auto& [transparency, rotation, itsFlip, contrast, saturation, brightness, hue, itsCrop,
                     placement] = props;
        crop = itsCrop.IsEmpty() ? FloatRect{0, 0, 100, 100} : itsCrop;
        flip = itsFlip;
        angle = rotation * std::numbers::pi / 180;
        shape = shapeOfPicture * crop.width / crop.height;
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
    bool ShowsMoreThan(const PictureLayout& other) const
    {
        return crop.x < other.crop.x || crop.y < other.crop.y ||
               crop.x + crop.width > other.crop.x + other.crop.width ||
               crop.y + crop.height > other.crop.y + other.crop.height;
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
    double angle, shape; // the shape is that of the visible part
};

FloatPoint AsPoint(PictureLayout::Point point)
{
    return {float(point.x * 100), float(point.y * 100)};
}

// Returns the part of the original picture that is at a rectangle of the clip, which is in percent.
PictureArea AreaAt(const FloatRect& rect, const PictureLayout& layout)
{
    const auto at = [&](float x, float y) { return AsPoint(layout.ToPicture({x / 100, y / 100})); };
    const FloatPoint corner = at(rect.x, rect.y);
    return {corner, at(rect.x + rect.width, rect.y) - corner, at(rect.x, rect.y + rect.height) - corner};
}

// Returns the smallest rectangle, in percent of the clip, that contains this part of the picture.
FloatRect RectAround(const PictureArea& area, const PictureLayout& layout)
{
    constexpr float farthest = 10000;
    float left = farthest, top = farthest, right = -farthest, bottom = -farthest;
    for (const float x : {0.f, 1.f})
        for (const float y : {0.f, 1.f}) {
            const FloatPoint corner = area.corner + area.alongX * x + area.alongY * y;
            const FloatPoint point = AsPoint(layout.ToClip({corner.x / 100, corner.y / 100}));
            left = std::min(left, point.x);
            right = std::max(right, point.x);
            top = std::min(top, point.y);
            bottom = std::max(bottom, point.y);
        }
    return {left, top, right - left, bottom - top};
}

bool IsNearly(const FloatRect& rect, const FloatRect& other)
{
    constexpr float rounding = 0.01f;
    return std::abs(rect.x - other.x) < rounding && std::abs(rect.y - other.y) < rounding &&
           std::abs(rect.width - other.width) < rounding && std::abs(rect.height - other.height) < rounding;
}

FloatRect AsStored(const FloatRect& rect, const FloatRect&)
{
    return rect;
}

// The rectangles of effects have whole percentages.
PixelRect AsStored(const FloatRect& rect, const PixelRect&)
{
    constexpr float rounding = 0.001f;
    return {Truncated(std::floor(rect.x + rounding)), Truncated(std::floor(rect.y + rounding)),
            Truncated(std::ceil(rect.x + rect.width - rounding)),
            Truncated(std::ceil(rect.y + rect.height - rounding))};
}

FloatRect AsFloat(const FloatRect& rect)
{
    return rect;
}
FloatRect AsFloat(const PixelRect& rect)
{
    return FloatRect::Of(rect);
}

// Returns the rectangle that contains the same part of the picture. It may be larger than necessary, so
// `chosen` keeps that part, and the rectangle doesn't grow with every change.
template<class Rect>
Rect Moved(const Rect& rect, PictureArea& chosen, const PictureLayout& from, const PictureLayout& to)
{
    const auto isAt = [&](const PictureArea& area, const PictureLayout& layout, const Rect& place) {
        return IsNearly(AsFloat(AsStored(RectAround(area, layout), rect)), AsFloat(place));
    };
    const PictureArea area = isAt(chosen, from, rect) ? chosen : AreaAt(AsFloat(rect), from);
    const Rect moved = AsStored(RectAround(area, to), rect);
    const bool hasGrown = !isAt(AreaAt(AsFloat(moved), to), from, AsStored(RectAround(area, from), rect));
    chosen = hasGrown ? area : PictureArea{};
    return moved;
}

// Returns the place of a shape in percent of the picture. `scale` is the rectangle of its effect.
FloatRect PlaceOf(const ShapeSettings& shape, const PixelRect& scale)
{
    const float across = scale.Width() / 100.f, down = scale.Height() / 100.f;
    return {shape.startX * across, shape.startY * down, shape.endX * across, shape.endY * down};
}

void Move(EffectEntry& effect, const PictureLayout& from, const PictureLayout& to)
{
    if (EffectLibrary::MovesPixels(effect.effectId)) return;
    if (effect.effectId == EffectId::Badge) {
        BadgeSettings badge = effect.params.As<BadgeSettings>();
        const PixelRect place =
            Moved(PixelRect{badge.left, badge.top, badge.right, badge.bottom}, effect.chosenArea, from, to);
        badge.left = place.left;
        badge.top = place.top;
        badge.right = place.right;
        badge.bottom = place.bottom;
        effect.params.Store(badge);
    } else if (EffectLibrary::IsPlacedBySettings(effect.effectId)) {
        ShapeSettings shape = effect.params.As<ShapeSettings>();
        const PixelRect scale = effect.rect.IsEmpty() ? PixelRect{0, 0, 100, 100} : effect.rect;
        const float across = scale.Width() / 100.f, down = scale.Height() / 100.f;
        const FloatRect place = Moved(PlaceOf(shape, scale), effect.chosenArea, from, to);
        shape.startX = place.x / across;
        shape.startY = place.y / down;
        shape.endX = place.width / across;
        shape.endY = place.height / down;
        effect.params.Store(shape);
    } else if (!effect.rect.IsEmpty()) {
        effect.rect = Moved(effect.rect, effect.chosenArea, from, to);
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
    return (clip.itemKind == ItemKind::Picture && IsWholeFrame(clip.pictureProps.placement)) ||
           clip.pictureProps.transparency > 0 || clip.pictureSettings.keyLevel > 0;
}

bool Contains(const FloatRect& place, FloatPoint point)
{
    return point.x >= place.x && point.x <= place.x + place.width && point.y >= place.y &&
           point.y <= place.y + place.height;
}

// Returns the track of the uppermost picture that covers this place of the frame, or that of the main film.
// The tracks from `end` on don't count.
int UppermostTrack(const Sequence& sequence, const FilmTracks& films, int64_t ms, FloatPoint place, int end)
{
    const int main = MainFilmTrack(sequence), film = films.TrackAt(ms);
    int uppermost = main;
    for (int track = main + 1; track < end; ++track) {
        const Track& row = sequence.tracks[track];
        const TimelineItem* clip = row.trackType == TrackType::Video ? row.FindItemAt(ms) : nullptr;
        if (clip && (track == film || !MayShowWhatIsBelow(*clip)) &&
            Contains(ShownPlace(sequence, track, *clip).Whole(), place))
            uppermost = track;
    }
    return uppermost;
}

bool Contains(const FloatRect& place, const FloatRect& part)
{
    constexpr float rounding = 0.01f;
    return part.x >= place.x - rounding && part.x + part.width <= place.x + place.width + rounding &&
           part.y >= place.y - rounding && part.y + part.height <= place.y + place.height + rounding;
}

FloatRect CommonPart(const FloatRect& place, const FloatRect& other)
{
    const float x = std::max(place.x, other.x), y = std::max(place.y, other.y);
    return {x, y, std::min(place.x + place.width, other.x + other.width) - x,
            std::min(place.y + place.height, other.y + other.height) - y};
}

// Returns whether a picture hides a part of this clip and isn't shown for itself. New pictures are large and
// in the centre, but a user may also put one over a face and keep its size.
bool BelongsTo(const FloatRect& clip, const FloatRect& picture)
{
    if (!IsShownForItself(picture)) return true;
    const auto sizeOf = [](const FloatRect& rect) { return rect.width * rect.height; };
    const FloatRect common = CommonPart(picture, clip);
    return !common.IsEmpty() && sizeOf(common) > 0.8f * sizeOf(picture) &&
           sizeOf(common) < 0.7f * sizeOf(clip);
}

// A film that was replaced may have another shape. Enlarges one side, so that a logo above isn't distorted.
FloatRect WithShapeOf(const FloatRect& picture, const FloatRect& moved)
{
    const float across = moved.width / picture.width, down = moved.height / picture.height;
    constexpr float rounding = 0.001f;
    if (std::abs(across - down) < rounding) return moved;
    const float scale = std::max(across, down), width = picture.width * scale,
                height = picture.height * scale;
    const FloatPoint center = moved.Center();
    return {center.x - width / 2, center.y - height / 2, width, height};
}

// A clip before and after a change of its place or its picture.
class ChangedClip
{
public:
    ChangedClip(const Sequence& before, const Sequence& after, int track, int index, double shape)
        : clip(before.tracks[track].items[index]), changed(after.tracks[track].items[index]),
          old(before, track, clip), now(after, track, changed), from(clip.pictureProps, shape),
          to(changed.pictureProps, shape)
    {
    }

    // Returns the new place of what lies on the clip. `chosen` is explained at Moved.
    FloatRect Follow(const FloatRect& rect, PictureArea& chosen) const
    {
        return from == to ? old.MovedTo(now, rect)
                          : now.ToFrame(Moved(old.ToPicture(rect), chosen, from, to));
    }

    bool IsBelow(const FloatRect& picture) const { return Contains(old.Whole(), picture.Center()); }
    bool MayShowWhatIsBelow() const { return ::MayShowWhatIsBelow(clip); }
    int64_t SharedMs(const TimelineItem& picture) const
    {
        return std::min(clip.EndMs(), picture.EndMs()) - std::max(clip.startMs, picture.startMs);
    }

    // Returns whether the clip still shows the same, maybe at another place.
    bool IsOnlyPlaced() const
    {
        return clip.videoInfo == changed.videoInfo && from == to &&
               clip.pictureSettings == changed.pictureSettings;
    }

    struct NewPlace
    {
        FloatRect place;
        bool isCertain = true; // Otherwise, the picture may no longer hide the same.
        bool operator==(const NewPlace&) const = default;
    };
    NewPlace PlaceOfPicture(const FloatRect& picture) const
    {
        if (!IsBelow(picture) || (old == now && from == to)) return {picture};
        PictureArea none;
        FloatRect moved = Follow(picture, none);
        const bool isReplaced = clip.videoInfo != changed.videoInfo;
        if (isReplaced) moved = WithShapeOf(picture, moved);
        // The user may drag the clip out of the frame, or resize it in several steps. So the picture changes
        // exactly like the clip.
        if (IsOnlyPlaced() && BelongsTo(old.Whole(), picture)) return {moved, !IsShownForItself(picture)};
        const FloatRect visible = CommonPart(moved, now.Whole());
        if (visible.IsEmpty()) return {picture}; // This part of the clip was cropped off.
        // A slide must not hide more of the film, only because that was enlarged.
        if (IsShownForItself(picture) || Contains(picture, old.Whole()) || Contains(moved, now.Whole()))
            return {picture, Contains(picture, visible)};
        // Unlike a callout, a picture would be distorted by the rectangle around its turned place.
        constexpr float rounding = 0.01f;
        const float stretch = moved.width * picture.height / (moved.height * picture.width);
        if (std::abs(stretch - 1) > rounding) {
            const FloatPoint center = moved.Center();
            const FloatRect sameSize{center.x - picture.width / 2, center.y - picture.height / 2,
                                     picture.width, picture.height};
            return {KeepInFrame(sameSize, picture), false};
        }
        return {KeepInFrame(moved, picture), !to.ShowsMoreThan(from)};
    }

private:
    const TimelineItem &clip, &changed;
    const ShownPlace old, now;
    const PictureLayout from, to;
};

// Returns how long the picture is shown while none of these clips of a track is below it.
int64_t TimeBeside(const std::vector<ChangedClip>& clips, const TimelineItem& picture)
{
    int64_t restMs = picture.lengthMs;
    for (const ChangedClip& clip : clips) restMs -= clip.SharedMs(picture);
    return restMs;
}

// Records after a change of a clip. If an earlier change has divided one of them, and its parts look alike
// again, they are joined.
template<class Record>
class JoinedRecords
{
public:
    // Takes the record before and after the change.
    void Add(const Record& before, Record now)
    {
        const auto [startMs, endMs] = SpanOf(now);
        auto end = ends.lower_bound({startMs, 0});
        const auto isPrevious = [&](const Moved& other) {
            return !LookAlike(other.lastBefore, before) && LookAlike(other.now, now);
        };
        while (end != ends.end() && end->first == startMs && !isPrevious(moved[end->second])) ++end;
        if (end == ends.end() || end->first != startMs) {
            ends.insert({endMs, moved.size()});
            return moved.push_back({std::move(now), before});
        }
        const size_t index = end->second;
        Moved& previous = moved[index];
        previous.now.durationMs += endMs - startMs;
        previous.now.exactEdges.endMs = now.exactEdges.endMs;
        previous.lastBefore = before;
        ends.erase(end);
        ends.insert({endMs, index});
    }

    std::vector<Record> Take()
    {
        std::vector<Record> records;
        for (Moved& each : moved) records.push_back(std::move(each.now));
        return records;
    }

private:
    struct Moved
    {
        Record now, lastBefore; // before the change, at the end of its time
    };

    static bool LookAlike(const Record& record, Record other)
    {
        if (!IsNearly(AsFloat(record.rect), AsFloat(other.rect))) return false;
        other.rect = record.rect;
        other.startMs = record.startMs;
        other.durationMs = record.durationMs;
        other.exactEdges = record.exactEdges;
        return other == record;
    }

    std::vector<Moved> moved;
    std::set<std::pair<int64_t, size_t>> ends; // their end times and indexes, to find the previous part fast
};

// Moves callouts with the clips whose place or picture has changed.
class CalloutMover
{
public:
    CalloutMover(const Sequence& before, const Sequence& now, double shape)
        : before(before), now(now), film(FrameClock::OfRate(before.FrameRate())), shape(shape)
    {
        for (int track = 0; track < before.TrackCount(); ++track) {
            const std::vector<TimelineItem>& items = before.tracks[track].items;
            const auto hasMoved = [&](const TimelineItem& clip) {
                const TimelineItem& changed = now.tracks[track].items[&clip - items.data()];
                return LayoutOf(clip) != LayoutOf(changed) ||
                       ShownPlace(before, track, clip) != ShownPlace(now, track, changed);
            };
            isAffected.push_back(before.tracks[track].trackType == TrackType::Video &&
                                 std::ranges::any_of(items, hasMoved));
        }
    }

    bool IsAffected(const CalloutItem& callout) const
    {
        const int track = PictureTrackOf(before, callout);
        return !callout.rect.IsEmpty() && track >= 0 && isAffected[track];
    }

    std::vector<CalloutItem> Move(const std::vector<CalloutItem>& callouts) const
    {
        JoinedRecords<CalloutItem> moved;
        for (const CalloutItem& callout : callouts)
            for (CalloutItem& part : Follow(callout)) moved.Add(callout, std::move(part));
        return moved.Take();
    }

private:
    // Returns several parts if the callout is now at different places on different clips.
    std::vector<CalloutItem> Follow(const CalloutItem& callout) const
    {
        std::vector<CalloutItem> parts{callout};
        if (!IsAffected(callout)) return parts;
        const int track = PictureTrackOf(before, callout);
        const TimeSpan span = SpanOf(callout);
        const std::vector<TimelineItem>& items = before.tracks[track].items;
        int i = int(std::ranges::upper_bound(items, span.startMs, {}, &TimelineItem::EndMs) - items.begin());
        for (; i < int(items.size()) && items[i].startMs < span.endMs; ++i) {
            if (!ShownPictures(film, items[i]).IsTouchedBy(span)) continue;
            CalloutItem moved = callout;
            if (IsOnClip(before, track, items[i], callout)) MoveOn(track, i, moved);
            const int64_t startMs = items[i].startMs;
            const bool isVisibleBefore = film.FirstFrom(startMs) > film.FirstFrom(parts.back().startMs - 1);
            if (isVisibleBefore && moved.rect != parts.back().rect) {
                parts.back().durationMs = startMs - parts.back().startMs;
                moved.startMs = startMs;
                moved.durationMs = span.endMs - startMs;
                parts.push_back(std::move(moved));
            } else {
                parts.back().rect = moved.rect;
                parts.back().chosenArea = moved.chosenArea;
            }
        }
        return parts;
    }

    void MoveOn(int track, int index, CalloutItem& callout) const
    {
        callout.rect = ChangedClip(before, now, track, index, shape).Follow(callout.rect, callout.chosenArea);
    }

    PictureLayout LayoutOf(const TimelineItem& clip) const { return {clip.pictureProps, shape}; }

    const Sequence &before, &now;
    const FrameClock film;
    const double shape;
    std::vector<bool> isAffected; // by track
};

// Returns whether a callout or a still picture may lie on the clip.
bool MayBeCovered(const ProjectContent& content, const Element& element)
{
    const Sequence& sequence = content.sequence;
    const TimelineItem& clip = *sequence.GetItem(element.track, element.index);
    const auto touches = [&](int64_t startMs, int64_t endMs) {
        return startMs <= clip.EndMs() && endMs >= clip.startMs;
    };
    const auto isOnClip = [&](const CalloutItem& callout) {
        return touches(callout.startMs, callout.startMs + callout.durationMs) &&
               PictureTrackOf(sequence, callout) == element.track;
    };
    const auto isAbove = [&](const TimelineItem& picture) {
        return IsStill(picture) && touches(picture.startMs, picture.EndMs());
    };
    return std::ranges::any_of(content.callouts, isOnClip) ||
           std::any_of(sequence.tracks.begin() + element.track + 1, sequence.tracks.end(),
                       [&](const Track& track) { return std::ranges::any_of(track.items, isAbove); });
}

} // namespace

bool ChangePicture(ProjectContent& content, const Element& element, const TimelineItem& changed, double shape)
{
    const auto [kind, index, track] = element;
    TimelineItem& clip = *content.sequence.GetItem(track, index);
    const TimelineItem former = std::exchange(clip, changed);
    KeepShapeOfCrop(content.sequence, track, clip, former.pictureProps.crop);
    const bool isSamePicture =
        PictureLayout(former.pictureProps, shape) == PictureLayout(clip.pictureProps, shape);
    // A copy of a long film takes much time.
    if (isSamePicture && !MayBeCovered(content, element)) return true;
    Sequence before = content.sequence;
    *before.GetItem(track, index) = former;
    KeepEffectsOnPicture(content.sequence.tracks[track], before.tracks[track], index, shape);
    const bool arePicturesRight = KeepPicturesAbove(content.sequence, before, track, shape);
    KeepCalloutsOnClips(content, before, shape);
    return arePicturesRight;
}

void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape)
{
    const TimelineItem& item = track.items[clip];
    const PictureLayout from(before.items[clip].pictureProps, shape), to(item.pictureProps, shape);
    if (from == to) return;
    JoinedRecords<EffectEntry> effects;
    for (const EffectEntry& effect : track.effectSet.entries) {
        const TimeSpan all{std::max<int64_t>(effect.startMs - effect.leadMs, 0),
                           effect.startMs + effect.durationMs + effect.tailMs};
        const TimeSpan over{std::max(all.startMs, item.startMs), std::min(all.endMs, item.EndMs())};
        EffectEntry moved = effect;
        if (over.startMs < over.endMs) Move(moved, from, to);
        const bool coversOthers = std::ranges::any_of(track.items, [&](const TimelineItem& other) {
            return &other != &item && other.startMs < all.endMs && other.EndMs() > all.startMs;
        });
        if (moved == effect || !coversOthers) {
            effects.Add(effect, std::move(moved));
            continue;
        }
        // The effect stays unchanged over the other clips.
        if (all.startMs < over.startMs) effects.Add(effect, Part(effect, {all.startMs, over.startMs}));
        effects.Add(effect, Part(std::move(moved), over));
        if (over.endMs < all.endMs) effects.Add(effect, Part(effect, {over.endMs, all.endMs}));
    }
    track.effectSet.entries = effects.Take();
    std::ranges::stable_sort(track.effectSet.entries, {}, &EffectEntry::startMs);
}

int PictureTrackAt(const Sequence& sequence, int64_t ms, FloatPoint place)
{
    return UppermostTrack(sequence, FilmTracks(sequence), ms, place, sequence.TrackCount());
}

FloatRect PartHiddenBy(const EffectEntry& effect)
{
    const PixelRect scale = effect.rect.IsEmpty() ? PixelRect{0, 0, 100, 100} : effect.rect;
    if (!EffectLibrary::Covers(effect.effectId)) return {};
    if (effect.effectId == EffectId::Badge) {
        const BadgeSettings badge = effect.params.As<BadgeSettings>();
        return FloatRect::Of(PixelRect{badge.left, badge.top, badge.right, badge.bottom});
    }
    return EffectLibrary::IsPlacedBySettings(effect.effectId)
               ? PlaceOf(effect.params.As<ShapeSettings>(), scale)
               : FloatRect::Of(scale);
}

void PutOnPicture(const Sequence& sequence, CalloutItem& callout)
{
    callout.pictureTrackId.clear();
    if (callout.rect.IsEmpty()) return;
    const int track = PictureTrackAt(sequence, FirstFrameOf(sequence, callout), callout.rect.Center());
    if (track >= 0) callout.pictureTrackId = PictureTrackIdOf(sequence, track);
}

bool IsOnClip(const Sequence& sequence, int track, const TimelineItem& clip, const CalloutItem& callout)
{
    return Contains(ShownPlace(sequence, track, clip).Whole(), callout.rect.Center());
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

bool RemoveTrackWithCallouts(ProjectContent& content, int track)
{
    bool arePicturesRight = true;
    std::vector<Track>& tracks = content.sequence.tracks;
    const auto next = std::find_if(tracks.begin() + track + 1, tracks.end(),
                                   [](const Track& row) { return row.trackType == TrackType::Video; });
    if (track == content.sequence.FirstTrackOfType(TrackType::Video) && next != tracks.end()) {
        const Sequence before = content.sequence;
        const int above = int(next - tracks.begin());
        for (TimelineItem& clip : next->items) {
            FloatRect& place = clip.pictureProps.placement;
            place = PlacementOf(before, above, clip);
            if (IsStill(clip) && !IsShownForItself(place)) continue; // for example a logo
            ShowAsMainFilm(clip);
            place = PlacementOf(before, track, clip);
        }
        arePicturesRight = KeepPicturesAbove(content.sequence, before, above);
        KeepCalloutsOnClips(content, before);
    }
    content.sequence.RemoveTrack(track);
    return arePicturesRight;
}

bool KeepPicturesAbove(Sequence& sequence, const Sequence& before, int track, double shape)
{
    const FrameClock film = FrameClock::OfRate(before.FrameRate());
    const int main = MainFilmTrack(before);
    const auto clipsBelow = [&](const TimelineItem& picture, int below) {
        std::vector<ChangedClip> clips;
        const std::vector<TimelineItem>& items = before.tracks[below].items;
        const TimeSpan span{picture.startMs, picture.EndMs()};
        auto item = std::ranges::upper_bound(items, span.startMs, {}, &TimelineItem::EndMs);
        for (; item != items.end() && item->startMs < span.endMs; ++item)
            if (item->itemKind != ItemKind::Audio && ShownPictures(film, *item).IsTouchedBy(span))
                clips.emplace_back(before, sequence, below, int(item - items.begin()), shape);
        return clips;
    };
    bool areCertain = true;
    const auto follow = [&](TimelineItem& picture, const FloatRect& place, int above) {
        bool mayBeOnAnother = false;
        for (int below = above - 1; below >= track; --below) {
            const std::vector<ChangedClip> clips = clipsBelow(picture, below);
            const auto isBelow = [&](const ChangedClip& clip) { return clip.IsBelow(place); };
            if (std::ranges::none_of(clips, isBelow)) continue;
            const int64_t besideMs = below == main ? 0 : TimeBeside(clips, picture);
            // A logo of the whole film stays where it is, even if a short clip below it moves.
            if (10 * besideMs > 9 * picture.lengthMs &&
                (below > track || std::ranges::all_of(clips, &ChangedClip::IsOnlyPlaced)))
                continue;
            if (2 * besideMs > picture.lengthMs ||
                (below != main && std::ranges::any_of(clips, &ChangedClip::MayShowWhatIsBelow))) {
                mayBeOnAnother = true;
                if (below > track) continue;
            }
            const ChangedClip::NewPlace first = clips.front().PlaceOfPicture(place);
            const auto isSame = [&](const ChangedClip& clip) { return clip.PlaceOfPicture(place) == first; };
            if (!std::ranges::all_of(clips, isSame) || (mayBeOnAnother && first.place != place))
                areCertain = false;
            else if (first.place != place)
                picture.pictureProps.placement = first.place;
            constexpr int64_t noticeableMs = 500;
            areCertain &= first.isCertain && (first.place == place || besideMs < noticeableMs);
            return;
        }
    };
    for (int above = track + 1; above < before.TrackCount(); ++above)
        for (TimelineItem& picture : sequence.tracks[above].items)
            if (IsStill(picture)) follow(picture, PlacementOf(before, above, picture), above);
    return areCertain;
}

void KeepCalloutsOnClips(ProjectContent& content, const Sequence& before, double shape)
{
    const CalloutMover mover(before, content.sequence, shape);
    const auto isAffected = [&](const CalloutItem& callout) { return mover.IsAffected(callout); };
    if (std::ranges::any_of(content.callouts, isAffected)) content.callouts = mover.Move(content.callouts);
}

bool KeepPicturesOnClips(Sequence& sequence, const Sequence& before, int added)
{
    const FilmTracks films(before);
    const int first = before.FirstTrackOfType(TrackType::Video);
    bool areCertain = true;
    const auto follow = [&](TimelineItem& picture, const FloatRect& place, int track) {
        // A logo may begin on a title of another shape.
        const int64_t middleMs = picture.startMs + picture.lengthMs / 2;
        const int below = UppermostTrack(before, films, middleMs, place.Center(), track);
        if (below < 0) return;
        const std::vector<TimelineItem>& clips = before.tracks[below].items;
        const FloatRect fitted = PlacementOf(sequence, track, picture);
        std::vector<FloatRect> hidden; // where the parts of the clips are now that the picture has hidden
        auto clip = std::ranges::upper_bound(clips, picture.startMs, {}, &TimelineItem::EndMs);
        for (; clip != clips.end() && clip->startMs < picture.EndMs(); ++clip) {
            const int index = int(clip - clips.begin());
            const int indexNow = index + (below == first && added >= 0 && index >= added);
            const ShownPlace old(before, below, *clip),
                now(sequence, below, sequence.tracks[below].items[indexNow]);
            if (!Contains(old.Whole(), place.Center())) continue;
            const FloatRect moved = old.MovedTo(now, place);
            hidden.push_back(CommonPart(moved, now.Whole()));
            // A logo at the edge of the film may lie partly on a bar that is gone now.
            if (clip->Covers(middleMs) && BelongsTo(old.Whole(), place))
                picture.pictureProps.placement = KeepInFrame(moved, place);
        }
        const FloatRect placeNow = PlacementOf(sequence, track, picture);
        const bool isPhoto = IsShownForItself(place) && !IsNearly(placeNow, fitted);
        areCertain &= !isPhoto && std::ranges::all_of(hidden, [&](const FloatRect& part) {
            return part.IsEmpty() || Contains(placeNow, part);
        });
    };
    for (int track = first + 1; track < before.TrackCount(); ++track)
        for (int i = 0; i < before.tracks[track].ItemCount(); ++i) {
            const TimelineItem& picture = before.tracks[track].items[i];
            const FloatRect place = PlacementOf(before, track, picture);
            if (IsStill(picture) && !IsWholeFrame(place))
                follow(sequence.tracks[track].items[i], place, track);
        }
    return areCertain;
}

void FollowFrame(ProjectContent& content, const Sequence& before)
{
    constexpr int WidestOutline = 30, MostBlurred = 10; // the limits of an OutlineStyle
    KeepCalloutsOnClips(content, before);
    const VideoStreamInfo &old = before.videoFormat, &now = content.sequence.videoFormat;
    if (old.width <= 0 || old.height <= 0 || now.width <= 0 || now.height <= 0) return;
    // If the shape has changed, the text must still fit into its box.
    const double factor = std::min(double(now.width) / old.width, double(now.height) / old.height);
    if (factor == 1) return;
    const auto resize = [factor](TextFont& font) {
        font = font.Usable();
        for (int32_t* size : {&font.height, &font.width})
            if (*size) *size = std::lround(*size * factor) ? int32_t(std::lround(*size * factor)) : 1;
    };
    // A visible line stays visible.
    const auto resizeLine = [factor](int8_t& pixels, int widest) {
        if (pixels > 0) pixels = int8_t(std::clamp<long>(std::lround(pixels * factor), 1, widest));
    };
    for (CaptionItem& caption : content.captions) {
        resize(caption.style.font);
        caption.style.outlineWidth = int(std::lround(caption.style.outlineWidth * factor));
    }
    for (CalloutItem& callout : content.callouts) {
        resize(callout.font);
        callout.style.borderWidth = std::max<int8_t>(callout.style.borderWidth, 1); // as it is drawn
        resizeLine(callout.style.borderWidth, INT8_MAX);
    }
    for (Track& track : content.sequence.tracks)
        for (TimelineItem& clip : track.items)
            for (OutlineStyle* outline : {&clip.pictureSettings.border, &clip.pictureSettings.shadow}) {
                resizeLine(outline->distance, WidestOutline);
                resizeLine(outline->blur, MostBlurred);
            }
}
