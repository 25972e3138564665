/*
 * Follows one clip through the states of a project by comparing its track before and after a
 * change. The place in each state is remembered beside a weak pointer, so undo and redo return to
 * a known place, and only a new state needs the comparison. `clip` is valid only together with
 * `state`, so Follow replaces both.
 */
#include "editor/timeline/cutclip.h"

namespace {

// Leaves out startMs, so a clip that an edit has only shifted still matches.
bool IsSameClip(const TimelineItem& clip, const TimelineItem& other)
{
    return clip.sourcePath == other.sourcePath && clip.trimInMs == other.trimInMs &&
           clip.lengthMs == other.lengthMs;
}

bool IsFirstPart(const TimelineItem& part, const TimelineItem& clip)
{
    return part.sourcePath == clip.sourcePath && part.trimInMs == clip.trimInMs &&
           part.startMs == clip.startMs && part.lengthMs < clip.lengthMs;
}

// Finds a clip after an edit that has changed only a part of the track. Returns -1 if it was removed, and the
// first part if it was divided.
int FindClip(const std::vector<TimelineItem>& before, int index, const std::vector<TimelineItem>& now)
{
    const auto firstChanged = std::ranges::mismatch(before, now, IsSameClip);
    const int begin = int(firstChanged.in1 - before.begin());
    if (index < begin) return index;
    int end = int(before.size()), endNow = int(now.size());
    while (end > begin && endNow > begin && IsSameClip(before[end - 1], now[endNow - 1])) --end, --endNow;
    // Clips behind the change move by the difference in number. If end is 3 and endNow is 4, index
    // 4 becomes 5.
    if (index >= end) return index + endNow - end;
    for (int i = begin; i < endNow; ++i)
        if (IsSameClip(before[index], now[i])) return i;
    // A clip of 10000 ms that is split at 4000 is found here by its unchanged start and trim and
    // its shorter length.
    for (int i = begin; i < endNow; ++i)
        if (IsFirstPart(now[i], before[index])) return i;
    // The clip may have got another length.
    const bool isInPlace = end == endNow && before[index].sourcePath == now[index].sourcePath;
    return isInPlace ? index : -1;
}

} // namespace

Element CutClip::FindIn(const ProjectContent& content) const
{
    const int track = clip ? content.FindTrack(clip.track, *state) : -1;
    if (track < 0) return {};
    const int index =
        FindClip(state->sequence.tracks[clip.track].items, clip.index, content.sequence.tracks[track].items);
    return index < 0 ? Element{} : Element{ElementKind::Item, index, track};
}

void CutClip::Amend(const std::function<void(ProjectContent&)>& amend)
{
    // Changes a copy, because the state is const and may be shared.
    const auto amended = std::make_shared<ProjectContent>(*state);
    amend(*amended);
    state = amended;
}

void CutClip::Follow(const State& now)
{
    const auto known = std::ranges::find_if(places, [&](auto& place) { return place.first.lock() == now; });
    // Passes a copy of the place, because the other Follow erases this entry from `places` before
    // it uses its argument.
    Follow(now, known == places.end() ? FindIn(*now) : Element(known->second));
}

void CutClip::Follow(const State& now, const Element& place)
{
    std::erase_if(places, [&](auto& other) { return other.first.expired() || other.first.lock() == now; });
    places.push_back({now, place});
    clip = place;
    state = now;
}
