#pragma once

#include <windows.h>

#include <bit>
#include <chrono>

template<class Work>
double SecondsOf(Work&& work)
{
    const auto begun = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
}

// That this program has used, on all processors together.
inline double ProcessorSeconds()
{
    FILETIME unused, kernel, user;
    GetProcessTimes(GetCurrentProcess(), &unused, &unused, &kernel, &user);
    return double(std::bit_cast<int64_t>(kernel) + std::bit_cast<int64_t>(user)) / 1e7;
}
