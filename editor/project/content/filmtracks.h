// Decides to which film everything belongs that isn't fixed to a track: captions, cursor effects, quizzes,
// markers, voice-overs and music. They follow the edits of this film.
#pragma once

#include "editor/project/content/projectcontent.h"

// Returns the first video track that has clips. Callouts also belong to it, unless they are on the picture of
// another track.
int MainFilmTrack(const Sequence& sequence);

// Everything belongs to the main film. But if that has only pictures, they may be the background of a film
// above them. Then what begins while this film is visible belongs to this film. A small film, such as that of
// a webcam, only comments on the pictures. The object refers to the sequence.
class FilmTracks
{
public:
    explicit FilmTracks(const Sequence& sequence) : FilmTracks(sequence, sequence) {}
    // For an edit. The times are those before it, but the main film is only a background if it also is one
    // for the next edit. Otherwise, a user who moves one track after the other would move captions twice.
    FilmTracks(const Sequence& before, const Sequence& after);

    // Return the track to which something belongs that begins at this time.
    int TrackAt(int64_t ms) const;
    int TrackOf(const CaptionItem& caption) const;
    // For something without a duration, which may also be at the end of a film.
    int TrackOfPoint(int64_t ms) const;
    // Cursor effects only change films, so all of them belong to the same track.
    int TrackOfCursorEffects() const { return above.empty() ? main : above.front(); }

private:
    const Sequence& sequence;
    const int main;
    std::vector<int> above; // if the main film may be a background, the tracks with films above it
};
