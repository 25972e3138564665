#include "editor/project/content/filmsounds.h"

#include <utility>

namespace {

bool PlaySameStretch(const TimelineItem& film, const TimelineItem& sound)
{
    return film.itemKind == ItemKind::Video && sound.itemKind == ItemKind::Audio &&
           film.trimInMs < sound.trimInMs + sound.lengthMs &&
           sound.trimInMs < film.trimInMs + film.lengthMs && film.sourcePath == sound.sourcePath;
}

// Empty unless the two are in step.
std::optional<TimeSpan> SharedSpan(const TimelineItem& film, const TimelineItem& sound)
{
    if (film.SourceTimeAt(0) != sound.SourceTimeAt(0) || !PlaySameStretch(film, sound)) return {};
    return TimeSpan{std::max(film.startMs, sound.startMs), std::min(film.EndMs(), sound.EndMs())};
}

// A stretch of a sound, and how far it moves; it goes when it has no way.
struct Stretch
{
    TimeSpan span;
    std::optional<int64_t> wayMs;
};

// As few as there can be: a sound is split only where its pictures part.
std::vector<Stretch> StretchesOf(const TimelineItem& sound, const std::vector<ClipShift>& shifts)
{
    std::vector<Stretch> stretches;
    int64_t reached = sound.startMs;
    const auto extend = [&](int64_t endMs, std::optional<int64_t> wayMs) {
        if (endMs <= reached) return;
        if (stretches.empty() || stretches.back().wayMs != wayMs) stretches.push_back({{reached}, wayMs});
        reached = stretches.back().span.endMs = endMs;
    };
    for (const ClipShift& shift : shifts) {
        const auto shared = SharedSpan(shift.clip, sound);
        if (!shared) continue;
        extend(shared->startMs, 0);
        extend(shared->endMs,
               shift.toTrack < 0 ? std::nullopt : std::optional(shift.now.startMs - shift.clip.startMs));
    }
    extend(sound.EndMs(), 0);
    return stretches;
}

// Takes what moves off the track, and returns it with its new times.
std::vector<TimelineItem> LiftSounds(Track& track, const std::vector<ClipShift>& shifts)
{
    std::vector<TimelineItem> lifted;
    for (const TimelineItem& sound : std::exchange(track.items, {}))
        for (const auto& [span, wayMs] : StretchesOf(sound, shifts)) {
            if (!wayMs) continue;
            TimelineItem part = sound.Part(span.startMs, span.endMs);
            part.startMs += *wayMs;
            (*wayMs ? lifted : track.items).push_back(std::move(part));
        }
    return lifted;
}

bool HasFilmInStep(const Track& films, const TimelineItem& sound)
{
    // Every repaint asks this of every sound: only the films at its time are looked at.
    auto film = std::ranges::upper_bound(films.items, sound.startMs, {}, &TimelineItem::EndMs);
    for (; film != films.items.end() && film->startMs < sound.EndMs(); ++film)
        if (SharedSpan(*film, sound)) return true;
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

std::vector<TimelineItem> SoundsOf(const Sequence& sequence, const TimelineItem& film)
{
    std::vector<TimelineItem> sounds;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& sound : track.items)
            if (const auto shared = SharedSpan(film, sound))
                sounds.emplace_back(sound.Part(shared->startMs, shared->endMs)).startMs -= film.startMs;
    return sounds;
}

bool TakeSoundsAlong(Sequence& sequence, const std::vector<ClipShift>& shifts,
                     std::vector<TimelineItem> brought, int64_t broughtMs)
{
    std::vector<TimelineItem> unplaced = std::move(brought);
    for (TimelineItem& sound : unplaced) sound.startMs += broughtMs;
    for (Track& track : sequence.tracks) {
        if (track.locked || !track.Takes(ItemKind::Audio)) continue;
        for (TimelineItem& sound : LiftSounds(track, shifts))
            if (track.HasRoom(sound.startMs, sound.lengthMs))
                track.InsertItemAtStart(std::move(sound), 0);
            else
                unplaced.push_back(std::move(sound));
    }
    return std::ranges::all_of(unplaced, [&](const TimelineItem& sound) { return sequence.AddSound(sound); });
}
