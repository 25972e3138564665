// Paints the time: the ruler with its markers and marks, the play position beside it, and the lines that
// run down from it over the rows.
#pragma once

#include "editor/timeline/timelinescene.h"

void DrawRuler(const CDC& dc, const TimelineScene& scene);

// The milliseconds between labels that are at least that many pixels apart, and the ticks from one to the
// next.
struct RulerStep
{
    int64_t ms;
    int ticks;
};
RulerStep ChooseRulerStep(double pixelsPerMs, int leastPixels);
