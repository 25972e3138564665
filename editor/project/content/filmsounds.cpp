#include "editor/project/content/filmsounds.h"

#include <utility>

namespace {

bool AreOfOneFilm(const TimelineItem& film, const TimelineItem& sound)
{
    return film.itemKind == ItemKind::Video && sound.itemKind == ItemKind::Audio &&
           film.sourcePath == sound.sourcePath;
}

// Returns the part of the timeline in which the sound is synchronous with the pictures.
std::optional<TimeSpan> SharedSpan(const TimelineItem& film, const TimelineItem& sound)
{
    const TimeSpan shared{std::max(film.startMs, sound.startMs), std::min(film.EndMs(), sound.EndMs())};
    if (shared.startMs >= shared.endMs || !AreOfOneFilm(film, sound) ||
        film.SourceTimeAt(shared.startMs) != sound.PictureTimeAt(shared.startMs))
        return {};
    return shared;
}

// A part of a sound and its shift. Without a shift, it is removed together with its pictures.
struct Stretch
{
    TimeSpan span;
    std::optional<int64_t> shiftMs;
};

// Only splits a sound where its pictures were separated.
std::vector<Stretch> StretchesOf(const TimelineItem& sound, const std::vector<ClipShift>& shifts)
{
    std::vector<Stretch> stretches;
    int64_t reached = sound.startMs;
    const auto extend = [&](int64_t endMs, std::optional<int64_t> shiftMs) {
        if (endMs <= reached) return;
        if (stretches.empty() || stretches.back().shiftMs != shiftMs)
            stretches.push_back({{reached}, shiftMs});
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

// Removes the parts that move from the track and returns them with their new times.
std::vector<TimelineItem> LiftSounds(Track& track, const std::vector<ClipShift>& shifts)
{
    std::vector<TimelineItem> lifted;
    for (const TimelineItem& sound : std::exchange(track.items, {}))
        for (const auto& [span, shiftMs] : StretchesOf(sound, shifts)) {
            if (!shiftMs) continue;
            TimelineItem part = sound.Part(span.startMs, span.endMs);
            part.startMs += *shiftMs;
            (*shiftMs ? lifted : track.items).push_back(std::move(part));
        }
    return lifted;
}

// Returns the parts in chronological order.
std::vector<TimeSpan> SpansInSync(const Sequence& sequence, const TimelineItem& sound)
{
    std::vector<TimeSpan> spans;
    for (const Track& films : sequence.tracks) {
        // Only checks the films near the sound, because this runs for every sound at every repaint.
        auto film = std::ranges::upper_bound(films.items, sound.startMs, {}, &TimelineItem::EndMs);
        for (; film != films.items.end() && film->startMs < sound.EndMs(); ++film)
            if (const auto shared = SharedSpan(*film, sound)) spans.push_back(*shared);
    }
    std::ranges::sort(spans, {}, &TimeSpan::startMs);
    return spans;
}

bool ShowsPicturesOf(const Sequence& sequence, const TimelineItem& sound)
{
    const auto shows = [&](const TimelineItem& film) {
        return AreOfOneFilm(film, sound) && film.trimInMs < sound.PictureTimeAt(sound.EndMs()) &&
               sound.PictureTimeAt(sound.startMs) < film.SourceTimeAt(film.EndMs());
    };
    return std::ranges::any_of(sequence.tracks,
                               [&](const Track& films) { return std::ranges::any_of(films.items, shows); });
}

} // namespace

bool IsInSync(const Sequence& sequence, const TimelineItem& sound)
{
    return !SpansInSync(sequence, sound).empty();
}

bool IsOutOfSync(const Sequence& sequence, const TimelineItem& sound)
{
    if (sound.itemKind != ItemKind::Audio) return false;
    std::vector<TimeSpan> inSync = SpansInSync(sequence, sound);
    inSync.push_back({sound.EndMs(), sound.EndMs()});
    int64_t reached = sound.startMs;
    for (const TimeSpan& span : inSync) {
        if (reached < span.startMs && ShowsPicturesOf(sequence, sound.Part(reached, span.startMs)))
            return true;
        reached = std::max(reached, span.endMs);
    }
    return false;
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
