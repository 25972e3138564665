/*
 * Builds, for each video track, a list of parts that say where the old pictures are now, and
 * answers questions about times from it. The constructors sort the clips after the edit by
 * identity and place in the source. AddParts matches each old clip with them, and WithGaps adds
 * the time between the clips and after the last one. Replace stores such a list and widens
 * `moved`. The searches rely on parts that follow each other without holes up to Forever, so they
 * need the index of a video track.
 */
#include "editor/project/content/picturemap.h"

#include <optional>
#include <utility>

#include "editor/project/content/mainpictures.h"

namespace {

constexpr int64_t Forever = 10'000'000'000; // longer than any project, and its microseconds fit into 64 bits

// A clip after the edit, with the identity that it had before.
struct PlacedClip
{
    // The pieces of a divided clip share an identity, so this order puts them next to each other
    // as they follow in the source.
    auto Order() const { return std::pair(identity, clip->trimInMs); }

    uint64_t identity;
    int track;
    const TimelineItem* clip;
};

// Adds the parts of a clip. `placed` is in order.
void AddParts(PictureMap::Parts& parts, int track, const TimelineItem& clip,
              const std::vector<PlacedClip>& placed)
{
    const uint64_t identity = clip.identity.Number();
    // Added to a time in the source, this gives the old time on the timeline. For example, a clip
    // at 10000 with a trim of 2000 and a length of 6000 gives 8000. If pieces with the trims 2000
    // and 5000 and the lengths 1500 and 3000 are left, the parts are 10000 to 11500, a removed one
    // up to 13000, and 13000 to 16000.
    const int64_t toTimeline = clip.startMs - clip.trimInMs;
    int64_t reachedMs = clip.startMs;
    const auto add = [&](int64_t endMs, const PlacedClip* now) {
        endMs = std::min(endMs, clip.EndMs());
        if (reachedMs >= endMs) return;
        MovedPart part{.fromTrack = track, .before = clip, .now = clip};
        if (now) {
            part.toTrack = now->track;
            part.before = part.now = *now->clip;
        }
        // The old times must be set after the assignment above, which has also put the new start
        // and length into `before`.
        part.before.startMs = reachedMs;
        part.before.lengthMs = endMs - reachedMs;
        parts.push_back(part);
        reachedMs = endMs;
    };
    for (auto now =
             std::ranges::lower_bound(placed, std::pair(identity, clip.trimInMs), {}, &PlacedClip::Order);
         now != placed.end() && now->identity == identity && reachedMs < clip.EndMs(); ++now) {
        const int64_t startMs = now->clip->trimInMs + toTimeline;
        // A piece that shows pictures already assigned to an earlier piece is skipped, so that the
        // parts don't overlap.
        if (startMs < reachedMs) continue;
        add(startMs, nullptr);
        // `before` ends with the old clip at the latest, but `now` keeps the full new length. A
        // still picture that grew from 5000 to 8000 gives a part with these two lengths.
        add(startMs + now->clip->lengthMs, &*now);
    }
    add(clip.EndMs(), nullptr);
}

PictureMap::Parts MovedPartsOf(const Sequence& before, int track, const std::vector<PlacedClip>& placed)
{
    PictureMap::Parts parts;
    parts.reserve(2 * before.tracks[track].items.size() + 1); // with the gaps
    for (const TimelineItem& clip : before.tracks[track].items) AddParts(parts, track, clip, placed);
    return parts;
}

// Returns the time without clips after this one, up to the next clip.
int64_t FreeAfter(const Track& track, int64_t ms)
{
    // A clip that begins exactly at this time leaves no free time, so the result is 0.
    const auto next = std::ranges::lower_bound(track.items, ms, {}, &TimelineItem::startMs);
    return (next == track.items.end() ? Forever : next->startMs) - ms;
}

// Adds the time between two clips. It stays behind the first one, which now ends at `clipEndMs`. If something
// was put there or that clip has gone, the rest stays before the second one, which now starts at
// `nextStartMs`.
void AddGap(PictureMap::Parts& parts, int track, const Track* after, TimeSpan gap,
            std::optional<int64_t> clipEndMs, std::optional<int64_t> nextStartMs)
{
    // Suppose that the gap was 5000 to 8000, the first clip now ends at 4000 and something new
    // begins at 5000. Then 1000 are free, and 5000 to 6000 moves to 4000. If the second clip now
    // starts at 9000, the other 2000 go to 7000, provided that there is room.
    if (gap.IsEmpty()) return;
    const auto add = [&](TimeSpan part, std::optional<int64_t> nowMs) {
        if (part.IsEmpty()) return;
        // The new time of a removed piece is provisional. PutRemovedPartsAtCuts replaces it.
        const TimeSpan now = nowMs ? TimeSpan{*nowMs, *nowMs + part.LengthMs()} : part;
        parts.push_back({track, nowMs ? track : -1, ClipTimes(part), ClipTimes(now)});
    };
    // `after` may be null, but then both optional times are empty, so it isn't used here or below.
    const int64_t freeMs = clipEndMs ? FreeAfter(*after, *clipEndMs) : 0;
    const TimeSpan rest{std::min(gap.startMs + freeMs, gap.endMs), gap.endMs};
    add({gap.startMs, rest.startMs}, clipEndMs);
    if (nextStartMs) *nextStartMs -= rest.LengthMs();
    // The rest must not begin before the end of the time that the first piece may have taken.
    const bool hasRoom = nextStartMs && *nextStartMs >= clipEndMs.value_or(0) + freeMs &&
                         after->HasRoom(*nextStartMs, rest.LengthMs());
    add(rest, hasRoom ? nextStartMs : std::nullopt);
}

// A removed part stands for the cut, where the next part of the track begins now.
void PutRemovedPartsAtCuts(PictureMap::Parts& parts, int track)
{
    // Goes backwards, so that each removed part finds the start of the next part that is still on
    // this track. If the middle one of three clips of 4000 is removed and the third now starts at
    // 4000, the removed one becomes 4000 to 4000. Parts on other tracks don't count.
    int64_t cutMs = 0;
    for (auto part = parts.rbegin(); part != parts.rend(); ++part)
        if (part->IsRemoved())
            part->now = ClipTimes({cutMs, cutMs});
        else if (part->toTrack == track)
            cutMs = part->now.startMs;
}

// Adds the time between the clips and after them. Without `after`, it is removed.
PictureMap::Parts WithGaps(const PictureMap::Parts& clips, int track, const Track* after)
{
    const auto timeIfHere = [&](const MovedPart& clip, int64_t ms) {
        return after && clip.toTrack == track ? std::optional(ms) : std::nullopt;
    };
    PictureMap::Parts parts;
    parts.reserve(2 * clips.size() + 1);
    int64_t endMs = 0, lastNowMs = 0;
    // The time before the first clip is handled like a gap behind a clip that ends at 0.
    std::optional<int64_t> endNowMs = after ? std::optional<int64_t>(0) : std::nullopt;
    for (const MovedPart& clip : clips) {
        AddGap(parts, track, after, {endMs, clip.before.startMs}, endNowMs,
               timeIfHere(clip, clip.now.startMs));
        parts.push_back(clip);
        endMs = clip.before.EndMs();
        endNowMs = timeIfHere(clip, clip.now.EndMs());
        lastNowMs = std::max(lastNowMs, endNowMs.value_or(0));
    }
    // The time after the last clip follows the latest end of the clips that stayed on this track.
    // If none did, it stays at the old end.
    const int64_t startMs = lastNowMs > 0 ? lastNowMs : endMs;
    parts.push_back({track, after ? track : -1, ClipTimes({endMs, Forever}),
                     ClipTimes({startMs, startMs + (after ? FreeAfter(*after, startMs) : 0)})});
    PutRemovedPartsAtCuts(parts, track);
    return parts;
}

} // namespace

