#include "editor/project/content/clipsabove.h"

#include <functional>
#include <utility>

#include "editor/project/content/clipplaces.h"
#include "editor/project/content/shownpictures.h"

namespace {

// A part of a clip above the main track, before and after the edit. Without `now`, it is removed.
struct ClipPart
{
    TimeSpan span;
    std::optional<TimeSpan> now;
};

// A clip that moves with the pictures below it.
struct Follower
{
    TimelineItem clip;
    int owner; // the track below it to which it belongs
    std::vector<ClipPart> parts;
};

// All times are rounded down, so a picture that began with a frame could begin a millisecond after it now,
// and uncover what it hides on this frame.
int64_t OnFrame(const FrameClock& clock, int64_t ms)
{
    const int64_t frameMs = clock.MsOf(clock.FrameAt(ms));
    return ms == frameMs + 1 ? frameMs : ms;
}

// Finds out how a clip of this row moves with the pictures on a track below it.
std::vector<ClipPart> PartsOf(const Track& row, const TimelineItem& clip, int track, const PictureMap& map,
                              const FrameClock& clock)
{
    const TimeSpan whole = clip.Span();
    // A picture may hide something, so it begins and ends with the same pictures below it. But where it
    // touches another clip, nothing must appear between them.
    const bool mayHide = IsStill(clip) && !row.FindItemAt(whole.startMs - 1) && !row.FindItemAt(whole.endMs);
    std::vector<ClipPart> parts;
    for (const MovedPart& below : map.During(track, whole)) {
        ClipPart part{below.CommonWith(whole)};
        const auto& [startMs, endMs] = part.span;
        TimeSpan now{startMs + below.ShiftMs(), endMs + below.ShiftMs()};
        // What continues after the last picture also does so on a clip that was added there.
        const bool isAfterPictures = startMs >= map.EndOf(track) && endMs - startMs >= ShortestPartMs;
        if (!isAfterPictures) now.endMs = std::min(now.endMs, below.now.EndMs());
        if (mayHide && !isAfterPictures && map.HasMoved(below)) {
            now = map.Follow(below, whole, {whole.startMs, whole.endMs}, true).now;
        } else if (IsStill(clip)) { // A film must stay in sync with its sound.
            // It remains visible as long as a picture below it that was lengthened.
            if (endMs == below.before.EndMs()) now.endMs = std::max(now.endMs, below.now.EndMs());
            if (below.ShiftMs() != 0) now = {OnFrame(clock, now.startMs), OnFrame(clock, now.endMs)};
        }
        if (below.toTrack == track && now.startMs < now.endMs) part.now = now;
        const bool continues = !parts.empty() && parts.back().now.has_value() == part.now.has_value() &&
                               (!part.now || parts.back().now->endMs == part.now->startMs);
        if (!continues) {
            parts.push_back(part);
            continue;
        }
        parts.back().span.endMs = part.span.endMs;
        if (part.now) parts.back().now->endMs = part.now->endMs;
    }
    return parts;
}

// The film of a webcam often ends a moment after its recording. That moment must not flash up over other
// pictures.
void DropStrayEnds(std::vector<ClipPart>& parts, const Track& below)
{
    const auto isStray = [&](const ClipPart& part, int64_t cutMs) {
        if (!part.now || part.span.LengthMs() >= ShortestPartMs) return false;
        const int index = below.FindItemIndexAt(cutMs);
        const bool isSamePicture =
            index >= 0 && (below.items[index].startMs < cutMs ||
                           (index > 0 && below.items[index - 1].IsContinuedBy(below.items[index])));
        return !isSamePicture && std::ranges::none_of(parts, [&](const ClipPart& other) {
            return other.now &&
                   (other.now->endMs == part.now->startMs || part.now->endMs == other.now->startMs);
        });
    };
    if (isStray(parts.front(), parts.front().span.endMs)) parts.front().now.reset();
    if (isStray(parts.back(), parts.back().span.startMs)) parts.back().now.reset();
}

// Divides the clip and moves its parts. Adds them to the map's parts.
std::vector<TimelineItem> MoveParts(const TimelineItem& clip, int track, const std::vector<ClipPart>& parts,
                                    const FrameClock& clock, PictureMap::Parts& mapParts)
{
    Track divided{.items = {clip}};
    for (const ClipPart& part : parts)
        if (SplitBetweenPictures(divided, clock, part.span.startMs) < 0) divided.SplitAt(part.span.startMs);
    std::vector<TimelineItem> moved;
    for (const auto& [span, now] : parts) {
        TimelineItem part = *divided.FindItemAt(span.startMs);
        mapParts.push_back({track, now ? track : -1, part, part});
        if (!now) continue;
        part.startMs = now->startMs;
        part.lengthMs = now->LengthMs();
        if (IsStill(part)) part.sourceRangeMs = part.lengthMs;
        mapParts.back().now = part;
        moved.push_back(std::move(part));
    }
    if (!moved.empty()) moved.back().TakeEndOf(clip);
    return moved;
}

// The parts of a still picture become one clip again where they touch, or if the picture is also shown
// between them.
std::vector<TimelineItem> JoinStills(std::vector<TimelineItem> parts,
                                     const std::function<bool(TimeSpan)>& isShownBetween)
{
    std::ranges::sort(parts, {}, &TimelineItem::startMs);
    std::vector<TimelineItem> joined;
    for (TimelineItem& part : parts) {
        const int64_t endMs = joined.empty() ? -1 : joined.back().EndMs();
        if (endMs < 0 || (endMs < part.startMs && !isShownBetween({endMs, part.startMs}))) {
            joined.push_back(std::move(part));
            continue;
        }
        joined.back().lengthMs = joined.back().sourceRangeMs = part.EndMs() - joined.back().startMs;
        joined.back().TakeEndOf(part);
    }
    return joined;
}

// Decides how the clips of a track move. Those that the edit itself has put somewhere stay there. Returns the
// others in chronological order, without those that don't change.
std::vector<Follower> FindFollowers(const Sequence& edited, const Sequence& before, int track,
                                    const PictureMap& map, const MainPictures& mainPictures)
{
    const Track& row = edited.tracks[track];
    const FrameClock clock = FrameClock::OfRate(before.FrameRate());
    std::vector<Follower> followers;
    for (const MovedPart& own : map.On(track)) {
        const int64_t startMs = own.before.startMs;
        const bool isAsBefore =
            own.toTrack == track && own.ShiftMs() == 0 && own.now.lengthMs == own.before.lengthMs;
        if (own.before.isGap || !isAsBefore || !map.MayHaveMoved({startMs, own.before.EndMs()})) continue;
        const int below = TrackBelowPicture(before, track, *before.tracks[track].FindItemAt(startMs)),
                  owner = below >= 0 ? below : mainPictures.TrackAt(startMs);
        if (owner >= track) continue;
        const TimelineItem& clip = *row.FindItemAt(startMs);
        std::vector<ClipPart> parts = PartsOf(row, clip, owner, map, clock);
        if (parts.size() > 1 && !IsStill(clip)) DropStrayEnds(parts, before.tracks[owner]);
        if (parts.size() > 1 || parts[0].now != parts[0].span)
            followers.push_back({clip, owner, std::move(parts)});
    }
    return followers;
}

// Puts the parts of the clips at their new times. Returns the parts of the track for the map.
PictureMap::Parts MoveFollowers(Track& row, const std::vector<Follower>& followers, const Sequence& before,
                                int track, const PictureMap& map)
{
    const auto follows = [&](int64_t startMs) {
        return std::ranges::binary_search(followers, startMs, {},
                                          [](const Follower& each) { return each.clip.startMs; });
    };
    PictureMap::Parts mapParts;
    for (const MovedPart& own : map.On(track))
        if (!own.before.isGap && !follows(own.before.startMs)) mapParts.push_back(own);
    std::erase_if(row.items, [&](const TimelineItem& clip) { return follows(clip.startMs); });

    const FrameClock clock = FrameClock::OfRate(before.FrameRate());
    const int64_t mainMs = before.tracks[MainTrack(before)].GetTrackLength();
    for (const auto& [clip, owner, parts] : followers) {
        const size_t first = mapParts.size();
        std::vector<TimelineItem> moved = MoveParts(clip, track, parts, clock, mapParts);
        // A logo of the whole project is also shown on a clip that was inserted. A short picture isn't a
        // logo, because in a short project an arrow may last as long.
        const auto isShownBetween = [&, below = owner, lengthMs = clip.lengthMs](TimeSpan between) {
            return 2 * lengthMs >= mainMs && lengthMs > PictureLengthMs && !map.HasOldClip(below, between);
        };
        if (IsStill(clip)) moved = JoinStills(std::move(moved), isShownBetween);
        for (TimelineItem& item : moved) {
            const int64_t roomMs = row.NearestRoom(item.startMs, item.lengthMs);
            for (size_t i = first; i < mapParts.size(); ++i)
                if (item.Covers(mapParts[i].now.startMs)) mapParts[i].now.startMs += roomMs - item.startMs;
            item.startMs = roomMs;
            row.InsertItemAtStart(std::move(item), 0);
        }
    }
    std::ranges::sort(mapParts, {}, [](const MovedPart& part) { return part.before.startMs; });
    return mapParts;
}

} // namespace

void MoveClipsAbove(Sequence& edited, const Sequence& before, PictureMap& map, std::set<CString>& leftBehind)
{
    // If the last film of the main track is removed and only a title is left there, what lay above the film
    // goes with it.
    const bool hadFilm = std::ranges::any_of(before.tracks[MainTrack(before)].items, IsFilm);
    const MainPictures mainPictures = MainPicturesOfEdit(before, hadFilm ? before : edited, map);
    for (int track = 0; track < before.TrackCount(); ++track) {
        if (!KeepsTimes(before, track)) continue;
        Track& row = edited.tracks[track];
        const std::vector<Follower> followers = FindFollowers(edited, before, track, map, mainPictures);
        if (followers.empty()) continue;
        if (row.locked)
            leftBehind.insert(row.trackName);
        else
            map.Replace(track, MoveFollowers(row, followers, before, track, map), row);
    }
}
