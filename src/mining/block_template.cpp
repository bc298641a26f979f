/*
 * Builds the next block on the tip, either to be mined or around a stake that the wallet has
 * found; the height of the tip decides which of the two is possible. Both ways lead under cs_main
 * through AssembleTested, which has Assemble fill a candidate from the pool, tests it, and tries
 * once more without the pool if it fails. Miners then use the two helpers at the end to vary a
 * finished template without assembling it again. The size of the last template is kept for status
 * displays.
 */
#include "mining/block_template.h"

#include "chaindata/chain_params.h"
#include "chaindata/script_number.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "mining/choose_transactions.h"
#include "mining/mining_hooks.h"
#include "validation/block_checks.h"
#include "validation/chain_state.h"
#include "validation/proof_of_work.h"
#include "validation/reward.h"

#include <atomic>

namespace {

constexpr int32_t kBlockVersion = 4;

// Atomic, because they are written under cs_main but read without it. A reader may get the count
// of one template with the size of another.
std::atomic<uint64_t> nLastBlockTxCount, nLastBlockSize;

CTransaction MakeCoinbase(int nHeight, std::vector<CTxOut> vout)
{
    CMutableTransaction tx;
    tx.vin.resize(1);
    tx.vin[0].scriptSig = ScriptOfHeight(nHeight);
    // Holds the place of the extra nonce, which BumpExtraNonce writes there.
    tx.vin[0].scriptSig << OP_0;
    tx.vout = std::move(vout);
    return CTransaction(std::move(tx));
}

} // namespace

CTemplateStats GetLastTemplateStats()
{
    return {nLastBlockTxCount, nLastBlockSize};
}

std::unique_ptr<CBlockCandidate> CBlockAssembler::CreateMinedBlock(const CScript& scriptCoinbase)
{
    LOCK(cs_main);
    const CBlockIndex* pindexPrev = chain.chainActive.Tip();
    // The opposite of the test in CreateStakedBlock, so that no height allows both. If the last
    // height of mining is 100, a tip at 99 still gets mined block 100, and a tip at 100 gets
    // staked block 101.
    if (pindexPrev == nullptr || pindexPrev->nHeight >= Params().GetLastPowHeight())
        return nullptr;
    return AssembleTested(pindexPrev, &scriptCoinbase, nullptr, nullptr);
}

std::unique_ptr<CBlockCandidate> CBlockAssembler::CreateStakedBlock(CStakingWallet& wallet)
{
    const CBlockIndex* pindexPrev;
    {
        // Held only to read the tip: the search for a stake runs without the lock, and others need
        // not wait for it.
        LOCK(cs_main);
        pindexPrev = chain.chainActive.Tip();
    }
    if (pindexPrev == nullptr || pindexPrev->nHeight < Params().GetLastPowHeight())
        return nullptr;
    // Entries stay, and what the search reads of them never changes.
    const std::optional<CStakingWallet::CStake> stake =
        wallet.FindStake(*pindexPrev, GetNextTargetBits(pindexPrev), static_cast<uint32_t>(GetNetworkAdjustedTime()));
    if (!stake)
        return nullptr;

    LOCK(cs_main);
    // The stake was searched for a block after pindexPrev and is of no use after another tip.
    if (chain.chainActive.Tip() != pindexPrev)
        return nullptr;
    return AssembleTested(pindexPrev, nullptr, &wallet, &*stake);
}

// Never hands out a block that this node itself would refuse, and finds out whether the pool is to blame.
std::unique_ptr<CBlockCandidate> CBlockAssembler::AssembleTested(const CBlockIndex* pindexPrev,
                                                                 const CScript* pScriptCoinbase,
                                                                 CStakingWallet* pWallet,
                                                                 const CStakingWallet::CStake* pStake)
{
    const auto isValid = [this](const CBlockCandidate& candidate) {
        // Analysis of locks looks at a lambda by itself and does not know that the caller holds
        // this one.
        cs_main.AssertHeld();
        CValidationState state;
        return chain.TestBlockValidity(state, candidate.block, false, false);
    };
    std::unique_ptr<CBlockCandidate> first = Assemble(pindexPrev, pScriptCoinbase, pWallet, pStake, true);
    if (!first || isValid(*first))
        return first;
    LogFormat("CreateNewBlock() : TestBlockValidity failed\n");
    std::unique_ptr<CBlockCandidate> second = Assemble(pindexPrev, pScriptCoinbase, pWallet, pStake, false);
    // If the block fails without the pool too, the pool is not to blame and keeps its
    // transactions.
    if (!second || !isValid(*second))
        return nullptr;
    // Which of them spoilt the block is unknown, so all of them go. If they stayed, the next
    // template could fail in the same way.
    for (const CTransaction& tx : first->block.vtx)
        chain.mempool.RemoveTx(tx.GetHash());
    return second;
}

