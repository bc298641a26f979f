#pragma once

#include "chaindata/transaction.h"

#include <cstdint>
#include <deque>
#include <vector>

class CBlock;
class CCoinsViewCache;

// What the last blocks of the active chain have spent. A side branch may stake a coin that only the active chain has
// spent since the two parted; without this, two honest branches would refuse each other for ever. And a payment may get
// an instant lock although a block has just brought a rival.
class CRecentSpends
{
public:
    struct Spend
    {
        COutPoint prevout;
        CTxOut txout;
        int32_t nOriginHeight; // of the block that made the output
    };

    // The outputs that the block takes from `coins`, which are those before it. What it makes and spends itself does
    // not count.
    static std::vector<Spend> Of(const CBlock& block, const CCoinsViewCache& coins);

    // The chain came from the disk up to this height: nothing is known of its blocks.
    void BeginAfter(int nHeight) { nFirstHeight = nHeight + 1; }
    // The blocks follow each other, upwards and downwards.
    void Connected(int nHeight, std::vector<Spend> spends);
    void Disconnected();
    // The other way: the block below the lowest that is known.
    void AddBelow(std::vector<Spend> spends);
    // Forgets the lowest blocks beyond so many.
    void Limit(size_t nBlocks);

    // The height from which on all blocks are known; that of the next one when none is.
    int FirstHeight() const { return nFirstHeight; }
    // The output if it was there, unspent, after the block at that height, and was spent since. Else null.
    const Spend* FindAsOf(const COutPoint& prevout, int nHeight) const;
    // The output if one of the blocks has spent it. Else null.
    const Spend* Find(const COutPoint& prevout) const;

private:
    static const Spend* FindIn(const std::vector<Spend>& spends, const COutPoint& prevout);

    int nFirstHeight = 0;
    std::deque<std::vector<Spend>> vBlocks; // the spends of a block are sorted
};
