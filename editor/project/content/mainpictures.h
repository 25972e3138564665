// Decides what lies on what. A callout or a still picture lies on the clip that the viewer sees below its
// centre when it begins. A still picture that fills the frame belongs to the main pictures, and so do
// captions, cursor effects, quizzes, markers, voice-overs and music.
#pragma once

#include "editor/project/content/sequence.h"

// Returns the first video track that has clips.
int MainTrack(const Sequence& sequence);

// Returns whether the clips of this video track keep their times when another one is added, removed or
// resized. This applies to the tracks above the main pictures, because each of their clips was put over
// certain pictures.
bool KeepsTimes(const Sequence& sequence, int track);

// Finds the main pictures, to which captions, voice-overs and the like belong. They are on the main track.
// But if this has only still pictures, they may be the background of a film on a track above them. Then
// everything that begins while that film covers the centre of the frame belongs to it. The webcam's film
// beside slides doesn't cover it. The object refers to the sequence.
class MainPictures
{
public:
    explicit MainPictures(const Sequence& sequence) : MainPictures(sequence, sequence) {}
    // For an edit. All times are those before it. But whether the main track is a background depends on the
    // result, as for the next edit. Otherwise, captions would follow twice or not at all if the user puts a
    // film before the background and then moves the film above it by the same time.
    MainPictures(const Sequence& before, const Sequence& after);

    // Returns the track to which a voice-over that begins at this time belongs.
    int TrackAt(int64_t ms) const;
    int TrackOf(const CaptionItem& caption) const;
    // For quizzes and markers, which may also be at the end of a clip.
    int TrackOfPoint(int64_t ms) const;
    // Pictures have no cursor, so all cursor effects belong to the lowest track with a film.
    int TrackOfCursorEffects() const { return above.empty() ? main : above.front(); }

private:
    const Sequence& sequence;
    const int main;
    std::vector<int> above; // if the main track may be a background, the tracks with films above it
};

// Returns the track of the uppermost clip that hides what is below it at this place of the frame, or the main
// track. The place is in percent. Only looks at the tracks below `end`.
int VisibleTrackAt(const Sequence& sequence, int64_t ms, FloatPoint place, int end = Sequence::MostTracks);

// Assigns a callout to the clip on which it lies now. From then on, it follows the pictures of that track.
// Call it after the user has put the callout somewhere.
void PutOnPicture(const Sequence& sequence, CalloutItem& callout);
// Returns the track to which the callout was assigned, or the main track if there is no picture now.
int TrackBelowCallout(const Sequence& sequence, const CalloutItem& callout);
// Returns the `pictureTrackId` of callouts on the pictures of this track.
CString PictureTrackIdOf(const Sequence& sequence, int track);

// Returns the track of the clip on which a still picture lies, or -1 if it fills the frame or isn't a still
// picture. `track` is its own.
int TrackBelowPicture(const Sequence& sequence, int track, const TimelineItem& picture);
