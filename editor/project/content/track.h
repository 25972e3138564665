// A track of the timeline. Its items are sorted by time and never overlap.
#pragma once

#include "editor/project/content/companions.h"
#include "editor/project/content/timelineitem.h"

enum class TrackType : uint8_t
{
    Video = 2, // also contains pictures
    Audio,
    Marker,
    Text,
    SpecialEffect,
    Callout,
    Cursor,
    Survey,
    Last = Survey // Projects store the numbers, so add new types only at the end.
};

struct Track
{
    static constexpr size_t LongestName = 100; // bytes
    static constexpr int64_t ShortestPictureMs = 1000;

    int ItemCount() const { return int(items.size()); }
    bool HasItem(int index) const { return index >= 0 && index < ItemCount(); }
    // Returns the end of the last item.
    int64_t GetTrackLength() const { return items.empty() ? 0 : items.back().EndMs(); }
    // Return the item at this time, or -1 and null if there is none.
    int FindItemIndexAt(int64_t ms) const;
    const TimelineItem* FindItemAt(int64_t ms) const;
    bool Takes(ItemKind kind) const;
    // Returns where an item for this time is inserted: at the start of the first item that ends later, if
    // there is one.
    int64_t InsertTime(int64_t ms) const;
    bool HasRoom(int64_t startMs, int64_t lengthMs) const;
    // Returns the start time with enough room that is nearest to this one.
    int64_t NearestRoom(int64_t startMs, int64_t lengthMs) const;

    // Moves this item and all later ones. The caller must make sure that they don't overlap the item before.
    void ShiftFrom(int index, int64_t ms);

    // These functions return the index of the new item. This one inserts it directly after the item before
    // the index, or at 0. Later items make room.
    int InsertItemAtIndex(TimelineItem item, int index);
    // Inserts it at its own start. Later items move by `shiftMs`, which must make enough room.
    int InsertItemAtStart(TimelineItem item, int64_t shiftMs);
    // Inserts it at its own start, or at that of the item there. Only items that it would overlap move.
    int InsertAndPush(TimelineItem item);
    // Moves an item to the NearestRoom and leaves the others where they are.
    int MoveToRoom(int index, int64_t ms);
    // Returns the second part, or -1 if there is no item at this time. For an edit of the user, call
    // SplitBetweenPictures. Otherwise, a project with another frame rate shows a picture of a part that was
    // removed.
    int SplitAt(int64_t ms);
    // Call it before an item is removed from the track. If a split has separated it from the items beside it,
    // they are cut off there, and get the transition and the fades.
    void PassOnEnds(int index);
    // Changes the volume, the fades and the speed of a sound. At another speed, it gets the length that it
    // needs, if the next one leaves enough room. Returns how many milliseconds are missing.
    int64_t SetAudioLevels(int index, const AudioItemSettings& levels);

    // These functions return false if there is no such item. When a clip with pictures is deleted, later ones
    // move back by its length. A deleted sound leaves silence.
    bool DeleteItem(int index);
    // Later items move by the change of the length. If they shall stay, the picture ends at the next one.
    bool SetPictureEnd(int index, int64_t ms, bool keepsOthers = false);

    // Moves later items as far as necessary, so that none overlaps the one before it.
    void PushAfter(int index);

    CString trackId; // 32 characters, unique; empty for the tracks of a new project
    TrackType trackType = TrackType::Video;
    CString trackName;
    bool locked = false; // can't be changed on the timeline
    std::vector<TimelineItem> items;
    EffectSet effectSet;

    bool operator==(const Track&) const = default;
};
