#include "editor/dialogs/pictures/clipscenes.h"

#include "editor/project/content/clipplaces.h"

namespace {

ProjectContent EmptyProjectLike(const Sequence& sequence)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.videoFormat = sequence.videoFormat;
    return content;
}

} // namespace

ProjectContent ClipAlone(const Sequence& sequence, TimelineItem clip)
{
    const FloatRect place = clip.pictureProps.placement;
    clip.pictureProps.placement = {};
    clip.pictureProps.transparency = 0;
    clip.pictureSettings = {};
    clip.itemTransition.reset();
    ProjectContent content = EmptyProjectLike(sequence);
    if (VideoStreamInfo& frame = content.sequence.videoFormat; !place.IsEmpty()) {
        frame.width = std::max(1, Truncated(frame.width * place.width / 100));
        frame.height = std::max(1, Truncated(frame.height * place.height / 100));
    }
    content.sequence.tracks[0].items = {std::move(clip)};
    return content;
}

ProjectContent ClipAloneAt(const Sequence& sequence, int track, int64_t ms)
{
    const TimelineItem* clip = sequence.GetTrack(track) ? sequence.tracks[track].FindItemAt(ms) : nullptr;
    return clip ? ClipAlone(sequence, *clip) : EmptyProjectLike(sequence);
}

ProjectContent ClipInFrameAt(const Sequence& sequence, int track, int64_t ms)
{
    ProjectContent content = EmptyProjectLike(sequence);
    if (const TimelineItem* clip = sequence.tracks[track].FindItemAt(ms)) {
        TimelineItem& shown = content.sequence.tracks[0].items.emplace_back(*clip);
        shown.pictureProps.placement = PlacementOf(sequence, track, *clip);
        shown.itemTransition.reset();
    }
    return content;
}
