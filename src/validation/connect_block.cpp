#include "validation/connect_block.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "script/interpreter.h"
#include "validation/block_checks.h"
#include "validation/checkpoints.h"
#include "validation/hooks.h"
#include "validation/input_checks.h"
#include "validation/reward.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"

#include <utility>

namespace {

constexpr uint32_t kBlockScriptChecks = CHECK_P2SH | CHECK_DER_SIGNATURE;

// From this height of the parent on, whoever stakes a block of the main network may also take its fees.
constexpr int kFeesForStakersHeight = 260'000;

// Enough to keep the other threads busy, and few enough to wake them early.
constexpr size_t kChecksAddedAtOnce = 64;

bool CheckPeriod(const CBlock& block, CValidationState& state, int nHeight)
{
    const bool fStakes = nHeight > Params().GetLastPowHeight();
    if (fStakes == block.IsStakeBlock())
        return true;
    return fStakes ? state.Invalid(100, REJECT_INVALID, "PoW-ended") || ReportError("ConnectBlock() : PoW period ended")
                   : state.Invalid(100, REJECT_INVALID, "PoS-early") ||
                         ReportError("ConnectBlock() : PoS period not active");
}

// An id that comes again would hide the outputs that it has left.
bool CheckNoIdRepeats(const CBlock& block, CValidationState& state, const CBlockIndex& indexPrev,
                      const CCoinsViewCache& view)
{
    if (MustCarryHeight(block, &indexPrev))
        return true;
    for (const CTransaction& tx : block.vtx)
        if (const CUnspentOutputs* coins = view.LookupCoins(tx.GetHash()); coins && !coins->IsPruned())
            return state.Invalid(100, REJECT_INVALID, "bad-txns-BIP30") ||
                   ReportError("ConnectBlock() : tried to overwrite transaction");
    return true;
}

// What the transactions of a block add up to.
struct CBlockTotals
{
    uint32_t nSigOps = 0;
    size_t nInputs = 0;
    CAmount nFees = 0;
    CAmount nCreated = 0; // more money than before
};

bool CountSigOps(uint32_t nMore, CBlockTotals& totals, CValidationState& state)
{
    totals.nSigOps += nMore;
    return totals.nSigOps <= MAX_BLOCK_SIGOPS || state.Invalid(100, REJECT_INVALID, "bad-blk-sigops") ||
           ReportError("ConnectBlock() : too many sigops");
}

bool CheckMintedValue(const CBlock& block, CValidationState& state, const CBlockIndex& indexPrev, CAmount nFees,
                      CAmount nMinted, const CChainHooks& hooks)
{
    CAmount nExpected = GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal);
    if (!block.IsStakeBlock() || Params().GetNetworkId() != NET_MAIN || indexPrev.nHeight >= kFeesForStakersHeight)
        nExpected += nFees;
    return hooks.IsBlockValueValid(block, nExpected, nMinted) || state.Invalid(100, REJECT_INVALID, "bad-cb-amount") ||
           ReportError("ConnectBlock() : reward pays too much (actual=%s vs limit=%s)", FormatAmount(nMinted),
                       FormatAmount(nExpected));
}

// Where the time goes, in microseconds, and how much went there since the start.
void LogTimes(const CBlock& block, size_t nInputs, int64_t nConnectTime, int64_t nVerifyTime)
{
    static int64_t nConnectMicros = 0, nVerifyMicros = 0; // guarded by cs_main
    nConnectMicros += nConnectTime;
    nVerifyMicros += nVerifyTime;
    if (!LogCategoryEnabled("bench"))
        return;
    const auto nTxins = static_cast<double>(nInputs - 1); // without the coinbase's
    const double dConnect = 0.001 * static_cast<double>(nConnectTime),
                 dVerify = 0.001 * static_cast<double>(nVerifyTime);
    LogFormat("      - Connect %u transactions: %.2fms (%.3fms/tx, %.3fms/txin) [%.2fs]\n", block.vtx.size(), dConnect,
              dConnect / static_cast<double>(block.vtx.size()), nTxins > 0 ? dConnect / nTxins : 0,
              0.000001 * static_cast<double>(nConnectMicros));
    LogFormat("    - Verify %u txins: %.2fms (%.3fms/txin) [%.2fs]\n", nInputs - 1, dVerify,
              nTxins > 0 ? dVerify / nTxins : 0, 0.000001 * static_cast<double>(nVerifyMicros));
}

} // namespace

