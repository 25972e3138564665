#include "editor/project/renderitems.h"

RenderItems PrepareRenderItems(std::shared_ptr<const ProjectContent> content, int64_t positionMs)
{
    RenderItems prepared{std::move(content)};
    for (const Track& track : prepared.content->sequence.tracks) {
        std::vector<RenderItem> chain;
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
    changed.pictureProps = other.pictureProps;
    changed.pictureSettings = other.pictureSettings;
    return changed == other;
}

bool HasSameClips(const ProjectContent& one, const ProjectContent& other)
{
    const Sequence &film = one.sequence, &otherFilm = other.sequence;
    return one.GetDuration() == other.GetDuration() && film.videoFormat == otherFilm.videoFormat &&
           film.audioFormat == otherFilm.audioFormat &&
           std::ranges::equal(film.tracks, otherFilm.tracks, [](const Track& track, const Track& same) {
               // Names every member, so that a new one is compared if it changes the film.
               const auto& [id, type, name, locked, items, effects] = track;
               return type == same.trackType && std::ranges::equal(items, same.items, IsSameClip);
           });
}
