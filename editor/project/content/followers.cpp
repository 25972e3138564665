#include "editor/project/content/followers.h"

#include <utility>

#include "editor/project/content/clipedits.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/clipsabove.h"
#include "editor/project/content/effectplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/content/mainpictures.h"
#include "editor/project/content/recordid.h"
#include "editor/project/content/recordparts.h"
#include "editor/project/content/shownpictures.h"

namespace {

// Returns whether it may belong to the whole project instead of certain pictures, like a logo or a copyright
// line.
bool MayBelongToProject(const EffectEntry&)
{
    return false;
}
bool MayBelongToProject(const CalloutItem& callout)
{
    return (!callout.text.empty() || !callout.imagePath.empty()) && callout.pictureTrackId.empty();
}
bool MayBelongToProject(const CaptionItem& caption)
{
    return !IsCover(caption);
}

// Records with a duration.

// A part of the time of a record, before and after the edit.
struct RecordPart
{
    int track; // whose pictures it follows now
    TimeSpan before, now;
    ExactEdges exact;
};

// Joins those that touch. They are in chronological order then.
std::vector<RecordPart> JoinTouching(std::vector<RecordPart> parts)
{
    std::ranges::sort(parts, {},
                      [](const RecordPart& part) { return std::pair(part.track, part.now.startMs); });
    std::vector<RecordPart> joined;
    for (const RecordPart& part : parts) {
        if (joined.empty() || joined.back().track != part.track ||
            part.now.startMs > joined.back().now.endMs) {
            joined.push_back(part);
            continue;
        }
        RecordPart& last = joined.back();
        if (part.now.endMs > last.now.endMs) last.exact.endMs = part.exact.endMs;
        last.now.endMs = std::max(last.now.endMs, part.now.endMs);
        last.before = {std::min(last.before.startMs, part.before.startMs),
                       std::max(last.before.endMs, part.before.endMs)};
    }
    return joined;
}

// An edit may leave so little of a caption that it would only flash up. Removes such a part if the text is
// still shown for longer elsewhere, or if most of the caption was deleted: nobody can say a word in the rest.
void DropUnreadable(std::vector<RecordPart>& parts, const CaptionItem& caption)
{
    if (IsCover(caption)) return;
    constexpr int64_t readableMs = 300;
    int64_t leftMs = 0, longestMs = 0;
    for (const RecordPart& part : parts) {
        leftMs += part.now.LengthMs();
        longestMs = std::max(longestMs, part.now.LengthMs());
    }
    const int64_t leastMs = 2 * leftMs < caption.durationMs ? readableMs : std::min(readableMs, longestMs);
    std::erase_if(parts, [&](const RecordPart& part) { return part.now.LengthMs() < leastMs; });
}

// A record after the edit.
template<class Record>
struct MovedRecord
{
    Record record;
    TimeSpan before;
    int fromTrack, track;  // whose pictures it follows, before and after the edit
    bool isJoined = false; // to the record before it
};

// Returns whether the clip that starts at this time continues the previous one.
bool IsCutWithoutLoss(const Track& track, int64_t ms)
{
    const int index = track.FindItemIndexAt(ms);
    return index > 0 && track.items[index].startMs == ms &&
           track.items[index - 1].IsContinuedBy(track.items[index]);
}

// Finds the new times of records with a duration.
class RecordFollower
{
public:
    RecordFollower(const Sequence& before, const Sequence& now, const PictureMap& map) : now(now), map(map)
    {
        for (const Track& track : before.tracks)
            if (track.trackType == TrackType::Video)
                picturesMs = std::max(picturesMs, track.GetTrackLength());
    }

    // `trackOf` returns the track to which a record belongs.
    template<class Record>
    std::vector<MovedRecord<Record>> Follow(std::vector<Record> records, const auto& trackOf) const
    {
        std::vector<MovedRecord<Record>> moved;
        moved.reserve(records.size());
        for (Record& record : records) {
            const int track = trackOf(record);
            Follow(std::move(record), track, moved);
        }
        JoinParts(moved);
        return moved;
    }

private:
    template<class Record>
    void Follow(Record record, int track, std::vector<MovedRecord<Record>>& moved) const
    {
        const TimeSpan span = record.Span();
        const std::span<const MovedPart> parts = map.During(track, span);
        const bool isAfterPictures = record.startMs >= 0 && span.startMs >= map.EndOf(track);
        const bool isKept = record.startMs < 0 || std::ranges::none_of(parts, [&](const MovedPart& part) {
                                return map.HasMoved(part);
                            });
        if (isKept || (isAfterPictures && !parts.back().IsRemoved())) {
            if (isAfterPictures) record.startMs += parts.back().ShiftMs();
            return moved.push_back({std::move(record), span, track, track});
        }
        const std::vector<RecordPart> left = RemainingParts(record, track, parts);
        for (const RecordPart& part : left) {
            Record divided = WithSpan(left.size() > 1 ? PartOf(record, part.before) : record, part.now);
            divided.exactEdges = part.exact;
            moved.push_back({std::move(divided), part.before, track, part.track});
        }
    }

