// The clips on the tracks above the main film, such as the film of a webcam, were put over certain pictures.
// If the user wants everything to stay in sync, they follow an edit of the main film like speech: they are
// cut and moved together with the pictures below them. Locked tracks don't change.
#pragma once

#include <map>

#include "editor/project/content/clipshifts.h"

class MovedFilms;

class EditWithClipsAbove
{
public:
    // `edited` is the sequence after an edit that has moved the clips as `moved` says. The object refers to
    // the other arguments.
    EditWithClipsAbove(const Sequence& original, const Sequence& edited, const ClipShifts& moved);
    EditWithClipsAbove(const EditWithClipsAbove&) = delete;
    ~EditWithClipsAbove();

    // Moves the clips above the film in the edited sequence.
    void MoveClips(Sequence& edited) const;
    // Return the sequence before the edit and the shifts of all tracks, so that the sounds and the records of
    // the clips can follow, too. The clips are already divided where their pictures were separated.
    const Sequence& Before() const { return divided ? *divided : original; }
    const ClipShifts& Shifts() const { return withAbove ? *withAbove : moved; }

private:
    void AddTrack(int track, const Track& edited, MovedFilms& films);

    const Sequence& original;
    const ClipShifts& moved;
    // Only exist if they are different, because copies of long films take much time.
    std::optional<Sequence> divided;
    std::optional<ClipShifts> withAbove;
    std::map<int, std::vector<TimelineItem>> clips; // of the tracks that follow
};
