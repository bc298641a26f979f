#pragma once

#include "foundation/serialize.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <set>
#include <utility>

// Until when nobody asks for the same again. Strangers choose the keys, so the one that ends first makes room when
// there are too many.
template<typename Key>
class CAskTimes
{
public:
    explicit CAskTimes(size_t nCapacityIn) : nCapacity(nCapacityIn) {}

    // True once in so many seconds.
    bool MayAsk(const Key& key, int64_t nNow, int64_t nSeconds)
    {
        const auto it = times.find(key);
        if (it != times.end() && it->second > nNow)
            return false;
        Set(key, nNow + nSeconds);
        return true;
    }
    void EraseBefore(int64_t nTime)
    {
        while (!byTime.empty() && byTime.begin()->first < nTime)
            Erase(Key(byTime.begin()->second));
    }
    size_t size() const { return times.size(); }

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        ::Serialize(stream, times);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        std::map<Key, int64_t> stored;
        ::Unserialize(stream, stored);
        times.clear();
        byTime.clear();
        for (const auto& [key, nUntil] : stored)
            Set(key, nUntil);
    }

private:
    void Set(const Key& key, int64_t nUntil)
    {
        Erase(key);
        times.emplace(key, nUntil);
        byTime.emplace(nUntil, key);
        if (times.size() > nCapacity)
            Erase(Key(byTime.begin()->second));
    }
    void Erase(const Key& key)
    {
        const auto it = times.find(key);
        if (it == times.end())
            return;
        byTime.erase({it->second, key});
        times.erase(it);
    }

    size_t nCapacity;
    std::map<Key, int64_t> times;
    std::set<std::pair<int64_t, Key>> byTime; // the same
};
