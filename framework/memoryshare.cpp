/*
 * Hands out shares of a byte budget: the constructor blocks until enough is left, and the
 * destructor returns the bytes.
 */
#include "framework/memoryshare.h"

static MemoryBudget files(MemoryShare::ForFiles);

MemoryShare::MemoryShare(int64_t bytes) : MemoryShare(files, bytes) {}

MemoryShare::MemoryShare(MemoryBudget& budget, int64_t bytes)
    : budget(budget), bytes(bytes < 0 || bytes > budget.all ? -1 : bytes)
{
    if (!*this) return;
    std::unique_lock held(budget.lock);
    budget.returned.wait(held, [&] { return budget.left >= bytes; });
    budget.left -= bytes;
}

MemoryShare::~MemoryShare()
{
    if (!*this) return;
    const std::lock_guard held(budget.lock);
    budget.left += bytes;
    // Wakes all waiting threads, because they need different amounts and the bytes may suffice for
    // only some.
    budget.returned.notify_all();
}