    template<class Record>
    std::vector<RecordPart> RemainingParts(const Record& record, int track,
                                           std::span<const MovedPart> parts) const
    {
        const TimeSpan span = record.Span();
        std::vector<RecordPart> left;
        for (const MovedPart& part : parts) {
            const TimeSpan common = part.CommonWith(span);
            if (part.IsRemoved() || common.IsEmpty()) continue;
            // After the last clip, a blur stays. It may have been left there for the next clips.
            if (std::is_same_v<Record, EffectEntry> && IsCover(record) &&
                part.before.startMs == map.EndOf(track)) {
                const int64_t shiftMs = part.ShiftMs();
                left.push_back(
                    {part.toTrack, common, {common.startMs + shiftMs, common.endMs + shiftMs}, {}});
                continue;
            }
            const PictureMap::MovedSpan moved =
                map.HasMoved(part) ? map.Follow(part, span, record.exactEdges, IsCover(record))
                                   : PictureMap::MovedSpan{common, record.exactEdges};
            if (!moved.now.IsEmpty()) left.push_back({part.toTrack, common, moved.now, moved.exact});
        }
        left = JoinTouching(std::move(left));
        // A logo of the whole project is also shown on a clip that was inserted between its parts.
        if (MayBelongToProject(record) && 2 * span.LengthMs() >= picturesMs) {
            for (size_t i = 1; i < left.size(); ++i) {
                const TimeSpan between{left[i - 1].now.endMs, left[i].now.startMs};
                if (left[i].track == track && left[i - 1].track == track && !map.HasOldClip(track, between))
                    left[i - 1].now.endMs = between.endMs;
            }
            left = JoinTouching(std::move(left));
        }
        if constexpr (std::is_same_v<Record, CaptionItem>) DropUnreadable(left, record);
        return left;
    }

    // Joins records that an earlier edit has divided, if this one has removed what was between them.
    template<class Record>
    void JoinParts(std::vector<MovedRecord<Record>>& records) const
    {
        std::vector<std::pair<int64_t, MovedRecord<Record>*>> byStart;
        byStart.reserve(records.size());
        for (MovedRecord<Record>& each : records) byStart.emplace_back(each.record.Span().startMs, &each);
        std::ranges::sort(byStart);
        const auto joinNext = [&](MovedRecord<Record>& first) {
            const int64_t cutMs = first.record.Span().endMs;
            for (auto next =
                     std::ranges::lower_bound(byStart, cutMs, {}, [](auto& each) { return each.first; });
                 next != byStart.end() && next->first == cutMs; ++next) {
                MovedRecord<Record>& second = *next->second;
                if (second.isJoined || &second == &first || first.track != second.track ||
                    first.before.endMs == second.before.startMs ||
                    !IsCutWithoutLoss(now.tracks[first.track], cutMs))
                    continue;
                std::optional<Record> whole = WholeOf(first.record, second.record);
                if (!whole) continue;
                first.record = std::move(*whole);
                first.before.endMs = second.before.endMs;
                second.isJoined = true;
                return true;
            }
            return false;
        };
        for (MovedRecord<Record>& each : records)
            while (!each.isJoined && joinNext(each)) continue;
        std::erase_if(records, [](const MovedRecord<Record>& each) { return each.isJoined; });
    }

