#pragma once

#include "foundation/random.h"

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

// Tells of hashes that were never added that they were not, in a few nanoseconds and but for one in many thousands.
// What was added it always knows. A table that is mostly asked in vain has it before it.
class CHashFilter
{
public:
    // Any 64 bits of the hash, always the same ones.
    void Add(uint64_t nBits)
    {
        if (2 * nMarks >= marks.size())
            Grow();
        Place(MarkOf(nBits));
    }
    bool MayHave(uint64_t nBits) const { return marks[FindPlace(MarkOf(nBits))] != 0; }

private:
    // Strangers choose hashes, but not where these come to lie.
    uint32_t MarkOf(uint64_t nBits) const { return static_cast<uint32_t>(nBits * nSecret >> 32) | 1; }

    // Where it is, or may be put.
    size_t FindPlace(uint32_t nMark) const
    {
        size_t n = nMark >> nShift;
        while (marks[n] != 0 && marks[n] != nMark)
            n = (n + 1) & (marks.size() - 1);
        return n;
    }
    void Place(uint32_t nMark) { nMarks += std::exchange(marks[FindPlace(nMark)], nMark) == 0; }
    void Grow()
    {
        std::vector<uint32_t> old(2 * marks.size()); // first: without memory for it, nothing has changed
        old.swap(marks);
        --nShift;
        nMarks = 0;
        for (const uint32_t nMark : old)
            if (nMark != 0)
                Place(nMark);
    }

    const uint64_t nSecret = RandomHash256().Low64() | 1;
    std::vector<uint32_t> marks = std::vector<uint32_t>(1 << 10); // half of them are 0, at least
    int nShift = 32 - 10;                                         // what is left of a mark are the bits of its place
    size_t nMarks = 0;
};
