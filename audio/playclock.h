// How much of a sound has been heard. A device tells its position in steps, and some tell it early: this
// clock runs evenly, never goes back, and keeps to the device. Nothing here needs Windows.
#pragma once

#include <optional>

class PlayClock
{
public:
    // All in seconds. It is called before each change of `written` and of `paused`, and whenever the position
    // is wanted. Without a device the sound plays at the pace of `now`.
    void Advance(double now, double written, std::optional<double> device);

    double Position() const { return position; }
    // For how long the device has not moved although it had something to play.
    double Stalled() const { return stalled; }

    bool paused = false;

private:
    double position = 0, stalled = 0;
    double lastNow = 0, lastDevice = 0;
};
