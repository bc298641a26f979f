#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "mining/block_template.h"
#include "mining/mining_hooks.h"

#include <boost/thread/thread.hpp>

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CBlock;
class CBlockIndex;
class CChainState;
class CStakingWallet;

// Makes blocks on threads of its own: with a coin of the wallet, or by work while the chain still takes that. The
// chain, the hooks and the wallet outlive it, or its threads: StopAll.
class CMiner
{
public:
    CMiner(CChainState& chainIn, CMiningHooks& hooksIn) : chain(chainIn), hooks(hooksIn), assembler(chainIn, hooksIn) {}
    ~CMiner() { StopAll(); }

    CBlockAssembler& Assembler() { return assembler; }

    // Ends the threads that mine, then starts so many. Below zero as many as the network wants, or the machine has.
    void ControlMinerThreads(bool fGenerate, CStakingWallet* pWallet, int nThreads);
    // Mines so many blocks here and now. Fewer, with the reason, when one cannot be made; also when the shut-down is
    // requested.
    std::vector<uint256> GenerateBlocks(CStakingWallet& wallet, int nBlocks, std::string& strError);
    void StartStaking(CStakingWallet& wallet);
    void StopAll();

    // Of all mining threads together; 0 when none has measured lately.
    int64_t GetHashesPerSecond() const;
    // Whether coins are being staked: nothing was missing when a search was last due.
    bool IsStakingActive() const { return fStakingReady; }
    // Whether enough is known of masternodes to make a valid block.
    bool IsSyncFinished() const { return hooks.IsSyncFinished(); }

private:
    void MineLoop(CStakingWallet& wallet);
    void StakeLoop(CStakingWallet& wallet);
    bool MineBlock(CStakingWallet& wallet, CMinerKey& key, uint32_t& nExtraNonce);
    bool IsStakeSearchDue(const CStakingWallet& wallet);
    bool CanStakeNow(const CStakingWallet& wallet);
    bool SubmitMinedBlock(const CBlock& block, CStakingWallet& wallet, CMinerKey* pKey);
    void CountHashes(int64_t nHashes);

    CChainState& chain;
    CMiningHooks& hooks;
    CBlockAssembler assembler;

    CRecursiveMutex cs_threads;
    std::unique_ptr<boost::thread_group> minerThreads GUARDED_BY(cs_threads);
    std::unique_ptr<boost::thread> stakingThread GUARDED_BY(cs_threads);

    mutable CRecursiveMutex cs_status;                 // a leaf
    int64_t nHashTimerStart GUARDED_BY(cs_status) = 0; // in milliseconds
    int64_t nHashCounter GUARDED_BY(cs_status) = 0;
    int64_t nHashLogTime GUARDED_BY(cs_status) = 0;
    double dHashesPerSecond GUARDED_BY(cs_status) = 0;

    std::atomic<bool> fStakingReady = false;

    // Of the staking thread alone.
    int64_t nMintableCheckTime = 0;
    bool fHaveMintableCoins = false;
    const CBlockIndex* pindexAwaited = nullptr; // the tip after which the next search begins, and when
    int64_t nFirstSearchTime = 0;
    const CBlockIndex* pindexSearched = nullptr; // the tip after which a coin was last searched, and when
    int64_t nSearchTime = 0;
};
