/*
 * Finds, inserts, moves, splits and resizes the items of a track while keeping them sorted and
 * apart. Most searches go through FirstEndingAfter, which relies on that order. Insertions end in
 * InsertItemAtStart, which may leave an overlap for PushAfter to resolve. Indexes become outdated
 * when an item is inserted or erased.
 */
#include "editor/project/content/track.h"

#include <utility>

namespace {

int FirstEndingAfter(const std::vector<TimelineItem>& items, int64_t ms)
{
    // An item that ends exactly at `ms` is skipped, since its end doesn't belong to it. The result
    // is ItemCount() if no item ends later.
    return int(std::ranges::upper_bound(items, ms, {}, &TimelineItem::EndMs) - items.begin());
}

} // namespace

int Track::FindItemIndexAt(int64_t ms) const
{
    const int index = FirstEndingAfter(items, ms);
    return HasItem(index) && items[index].Covers(ms) ? index : -1;
}

const TimelineItem* Track::FindItemAt(int64_t ms) const
{
    const int index = FindItemIndexAt(ms);
    return index < 0 ? nullptr : &items[index];
}

bool Track::Takes(ItemKind kind) const
{
    return trackType == (kind == ItemKind::Audio ? TrackType::Audio : TrackType::Video);
}

int64_t Track::InsertTime(int64_t ms) const
{
    const int index = FirstEndingAfter(items, ms);
    return HasItem(index) ? items[index].startMs : std::max<int64_t>(ms, 0);
}

int Track::InsertItemAtIndex(TimelineItem item, int index)
{
    index = std::clamp(index, 0, ItemCount());
    item.startMs = index > 0 ? items[index - 1].EndMs() : 0;
    // Read before the call, because the move could otherwise empty the item before its length is
    // used.
    const int64_t length = item.lengthMs;
    return InsertItemAtStart(std::move(item), length);
}

int Track::InsertItemAtStart(TimelineItem item, int64_t shiftMs)
{
    const int index = FirstEndingAfter(items, item.startMs);
    ShiftFrom(index, shiftMs);
    items.insert(items.begin() + index, std::move(item));
    return index;
}

void Track::ShiftFrom(int index, int64_t ms)
{
    for (; index < ItemCount(); ++index) items[index].startMs += ms;
}

void Track::PushAfter(int index)
{
    // Stops at the first item that doesn't overlap, so a gap absorbs the push and everything
    // behind it stays.
    for (; HasItem(index + 1) && items[index + 1].startMs < items[index].EndMs(); ++index)
        items[index + 1].startMs = items[index].EndMs();
}

int Track::InsertAndPush(TimelineItem item)
{
    item.startMs = std::max<int64_t>(item.startMs, 0);
    // Starting where the existing item starts puts the new one before it instead of dividing it.
    if (const TimelineItem* there = FindItemAt(item.startMs)) item.startMs = there->startMs;
    const int index = InsertItemAtStart(std::move(item), 0);
    PushAfter(index);
    return index;
}

bool Track::HasRoom(int64_t startMs, int64_t lengthMs) const
{
    const int next = FirstEndingAfter(items, startMs);
    return !HasItem(next) || items[next].startMs >= startMs + lengthMs;
}

int64_t Track::NearestRoom(int64_t startMs, int64_t lengthMs) const
{
    const int64_t wanted = std::max<int64_t>(startMs, 0);
    if (HasRoom(wanted, lengthMs)) return wanted;
    // The end of the track has room for any length, so it is the fallback. Other candidates touch
    // an item on one side. With items at 0-4000 and 9000-12000, a length of 3000 wanted at 7000
    // goes to 6000, which is nearer than 4000 or 12000.
    int64_t nearest = GetTrackLength();
    for (const TimelineItem& item : items)
        for (const int64_t ms : {item.startMs - lengthMs, item.EndMs()})
            if (ms >= 0 && std::abs(ms - wanted) < std::abs(nearest - wanted) && HasRoom(ms, lengthMs))
                nearest = ms;
    return nearest;
}

int Track::MoveToRoom(int index, int64_t ms)
{
    TimelineItem item = items[index];
    // Erased first, so that its old place counts as free.
    items.erase(items.begin() + index);
    item.startMs = NearestRoom(ms, item.lengthMs);
    return InsertItemAtStart(std::move(item), 0);
}

int Track::SplitAt(int64_t ms)
{
    const int index = FindItemIndexAt(ms);
    if (index < 0 || items[index].startMs == ms) return -1;
    // A copy, because the first part overwrites the item from which the second is still to be
    // made.
    const TimelineItem whole = items[index];
    items[index] = whole.Part(whole.startMs, ms);
    items.insert(items.begin() + index + 1, whole.Part(ms, whole.EndMs()));
    return index + 1;
}

void Track::PassOnEnds(int index)
{
    const TimelineItem& removed = items[index];
    if (index > 0 && items[index - 1].IsContinuedBy(removed)) items[index - 1].TakeEndOf(removed);
    if (HasItem(index + 1) && removed.IsContinuedBy(items[index + 1])) items[index + 1].TakeStartOf(removed);
}

int64_t Track::SetAudioLevels(int index, const AudioItemSettings& levels)
{
    TimelineItem& sound = items[index];
    const AudioItemSettings before = std::exchange(sound.audioLevels, levels);
    if (levels.fadeIn != before.fadeIn) sound.fadeInBeforeMs = 0;
    if (levels.fadeOut != before.fadeOut) sound.fadeOutAfterMs = 0;
    // Rounds up so that the end of the sound isn't lost: 1001 ms at speed 200 need 501 ms. The
    // speed must not be 0.
    const int64_t wanted = (sound.sourceRangeMs * 100 + levels.speed - 1) / levels.speed;
    // At an unchanged speed other than 100, a sound that was shortened for lack of room is still
    // extended here. This works because sourceRangeMs keeps the full range.
    if (levels.speed == before.speed && (levels.speed == 100 || wanted <= sound.lengthMs)) return 0;
    const int64_t room = HasItem(index + 1) ? items[index + 1].startMs - sound.startMs : wanted;
    sound.lengthMs = std::max<int64_t>(std::min(wanted, room), 1);
    return wanted - sound.lengthMs;
}

bool Track::DeleteItem(int index)
{
    if (!HasItem(index)) return false;
    // Must precede the erasure, which would remove the length and change the indexes.
    if (trackType != TrackType::Audio) ShiftFrom(index + 1, -items[index].lengthMs);
    items.erase(items.begin() + index);
    return true;
}

bool Track::SetPictureEnd(int index, int64_t ms, bool keepsOthers)
{
    if (!HasItem(index) || !IsStill(items[index])) return false;
    TimelineItem& picture = items[index];
    int64_t length = std::max(ms - picture.startMs, ShortestPictureMs);
    if (!keepsOthers)
        ShiftFrom(index + 1, length - picture.lengthMs);
    else if (HasItem(index + 1))
        length = std::min(length, items[index + 1].startMs - picture.startMs);
    // Set after the shift above, which needs the old length. Both values stay equal, so that Part
    // divides a still picture without scaling.
    picture.lengthMs = picture.sourceRangeMs = length;
    return true;
}
