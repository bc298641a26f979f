/*
 * Builds blocks on top of blocks it has made before, starting from the genesis block. Draft fills
 * in time, target, coinbase and, above the last mined height, a stake; Finish sets the merkle
 * root, signs or mines, and calls Remember. Remember adds the block to the tree and derives its
 * unspent coins from its parent's, and the next Draft reads both. So a parent must be in the tree,
 * and its coins must not have been discarded yet.
 */
#include "support/block_maker.h"

#include "chaindata/chain_params.h"
#include "chaindata/script_number.h"
#include "foundation/assertion.h"
#include "hashing/double_sha256.h"
#include "script/block_signature.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "staking/stake_kernel.h"
#include "staking/stake_modifier.h"
#include "validation/proof_of_work.h"
#include "validation/reward.h"

namespace {

CTransaction MakeCoinbase(int nHeight, uint32_t nSeed, const CTxOut& reward)
{
    CMutableTransaction tx;
    tx.vin.resize(1);
    // The height keeps coinbases at different heights from having the same hash; the seed does so
    // for two blocks at the same place.
    AppendNumber(tx.vin[0].scriptSig, nHeight);
    tx.vin[0].scriptSig << CScriptNumber(nSeed) << OP_0;
    tx.vout.push_back(reward);
    return CTransaction(tx);
}

} // namespace

CTestBlockMaker::CTestBlockMaker()
{
    std::vector<unsigned char> secret(CKey::SECRET_SIZE, 7);
    CKey key;
    key.AssignSecret(secret, true);
    keystore.AddKey(key);
    scriptPubKey << key.DerivePubKey() << OP_CHECKSIG;
    // Comes from the network's parameters, so the network must be selected before a maker is
    // constructed.
    Remember(Params().GenesisBlock());
}

std::shared_ptr<const CBlock> CTestBlockMaker::Make(const uint256& hashPrev, const std::vector<CTransaction>& vtx,
                                                    uint32_t nSpacing)
{
    return Finish(Draft(hashPrev, vtx, nSpacing));
}

std::shared_ptr<const CBlock> CTestBlockMaker::MakeWithBudget(const uint256& hashPrev, CAmount nBudget)
{
    return MakeChanged(hashPrev, [&](CBlock& block) {
        // There must be a stake at vtx[1], so the height has to be above the last mined one. The
        // parent's coins are looked up here, before Finish, which moves them away when
        // nBranchDepth is 0.
        CMutableTransaction stake(block.vtx[1]);
        stake.vout[1].nValue += nBudget;
        block.vtx[1] = Sign(stake, CoinsAt(hashPrev).at(stake.vin[0].prevout).txout);
    });
}

std::vector<std::shared_ptr<const CBlock>> CTestBlockMaker::MakeChain(uint256 hashPrev, size_t nBlocks,
                                                                      uint32_t nSpacing)
{
    std::vector<std::shared_ptr<const CBlock>> vBlocks;
    while (vBlocks.size() < nBlocks) {
        vBlocks.push_back(Make(hashPrev, {}, nSpacing));
        hashPrev = vBlocks.back()->GetHash();
    }
    return vBlocks;
}

uint32_t CTestBlockMaker::ChooseSpacing(const uint256& hashPrev, uint32_t nMinSpacing) const
{
    constexpr uint32_t kTries = 300;
    const CBlockIndex& indexPrev = *tree.Find(hashPrev);
    // If 100 is the last mined height and the parent is at 99, no mined block follows the next
    // one, so there is nothing to gain. With the parent at 98 the search runs.
    if (indexPrev.nHeight + 1 >= Params().GetLastPowHeight())
        return nMinSpacing; // the next one is the last that is mined, or staked

    CBlockIndex index;
    index.pprev = const_cast<CBlockIndex*>(&indexPrev);
    index.nHeight = indexPrev.nHeight + 1;
    index.nBits = GetNextTargetBits(&indexPrev);
    uint256 easiest;
    uint32_t nBest = nMinSpacing;
    // The candidate's own target is fixed by its parent; its time affects the target of the block
    // after it. A greater target needs less work, and on a tie the shorter spacing stays.
    for (uint32_t nSpacing = nMinSpacing; nSpacing < nMinSpacing + kTries; ++nSpacing) {
        index.nTime = indexPrev.nTime + nSpacing;
        const uint256 target = uint256().FromCompact(GetNextTargetBits(&index));
        if (target > easiest) {
            easiest = target;
            nBest = nSpacing;
        }
    }
    return nBest;
}

CBlock CTestBlockMaker::Draft(const uint256& hashPrev, const std::vector<CTransaction>& vtx, uint32_t nSpacing) const
{
    const CBlockIndex& indexPrev = *tree.Find(hashPrev);
    const int nHeight = indexPrev.nHeight + 1;
    CBlock block;
    block.hashPrevBlock = hashPrev;
    // The time must also pass the median of the blocks before: with a parent at 1000, a spacing of
    // 60 and a median of 1100, the block gets 1101.
    block.nTime = std::max(indexPrev.nTime + nSpacing, static_cast<uint32_t>(indexPrev.GetMedianTimePast() + 1));
    block.nBits = GetNextTargetBits(&indexPrev);
    if (nHeight <= Params().GetLastPowHeight()) {
        const CAmount nReward = GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal);
        block.vtx.push_back(MakeCoinbase(nHeight, nSeed, {nReward, scriptPubKey}));
    } else {
        block.vtx.push_back(MakeCoinbase(nHeight, nSeed, {0, {}}));
        // A try looks up to 59 seconds ahead, so the next starts one second later: after 1000 to
        // 1059 comes 1060. A success skips the increment, which keeps the time that AddStake has
        // set.
        for (int nTries = 0; !AddStake(block, indexPrev); block.nTime += 60)
            ASSERT(++nTries < 1000);
    }
    block.vtx.insert(block.vtx.end(), vtx.begin(), vtx.end());
    return block;
}

