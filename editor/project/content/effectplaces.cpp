/*
 * Converts rectangles between three systems: percent of the frame, percent of a clip as it is
 * shown, and percent of its original picture. A ChangedClip holds both states of a clip, and
 * MoveWithClip applies it to effects, callouts and still pictures, then calls itself for what lies
 * on those pictures. ChangeDuring limits each change to the time of the clip by dividing records,
 * and JoinAt reunites parts that match again. Lookups of what lies on which track need the old
 * state, so callers either replace the clip last or pass a copy of the old sequence.
 */
#include "editor/project/content/effectplaces.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/frames/effectlibrary.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/recordparts.h"
#include "editor/project/content/shownpictures.h"

namespace {

// Describes how a picture is cropped, flipped and rotated in this order. All places are in percent.
class PictureLayout
{
public:
    // The shape is the width of the original picture divided by its height.
    PictureLayout(const PictureProperties& props, double shapeOfPicture)
    {
        // Names every member, because a blur must follow each change that moves the picture.
        const auto& [transparency, rotation, itsFlip, contrast, saturation, brightness, hue, itsCrop,
                     placement] = props;
        // An empty crop stands for the whole picture. Replacing it here also keeps ToClip from
        // dividing by an empty side.
        crop = itsCrop.IsEmpty() ? FloatRect{0, 0, 100, 100} : itsCrop;
        flip = itsFlip;
        angle = rotation * std::numbers::pi / 180;
        // Turning happens after cropping, so it needs the shape of what is left. If a picture with
        // the shape 2 keeps only its left half, the crop is 50 wide and 100 high, and the shape
        // becomes 1.
        shape = shapeOfPicture * crop.width / crop.height;
    }

    // Returns the part of the original picture that is at a rectangle of the clip.
    PictureArea AreaAt(const FloatRect& rect) const
    {
        // Three corners are enough, because cropping, flipping and turning keep parallel sides
        // parallel. The fourth corner is the sum of all three members.
        const FloatPoint corner = ToPicture({rect.x, rect.y});
        return {corner, ToPicture({rect.x + rect.width, rect.y}) - corner,
                ToPicture({rect.x, rect.y + rect.height}) - corner};
    }
    // Returns the smallest rectangle of the clip that contains this part of the picture.
    FloatRect RectAround(const PictureArea& area) const
    {
        // After a turn, any of the four corners can be the outermost one, so the bounds are taken
        // over all of them.
        const FloatPoint first = ToClip(area.corner), last = ToClip(area.corner + area.alongX + area.alongY),
                         others[]{ToClip(area.corner + area.alongX), ToClip(area.corner + area.alongY)};
        const auto [left, right] = std::minmax({first.x, last.x, others[0].x, others[1].x});
        const auto [top, bottom] = std::minmax({first.y, last.y, others[0].y, others[1].y});
        return {left, top, right - left, bottom - top};
    }
    // A flip doesn't matter here, because a flipped picture still fills the same rectangle.
    bool IsWhole() const { return crop == FloatRect{0, 0, 100, 100} && angle == 0; }
    bool operator==(const PictureLayout&) const = default;

private:
    // Points outside the crop give values below 0 or above 100. With a crop from 20 to 70 percent
    // of the width, 45 becomes (45 - 20) / 50 * 100 = 50, and 10 becomes -20.
    FloatPoint ToClip(FloatPoint point) const
    {
        return Turned(
            Flipped({(point.x - crop.x) / crop.width * 100, (point.y - crop.y) / crop.height * 100}), angle);
    }
    // Undoes the steps of ToClip in reverse order. If a step is added to one of them, the other
    // needs its inverse at the mirrored position.
    FloatPoint ToPicture(FloatPoint point) const
    {
        const FloatPoint cropped = Flipped(Turned(point, -angle));
        return {crop.x + cropped.x * crop.width / 100, crop.y + cropped.y * crop.height / 100};
    }
    // 1 mirrors left and right, 2 mirrors top and bottom, and other values change nothing.
    // Flipping twice gives the same point again, so both directions use this method.
    FloatPoint Flipped(FloatPoint point) const
    {
        return {flip == 1 ? 100 - point.x : point.x, flip == 2 ? 100 - point.y : point.y};
    }
    // A percent of the width and a percent of the height have different lengths, so x is first
    // converted to percent of the height. With the shape 2, a turn by 90 degrees moves the middle
    // of the right side, (100, 50), to (50, 150).
    FloatPoint Turned(FloatPoint point, double radians) const
    {
        const double x = (point.x - 50) * shape, y = point.y - 50;
        const double c = std::cos(radians), s = std::sin(radians);
        return {float(50 + (x * c - y * s) / shape), float(50 + x * s + y * c)};
    }

