// Calculates how much of a sound has been heard. Devices report their position in steps and sometimes too
// early, but this clock runs evenly and never goes back. Nothing here needs Windows.
#pragma once

#include <optional>

class PlayClock
{
public:
    // Takes seconds. Call it before `written` or `paused` changes, and whenever you need the position.
    // Without a device, the sound plays at the speed of `now`, but not while the computer is asleep.
    void Advance(double now, double written, std::optional<double> device);

    double Position() const { return position; }
    // Returns for how long the device hasn't moved although it had sound to play.
    double Stalled() const { return stalled; }

    bool paused = false;

private:
    double position = 0, stalled = 0;
    double lastNow = 0, lastDevice = 0;
};
