#include "editor/project/content/picturemap.h"

#include <optional>
#include <utility>

namespace {

constexpr int64_t Forever = 10'000'000'000; // longer than any film, and its microseconds fit into 64 bits

// A clip after the edit, with the identity that it had before.
struct PlacedClip
{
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
        part.before.startMs = reachedMs;
        part.before.lengthMs = endMs - reachedMs;
        parts.push_back(part);
        reachedMs = endMs;
    };
    for (auto now =
             std::ranges::lower_bound(placed, std::pair(identity, clip.trimInMs), {}, &PlacedClip::Order);
         now != placed.end() && now->identity == identity && reachedMs < clip.EndMs(); ++now) {
        const int64_t startMs = now->clip->trimInMs + toTimeline;
        if (startMs < reachedMs) continue;
        add(startMs, nullptr);
        add(startMs + now->clip->lengthMs, &*now);
    }
    add(clip.EndMs(), nullptr);
}

PictureMap::Parts PartsOf(const Sequence& before, int track, const std::vector<PlacedClip>& placed)
{
    PictureMap::Parts parts;
    parts.reserve(2 * before.tracks[track].items.size() + 1); // with the gaps
    for (const TimelineItem& clip : before.tracks[track].items) AddParts(parts, track, clip, placed);
    return parts;
}

// Returns the time without clips after this one, up to the next clip.
int64_t FreeAfter(const Track& track, int64_t ms)
{
    const auto next = std::ranges::lower_bound(track.items, ms, {}, &TimelineItem::startMs);
    return (next == track.items.end() ? Forever : next->startMs) - ms;
}

// Adds the time between the clips and after them. It stays behind the clip before it. If something was put
// there or that clip has gone, the rest stays before the next clip. Without `after`, it is removed.
PictureMap::Parts WithGaps(const PictureMap::Parts& clips, int track, const Track* after)
{
    PictureMap::Parts parts;
    parts.reserve(2 * clips.size() + 1);
    const auto add = [&](TimeSpan gap, std::optional<int64_t> nowMs) {
        if (gap.startMs >= gap.endMs) return;
        const TimeSpan now = nowMs ? TimeSpan{*nowMs, *nowMs + gap.endMs - gap.startMs} : gap;
        parts.push_back({track, nowMs ? track : -1, ClipTimes(gap), ClipTimes(now)});
    };
    const auto isHere = [&](const MovedPart& part) { return part.toTrack == track; };
    int64_t endMs = 0, endNowMs = 0; // of the clip before the gap
    int64_t lastNowMs = 0;
    bool isThere = after; // that clip
    for (const MovedPart& clip : clips) {
        if (endMs < clip.before.startMs) {
            const int64_t freeMs = isThere ? FreeAfter(*after, endNowMs) : 0,
                          cutMs = std::min(endMs + freeMs, clip.before.startMs),
                          restMs = clip.before.startMs - cutMs, restNowMs = clip.now.startMs - restMs;
            add({endMs, cutMs}, endNowMs);
            const bool hasRoom = after && isHere(clip) && restNowMs >= (isThere ? endNowMs + freeMs : 0) &&
                                 after->HasRoom(restNowMs, restMs);
            add({cutMs, clip.before.startMs}, hasRoom ? std::optional(restNowMs) : std::nullopt);
        }
        parts.push_back(clip);
        endMs = clip.before.EndMs();
        isThere = after && isHere(clip);
        if (isThere) endNowMs = clip.now.EndMs();
        if (isThere) lastNowMs = std::max(lastNowMs, endNowMs);
    }
    // If no clip is left, the user is about to replace it, and quizzes keep their times.
    const bool isLeft = std::ranges::any_of(clips, isHere);
    const int64_t startMs = isLeft ? lastNowMs : endMs;
    parts.push_back({track, after ? track : -1, ClipTimes({endMs, Forever}),
                     ClipTimes({startMs, startMs + (after ? FreeAfter(*after, startMs) : 0)})});
    int64_t cutMs = startMs;
    for (auto part = parts.rbegin(); isLeft && part != parts.rend(); ++part)
        if (part->IsRemoved())
            part->now = ClipTimes({cutMs, cutMs});
        else if (isHere(*part))
            cutMs = part->now.startMs;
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
    std::ranges::sort(placed, {}, &PlacedClip::Order);
    for (int track = 0; track < before.TrackCount(); ++track)
        if (before.tracks[track].trackType == TrackType::Video)
            Replace(track, PartsOf(before, track, placed), after.tracks[track]);
}