    FloatRect crop;
    int flip;
    double angle, shape; // the shape is that of the visible part
};

// Rounds outwards, so that nothing that was covered is exposed: the edges 12.3 and 40.2 become 12
// and 41. The tolerance keeps small errors of the calculation from adding a whole percent: a left
// edge at 9.9995 becomes 10, not 9.
PixelRect InWholePercent(const FloatRect& rect)
{
    constexpr float rounding = 0.001f;
    return {Truncated(std::floor(rect.x + rounding)), Truncated(std::floor(rect.y + rounding)),
            Truncated(std::ceil(rect.x + rect.width - rounding)),
            Truncated(std::ceil(rect.y + rect.height - rounding))};
}

// Returns the rectangle that contains the same part of the picture in another layout. It may be larger than
// necessary, so `chosen` keeps that part, and the rectangle doesn't grow with every change.
FloatRect FollowLayout(const FloatRect& rect, PictureArea& chosen, const PictureLayout& from,
                       const PictureLayout& to, bool isInWholePercent = false)
{
    // Rounds in the same way as the stored rectangle was rounded. Otherwise, the comparisons below
    // would find differences that come only from rounding.
    const auto rectAround = [=](const PictureArea& area, const PictureLayout& layout) {
        const FloatRect exact = layout.RectAround(area);
        return isInWholePercent ? FloatRect::Of(InWholePercent(exact)) : exact;
    };
    // The remembered area counts only while it still yields the present rectangle in the old
    // layout. If the rectangle was changed in another way, the area is read from it again.
    const PictureArea area = IsNearly(rectAround(chosen, from), rect) ? chosen : from.AreaAt(rect);
    const FloatRect moved = rectAround(area, to);
    // Takes the new rectangle back to the old layout to see whether it contains more than the
    // area. With the shape 1, a turn by 45 degrees makes {40, 40, 20, 20} about 28.3 wide, and
    // going back from there gives a width of 40 instead of 20. So the area is remembered, and
    // turning the clip back restores the width of 20. Without growth, the rectangle alone is
    // enough.
    const bool hasGrown = !IsNearly(rectAround(to.AreaAt(moved), from), rectAround(area, from));
    chosen = hasGrown ? area : PictureArea{};
    return moved;
}

// The place of an effect is in its settings or in its rectangle, which is empty for the whole picture.

PixelRect RectOf(const EffectEntry& effect)
{
    return effect.rect.IsEmpty() ? PixelRect{0, 0, 100, 100} : effect.rect;
}

// Returns the place in percent of the clip as it is shown. For effects placed by their settings,
// these are scaled by the size of the rectangle: if that is 50 wide, a startX of 40 gives 20. endX
// and endY serve as width and height, and SetPlace writes them in the same way.
FloatRect PlaceOf(const EffectEntry& effect)
{
    if (effect.effectId == EffectId::Badge) {
        const BadgeSettings badge = effect.params.As<BadgeSettings>();
        return FloatRect::Of(PixelRect{badge.left, badge.top, badge.right, badge.bottom});
    }
    const PixelRect rect = RectOf(effect);
    if (!EffectLibrary::IsPlacedBySettings(effect.effectId)) return FloatRect::Of(rect);
    const ShapeSettings shape = effect.params.As<ShapeSettings>();
    const float across = rect.Width() / 100.f, down = rect.Height() / 100.f;
    return {shape.startX * across, shape.startY * down, shape.endX * across, shape.endY * down};
}

// The counterpart of PlaceOf, so change both together. Badges and rectangles are rounded to whole
// percent, while shapes keep their fractions. An empty rectangle stays empty, because it must go
// on meaning the whole picture.
void SetPlace(EffectEntry& effect, const FloatRect& place)
{
    if (effect.effectId == EffectId::Badge) {
        BadgeSettings badge = effect.params.As<BadgeSettings>();
        const PixelRect rect = InWholePercent(place);
        badge.left = rect.left;
        badge.top = rect.top;
        badge.right = rect.right;
        badge.bottom = rect.bottom;
        effect.params.Store(badge);
    } else if (EffectLibrary::IsPlacedBySettings(effect.effectId)) {
        ShapeSettings shape = effect.params.As<ShapeSettings>();
        const float across = RectOf(effect).Width() / 100.f, down = RectOf(effect).Height() / 100.f;
        shape.startX = place.x / across;
        shape.startY = place.y / down;
        shape.endX = place.width / across;
        shape.endY = place.height / down;
        effect.params.Store(shape);
    } else if (!effect.rect.IsEmpty()) {
        effect.rect = InWholePercent(place);
    }
}

// A clip before and after a change of its place or its picture.
class ChangedClip
{
public:
    ChangedClip(const Sequence& before, const TimelineItem& clip, const Sequence& after,
                const TimelineItem& changed, int track, double shape = 1)
        : old(before, track, clip), now(after, track, changed), from(clip.pictureProps, shape),
          to(changed.pictureProps, shape)
    {
    }

