#pragma once

#include <windows.h>

#include <bit>
#include <chrono>
#include <cstdio>

template<class Work>
double SecondsOf(Work&& work)
{
    const auto begun = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
}

// Returns the processor time that this program has used on all cores.
inline double ProcessorSeconds()
{
    FILETIME unused, kernel, user;
    GetProcessTimes(GetCurrentProcess(), &unused, &unused, &kernel, &user);
    return double(std::bit_cast<int64_t>(kernel) + std::bit_cast<int64_t>(user)) / 1e7;
}

// For results that depend on the computer. If the goal is missed, this is printed, but the benchmark doesn't
// fail.
inline void CompareWithGoal(const char* what, double figure, double goal)
{
    if (figure > goal) std::printf("MISSED: %s, %.2f where the goal is %.2f\n", what, figure, goal);
}
