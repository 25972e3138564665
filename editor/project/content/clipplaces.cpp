/*
 * Computes where pictures lie in the frame, in percent of its width and height, so a rectangle
 * with equal sides has the shape of the frame itself. Ratios are mostly relative to the frame: 1
 * means no bars. New clips get a place from both sizes, and later changes of crop, source or frame
 * reach the stored place through Stretch as a factor. An empty stored place depends on the track:
 * on the first video track it stands for the whole frame, elsewhere for a default overlay.
 * ShownPlace converts between picture and frame, applying flips before quarter turns.
 */
#include "editor/project/content/clipplaces.h"

#include <cmath>
#include <utility>

#include "editor/project/content/recordid.h"

namespace {

constexpr FloatRect WholeFrame{0, 0, 100, 100}, OverlayPlacement{20, 20, 60, 60},
    UnplacedOverlay{30, 30, 30, 30};
// Smaller differences are ignored, because very narrow bars would look like an error.
constexpr double LeastDifference = 0.01;

// Returns the aspect ratio, or 0 if the size is unknown.
double ShapeOf(const VideoStreamInfo& format)
{
    return format.width > 0 && format.height > 0 ? double(format.width) / format.height : 0;
}

// Returns the largest centred rectangle in `part` with this aspect ratio. Coordinates are percentages.
FloatRect FitInto(const FloatRect& part, double shape)
{
    // A 4:3 picture in a 16:9 frame has a shape of 0.75. In the whole frame, its width is min(100,
    // 75) and its height min(100, 133), which gives {12.5, 0, 75, 100}.
    if (std::abs(part.height * shape / part.width - 1) < LeastDifference) return part;
    const float width = float(std::min<double>(part.width, part.height * shape));
    const float height = float(std::min<double>(part.height, part.width / shape));
    return {part.x + (part.width - width) / 2, part.y + (part.height - height) / 2, width, height};
}

// An empty rectangle means the whole frame.
FloatRect FitIntoFrame(double shape)
{
    const FloatRect place = FitInto(WholeFrame, shape);
    return place == WholeFrame ? FloatRect{} : place;
}

bool FillsFrame(const FloatRect& place)
{
    constexpr float nearlyAll = 99.9f;
    // One side is enough, because a picture with bars touches only two edges of the frame.
    return place.IsEmpty() || place.width >= nearlyAll || place.height >= nearlyAll;
}

bool IsCentred(const FloatRect& place)
{
    constexpr float rounding = 0.1f;
    const FloatPoint center = place.Center();
    return std::abs(center.x - 50) < rounding && std::abs(center.y - 50) < rounding;
}

// Adapts the place of a picture after its aspect ratio was multiplied by `stretch`.
FloatRect KeepShape(const FloatRect& place, double stretch)
{
    if (place.IsEmpty()) return FitIntoFrame(stretch);
    // A fitted picture is fitted again, so that it can grow into its former bars. Others keep
    // their height and centre: {10, 10, 40, 40} with a stretch of 0.5 becomes {20, 10, 20, 40}.
    if (FillsFrame(place) && IsCentred(place)) return FitIntoFrame(place.width / place.height * stretch);
    const float width = float(place.width * stretch);
    return {place.x + (place.width - width) / 2, place.y, width, place.height};
}

// Returns the place of a picture after the aspect ratio of the frame was divided by `stretch`. The picture
// remains whole, and usually returns to its former place if the frame does.
FloatRect PlaceInOtherFrame(const FloatRect& place, double stretch)
{
    if (FillsFrame(place) && (place.IsEmpty() || IsCentred(place))) return KeepShape(place, stretch);
    // The longer side keeps its percentage. From 16:9 to 1:1, the stretch is 1.78, so 50 by 50
    // becomes 50 by 28.1.
    const double shape = place.width / place.height * stretch;
    const float side = std::max(place.width, place.height);
    const float width = float(shape > 1 ? side : side * shape),
                height = float(shape > 1 ? side / shape : side);
    // For example, what is in a corner stays there.
    const auto startOf = [](float start, float size, float sizeNow) {
        // Without free room, there is no share of it to keep, and a size of 100 would make the
        // divisor below 0. The centre stays instead.
        if (size >= 100) return start + (size - sizeNow) / 2;
        // Keeps the share of the free room before the picture, and the share of the picture that
        // is outside the frame. A start of 50 with a size of 50 uses all the room, so at a size of
        // 28.1 it becomes 71.9 and still touches the edge.
        const float room = 100 - size, inside = std::clamp(start, 0.0f, room);
        return inside / room * (100 - sizeNow) + (start - inside) / size * sizeNow;
    };
    return {startOf(place.x, place.width, width), startOf(place.y, place.height, height), width, height};
}

void Stretch(const Sequence& sequence, int track, TimelineItem& item, double stretch, const auto& placeAfter)
{
    FloatRect& place = item.pictureProps.placement;
    // Above the first video track, an empty place is the default overlay. KeepShape would take it
    // for the whole frame and enlarge the clip.
    const bool isPlaced = track == sequence.FirstTrackOfType(TrackType::Video) || !place.IsEmpty();
    if (item.itemKind != ItemKind::Audio && isPlaced && std::abs(stretch - 1) >= LeastDifference)
        place = placeAfter(place, stretch);
}

} // namespace