    const Sequence& now;
    const PictureMap& map;
    int64_t picturesMs = 0; // the length of all pictures
};

template<class Record>
std::vector<Record> RecordsOf(std::vector<MovedRecord<Record>> moved)
{
    std::vector<Record> records;
    records.reserve(moved.size());
    for (MovedRecord<Record>& each : moved) records.push_back(std::move(each.record));
    return records;
}

// Lists are kept in the order of time, unless the user has given them another one. Captions without a time
// stay between the same neighbours.
template<class Record>
std::vector<Record*> InOrder(std::vector<Record>& records, bool& isSorted)
{
    std::vector<Record*> timed;
    for (Record& record : records)
        if (record.startMs >= 0) timed.push_back(&record);
    isSorted = std::ranges::is_sorted(timed, {}, [](const Record* record) { return record->startMs; });
    return timed;
}
template<class Record>
void Sort(std::vector<Record>& records)
{
    bool isSorted = true;
    const std::vector<Record*> places = InOrder(records, isSorted);
    if (isSorted) return;
    std::vector<Record> sorted;
    for (Record* const record : places) sorted.push_back(std::move(*record));
    std::ranges::stable_sort(sorted, {}, &Record::startMs);
    for (size_t i = 0; i < places.size(); ++i) *places[i] = std::move(sorted[i]);
}

// On another track, a clip may have another place in the frame.
void PlaceOnClip(CalloutItem& callout, const Sequence& before, int fromTrack, int64_t beforeMs,
                 const Sequence& now, int toTrack)
{
    callout.pictureTrackId = PictureTrackIdOf(now, toTrack);
    const TimelineItem* const old = before.tracks[fromTrack].FindItemAt(beforeMs);
    const TimelineItem* const clip = now.tracks[toTrack].FindItemAt(callout.startMs);
    if (old && clip)
        callout.rect =
            ShownPlace(before, fromTrack, *old).MovedTo(ShownPlace(now, toTrack, *clip), callout.rect);
}

// Cursor effects. Each lasts until the next one.

struct CursorPart
{
    int64_t startMs;
    const CursorEffectItem* effect; // null: the recorded cursor
};

CursorPart CursorPartFrom(int64_t startMs, const CursorEffectItem& effect)
{
    return {startMs, effect.asRecorded ? nullptr : &effect};
}

// Adds the effects over a part of the pictures with their new times.
void AddCursorParts(std::vector<CursorPart>& parts, const ProjectContent& content, const PictureMap& map,
                    const MovedPart& part)
{
    const int64_t firstMs = map.FirstFrameOf(part);
    parts.push_back({part.now.startMs, content.CursorEffectAt(firstMs)});
    // An effect after the last clip keeps its time, although a new clip may be there now.
    const auto timeOf = [&](const CursorEffectItem& effect) {
        return part.before.isGap ? effect.startMs + part.ShiftMs()
                                 : map.Follow(part, {effect.startMs, INT64_MAX}, {}, false).now.startMs;
    };
    for (const CursorEffectItem& effect : content.cursorEffects)
        if (firstMs < effect.startMs && effect.startMs < part.before.EndMs())
            parts.push_back(CursorPartFrom(timeOf(effect), effect));
}

std::vector<CursorEffectItem> CursorEffectsOf(std::vector<CursorPart> parts)
{
    std::ranges::stable_sort(parts, {}, &CursorPart::startMs);
    std::vector<CursorEffectItem> effects;
    const CursorEffectItem* current = nullptr;
    for (const CursorPart& part : parts) {
        if (part.effect == current) continue;
        current = part.effect;
        effects.push_back(current ? *current : CursorEffectItem{.asRecorded = true});
        effects.back().startMs = part.startMs;
    }
    return effects;
}

// Changes the list only if the result is different.
void SetCursorEffects(std::vector<CursorEffectItem>& effects, const std::vector<CursorPart>& parts)
{
    std::vector<CursorPart> present;
    for (const CursorEffectItem& effect : effects) present.push_back(CursorPartFrom(effect.startMs, effect));
    std::vector<CursorEffectItem> changed = CursorEffectsOf(parts);
    if (changed != CursorEffectsOf(present)) effects = std::move(changed);
}

// Changes the lists of records, except for those on locked tracks.
class RecordLists
{
public:
    RecordLists(ProjectContent& content, std::set<CString>& leftBehind)
        : content(content), leftBehind(leftBehind)
    {
    }

