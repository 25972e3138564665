// Decides to which film captions, cursor effects, quizzes, markers, voice-overs and music belong. They follow
// its edits.
#pragma once

#include "editor/project/content/projectcontent.h"

// Returns the first video track that has clips. Callouts also belong to it, unless they are on the picture of
// another track.
int MainFilmTrack(const Sequence& sequence);

// Returns whether the clips of this video track keep their times when another one is added, removed or
// resized. This applies to the tracks above the main film, because each of their clips was put over certain
// pictures. If the main film has only pictures, they may be the background of the film above them, whose
// clips then follow each other like those of the main film. Slides beside a speaker are no background.
bool KeepsTimes(const Sequence& sequence, int track);

// Finds the film to which captions, voice-overs and the like belong. It is the main film. But if this has
// only pictures, they may be the background of a film on a track above them. Then everything that begins
// while that film is visible belongs to it, unless it is as small as that of a webcam or is beside slides.
// The object refers to the sequence.
class FilmTracks
{
public:
    explicit FilmTracks(const Sequence& sequence) : FilmTracks(sequence, sequence) {}
    // For an edit. All times are those before it. But whether the main film is a background depends on the
    // result, as for the next edit. Otherwise, captions would follow twice or not at all if the user puts a
    // film before the background and then moves the film above it by the same time.
    FilmTracks(const Sequence& before, const Sequence& after);

    // Returns the track to which a voice-over that begins at this time belongs.
    int TrackAt(int64_t ms) const;
    int TrackOf(const CaptionItem& caption) const;
    // For quizzes and markers, which may also be at the end of a film.
    int TrackOfPoint(int64_t ms) const;
    // Pictures have no cursor, so all cursor effects belong to the lowest track with a film.
    int TrackOfCursorEffects() const { return above.empty() ? main : above.front(); }

private:
    const Sequence& sequence;
    const int main;
    std::vector<int> above; // if the main film may be a background, the tracks with films above it
    bool hasSlides = false; // The main film consists of them.
};
