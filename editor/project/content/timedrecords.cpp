#include "editor/project/content/timedrecords.h"

#include <utility>

#include "editor/project/content/frameclock.h"
#include "editor/project/content/recordid.h"

namespace {

using Shifts = std::vector<ClipShift>;
using Spans = std::vector<TimeSpan>;

// Records with a duration.

template<class Record>
TimeSpan SpanOf(const Record& record)
{
    if constexpr (requires { record.leadMs; })
        return {record.startMs - record.leadMs, record.startMs + record.durationMs + record.tailMs};
    else
        return {record.startMs, record.startMs + record.durationMs};
}

template<class Record>
Record WithSpan(Record record, TimeSpan span)
{
    const TimeSpan old = SpanOf(record);
    record.startMs += span.startMs - old.startMs;
    if (span.endMs - span.startMs == old.endMs - old.startMs) return record;
    record.startMs = span.startMs;
    record.durationMs = span.endMs - span.startMs;
    if constexpr (requires { record.leadMs; }) record.leadMs = record.tailMs = 0;
    return record;
}

// Sorts the spans and joins adjacent ones.
Spans Joined(Spans spans)
{
    std::ranges::sort(spans, {}, &TimeSpan::startMs);
    Spans joined;
    for (const TimeSpan& span : spans)
        if (!joined.empty() && span.startMs <= joined.back().endMs)
            joined.back().endMs = std::max(joined.back().endMs, span.endMs);
        else
            joined.push_back(span);
    return joined;
}

// Returns the end of the last clip.
int64_t EndOfClips(const Shifts& shifts, int track)
{
    int64_t end = 0;
    for (const ClipShift& shift : shifts)
        if (shift.fromTrack == track && !shift.IsGap()) end = std::max(end, shift.clip.EndMs());
    return end;
}

template<class Record>
struct Taken
{
    Record record;
    TimeSpan before;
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

// Joins records that an earlier edit has divided.
template<class Record>
void JoinParts(std::vector<Taken<Record>>& records, const Track& track)
{
    const auto continues = [&](const Taken<Record>& first, const Taken<Record>& second) {
        const TimeSpan span = SpanOf(first.record), next = SpanOf(second.record);
        return span.endMs == next.startMs && first.before.endMs != second.before.startMs &&
               IsCutWithoutLoss(track, next.startMs) &&
               WithSpan(first.record, next) == WithSpan(second.record, next);
    };
    for (size_t i = 0; i < records.size();) {
        const auto next =
            std::ranges::find_if(records, [&](auto& other) { return continues(records[i], other); });
        if (next == records.end()) {
            ++i;
            continue;
        }
        const TimeSpan whole{SpanOf(records[i].record).startMs, SpanOf(next->record).endMs};
        records[i] = {WithSpan(records[i].record, whole), {records[i].before.startMs, next->before.endMs}};
        if (next - records.begin() < std::ptrdiff_t(i)) --i;
        records.erase(next);
    }
}

// All times within a frame of the film show the same picture. Returns the time within the frame at which a
// picture of the clip starts, if there is one. After the clip has moved, a record that starts in the middle
// of a picture would miss its first frame.
int64_t StartOfPicture(const FrameClock& film, const TimelineItem& clip, int64_t ms)
{
    if (clip.itemKind != ItemKind::Video || clip.videoInfo.frameRate <= 0 || ms <= clip.startMs ||
        ms >= clip.EndMs())
        return ms;
    const FrameClock pictures = FrameClock::OfRate(clip.videoInfo.frameRate);
    const auto startOf = [&](int64_t picture) {
        return pictures.TimeOf(picture) / 1000 - clip.trimInMs + clip.startMs;
    };
    const int64_t shown = pictures.FrameAt(clip.SourceTimeAt(ms)), next = film.FirstFrom(ms);
    if (startOf(shown) > film.TimeOf(next - 1) / 1000) return std::max(startOf(shown), clip.startMs);
    if (startOf(shown + 1) <= film.TimeOf(next) / 1000) return std::min(startOf(shown + 1), clip.EndMs());
    return ms;
}

// Calls `put` with each part of the records and the number of its track.
template<class Record>
void FollowPictures(const std::vector<Record>& records, const FrameClock& film, const Shifts& shifts,
                    int track, const auto& put)
{
    const int64_t end = EndOfClips(shifts, track);
    for (const Record& record : records) {
        const TimeSpan span = SpanOf(record);
        if (record.startMs < 0 || span.startMs >= end || span.startMs >= span.endMs) {
            put(Taken<Record>{record, span}, track);
            continue;
        }
        std::vector<std::pair<int, Spans>> parts;
        for (const ClipShift& shift : shifts) {
            if (shift.fromTrack != track || shift.toTrack < 0) continue;
            const bool hasMoved = shift.now.startMs != shift.clip.startMs;
            const TimeSpan part =
                shift.Follow(hasMoved ? TimeSpan{StartOfPicture(film, shift.clip, span.startMs),
                                                 StartOfPicture(film, shift.clip, span.endMs)}
                                      : span);
            if (part.startMs >= part.endMs) continue;
            auto found = std::ranges::find(parts, shift.toTrack, &std::pair<int, Spans>::first);
            if (found == parts.end()) found = parts.insert(found, {shift.toTrack, {}});
            found->second.push_back(part);
        }
        for (auto& [toTrack, spans] : parts)
            for (const TimeSpan& part : Joined(std::move(spans)))
                put(Taken<Record>{WithSpan(record, part), span}, toTrack);
    }
}

template<class Record>
std::vector<Record> RecordsOf(std::vector<Taken<Record>> taken, const Track& track)
{
    JoinParts(taken, track);
    std::vector<Record> records;
    for (Taken<Record>& each : taken) records.push_back(std::move(each.record));
    return records;
}

template<class Record>
void TakeAlong(std::vector<Record>& records, const Sequence& sequence, const Shifts& shifts, int track)
{
    std::vector<Taken<Record>> taken;
    FollowPictures(records, FrameClock::OfRate(sequence.FrameRate()), shifts, track,
                   [&](Taken<Record> part, int) { taken.push_back(std::move(part)); });
    records = RecordsOf(std::move(taken), sequence.tracks[track]);
}

void TakeEffectsAlong(Sequence& sequence, const Shifts& shifts)
{
    std::vector<Track>& tracks = sequence.tracks;
    const FrameClock film = FrameClock::OfRate(sequence.FrameRate());
    std::vector<std::vector<Taken<EffectEntry>>> taken(tracks.size());
    for (int track = 0; track < int(tracks.size()); ++track) {
        const bool isConcerned = std::ranges::count(shifts, track, &ClipShift::fromTrack);
        for (const EffectEntry& entry : tracks[track].effectSet.entries)
            if (!isConcerned) taken[track].push_back({entry, SpanOf(entry)});
        if (isConcerned)
            FollowPictures(tracks[track].effectSet.entries, film, shifts, track,
                           [&](Taken<EffectEntry> part, int to) { taken[to].push_back(std::move(part)); });
    }
    for (size_t track = 0; track < tracks.size(); ++track) {
        EffectSet& set = tracks[track].effectSet;
        set.entries = RecordsOf(std::move(taken[track]), tracks[track]);
        std::ranges::stable_sort(set.entries, {}, &EffectEntry::startMs);
        if (!set.entries.empty() && set.setName.empty()) set.setName = NewSetName();
    }
}

// Records without a duration.

// If two clips touch at this time, returns the second one. A clip that ends there also counts, because
// quizzes are often at the end of a film.
const ClipShift* ShiftAt(const Shifts& shifts, int track, int64_t ms)
{
    const ClipShift* found = nullptr;
    for (const ClipShift& shift : shifts) {
        if (shift.fromTrack != track || ms < shift.clip.startMs || ms > shift.clip.EndMs()) continue;
        if (!found || found->IsGap() || !shift.IsGap()) found = &shift;
    }
    return found;
}

template<class Record>
void MovePoints(std::vector<Record>& records, const Shifts& shifts, int track)
{
    const int64_t end = EndOfClips(shifts, track);
    for (Record& record : records)
        if (const ClipShift* shift = ShiftAt(shifts, track, record.startMs); shift && record.startMs <= end)
            record.startMs = shift->Follow(record.startMs);
}

void CopyQuizzes(ProjectContent& content, const ProjectContent& source, const ClipShift& copied)
{
    const Track& track = source.sequence.tracks[copied.fromTrack];
    for (QuizItem quiz : source.quizItems) {
        const bool isLast = quiz.startMs == copied.clip.EndMs() && !track.FindItemAt(quiz.startMs);
        if (!isLast && !copied.clip.Covers(quiz.startMs)) continue;
        quiz.startMs = copied.Follow(quiz.startMs);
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
                        const ClipShift& shift)
{
    stretches.push_back({shift.now.startMs, content.CursorEffectAt(shift.clip.startMs)});
    for (const CursorEffectItem& effect : content.cursorEffects)
        if (shift.clip.startMs < effect.startMs && effect.startMs < shift.clip.EndMs())
            stretches.push_back(StretchFrom(shift.Follow(effect.startMs), effect));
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

void TakeCursorEffectsAlong(ProjectContent& content, const Shifts& shifts, int track)
{
    std::vector<CursorStretch> stretches;
    // An effect from the start applies to the whole film.
    if (const CursorEffectItem* first = content.CursorEffectAt(0)) stretches.push_back({0, first});
    for (const ClipShift& shift : shifts)
        if (shift.fromTrack == track && shift.toTrack == track) AddCursorStretches(stretches, content, shift);
    SetCursorEffects(content.cursorEffects, stretches);
}

void CopyCursorEffects(ProjectContent& content, const ProjectContent& source, const ClipShift& copied)
{
    std::vector<CursorStretch> stretches{{copied.now.endMs, content.CursorEffectAt(copied.now.endMs)}};
    for (const CursorEffectItem& effect : content.cursorEffects)
        if (effect.startMs < copied.now.startMs || effect.startMs >= copied.now.endMs)
            stretches.push_back(StretchFrom(effect.startMs, effect));
    const size_t first = stretches.size();
    AddCursorStretches(stretches, source, copied);
    // If the project already has the same effect, uses that one, so that it continues without a break.
    for (size_t i = first; i < stretches.size(); ++i)
        for (const CursorEffectItem& effect : content.cursorEffects)
            if (stretches[i].effect && effect == *stretches[i].effect) stretches[i].effect = &effect;
    SetCursorEffects(content.cursorEffects, stretches);
}

template<class Function>
void ForUnlockedRow(const ProjectContent& content, TrackType row, const Function& function)
{
    if (std::ranges::none_of(content.sequence.tracks,
                             [&](auto& track) { return track.trackType == row && track.locked; }))
        function();
}

} // namespace

void TakeRecordsAlong(ProjectContent& content, const std::vector<ClipShift>& shifts)
{
    const int main = content.sequence.FirstTrackOfType(TrackType::Video);
    TakeEffectsAlong(content.sequence, shifts);
    if (!std::ranges::count(shifts, main, &ClipShift::fromTrack)) return;
    ForUnlockedRow(content, TrackType::Text,
                   [&] { TakeAlong(content.captions, content.sequence, shifts, main); });
    ForUnlockedRow(content, TrackType::Callout,
                   [&] { TakeAlong(content.callouts, content.sequence, shifts, main); });
    ForUnlockedRow(content, TrackType::Survey, [&] { MovePoints(content.quizItems, shifts, main); });
    ForUnlockedRow(content, TrackType::Marker, [&] { MovePoints(content.markers, shifts, main); });
    ForUnlockedRow(content, TrackType::Cursor, [&] { TakeCursorEffectsAlong(content, shifts, main); });
}

void CopyRecordsAlong(ProjectContent& content, const ProjectContent& source, const ClipShift& copied)
{
    const auto copy = [&](const auto& records, const auto& put) {
        for (const auto& record : records) {
            const TimeSpan part = copied.Follow(SpanOf(record));
            if (record.startMs >= 0 && part.startMs < part.endMs) put(WithSpan(record, part));
        }
    };
    if (const Track* track = source.sequence.GetTrack(copied.fromTrack))
        copy(track->effectSet.entries,
             [&](EffectEntry entry) { content.InsertEffectEntry(copied.toTrack, std::move(entry)); });
    if (copied.fromTrack != source.sequence.FirstTrackOfType(TrackType::Video)) return;
    ForUnlockedRow(content, TrackType::Text, [&] {
        copy(source.captions,
             [&](CaptionItem caption) { InsertByTime(content.captions, std::move(caption)); });
    });
    ForUnlockedRow(content, TrackType::Callout, [&] {
        copy(source.callouts,
             [&](CalloutItem callout) { InsertByTime(content.callouts, std::move(callout)); });
    });
    ForUnlockedRow(content, TrackType::Survey, [&] { CopyQuizzes(content, source, copied); });
    ForUnlockedRow(content, TrackType::Cursor, [&] { CopyCursorEffects(content, source, copied); });
}