PictureMap::PictureMap(const Sequence& before, const Sequence& after)
    : before(FrameClock::OfRate(before.FrameRate())), now(FrameClock::OfRate(after.FrameRate())),
      tracks(before.tracks.size())
{
    std::vector<PlacedClip> placed;
    for (int track = 0; track < after.TrackCount(); ++track)
        if (after.tracks[track].trackType == TrackType::Video)
            for (const TimelineItem& clip : after.tracks[track].items)
                placed.push_back({clip.identity.Number(), track, &clip});
    // All video tracks are in one list, so a clip is also found if it went to another track.
    std::ranges::sort(placed, {}, &PlacedClip::Order);
    for (int track = 0; track < before.TrackCount(); ++track) {
        if (before.tracks[track].trackType != TrackType::Video) continue;
        Parts clips = MovedPartsOf(before, track, placed);
        if (track == MainTrack(before) && !clips.empty() &&
            std::ranges::all_of(clips, &MovedPart::IsRemoved)) {
            // Without clips, WithGaps returns a single part from 0 to Forever that stays on the
            // track.
            clips.clear();
            moved = {0, Forever}; // because the sounds of the clips are removed
        }
        // The index is used for both sequences, so `after` needs a track wherever `before` has a
        // video track.
        Replace(track, clips, after.tracks[track]);
    }
}

PictureMap::PictureMap(const Sequence& source, const TimelineItem& copied, const Sequence& after,
                       const Element& put)
    : before(FrameClock::OfRate(source.FrameRate())), now(FrameClock::OfRate(after.FrameRate())),
      tracks(source.tracks.size())
{
    // With this single entry under the old identity, the pictures of all other clips count as
    // removed. Without `after`, the gaps do too.
    const std::vector<PlacedClip> placed{
        {copied.identity.Number(), put.track, after.GetItem(put.track, put.index)}};
    for (int track = 0; track < source.TrackCount(); ++track)
        if (source.tracks[track].trackType == TrackType::Video)
            tracks[track] = WithGaps(MovedPartsOf(source, track, placed), track, nullptr);
}

