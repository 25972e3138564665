#include "editor/project/content/clipsabove.h"

#include <functional>
#include <set>

#include "common/system/spares.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/movedfilms.h"
#include "editor/project/content/shownpictures.h"

namespace {

constexpr int64_t Forever = 10'000'000'000; // longer than any film

// A part of a clip or of a gap above the film, before and after the edit. Without `now`, it is removed.
struct Piece
{
    TimeSpan span;
    std::optional<TimeSpan> now;
};

// Finds out how a time span moves with the film below it.
std::vector<Piece> PiecesOf(TimeSpan span, const MovedFilm& film, const MovedFilms& films)
{
    std::vector<Piece> pieces;
    const auto add = [&](TimeSpan part) {
        int64_t removedEndMs = 0;
        const auto shiftMs = film.ShiftAt(part.startMs, removedEndMs);
        const auto now =
            shiftMs ? std::optional(TimeSpan{part.startMs + *shiftMs, part.endMs + *shiftMs}) : std::nullopt;
        const bool continues = !pieces.empty() && pieces.back().now.has_value() == now.has_value() &&
                               (!now || pieces.back().now->endMs == now->startMs);
        if (!continues) return pieces.push_back({part, now});
        pieces.back().span.endMs = part.endMs;
        if (now) pieces.back().now->endMs = now->endMs;
    };
    for (int64_t ms = span.startMs, endMs; ms < span.endMs; ms = endMs) {
        endMs = films.NextEdge(ms, span.endMs);
        // If a picture was shortened, what was above its end is removed.
        if (const ClipShift* const below = film.PartAt(ms); below && below->toTrack >= 0) {
            const int64_t lastMs = below->clip.startMs + below->now.endMs - below->now.startMs;
            if (ms < lastMs) endMs = std::min(endMs, lastMs);
        }
        add({ms, endMs});
    }
    return pieces;
}

// The film of a webcam often ends a moment after its recording. That moment must not flash up over other
// pictures.
void DropStrayEnds(std::vector<Piece>& pieces, const Track& film)
{
    constexpr int64_t shortestMs = 500;
    const auto isStray = [&](const Piece& piece, int64_t cutMs) {
        if (!piece.now || piece.span.endMs - piece.span.startMs >= shortestMs) return false;
        const int index = film.FindItemIndexAt(cutMs);
        const bool isSamePicture = index > 0 && film.items[index - 1].IsContinuedBy(film.items[index]);
        return !isSamePicture && std::ranges::none_of(pieces, [&](const Piece& other) {
            return other.now &&
                   (other.now->endMs == piece.now->startMs || piece.now->endMs == other.now->startMs);
        });
    };
    if (isStray(pieces.front(), pieces.front().span.endMs)) pieces.front().now.reset();
    if (isStray(pieces.back(), pieces.back().span.startMs)) pieces.back().now.reset();
}

// A still picture remains visible as long as a picture below it that was lengthened.
void LengthenStills(std::vector<Piece>& pieces, const MovedFilm& film)
{
    for (auto& [span, now] : pieces) {
        const ClipShift* const below = film.PartAt(span.endMs - 1);
        if (now && below && below->toTrack >= 0 && below->clip.EndMs() == span.endMs)
            now->endMs += std::max<int64_t>(below->now.endMs - below->now.startMs - below->clip.lengthMs, 0);
    }
}

// Returns the moved parts of a clip. The parts of a still picture become one clip again where they touch, or
// if the picture is also shown between them. `before` is its track, where it is already divided, and `shifts`
// are those of this track in chronological order.
std::vector<TimelineItem> MovedParts(const TimelineItem& clip, const Track& before, const ClipShifts& shifts,
                                     const std::function<bool(TimeSpan)>& isShownBetween)
{
    std::vector<TimelineItem> parts;
    auto shift = std::ranges::lower_bound(shifts, clip.startMs, {},
                                          [](const ClipShift& part) { return part.clip.startMs; });
    for (; shift != shifts.end() && clip.Covers(shift->clip.startMs); ++shift) {
        if (shift->IsGap() || shift->toTrack != shift->fromTrack) continue;
        parts.push_back(*before.FindItemAt(shift->clip.startMs));
        parts.back().startMs = shift->now.startMs;
        parts.back().lengthMs = shift->now.endMs - shift->now.startMs;
        parts.back().pictureProps = clip.pictureProps; // the edit may have changed the size of the frame
    }
    if (!parts.empty()) parts.back().TakeEndOf(clip);
    if (!IsStill(clip)) return parts;

    std::ranges::sort(parts, {}, &TimelineItem::startMs);
    std::vector<TimelineItem> joined;
    for (TimelineItem& part : parts) {
        part.sourceRangeMs = part.lengthMs;
        const int64_t endMs = joined.empty() ? -1 : joined.back().EndMs();
        if (endMs != part.startMs && (endMs < 0 || !isShownBetween({endMs, part.startMs}))) {
            joined.push_back(std::move(part));
            continue;
        }
        joined.back().lengthMs = joined.back().sourceRangeMs = part.EndMs() - joined.back().startMs;
        joined.back().TakeEndOf(part);
    }
    return joined;
}

// Filling a list of a thousand clips is quicker than getting new memory for it, so it uses that of former
// ones.
Spares<std::vector<TimelineItem>>& SpareLists()
{
    constexpr size_t most = 4;
    static Spares<std::vector<TimelineItem>> lists(most);
    return lists;
}

} // namespace

