#include "framework/unfinishedwork.h"

#include <algorithm>
#include <mutex>
#include <vector>

#include "framework/wide.h"

namespace {

std::mutex lock; // protects the list
std::vector<const char*> reasons;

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
}

bool UnfinishedWork::MayEndSession(HWND window)
{
    const std::lock_guard held(lock);
    if (reasons.empty()) return true;
    ShutdownBlockReasonCreate(window, Wide(reasons.back()).c_str());
    return false;
}

void UnfinishedWork::StayInSession(HWND window)
{
    ShutdownBlockReasonDestroy(window);
}
