#include "editor/project/content/clipshifts.h"

namespace {

constexpr int64_t Forever = 10'000'000'000; // longer than any film, and its microseconds fit into 64 bits

void AddClips(ClipShifts& shifts, const Sequence& before, const Sequence& after, int track,
              const Element& taken, const Element& put)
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

// Adds the part of a gap that has moved to this time.
void AddGap(ClipShifts& shifts, int64_t startMs, TimeSpan now, int fromTrack, int toTrack)
{
    if (now.startMs >= now.endMs) return;
    const TimeSpan before{startMs, startMs + now.endMs - now.startMs};
    shifts.push_back({ClipTimes(before), fromTrack, toTrack, now});
}

// Adds a gap that is now somewhere in the free time of `between`. If a clip was put there, the gap continues
// behind it.
void AddGapBetween(ClipShifts& shifts, TimeSpan gap, TimeSpan between, int fromTrack, const Track& track,
                   int toTrack)
{
    for (const TimelineItem& item : track.items) {
        if (item.EndMs() <= between.startMs || item.startMs >= between.endMs) continue;
        const int64_t before =
            std::clamp<int64_t>(item.startMs - between.startMs, 0, gap.endMs - gap.startMs);
        AddGap(shifts, gap.startMs, {between.startMs, between.startMs + before}, fromTrack, toTrack);
        gap.startMs += before;
        between.startMs = item.EndMs();
    }
    const int64_t rest = std::min(between.endMs - between.startMs, gap.endMs - gap.startMs);
    AddGap(shifts, gap.startMs, {between.startMs, between.startMs + rest}, fromTrack, toTrack);
}

void AddGaps(ClipShifts& shifts, const Sequence& after, const ClipShifts& clips, int track,
             const Element& taken)
{
    const int count = int(clips.size()), takenIndex = taken.track == track ? taken.index : -1;
    for (int i = 0; i < count; ++i) {
        const TimeSpan gap{i ? clips[i - 1].clip.EndMs() : 0, clips[i].clip.startMs};
        if (gap.startMs >= gap.endMs) continue;
        // If a clip beside it was taken away, the gap stays at the other one.
        const int next = i == takenIndex ? i + 1 : i;
        TimeSpan between{i ? clips[i - 1].now.endMs : 0, next < count ? clips[next].now.startMs : Forever};
        if (i > 0 && i - 1 == takenIndex) between.startMs = between.endMs - (gap.endMs - gap.startMs);
        AddGapBetween(shifts, gap, between, track, after.tracks[track], track);
    }
    if (clips.empty() || clips.back().toTrack < 0) return;
    // A record may last longer than the last clip. That time moves with the clip and ends at the next one,
    // because the record belongs to the pictures on which it begins.
    const auto& [clip, from, toTrack, now] = clips.back();
    int64_t endMs = Forever;
    for (const TimelineItem& item : after.tracks[toTrack].items)
        if (item.startMs >= now.endMs) endMs = std::min(endMs, item.startMs);
    AddGap(shifts, clip.EndMs(), {now.endMs, endMs}, track, toTrack);
}

void AddShiftsOfTrack(ClipShifts& shifts, const Sequence& before, const Sequence& after, int track,
                      const Element& taken, const Element& put)
{
    const Track* row = before.GetTrack(track);
    if (!row || row->trackType != TrackType::Video) return;
    ClipShifts clips;
    AddClips(clips, before, after, track, taken, put);
    shifts.insert(shifts.end(), clips.begin(), clips.end());
    AddGaps(shifts, after, clips, track, taken);
}

} // namespace

ClipTimes ClipShift::ClipNow() const
{
    ClipTimes moved = clip;
    moved.startMs = now.startMs;
    moved.lengthMs = now.endMs - now.startMs;
    return moved;
}

std::optional<int64_t> ClipShift::ShiftAt(int64_t ms) const
{
    const int64_t shiftMs = now.startMs - clip.startMs;
    return toTrack < 0 || ms + shiftMs >= now.endMs ? std::nullopt : std::optional(shiftMs);
}

bool HasOldClip(const ClipShifts& shifts, int track, TimeSpan between)
{
    return std::ranges::any_of(shifts, [&](const ClipShift& shift) {
        return shift.fromTrack == track && shift.toTrack == track && !shift.IsGap() &&
               shift.now.startMs < between.endMs && shift.now.endMs > between.startMs;
    });
}

ClipShifts ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken, const Element& put)
{
    ClipShifts shifts;
    AddShiftsOfTrack(shifts, before, after, taken.track, taken, put);
    if (put.track != taken.track) AddShiftsOfTrack(shifts, before, after, put.track, taken, put);
    const auto startOf = [](const ClipShift& shift) { return shift.clip.startMs; };
    if (!std::ranges::is_sorted(shifts, {}, startOf)) std::ranges::stable_sort(shifts, {}, startOf);
    return shifts;
}