    // Changes of colour or transparency are in neither member, so they don't move or divide
    // anything.
    bool HasMoved() const { return old != now || from != to; }
    // What is beside the clip may hide a part of the picture that was cropped off and comes back.
    bool WasBelow(const FloatRect& rect) const { return !from.IsWhole() || old.Covers(rect.Center()); }
    // Move a rectangle of the frame. `chosen` is explained at FollowLayout.
    void Move(FloatRect& rect) const
    {
        // Still pictures have no member for the chosen area, so theirs is forgotten after each
        // change.
        PictureArea chosen;
        Move(rect, chosen);
    }
    void Move(FloatRect& rect, PictureArea& chosen) const
    {
        // If only the place in the frame has changed, `chosen` can stay as it is, because it
        // refers to the original picture and not to the frame.
        rect = from == to ? old.MovedTo(now, rect)
                          : now.ToFrame(FollowLayout(old.ToPicture(rect), chosen, from, to));
    }
    void Move(EffectEntry& effect) const
    {
        const bool isShape = EffectLibrary::IsPlacedBySettings(effect.effectId),
                   isWhole = !isShape && effect.effectId != EffectId::Badge && effect.rect.IsEmpty();
        // Effects are stored relative to the clip's picture, so they follow a new place in the
        // frame without any change. Only another crop, flip or turn concerns them, and an effect
        // on the whole picture still covers all of it.
        if (from == to || isWhole || EffectLibrary::MovesPixels(effect.effectId)) return;
        SetPlace(effect, FollowLayout(PlaceOf(effect), effect.chosenArea, from, to, !isShape));
    }

private:
    const ShownPlace old, now;
    const PictureLayout from, to;
};

// What is on several clips is divided, and joined when its parts look alike again.

template<class Record>
void JoinAt(std::vector<Record>& records, int64_t ms)
{
    // Looks for a record that begins at this time and another one that ends there, and replaces
    // both by their union if WholeOf finds one.
    for (size_t next = 0; next < records.size(); ++next) {
        if (records[next].Span().startMs != ms) continue;
        for (size_t first = 0; first < records.size(); ++first) {
            if (first == next || records[first].Span().endMs != ms) continue;
            std::optional<Record> whole = WholeOf(records[first], records[next]);
            if (!whole) continue;
            records[first] = std::move(*whole);
            // Steps back, so that the record that moves into this position is examined too. At 0
            // the unsigned index wraps around, and the ++ of the loop brings it back to 0.
            records.erase(records.begin() + ptrdiff_t(next--));
            break;
        }
    }
}

// Changes records during this time. `change` gets this part of a record, and the whole.
template<class Record>
void ChangeDuring(TimeSpan time, std::vector<Record>& records, const auto& change)
{
    bool hasChanged = false;
    for (size_t i = 0; i < records.size(); ++i) {
        // These are copies, because the record is replaced before they are used for the last time.
        const auto [startMs, endMs] = records[i].Span();
        const TimeSpan common = time.CommonWith({startMs, endMs});
        if (common.IsEmpty()) continue;
        const Record part = PartOf(records[i], common);
        Record changed = part;
        change(changed, records[i]);
        // A record that the change doesn't concern isn't divided.
        if (changed == part) continue;
        hasChanged = true;
        // Takes the old record out of the vector, because the insertions may move its elements in
        // memory.
        const Record whole = std::exchange(records[i], std::move(changed));
        const auto insert = [&](size_t index, TimeSpan rest) {
            records.insert(records.begin() + ptrdiff_t(index), PartOf(whole, rest));
        };
        // The later rest goes in first, while i is still the index of the changed part. With a
        // record from 0 to 10000 and a time from 4000 to 6000, this gives the parts 0 to 4000,
        // 4000 to 6000 and 6000 to 10000. The loop then meets the last part, which has nothing in
        // common with the time and is skipped.
        if (common.endMs < endMs) insert(i + 1, {common.endMs, endMs});
        if (common.startMs > startMs) insert(i++, {startMs, common.startMs});
    }
    // Cuts are made only at the two ends of the time, so only there can parts have become alike.
    if (!hasChanged) return;
    JoinAt(records, time.startMs);
    JoinAt(records, time.endMs);
}

void MoveCallouts(std::vector<CalloutItem>& callouts, const Sequence& before, int track, TimeSpan time,
                  const ChangedClip& clip)
{
    // The whole callout decides on which track it lies, not the part that was cut out. `before`
    // must still contain the clip in its old state.
    ChangeDuring(time, callouts, [&](CalloutItem& callout, const CalloutItem& whole) {
        if (!callout.rect.IsEmpty() && TrackBelowCallout(before, whole) == track &&
            clip.WasBelow(callout.rect))
            clip.Move(callout.rect, callout.chosenArea);
    });
}

// Moves everything that lies on a clip of this track at this time. What lies on a still picture above the
// clip goes with that.
void MoveWithClip(ProjectContent& content, int track, TimeSpan time, const ChangedClip& clip)
{
    // The sequence must still contain the old clip, because the lookups below ask what lies on it.
    Sequence& sequence = content.sequence;
    std::vector<EffectEntry>& effects = sequence.tracks[track].effectSet.entries;
    ChangeDuring(time, effects, [&](EffectEntry& effect, auto&) { clip.Move(effect); });
    // Dividing can break the order. If effects start at 0 and 3000 and the first one is cut at
    // 5000, its second part is inserted before the effect at 3000.
    std::ranges::stable_sort(effects, {}, &EffectEntry::startMs);
    MoveCallouts(content.callouts, sequence, track, time, clip);
    for (int above = track + 1; above < sequence.TrackCount(); ++above)
        ChangeDuring(
            time, sequence.tracks[above].items, [&](TimelineItem& picture, const TimelineItem& whole) {
                FloatRect place = PlacementOf(sequence, above, whole);
                if (TrackBelowPicture(sequence, above, whole) != track || !clip.WasBelow(place)) return;
                clip.Move(place);
                picture.pictureProps.placement = place;
                // What lies on this picture follows it in turn, but only during the part that has
                // moved. The nested call changes items only on tracks above this one, so the
                // vector that is being walked through stays as it is.
                MoveWithClip(content, above, picture.Span(), {sequence, whole, sequence, picture, above});
            });
}

// Returns the time of a clip and of the gap after it, in which records may continue.
TimeSpan TimeOfClip(const Track& track, int index)
{
    constexpr int64_t forever = 10'000'000'000; // longer than any project
    return {track.items[index].startMs, track.HasItem(index + 1) ? track.items[index + 1].startMs : forever};
}

// Returns the smallest rectangle that contains both.
FloatRect RectAround(const FloatRect& rect, const FloatRect& other)
{
    // Lets a union start with an empty rectangle, without stretching the result to the corner of
    // the frame.
    if (rect.IsEmpty()) return other;
    const float x = std::min(rect.x, other.x), y = std::min(rect.y, other.y);
    return {x, y, std::max(rect.x + rect.width, other.x + other.width) - x,
            std::max(rect.y + rect.height, other.y + other.height) - y};
}

} // namespace

