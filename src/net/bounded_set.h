#pragma once

#include <cstddef>
#include <deque>
#include <set>
#include <utility>

// A set that forgets its oldest element when a new one would make it larger than its capacity.
template<typename T>
class CBoundedSet
{
public:
    explicit CBoundedSet(size_t nCapacityIn) : nCapacity(nCapacityIn) {}

    // False when the element was there; it then keeps its age.
    bool Insert(const T& element)
    {
        const auto [position, fInserted] = elements.insert(element);
        if (!fInserted)
            return false;
        byAge.push_back(position);
        if (byAge.size() > nCapacity) {
            elements.erase(byAge.front());
            byAge.pop_front();
        }
        return true;
    }

    bool Contains(const T& element) const { return elements.count(element) > 0; }
    size_t size() const { return elements.size(); }
    void clear()
    {
        byAge.clear();
        elements.clear();
    }

private:
    const size_t nCapacity;
    std::set<T> elements;
    std::deque<typename std::set<T>::const_iterator> byAge;
};