    template<class Record>
    void Change(TrackType row, std::vector<Record>& list, const auto& change)
    {
        if (!content.sequence.LockedTrackOfType(row)) return change(list);
        std::vector<Record> changed = list;
        change(changed);
        if (changed == list) return;
        for (const Track& track : content.sequence.tracks)
            if (track.trackType == row && track.locked) leftBehind.insert(track.trackName);
    }

private:
    ProjectContent& content;
    std::set<CString>& leftBehind;
};

void FollowRecords(ProjectContent& content, const Sequence& before, const PictureMap& map,
                   std::set<CString>& leftBehind)
{
    Sequence& sequence = content.sequence;
    const MainPictures mainPictures = MainPicturesOfEdit(before, sequence, map);
    const RecordFollower follower(before, sequence, map);
    RecordLists lists(content, leftBehind);

    std::vector<std::vector<EffectEntry>> effects(sequence.tracks.size());
    for (int track = 0; track < before.TrackCount(); ++track) {
        std::vector<EffectEntry>& entries = sequence.tracks[track].effectSet.entries;
        if (before.tracks[track].trackType == TrackType::Video)
            for (MovedRecord<EffectEntry>& moved :
                 follower.Follow(std::exchange(entries, {}), [=](auto&) { return track; }))
                effects[moved.track].push_back(std::move(moved.record));
    }
    for (int track = 0; track < before.TrackCount(); ++track) {
        EffectSet& set = sequence.tracks[track].effectSet;
        if (before.tracks[track].trackType != TrackType::Video) continue;
        set.entries = std::move(effects[track]);
        std::ranges::stable_sort(set.entries, {}, &EffectEntry::startMs);
        if (!set.entries.empty() && set.setName.empty()) set.setName = NewSetName();
    }

    lists.Change(TrackType::Callout, content.callouts, [&](std::vector<CalloutItem>& callouts) {
        auto moved = follower.Follow(std::move(callouts), [&](const CalloutItem& callout) {
            return TrackBelowCallout(before, callout);
        });
        // The first clip of a track below the main one makes it the main track, and the reverse.
        const bool isOtherTrack = MainTrack(before) != MainTrack(sequence);
        for (MovedRecord<CalloutItem>& each : moved)
            if (each.track != each.fromTrack)
                PlaceOnClip(each.record, before, each.fromTrack, each.before.startMs, sequence, each.track);
            else if (isOtherTrack)
                PutOnPicture(sequence, each.record);
        callouts = RecordsOf(std::move(moved));
    });
    const auto inOrder = [](const auto& change) {
        return [&change](auto& records) {
            bool wasSorted = true;
            InOrder(records, wasSorted);
            change(records);
            if (wasSorted) Sort(records);
        };
    };
    const auto followCaptions = [&](std::vector<CaptionItem>& captions) {
        captions = RecordsOf(follower.Follow(
            std::move(captions), [&](const CaptionItem& caption) { return mainPictures.TrackOf(caption); }));
    };
    const auto followMoments = [&](auto& records) {
        for (auto& record : records)
            record.startMs = map.Follow(mainPictures.TrackOfPoint(record.startMs), record.startMs);
    };
    lists.Change(TrackType::Text, content.captions, inOrder(followCaptions));
    lists.Change(TrackType::Survey, content.quizItems, inOrder(followMoments));
    lists.Change(TrackType::Marker, content.markers, inOrder(followMoments));
    lists.Change(TrackType::Cursor, content.cursorEffects, [&](std::vector<CursorEffectItem>& effects) {
        std::vector<CursorPart> parts;
        // An effect from the start applies to the whole project.
        if (const CursorEffectItem* first = content.CursorEffectAt(0)) parts.push_back({0, first});
        const int track = mainPictures.TrackOfCursorEffects(),
                  trackNow = MainPictures(sequence).TrackOfCursorEffects();
        // If the last film was removed, a clip above it may be on the main track now.
        if (std::ranges::none_of(map.On(track), [&](const MovedPart& part) { return map.HasMoved(part); }))
            return;
        // If a film was put on a track below, those that have stayed above it keep their effects.
        for (const MovedPart& part : map.On(track))
            if (part.toTrack == trackNow || (part.toTrack == track && track > trackNow))
                AddCursorParts(parts, content, map, part);
        SetCursorEffects(effects, parts);
    });
}

// Returns whether an effect that hides something was removed together with its whole clip.
bool RemovesBlurs(const Sequence& before, const PictureMap& map)
{
    for (int i = 0; i < before.TrackCount(); ++i) {
        const Track& track = before.tracks[i];
        if (track.trackType != TrackType::Video) continue;
        const auto isWholeClip = [&](const MovedPart& part) {
            return part.IsRemoved() && !part.before.isGap &&
                   track.FindItemAt(part.before.startMs)->lengthMs == part.before.lengthMs;
        };
        // An effect that only ends on the clip belongs to the one before.
        for (const EffectEntry& effect : track.effectSet.entries)
            if (IsCover(effect) && isWholeClip(map.During(i, effect.Span()).front())) return true;
    }
    return false;
}

// Copies what belongs to a clip to its copy.
void CopyRecords(ProjectContent& content, const CopiedClip& copied, const Element& put,
                 std::set<CString>& leftBehind)
{
    const Sequence &source = copied.content.sequence, &sequence = content.sequence;
    const PictureMap map(source, copied.item, sequence, put);
    const MainPictures mainPictures(source);
    const RecordFollower follower(source, sequence, map);
    RecordLists lists(content, leftBehind);

    // What belongs to the whole project is already shown on the inserted clip, and also what has stayed when
    // the only clip was deleted.
    const auto isThere = [](const auto& records, const auto& record) {
        return std::ranges::any_of(records, [&](const auto& other) {
            if (other.Span().CommonWith(record.Span()) != record.Span()) return false;
            auto part = WithSpan(other, record.Span());
            part.exactEdges = record.exactEdges;
            return part == record;
        });
    };
    const auto insert = [&](auto& records, auto record) {
        if (!isThere(records, record)) InsertByTime(records, std::move(record));
    };
    for (MovedRecord<EffectEntry>& moved :
         follower.Follow(source.tracks[copied.track].effectSet.entries, [&](auto&) { return copied.track; }))
        if (!isThere(sequence.tracks[put.track].effectSet.entries, moved.record))
            content.InsertEffectEntry(put.track, std::move(moved.record));
    lists.Change(TrackType::Callout, content.callouts, [&](std::vector<CalloutItem>& callouts) {
        for (MovedRecord<CalloutItem>& moved :
             follower.Follow(copied.content.callouts, [&](const CalloutItem& callout) {
                 return TrackBelowCallout(source, callout);
             })) {
            PlaceOnClip(moved.record, source, copied.track, copied.item.startMs, sequence, put.track);
            insert(callouts, std::move(moved.record));
        }
    });
    lists.Change(TrackType::Text, content.captions, [&](std::vector<CaptionItem>& captions) {
        std::vector<CaptionItem> timed = copied.content.captions;
        std::erase_if(timed, [](const CaptionItem& caption) { return caption.startMs < 0; });
        for (MovedRecord<CaptionItem>& moved : follower.Follow(
                 std::move(timed), [&](const CaptionItem& caption) { return mainPictures.TrackOf(caption); }))
            insert(captions, std::move(moved.record));
    });
    lists.Change(TrackType::Survey, content.quizItems, [&](std::vector<QuizItem>& quizzes) {
        for (QuizItem quiz : copied.content.quizItems) {
            const int track = mainPictures.TrackOfPoint(quiz.startMs);
            if (map.PartAt(track, quiz.startMs).IsRemoved()) continue;
            quiz.startMs = map.Follow(track, quiz.startMs);
            if (!std::ranges::count(quizzes, quiz)) InsertByTime(quizzes, std::move(quiz));
        }
    });
    if (copied.track != mainPictures.TrackOfCursorEffects()) return;
    lists.Change(TrackType::Cursor, content.cursorEffects, [&](std::vector<CursorEffectItem>& effects) {
        const auto [startMs, endMs] = content.SpanOf(put);
        std::vector<CursorPart> parts{{endMs, content.CursorEffectAt(endMs)}};
        for (const CursorEffectItem& effect : content.cursorEffects)
            if (effect.startMs < startMs || effect.startMs >= endMs)
                parts.push_back(CursorPartFrom(effect.startMs, effect));
        const size_t first = parts.size();
        for (const MovedPart& part : map.On(copied.track))
            if (!part.IsRemoved()) AddCursorParts(parts, copied.content, map, part);
        // If the project already has the same effect, uses that one, so that it continues without a break.
        for (size_t i = first; i < parts.size(); ++i)
            for (const CursorEffectItem& effect : content.cursorEffects)
                if (parts[i].effect && effect == *parts[i].effect) parts[i].effect = &effect;
        SetCursorEffects(effects, parts);
    });
}

// Returns the sounds of a clip for its copy at this time.
std::vector<TimelineItem> SoundsForCopy(const CopiedClip& copied, int64_t startMs)
{
    // A webcam's film is silent beside its recording, but the copy may be elsewhere.
    Sequence apart;
    for (TimelineItem& sound : SoundsOf(copied.content.sequence, copied.track, copied.item))
        apart.tracks.push_back({.trackType = TrackType::Audio, .items = {std::move(sound)}});
    HearVoicesOnce(apart, copied.content.sequence);
    std::vector<TimelineItem> sounds;
    for (const Track& track : apart.tracks) {
        TimelineItem& sound = sounds.emplace_back(track.items.front());
        sound.startMs += startMs;
        sound.identity = {};
    }
    return sounds;
}

// Adds the sounds of a new clip. `before` is the sequence before both were added.
void AddSounds(Sequence& sequence, const Sequence& before, std::vector<TimelineItem> sounds,
               Followed& followed)
{
    for (TimelineItem& sound : sounds) followed.hasRoom &= AddSound(sequence, std::move(sound)) >= 0;
    HearVoicesOnce(sequence, before);
}

// Copies the clips that lie on a clip to its copy, with their sounds and everything that lies on them. It
// calls itself for each of them. They are on higher tracks, so this ends at the highest one.
void CopyClipsAbove(ProjectContent& content, const CopiedClip& copied, const Element& put, Followed& followed)
{
    const Sequence& source = copied.content.sequence;
    Sequence& sequence = content.sequence;
    const MainPictures mainPictures(source);
    const PictureMap map(source, copied.item, sequence, put);
    const ShownPlace from(source, copied.track, copied.item),
        to(sequence, put.track, *sequence.GetItem(put.track, put.index));
    const auto copyPart = [&](int track, const TimelineItem& clip, const MovedPart& below) {
        const int picture = TrackBelowPicture(source, track, clip);
        if ((picture >= 0 ? picture : mainPictures.TrackAt(clip.startMs)) != copied.track) return;
        const TimeSpan whole = clip.Span(), common = below.CommonWith(whole);
        if (!IsStill(clip)) {
            // On a locked track, the film has stayed, and its speech would be heard twice.
            if (followed.leftBehind.contains(source.tracks[track].trackName)) return;
            // The film of a webcam often ends a moment after its recording.
            if (common.LengthMs() < std::min({ShortestPartMs, whole.LengthMs(), below.before.lengthMs}))
                return;
        }
        const TimelineItem part = clip.Part(common.startMs, common.endMs);
        TimelineItem copy = part;
        copy.identity = {};
        copy.startMs += below.ShiftMs();
        if (IsStill(clip)) {
            const TimeSpan now = map.Follow(below, whole, {whole.startMs, whole.endMs}, true).now;
            if (now.IsEmpty()) return; // It ends before the first frame of the copied clip.
            copy.startMs = now.startMs;
            copy.lengthMs = copy.sourceRangeMs = now.LengthMs();
        }
        if (picture >= 0) copy.pictureProps.placement = from.MovedTo(to, PlacementOf(source, track, clip));
        // A logo of the whole project is already shown there, and also what has stayed when the only clip was
        // deleted.
        const auto isShown = [&](const Track& row) {
            const TimelineItem* const other = row.FindItemAt(copy.startMs);
            return other && other->sourcePath == copy.sourcePath &&
                   (IsStill(copy) || other->SourceTimeAt(copy.startMs) == copy.trimInMs) &&
                   other->pictureProps == copy.pictureProps && other->EndMs() >= copy.EndMs();
        };
        if (std::any_of(sequence.tracks.begin() + put.track + 1, sequence.tracks.end(), isShown)) return;
        const int above = TrackAbove(sequence, std::max(put.track, track - 1), copy.startMs, copy.lengthMs);
        followed.hasRoom &= above >= 0;
        if (above < 0) return;
        const Sequence before = sequence;
        const int index = sequence.tracks[above].InsertItemAtStart(std::move(copy), 0);
        const Element added{ElementKind::Item, index, above};
        const CopiedClip copiedAbove{part, track, copied.content};
        AddSounds(sequence, before, SoundsForCopy(copiedAbove, content.SpanOf(added).startMs), followed);
        CopyRecords(content, copiedAbove, added, followed.leftBehind);
        CopyClipsAbove(content, copiedAbove, added, followed);
    };
    for (int track = copied.track + 1; track < source.TrackCount(); ++track)
        if (KeepsTimes(source, track))
            for (const TimelineItem& clip : source.tracks[track].items)
                for (const MovedPart& below : map.During(copied.track, clip.Span()))
                    if (!below.IsRemoved()) copyPart(track, clip, below);
}

} // namespace