void ChangePicture(ProjectContent& content, const Element& element, TimelineItem changed, double shape)
{
    Sequence& sequence = content.sequence;
    Track& track = sequence.tracks[element.track];
    TimelineItem& clip = track.items[element.index];
    KeepShapeOfCrop(sequence, element.track, changed, clip.pictureProps.crop);
    const ChangedClip change(sequence, clip, sequence, changed, element.track, shape);
    if (change.HasMoved()) MoveWithClip(content, element.track, TimeOfClip(track, element.index), change);
    // Comes last, because MoveWithClip needs the old clip in the sequence. The reference is still
    // valid, since that function changes items only on the tracks above.
    clip = std::move(changed);
}

FloatRect PartHiddenBy(const EffectEntry& effect)
{
    // An effect that covers and has an empty rectangle hides the whole picture, so PlaceOf returns
    // 0 to 100 percent for it.
    return EffectLibrary::Covers(effect.effectId) ? PlaceOf(effect) : FloatRect{};
}

void SwapTracksWithCallouts(ProjectContent& content, int track, int other)
{
    // After the swap, the ids and positions of the tracks no longer tell on which picture a
    // callout was, so the old order is kept for the lookup.
    const Sequence before = content.sequence;
    SwapTracks(content.sequence, track, other);
    for (CalloutItem& callout : content.callouts) {
        const int old = TrackBelowCallout(before, callout);
        if (old < 0) continue;
        const int now = old == track ? other : old == other ? track : old;
        // Also renewed for tracks that keep their position. An empty id stands for the main track,
        // and that may now be another one.
        callout.pictureTrackId = PictureTrackIdOf(content.sequence, now);
    }
}