void PictureMap::Replace(int track, const Parts& clips, const Track& after)
{
    tracks[track] = WithGaps(clips, track, &after);
    // `moved` only grows here, so spans from earlier calls stay included.
    for (const MovedPart& part : tracks[track])
        if (HasMoved(part))
            moved = {std::min(moved.startMs, part.before.startMs),
                     std::max(moved.endMs, part.before.EndMs())};
}

std::span<const MovedPart> PictureMap::During(int track, TimeSpan span) const
{
    const Parts& parts = tracks[track];
    // The last part ends at Forever, so a part is found for each start before that, and the result
    // has at least one part even for an empty span.
    const auto first = std::ranges::upper_bound(parts, span.startMs, {},
                                                [](const MovedPart& part) { return part.before.EndMs(); });
    auto end = first + 1;
    while (end != parts.end() && end->before.startMs < span.endMs) ++end;
    return {first, end};
}

int64_t PictureMap::NextEdge(int64_t ms) const
{
    int64_t next = Forever;
    // The part found ends after `ms`, so a caller that steps from edge to edge gets ahead until
    // Forever.
    for (int track = 0; track < int(tracks.size()); ++track)
        if (!tracks[track].empty()) next = std::min(next, During(track, {ms, ms + 1}).front().before.EndMs());
    return next;
}

bool PictureMap::HasOldClip(int track, TimeSpan between) const
{
    return std::ranges::any_of(tracks[track], [&](const MovedPart& part) {
        // A clip that only touches the span with an edge doesn't count.
        return part.toTrack == track && !part.before.isGap && part.now.startMs < between.endMs &&
               part.now.EndMs() > between.startMs;
    });
}

bool PictureMap::HasMoved(const MovedPart& part) const
{
    // The last comparison is between the two frame clocks of the map, not between times of the
    // part.
    return part.toTrack != part.fromTrack || part.now.startMs != part.before.startMs ||
           part.now.lengthMs != part.before.lengthMs || before != now;
}

bool PictureMap::ChangesTracks() const
{
    return std::ranges::any_of(tracks, [](const Parts& parts) {
        return std::ranges::any_of(
            parts, [](const MovedPart& part) { return !part.IsRemoved() && part.toTrack != part.fromTrack; });
    });
}

PictureMap::MovedSpan PictureMap::Follow(const MovedPart& part, TimeSpan span, const ExactEdges& exact,
                                         bool isCover) const
{
    const ShownPictures old(before, part.before), shown(now, part.now);
    // Such a part showed no frame, so there is no picture to follow. What covered it completely
    // takes its whole new time, and anything else gets an empty span.
    if (old.IsEmpty()) {
        const bool isWhole = span.startMs <= part.before.startMs && span.endMs >= part.before.EndMs();
        return {isWhole ? TimeSpan{part.now.startMs, part.now.EndMs()} : TimeSpan{}};
    }
    // An edge that is marked as exact keeps its time. Others go to the edge that `old` gives for
    // them.
    const auto whole = [&](int64_t ms, int64_t exactMs) { return ms == exactMs ? ms : old.WholeEdge(ms); };
    MovedSpan moved{{shown.FollowStart(old, whole(span.startMs, exact.startMs), isCover),
                     shown.FollowEnd(old, whole(span.endMs, exact.endMs))}};
    // -1 says that the new edge needs no exact time, because WholeEdge doesn't change it.
    const auto exactEdge = [&](int64_t ms) { return shown.WholeEdge(ms) == ms ? -1 : ms; };
    moved.exact = {exactEdge(moved.now.startMs), exactEdge(moved.now.endMs)};
    return moved;
}

const MovedPart& PictureMap::PartAt(int track, int64_t ms) const
{
    // The span reaches one millisecond to both sides, so at a boundary it touches both neighbours.
    // If the last clip ends at 9000, a quiz at 9000 gets this clip, but at a cut between two clips
    // it gets the second one.
    const std::span<const MovedPart> parts = During(track, {ms - 1, ms + 1});
    return parts.back().before.isGap ? parts.front() : parts.back();
}

int64_t PictureMap::Follow(int track, int64_t ms) const
{
    // A moment exactly at the end still belongs to the last clip, so it is handled below. If the
    // end moves from 9000 to 7000, a moment at 9500 moves to 7500.
    if (ms > EndOf(track)) return ms + tracks[track].back().ShiftMs();
    const MovedPart& part = PartAt(track, ms);
    if (part.IsRemoved()) return std::clamp(ms, part.now.startMs, part.now.EndMs());
    return ShownPictures(now, part.now).FollowPoint({before, part.before}, ms);
}
