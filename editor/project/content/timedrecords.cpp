#include "editor/project/content/timedrecords.h"

#include <deque>
#include <map>
#include <set>
#include <span>
#include <utility>

#include "editor/project/content/clipplaces.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmtracks.h"
#include "editor/project/content/recordid.h"
#include "editor/project/content/shownpictures.h"

namespace {

// Returns whether it may belong to the whole film instead of certain pictures, like a logo or a copyright
// line.
bool MayBelongToFilm(const EffectEntry&)
{
    return false;
}
bool MayBelongToFilm(const CalloutItem& callout)
{
    return !callout.text.empty() || !callout.imagePath.empty();
}
bool MayBelongToFilm(const CaptionItem& caption)
{
    return !IsCover(caption);
}
template<class Record>
bool IsOnTrackAbove(const Record& record)
{
    if constexpr (requires { record.pictureTrackId; }) return !record.pictureTrackId.empty();
    return false;
}

template<class Record>
bool HasCover(const std::vector<Record>& records)
{
    return std::ranges::any_of(records, [](const Record& record) { return IsCover(record); });
}

// Records with a duration.

template<class Record>
Record WithSpan(Record record, TimeSpan span, const ExactEdges& exact)
{
    const TimeSpan old = SpanOf(record);
    record.exactEdges = exact;
    record.startMs += span.startMs - old.startMs;
    if (span.endMs - span.startMs == old.endMs - old.startMs) return record;
    record.startMs = span.startMs;
    record.durationMs = span.endMs - span.startMs;
    if constexpr (requires { record.leadMs; }) record.leadMs = record.tailMs = 0;
    return record;
}

// A part of the time in which a record is shown. An edit that moves clips apart divides a record into
// several.
struct MovedPart
{
    TimeSpan before, now; // the same part before and after the edit
    ExactEdges exact;     // of the new time
};

// Returns the parts in chronological order and joins adjacent ones.
std::vector<MovedPart> Joined(std::vector<MovedPart> parts)
{
    std::ranges::sort(parts, {}, [](const MovedPart& part) { return part.now.startMs; });
    std::vector<MovedPart> joined;
    for (const auto& [before, now, exact] : parts) {
        if (joined.empty() || now.startMs > joined.back().now.endMs) {
            joined.push_back({before, now, exact});
            continue;
        }
        MovedPart& last = joined.back();
        if (now.endMs > last.now.endMs) last.exact.endMs = exact.endMs;
        last.now.endMs = std::max(last.now.endMs, now.endMs);
        last.before = {std::min(last.before.startMs, before.startMs),
                       std::max(last.before.endMs, before.endMs)};
    }
    return joined;
}

// Makes a record of one of the parts into which the edit has divided it. The parts of a caption continue its
// motion.
template<class Record>
Record Divided(const Record& record, const MovedPart& part)
{
    Record divided = WithSpan(record, part.now, part.exact);
    if constexpr (requires { record.motionBeforeMs; }) {
        if (record.style.motionName.empty()) return divided;
        const TimeSpan whole = SpanOf(record);
        divided.motionBeforeMs += part.before.startMs - whole.startMs;
        divided.motionAfterMs += whole.endMs - part.before.endMs;
    }
    return divided;
}

// Returns the time from the first picture to the last one.
TimeSpan SpanOfPictures(const Sequence& sequence)
{
    TimeSpan span{sequence.GetDuration(), 0};
    for (const Track& track : sequence.tracks)
        if (track.trackType == TrackType::Video && !track.items.empty())
            span = {std::min(span.startMs, track.items.front().startMs),
                    std::max(span.endMs, track.GetTrackLength())};
    return span;
}

// Returns the end of the last clip.
int64_t EndOfClips(const ClipShifts& shifts, int track)
{
    int64_t end = 0;
    for (const ClipShift& shift : shifts)
        if (shift.fromTrack == track && !shift.IsGap()) end = std::max(end, shift.clip.EndMs());
    return end;
}

// Returns how far the end of the last clip has moved, or 0 if another clip is now the last one. Titles that
// are shown on black after it move along.
int64_t ShiftOfEnd(const ClipShifts& shifts, int track)
{
    const ClipShift* last = nullptr;
    int64_t endNow = 0;
    for (const ClipShift& shift : shifts) {
        if (shift.fromTrack != track || shift.IsGap()) continue;
        if (!last || shift.clip.EndMs() > last->clip.EndMs()) last = &shift;
        if (shift.toTrack == track) endNow = std::max(endNow, shift.now.endMs);
    }
    const bool isStillLast = last && last->toTrack == track && last->now.endMs == endNow;
    return isStillLast ? endNow - last->clip.EndMs() : 0;
}

// Finds the parts of a track by their times before the edit. They must be in chronological order.
class TrackShifts
{
public:
    TrackShifts(const ClipShifts& shifts, int track) : endMs(EndOfClips(shifts, track))
    {
        for (const ClipShift& shift : shifts) {
            if (shift.fromTrack != track) continue;
            parts.push_back(&shift);
            ends.push_back(std::max(ends.empty() ? INT64_MIN : ends.back(), shift.clip.EndMs()));
        }
    }

