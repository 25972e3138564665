#include "audio/playclock.h"

#include <algorithm>

namespace {

constexpr double deviceStep = 0.015; // how far the clock may run on beyond the device's last word
constexpr double catchUp = 0.001;    // more than the crystals of sound card and computer differ
constexpr double farBehind = 0.25;

} // namespace

void PlayClock::Advance(double now, double written, std::optional<double> device)
{
    const double elapsed = now - lastNow;
    lastNow = now;
    if (paused) return;

    double next = position + elapsed;
    if (device) {
        // A computer that slept has not waited for the device all that time.
        stalled = *device == lastDevice && position < written ? stalled + std::min(elapsed, 0.1) : 0;
        lastDevice = *device;
        if (*device > next) next = *device - next > farBehind ? *device : next + elapsed * catchUp;
        next = std::min(next, *device + deviceStep);
    }
    position = std::max(position, std::min(next, written));
}
