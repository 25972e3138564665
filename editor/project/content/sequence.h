// The tracks of a film, from the bottom picture to the top one, and the film's size and rates.
#pragma once

#include <initializer_list>

#include "editor/project/content/track.h"

struct Sequence
{
    static constexpr int MostTracks = 127;
    static constexpr int64_t ShortestTimelineMs = 120000;

    // Creates a film with 640 x 480 pixels, 15 frames per second, 44100 Hz stereo, and tracks named "Track1"
    // and so on.
    static Sequence WithTracks(std::initializer_list<TrackType> types);

    int TrackCount() const { return int(tracks.size()); }
    // Returns null for an invalid index.
    const Track* GetTrack(int index) const;
    Track* GetTrack(int index);
    const TimelineItem* GetItem(int track, int index) const;
    TimelineItem* GetItem(int track, int index);
    // Return the last and the first track of this type, or -1 if there is none.
    int FindTrackOfType(TrackType type) const;
    int FirstTrackOfType(TrackType type) const;

    // Returns the end of the last clip.
    int64_t GetDuration() const;
    // Returns the visible length, which is at least two minutes.
    int64_t GetTimelineLength() const;
    // Returns 15 if the format has no frame rate.
    double FrameRate() const;
    // Returns the file name of the clip on the first track, or an empty text.
    CString GetSourceNameAt(int64_t ms) const;

    // Returns the index of the new track, or -1 if there are too many. An empty name is replaced by a free
    // one.
    int AddTrack(int position, TrackType type, const CString& name = {});
    // Returns "Track3" for position 2, or the next free number.
    CString FreeTrackName(int position) const;
    bool RemoveTrack(int index);

    // Inserts a new item like Track::InsertItem. Films that move to make room are followed by their sounds.
    // The sounds of the item get its start time, each on an audio track with enough room or on a new one. The
    // first clip sets the format of the sequence, unless the user has selected a size. Returns the index, or
    // -1 if the track doesn't accept the item.
    int AddItem(int track, TimelineItem item, std::vector<TimelineItem> sounds = {});
    // Adds the sound at its own start time, on an audio track with enough room or on a new one, so that
    // nothing moves. Returns false and changes nothing if there are too many tracks.
    bool AddSound(TimelineItem sound);
    // Inserts a copy at an index of a track. Returns the index, or -1 if the track doesn't accept the item.
    int PasteItem(TimelineItem item, int track, int index);
    // `toIndex` doesn't count the item itself. Returns the new index, or -1 without a change if it isn't
    // possible.
    int MoveItem(int fromTrack, int fromIndex, int toTrack, int toIndex);

    VideoStreamInfo videoFormat; // only width, height and frameRate are used
    AudioStreamInfo audioFormat; // only sampleRate and channels are used
    bool sizeIsChosen = false;   // by the user
    std::vector<Track> tracks;

    bool operator==(const Sequence&) const = default;
};