Followed FollowPictures(ProjectContent& content, const Sequence& before, std::vector<TimelineItem> brought,
                        bool keepsVoices)
{
    Followed followed;
    if (MainTrack(before) >= 0) {
        PictureMap map(before, content.sequence);
        followed.hasRemovedBlurs = RemovesBlurs(before, map);
        const std::vector<CalloutItem> callouts = content.callouts;
        MoveClipsAbove(content.sequence, before, map, followed.leftBehind);
        FollowRecords(content, before, map, followed.leftBehind);
        followed.hasRoom = FollowSounds(content.sequence, before, map, followed.leftBehind,
                                        followed.unknownSounds, keepsVoices);
        // What lay on a clip that is now on another track is put above that.
        for (int track = 0; track < before.TrackCount(); ++track)
            for (const MovedPart& part : map.On(track)) {
                if (part.IsRemoved() || part.toTrack == track) continue;
                const TimelineItem& clip = *before.tracks[track].FindItemAt(part.before.startMs);
                const int index = content.sequence.tracks[part.toTrack].FindItemIndexAt(part.now.startMs);
                CopiedClip moved{clip, track, {.sequence = before, .callouts = callouts}};
                // Sounds on locked tracks have stayed. If that is the recording's, its webcam is heard
                // instead.
                for (Track& row : moved.content.sequence.tracks)
                    if (row.locked && row.Takes(ItemKind::Audio)) row.items.clear();
                HearVoicesOnce(moved.content.sequence, before);
                CopyClipsAbove(content, moved, {ElementKind::Item, index, part.toTrack}, followed);
            }
    }
    AddSounds(content.sequence, before, std::move(brought), followed);
    return followed;
}

