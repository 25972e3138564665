// Paints the ruler with its markers and marks, the play position as text, and the vertical lines that
// continue across the tracks.
#pragma once

#include "editor/timeline/timelinescene.h"

void DrawRuler(const CDC& dc, const TimelineScene& scene);

// The milliseconds between two labels, which are at least this many pixels apart, and the number of ticks
// between them.
struct RulerStep
{
    int64_t ms;
    int ticks;
};
RulerStep ChooseRulerStep(double pixelsPerMs, int leastPixels);
