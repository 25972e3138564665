// Composes a frame. The still preview, playback and all exports use this function.
#pragma once

#include "editor/render/frames/layerreader.h"
#include "framework/geometry.h"

struct DrawingLibraries;

// Draws the clips with their properties, effects, motions, styles and transitions on black, then the callouts
// and the captions. The result is opaque. If nothing changes the picture of a source, it is returned without
// copying.
SharedPicture ComposeFrame(const ProjectContent& content, const DrawingLibraries& libraries, int64_t ms,
                           CSize size, const std::vector<Layer>& layers);

// Returns the millisecond that determines the effects, callouts and captions of a frame. `time` is in
// microseconds.
int64_t TimeOfRecords(const ProjectContent& content, int64_t time);

// Returns the size of the sequence, or a small one if it has none.
CSize FrameSizeOf(const Sequence& sequence);
// Returns the place of a clip on this track in percent of the frame, even if none was ever set.
FloatRect PlacementOf(const Sequence& sequence, int track, const TimelineItem& item);
