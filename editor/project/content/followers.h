// After an edit, everything that lies on pictures follows them, as picturemap.h says where they are now:
//
// - A caption, a callout or an effect has the same pictures as before. If an edit has put something between
//   them, it is divided. If its pictures were removed, it is removed, too.
// - The clips above the main track are divided, moved and removed together with the pictures below them
//   (clipsabove.h), and the sounds, too (filmsounds.h). Only music plays on, unless all pictures below it
//   were removed.
// - Quizzes and markers on removed pictures move to the cut.
// - A cursor effect still begins with the same picture.
//
// If a clip is copied or put on another track, the clips above it come along, on the tracks above that.
//
// There are two exceptions:
//
// - If no clip is left on the main track, the user is about to put another one there. So everything stays
//   where it is, and only the clip's own sound goes with it.
// - A logo or a text that is shown for at least half of the project isn't divided by a clip that was put
//   between its pictures. It is also shown on that one.
//
// Effects belong to the clips of their own track, callouts to the picture on which they lie, and all others
// to the main pictures (mainpictures.h).
//
// An edit that adds, removes or moves a track calls these functions before or after that, because the
// sequences before and after it must have the same tracks at the same indexes.
#pragma once

#include <set>

#include "editor/project/content/projectcontent.h"

struct Followed
{
    // The names of the locked tracks that have stayed as they were, although something on them would have
    // moved. A new track changes their indexes.
    std::set<CString> leftBehind;
    // The files of sounds that the edit would have cut if they were speech. Nobody has said yet whether they
    // are.
    std::set<CString> unknownSounds;
    // A whole clip was removed, and with it a blur or another effect that hides something. The user may be
    // about to put another film there.
    bool hasRemovedBlurs = false;
    bool hasRoom = true; // Otherwise, there were too many tracks for a clip.
};

// A clip that is copied, or a part of one, and the project from which it comes.
struct CopiedClip
{
    TimelineItem item;
    int track = -1;
    ProjectContent content;
};

// Call it after an edit has added, moved, removed or resized clips. `before` is the sequence before it. The
// sounds `brought` belong to a new clip and are added at their start times. `keepsVoices`: see FollowSounds.
Followed FollowPictures(ProjectContent& content, const Sequence& before,
                        std::vector<TimelineItem> brought = {}, bool keepsVoices = false);
// Also copies what belongs to the clip of which `put` is a copy, and the clips that lie on it, to the tracks
// above the copy. Markers aren't copied, because each names one place.
Followed FollowPictures(ProjectContent& content, const Sequence& before, const CopiedClip& copied,
                        const Element& put);

// Adds what the track accepts of a media file: the picture and its sounds, or only one sound. What lies on
// the clips that make room follows them. Returns nothing if the track accepts nothing.
Element AddMedia(ProjectContent& content, int track, int64_t ms, std::vector<TimelineItem> items,
                 Followed* followed = nullptr);

// Removes exact edges that an edit of the times has made invalid. They have no effect and aren't stored.
// Returns whether there was any.
bool DropOldExactEdges(ProjectContent& content);
