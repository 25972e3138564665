// Collects the sources that could not be read. It can be used on any thread.
#pragma once

#include <chrono>
#include <functional>
#include <mutex>
#include <set>
#include <stop_token>

#include "framework/text.h"

class SourceFaults
{
public:
    // A production waits this long for a source whose disk is away, because a fault ends it. Playback doesn't
    // wait.
    explicit SourceFaults(std::chrono::seconds patience = {}) : patience(patience) {}

    // Looks whether the file exists, so call it on a worker thread.
    void Report(const CString& path);
    // Returns a message for the user about each source since the last call. It never uses the disk.
    CStringArray TakeNew();
    // Notes a source of which something is lost, although it can be read. This doesn't end a production.
    void AddIncomplete(const CString& path);
    CStringArray Incomplete() const;
    // Allows the sources to be reported again.
    void Forget();

private:
    friend class SourceReopening;

    bool AwaitReturn(const CString& path, const std::stop_token& stop) const;

    const std::chrono::seconds patience;
    mutable std::mutex lock;
    CStringArray paths, messages;
    std::set<CString> incomplete;
};

// After its disk was disconnected for a moment, only a newly opened file can be read. Each reader of a source
// has its own object.
class SourceReopening
{
public:
    // Call this when the source couldn't be read. `readAgain` opens it, and returns whether that has helped.
    bool Try(const SourceFaults& faults, const CString& path, const std::stop_token& stop,
             const std::function<bool()>& readAgain);

private:
    std::chrono::steady_clock::time_point next; // no attempt before it
};
