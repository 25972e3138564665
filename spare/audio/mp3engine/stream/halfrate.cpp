/*
 * Filters out the upper half of the spectrum and keeps every second sample, carrying the last 62
 * inputs over to the next call so that blocks join without a gap.
 */
#include "spare/audio/mp3engine/stream/halfrate.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

// A low-pass filter at a quarter of the sample rate, with a Hann window.
constexpr size_t taps = 63;

std::array<float, taps> MakeLowPass()
{
    using std::numbers::pi;
    std::array<float, taps> factors{};
    for (size_t i = 0; i < taps; ++i) {
        const double x = double(i) - (taps - 1) / 2.0;
        const double window = 0.5 - 0.5 * std::cos(2 * pi * double(i + 1) / (taps + 1));
        // At 0, the quotient would be 0 / 0, so its limit 0.5 is used.
        factors[i] = float(window * (x == 0 ? 0.5 : std::sin(pi * x / 2) / (pi * x)));
    }
    return factors;
}

} // namespace

std::vector<float> HalfRate::operator()(std::span<const float> samples)
{
    static const std::array<float, taps> lowPass = MakeLowPass();
    // Puts zeros before the first samples. On later calls, this changes nothing.
    held.resize(taps - 1);
    held.insert(held.end(), samples.begin(), samples.end());
    std::vector<float> halved(samples.size() / 2);
    for (size_t i = 0; i < halved.size(); ++i)
        for (size_t tap = 0; tap < taps; ++tap) halved[i] += lowPass[tap] * held[2 * i + tap];
    held.erase(held.begin(), held.end() - (taps - 1));
    return halved;
}
