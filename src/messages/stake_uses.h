#pragma once

#include "chaindata/transaction.h"
#include "net/bounded_set.h"
#include "sockets/network_endpoint.h"

#include <compare>
#include <cstdint>

class CBlock;

// Counts the different blocks that came from an address with the same stake, which is a coin and a time. Honest peers
// pass on only what became their tip.
class CStakeUses
{
public:
    // Whether so many have come from there with the stake of this block. Never for one that was mined.
    bool IsUsedUp(const CNetworkEndpoint& sender, const CBlock& block) const;
    // Another block was stored.
    void Add(const CNetworkEndpoint& sender, const CBlock& block);

private:
    struct CUse
    {
        CNetworkEndpoint sender;
        COutPoint prevout;
        uint32_t nTime;
        int nBlock; // 0 for the first one with this stake
        auto operator<=>(const CUse&) const = default;
    };
    static CUse UseOf(CNetworkEndpoint sender, const CBlock& block, int nBlock);

    CBoundedSet<CUse> setUses{20'000};
};
