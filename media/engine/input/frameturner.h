// Rotates and mirrors pictures. Phones store films as they were held and add how to show them. Films for
// television and discs may also have pixels that aren't square.
#pragma once

#include <vector>

#include "media/engine/ffmpeg.h"

using TurningFilterList = std::vector<std::pair<const char*, const char*>>; // with their arguments

// Returns none if the film is upright. Without `mirrors`, they only turn it.
TurningFilterList TurningFilters(const AVStream& stream, bool mirrors = true);
// Returns whether players mirror the film. Front cameras may store it like this.
bool IsMirrored(const AVStream& stream);
// Returns whether width and height must be swapped.
bool LiesOnItsSide(const AVStream& stream);

// Returns the width of the upright picture's pixels divided by their height. Returns 1 for square pixels and
// if the file doesn't tell.
double PixelShape(const AVStream& stream);
// Returns the picture's width in square pixels, rounded to an even number for the encoders.
int WidthInSquarePixels(int width, double pixelShape);

class FrameTurner
{
public:
    // Returns the upright frame, which is valid until the next call. The result is 0 or a negative code.
    // The filters are those of the film.
    int Turn(const TurningFilterList& filters, AVFrame& frame, const AVFrame*& upright);

private:
    int Prepare(const TurningFilterList& filters, const AVFrame& frame);

    FilterGraphPtr graph;
    AVFilterContext *source = nullptr, *sink = nullptr;
    int width = 0, height = 0, format = -1; // the format that the graph was built for
    FramePtr turned;
};