PictureMap::PictureMap(const Sequence& source, const TimelineItem& copied, const Sequence& after,
                       const Element& put)
    : before(FrameClock::OfRate(source.FrameRate())), now(FrameClock::OfRate(after.FrameRate())),
      tracks(source.tracks.size())
{
    const std::vector<PlacedClip> placed{
        {copied.identity.Number(), put.track, after.GetItem(put.track, put.index)}};
    for (int track = 0; track < source.TrackCount(); ++track)
        if (source.tracks[track].trackType == TrackType::Video)
            tracks[track] = WithGaps(PartsOf(source, track, placed), track, nullptr);
}

void PictureMap::Replace(int track, const Parts& clips, const Track& after)
{
    tracks[track] = WithGaps(clips, track, &after);
    for (const MovedPart& part : tracks[track])
        if (HasMoved(part))
            moved = {std::min(moved.startMs, part.before.startMs),
                     std::max(moved.endMs, part.before.EndMs())};
}

std::span<const MovedPart> PictureMap::During(int track, TimeSpan span) const
{
    const Parts& parts = tracks[track];
    const auto first = std::ranges::upper_bound(parts, span.startMs, {},
                                                [](const MovedPart& part) { return part.before.EndMs(); });
    auto end = first + 1;
    while (end != parts.end() && end->before.startMs < span.endMs) ++end;
    return {first, end};
}

int64_t PictureMap::NextEdge(int64_t ms) const
{
    int64_t next = Forever;
    for (int track = 0; track < int(tracks.size()); ++track)
        if (!tracks[track].empty()) next = std::min(next, During(track, {ms, ms + 1}).front().before.EndMs());
    return next;
}

bool PictureMap::HasOldClip(int track, TimeSpan between) const
{
    return std::ranges::any_of(tracks[track], [&](const MovedPart& part) {
        return part.toTrack == track && !part.before.isGap && part.now.startMs < between.endMs &&
               part.now.EndMs() > between.startMs;
    });
}

bool PictureMap::HasMoved(const MovedPart& part) const
{
    return part.toTrack != part.fromTrack || part.now.startMs != part.before.startMs ||
           part.now.lengthMs != part.before.lengthMs || before != now;
}

PictureMap::Span PictureMap::Follow(const MovedPart& part, TimeSpan span, const ExactEdges& exact,
                                    bool isCover) const
{
    const ShownPictures old(before, part.before), shown(now, part.now);
    if (old.IsEmpty()) {
        const bool isWhole = span.startMs <= part.before.startMs && span.endMs >= part.before.EndMs();
        return {isWhole ? TimeSpan{part.now.startMs, part.now.EndMs()} : TimeSpan{}};
    }
    const auto whole = [&](int64_t ms, int64_t exactMs) { return ms == exactMs ? ms : old.WholeEdge(ms); };
    Span moved{{shown.FollowStart(old, whole(span.startMs, exact.startMs), isCover),
                shown.FollowEnd(old, whole(span.endMs, exact.endMs))}};
    const auto exactEdge = [&](int64_t ms) { return shown.WholeEdge(ms) == ms ? -1 : ms; };
    moved.exact = {exactEdge(moved.now.startMs), exactEdge(moved.now.endMs)};
    return moved;
}

const MovedPart& PictureMap::PartAt(int track, int64_t ms) const
{
    const std::span<const MovedPart> parts = During(track, {ms - 1, ms + 1});
    return parts.back().before.isGap ? parts.front() : parts.back();
}

int64_t PictureMap::Follow(int track, int64_t ms) const
{
    if (ms > EndOf(track)) return ms + tracks[track].back().ShiftMs();
    const MovedPart& part = PartAt(track, ms);
    if (part.IsRemoved()) return std::clamp(ms, part.now.startMs, part.now.EndMs());
    return ShownPictures(now, part.now).FollowPoint({before, part.before}, ms);
}
