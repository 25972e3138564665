// The one routine that composes a frame: for the still preview, playback and every export.
#pragma once

#include "editor/render/frames/layerreader.h"
#include "framework/geometry.h"

struct DrawingLibraries;

// The clips with their properties, effects, motions, styles and transitions on black, then the callouts, then
// the captions. The result is opaque; when nothing changes a source's picture, it is that very picture.
SharedPicture ComposeFrame(const ProjectContent& content, const DrawingLibraries& libraries, int64_t ms,
                           CSize size, const std::vector<Layer>& layers);

// The millisecond whose effects, callouts and captions a frame shows. Its own time is in microseconds.
int64_t TimeOfRecords(const ProjectContent& content, int64_t time);

// The sequence's own; a small one when it has none.
CSize FrameSizeOf(const Sequence& sequence);
// Where a clip of that track lies, in percent of the frame; also one that was never given a place.
FloatRect PlacementOf(const Sequence& sequence, int track, const TimelineItem& item);
