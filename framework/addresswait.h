// Mends the waiting of GCC 12's standard library on Windows. The build includes this header before all
// others.
//
// Without the functions below, the library reads the value before it takes its lock, and misses a wake-up in
// between. Semaphores, std::atomic::wait and everything that uses a std::stop_token would sometimes hang.
#pragma once

#define _GLIBCXX_HAVE_PLATFORM_WAIT 1
#define _GLIBCXX_HAVE_PLATFORM_TIMED_WAIT 1

namespace std::__detail {

// Declares the functions of Windows, because its headers must not be included yet.
int __wait_on_address(const void*, const void*, unsigned long long, unsigned long) asm("WaitOnAddress");
void __wake_one(const void*) asm("WakeByAddressSingle");
void __wake_all(const void*) asm("WakeByAddressAll");

inline void __platform_wait(const void* address, unsigned long long old) noexcept
{
    __wait_on_address(address, &old, sizeof old, ~0ul);
}

inline void __platform_notify(const void* address, bool all) noexcept
{
    (all ? __wake_all : __wake_one)(address);
}

// Returns false if the time is over.
template<class TimePoint>
bool __platform_wait_until(const void* address, unsigned long long old, const TimePoint& end)
{
    using Period = typename TimePoint::clock::period;
    const double ms = double((end - TimePoint::clock::now()).count()) * 1000 * Period::num / Period::den;
    if (ms > 0)
        __wait_on_address(address, &old, sizeof old,
                          ms < 1e9 ? static_cast<unsigned long>(ms) + 1 : 1'000'000'000);
    return ms > 0;
}

} // namespace std::__detail
