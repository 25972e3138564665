// The tracks of a project, from the bottom picture to the top one, and its size and rates.
#pragma once

#include <initializer_list>

#include "editor/project/content/track.h"

struct Sequence
{
    static constexpr int MostTracks = 127;
    static constexpr int64_t ShortestTimelineMs = 120000;

    // Creates a sequence with 640 x 480 pixels, 15 frames per second, 44100 Hz stereo, and tracks named
    // "Track1" and so on.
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
    // Returns a locked track of this type, or null. All tracks of a type show the same captions, callouts or
    // other records, so one that is locked protects them.
    const Track* LockedTrackOfType(TrackType type) const;

    // Returns the end of the last clip.
    int64_t GetDuration() const;
    // Returns the visible length, which is at least two minutes.
    int64_t GetTimelineLength() const;
    // Returns 15 if the format has no frame rate.
    double FrameRate() const;
    // Returns the start of the frame that is visible at this time. Both are in microseconds. Every film that
    // is produced shows only these frames, which the user has seen. At another frame rate, it repeats some of
    // them or leaves some out.
    int64_t FrameTimeAt(int64_t time) const;
    // Returns the start of the first frame from this time on. If a clip starts at this time, that is the
    // first frame that shows it.
    int64_t FirstFrameFrom(int64_t ms) const;
    // Returns a start time for a clip near `ms`. A gap of less than a frame beside it would only be visible
    // at another frame rate, so there is none. `length` is 0 if later clips make room.
    int64_t WithoutTinyGap(const Track& track, int64_t ms, int64_t length = 0) const;
    // Returns the file name of the clip on the first track, or an empty text.
    CString GetSourceNameAt(int64_t ms) const;

    // Returns the index of the new track, or -1 if there are too many. An empty name is replaced by a free
    // one.
    int AddTrack(int position, TrackType type, const CString& name = {});
    // Returns "Track3" for position 2, or the next free number.
    CString FreeTrackName(int position) const;
    bool RemoveTrack(int index);
    // Gives copies of tracks their own ids and effect sets, names sets that have no name yet, and gives
    // copies of clips their own identities. Otherwise, the files would mix up the tracks or lose their
    // effects, and edits would mix up the clips. The parts of a still picture are copies, too, because both
    // can be lengthened. Returns whether anything has changed.
    bool SeparateCopies();

    VideoStreamInfo videoFormat; // only width, height and frameRate are used
    AudioStreamInfo audioFormat; // only sampleRate and channels are used
    bool sizeIsChosen = false;   // by the user
    std::vector<Track> tracks;

    bool operator==(const Sequence&) const = default;
};
