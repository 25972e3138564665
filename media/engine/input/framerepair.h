// Repairs single pictures of films, so that they can be shown like the others.
#pragma once

#include "media/engine/ffmpeg.h"

// Makes the picture opaque if its alpha means nothing: uncompressed films with 32 bits often leave that byte
// 0.
void IgnoreUnusedAlpha(AVFrame& frame);

// Many camcorders store two moments in each picture, in its even and in its odd rows. Where something has
// moved, this removes the second one, because the edges would look like combs. Other pictures stay as they
// are. Returns 0 or a negative code.
int RemoveCombs(AVFrame& frame);

// A film's size may change midway, as when a window is shared. If the shape of the picture then differs from
// that of the film, this adds black bars. Returns 0 or a negative code.
int KeepShapeOfFilm(const AVStream& stream, AVFrame& frame);

// Copies the picture to this place of a larger frame with the same pixel format, and makes the rest black.
// The place must have even coordinates. Returns 0 or a negative code.
int AddBars(const AVFrame& picture, int left, int top, AVFrame& target);