std::unique_ptr<CBlockCandidate> CBlockAssembler::Assemble(const CBlockIndex* pindexPrev,
                                                           const CScript* pScriptCoinbase, CStakingWallet* pWallet,
                                                           const CStakingWallet::CStake* pStake, bool fWithPool)
{
    const int nHeight = pindexPrev->nHeight + 1;
    const CAmount nReward = GetBlockRewardAt(pindexPrev->nHeight, pindexPrev->nMoneyTotal);
    auto candidate = std::make_unique<CBlockCandidate>();
    CBlock& block = candidate->block;
    block.nVersion = kBlockVersion;
    block.hashPrevBlock = pindexPrev->GetBlockHash();
    block.nBits = GetNextTargetBits(pindexPrev);
    // The time of a stake belongs to what the search found, so it is taken over as it is. Either
    // way it must be set before ChooseTransactions, which tests by it whether transactions are
    // final.
    if (pStake)
        block.nTime = pStake->nTime;
    else
        RefreshBlockTime(block, *pindexPrev);

    // Places for the coinbase and the coinstake, which depend on the fees.
    const size_t nReserved = pStake ? 2 : 1;
    // The three vectors grow in step, so that one index means the same transaction in each.
    // ChooseTransactions appends behind the reserved places.
    block.vtx.resize(nReserved);
    candidate->vTxFees.resize(nReserved);
    candidate->vTxSigOps.resize(nReserved);
    const CAmount nFees = fWithPool ? ChooseTransactions(chain, *candidate, nHeight) : 0;

    if (pStake) {
        CMutableTransaction coinstake;
        // With a reward of 10 and fees of 1 the wallet is given 11 to pay out where stakers earn
        // fees, and 10 where they do not.
        candidate->stakedCoin = pWallet->MakeCoinStake(
            *pStake, nReward + (DoStakersEarnFees(pindexPrev->nHeight) ? nFees : 0),
            [&](CMutableTransaction& tx) { hooks.AddBlockPayeeOutputs(tx, *pindexPrev); }, coinstake);
        if (!candidate->stakedCoin)
            return nullptr;
        block.vtx[0] = MakeCoinbase(nHeight, {CTxOut(0, {})});
        block.vtx[1] = CTransaction(std::move(coinstake));
        // Anybody can foresee this coinbase and put it into an earlier block: an id that has coins must not come again.
        for (uint32_t nExtraNonce = 1; chain.coinsTip->ContainsCoins(block.vtx[0].GetHash()); ++nExtraNonce)
            BumpExtraNonce(block, nHeight, nExtraNonce);
    } else {
        CMutableTransaction coinbase(MakeCoinbase(nHeight, {CTxOut(nReward, *pScriptCoinbase)}));
        hooks.AddBlockPayeeOutputs(coinbase, *pindexPrev);
        // Output 0 is the miner's own, so a second one can only come from the hook.
        if (coinbase.vout.size() > 1)
            block.scriptBlockPayee = coinbase.vout[1].scriptPubKey;
        block.vtx[0] = CTransaction(std::move(coinbase));
    }
    // Fees of 3 and 5 make this -8, so that all entries add up to zero. That of a coinstake stays
    // 0.
    candidate->vTxFees[0] = -nFees;
    for (size_t i = 0; i < nReserved; ++i)
        candidate->vTxSigOps[i] = CountLegacySigOps(block.vtx[i]);
    // Only now are all transactions in place; a later change to one of them needs a new root, as
    // in BumpExtraNonce.
    block.hashMerkleRoot = block.FillMerkleCache();

    nLastBlockTxCount = block.vtx.size() - nReserved;
    nLastBlockSize = SerialSizeOf(block, STREAM_NETWORK, PROTOCOL_VERSION);
    LogFormat("CreateNewBlock(): total size %u\n", nLastBlockSize.load());
    return candidate;
}

// Writes the whole input script anew instead of appending to it, so it does not grow however often
// this is called. The height must be that of the block itself, one above its predecessor. The
// header changes with the merkle root, so whoever has copied it must copy it again.
void BumpExtraNonce(CBlock& block, int nHeight, uint32_t nExtraNonce)
{
    CMutableTransaction coinbase(block.vtx[0]);
    coinbase.vin[0].scriptSig = ScriptOfHeight(nHeight);
    coinbase.vin[0].scriptSig << CScriptNumber(nExtraNonce);
    block.vtx[0] = CTransaction(std::move(coinbase));
    block.hashMerkleRoot = block.FillMerkleCache();
}

void RefreshBlockTime(CBlock& block, const CBlockIndex& indexPrev)
{
    // With a median of 1000, a clock at 990 gives 1001, and one at 1005 gives 1005.
    block.nTime = static_cast<uint32_t>(std::max(indexPrev.GetMedianTimePast() + 1, GetNetworkAdjustedTime()));
    if (Params().IsMinDifficultyAllowed())
        block.nBits = GetNextTargetBits(&indexPrev);
}
