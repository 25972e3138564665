// The build puts this before every source, as the first of the precompiled headers.
//
// Without a way to wait on an address, GCC 12's library looks at the value before it takes its lock, and so
// sleeps through a wake-up that comes between. Semaphores, std::atomic::wait, and all that stops with a
// std::stop_token then hang now and then. These are the three functions that it asks a platform for.
#pragma once

#define _GLIBCXX_HAVE_PLATFORM_WAIT 1
#define _GLIBCXX_HAVE_PLATFORM_TIMED_WAIT 1

namespace std::__detail {

// Windows' own, without its headers.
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

// False when the time had come.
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
