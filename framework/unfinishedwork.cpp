#include "framework/unfinishedwork.h"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "framework/wide.h"

namespace {

std::mutex lock; // protects the list
std::vector<const char*> reasons;
std::vector<HWND> asked; // the windows that have refused to end the session

} // namespace

UnfinishedWork::UnfinishedWork(const char* reason) : reason(reason)
{
    const std::lock_guard held(lock);
    reasons.push_back(reason);
}

UnfinishedWork::~UnfinishedWork()
{
    const std::lock_guard held(lock);
    reasons.erase(std::ranges::find(reasons, reason)); // jobs end in any order
    if (!reasons.empty()) return;
    // Windows only lets the thread of a window withdraw its reason.
    for (const HWND window : std::exchange(asked, {})) PostMessageW(window, WM_ENDSESSION, FALSE, 0);
}

bool UnfinishedWork::MayEndSession(HWND window)
{
    const std::lock_guard held(lock);
    if (reasons.empty()) return true;
    asked.push_back(window);
    ShutdownBlockReasonCreate(window, Wide(reasons.back()).c_str());
    return false;
}

void UnfinishedWork::StayInSession(HWND window)
{
    ShutdownBlockReasonDestroy(window);
}
