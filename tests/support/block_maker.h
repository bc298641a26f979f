#pragma once

#include "chaindata/block.h"
#include "chainstate/block_index.h"
#include "foundation/amount.h"
#include "script/keystore.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

// Makes valid blocks of the selected network, mined and then staked, on any branch, without a node. It owns all the
// money that they create. Where the network asks for work, it does the work.
class CTestBlockMaker
{
public:
    struct Coin
    {
        CTxOut txout;
        const CBlockIndex* pindexFrom;
        bool fReward;
    };
    using Coins = std::map<COutPoint, Coin>; // unspent

    CTestBlockMaker();

    // With another seed it makes other blocks in the same place.
    uint32_t nSeed = 0;
    // New branches begin no deeper. With 0 there is one chain, which may have many coins.
    int nBranchDepth = 200;

    // The next block after `hashPrev`, at least `nSpacing` seconds after it, with these transactions. They may pay
    // fees, which nobody gets.
    std::shared_ptr<const CBlock> Make(const uint256& hashPrev, const std::vector<CTransaction>& vtx = {},
                                       uint32_t nSpacing = 60);
    // As Make, for a block that `change` spoils before it is finished: its merkle root, work and signature are right.
    template<typename Change>
    std::shared_ptr<const CBlock> MakeChanged(const uint256& hashPrev, const Change& change, uint32_t nSpacing = 60)
    {
        CBlock block = Draft(hashPrev, {}, nSpacing);
        change(block);
        return Finish(block);
    }
    // The next block, a staked one, which creates so much more than its reward.
    std::shared_ptr<const CBlock> MakeWithBudget(const uint256& hashPrev, CAmount nBudget);
    // So many blocks after each other.
    std::vector<std::shared_ptr<const CBlock>> MakeChain(uint256 hashPrev, size_t nBlocks, uint32_t nSpacing = 60);

    // The work that a mined block takes depends on when the blocks before it came, and not in a steady way: a second
    // more or less can make it a thousand times as much. This is the spacing after which the next block takes the
    // least.
    uint32_t ChooseSpacing(const uint256& hashPrev, uint32_t nMinSpacing) const;

    // What is unspent after that block.
    const Coins& CoinsAt(const uint256& hash) const { return mapCoins.at(hash); }
    // A mature coin of that block's chain, the oldest first, which does not stake soon.
    std::pair<COutPoint, Coin> MatureCoin(const uint256& hash, size_t nSkip = 0) const;
    // Spends an output of the maker's to itself.
    CTransaction Pay(const COutPoint& prevout, const CTxOut& spent, CAmount nFee = 10'000, size_t nOutputs = 1) const;

    // Signs the only input, which spends this output of the maker's.
    CTransaction Sign(CMutableTransaction tx, const CTxOut& spent) const;

    const CKeyStore& Keys() const { return keystore; }
    const CScript& Script() const { return scriptPubKey; }
    const CBlockIndex* Find(const uint256& hash) const { return tree.Find(hash); }

private:
    CBlock Draft(const uint256& hashPrev, const std::vector<CTransaction>& vtx, uint32_t nSpacing) const;
    std::shared_ptr<const CBlock> Finish(CBlock block);
    bool AddStake(CBlock& block, const CBlockIndex& indexPrev) const;
    void Remember(const CBlock& block);

    CBasicKeyStore keystore;
    CScript scriptPubKey;
    BlockHashMap tree;
    std::map<uint256, Coins> mapCoins; // by block
};
