// Describes how an edit has moved the pictures of video tracks, so that everything that is synchronised with
// them can follow.
#pragma once

#include <vector>

#include "editor/project/content/cliptimes.h"

// A part of a track that an edit has not divided: a clip, or the gap between two clips.
struct ClipShift
{
    bool IsGap() const { return clip.isGap; }
    // Returns the new times of the clip.
    ClipTimes ClipNow() const;
    // Returns by how much the picture at this time has moved, or nothing if it was removed.
    std::optional<int64_t> ShiftAt(int64_t ms) const;

    ClipTimes clip;                   // before the edit
    int fromTrack = -1, toTrack = -1; // toTrack is -1 if it was removed
    TimeSpan now;
};

using ClipShifts = std::vector<ClipShift>;

// Returns whether a clip that was already on the track is now between these times.
bool HasOldClip(const ClipShifts& shifts, int track, TimeSpan between);

// Compares the tracks before and after an edit that has removed the clip `taken` and inserted the clip `put`.
// If a clip was moved or resized, both are that clip. One of them may be empty. Returns all parts of the
// affected tracks in chronological order.
//
// A resized film must still start with the same picture and have the same speed. Otherwise, its blurs and its
// sound would get wrong times. To trim its start, cut it and remove that part.
ClipShifts ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken, const Element& put);
