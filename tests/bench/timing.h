#pragma once

#include <chrono>

template<class Work>
double SecondsOf(Work&& work)
{
    const auto begun = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
}
