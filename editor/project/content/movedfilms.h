// Tells speech and the clips above a film how an edit has moved the pictures to which they belong.
#pragma once

#include <map>

#include "editor/project/content/clipshifts.h"
#include "editor/project/content/filmtracks.h"

// The parts of a track that the edit has moved.
class MovedFilm
{
public:
    MovedFilm(const ClipShifts& shifts, int track);

    // Returns nothing if the picture at this time was removed, and then sets the end of the removed part.
    // What comes after the last clip stays at the end of the film. After the only clip was removed, nothing
    // moves.
    std::optional<int64_t> ShiftAt(int64_t ms, int64_t& removedEndMs) const;
    // Returns the clip or the gap that was at this time before the edit, or null if there was none.
    const ClipShift* PartAt(int64_t ms) const;

private:
    const ClipShift* LastUntil(int64_t ms) const;

    std::vector<const ClipShift*> parts; // in chronological order
    int64_t endMs = 0, newEndMs = 0;
    bool isRemoved = true;
};

// What an edit has done to the films that voice-overs, music and the clips above them follow. The object
// refers to the arguments.
class MovedFilms
{
public:
    MovedFilms(const Sequence& before, const Sequence& after, const ClipShifts& shifts);

    const MovedFilm& At(int64_t ms) { return OnTrack(films.TrackAt(ms)); }
    const MovedFilm& OnTrack(int track) { return byTrack.try_emplace(track, shifts, track).first->second; }
    int TrackAt(int64_t ms) const { return films.TrackAt(ms); }
    // Returns the next time from which the pictures may have moved differently, or the limit.
    int64_t NextEdge(int64_t ms, int64_t limit) const;

private:
    const FilmTracks films;
    const ClipShifts& shifts;
    std::vector<int64_t> edges;
    std::map<int, MovedFilm> byTrack;
};
