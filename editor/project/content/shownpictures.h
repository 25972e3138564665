// Decides which pictures a record is on: from the picture that the project shows where the record begins to
// the last one that it shows before the record ends. The preview and all edits ask here.
//
// Clips may start between two frames of the project, and their own frame rates may differ from that of the
// project. So after a clip was moved, the project may show other pictures of it. Those that it skipped
// before, next to a picture that is covered, are also covered: a password may appear in such a picture first.
#pragma once

#include <optional>

#include "editor/project/content/cliptimes.h"
#include "editor/project/content/frameclock.h"

// The frames of a project during which a clip is visible, and the pictures that they show. Times in
// microseconds are on the timeline.
class ShownPictures
{
public:
    ShownPictures(const FrameClock& clock, const ClipTimes& clip);

    bool IsEmpty() const { return firstFrame >= endFrame; }
    // Returns the time of the first picture that the project shows.
    int64_t FirstTime() const { return IsEmpty() ? clip.startMs * 1000 : clock.TimeOf(firstFrame); }
    // Converts a time to the time in the source, in microseconds, at which its picture is read.
    int64_t SourceTime(int64_t time) const;

    // Returns where the edge of a record takes effect if it isn't exact: at the next frame, or at the start
    // of the clip if there is no frame before.
    int64_t WholeEdge(int64_t ms) const;
    // These functions return the time on this clip that corresponds to a time on the same clip before an
    // edit. It is the start or the end of a record, or that of a record without a duration. `withSkipped`
    // includes the pictures that the project has skipped before the start.
    int64_t FollowStart(const ShownPictures& before, int64_t ms, bool withSkipped) const;
    int64_t FollowEnd(const ShownPictures& before, int64_t ms) const;
    int64_t FollowPoint(const ShownPictures& before, int64_t ms) const;

    // How much time the two parts of a divided clip must not show, because it belongs to pictures of the
    // other part.
    struct HiddenTimes
    {
        int64_t afterCutMs = 0, beforeCutMs = 0;
    };
    // Returns nothing if the project shows only pictures of one part.
    std::optional<HiddenTimes> HiddenAround(int64_t cutMs) const;

private:
    int64_t FrameOn(int64_t ms) const;
    int64_t PictureAt(int64_t time) const;
    int64_t PictureOf(int64_t frame) const;
    int64_t StartOf(int64_t picture) const;
    int64_t FrameShowing(int64_t picture) const;
    int64_t PictureAfter(int64_t ms, int64_t frame, bool withSkipped) const;
    int64_t FollowEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore, bool withSkipped) const;
    int64_t FollowUnevenEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore) const;

    const FrameClock clock;
    const ClipTimes clip;
    std::optional<FrameClock> pictures; // missing if the clip has only one picture
    int64_t firstFrame, endFrame;
};

// Returns whether it hides something. A caption without a text is only a box.
bool IsCover(const EffectEntry& effect);
bool IsCover(const CalloutItem& callout);
bool IsCover(const CaptionItem& caption);

// Returns the time, in milliseconds, at which to look for the records on the frame that a track shows at a
// time in microseconds.
int64_t RecordMsAt(const Sequence& sequence, int track, int64_t time);

// If another clip directly follows this one, returns the time at which the project shows its first picture. A
// transition leads there.
std::optional<int64_t> FirstTimeOfNext(const Sequence& sequence, int track, int item);

// Splits a clip like Track::SplitAt, but not if the project would show nothing of one part. Each picture then
// belongs to only one of the parts, even if the cut is in the middle of it, so that neither shows a picture
// of the other one after it was moved. Sounds are split anywhere.
int SplitBetweenPictures(Track& track, const FrameClock& clock, int64_t ms);
int SplitBetweenPictures(Sequence& sequence, int track, int64_t ms);
