// Limits the memory for unpacked files. A small file can contain pictures that need more memory than the
// computer has, and several of them add up. So everything that reads a file takes a share here before it
// allocates memory or decodes. Nothing here needs Windows.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

class MemoryBudget
{
public:
    explicit MemoryBudget(int64_t bytes) : all(bytes), left(bytes) {}

    const int64_t all;

private:
    friend class MemoryShare;

    std::mutex lock;
    std::condition_variable returned;
    int64_t left; // protected by the lock
};

// A part of a budget, which the destructor returns.
class MemoryShare
{
public:
    // The memory for all files that are unpacked at the same time: enough for the photos of 200 megapixels
    // that today's cameras take.
    static constexpr int64_t ForFiles = int64_t(1) << 30;

    // Waits until other threads have returned enough. The share is empty if the file needs more than there is
    // altogether. Don't take a second share while you hold one.
    explicit MemoryShare(int64_t bytes);
    MemoryShare(MemoryBudget& budget, int64_t bytes);
    MemoryShare(const MemoryShare&) = delete;
    ~MemoryShare();

    explicit operator bool() const { return bytes >= 0; }

private:
    MemoryBudget& budget;
    const int64_t bytes; // -1 for an empty share
};