void RemoveTrackAndFillFrame(ProjectContent& content, int track)
{
    Sequence& sequence = content.sequence;
    const bool isFirst = track == sequence.FirstTrackOfType(TrackType::Video);
    int next = track + 1;
    while (next < sequence.TrackCount() && sequence.tracks[next].trackType != TrackType::Video) ++next;
    // Does nothing unless the first video track is removed and another one follows it.
    for (int i = 0; isFirst && next < sequence.TrackCount() && i < sequence.tracks[next].ItemCount(); ++i) {
        TimelineItem clip = sequence.tracks[next].items[i];
        FloatRect& place = clip.pictureProps.placement;
        // Asks for the old place, before the clip is fitted to the frame.
        const bool isCentral = ShownPlace(sequence, next, clip).Covers({50, 50});
        place = PlacementOf(sequence, next, clip);
        if (IsFilm(clip) || isCentral) {
            FitOnFirstTrack(clip);
            place = PlacementOf(sequence, track, clip);
        }
        // Works on the old index, and moves what lies on the clip along with it. Therefore the
        // track is removed only after this loop.
        ChangePicture(content, {ElementKind::Item, i, next}, clip);
    }
    sequence.RemoveTrack(track);
}

void ChooseFrameSize(ProjectContent& content, int width, int height)
{
    VideoStreamInfo format = content.sequence.videoFormat;
    if (format.width == width && format.height == height) return;
    // FollowFrame compares with the sequence as it was, so the copy must be made before the format
    // changes.
    const Sequence before = content.sequence;
    format.width = width;
    format.height = height;
    ChangeVideoFormat(content.sequence, format);
    content.sequence.sizeIsChosen = true;
    FollowFrame(content, before);
}

