#pragma once

#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <set>

// The blocks that a peer was asked for and has not sent, and for how long it has sent none of them.
class COwedBlocks
{
public:
    // More are not remembered. Who is honest sends some before it names so many.
    static constexpr size_t MAX_SIZE = 5000;

    void Add(const uint256& hash);
    // The peer has sent the block.
    void Erase(const uint256& hash);
    const std::set<uint256>& Hashes() const { return hashes; }

    // Call it in each round with a time until which everything that the peer had sent was handled. Returns how long no
    // block has come, without the time in which we had none for the peer.
    int64_t MeasureWait(int64_t nHandledUntilMicros);

private:
    std::set<uint256> hashes;
    int64_t nMeasuredUntil = 0;
    int64_t nWaited = 0;
};