    // Returns all that are touched by this time, and maybe others.
    std::span<const ClipShift* const> At(TimeSpan span) const
    {
        const auto startOf = [](const ClipShift* shift) { return shift->clip.startMs; };
        const ptrdiff_t first = std::ranges::upper_bound(ends, span.startMs) - ends.begin(),
                        end = std::ranges::lower_bound(parts, span.endMs, {}, startOf) - parts.begin();
        return std::span(parts).subspan(first, std::max<ptrdiff_t>(end - first, 0));
    }

    const int64_t endMs; // of the last clip

private:
    std::vector<const ClipShift*> parts;
    std::vector<int64_t> ends; // the latest end up to each part
};

// A record after an edit. It is still in its list unless the edit has divided it or moved it to another
// track. A film has thousands, so they are not copied.
template<class Record>
struct Taken
{
    Record* record;
    TimeSpan before;
    int fromTrack, track; // whose pictures it follows, before and after the edit
};

// Returns whether the clip that starts at this time continues the previous one without a gap.
bool IsCutWithoutLoss(const Track& track, int64_t ms)
{
    const int index = track.FindItemIndexAt(ms);
    if (index <= 0) return false;
    const TimelineItem &first = track.items[index - 1], &second = track.items[index];
    return first.EndMs() == ms && second.startMs == ms && first.sourcePath == second.sourcePath &&
           first.trimInMs + first.sourceRangeMs == second.trimInMs;
}

// Returns the first part of a divided record with the time of both parts.
template<class Record>
Record WithNext(const Record& first, const Record& second)
{
    Record whole = WithSpan(first, {SpanOf(first).startMs, SpanOf(second).endMs},
                            {first.exactEdges.startMs, second.exactEdges.endMs});
    if constexpr (requires { whole.motionAfterMs; }) whole.motionAfterMs = second.motionAfterMs;
    return whole;
}

// Returns the second part of a divided record with the time of both parts.
template<class Record>
Record WithPrevious(const Record& first, const Record& second)
{
    Record whole = WithSpan(second, {SpanOf(first).startMs, SpanOf(second).endMs},
                            {first.exactEdges.startMs, second.exactEdges.endMs});
    if constexpr (requires { whole.motionBeforeMs; })
        if (second.motionBeforeMs > first.motionBeforeMs) whole.motionBeforeMs = first.motionBeforeMs;
    return whole;
}

template<class Record>
using TakenRecords = std::vector<Taken<Record>>;

constexpr auto TimeOfPair = [](const auto& pair) { return pair.first; };

// Returns the elements of a list with their times, in chronological order. A film has thousands of records,
// so none is compared with all others.
template<class Element>
auto ByTime(std::vector<Element>& list, const auto& timeOf)
{
    std::vector<std::pair<int64_t, Element*>> byTime;
    byTime.reserve(list.size());
    for (Element& each : list) byTime.emplace_back(timeOf(each), &each);
    std::ranges::stable_sort(byTime, {}, TimeOfPair);
    return byTime;
}

// Joins records that an earlier edit has divided.
template<class Record>
void JoinParts(TakenRecords<Record>& records, const Sequence& sequence)
{
    const auto continues = [&](const Taken<Record>& first, const Taken<Record>& second) {
        const TimeSpan span = SpanOf(*first.record), next = SpanOf(*second.record);
        return span.endMs == next.startMs && first.before.endMs != second.before.startMs &&
               first.track == second.track && IsCutWithoutLoss(sequence.tracks[first.track], next.startMs) &&
               WithNext(*first.record, *second.record) == WithPrevious(*first.record, *second.record);
    };
    const std::vector<std::pair<int64_t, Taken<Record>*>> byStart =
        ByTime(records, [](auto& each) { return SpanOf(*each.record).startMs; });
    std::set<const Taken<Record>*> joined;
    for (Taken<Record>& each : records) {
        if (joined.contains(&each)) continue;
        for (;;) {
            const auto touching =
                std::ranges::equal_range(byStart, SpanOf(*each.record).endMs, {}, TimeOfPair);
            const auto next = std::ranges::find_if(touching, [&](const auto& other) {
                return other.second != &each && !joined.contains(other.second) &&
                       continues(each, *other.second);
            });
            if (next == touching.end()) break;
            *each.record = WithNext(*each.record, *next->second->record);
            each.before.endMs = next->second->before.endMs;
            joined.insert(next->second);
        }
    }
    if (!joined.empty()) std::erase_if(records, [&](const auto& each) { return joined.contains(&each); });
}

// How the pictures of a track have moved. The frame rate of the film may have changed, too.
struct Move
{
    FrameClock before, now;
    const ClipShifts& shifts;
    int track;
    FollowingRecords following;
    TimeSpan film{}; // before the edit

