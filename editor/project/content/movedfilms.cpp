/*
 * Turns the shifts of an edit into the distance by which something at a given time has to move. A
 * MovedFilm gathers the shifts of one track and keeps pointers to them, so the list must outlive
 * it and be in chronological order for the binary search in LastUntil. MovedFilms also sorts the
 * edges of all shifts, between which one answer holds.
 */
#include "editor/project/content/movedfilms.h"

MovedFilm::MovedFilm(const ClipShifts& shifts, int track)
{
    for (const ClipShift& shift : shifts) {
        if (shift.fromTrack != track) continue;
        parts.push_back(&shift);
        if (shift.IsGap()) continue;
        endMs = std::max(endMs, shift.clip.EndMs());
        if (shift.toTrack == track) newEndMs = std::max(newEndMs, shift.now.endMs);
        isRemoved &= shift.toTrack < 0;
    }
}

// Returns the last part that begins at this time or earlier.
const ClipShift* MovedFilm::LastUntil(int64_t ms) const
{
    const auto next =
        std::ranges::upper_bound(parts, ms, {}, [](const ClipShift* part) { return part->clip.startMs; });
    return next == parts.begin() ? nullptr : next[-1];
}

const ClipShift* MovedFilm::PartAt(int64_t ms) const
{
    const ClipShift* const part = LastUntil(ms);
    return part && part->clip.Covers(ms) ? part : nullptr;
}

std::optional<int64_t> MovedFilm::ShiftAt(int64_t ms, int64_t& removedEndMs) const
{
    if (isRemoved) return 0;
    // With an old end of 9000 and a new one of 7000, the result is -2000. If the remaining clips
    // are all on other tracks, `newEndMs` is still 0 and nothing moves.
    if (ms >= endMs) return newEndMs > 0 ? newEndMs - endMs : 0;
    const ClipShift* const part = LastUntil(ms);
    if (!part) return 0;
    // A clip has moved into the gap after this part.
    if (ms >= part->clip.EndMs()) return part->now.endMs - part->clip.EndMs();
    removedEndMs = part->clip.EndMs();
    return part->ShiftAt(ms);
}

MovedFilms::MovedFilms(const Sequence& before, const Sequence& after, const ClipShifts& shifts)
    : films(before, after), shifts(shifts)
{
    for (const ClipShift& shift : shifts) edges.insert(edges.end(), {shift.clip.startMs, shift.clip.EndMs()});
    std::ranges::sort(edges);
}

int64_t MovedFilms::NextEdge(int64_t ms, int64_t limit) const
{
    const auto next = std::ranges::upper_bound(edges, ms);
    return next == edges.end() ? limit : std::min(*next, limit);
}
