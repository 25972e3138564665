#include "editor/project/content/filmsounds.h"

namespace {

bool PlaySameStretch(const TimelineItem& film, const TimelineItem& sound)
{
    return film.itemKind == ItemKind::Video && sound.itemKind == ItemKind::Audio &&
           film.trimInMs < sound.trimInMs + sound.lengthMs &&
           sound.trimInMs < film.trimInMs + film.lengthMs && film.sourcePath == sound.sourcePath;
}

bool HasFilmInStep(const Track& films, const TimelineItem& sound)
{
    // Every repaint asks this of every sound: only the films at its time are looked at.
    auto film = std::ranges::upper_bound(films.items, sound.startMs, {}, &TimelineItem::EndMs);
    for (; film != films.items.end() && film->startMs < sound.EndMs(); ++film)
        if (film->SourceTimeAt(0) == sound.SourceTimeAt(0) && PlaySameStretch(*film, sound)) return true;
    return false;
}

} // namespace

bool IsInStep(const Sequence& sequence, const TimelineItem& sound)
{
    return std::ranges::any_of(sequence.tracks,
                               [&](const Track& films) { return HasFilmInStep(films, sound); });
}

bool IsOutOfStep(const Sequence& sequence, const TimelineItem& sound)
{
    const auto showsIt = [&](const Track& films) {
        return std::ranges::any_of(films.items, [&](auto& film) { return PlaySameStretch(film, sound); });
    };
    return sound.itemKind == ItemKind::Audio && !IsInStep(sequence, sound) &&
           std::ranges::any_of(sequence.tracks, showsIt);
}

void CloseSoundsOver(Sequence& sequence, int filmTrack, int64_t startMs, int64_t endMs)
{
    const auto isOwn = [&](const TimelineItem& sound) {
        return HasFilmInStep(sequence.tracks[filmTrack], sound);
    };
    for (Track& sounds : sequence.tracks) {
        if (sounds.locked || !sounds.Takes(ItemKind::Audio)) continue;
        for (const int64_t ms : {startMs, endMs})
            if (const TimelineItem* sound = sounds.FindItemAt(ms); sound && isOwn(*sound)) sounds.SplitAt(ms);
        std::erase_if(sounds.items, [&](const TimelineItem& sound) {
            return sound.startMs >= startMs && sound.EndMs() <= endMs && isOwn(sound);
        });
        const auto later = std::ranges::find_if(
            sounds.items, [&](const TimelineItem& sound) { return sound.startMs >= endMs && isOwn(sound); });
        if (later == sounds.items.end()) continue;
        const int index = int(later - sounds.items.begin());
        const int64_t room = later->startMs - (index > 0 ? sounds.items[index - 1].EndMs() : 0);
        sounds.ShiftFrom(index, -std::min(room, endMs - startMs));
    }
}
