// The clips on the tracks above the main one, such as the film of a webcam, were put over certain pictures.
// They follow these like everything else that lies on them: they are cut, moved and removed together.
#pragma once

#include <set>

#include "editor/project/content/mainpictures.h"
#include "editor/project/content/picturemap.h"

constexpr int64_t ShortestPartMs = 500; // A shorter part of a clip would only flash up.

// Finds the main pictures for an edit. If it has put a clip on another track, everything still belongs to the
// clip on which it lay.
inline MainPictures MainPicturesOfEdit(const Sequence& before, const Sequence& after, const PictureMap& map)
{
    return {before, map.ChangesTracks() ? before : after};
}

// Moves those clips that the edit itself has left where they were, and tells the map, so that their sounds
// and records can follow, too. A locked track doesn't change. If something on it would have moved, its name
// is added to `leftBehind`. If the pictures are now on another track, what lies on them is removed: the
// caller puts a copy above that track.
void MoveClipsAbove(Sequence& edited, const Sequence& before, PictureMap& map, std::set<CString>& leftBehind);
