/*
 * Turns a rounded rate into a fraction, with the denominator 1001 for television rates.
 */
#include "media/framerate.h"

#include <cmath>

AVRational ExactFrameRate(double rate)
{
    const int whole = std::lround(rate);
    // 29.97 is within 0.005 of 30 / 1.001, but 30 itself is 0.03 away, and 25 isn't a multiple of
    // 6.
    const bool isTelevision = whole >= 24 && whole % 6 == 0 && std::abs(rate - whole / 1.001) < 0.005;
    return isTelevision ? AVRational{whole * 1000, 1001} : AVRational{int(std::lround(rate * 1000)), 1000};
}
