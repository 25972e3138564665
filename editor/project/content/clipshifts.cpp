#include "editor/project/content/clipshifts.h"

namespace {

void AddShiftsOfTrack(std::vector<ClipShift>& shifts, const Sequence& before, const Sequence& after,
                      int track, const Element& taken, const Element& put)
{
    const Track* row = before.GetTrack(track);
    if (!row || row->trackType != TrackType::Video) return;
    const auto add = [&](const TimelineItem& clip, int toTrack, int index) {
        const TimelineItem* now = after.GetItem(toTrack, index);
        shifts.push_back(now ? ClipShift{clip, track, toTrack, {now->startMs, now->EndMs()}}
                             : ClipShift{clip, track, -1, {clip.startMs, clip.startMs}});
    };
    // The others are in their old order.
    for (int i = 0, next = 0; i < row->ItemCount(); ++i) {
        if (taken.track == track && taken.index == i) {
            add(row->items[i], put.track, put.index);
            continue;
        }
        if (put.track == track && put.index == next) ++next;
        add(row->items[i], track, next++);
    }
}

// The clip at the time, or else the one that ends there: a quiz is often the last thing of a film.
const ClipShift* ShiftAt(const std::vector<ClipShift>& shifts, int track, int64_t ms)
{
    const ClipShift* found = nullptr;
    for (const ClipShift& shift : shifts)
        if (shift.fromTrack == track && shift.clip.startMs <= ms && ms <= shift.clip.EndMs()) found = &shift;
    return found;
}

int64_t DeletedOf(const std::vector<ClipShift>& shifts, int track, TimeSpan span)
{
    for (const ClipShift& shift : shifts)
        if (shift.fromTrack == track && shift.toTrack < 0)
            return std::max<int64_t>(
                std::min(span.endMs, shift.clip.EndMs()) - std::max(span.startMs, shift.clip.startMs), 0);
    return 0;
}

template<class Record>
void TakeAlong(std::vector<Record>& records, const std::vector<ClipShift>& shifts, int track)
{
    std::vector<Record> kept;
    for (Record& record : records) {
        const ClipShift* shift = ShiftAt(shifts, track, record.startMs);
        if constexpr (requires { record.durationMs; }) {
            const int64_t deleted =
                shift ? DeletedOf(shifts, track, {record.startMs, record.startMs + record.durationMs}) : 0;
            record.durationMs -= deleted;
            if (deleted && record.durationMs < ProjectContent::ShortestRecordMs) continue;
        }
        // A cursor effect lasts until the next: one from the very start is the whole film's.
        const bool fromTheStart = std::is_same_v<Record, CursorEffectItem> && record.startMs == 0;
        if (shift && !fromTheStart) record.startMs = shift->Follow(record.startMs);
        kept.push_back(std::move(record));
    }
    records = std::move(kept);
}

} // namespace

int64_t ClipShift::Follow(int64_t ms) const
{
    return ms == clip.EndMs() ? now.endMs : std::min(now.startMs + ms - clip.startMs, now.endMs);
}

std::vector<ClipShift> ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken,
                                const Element& put)
{
    std::vector<ClipShift> shifts;
    AddShiftsOfTrack(shifts, before, after, taken.track, taken, put);
    if (put.track != taken.track) AddShiftsOfTrack(shifts, before, after, put.track, taken, put);
    std::ranges::stable_sort(shifts, {}, [](const ClipShift& shift) { return shift.clip.startMs; });
    return shifts;
}

void TakeRecordsAlong(ProjectContent& content, const std::vector<ClipShift>& shifts)
{
    std::vector<Track>& tracks = content.sequence.tracks;
    const auto follow = [&](auto& records, TrackType row) {
        if (std::ranges::none_of(tracks, [&](auto& track) { return track.trackType == row && track.locked; }))
            TakeAlong(records, shifts, content.sequence.FirstTrackOfType(TrackType::Video));
    };
    follow(content.captions, TrackType::Text);
    follow(content.callouts, TrackType::Callout);
    follow(content.cursorEffects, TrackType::Cursor);
    follow(content.quizItems, TrackType::Survey);
    follow(content.markers, TrackType::Marker);
    for (int track = 0; track < int(tracks.size()); ++track) {
        TakeAlong(tracks[track].effectSet.entries, shifts, track);
        std::ranges::stable_sort(tracks[track].effectSet.entries, {}, &EffectEntry::startMs);
    }
}
