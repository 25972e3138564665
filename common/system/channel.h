// A queue of limited length between two threads.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>

template<class Item>
class Channel
{
public:
    explicit Channel(size_t room) : room(room) {}

    // Waits until there is room. Returns false if the channel is closed.
    bool Put(Item thing)
    {
        std::unique_lock held(lock);
        hasRoom.wait(held, [this] { return closed || items.size() < room; });
        if (closed) return false;
        items.push_back(std::move(thing));
        held.unlock(); // Otherwise, the other thread would wake up only to wait for the lock.
        hasItem.notify_one();
        return true;
    }

    // Returns nothing after the timeout, and if the channel is closed and empty.
    std::optional<Item> Take(std::chrono::milliseconds timeout = std::chrono::hours(24 * 20))
    {
        std::unique_lock held(lock);
        hasItem.wait_for(held, timeout, [this] { return closed || !items.empty(); });
        if (items.empty()) return std::nullopt;
        std::optional<Item> first = std::move(items.front());
        items.pop_front();
        held.unlock();
        hasRoom.notify_one();
        return first;
    }

    // Can be called by both threads. The remaining items can still be taken.
    void Close()
    {
        const std::lock_guard held(lock);
        closed = true;
        hasRoom.notify_all();
        hasItem.notify_all();
    }
    bool IsDrained() const
    {
        const std::lock_guard held(lock);
        return closed && items.empty();
    }

private:
    const size_t room;
    mutable std::mutex lock;
    std::condition_variable hasRoom, hasItem;
    std::deque<Item> items;
    bool closed = false;
};
