// Where clips lie in the frame, so that their pictures keep their shape in a frame of another one.
#pragma once

#include "editor/project/content/sequence.h"

// Gives a clip that has just come from a file the largest place of its own shape in the middle of the frame,
// or of a smaller part of it on the tracks above the first one.
void PlaceNewClip(const Sequence& sequence, int track, TimelineItem& item);
// Makes a clip smaller that fills the frame: above the first track it would hide the main film.
void ShowMainFilmBeside(TimelineItem& item);
// After the clip's crop has changed: the part that is shown now keeps its shape, too.
void KeepShapeOfCrop(const Sequence& sequence, int track, TimelineItem& item, const FloatRect& cropBefore);

// Changes the format. The clips that are there already keep the shape that they are shown in.
void ChangeVideoFormat(Sequence& sequence, const VideoStreamInfo& format);
// The user's choice, which the first clip no longer replaces by its own size. Leaving it as it is is no
// choice.
void ChooseFrameSize(Sequence& sequence, int width, int height);