FloatRect PlacementOf(const Sequence& sequence, int track, const TimelineItem& item)
{
    if (!item.pictureProps.placement.IsEmpty()) return item.pictureProps.placement;
    return track == sequence.FirstTrackOfType(TrackType::Video) ? WholeFrame : UnplacedOverlay;
}

ShownPlace::ShownPlace(const Sequence& sequence, int track, const TimelineItem& item)
    : place(PlacementOf(sequence, track, item)), shape(ShapeOf(sequence.videoFormat))
{
    // Names every member, because callouts must follow each change that moves the picture.
    const auto& [motion, mask, keyColor, keyLevel, shadow, border, turns, isFlippedAcross, isFlippedDown] =
        item.pictureSettings;
    flipHorizontal = isFlippedAcross != 0;
    flipVertical = isFlippedDown != 0;
    quarterTurns = turns >= 0 && turns <= 3 ? turns : 0;
    // Only turns need the shape. Without them, a fixed 1 lets places compare as equal in frames of
    // different shapes. An unknown shape of 0 would be a divisor in TurnClockwise.
    if (quarterTurns == 0 || shape <= 0) shape = 1;
}

// Turns by 90 degrees around (0, 0). This exchanges width and height in pixels.
static void TurnClockwise(double& x, double& y, double shape)
{
    // In a 2:1 frame, a point 10 percent to the right of the centre gets 20 percent below it,
    // which is the same distance in pixels. The new y is computed from the old x before x changes.
    x = -std::exchange(y, x * shape) / shape;
}

ShownPlace::Point ShownPlace::ToFrame(Point point) const
{
    // Coordinates are relative to the centre, which flips and turns leave in place. ToPicture must
    // undo these steps in reverse order.
    double x = (flipHorizontal ? 50 - point.x : point.x - 50) * place.width / 100,
           y = (flipVertical ? 50 - point.y : point.y - 50) * place.height / 100;
    for (int turns = 0; turns < quarterTurns; ++turns) TurnClockwise(x, y, shape);
    return {place.x + place.width / 2. + x, place.y + place.height / 2. + y};
}

ShownPlace::Point ShownPlace::ToPicture(Point point) const
{
    double x = point.x - place.x - place.width / 2., y = point.y - place.y - place.height / 2.;
    // Completes the circle instead of turning back: after one turn, three more follow.
    for (int turns = quarterTurns; turns % 4; ++turns) TurnClockwise(x, y, shape);
    x *= 100.0 / place.width;
    y *= 100.0 / place.height;
    return {flipHorizontal ? 50 - x : 50 + x, flipVertical ? 50 - y : 50 + y};
}

// Moves two opposite corners.
FloatRect ShownPlace::Converted(const FloatRect& rect, const auto& convert)
{
    // Edges stay parallel to the frame, so two corners are enough. Flips and turns can exchange
    // them, hence the minimum and the absolute differences.
    const Point from = convert(Point{rect.x, rect.y}),
                to = convert(Point{double(rect.x) + rect.width, double(rect.y) + rect.height});
    return {float(std::min(from.x, to.x)), float(std::min(from.y, to.y)), float(std::abs(to.x - from.x)),
            float(std::abs(to.y - from.y))};
}

bool ShownPlace::Covers(FloatPoint point) const
{
    const auto [x, y] = ToPicture(Point{point.x, point.y});
    return x >= 0 && x <= 100 && y >= 0 && y <= 100;
}