bool ConnectBlock(const CBlock& block, CValidationState& state, const CBlockIndex& index, CCoinsViewCache& view,
                  CScriptCheckQueue& scriptQueue, const CChainHooks& hooks, bool fUseCheckpoints,
                  CConnectedBlock& connected)
{
    ASSERT(block.hashPrevBlock == view.GetBestBlock());
    // Nobody can spend what the first block made.
    if (block.GetHash() == Params().HashGenesisBlock()) {
        view.SetBestBlockHash(block.GetHash());
        return true;
    }
    const CBlockIndex& indexPrev = *index.pprev;
    if (!CheckPeriod(block, state, index.nHeight) || !CheckNoIdRepeats(block, state, indexPrev, view))
        return false;

    const int64_t nStartTime = GetTimeUs();
    const bool fCheckScripts = index.nHeight >= GetCheckpointHeightEstimate(fUseCheckpoints);
    const bool fCheckpoint = fUseCheckpoints && IsCheckpointMatch(index.nHeight, block.GetHash(), true, true);
    CScriptCheckQueueControl control(scriptQueue);
    std::vector<CScriptCheck> checks;
    CBlockTotals totals;
    uint32_t nTxOffset = CompactSizeLength(block.vtx.size());
    connected.vTxOffsets.reserve(block.vtx.size());
    connected.undo.vTxUndo.reserve(block.vtx.size() - 1);
    for (const CTransaction& tx : block.vtx) {
        totals.nInputs += tx.vin.size();
        if (!CountSigOps(CountLegacySigOps(tx), totals, state))
            return false;
        if (!view.InputsAvailable(tx))
            return state.Invalid(100, REJECT_INVALID, "bad-txns-inputs-missingorspent") ||
                   ReportError("ConnectBlock() : inputs missing/spent");
        if (!CountSigOps(CountP2SHSigOps(tx, view), totals, state))
            return false;

        CValidationState inputState;
        if (CheckInputs(tx, inputState, view, index.nHeight)) {
            if (fCheckScripts)
                AppendScriptChecks(checks, tx, view, kBlockScriptChecks, false);
        } else if (!fCheckpoint) {
            state = inputState;
            return false;
        }
        if (checks.size() >= kChecksAddedAtOnce)
            control.Add(checks);

        const CAmount nCreated = tx.GetValueOut() - view.SumInputValues(tx);
        totals.nCreated += nCreated;
        if (!tx.IsCoinbaseTx() && !tx.IsStakeTx())
            totals.nFees -= nCreated;

        CTxSpentUndo undo = ApplyTxToCoins(tx, view, index.nHeight);
        if (&tx != &block.vtx[0])
            connected.undo.vTxUndo.push_back(std::move(undo));
        connected.vTxOffsets.push_back(nTxOffset);
        nTxOffset += static_cast<uint32_t>(SerialSizeOf(tx, STREAM_DISK, ClientVersionNumber));
    }
    control.Add(checks);
    connected.nMoneyTotal = indexPrev.nMoneyTotal + totals.nCreated;
    connected.nMintedValue = totals.nCreated + totals.nFees;
    const int64_t nConnectedTime = GetTimeUs();

    if (!CheckMintedValue(block, state, indexPrev, totals.nFees, connected.nMintedValue, hooks))
        return false;
    if (!control.Wait())
        return state.Invalid(100, REJECT_NONE, ""); // each failed script has told why
    LogTimes(block, totals.nInputs, nConnectedTime - nStartTime, GetTimeUs() - nStartTime);
    view.SetBestBlockHash(block.GetHash());
    return true;
}

namespace {

// Notes what the coins should have been, once for each block.
class CCoinsDoubts
{
public:
    void Add(const char* text)
    {
        if (std::exchange(fClean, false))
            ReportError("DisconnectBlock() : %s", text);
    }
    bool IsClean() const { return fClean; }

private:
    bool fClean = true;
};

void TakeBackOutputs(const CTransaction& tx, int nHeight, CCoinsViewCache& view, CCoinsDoubts& doubts)
{
    const CUnspentOutputs made(tx, nHeight);
    const CCoinsCacheEditor coins = view.EditCoins(tx.GetHash());
    if (made.nVersion < 0)
        coins->nVersion = made.nVersion; // older databases did not keep it
    if (!(coins->IsPruned() && made.IsPruned()) && *coins != made)
        doubts.Add("added transaction mismatch? database corrupted");
    *coins = {};
}

void BringBackOutput(const COutPoint& out, const CSpentOutputUndo& undo, CCoinsViewCache& view, CCoinsDoubts& doubts)
{
    if (out.n >= MAX_TX_SIZE) // no transaction has so many: the block is damaged
        return doubts.Add("undo data adding output to missing transaction");
    const CCoinsCacheEditor coins = view.EditCoins(out.hash);
    if (undo.nHeight != 0) { // it was the last one
        if (!coins->IsPruned())
            doubts.Add("undo data overwriting existing transaction");
        *coins = {};
        coins->fFromCoinBase = undo.fFromCoinBase;
        coins->fFromCoinStake = undo.fFromCoinStake;
        coins->nHeight = undo.nHeight;
        coins->nVersion = undo.nVersion;
    } else if (coins->IsPruned()) {
        doubts.Add("undo data adding output to missing transaction");
    }
    if (coins->IsAvailable(out.n))
        doubts.Add("undo data overwriting existing output");
    if (coins->vout.size() <= out.n)
        coins->vout.resize(size_t{out.n} + 1);
    coins->vout[out.n] = undo.txout;
}

} // namespace

bool DisconnectBlock(const CBlock& block, const CBlockUndo& undo, const CBlockIndex& index, CCoinsViewCache& view,
                     bool* pfClean)
{
    ASSERT(index.GetBlockHash() == view.GetBestBlock());
    if (undo.vTxUndo.size() + 1 != block.vtx.size())
        return ReportError("DisconnectBlock() : block and undo data inconsistent");

    CCoinsDoubts doubts;
    for (size_t i = block.vtx.size(); i-- > 0;) {
        const CTransaction& tx = block.vtx[i];
        TakeBackOutputs(tx, index.nHeight, view, doubts);
        if (i == 0)
            break; // the coinbase has spent nothing
        const std::vector<CSpentOutputUndo>& vSpent = undo.vTxUndo[i - 1].vSpent;
        if (vSpent.size() != tx.vin.size())
            return ReportError("DisconnectBlock() : transaction and undo data inconsistent - txundo.vprevout.siz=%d "
                               "tx.vin.siz=%d",
                               vSpent.size(), tx.vin.size());
        for (size_t n = tx.vin.size(); n-- > 0;)
            BringBackOutput(tx.vin[n].prevout, vSpent[n], view, doubts);
    }
    view.SetBestBlockHash(index.pprev->GetBlockHash());
    if (pfClean)
        *pfClean = doubts.IsClean();
    return pfClean || doubts.IsClean();
}
