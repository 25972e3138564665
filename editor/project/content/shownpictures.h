// Decides which pictures a record is on: from the picture that the film shows where the record begins to the
// last one that it shows before the record ends. The preview, exports at any frame rate, transitions and all
// edits ask here.
//
// Clips may start between two frames of the film, and their own frame rates may differ from that of the film.
// So after a clip was moved, the film may show other pictures of it. A film with fewer frames than a clip
// skips pictures. If they are next to a picture with a record, they have it, too, because nobody has seen
// them without it: a password may appear in such a picture first.
#pragma once

#include <optional>

#include "editor/project/content/cliptimes.h"
#include "editor/project/content/frameclock.h"

// Tells which records a picture has.
struct RecordTime
{
    // Returns the time at which the edge of a record takes effect.
    int64_t EdgeAt(int64_t edgeMs, int64_t exactMs) const
    {
        const bool isBetweenFrames = edgeMs > skipped.startMs && edgeMs <= skipped.endMs;
        return isBetweenFrames && edgeMs != exactMs ? wholeEdgeMs : edgeMs;
    }

    int64_t ms = 0; // The picture has all records that cover this time.
    // If the film skips the picture: the time between the frames beside it, and where edges in between take
    // effect.
    TimeSpan skipped;
    int64_t wholeEdgeMs = -1;
    bool isBeforeFrame = false; // Records that begin with the next frame are also on the picture.
};

// The frames of a film during which a clip is visible, and the pictures that they show. Times in microseconds
// are on the timeline.
class ShownPictures
{
public:
    ShownPictures(const FrameClock& film, const ClipTimes& clip);

    bool IsEmpty() const { return firstFrame >= endFrame; }
    // Returns the time of the first picture that the film shows.
    int64_t FirstTime() const { return IsEmpty() ? clip.startMs * 1000 : film.TimeOf(firstFrame); }
    // Converts a time to the time in the source, in microseconds, at which its picture is read.
    int64_t SourceTime(int64_t time) const;
    RecordTime RecordsAt(int64_t time) const;

    // Returns whether a record with this span is on any picture.
    bool IsTouchedBy(TimeSpan span) const;
    // Returns where the edge of a record takes effect if it isn't exact: at the next frame, or at the start
    // of the clip if there is no frame before.
    int64_t WholeEdge(int64_t ms) const;
    // These functions return the time on this clip that corresponds to a time on the same clip before an
    // edit. It is the start or the end of a record, or that of a record without a duration. `withSkipped`
    // includes the pictures that the film has skipped before the start.
    int64_t FollowStart(const ShownPictures& before, int64_t ms, bool withSkipped) const;
    int64_t FollowEnd(const ShownPictures& before, int64_t ms) const;
    int64_t FollowPoint(const ShownPictures& before, int64_t ms) const;

    // Returns how much time after and before a cut the two parts must not show, because it belongs to
    // pictures of the other part. Returns nothing if the film shows only pictures of one part.
    std::optional<TimeSpan> HiddenAround(int64_t cutMs) const;

private:
    int64_t RecordMsOf(int64_t frame) const;
    int64_t FrameOn(int64_t ms) const;
    int64_t PictureAt(int64_t time) const;
    int64_t PictureOf(int64_t frame) const;
    int64_t StartOf(int64_t picture) const;
    int64_t FrameShowing(int64_t picture) const;
    int64_t PictureAfter(int64_t ms, int64_t frame, bool withSkipped) const;
    int64_t FollowEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore, bool withSkipped) const;
    int64_t FollowUnevenEdge(const ShownPictures& before, int64_t ms, int64_t frameBefore) const;

    const FrameClock film;
    const ClipTimes clip;
    std::optional<FrameClock> pictures; // missing if the clip has only one picture
    int64_t firstFrame, endFrame;
};

// Returns the complete time of a record, with the lead-in and lead-out of an effect.
template<class Record>
TimeSpan SpanOf(const Record& record)
{
    if constexpr (requires { record.leadMs; })
        return {record.startMs - record.leadMs, record.startMs + record.durationMs + record.tailMs};
    else
        return {record.startMs, record.startMs + record.durationMs};
}

// Returns whether it hides something. A caption without a text is only a box.
bool IsCover(const EffectEntry& effect);
bool IsCover(const CalloutItem& callout);
bool IsCover(const CaptionItem& caption);

template<class Record>
bool HideTheSamePlace(const Record& record, const Record& next)
{
    if constexpr (requires { record.effectId; })
        return record.rect == next.rect && record.params == next.params;
    else if constexpr (requires { record.rect; })
        return record.rect == next.rect;
    else
        return record.style.displayRect == next.style.displayRect;
}

// Returns whether the next record is of the same kind and begins where this one ends. Then it isn't on
// skipped pictures, because both would be visible there. But if something scrolls away under a cover and the
// next one is at its new place, the skipped pictures need both.
template<class Record>
bool IsContinuedBy(const Record& record, const Record& next)
{
    if constexpr (requires { record.effectId; })
        if (record.effectId != next.effectId) return false;
    const int64_t cutMs = SpanOf(next).startMs;
    return SpanOf(record).endMs == cutMs &&
           (record.exactEdges.endMs == cutMs) == (next.exactEdges.startMs == cutMs) &&
           (!IsCover(next) || (IsCover(record) && HideTheSamePlace(record, next)));
}

template<class Record>
bool ContinuesAnother(const std::vector<Record>& records, const Record& record)
{
    return std::ranges::any_of(records, [&](const Record& other) { return IsContinuedBy(other, record); });
}

template<class Record>
bool IsOn(const RecordTime& time, const std::vector<Record>& records, const Record& record)
{
    if (time.wholeEdgeMs < 0 || record.startMs < 0) return record.Covers(time.ms);
    const TimeSpan span = SpanOf(record);
    const int64_t startMs = time.EdgeAt(span.startMs, record.exactEdges.startMs);
    return time.ms < time.EdgeAt(span.endMs, record.exactEdges.endMs) &&
           (startMs <= time.ms ||
            (time.isBeforeFrame && startMs == time.wholeEdgeMs && !ContinuesAnother(records, record)));
}

// Returns which records that belong to the pictures of a track are visible at a time in microseconds.
RecordTime RecordsAt(const Sequence& sequence, int track, int64_t time);

// Returns the time, in microseconds, at which a frame is composed. A film with another frame rate than the
// project has frames between those of the preview. If a clip begins or ends there above another one, or only
// there, it is the time of the preview's frame. The same applies if a callout or a caption begins or ends
// there over other clips than those of its own track, because it only follows their pictures. Otherwise a
// picture that is covered in the preview could be visible.
int64_t TimeToCompose(const ProjectContent& content, int64_t time);

// If another clip directly follows this one, returns the time at which the film shows its first picture. A
// transition leads there.
std::optional<int64_t> FirstTimeOfNext(const Sequence& sequence, int track, int item);

// Splits a clip like Track::SplitAt, but not if the film would show nothing of one part. Each picture then
// belongs to only one of the parts, even if the cut is in the middle of it, so that neither shows a picture
// of the other one after it was moved. Sounds are split anywhere.
int SplitBetweenPictures(Sequence& sequence, int track, int64_t ms);