bool CTestBlockMaker::AddStake(CBlock& block, const CBlockIndex& indexPrev) const
{
    constexpr uint32_t kSecondsAhead = 59;
    for (const auto& [prevout, coin] : mapCoins.at(block.hashPrevBlock)) {
        // The coin is to be spent in the next block: with a maturity of 50, a coin from height 10
        // can stake in block 60, but not in 59.
        if (indexPrev.nHeight + 1 - coin.pindexFrom->nHeight < Params().GetCoinbaseMaturity() ||
            coin.txout.scriptPubKey != scriptPubKey)
            continue;
        const auto nTime =
            FindStakeTime({prevout, coin.txout, coin.pindexFrom}, indexPrev, block.nBits, block.nTime, kSecondsAhead);
        if (!nTime)
            continue;
        block.nTime = *nTime;
        CMutableTransaction stake;
        stake.vin.emplace_back(prevout);
        stake.vout.push_back({0, {}});
        stake.vout.push_back(
            {coin.txout.nValue + GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal), scriptPubKey});
        // Signed last, because SIGHASH_ALL covers all the outputs.
        ASSERT(SignTxInput(keystore, coin.txout.scriptPubKey, stake, 0, SIGHASH_ALL));
        block.vtx.push_back(CTransaction(stake));
        return true;
    }
    return false;
}

std::shared_ptr<const CBlock> CTestBlockMaker::Finish(CBlock block)
{
    // Comes first, because the signature and the work are for a head that contains the root.
    block.hashMerkleRoot = block.FillMerkleCache();
    if (block.IsStakeBlock())
        ASSERT(SignWithStakeKey(block, keystore));
    else if (!Params().IsPowCheckSkipped())
        for (const uint256 target = uint256().FromCompact(block.nBits);
             static_cast<CBlockHead&>(block).GetHash() > target;)
            ++block.nNonce;
    Remember(block);
    return std::make_shared<const CBlock>(std::move(block));
}

void CTestBlockMaker::Remember(const CBlock& block)
{
    CBlockIndex* pindex = tree.Insert(block.GetHash(), CBlockIndex(block)).first;
    pindex->pprev = tree.Find(block.hashPrevBlock);
    if (pindex->pprev == nullptr) {
        // The genesis outputs are not counted as coins, but the children look up this entry.
        mapCoins[block.GetHash()];
        return;
    }
    pindex->nHeight = pindex->pprev->nHeight + 1;
    pindex->BuildSkipLink();
    SetStakeFields(*pindex);

    Coins& before = mapCoins.at(block.hashPrevBlock);
    // With a single chain the parent's set is moved, which saves copying a large map but leaves
    // the parent without coins.
    Coins coins = nBranchDepth == 0 ? std::move(before) : before;
    pindex->nMoneyTotal = pindex->pprev->nMoneyTotal;
    // Outputs are added as the loop goes, so a transaction can spend an earlier one of the same
    // block. The total follows: a stake of 100 paid out as 105 adds 5, and a fee of 1 takes 1
    // away.
    for (const CTransaction& tx : block.vtx) {
        for (const CTxIn& txin : tx.vin)
            if (const auto spent = coins.find(txin.prevout); spent != coins.end()) {
                pindex->nMoneyTotal -= spent->second.txout.nValue;
                coins.erase(spent);
            }
        for (uint32_t n = 0; n < tx.vout.size(); ++n)
            if (!tx.vout[n].IsEmpty()) {
                pindex->nMoneyTotal += tx.vout[n].nValue;
                coins[{tx.GetHash(), n}] = {tx.vout[n], pindex, tx.IsCoinbaseTx() || tx.IsStakeTx()};
            }
    }
    mapCoins.emplace(block.GetHash(), std::move(coins));
    // At height 500 with a depth of 200 the set of block 300 goes, and 301 is the deepest parent
    // left on this chain. With depth 0 the parent's emptied set goes.
    if (const CBlockIndex* pindexOld = pindex->AncestorAt(pindex->nHeight - std::max(1, nBranchDepth)))
        mapCoins.erase(pindexOld->GetBlockHash());
}

std::pair<COutPoint, CTestBlockMaker::Coin> CTestBlockMaker::MatureCoin(const uint256& hash, size_t nSkip) const
{
    const int nHeight = tree.Find(hash)->nHeight + 1;
    // The test of nSkip comes last, so it counts down only on coins that fit: with 2 the third is
    // returned.
    for (const auto& coin : mapCoins.at(hash))
        if (nHeight - coin.second.pindexFrom->nHeight >= Params().GetCoinbaseMaturity() &&
            coin.second.txout.scriptPubKey == scriptPubKey && nSkip-- == 0)
            return coin;
    ASSERT(false && "no mature coin");
}

CTransaction CTestBlockMaker::Pay(const COutPoint& prevout, const CTxOut& spent, CAmount nFee, size_t nOutputs) const
{
    CMutableTransaction tx;
    tx.vin.emplace_back(prevout);
    // The division rounds down and the rest adds to the fee: 10'100 less 100 in 3 outputs pays
    // 3333 each, and the fee becomes 101.
    for (size_t i = 0; i < nOutputs; ++i)
        tx.vout.push_back({(spent.nValue - nFee) / static_cast<CAmount>(nOutputs), scriptPubKey});
    return Sign(std::move(tx), spent);
}

CTransaction CTestBlockMaker::Sign(CMutableTransaction tx, const CTxOut& spent) const
{
    ASSERT(SignTxInput(keystore, spent.scriptPubKey, tx, 0, SIGHASH_ALL));
    return CTransaction(std::move(tx));
}
