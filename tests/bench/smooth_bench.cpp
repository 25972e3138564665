// Measures painting while the user drags something, which happens many times per second.
#include <gtest/gtest.h>

#include "skin/painting/smooth.h"
#include "tests/bench/timing.h"

// Takes the fastest of 20 runs, so that interruptions by other programs hardly matter. The bar is
// painted into memory, not onto the screen. The graphics object lives inside the timed step, so
// creating and destroying it counts too.
TEST(SmoothBench, ABarAcrossTheScreen)
{
    const CRect bar(0, 0, 1900, 40);
    const CClientDC screen(nullptr);
    const CMemoryDC dc(screen, bar.Size());
    double best = 1e9;
    for (int run = 0; run < 20; ++run)
        best = std::min(best, 1000 * SecondsOf([&] {
                                  SmoothGraphics graphics(dc, bar);
                                  graphics.FillRoundRect(bar, 6, {RGB(90, 90, 90), RGB(40, 40, 40)});
                                  graphics.DrawRoundRect(bar, 6, RGB(200, 200, 200), 1);
                              }));
    printf("Milliseconds for a filled and framed bar of 1900 x 40: %.2f\n", best);
    CompareWithGoal("milliseconds for the bar", best, 4);
}