    // A logo of the whole film isn't shown on a title or an end that was added later.
    bool IsMostOfFilm(TimeSpan span) const
    {
        return 2 * (span.endMs - span.startMs) >= film.endMs - film.startMs;
    }
};

// Returns the new time of a record on the clip. It is empty if the record is on none of its pictures.
template<class Record>
MovedPart Follow(const Move& move, const ClipShift& shift, const Record& record, bool withSkipped)
{
    const ClipTimes clipNow = shift.ClipNow();
    const ShownPictures before(move.before, shift.clip), now(move.now, clipNow);
    const TimeSpan span = SpanOf(record);
    MovedPart part{{std::max(span.startMs, shift.clip.startMs), std::min(span.endMs, shift.clip.EndMs())}};
    if (before.IsEmpty()) {
        if (span.startMs <= shift.clip.startMs && span.endMs >= shift.clip.EndMs()) part.now = shift.now;
        return part;
    }
    const auto whole = [&](int64_t ms, int64_t exactMs) { return ms == exactMs ? ms : before.WholeEdge(ms); };
    part.now = {now.FollowStart(before, whole(span.startMs, record.exactEdges.startMs), withSkipped),
                now.FollowEnd(before, whole(span.endMs, record.exactEdges.endMs))};
    const auto exact = [&](int64_t ms) { return now.WholeEdge(ms) == ms ? -1 : ms; };
    part.exact = {exact(part.now.startMs), exact(part.now.endMs)};
    return part;
}

using PartsOfTracks = std::vector<std::pair<int, std::vector<MovedPart>>>; // by their new tracks

// An edit may leave so little of a caption that it would only flash up. Removes such a part if the text is
// still shown for longer elsewhere, or if nearly the whole caption was deleted: nobody can say a word in the
// rest.
void DropUnreadable(PartsOfTracks& parts, const CaptionItem& caption)
{
    if (IsCover(caption)) return;
    constexpr int64_t readableMs = 300;
    const TimeSpan whole = SpanOf(caption);
    const auto lengthOf = [](const MovedPart& part) { return part.now.endMs - part.now.startMs; };
    int64_t left = 0, longest = 0;
    for (const auto& [track, ofTrack] : parts)
        for (const MovedPart& part : ofTrack) {
            left += lengthOf(part);
            longest = std::max(longest, lengthOf(part));
        }
    const bool isNearlyRemoved = 2 * left < whole.endMs - whole.startMs;
    const int64_t least = isNearlyRemoved ? readableMs : std::min(readableMs, longest);
    for (auto& [track, ofTrack] : parts)
        std::erase_if(ofTrack, [&](const MovedPart& part) { return lengthOf(part) < least; });
    std::erase_if(parts, [](const auto& ofTrack) { return ofTrack.second.empty(); });
}

// Adds the record with its new time, or the parts into which the edit has divided it. These are in `parts`.
template<class Record>
void FollowPictures(Record& record, const Move& move, const TrackShifts& shifts, bool withSkipped,
                    TakenRecords<Record>& taken, std::deque<Record>& parts)
{
    const TimeSpan span = SpanOf(record);
    if (record.startMs >= 0 && std::max<int64_t>(span.startMs, 0) >= shifts.endMs) {
        record.startMs += ShiftOfEnd(move.shifts, move.track);
        return taken.push_back({&record, span, move.track, move.track});
    }
    const auto common = [&](const ClipShift& shift) {
        return TimeSpan{std::max(span.startMs, shift.clip.startMs), std::min(span.endMs, shift.clip.EndMs())};
    };
    const auto hasMoved = [&](const ClipShift& shift) {
        return shift.toTrack != shift.fromTrack || shift.now.startMs != shift.clip.startMs ||
               shift.now.endMs != shift.clip.EndMs() || move.before != move.now;
    };
    // Most records are only on pictures that have not moved.
    int64_t unmovedEndMs = span.startMs;
    for (const ClipShift* const shift : shifts.At(span))
        if (const TimeSpan part = common(*shift); part.startMs <= unmovedEndMs && !hasMoved(*shift))
            unmovedEndMs = std::max(unmovedEndMs, part.endMs);
    if (record.startMs < 0 || unmovedEndMs >= span.endMs)
        return taken.push_back({&record, span, move.track, move.track});

    PartsOfTracks times;
    for (const ClipShift* const each : shifts.At(span)) {
        const ClipShift& shift = *each;
        const TimeSpan old = common(shift);
        if (old.startMs >= old.endMs || shift.toTrack < 0) continue;
        const MovedPart part = Follow(move, shift, record, withSkipped);
        if (part.now.startMs >= part.now.endMs) continue;
        auto found = std::ranges::find(times, shift.toTrack, [](auto& ofTrack) { return ofTrack.first; });
        if (found == times.end()) found = times.insert(found, {shift.toTrack, {}});
        found->second.push_back(hasMoved(shift) ? part : MovedPart{old, old, record.exactEdges});
    }
    // What it may have hidden is gone. The user is asked before a text is deleted.
    if (times.empty() && move.following == FollowingRecords::Covers && MayBelongToFilm(record))
        return taken.push_back({&record, span, move.track, move.track});
    const bool belongsToFilm = MayBelongToFilm(record) && !IsOnTrackAbove(record) && move.IsMostOfFilm(span);
    for (auto& [toTrack, ofTrack] : times) {
        ofTrack = Joined(std::move(ofTrack));
        if (!belongsToFilm || toTrack != move.track) continue;
        // It is also shown on a clip that was inserted between its parts.
        for (size_t i = 1; i < ofTrack.size(); ++i)
            if (const int64_t startMs = ofTrack[i].now.startMs;
                !HasOldClip(move.shifts, move.track, {ofTrack[i - 1].now.endMs, startMs}))
                ofTrack[i - 1].now.endMs = startMs;
        ofTrack = Joined(std::move(ofTrack));
    }
    if constexpr (std::is_same_v<Record, CaptionItem>) DropUnreadable(times, record);
    const bool isWhole = times.size() == 1 && times[0].second.size() == 1;
    for (const auto& [toTrack, ofTrack] : times)
        for (const MovedPart& part : ofTrack) {
            if (isWhole) record = WithSpan(std::move(record), part.now, part.exact);
            const bool isInPlace = isWhole && toTrack == move.track;
            if (!isInPlace) parts.push_back(isWhole ? record : Divided(record, part));
            taken.push_back({isInPlace ? &record : &parts.back(), span, move.track, toTrack});
        }
}

// `trackOf` returns the track to which a record belongs. The list needs a call of Replace afterwards.
template<class Record>
TakenRecords<Record> FollowPictures(std::vector<Record>& records, Move move, const auto& trackOf,
                                    std::deque<Record>& parts)
{
    std::vector<bool> continueOthers; // before their times change
    continueOthers.reserve(records.size());
    const auto byEnd = ByTime(records, [](auto& record) { return SpanOf(record).endMs; });
    for (const Record& record : records) {
        const auto before = std::ranges::equal_range(byEnd, SpanOf(record).startMs, {}, TimeOfPair);
        continueOthers.push_back(std::ranges::any_of(
            before, [&](const auto& other) { return IsContinuedBy(*other.second, record); }));
    }
    std::map<int, TrackShifts> shifts;
    TakenRecords<Record> taken;
    taken.reserve(records.size());
    for (size_t i = 0; i < records.size(); ++i) {
        Record& record = records[i];
        move.track = trackOf(record);
        if (move.following == FollowingRecords::Covers && !IsCover(record)) {
            taken.push_back({&record, SpanOf(record), move.track, move.track});
            continue;
        }
        const TrackShifts& ofTrack = shifts.try_emplace(move.track, move.shifts, move.track).first->second;
        FollowPictures(record, move, ofTrack, !continueOthers[i], taken, parts);
    }
    return taken;
}

template<class Record>
void Replace(std::vector<Record>& records, TakenRecords<Record> taken, const Sequence& sequence)
{
    JoinParts(taken, sequence);
    if (std::ranges::equal(taken, records, [](auto& each, auto& record) { return each.record == &record; }))
        return;
    std::vector<Record> all;
    all.reserve(taken.size());
    for (const Taken<Record>& each : taken) all.push_back(std::move(*each.record));
    records = std::move(all);
}

void TakeEffectsAlong(Sequence& sequence, const Move& move)
{
    std::vector<Track>& tracks = sequence.tracks;
    std::vector<TakenRecords<EffectEntry>> taken(tracks.size());
    std::deque<EffectEntry> parts;
    for (int track = 0; track < int(tracks.size()); ++track)
        for (const Taken<EffectEntry>& part : FollowPictures(
                 tracks[track].effectSet.entries, move, [=](auto&) { return track; }, parts))
            taken[part.track].push_back(part);
    for (size_t track = 0; track < tracks.size(); ++track) {
        EffectSet& set = tracks[track].effectSet;
        Replace(set.entries, std::move(taken[track]), sequence);
        std::ranges::stable_sort(set.entries, {}, &EffectEntry::startMs);
        if (!set.entries.empty() && set.setName.empty()) set.setName = NewSetName();
    }
}

// Changes a list and keeps it in the order of time, unless the user has given it another one. Captions
// without a time stay between the same neighbours.
template<class Record>
void ChangeInOrder(std::vector<Record>& records, const auto& change)
{
    const auto timed = [&] {
        std::vector<Record*> all;
        for (Record& record : records)
            if (record.startMs >= 0) all.push_back(&record);
        return all;
    };
    const auto startOf = [](const Record* record) { return record->startMs; };
    const bool wasInOrder = std::ranges::is_sorted(timed(), {}, startOf);
    change();
    const std::vector<Record*> places = timed();
    if (!wasInOrder || std::ranges::is_sorted(places, {}, startOf)) return;
    std::vector<Record*> sorted = places;
    std::ranges::stable_sort(sorted, {}, startOf);
    std::vector<std::pair<Record*, Record>> moved; // Most stay where they are.
    for (size_t i = 0; i < places.size(); ++i)
        if (sorted[i] != places[i]) moved.emplace_back(places[i], std::move(*sorted[i]));
    for (auto& [place, record] : moved) *place = std::move(record);
}

void TakeCaptionsAlong(ProjectContent& content, const FilmTracks& films, const Move& move)
{
    const auto trackOf = [&](const CaptionItem& caption) { return films.TrackOf(caption); };
    ChangeInOrder(content.captions, [&] {
        std::deque<CaptionItem> parts;
        Replace(content.captions, FollowPictures(content.captions, move, trackOf, parts), content.sequence);
    });
}

// On another track, a clip may have another place in the frame.
void PlaceOnClip(CalloutItem& callout, const Sequence& before, const Sequence& now, const ClipShift& shift)
{
    callout.pictureTrackId = PictureTrackIdOf(now, shift.toTrack);
    const TimelineItem* const old = before.tracks[shift.fromTrack].FindItemAt(shift.clip.startMs);
    const TimelineItem* const clip = now.tracks[shift.toTrack].FindItemAt(shift.now.startMs);
    if (old && clip)
        callout.rect = ShownPlace(before, shift.fromTrack, *old)
                           .MovedTo(ShownPlace(now, shift.toTrack, *clip), callout.rect);
}

void TakeCalloutsAlong(ProjectContent& content, const Sequence& before, const Move& move)
{
    const auto trackOf = [&](const CalloutItem& callout) { return PictureTrackOf(before, callout); };
    std::deque<CalloutItem> parts;
    TakenRecords<CalloutItem> taken = FollowPictures(content.callouts, move, trackOf, parts);
    for (const Taken<CalloutItem>& part : taken) {
        if (part.track == part.fromTrack) continue;
        for (const ClipShift& shift : move.shifts)
            if (shift.fromTrack == part.fromTrack && shift.toTrack == part.track && !shift.IsGap())
                PlaceOnClip(*part.record, before, content.sequence, shift);
    }
    // The first clip of a track below the main film makes it the main film, and the reverse.
    if (MainFilmTrack(before) != MainFilmTrack(content.sequence))
        for (const Taken<CalloutItem>& part : taken)
            part.record->pictureTrackId = PictureTrackIdOf(content.sequence, part.track);
    Replace(content.callouts, std::move(taken), content.sequence);
}

// Records without a duration.

// If two clips touch at this time, returns the second one. A clip that ends there also counts, because
// quizzes are often at the end of a film.
const ClipShift* ShiftAt(const TrackShifts& shifts, int64_t ms)
{
    const ClipShift* found = nullptr;
    for (const ClipShift* const shift : shifts.At({ms - 1, ms + 1}))
        if (shift->clip.EndMs() >= ms && (!found || found->IsGap() || !shift->IsGap())) found = shift;
    return found;
}

// A record whose clip was removed moves to the cut.
int64_t FollowPoint(const Move& move, const ClipShift& shift, int64_t ms)
{
    const ClipTimes clipNow = shift.ClipNow();
    if (shift.toTrack < 0) return clipNow.startMs;
    return ShownPictures(move.now, clipNow).FollowPoint({move.before, shift.clip}, ms);
}

template<class Record>
void MovePoints(std::vector<Record>& records, const FilmTracks& films, const Move& move)
{
    std::map<int, TrackShifts> shifts;
    for (Record& record : records) {
        const int track = films.TrackOfPoint(record.startMs);
        const TrackShifts& ofTrack = shifts.try_emplace(track, move.shifts, track).first->second;
        if (record.startMs > ofTrack.endMs)
            record.startMs += ShiftOfEnd(move.shifts, track);
        else if (const ClipShift* const shift = ShiftAt(ofTrack, record.startMs))
            record.startMs = FollowPoint(move, *shift, record.startMs);
    }
}

void CopyQuizzes(ProjectContent& content, const ProjectContent& source, const FilmTracks& films,
                 const Move& move)
{
    const ClipShift& copied = move.shifts.front();
    const Track& track = source.sequence.tracks[copied.fromTrack];
    for (QuizItem quiz : source.quizItems) {
        const bool isLast = quiz.startMs == copied.clip.EndMs() && !track.FindItemAt(quiz.startMs);
        if (!isLast && !copied.clip.Covers(quiz.startMs)) continue;
        if (films.TrackOfPoint(quiz.startMs) != copied.fromTrack) continue;
        quiz.startMs = FollowPoint(move, copied, quiz.startMs);
        InsertByTime(content.quizItems, std::move(quiz));
    }
}

// Cursor effects. Each lasts until the next one.

struct CursorStretch
{
    int64_t startMs;
    const CursorEffectItem* effect; // null: the recorded cursor
};

CursorStretch StretchFrom(int64_t startMs, const CursorEffectItem& effect)
{
    return {startMs, effect.asRecorded ? nullptr : &effect};
}

// Adds the effects over a part of the pictures with their new times.
void AddCursorStretches(std::vector<CursorStretch>& stretches, const ProjectContent& content,
                        const Move& move, const ClipShift& shift)
{
    const ClipTimes clipNow = shift.ClipNow();
    const ShownPictures before(move.before, shift.clip), now(move.now, clipNow);
    const int64_t firstMs = before.FirstTime() / 1000;
    stretches.push_back({shift.now.startMs, content.CursorEffectAt(firstMs)});
    for (const CursorEffectItem& effect : content.cursorEffects)
        if (firstMs < effect.startMs && effect.startMs < shift.clip.EndMs())
            stretches.push_back(StretchFrom(now.FollowStart(before, effect.startMs, false), effect));
}

std::vector<CursorEffectItem> CursorEffectsOf(std::vector<CursorStretch> stretches)
{
    std::ranges::stable_sort(stretches, {}, &CursorStretch::startMs);
    std::vector<CursorEffectItem> effects;
    const CursorEffectItem* current = nullptr;
    for (const CursorStretch& stretch : stretches) {
        if (stretch.effect == current) continue;
        current = stretch.effect;
        effects.push_back(current ? *current : CursorEffectItem{.asRecorded = true});
        effects.back().startMs = stretch.startMs;
    }
    return effects;
}

// Changes the list only if the result is different.
void SetCursorEffects(std::vector<CursorEffectItem>& effects, const std::vector<CursorStretch>& stretches)
{
    std::vector<CursorStretch> present;
    for (const CursorEffectItem& effect : effects) present.push_back(StretchFrom(effect.startMs, effect));
    std::vector<CursorEffectItem> changed = CursorEffectsOf(stretches);
    if (changed != CursorEffectsOf(present)) effects = std::move(changed);
}

void TakeCursorEffectsAlong(ProjectContent& content, const Move& move)
{
    std::vector<CursorStretch> stretches;
    // An effect from the start applies to the whole film.
    if (const CursorEffectItem* first = content.CursorEffectAt(0)) stretches.push_back({0, first});
    const int trackNow = FilmTracks(content.sequence).TrackOfCursorEffects();
    for (const ClipShift& shift : move.shifts)
        if (shift.fromTrack == move.track && shift.toTrack == trackNow)
            AddCursorStretches(stretches, content, move, shift);
    SetCursorEffects(content.cursorEffects, stretches);
}

void CopyCursorEffects(ProjectContent& content, const ProjectContent& source, const Move& move)
{
    const ClipShift& copied = move.shifts.front();
    std::vector<CursorStretch> stretches{{copied.now.endMs, content.CursorEffectAt(copied.now.endMs)}};
    for (const CursorEffectItem& effect : content.cursorEffects)
        if (effect.startMs < copied.now.startMs || effect.startMs >= copied.now.endMs)
            stretches.push_back(StretchFrom(effect.startMs, effect));
    const size_t first = stretches.size();
    AddCursorStretches(stretches, source, move, copied);
    // If the project already has the same effect, uses that one, so that it continues without a break.
    for (size_t i = first; i < stretches.size(); ++i)
        for (const CursorEffectItem& effect : content.cursorEffects)
            if (stretches[i].effect && effect == *stretches[i].effect) stretches[i].effect = &effect;
    SetCursorEffects(content.cursorEffects, stretches);
}

template<class Function>
void ForUnlockedRow(const ProjectContent& content, TrackType row, const Function& function)
{
    if (!content.sequence.LockedTrackOfType(row)) function();
}

} // namespace

