// Tells where an edit has moved the pictures of the video tracks. It compares the clips before and after the
// edit by their identities, so it works for every command. Everything that lies on pictures asks here, and
// follows them (followers.h).
//
// If no clip is left on the main track, everything on it stays where it is. Then the map says that there has
// been no clip, but only black.
#pragma once

#include <span>
#include <vector>

#include "editor/project/content/shownpictures.h"

// A clip before the edit, or a part of one that the edit has not divided, or the time between two clips.
struct MovedPart
{
    bool IsRemoved() const { return toTrack < 0; }
    int64_t ShiftMs() const { return now.startMs - before.startMs; }
    // Returns which part of a time span lies on this part.
    TimeSpan CommonWith(TimeSpan span) const { return span.CommonWith({before.startMs, before.EndMs()}); }

    int fromTrack = -1, toTrack = -1;
    ClipTimes before;
    ClipTimes now; // A still picture may have got longer. A removed part is empty and stands for the cut.
};

class PictureMap
{
public:
    using Parts = std::vector<MovedPart>;

    PictureMap(const Sequence& before, const Sequence& after);
    // For a copy: only the pictures of the clip `copied` still exist. They are now those of the clip `put`.
    PictureMap(const Sequence& source, const TimelineItem& copied, const Sequence& after, const Element& put);

    // The parts of a video track in chronological order. They cover all times, and the last one is the time
    // after the last clip. What lies there follows the end of that clip.
    const Parts& On(int track) const { return tracks[track]; }
    // Returns those that this span touches.
    std::span<const MovedPart> During(int track, TimeSpan span) const;
    // Returns the end of the last clip before the edit.
    int64_t EndOf(int track) const { return tracks[track].back().before.startMs; }
    // Returns the next time at which a part of any track ends.
    int64_t NextEdge(int64_t ms) const;
    // Returns whether a clip that was already on the track is now between these times.
    bool HasOldClip(int track, TimeSpan between) const;
    // Another frame rate of the project also changes which pictures of a clip are shown.
    bool HasMoved(const MovedPart& part) const;
    // Returns whether the edit has put a clip on another track.
    bool ChangesTracks() const;
    // Returns whether the edit may have moved pictures during this span. Most edits leave most of a project.
    bool MayHaveMoved(TimeSpan span) const
    {
        return span.startMs < moved.endMs && moved.startMs < span.endMs;
    }

    struct MovedSpan
    {
        TimeSpan now; // empty if none of its pictures is left
        ExactEdges exact;
    };
    // Returns the new time of what lies on the pictures of a part during this span. `isCover` says whether it
    // hides something, so that it must also be on pictures beside its own that nobody has seen.
    MovedSpan Follow(const MovedPart& part, TimeSpan span, const ExactEdges& exact, bool isCover) const;
    // Returns the part to which a moment belongs. Quizzes are often at the end of a project, so where a gap
    // begins, that is the clip before it.
    const MovedPart& PartAt(int track, int64_t ms) const;
    // Returns the new time of a moment. If its picture was removed, that is the cut.
    int64_t Follow(int track, int64_t ms) const;
    // Returns the time of the first frame that has shown the part before the edit.
    int64_t FirstFrameOf(const MovedPart& part) const
    {
        return ShownPictures(before, part.before).FirstTime() / 1000;
    }

    // Replaces the clips of a track that have followed those of another one. They are in chronological order.
    void Replace(int track, const Parts& clips, const Track& after);

private:
    const FrameClock before, now;
    std::vector<Parts> tracks;            // empty if it isn't a video track
    TimeSpan moved{.startMs = INT64_MAX}; // from the first to the last moved part
};
