#include "mining/miner.h"

#include "chaindata/chain_params.h"
#include "foundation/amount.h"
#include "foundation/clock.h"
#include "foundation/exception_report.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "foundation/version.h"
#include "mining/mining_hooks.h"
#include "mining/staking_wallet.h"
#include "script/standard.h"
#include "validation/chain_state.h"

#include <algorithm>

namespace {

constexpr int64_t kPauseMs = 5'000; // before somebody asks again whether a block can be made
constexpr int64_t kStakeCheckMs = 250;
constexpr int kMaxStakeDelaySeconds = 5;
constexpr int64_t kMintableCheckSeconds = 300;
constexpr int64_t kPoolRefreshSeconds = 60; // a template may lack newer transactions so long
constexpr uint32_t kLastNonce = 0xffff0000; // then the coinbase changes
constexpr uint32_t kNoncesInBatch = 256;
constexpr int64_t kMeterMs = 4'000;
constexpr int64_t kMeterStaleMs = 8'000;
constexpr int64_t kMeterLogMs = 30 * 60 * 1'000;

// Threads of the miner end when they are asked to; what else a block throws must not end the process.
void RunMinerThread(const char* pszName, const std::function<void()>& loop)
{
    NameCurrentThread("varnex-miner");
    LogFormat("%s started\n", pszName);
    try {
        loop();
    } catch (const boost::thread_interrupted&) {
    } catch (const std::exception& error) {
        ReportExceptionContinue(&error, pszName);
    }
    LogFormat("%s exiting\n", pszName);
}

// Also when the clock was set back since then: nobody waits until it has caught up.
bool HasPassedSince(int64_t nTime, int64_t nSeconds)
{
    const int64_t nPassed = GetTime() - nTime;
    return nPassed < 0 || nPassed >= nSeconds;
}

} // namespace

void CMiner::ControlMinerThreads(bool fGenerate, CStakingWallet* pWallet, int nThreads)
{
    if (nThreads < 0)
        nThreads = Params().GetDefaultMinerThreads() > 0 ? Params().GetDefaultMinerThreads()
                                                         : static_cast<int>(boost::thread::hardware_concurrency());
    LOCK(cs_threads);
    if (minerThreads) {
        minerThreads->interrupt_all();
        minerThreads->join_all();
        minerThreads.reset();
    }
    if (!fGenerate || nThreads == 0 || pWallet == nullptr)
        return;
    minerThreads = std::make_unique<boost::thread_group>();
    for (int i = 0; i < nThreads; ++i)
        minerThreads->create_thread(
            [this, pWallet] { RunMinerThread("ThreadMertuneMiner", [&] { MineLoop(*pWallet); }); });
}

void CMiner::StartStaking(CStakingWallet& wallet)
{
    LOCK(cs_threads);
    if (!stakingThread)
        stakingThread = std::make_unique<boost::thread>(
            [this, &wallet] { RunMinerThread("ThreadStakeMinter", [&] { StakeLoop(wallet); }); });
}

void CMiner::StopAll()
{
    ControlMinerThreads(false, nullptr, 0);
    LOCK(cs_threads);
    if (stakingThread) {
        stakingThread->interrupt();
        stakingThread->join();
        stakingThread.reset();
    }
}

void CMiner::StakeLoop(CStakingWallet& wallet)
{
    for (;;) {
        SleepMillis(kStakeCheckMs); // also at first: the node has just started
        if (!IsStakeSearchDue(wallet))
            continue;
        if (!CanStakeNow(wallet)) {
            SleepMillis(kPauseMs);
            continue;
        }
        pindexSearched = chain.GetTip(); // a block that comes during the search is searched next
        nSearchTime = GetTime();
        const std::unique_ptr<CBlockCandidate> candidate = assembler.CreateStakedBlock(wallet);
        if (!candidate)
            continue;
        LogFormat("CPUMiner : proof-of-stake block found %s \n", candidate->block.GetHash().ToText());
        fHaveMintableCoins = false; // this one may have been the last
        if (!wallet.SignBlock(candidate->block)) {
            LogFormat("MertuneMiner(): Signing new block failed \n");
            continue;
        }
        SubmitMinedBlock(candidate->block, wallet, nullptr);
    }
}