FloatRect ShownPlace::ToFrame(const FloatRect& part) const
{
    return Converted(part, [this](Point point) { return ToFrame(point); });
}

FloatRect ShownPlace::ToPicture(const FloatRect& rect) const
{
    return Converted(rect, [this](Point point) { return ToPicture(point); });
}

FloatRect ShownPlace::MovedTo(const ShownPlace& now, const FloatRect& rect) const
{
    return Converted(rect, [&](Point point) { return now.ToFrame(ToPicture(point)); });
}

void PlaceNewClip(const Sequence& sequence, int track, TimelineItem& item)
{
    if (item.itemKind == ItemKind::Audio) return;
    FloatRect& place = item.pictureProps.placement;
    const double frame = ShapeOf(sequence.videoFormat), own = ShapeOf(item.videoInfo);
    // If a size is unknown, the clip is treated as having the shape of the frame.
    const double shape = frame > 0 && own > 0 ? own / frame : 1;
    if (track == sequence.FirstTrackOfType(TrackType::Video))
        place = FitIntoFrame(shape);
    else
        place = FitInto(OverlayPlacement, shape);
}

void FitAboveFirstTrack(TimelineItem& item)
{
    FloatRect& place = item.pictureProps.placement;
    // A clip at {12.5, 0, 75, 100} gets {27.5, 20, 45, 60}. Smaller ones keep their place.
    if (FillsFrame(place))
        place = FitInto(OverlayPlacement, place.IsEmpty() ? 1 : place.width / place.height);
}

void FitOnFirstTrack(TimelineItem& item)
{
    FloatRect& place = item.pictureProps.placement;
    // For example, {20, 35, 60, 30} has a ratio of 2 and becomes {0, 25, 100, 50}.
    place = FitIntoFrame(place.IsEmpty() ? 1 : place.width / place.height);
}

void KeepShapeOfCrop(const Sequence& sequence, int track, TimelineItem& item, const FloatRect& cropBefore)
{
    const auto shapeOf = [](const FloatRect& crop) {
        return crop.IsEmpty() ? 1 : double(crop.width) / crop.height;
    };
    // If the left half of an uncropped picture remains, the stretch is 0.5, and a clip that filled
    // the frame gets {25, 0, 50, 100}.
    Stretch(sequence, track, item, shapeOf(item.pictureProps.crop) / shapeOf(cropBefore), KeepShape);
}

void KeepShapeOfSource(const Sequence& sequence, int track, TimelineItem& item, const VideoStreamInfo& before)
{
    const double old = ShapeOf(before), now = ShapeOf(item.videoInfo);
    if (old > 0 && now > 0) Stretch(sequence, track, item, now / old, KeepShape);
}

bool IsWholeFrame(const FloatRect& place)
{
    // Compares areas: 100 by 98 is too small. Unlike in FillsFrame, one full side isn't enough.
    return place.width * place.height >= 99 * 99;
}

void SwapTracks(Sequence& sequence, int track, int other)
{
    const auto isVideo = [&](int index) { return sequence.tracks[index].trackType == TrackType::Video; };
    for (const int index : {track, other}) {
        Track& row = sequence.tracks[index];
        // The tracks of a new project have no id, but callouts need those of all video tracks except the main
        // one.
        if (isVideo(track) && isVideo(other) && row.trackId.empty()) row.trackId = NewRecordId();
        // Stores the default places before the swap, because an empty one would mean something
        // else on the other track.
        for (TimelineItem& item : row.items)
            if (item.itemKind != ItemKind::Audio)
                item.pictureProps.placement = PlacementOf(sequence, index, item);
    }
    std::swap(sequence.tracks[track], sequence.tracks[other]);
}

void ChangeVideoFormat(Sequence& sequence, const VideoStreamInfo& format)
{
    // The old shape must be read before the format is replaced. The factor is its inverse change,
    // because in a narrower frame the same picture takes up a larger share of the width.
    const double before = ShapeOf(sequence.videoFormat), after = ShapeOf(format);
    sequence.videoFormat = format;
    if (before <= 0 || after <= 0) return;
    for (int track = 0; track < sequence.TrackCount(); ++track)
        for (TimelineItem& item : sequence.tracks[track].items)
            Stretch(sequence, track, item, before / after, PlaceInOtherFrame);
}
