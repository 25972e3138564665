#include "editor/project/content/clipshifts.h"

namespace {

using Shifts = std::vector<ClipShift>;

constexpr int64_t Forever = INT64_MAX / 4;

void AddClips(Shifts& shifts, const Sequence& before, const Sequence& after, int track, const Element& taken,
              const Element& put)
{
    const auto add = [&](const TimelineItem& clip, int toTrack, int index) {
        const TimelineItem* now = after.GetItem(toTrack, index);
        shifts.push_back(now ? ClipShift{clip, track, toTrack, {now->startMs, now->EndMs()}}
                             : ClipShift{clip, track, -1, {clip.startMs, clip.startMs}});
    };
    // The other clips are still in the same order.
    int next = 0;
    for (int i = 0; i < before.tracks[track].ItemCount(); ++i) {
        const TimelineItem& clip = before.tracks[track].items[i];
        if (taken.track == track && taken.index == i) {
            add(clip, put.track, put.index);
            continue;
        }
        if (put.track == track && put.index == next) ++next;
        add(clip, track, next++);
    }
}

// Adds the parts of the gap, moved by `shiftMs`, that are still not covered by a clip.
void AddGap(Shifts& shifts, TimeSpan gap, int64_t shiftMs, int fromTrack, const Track& track, int toTrack)
{
    int64_t freeMs = gap.startMs + shiftMs;
    const int64_t endMs = gap.endMs + shiftMs;
    const auto add = [&](int64_t untilMs) {
        if (freeMs >= untilMs) return;
        const TimelineItem empty{.startMs = freeMs - shiftMs, .lengthMs = untilMs - freeMs};
        shifts.push_back({empty, fromTrack, toTrack, {freeMs, untilMs}});
    };
    for (const TimelineItem& item : track.items) {
        if (item.EndMs() <= freeMs) continue;
        if (item.startMs >= endMs) break;
        add(item.startMs);
        freeMs = item.EndMs();
    }
    add(endMs);
}

// A gap moves with the clip before it or, if that was removed, with the next one. The time after the last
// clip always moves with that clip.
void AddGaps(Shifts& shifts, const Sequence& after, const Shifts& clips, int track, const Element& taken)
{
    const auto isTaken = [&](size_t i) { return taken.track == track && taken.index == int(i); };
    for (size_t i = 0; i <= clips.size(); ++i) {
        const bool isLast = i == clips.size();
        const TimeSpan gap{i ? clips[i - 1].clip.EndMs() : 0, isLast ? Forever : clips[i].clip.startMs};
        if (gap.startMs >= gap.endMs) continue;
        int64_t shiftMs = 0;
        int toTrack = track;
        if (i > 0 && (isLast || !isTaken(i - 1))) {
            shiftMs = clips[i - 1].now.endMs - gap.startMs;
            toTrack = clips[i - 1].toTrack;
        } else if (i > 0) {
            shiftMs = clips[i].now.startMs - gap.endMs;
        }
        if (toTrack >= 0) AddGap(shifts, gap, shiftMs, track, after.tracks[toTrack], toTrack);
    }
}

void AddShiftsOfTrack(Shifts& shifts, const Sequence& before, const Sequence& after, int track,
                      const Element& taken, const Element& put)
{
    const Track* row = before.GetTrack(track);
    if (!row || row->trackType != TrackType::Video) return;
    Shifts clips;
    AddClips(clips, before, after, track, taken, put);
    shifts.insert(shifts.end(), clips.begin(), clips.end());
    AddGaps(shifts, after, clips, track, taken);
}

} // namespace

int64_t ClipShift::Follow(int64_t ms) const
{
    return ms == clip.EndMs() ? now.endMs : std::min(now.startMs + ms - clip.startMs, now.endMs);
}

TimeSpan ClipShift::Follow(TimeSpan span) const
{
    const TimeSpan common{std::max(span.startMs, clip.startMs), std::min(span.endMs, clip.EndMs())};
    if (common.startMs >= common.endMs) return {};
    return {Follow(common.startMs), Follow(common.endMs)};
}

std::vector<ClipShift> ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken,
                                const Element& put)
{
    Shifts shifts;
    AddShiftsOfTrack(shifts, before, after, taken.track, taken, put);
    if (put.track != taken.track) AddShiftsOfTrack(shifts, before, after, put.track, taken, put);
    std::ranges::stable_sort(shifts, {}, [](const ClipShift& shift) { return shift.clip.startMs; });
    return shifts;
}
