/*
 * Limits how many decoders stay open: a slot that starts work moves to the end of the shared list,
 * and the longest unused ones are released first.
 */
#include "media/engine/input/decoderslot.h"

#include <list>

// The largest numbers of idle decoders and of all decoders.
static constexpr size_t most = 8, mostAtWork = 32;
static constexpr std::chrono::seconds rest(3);
static std::mutex slotsLock;
static std::list<DecoderSlot*> slots; // the most recently used one is the last

void DecoderSlot::Leave()
{
    const std::lock_guard lock(slotsLock);
    slots.remove(this);
}

std::unique_lock<std::mutex> DecoderSlot::Use(Clock::time_point now)
{
    std::unique_lock ours(inUse);
    const std::lock_guard lock(slotsLock);
    slots.remove(this);
    for (auto slot = slots.begin(); slot != slots.end() && slots.size() >= most;) {
        if (now - (*slot)->lastUse < rest && slots.size() < mostAtWork) break;
        // Only tries the lock, because another thread may hold that slot while it waits for
        // slotsLock, and waiting here would block both forever.
        const std::unique_lock other((*slot)->inUse, std::try_to_lock);
        if (other) {
            (*slot)->release();
            slot = slots.erase(slot);
        } else {
            ++slot;
        }
    }
    lastUse = now;
    slots.push_back(this);
    return ours;
}
