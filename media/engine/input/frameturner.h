// Phones film as they are held and note how the picture is to be turned. Here it is turned. Films for
// television and discs note the shape of their pixels.
#pragma once

#include <vector>

#include "media/engine/ffmpeg.h"

// Filters with their arguments; none when the film stands upright.
std::vector<std::pair<const char*, const char*>> TurningFilters(const AVStream& stream);
// Whether width and height change places.
bool LiesOnItsSide(const AVStream& stream);

// The width of the upright picture's pixels by their height: 1 for square ones, and when the file does not
// say.
double PixelShape(const AVStream& stream);
// How many square pixels give that picture its width. Encoders want an even number.
int WidthInSquarePixels(int width, double pixelShape);

class FrameTurner
{
public:
    // The stream's frame as it is to be seen. It stays valid until the next call. 0 or a negative code.
    int Turn(const AVStream& stream, AVFrame& frame, const AVFrame*& upright);

private:
    int Prepare(const AVStream& stream, const AVFrame& frame);

    FilterGraphPtr graph;
    AVFilterContext *source = nullptr, *sink = nullptr;
    int width = 0, height = 0, format = -1; // that the graph takes
    FramePtr turned;
};