EditWithClipsAbove::EditWithClipsAbove(const Sequence& original, const Sequence& edited,
                                       const ClipShifts& moved)
    : original(original), moved(moved)
{
    MovedFilms films(original, edited, moved);
    for (int track = 0; track < original.TrackCount(); ++track)
        if (KeepsTimes(original, track) && !edited.tracks[track].locked)
            AddTrack(track, edited.tracks[track], films);
}

EditWithClipsAbove::~EditWithClipsAbove()
{
    for (auto& [track, items] : clips) {
        items.clear();
        SpareLists().Keep(std::move(items));
    }
}

void EditWithClipsAbove::AddTrack(int track, const Track& edited, MovedFilms& films)
{
    // A clip may have been moved between this track and the film.
    const bool isEdited = std::ranges::count(moved, track, &ClipShift::fromTrack) > 0;
    const auto taken = std::ranges::find_if(moved, [&](const ClipShift& shift) {
        return shift.fromTrack == track && !shift.IsGap() && shift.toTrack != track;
    });
    std::set<int64_t> stayed; // where the clips of this track are now
    for (const ClipShift& shift : moved)
        if (shift.fromTrack == track && shift.toTrack == track && !shift.IsGap())
            stayed.insert(shift.now.startMs);
    Track arranged;
    for (const TimelineItem& clip : edited.items)
        if (isEdited && !stayed.contains(clip.startMs)) arranged.items.push_back(clip);

    const auto piecesOf = [&](TimeSpan span, bool isStill) {
        const int film = films.TrackAt(span.startMs);
        if (film >= track) return std::vector{Piece{span, span}};
        std::vector<Piece> pieces = PiecesOf(span, films.OnTrack(film), films);
        if (isStill) LengthenStills(pieces, films.OnTrack(film));
        return pieces;
    };
    ClipShifts added;
    added.reserve(2 * original.tracks[track].items.size() + 1); // with the gaps
    const auto addGap = [&](TimeSpan gap) {
        if (gap.startMs >= gap.endMs) return;
        for (const auto& [span, now] : piecesOf(gap, false))
            if (now) added.push_back({ClipTimes(span), track, track, *now});
    };

    const std::vector<TimelineItem>& clipsBefore = original.tracks[track].items;
    int64_t reachedMs = 0;
    bool hasMoved = false;
    for (const TimelineItem& clip : clipsBefore) {
        addGap({reachedMs, clip.startMs});
        reachedMs = clip.EndMs();
        if (taken != moved.end() && taken->clip.startMs == clip.startMs) {
            added.push_back(*taken);
            continue;
        }
        std::vector<Piece> pieces = piecesOf({clip.startMs, clip.EndMs()}, IsStill(clip));
        if (pieces.size() > 1) {
            DropStrayEnds(pieces, Before().tracks[films.TrackAt(clip.startMs)]);
            if (!divided) divided = original;
            for (const Piece& piece : pieces)
                if (SplitBetweenPictures(*divided, track, piece.span.startMs) < 0)
                    divided->tracks[track].SplitAt(piece.span.startMs);
        }
        for (const auto& [span, now] : pieces) {
            hasMoved |= now != span;
            added.push_back({pieces.size() > 1 ? *divided->tracks[track].FindItemAt(span.startMs) : clip,
                             track, now ? track : -1, now.value_or(TimeSpan{span.startMs, span.startMs})});
        }
    }
    addGap({reachedMs, Forever});
    if (!hasMoved) return;

    if (!withAbove) withAbove = moved;
    std::erase_if(*withAbove, [&](const ClipShift& shift) { return shift.fromTrack == track; });
    withAbove->insert(withAbove->end(), added.begin(), added.end());
    if (arranged.items.empty()) arranged.items = SpareLists().Take();
    arranged.items.reserve(edited.items.size());
    const int64_t filmMs = original.tracks[MainFilmTrack(original)].GetTrackLength();
    for (const TimelineItem& clip : isEdited ? clipsBefore : edited.items) {
        // A logo of the whole film is also shown on a clip that was inserted into it. In a film that was just
        // begun, an arrow may have half of the length, too.
        const auto isShownBetween = [&](TimeSpan between) {
            return 2 * clip.lengthMs >= filmMs && clip.lengthMs > PictureLengthMs &&
                   !HasOldClip(moved, films.TrackAt(clip.startMs), between);
        };
        for (TimelineItem& part : MovedParts(clip, Before().tracks[track], added, isShownBetween)) {
            part.startMs = arranged.NearestRoom(part.startMs, part.lengthMs);
            arranged.InsertItemAtStart(std::move(part), 0);
        }
    }
    clips[track] = std::move(arranged.items);
}

void EditWithClipsAbove::MoveClips(Sequence& edited) const
{
    for (const auto& [track, items] : clips) edited.tracks[track].items = items;
}
