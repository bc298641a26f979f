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
#include "validation/input_checks.h"
#include "validation/refusal.h"
#include "validation/reward.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"

#include <utility>

namespace {

constexpr uint32_t kBlockScriptChecks = CHECK_P2SH | CHECK_DER_SIGNATURE;

// Enough to keep the other threads busy, and few enough to wake them early.
constexpr size_t kChecksAddedAtOnce = 64;

bool CheckPeriod(const CBlock& block, CValidationState& state, int nHeight)
{
    const bool fStakes = nHeight > Params().GetLastPowHeight();
    if (fStakes == block.IsStakeBlock())
        return true;
    return fStakes ? Refuse(state, {100, REJECT_INVALID, "PoW-ended"}, "ConnectBlock() : PoW period ended")
                   : Refuse(state, {100, REJECT_INVALID, "PoS-early"}, "ConnectBlock() : PoS period not active");
}

// An id that comes again would hide the outputs that it has left. An early coinbase may tell the height of any later
// one, which then is the same; and once all of it is spent, it may come again with what has spent it. So no block and
// no transaction is left out.
bool CheckNoIdRepeats(const CBlock& block, CValidationState& state, CCoinsViewCache& view)
{
    for (const CTransaction& tx : block.vtx) {
        if (view.ContainsCoins(tx.GetHash()))
            return Refuse(state, {100, REJECT_INVALID, "bad-txns-BIP30"},
                          "ConnectBlock() : tried to overwrite transaction");
        // Nobody searches again, and what is spent before it was written is never written.
        view.AddUnchanged(tx.GetHash(), {});
    }
    return true;
}

bool CheckMintedValue(CValidationState& state, const CBlockIndex& indexPrev, const CConnectedBlock& connected)
{
    const CAmount nMinted = connected.nMintedValue;
    if (nMinted <= connected.nExpectedValue)
        return true;
    const CAmount nLimit = connected.nExpectedValue + GetBudgetLeft(indexPrev);
    return nMinted <= nLimit || Refuse(state, {100, REJECT_INVALID, "bad-cb-amount"},
                                       "ConnectBlock() : reward pays too much (actual=%s vs limit=%s)",
                                       FormatAmount(nMinted), FormatAmount(nLimit));
}

// Takes the transactions of a block one after the other.
class CBlockSpending
{
public:
    CBlockSpending(CValidationState& stateIn, CCoinsViewCache& viewIn, int nHeightIn, CConnectedBlock& connectedIn)
        : state(stateIn), view(viewIn), nHeight(nHeightIn), connected(connectedIn)
    {}

    // Checks the transaction and applies it to the coins. With `fTrusted` it may break the rules for its inputs, as
    // long as they are there. Appends its script checks to `pChecks`, unless that is null.
    bool Take(const CTransaction& tx, bool fTrusted, std::vector<CScriptCheck>* pChecks);

    size_t nInputs = 0;
    CAmount nFees = 0;
    CAmount nCreated = 0; // more money than before

private:
    bool CountSigOps(uint32_t nMore)
    {
        nSigOps += nMore;
        return nSigOps <= MAX_BLOCK_SIGOPS ||
               Refuse(state, {100, REJECT_INVALID, "bad-blk-sigops"}, "ConnectBlock() : too many sigops");
    }

