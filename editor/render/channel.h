// Hands things from one thread to another, a limited number ahead.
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

    // Waits for room. False when the channel is closed.
    bool Put(Item thing)
    {
        std::unique_lock held(lock);
        changed.wait(held, [this] { return closed || items.size() < room; });
        if (closed) return false;
        items.push_back(std::move(thing));
        changed.notify_all();
        return true;
    }

    // Nothing when the time is up, or the channel is drained.
    std::optional<Item> Take(std::chrono::milliseconds timeout = std::chrono::hours(24 * 20))
    {
        std::unique_lock held(lock);
        changed.wait_for(held, timeout, [this] { return closed || !items.empty(); });
        if (items.empty()) return std::nullopt;
        std::optional<Item> first = std::move(items.front());
        items.pop_front();
        changed.notify_all();
        return first;
    }

    // Either side may close it. What it holds can still be taken.
    void Close()
    {
        const std::lock_guard held(lock);
        closed = true;
        changed.notify_all();
    }
    bool IsDrained() const
    {
        const std::lock_guard held(lock);
        return closed && items.empty();
    }

private:
    const size_t room;
    mutable std::mutex lock;
    std::condition_variable changed;
    std::deque<Item> items;
    bool closed = false;
};
