// Keeps things that are no longer needed, so that new ones can use their memory. Any thread may use it.
#pragma once

#include <mutex>
#include <utility>
#include <vector>

template<class Thing>
class Spares
{
public:
    explicit Spares(size_t most) : most(most) {}

    // Returns an empty thing if there is none.
    Thing Take()
    {
        const std::lock_guard held(lock);
        if (things.empty()) return {};
        Thing thing = std::move(things.back());
        things.pop_back();
        return thing;
    }
    void Keep(Thing thing)
    {
        const std::lock_guard held(lock);
        if (things.size() < most) things.push_back(std::move(thing));
    }

private:
    const size_t most;
    std::mutex lock;
    std::vector<Thing> things;
};