// Whether a stake may follow the tip now, and was not searched lately. Asked often, so that a new tip, whose time may
// still have to come, does not wait for its search.
bool CMiner::IsStakeSearchDue(const CStakingWallet& wallet)
{
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr || pindexTip->nHeight < Params().GetLastPowHeight())
        return false;
    if (pindexTip != pindexAwaited) {
        // All wallets of the network wait for the same second. If they searched at once, they would find their blocks
        // at the same time, and all but one would be lost.
        pindexAwaited = pindexTip;
        nFirstSearchTime = int64_t{pindexTip->nTime} + 1 + RandomIntBelow(kMaxStakeDelaySeconds + 1);
    }
    return GetNetworkAdjustedTime() >= nFirstSearchTime &&
           (pindexSearched != pindexTip || HasPassedSince(nSearchTime, std::max(1U, wallet.GetStakeHashInterval())));
}

bool CMiner::CanStakeNow(const CStakingWallet& wallet)
{
    if (!fHaveMintableCoins || HasPassedSince(nMintableCheckTime, kMintableCheckSeconds)) {
        fHaveMintableCoins = wallet.MintableCoins();
        nMintableCheckTime = GetTime();
    }
    const CAmount nBalance = wallet.GetBalance();
    fStakingReady = fHaveMintableCoins && hooks.GetPeerCount() > 0 && !wallet.IsLocked() && hooks.IsSyncFinished() &&
                    !(nBalance > 0 && nBalance <= wallet.GetReserveBalance());
    return fStakingReady;
}

void CMiner::MineLoop(CStakingWallet& wallet)
{
    // Not the lowest: these threads hold the lock of the chain at times, and everybody would wait for them.
    SetCurrentThreadPriority(ThreadPriority::BelowNormal);
    const std::unique_ptr<CMinerKey> key = wallet.NewMinerKey();
    for (uint32_t nExtraNonce = 0;;) {
        const bool fFound = MineBlock(wallet, *key, nExtraNonce);
        if (fFound && Params().MinesBlocksOnDemand())
            return;
        boost::this_thread::interruption_point();
    }
}

// Works on one template until a block is found, or the template is out of date.
bool CMiner::MineBlock(CStakingWallet& wallet, CMinerKey& key, uint32_t& nExtraNonce)
{
    CPubKey pubkey;
    const uint32_t nPoolUpdates = chain.mempool.GetUpdateCount();
    const bool fMayMine = !Params().MiningNeedsPeers() || hooks.GetPeerCount() > 0;
    const std::unique_ptr<CBlockCandidate> candidate =
        fMayMine && key.Reserve(pubkey) ? assembler.CreateMinedBlock(CScript() << pubkey << OP_CHECKSIG) : nullptr;
    if (!candidate) {
        SleepMillis(kPauseMs);
        return false;
    }
    CBlock& block = candidate->block;
    const CBlockIndex* pindexPrev;
    {
        LOCK(cs_main);
        pindexPrev = chain.mapBlockIndex.Find(block.hashPrevBlock);
    }
    BumpExtraNonce(block, pindexPrev->nHeight + 1, ++nExtraNonce);
    LogFormat("Running VarnexMiner with %u transactions in block (%u bytes)\n", block.vtx.size(),
              SerialSizeOf(block, STREAM_NETWORK, PROTOCOL_VERSION));

    const int64_t nStart = GetTime();
    CBlockHead head = block;
    uint256 target = uint256().FromCompact(head.nBits);
    for (;;) {
        uint32_t nTries = 0;
        uint256 hash = head.GetHash();
        for (; hash > target && ++nTries < kNoncesInBatch; hash = head.GetHash())
            ++head.nNonce;
        CountHashes(nTries);
        if (hash <= target) {
            static_cast<CBlockHead&>(block) = head;
            LogFormat("MertuneMiner:\n");
            LogFormat("proof-of-work found  \n  hash: %s  \ntarget: %s\n", hash.ToText(), target.ToText());
            return SubmitMinedBlock(block, wallet, &key);
        }
        ++head.nNonce;
        boost::this_thread::interruption_point();
        if ((hooks.GetPeerCount() == 0 && Params().MiningNeedsPeers()) || head.nNonce >= kLastNonce ||
            (chain.mempool.GetUpdateCount() != nPoolUpdates && GetTime() - nStart > kPoolRefreshSeconds) ||
            chain.GetTip() != pindexPrev)
            return false;

        static_cast<CBlockHead&>(block) = head;
        RefreshBlockTime(block, *pindexPrev);
        head = block;
        target.FromCompact(head.nBits);
    }
}

