#pragma once

#include "foundation/assertion.h"

#include <algorithm>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <span>
#include <stdexcept>
#include <utility>

// A vector of bytes that has room for N of them in itself, and takes memory from the heap only for more. Its members
// are those of std::vector<unsigned char> that have users, and keep the same promises. It is N + 4 bytes large, and
// made for at most 1 GB.
template<uint32_t N>
class CCompactBytes
{
public:
    using value_type = unsigned char;
    using iterator = unsigned char*;
    using const_iterator = const unsigned char*;

    CCompactBytes() = default;
    CCompactBytes(std::initializer_list<unsigned char> bytes) : CCompactBytes(std::span(bytes)) {}
    explicit CCompactBytes(std::span<const unsigned char> bytes) { insert(end(), bytes.begin(), bytes.end()); }

    CCompactBytes(const CCompactBytes& other)
    {
        if (other.layout.fHeap)
            insert(end(), other.begin(), other.end());
        else
            layout = other.layout;
    }
    CCompactBytes(CCompactBytes&& other) noexcept : layout(std::exchange(other.layout, {})) {}
    CCompactBytes& operator=(const CCompactBytes& other) { return *this = CCompactBytes(other); }
    CCompactBytes& operator=(CCompactBytes&& other) noexcept
    {
        std::swap(layout, other.layout);
        return *this;
    }
    ~CCompactBytes() { Release(); }

    size_t size() const { return layout.nSize; }
    bool empty() const { return size() == 0; }
    size_t capacity() const { return layout.fHeap ? layout.heap.nCapacity : N; }
    size_t HeapBytes() const { return layout.fHeap ? layout.heap.nCapacity : 0; }

    unsigned char* data() { return layout.fHeap ? layout.heap.pBytes : layout.inside; }
    const unsigned char* data() const { return layout.fHeap ? layout.heap.pBytes : layout.inside; }
    iterator begin() { return data(); }
    iterator end() { return data() + size(); }
    const_iterator begin() const { return data(); }
    const_iterator end() const { return data() + size(); }

    unsigned char& operator[](size_t i)
    {
        ASSERT(i < size());
        return data()[i];
    }
    unsigned char operator[](size_t i) const
    {
        ASSERT(i < size());
        return data()[i];
    }

    void reserve(size_t n)
    {
        if (n > capacity())
            Reallocate(n);
    }
    void clear() { layout.nSize = 0; }
    void resize(size_t n, unsigned char byte = 0)
    {
        if (n > size()) {
            MakeRoom(n - size());
            std::fill(end(), data() + n, byte);
        }
        layout.nSize = n;
    }
    void assign(size_t n, unsigned char byte)
    {
        clear();
        resize(n, byte);
    }
    void push_back(unsigned char byte)
    {
        MakeRoom(1);
        *end() = byte;
        ++layout.nSize;
    }

    template<std::forward_iterator Iterator>
    iterator insert(const_iterator position, Iterator first, Iterator last)
    {
        const size_t nBefore = position - begin();
        const size_t nSizeBefore = size();
        const size_t nNew = std::distance(first, last);
        MakeRoom(nNew);
        std::copy(first, last, end());
        layout.nSize += nNew;
        std::rotate(begin() + nBefore, begin() + nSizeBefore, end());
        return begin() + nBefore;
    }
    iterator erase(const_iterator first, const_iterator last)
    {
        const iterator gap = begin() + (first - begin());
        layout.nSize = std::copy(last, std::as_const(*this).end(), gap) - begin();
        return gap;
    }

    friend bool operator==(const CCompactBytes& a, const CCompactBytes& b)
    {
        return std::equal(a.begin(), a.end(), b.begin(), b.end());
    }
    friend std::strong_ordering operator<=>(const CCompactBytes& a, const CCompactBytes& b)
    {
        return std::lexicographical_compare_three_way(a.begin(), a.end(), b.begin(), b.end());
    }

private:
    static constexpr size_t kMaxSize = 0x7fffffff;

    void MakeRoom(size_t nMore)
    {
        if (nMore > capacity() - size())
            Reallocate(std::max(size() + nMore, 2 * size()));
    }

    void Reallocate(size_t nCapacity)
    {
        if (nCapacity > kMaxSize)
            throw std::length_error("CCompactBytes");
        auto* const pBytes = new unsigned char[nCapacity];
        std::copy(begin(), end(), pBytes);
        Release();
        layout.fHeap = true;
        layout.heap = {static_cast<uint32_t>(nCapacity), pBytes};
    }

    void Release()
    {
        if (layout.fHeap)
            delete[] layout.heap.pBytes;
    }

    // Packed: a pointer in its usual place would leave a gap before it.
    struct [[gnu::packed]] Heap
    {
        uint32_t nCapacity;
        unsigned char* pBytes;
    };
    struct Layout
    {
        uint32_t nSize : 31 = 0;
        uint32_t fHeap : 1 = false;
        union {
            unsigned char inside[N];
            Heap heap;
        };
    };
    static_assert(sizeof(Layout) == N + 4);

    Layout layout{};
};
