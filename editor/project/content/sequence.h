// The tracks of a film, from the bottom picture to the top one, and the film's size and rates.
#pragma once

#include <initializer_list>

#include "editor/project/content/track.h"

struct Sequence
{
    static constexpr int MostTracks = 127;
    static constexpr int64_t ShortestTimelineMs = 120000;

    // 640 x 480 at 15 frames a second, 44100 Hz stereo, with tracks named "Track1" and so on.
    static Sequence WithTracks(std::initializer_list<TrackType> types);

    int TrackCount() const { return int(tracks.size()); }
    // Null where there is none.
    const Track* GetTrack(int index) const;
    Track* GetTrack(int index);
    const TimelineItem* GetItem(int track, int index) const;
    TimelineItem* GetItem(int track, int index);
    // The last track of the type, and the first; -1 when there is none.
    int FindTrackOfType(TrackType type) const;
    int FirstTrackOfType(TrackType type) const;

    // The end of the last clip.
    int64_t GetDuration() const;
    // What the timeline shows: two minutes at least.
    int64_t GetTimelineLength() const;
    // 15 when the format has none.
    double FrameRate() const;
    // The file name of the first track's clip at the time, or empty.
    CString GetSourceNameAt(int64_t ms) const;

    // The index of the new track; -1 when there are too many. Without a name it gets a free one.
    int AddTrack(int position, TrackType type, const CString& name = {});
    // "Track3" for position 2, or the next number that no track has.
    CString FreeTrackName(int position) const;
    bool RemoveTrack(int index);

    // Places an item that comes from a file, as Track::InsertItem does; films that make room for it take
    // their sounds along. Its own sounds get its start, each on an audio track that has room or on a new one.
    // The first clip gives the sequence its format, but for a size that the user has chosen. The item's
    // index; -1 when the track does not take it.
    int AddItem(int track, TimelineItem item, std::vector<TimelineItem> sounds = {});
    // At its own start, on an audio track that has room or on a new one, so that nothing moves. False, and
    // no change, when there are too many tracks.
    bool AddSound(TimelineItem sound);
    // Puts a copy of an item at an index of a track. Its index; -1 when the track does not take it.
    int PasteItem(TimelineItem item, int track, int index);
    // The index counts without the item. Its new index; -1, and no change, when it cannot go there.
    int MoveItem(int fromTrack, int fromIndex, int toTrack, int toIndex);

    VideoStreamInfo videoFormat; // width, height and frameRate count
    AudioStreamInfo audioFormat; // sampleRate and channels count
    bool sizeIsChosen = false;   // by the user
    std::vector<Track> tracks;

    bool operator==(const Sequence&) const = default;
};
