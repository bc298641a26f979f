#pragma once

#include "chaindata/block.h"
#include "foundation/amount.h"
#include "mining/staking_wallet.h"
#include "validation/main_lock.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

class CBlockIndex;
class CChainState;
class CMiningHooks;

// A block under construction.
struct CBlockCandidate
{
    CBlock block;
    std::vector<CAmount> vTxFees; // of each transaction; of the coinbase the negative sum
    std::vector<int64_t> vTxSigOps;
    std::shared_ptr<const COutPoint> stakedCoin; // no payment of the wallet spends it while the block is being handled
};

// Makes the next blocks of one chain. Several threads may use it.
class CBlockAssembler
{
public:
    CBlockAssembler(CChainState& chainIn, CMiningHooks& hooksIn) : chain(chainIn), hooks(hooksIn) {}

    // A block whose coinbase pays to the script, and which still has to be mined. Null, with the reason in the log,
    // when the time of mining is over or the block would not be valid.
    std::unique_ptr<CBlockCandidate> CreateMinedBlock(const CScript& scriptCoinbase);

    // A block for which a coin of the wallet is staked, finished but for the block's signature. Null when no coin may
    // stake now.
    std::unique_ptr<CBlockCandidate> CreateStakedBlock(CStakingWallet& wallet);

private:
    std::unique_ptr<CBlockCandidate> Assemble(const CBlockIndex* pindexPrev, const CScript* pScriptCoinbase,
                                              CStakingWallet* pWallet, const CStakingWallet::CStake* pStake,
                                              bool fWithPool) REQUIRES(cs_main);
    std::unique_ptr<CBlockCandidate> AssembleTested(const CBlockIndex* pindexPrev, const CScript* pScriptCoinbase,
                                                    CStakingWallet* pWallet, const CStakingWallet::CStake* pStake)
        REQUIRES(cs_main);

    CChainState& chain;
    CMiningHooks& hooks;
};

// Gives the template's coinbase another script, so that its hashes differ from all before.
void BumpExtraNonce(CBlock& block, int nHeight, uint32_t nExtraNonce);
// Sets the time to now, or to the earliest that is valid after this block, and the target with it where that follows
// the time.
void RefreshBlockTime(CBlock& block, const CBlockIndex& indexPrev);

// The last template's size, for status displays.
struct CTemplateStats
{
    uint64_t nTransactions;
    uint64_t nBytes;
};
CTemplateStats GetLastTemplateStats();
