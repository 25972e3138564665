// Caches the latest results of slow functions that are needed for every frame. It can be used on any thread.
#pragma once

#include <algorithm>
#include <list>
#include <mutex>

template<class Key, class Value, size_t most>
class RecentValues
{
public:
    // Calculates only one value at a time.
    template<class Make>
    Value Get(const Key& key, const Make& make)
    {
        return Get(key, make, [](const Value&) { return true; });
    }
    // Also calculates a value again if it isn't valid.
    template<class Make, class IsValid>
    Value Get(const Key& key, const Make& make, const IsValid& isValid)
    {
        const std::lock_guard lock(mutex);
        const auto found = std::ranges::find(entries, key, &Entry::first);
        if (found != entries.end()) {
            entries.splice(entries.begin(), entries, found);
            if (!isValid(found->second)) found->second = make();
        } else {
            entries.emplace_front(key, make());
        }
        if (entries.size() > most) entries.pop_back();
        return entries.front().second;
    }

private:
    using Entry = std::pair<Key, Value>;
    std::mutex mutex;
    std::list<Entry> entries;
};