void TakeRecordsAlong(ProjectContent& content, const Sequence& before, const ClipShifts& moved,
                      FollowingRecords following)
{
    const bool onlyCovers = following == FollowingRecords::Covers;
    const FilmTracks films(before, content.sequence);
    if (films.TrackOfCursorEffects() < 0) return; // no pictures
    const FrameClock clockBefore = FrameClock::OfRate(before.FrameRate()),
                     clockNow = FrameClock::OfRate(content.sequence.FrameRate());
    // At another frame rate, the film also shows other pictures of the clips that have not moved.
    const bool isOtherRate = clockBefore != clockNow;
    ClipShifts all = isOtherRate ? moved : ClipShifts();
    for (int track = 0; isOtherRate && track < before.TrackCount(); ++track)
        if (!std::ranges::count(all, track, &ClipShift::fromTrack))
            std::ranges::copy(ShiftsOf(before, content.sequence, {.track = track}, {}),
                              std::back_inserter(all));
    const ClipShifts& shifts = isOtherRate ? all : moved;
    const Move move{clockBefore,           clockNow, shifts, films.TrackOfCursorEffects(), following,
                    SpanOfPictures(before)};
    TakeEffectsAlong(content.sequence, move);
    if (!onlyCovers || HasCover(content.callouts))
        ForUnlockedRow(content, TrackType::Callout, [&] { TakeCalloutsAlong(content, before, move); });
    if (!onlyCovers || HasCover(content.captions))
        ForUnlockedRow(content, TrackType::Text, [&] { TakeCaptionsAlong(content, films, move); });
    if (onlyCovers) return;
    ForUnlockedRow(content, TrackType::Survey, [&] {
        ChangeInOrder(content.quizItems, [&] { MovePoints(content.quizItems, films, move); });
    });
    ForUnlockedRow(content, TrackType::Marker, [&] {
        ChangeInOrder(content.markers, [&] { MovePoints(content.markers, films, move); });
    });
    if (std::ranges::count(shifts, move.track, &ClipShift::fromTrack))
        ForUnlockedRow(content, TrackType::Cursor, [&] { TakeCursorEffectsAlong(content, move); });
}

