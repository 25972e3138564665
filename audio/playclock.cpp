#include "audio/playclock.h"

#include <algorithm>

namespace {

constexpr double deviceStep = 0.015; // how far the clock may be ahead of the device's last position
constexpr double catchUp = 0.001;    // more than the difference between the clocks of sound card and computer
constexpr double farBehind = 0.25;
constexpr double longestStop = 2; // Nobody asks the clock for so long only while the computer is asleep.

} // namespace

void PlayClock::Advance(double now, double written, std::optional<double> device)
{
    const double elapsed = now - lastNow;
    lastNow = now;
    if (paused) return;

    double next = position + elapsed;
    if (device) {
        // After the computer has slept, that time doesn't count as waiting for the device.
        stalled = *device == lastDevice && position < written ? stalled + std::min(elapsed, 0.1) : 0;
        lastDevice = *device;
        if (*device > next) next = *device - next > farBehind ? *device : next + elapsed * catchUp;
        next = std::min(next, *device + deviceStep);
    } else if (elapsed > longestStop) {
        next = position;
    }
    position = std::max(position, std::min(next, written));
}
