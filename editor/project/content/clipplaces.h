// Sets the places of clips in the frame, so that their pictures aren't distorted.
#pragma once

#include "editor/project/content/sequence.h"

// Returns the place of a clip on this track in percent of the frame, even if none was ever set.
FloatRect PlacementOf(const Sequence& sequence, int track, const TimelineItem& item);

// The place at which a clip appears in the frame after the flips and quarter turns of its style.
class ShownPlace
{
public:
    ShownPlace(const Sequence& sequence, int track, const TimelineItem& item);

    bool Covers(FloatPoint place) const;
    // Converts percentages of the clip's picture to those of the frame, and back.
    FloatRect ToFrame(const FloatRect& part) const;
    FloatRect ToPicture(const FloatRect& rect) const;
    // Returns the new place of what lies on the picture, if the picture is now at another place.
    FloatRect MovedTo(const ShownPlace& now, const FloatRect& rect) const;
    bool operator==(const ShownPlace&) const = default;

private:
    // With less precision, whole percentages would not remain whole.
    struct Point
    {
        double x, y;
    };
    Point ToFrame(Point point) const;
    Point ToPicture(Point point) const;
    static FloatRect Converted(const FloatRect& rect, const auto& convert);

    FloatRect place;
    int quarterTurns;
    bool flipHorizontal, flipVertical;
    double shape; // of the frame, if it matters
};

// Places a new clip in the centre of the frame, as large as possible without distortion. On the tracks above
// the first one, it gets only a part of the frame.
void PlaceNewClip(const Sequence& sequence, int track, TimelineItem& item);
// Reduces a clip that fills the frame, because above the first track it would hide what is below it.
void FitAboveFirstTrack(TimelineItem& item);
// Enlarges a clip from a track above until it fills the frame, because on the first track the user can't.
void FitOnFirstTrack(TimelineItem& item);
// Call it after the crop of a clip has changed. Adapts its place, so that the new part isn't distorted.
void KeepShapeOfCrop(const Sequence& sequence, int track, TimelineItem& item, const FloatRect& cropBefore);
// Call it after another file has replaced the source of a clip. `before` has the size of the old one.
void KeepShapeOfSource(const Sequence& sequence, int track, TimelineItem& item,
                       const VideoStreamInfo& before);
bool IsWholeFrame(const FloatRect& place);
// Exchanges two tracks. The clips keep their places, although only those of the first track fill the frame by
// default.
void SwapTracks(Sequence& sequence, int track, int other);

// Changes the format without distorting the existing clips. Call FollowFrame afterwards. Otherwise, pictures
// and callouts no longer cover what they hide.
void ChangeVideoFormat(Sequence& sequence, const VideoStreamInfo& format);