    CValidationState& state;
    CCoinsViewCache& view;
    const int nHeight;
    CConnectedBlock& connected;
    uint32_t nSigOps = 0;
};

bool CBlockSpending::Take(const CTransaction& tx, bool fTrusted, std::vector<CScriptCheck>* pChecks)
{
    if (!CountSigOps(CountLegacySigOps(tx)))
        return false;
    if (!view.InputsAvailable(tx))
        return Refuse(state, {100, REJECT_INVALID, "bad-txns-inputs-missingorspent"},
                      "ConnectBlock() : inputs missing/spent");
    if (!CountSigOps(CountP2SHSigOps(tx, view)))
        return false;
    if (CValidationState inputState; !CheckInputs(tx, inputState, view, nHeight)) {
        if (!fTrusted) {
            state = inputState;
            return false;
        }
    } else if (pChecks) {
        AppendScriptChecks(*pChecks, tx, view, kBlockScriptChecks);
    }

    nInputs += tx.vin.size();
    const CAmount nMore = tx.GetValueOut() - view.SumInputValues(tx);
    nCreated += nMore;
    if (!tx.IsCoinbaseTx() && !tx.IsStakeTx())
        nFees -= nMore;
    CTxSpentUndo undo = ApplyTxToCoins(tx, view, nHeight);
    if (!tx.IsCoinbaseTx())
        connected.undo.vTxUndo.push_back(std::move(undo));
    return true;
}

// Where the time goes, in microseconds, and how much went there since the start.
void LogTimes(size_t nTransactions, size_t nInputs, int64_t nConnectTime, int64_t nVerifyTime)
{
    static int64_t nConnectMicros = 0, nVerifyMicros = 0; // guarded by cs_main
    nConnectMicros += nConnectTime;
    nVerifyMicros += nVerifyTime;
    if (!LogCategoryEnabled("bench"))
        return;
    const auto ms = [](int64_t nMicros) { return 0.001 * static_cast<double>(nMicros); };
    const size_t nSpent = nInputs - 1; // the coinbase's is none
    const auto msEach = [&](int64_t nMicros) { return nSpent == 0 ? 0 : ms(nMicros) / static_cast<double>(nSpent); };
    LogFormat("      - Connect %u transactions: %.2fms (%.3fms/tx, %.3fms/txin) [%.2fs]\n", nTransactions,
              ms(nConnectTime), ms(nConnectTime) / static_cast<double>(nTransactions), msEach(nConnectTime),
              0.001 * ms(nConnectMicros));
    LogFormat("    - Verify %u txins: %.2fms (%.3fms/txin) [%.2fs]\n", nSpent, ms(nVerifyTime), msEach(nVerifyTime),
              0.001 * ms(nVerifyMicros));
}

} // namespace

bool ConnectBlock(const CBlock& block, CValidationState& state, const CBlockIndex& index, CCoinsViewCache& view,
                  CScriptCheckQueue& scriptQueue, bool fUseCheckpoints, CConnectedBlock& connected)
{
    ASSERT(block.hashPrevBlock == view.GetBestBlock());
    const uint256 hash = block.GetHash();
    if (hash == Params().HashGenesisBlock()) {
        view.SetBestBlockHash(hash); // nobody can spend what the first block made
        return true;
    }
    const CBlockIndex& indexPrev = *index.pprev;
    if (!CheckPeriod(block, state, index.nHeight) || !CheckNoIdRepeats(block, state, view))
        return false;

    const int64_t nStartTime = GetTimeUs();
    const bool fCheckpoint = IsCheckpoint(index.nHeight, hash, fUseCheckpoints);
    const bool fCheckScripts = index.nHeight >= GetCheckpointHeightEstimate(fUseCheckpoints);
    CScriptCheckQueueControl control(scriptQueue);
    std::vector<CScriptCheck> checks;
    CBlockSpending spending(state, view, index.nHeight, connected);
    uint32_t nTxOffset = CompactSizeLength(block.vtx.size());
    for (const CTransaction& tx : block.vtx) {
        if (!spending.Take(tx, fCheckpoint, fCheckScripts ? &checks : nullptr))
            return false;
        if (checks.size() >= kChecksAddedAtOnce)
            control.Add(checks);
        connected.vTxOffsets.push_back(nTxOffset);
        nTxOffset += static_cast<uint32_t>(SerialSizeOf(tx, STREAM_DISK, ClientVersionNumber));
    }
    control.Add(checks);
    const int64_t nConnectTime = GetTimeUs() - nStartTime;

    connected.nMoneyTotal = indexPrev.nMoneyTotal + spending.nCreated;
    connected.nMintedValue = spending.nCreated + spending.nFees;
    connected.nExpectedValue = GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal);
    if (!block.IsStakeBlock() || DoStakersEarnFees(indexPrev.nHeight))
        connected.nExpectedValue += spending.nFees;
    if (!CheckMintedValue(state, indexPrev, connected))
        return false;
    if (!control.Wait())
        return state.Invalid(100, REJECT_NONE, ""); // each failed script has told why
    LogTimes(block.vtx.size(), spending.nInputs, nConnectTime, GetTimeUs() - nStartTime);
    view.SetBestBlockHash(hash);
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
