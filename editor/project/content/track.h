// A row of the timeline. Its items are in the order of time and never overlap; every operation keeps it so.
#pragma once

#include "editor/project/content/companions.h"
#include "editor/project/content/timelineitem.h"

enum class TrackType : uint8_t
{
    Video = 2, // films and pictures
    Audio,
    Marker,
    Text,
    SpecialEffect,
    Callout,
    Cursor,
    Survey
};

struct Track
{
    static constexpr size_t LongestName = 100; // bytes
    static constexpr int64_t ShortestPictureMs = 1000;

    int ItemCount() const { return int(items.size()); }
    bool HasItem(int index) const { return index >= 0 && index < ItemCount(); }
    // The end of the last item.
    int64_t GetTrackLength() const { return items.empty() ? 0 : items.back().EndMs(); }
    // The item that covers the time: -1 or null when there is none.
    int FindItemIndexAt(int64_t ms) const;
    const TimelineItem* FindItemAt(int64_t ms) const;
    bool Takes(ItemKind kind) const;
    // Where an item for this time goes: to the start of the first item that ends after it, if there is one.
    int64_t InsertTime(int64_t ms) const;
    bool HasRoom(int64_t startMs, int64_t lengthMs) const;

    // Moves that item and the later ones, backward no further than there is room.
    void ShiftFrom(int index, int64_t ms);

    // These return the index of the new item.
    // At the InsertTime of its start. The later items follow it without gaps.
    int InsertItem(TimelineItem item);
    // Directly behind the item before the index, or at 0. Later items make room.
    int InsertItemAtIndex(TimelineItem item, int index);
    // At its own start. Later items move by `shiftMs`, and the track must have room then.
    int InsertItemAtStart(TimelineItem item, int64_t shiftMs);
    // The second part; -1 when the time lies inside no item.
    int SplitAt(int64_t ms);

    // These are false when there is no such item.
    // Later items move back by its length.
    bool DeleteItem(int index);
    // Later items move by as much as the picture grows.
    bool SetPictureEnd(int index, int64_t ms);

    CString trackId; // 32 characters; empty for the tracks of a new project
    TrackType trackType = TrackType::Video;
    CString trackName;
    bool locked = false; // against edits on the timeline
    std::vector<TimelineItem> items;
    EffectSet effectSet;

    bool operator==(const Track&) const = default;
};
