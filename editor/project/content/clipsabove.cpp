#include "editor/project/content/clipsabove.h"

#include <functional>
#include <utility>

#include "editor/project/content/clipplaces.h"
#include "editor/project/content/shownpictures.h"

namespace {

// A part of a clip above the main track, before and after the edit. Without `now`, it is removed.
struct Piece
{
    TimeSpan span;
    std::optional<TimeSpan> now;
};

// A clip that moves with the pictures below it.
struct Follower
{
    TimelineItem clip;
    int owner; // the track below it to which it belongs
    std::vector<Piece> pieces;
};

// All times are rounded down, so a picture that began with a frame could begin a millisecond after it now,
// and uncover what it hides on this frame.
int64_t OnFrame(const FrameClock& clock, int64_t ms)
{
    const int64_t frameMs = clock.MsOf(clock.FrameAt(ms));
    return ms == frameMs + 1 ? frameMs : ms;
}

// Finds out how a clip of this row moves with the pictures on a track below it.
std::vector<Piece> PiecesOf(const Track& row, const TimelineItem& clip, int track, const PictureMap& map,
                            const FrameClock& clock)
{
    const TimeSpan whole = clip.Span();
    // A picture may hide something, so it begins and ends with the same pictures below it. But where it
    // touches another clip, nothing must appear between them.
    const bool mayHide = IsStill(clip) && !row.FindItemAt(whole.startMs - 1) && !row.FindItemAt(whole.endMs);
    std::vector<Piece> pieces;
    for (const MovedPart& below : map.During(track, whole)) {
        Piece piece{below.CommonWith(whole)};
        const auto& [startMs, endMs] = piece.span;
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
        if (below.toTrack == track && now.startMs < now.endMs) piece.now = now;
        const bool continues = !pieces.empty() && pieces.back().now.has_value() == piece.now.has_value() &&
                               (!piece.now || pieces.back().now->endMs == piece.now->startMs);
        if (!continues) {
            pieces.push_back(piece);
            continue;
        }
        pieces.back().span.endMs = piece.span.endMs;
        if (piece.now) pieces.back().now->endMs = piece.now->endMs;
    }
    return pieces;
}

// The film of a webcam often ends a moment after its recording. That moment must not flash up over other
// pictures.
void DropStrayEnds(std::vector<Piece>& pieces, const Track& below)
{
    const auto isStray = [&](const Piece& piece, int64_t cutMs) {
        if (!piece.now || piece.span.LengthMs() >= ShortestPartMs) return false;
        const int index = below.FindItemIndexAt(cutMs);
        const bool isSamePicture =
            index >= 0 && (below.items[index].startMs < cutMs ||
                           (index > 0 && below.items[index - 1].IsContinuedBy(below.items[index])));
        return !isSamePicture && std::ranges::none_of(pieces, [&](const Piece& other) {
            return other.now &&
                   (other.now->endMs == piece.now->startMs || piece.now->endMs == other.now->startMs);
        });
    };
    if (isStray(pieces.front(), pieces.front().span.endMs)) pieces.front().now.reset();
    if (isStray(pieces.back(), pieces.back().span.startMs)) pieces.back().now.reset();
}

// Divides the clip and moves its pieces. Adds them to the map's parts.
std::vector<TimelineItem> MovePieces(const TimelineItem& clip, int track, const std::vector<Piece>& pieces,
                                     const FrameClock& clock, PictureMap::Parts& parts)
{
    Track divided{.items = {clip}};
    for (const Piece& piece : pieces)
        if (SplitBetweenPictures(divided, clock, piece.span.startMs) < 0) divided.SplitAt(piece.span.startMs);
    std::vector<TimelineItem> moved;
    for (const auto& [span, now] : pieces) {
        TimelineItem part = *divided.FindItemAt(span.startMs);
        parts.push_back({track, now ? track : -1, part, part});
        if (!now) continue;
        part.startMs = now->startMs;
        part.lengthMs = now->LengthMs();
        if (IsStill(part)) part.sourceRangeMs = part.lengthMs;
        parts.back().now = part;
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
        std::vector<Piece> pieces = PiecesOf(row, clip, owner, map, clock);
        if (pieces.size() > 1 && !IsStill(clip)) DropStrayEnds(pieces, before.tracks[owner]);
        if (pieces.size() > 1 || pieces[0].now != pieces[0].span)
            followers.push_back({clip, owner, std::move(pieces)});
    }
    return followers;
}

// Puts the pieces of the clips at their new times. Returns the parts of the track for the map.
PictureMap::Parts MoveFollowers(Track& row, const std::vector<Follower>& followers, const Sequence& before,
                                int track, const PictureMap& map)
{
    const auto follows = [&](int64_t startMs) {
        return std::ranges::binary_search(followers, startMs, {},
                                          [](const Follower& each) { return each.clip.startMs; });
    };
    PictureMap::Parts parts;
    for (const MovedPart& own : map.On(track))
        if (!own.before.isGap && !follows(own.before.startMs)) parts.push_back(own);
    std::erase_if(row.items, [&](const TimelineItem& clip) { return follows(clip.startMs); });

    const FrameClock clock = FrameClock::OfRate(before.FrameRate());
    const int64_t mainMs = before.tracks[MainTrack(before)].GetTrackLength();
    for (const auto& [clip, owner, pieces] : followers) {
        const size_t first = parts.size();
        std::vector<TimelineItem> moved = MovePieces(clip, track, pieces, clock, parts);
        // A logo of the whole project is also shown on a clip that was inserted. A short picture isn't a
        // logo, because in a short project an arrow may last as long.
        const auto isShownBetween = [&, below = owner, lengthMs = clip.lengthMs](TimeSpan between) {
            return 2 * lengthMs >= mainMs && lengthMs > PictureLengthMs && !map.HasOldClip(below, between);
        };
        if (IsStill(clip)) moved = JoinStills(std::move(moved), isShownBetween);
        for (TimelineItem& item : moved) {
            const int64_t roomMs = row.NearestRoom(item.startMs, item.lengthMs);
            for (size_t i = first; i < parts.size(); ++i)
                if (item.Covers(parts[i].now.startMs)) parts[i].now.startMs += roomMs - item.startMs;
            item.startMs = roomMs;
            row.InsertItemAtStart(std::move(item), 0);
        }
    }
    std::ranges::sort(parts, {}, [](const MovedPart& part) { return part.before.startMs; });
    return parts;
}

} // namespace

void MoveClipsAbove(Sequence& edited, const Sequence& before, PictureMap& map, std::set<CString>& leftBehind)
{
    // If the last film of the main track is removed, what lay above it goes with it.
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