void CopyRecordsAlong(ProjectContent& content, const ProjectContent& source, const ClipShift& copied,
                      FollowingRecords following)
{
    const bool onlyCovers = following == FollowingRecords::Covers;
    const ClipShifts shifts{copied};
    const FilmTracks films(source.sequence);
    const Move move{FrameClock::OfRate(source.sequence.FrameRate()),
                    FrameClock::OfRate(content.sequence.FrameRate()), shifts, copied.fromTrack, following};
    // What belongs to the whole film is already shown on the inserted clip.
    const auto insert = [](auto& records, auto record) {
        const auto isSame = [&](const auto& other) {
            const TimeSpan span = SpanOf(record), present = SpanOf(other);
            return present.startMs <= span.startMs && present.endMs >= span.endMs &&
                   WithSpan(other, span, record.exactEdges) == record;
        };
        if (!MayBelongToFilm(record) || std::ranges::none_of(records, isSame))
            InsertByTime(records, std::move(record));
    };
    const auto copy = [&](const auto& records, const auto& put) {
        for (const auto& record : records) {
            if constexpr (std::is_same_v<decltype(record), const CalloutItem&>)
                if (PictureTrackOf(source.sequence, record) != copied.fromTrack) continue;
            if constexpr (std::is_same_v<decltype(record), const CaptionItem&>)
                if (films.TrackOf(record) != copied.fromTrack) continue;
            if (record.startMs < 0 || (onlyCovers && !IsCover(record))) continue;
            const MovedPart part = Follow(move, copied, record, !ContinuesAnother(records, record));
            PartsOfTracks parts{{copied.toTrack, {part}}};
            if constexpr (std::is_same_v<decltype(record), const CaptionItem&>) DropUnreadable(parts, record);
            if (!parts.empty() && part.now.startMs < part.now.endMs)
                put(WithSpan(record, part.now, part.exact));
        }
    };
    if (const Track* track = source.sequence.GetTrack(copied.fromTrack))
        copy(track->effectSet.entries,
             [&](EffectEntry entry) { content.InsertEffectEntry(copied.toTrack, std::move(entry)); });
    ForUnlockedRow(content, TrackType::Callout, [&] {
        copy(source.callouts, [&](CalloutItem callout) {
            PlaceOnClip(callout, source.sequence, content.sequence, copied);
            insert(content.callouts, std::move(callout));
        });
    });
    ForUnlockedRow(content, TrackType::Text, [&] {
        copy(source.captions, [&](CaptionItem caption) { insert(content.captions, std::move(caption)); });
    });
    if (onlyCovers) return;
    ForUnlockedRow(content, TrackType::Survey, [&] { CopyQuizzes(content, source, films, move); });
    if (copied.fromTrack == films.TrackOfCursorEffects())
        ForUnlockedRow(content, TrackType::Cursor, [&] { CopyCursorEffects(content, source, move); });
}

bool HasCovers(const ProjectContent& content)
{
    return HasCover(content.callouts) || HasCover(content.captions) ||
           std::ranges::any_of(content.sequence.tracks,
                               [](const Track& track) { return HasCover(track.effectSet.entries); });
}

bool DropOldExactEdges(ProjectContent& content)
{
    bool hasChanged = false;
    const auto drop = [&](auto& records) {
        for (auto& record : records) {
            const auto [startMs, endMs] = SpanOf(record);
            const ExactEdges exact = record.exactEdges;
            if (exact.startMs != startMs) record.exactEdges.startMs = -1;
            if (exact.endMs != endMs) record.exactEdges.endMs = -1;
            hasChanged |= record.exactEdges != exact;
        }
    };
    drop(content.captions);
    drop(content.callouts);
    for (Track& track : content.sequence.tracks) drop(track.effectSet.entries);
    return hasChanged;
}