std::vector<uint256> CMiner::GenerateBlocks(CStakingWallet& wallet, int nBlocks, std::string& strError)
{
    std::vector<uint256> vHashes;
    const std::unique_ptr<CMinerKey> key = wallet.NewMinerKey();
    CPubKey pubkey;
    for (uint32_t nExtraNonce = 0; static_cast<int>(vHashes.size()) < nBlocks && !IsShutdownRequested();) {
        const std::unique_ptr<CBlockCandidate> candidate =
            key->Reserve(pubkey) ? assembler.CreateMinedBlock(CScript() << pubkey << OP_CHECKSIG) : nullptr;
        if (!candidate) {
            strError = "Wallet keypool empty";
            break;
        }
        const auto pblock = std::make_shared<CBlock>(candidate->block);
        {
            LOCK(cs_main);
            BumpExtraNonce(*pblock, chain.mapBlockIndex.Find(pblock->hashPrevBlock)->nHeight + 1, ++nExtraNonce);
        }
        CBlockHead head = *pblock;
        for (const uint256 target = uint256().FromCompact(head.nBits); head.GetHash() > target;)
            if (++head.nNonce % kNoncesInBatch == 0 && IsShutdownRequested())
                return vHashes;
        static_cast<CBlockHead&>(*pblock) = head;
        CValidationState state;
        if (!chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock)) {
            strError = "ProcessNewBlock, block not accepted";
            break;
        }
        vHashes.push_back(pblock->GetHash());
    }
    // All blocks have paid one key. Nobody may get it as a new address.
    if (!vHashes.empty() && !key->Keep())
        strError = "The key of the blocks cannot be kept";
    return vHashes;
}

bool CMiner::SubmitMinedBlock(const CBlock& block, CStakingWallet& wallet, CMinerKey* pKey)
{
    LogFormat("%s\n", block.ToText());
    LogFormat("generated %s\n", FormatAmount(block.vtx[0].vout[0].nValue));
    {
        LOCK(cs_main);
        if (chain.chainActive.Tip()->GetBlockHash() != block.hashPrevBlock)
            return ReportError("VarnexMiner : generated block is stale");
        // Raw transactions do not ask the wallet. Whoever was paid with the coin must not lose it to a reward.
        if (block.IsStakeBlock() && chain.mempool.FindSpender(block.vtx[1].vin[0].prevout))
            return ReportError("VarnexMiner : a payment has spent the staked coin");
    }
    if (pKey && !pKey->Keep())
        return ReportError("VarnexMiner : the key of the block cannot be kept");
    wallet.NoteOwnBlock(block);

    CValidationState state;
    if (!chain.ProcessNewBlock(state, CChainState::NO_PEER, std::make_shared<CBlock>(block)))
        return ReportError("VarnexMiner : ProcessNewBlock, block not accepted");
    {
        LOCK(cs_main);
        // It may have to wait, if votes have come since it was begun. Whoever offers a block must hand it out.
        if (!chain.chainActive.Holds(chain.mapBlockIndex.Find(block.GetHash())))
            return ReportError("VarnexMiner : generated block did not join the chain");
    }
    hooks.AnnounceBlock(block.GetHash());
    return true;
}

void CMiner::CountHashes(int64_t nHashes)
{
    LOCK(cs_status);
    const int64_t nNow = GetTimeMs();
    if (nHashTimerStart == 0 || nNow - nHashTimerStart > 2 * kMeterStaleMs) {
        nHashTimerStart = nNow;
        nHashCounter = 0;
        return;
    }
    nHashCounter += nHashes;
    if (nNow - nHashTimerStart > kMeterMs) {
        dHashesPerSecond = 1000.0 * static_cast<double>(nHashCounter) / static_cast<double>(nNow - nHashTimerStart);
        nHashTimerStart = nNow;
        nHashCounter = 0;
        if (nNow - nHashLogTime > kMeterLogMs) {
            nHashLogTime = nNow;
            LogFormat("hashmeter %6.0f khash/s\n", dHashesPerSecond / 1000);
        }
    }
}

int64_t CMiner::GetHashesPerSecond() const
{
    LOCK(cs_status);
    return GetTimeMs() - nHashTimerStart > kMeterStaleMs ? 0 : static_cast<int64_t>(dHashesPerSecond);
}
