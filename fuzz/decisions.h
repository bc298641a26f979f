#pragma once

#include <algorithm>
#include <cstddef>
#include <span>
#include <vector>

// Decides by the bytes of the fuzzer. When they are used up, each answer is the first one.
class CFuzzDecisions
{
public:
    explicit CFuzzDecisions(std::span<const unsigned char> bytesIn) : bytes(bytesIn) {}

    bool IsOver() const { return bytes.empty(); }
    size_t Number(size_t nBelow)
    {
        if (bytes.empty())
            return 0;
        const size_t n = bytes[0] % nBelow;
        bytes = bytes.subspan(1);
        return n;
    }
    template<typename T>
    const T& OneOf(const std::vector<T>& v)
    {
        return v[Number(v.size())];
    }
    std::span<const unsigned char> Piece()
    {
        const size_t nWanted = Number(256);
        const auto piece = bytes.first(std::min(bytes.size(), nWanted));
        bytes = bytes.subspan(piece.size());
        return piece;
    }

private:
    std::span<const unsigned char> bytes;
};