Followed FollowPictures(ProjectContent& content, const Sequence& before, const CopiedClip& copied,
                        const Element& put)
{
    const int64_t startMs = content.SpanOf(put).startMs;
    Followed followed = FollowPictures(content, before, SoundsForCopy(copied, startMs));
    const Element copy{put.kind, content.sequence.tracks[put.track].FindItemIndexAt(startMs), put.track};
    CopyRecords(content, copied, copy, followed.leftBehind);
    CopyClipsAbove(content, copied, copy, followed);
    return followed;
}

Element AddMedia(ProjectContent& content, int track, int64_t ms, std::vector<TimelineItem> items,
                 Followed* followed)
{
    Sequence& sequence = content.sequence;
    const Track* const row = sequence.GetTrack(track);
    if (!row || row->locked) return {};
    const auto taken = std::ranges::find_if(items, [&](auto& item) { return row->Takes(item.itemKind); });
    if (taken == items.end()) return {};
    for (TimelineItem& item : items) item.identity = {}; // the same file may be added several times
    TimelineItem item = *taken;
    item.startMs = std::max<int64_t>(ms, 0);
    if (item.itemKind == ItemKind::Audio) return content.AddSound(std::move(item), track);

    const Sequence before = sequence;
    const int index = AddItem(sequence, track, std::move(item));
    if (index < 0) return {};
    std::vector<TimelineItem>& clips = sequence.tracks[track].items;
    if (sequence.videoFormat != before.videoFormat) {
        // The first clip of a film may change the size of the frame, and thus the places of the others.
        TimelineItem added = std::move(clips[index]);
        clips.erase(clips.begin() + index);
        FollowFrame(content, before);
        clips.insert(clips.begin() + index, std::move(added));
    }
    // The sound of a recording may be a little longer than its pictures and would overlap the next one.
    const TimelineItem added = clips[index];
    std::erase_if(items, [](const TimelineItem& other) { return other.itemKind != ItemKind::Audio; });
    for (TimelineItem& sound : items) {
        sound.startMs = added.startMs;
        if (sound.lengthMs > added.lengthMs) sound = sound.Part(added.startMs, added.EndMs());
    }
    const Followed result = FollowPictures(content, before, std::move(items));
    if (followed) *followed = result;
    return {ElementKind::Item, sequence.tracks[track].FindItemIndexAt(added.startMs), track};
}

bool DropOldExactEdges(ProjectContent& content)
{
    bool hasChanged = false;
    const auto drop = [&](auto& records) {
        for (auto& record : records) {
            const auto [startMs, endMs] = record.Span();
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
