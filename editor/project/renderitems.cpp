/*
 * Collects the clips that playback has to read from a position on, and tells whether an edit
 * leaves them the same. PrepareRenderItems keeps the content alive and lists pointers into it,
 * while HasSameClips compares two contents track by track.
 */
#include "editor/project/renderitems.h"

RenderItems PrepareRenderItems(std::shared_ptr<const ProjectContent> content, int64_t positionMs)
{
    RenderItems prepared{std::move(content)};
    for (const Track& track : prepared.content->sequence.tracks) {
        std::vector<RenderItem> chain;
        // A clip from 1000 to 5000 ms begins at 3000 for a position of 3000, and is left out at
        // 5000.
        for (const TimelineItem& item : track.items)
            if (positionMs < item.EndMs() && track.Takes(item.itemKind))
                chain.push_back({&track, &item, std::max(item.startMs, positionMs)});
        if (!chain.empty()) prepared.chains.push_back(std::move(chain));
    }
    return prepared;
}

static bool IsSameClip(const TimelineItem& one, const TimelineItem& other)
{
    if (one == other) return true; // most are, and a copy takes longer
    TimelineItem changed = one;
    // Takes over the picture settings, so that a difference in them alone doesn't count.
    changed.pictureProps = other.pictureProps;
    changed.pictureSettings = other.pictureSettings;
    return changed == other;
}

bool HasSameClips(const ProjectContent& one, const ProjectContent& other)
{
    const Sequence &sequence = one.sequence, &otherSequence = other.sequence;
    return one.GetDuration() == other.GetDuration() && sequence.videoFormat == otherSequence.videoFormat &&
           sequence.audioFormat == otherSequence.audioFormat &&
           std::ranges::equal(
               sequence.tracks, otherSequence.tracks, [](const Track& track, const Track& same) {
                   // Names every member, so that a new one is compared if it changes what is shown or heard.
                   const auto& [id, type, name, locked, items, effects] = track;
                   // Tracks are paired by their place. Their ids, names, locks and effects don't
                   // count.
                   return type == same.trackType && std::ranges::equal(items, same.items, IsSameClip);
               });
}
