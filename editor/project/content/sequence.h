// The tracks of a film, from the bottom picture to the top one, and the film's size and rates.
#pragma once

#include <initializer_list>
#include <set>

#include "editor/project/content/track.h"

// The sounds that move together with pictures.
struct FollowingSounds
{
    static const FollowingSounds OfFilms, All;

    bool withOthers = false; // also voice-overs and music, and the clips above the film
    // The source files of voice-overs of which every word stays with its picture. The other ones aren't
    // divided.
    std::set<CString> speech;
};
inline const FollowingSounds FollowingSounds::OfFilms, FollowingSounds::All{true};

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
    // Returns a locked track of this type, or null. All tracks of a type show the same captions, callouts or
    // other records, so one that is locked protects them.
    const Track* LockedTrackOfType(TrackType type) const;

    // Returns the end of the last clip.
    int64_t GetDuration() const;
    // Returns the visible length, which is at least two minutes.
    int64_t GetTimelineLength() const;
    // Returns 15 if the format has no frame rate.
    double FrameRate() const;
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
    // Gives copies of tracks their own ids and effect sets, and names sets that have no name yet. Otherwise,
    // the files would mix up the tracks or lose their effects. Returns whether anything has changed.
    bool SeparateCopies();

    // These functions are for films and pictures. They return the index, or -1 without a change if the track
    // doesn't accept the item.

    // Inserts a new item like Track::InsertItem. Films that move to make room are followed by `following`.
    // The sounds of the item get its start time, each on an audio track with enough room or on a new one. The
    // first clip sets the format of the sequence, unless the user has selected a size.
    int AddItem(int track, TimelineItem item, std::vector<TimelineItem> sounds = {},
                const FollowingSounds& following = FollowingSounds::OfFilms);
    // Inserts a copy at an index of a track. If its clips keep their times, inserts it at `ms` instead.
    int PasteItem(TimelineItem item, int track, int index, std::optional<int64_t> ms = {});
    // `toIndex` doesn't count the item itself.
    int MoveItem(int fromTrack, int fromIndex, int toTrack, int toIndex, std::optional<int64_t> ms = {});
    // Later films and pictures close the gap, unless they keep their times. A sound leaves silence.
    void RemoveItem(int track, int index);

    // Adds a sound at its own start time, so that nothing moves. If it doesn't fit on the preferred track, it
    // gets another audio track with enough room, or a new one. Returns the track, or -1 without a change if
    // there are too many tracks.
    int AddSound(TimelineItem sound, int preferredTrack = -1);

    VideoStreamInfo videoFormat; // only width, height and frameRate are used
    AudioStreamInfo audioFormat; // only sampleRate and channels are used
    bool sizeIsChosen = false;   // by the user
    std::vector<Track> tracks;

    bool operator==(const Sequence&) const = default;
};