static void KeepPicturesOnClips(Sequence& sequence, const Sequence& before)
{
    // Goes from the bottom to the top. If a picture lies on another picture, the lower one then
    // already has its new place.
    for (int track = before.FirstTrackOfType(TrackType::Video) + 1; track < before.TrackCount(); ++track)
        for (int i = 0; i < before.tracks[track].ItemCount(); ++i) {
            const TimelineItem& picture = before.tracks[track].items[i];
            const int below = TrackBelowPicture(before, track, picture);
            if (below < 0) continue;
            FloatRect place; // If the clips below it have different shapes, it grows.
            const std::vector<TimelineItem>& clips = before.tracks[below].items;
            // Finds the first clip that ends after the picture has begun. With clips from 0 to
            // 4000 and from 4000 to 9000, a picture that starts at 4000 gets the second one. This
            // needs clips in chronological order.
            auto clip = std::ranges::upper_bound(clips, picture.startMs, {}, &TimelineItem::EndMs);
            for (; clip != clips.end() && clip->startMs < picture.EndMs(); ++clip) {
                const ChangedClip changed(before, *clip, sequence,
                                          sequence.tracks[below].items[clip - clips.begin()], below);
                // Starts from the old place for each clip, so that the moves don't add up.
                FloatRect onClip = PlacementOf(before, track, picture);
                if (!changed.WasBelow(onClip)) continue;
                changed.Move(onClip);
                place = RectAround(place, onClip);
            }
            if (!place.IsEmpty()) sequence.tracks[track].items[i].pictureProps.placement = place;
        }
}

void FollowFrame(ProjectContent& content, const Sequence& before)
{
    constexpr int WidestOutline = 30, MostBlurred = 10; // the limits of an OutlineStyle
    // Must come before the callouts, because those on still pictures need the new places of these
    // pictures.
    KeepPicturesOnClips(content.sequence, before);
    const Sequence& sequence = content.sequence;
    for (int track = 0; track < before.TrackCount(); ++track)
        for (int i = 0; i < before.tracks[track].ItemCount(); ++i)
            MoveCallouts(
                content.callouts, before, track, TimeOfClip(before.tracks[track], i),
                {before, before.tracks[track].items[i], sequence, sequence.tracks[track].items[i], track});
    const VideoStreamInfo &old = before.videoFormat, &now = sequence.videoFormat;
    // Without valid sizes there is no factor. Pictures and callouts have already been moved by
    // then.
    if (old.width <= 0 || old.height <= 0 || now.width <= 0 || now.height <= 0) return;
    // If the shape has changed, the text must still fit into its box.
    const double factor = std::min(double(now.width) / old.width, double(now.height) / old.height);
    // The smaller ratio counts: from 1920 x 1080 to 1080 x 1080 it is 0.5625, so a font height of
    // 40 becomes 23.
    if (factor == 1) return;
    // A size of 0 stays 0, and no other size becomes 0: 1 with the factor 0.4 would be rounded to
    // 0, so it is set to 1.
    const auto resize = [factor](TextFont& font) {
        font = font.Usable();
        for (int32_t* size : {&font.height, &font.width})
            if (*size) *size = std::lround(*size * factor) ? int32_t(std::lround(*size * factor)) : 1;
    };
    // A visible line stays visible.
    const auto resizeLine = [factor](int8_t& pixels, int widest) {
        // 0 stays 0, since there is no line. The limit is applied before the conversion to int8_t,
        // which couldn't hold a larger number: a border of 100 doubled gives 127, and a shadow's
        // distance of 20 doubled gives 30.
        if (pixels > 0) pixels = int8_t(std::clamp<long>(std::lround(pixels * factor), 1, widest));
    };
    for (CaptionItem& caption : content.captions) {
        resize(caption.style.font);
        // A width of 0 is scaled like 1, so with the factor 3 both become 3. Unlike the lines
        // below, this one may be rounded down to 0.
        caption.style.outlineWidth = int(std::lround(std::max(caption.style.outlineWidth, 1) * factor));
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
