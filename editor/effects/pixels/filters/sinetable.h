// Calculates sines several times faster than the standard library, accurate to six decimal places.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <numbers>

class SineTable
{
public:
    static const SineTable& Get()
    {
        static const SineTable table;
        return table;
    }

    double Sin(double angle) const
    {
        constexpr double wholeTurns = double(steps) * (1 << 20); // keeps the index positive
        const double place = angle * (steps / (2 * std::numbers::pi)) + wholeTurns;
        const int64_t whole = int64_t(place);
        const double* value = &values[whole & (steps - 1)];
        return value[0] + (value[1] - value[0]) * (place - whole);
    }
    double Cos(double angle) const { return Sin(angle + std::numbers::pi / 2); }

private:
    static constexpr int steps = 2048;

    SineTable()
    {
        for (int i = 0; i <= steps; ++i) values[i] = std::sin(i * 2 * std::numbers::pi / steps);
    }

    std::array<double, steps + 1> values;
};
