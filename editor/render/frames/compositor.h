// Composes a frame. The still preview, playback and all exports use this function.
#pragma once

#include <functional>

#include "editor/effects/pixels/picturefiles.h"
#include "editor/render/frames/layerreader.h"
#include "framework/geometry.h"

struct DrawingLibraries;

// Loads the picture of a callout or an effect.
using DrawingSource = std::function<SharedImage(const CString& path)>;

// Draws the clips with their properties, effects, motions, styles and transitions on black, then the callouts
// and the captions. The result is opaque. If nothing changes the picture of a source, it is returned without
// copying. The time is in microseconds. Throws std::bad_alloc if there isn't enough memory for everything.
SharedPicture ComposeFrame(const ProjectContent& content, const DrawingLibraries& libraries, int64_t time,
                           CSize size, const std::vector<Layer>& layers,
                           const DrawingSource& drawings = CachedPictureForFrame);

// Returns the size of the sequence, or a small one if it has none.
CSize FrameSizeOf(const Sequence& sequence);
