#include "editor/render/sourcefaults.h"

#include <algorithm>
#include <thread>
#include <utility>

#include "common/files/paths.h"
#include "editor/project/mediaimport.h"
#include "framework/file.h"

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

void SourceFaults::Report(const CString& path)
{
    std::unique_lock held(lock);
    if (std::ranges::find(paths, path) != paths.end()) return;
    paths.push_back(path);
    held.unlock();
    const char* const fault = !FileExists(path) ? "\" is missing."
                              : !IsReadableNow(path)
                                  ? "\" is in use by another program, or not yet on this computer."
                              : IsEncryptedRecording(path) ? "\" is encrypted and can only be played."
                                                           : "\" is damaged or cannot be read.";
    held.lock();
    messages.push_back("The source \"" + path + fault);
}

CStringArray SourceFaults::TakeNew()
{
    const std::lock_guard held(lock);
    return std::exchange(messages, {});
}

void SourceFaults::AddIncomplete(const CString& path)
{
    const std::lock_guard held(lock);
    incomplete.insert(path);
}

CStringArray SourceFaults::Incomplete() const
{
    const std::lock_guard held(lock);
    return {incomplete.begin(), incomplete.end()};
}

void SourceFaults::Forget()
{
    const std::lock_guard held(lock);
    paths.clear();
    messages.clear();
}

// Returns whether the file could not be opened at first, but now it can.
bool SourceFaults::AwaitReturn(const CString& path, const std::stop_token& stop) const
{
    // The clock goes on while the computer is asleep, but the network only returns afterwards.
    constexpr Clock::duration longestRound = 15s;
    Clock::duration waited{};
    for (bool wasAway = false; !stop.stop_requested() && waited < patience; wasAway = true) {
        const auto start = Clock::now();
        if (CanBeRead(path)) return wasAway;
        std::this_thread::sleep_for(100ms);
        waited += std::min(Clock::now() - start, longestRound);
    }
    return false;
}

bool SourceReopening::Try(const SourceFaults& faults, const CString& path, const std::stop_token& stop,
                          const std::function<bool()>& readAgain)
{
    // A film that is really damaged must not be opened for each of its frames, unless the first one ends the
    // work. A server that is switched off lets each attempt wait, and with it the whole film.
    constexpr auto interval = 2s;
    constexpr int restPerAttempt = 10;
    constexpr auto longestRest = 5min; // The computer may have slept during the attempt.
    if (faults.patience == 0s && Clock::now() < next) return false;
    for (bool wasAway = true; wasAway;) {
        const auto start = Clock::now();
        wasAway = faults.AwaitReturn(path, stop);
        if (stop.stop_requested()) return false;
        const bool isRead = readAgain();
        const auto end = Clock::now();
        next = end + std::clamp<Clock::duration>(restPerAttempt * (end - start), interval, longestRest);
        if (isRead) return true;
    }
    return false;
}
