/*
 * Decides whether a transaction that comes by itself may enter the pool, or would be fit to. Both
 * entrances wrap it in a candidate and send it through Judge: first its own form, then its inputs,
 * fees and, for the pool alone, its scripts. The entry built on the way is moved into the pool at
 * the end. Both share the pool and the policy, but each has its own limiter for free transactions.
 * CChainState supplies the coins and height of the tip and reports what became of a transaction
 * meant for the pool.
 */
#include "validation/tx_admission.h"

#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "foundation/clock.h"
#include "mempool/mempool.h"
#include "script/interpreter.h"
#include "validation/chain_state.h"
#include "validation/hooks.h"
#include "validation/input_checks.h"
#include "validation/refusal.h"
#include "validation/reward.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace {

// This size itself may still be free; one byte more may not.
constexpr uint32_t kMaxFreeTxSize = 48'999;
// Times the least fee for the size: where that is 10,000, a fee above 100,000,000 is absurd.
constexpr CAmount kAbsurdFeeFactor = 10'000;

} // namespace

// A transaction at the gate, and how it is looked at.
struct CTxGate::CCandidate
{
    // These refer to what the caller holds, so a candidate must not outlive the call that made it.
    const CTransaction& tx;
    CValidationState& state;
    const int nTipHeight;
    const CTxAdmission& admission;
    const char* const name; // of the admission, for the log
    const bool fForPool;    // else only its inputs matter
    CFreeRelayLimiter& limiter;
    std::optional<CMemPoolEntry> entry{}; // set once the inputs are known

    // Both log why it is refused, and return false. Without a refusal `state` knows already, or nobody is told.
    bool Refuse(const std::string& text) const { return ReportError("%s%s", name, text); }
    bool Refuse(CRefusal refusal, const std::string& text) const
    {
        // The colons are needed: inside the class the plain name finds only the members.
        return ::Refuse(state, std::move(refusal), "%s%s", name, text);
    }
};

bool CFreeRelayLimiter::Admit(size_t nBytes, int64_t nLimit)
{
    LOCK(csFreeLimiter);
    // What came ten minutes ago counts a third. A clock that is set back changes nothing.
    const int64_t nNow = GetTime();
    // Each second takes away a 600th. At a count of 150,000 that is 250 bytes a second or 15,000 a
    // minute, which is why a limit of 15 is multiplied by 10,000 below.
    dFreeCount *= std::pow(1 - 1.0 / 600, static_cast<double>(std::max<int64_t>(nNow - nLastTime, 0)));
    nLastTime = nNow;
    // The count is compared before the new bytes are added, so the last one admitted may carry it
    // past the limit: 149,999 still admits 48,999 bytes. What is refused is not counted.
    if (dFreeCount >= static_cast<double>(nLimit) * 10'000)
        return false;
    const double dBefore = std::exchange(dFreeCount, dFreeCount + static_cast<double>(nBytes));
    LogFormatCategory("mempool", "Rate limit dFreeCount: %g => %g\n", dBefore, dFreeCount);
    return true;
}

CTxGate::CTxGate(CTxMemPool& mempoolIn, const CChainHooks& hooksIn, const CRelayPolicy& policyIn)
    : mempool(mempoolIn), hooks(hooksIn), policy(policyIn)
{}

bool CTxGate::AcceptToMemoryPool(CValidationState& state, const CTransaction& tx, CCoinsViewCache& coinsTip,
                                 int nTipHeight, const CTxAdmission& admission, bool* pfMissingInputs)
{
    CCandidate candidate{tx, state, nTipHeight, admission, "AcceptToMemoryPool", true, limiterForPool};
    // The caller's writeDown runs only for a transaction that has passed, and before the pool has
    // it. If it fails, the pool stays as it was.
    if (!Judge(candidate, coinsTip, pfMissingInputs) || (admission.writeDown && !admission.writeDown()))
        return false;
    // The entry is set, as Judge makes it before it can return true.
    mempool.AddEntryUnchecked(std::move(*candidate.entry));
    return true;
}

bool CTxGate::AcceptableInputs(CValidationState& state, const CTransaction& tx, CCoinsViewCache& coinsTip,
                               int nTipHeight, const CTxAdmission& admission, bool* pfMissingInputs)
{
    // With a limiter of its own, a mere trial uses up nothing of what the pool may still take.
    CCandidate candidate{tx, state, nTipHeight, admission, "AcceptableInputs", false, limiterForTests};
    return Judge(candidate, coinsTip, pfMissingInputs);
}

// What costs most comes last: signatures are checked only when nothing else speaks against the transaction.
bool CTxGate::Judge(CCandidate& candidate, CCoinsViewCache& coinsTip, bool* pfMissingInputs)
{
    // Cleared before any check, so that an early refusal does not leave an old answer behind.
    if (pfMissingInputs)
        *pfMissingInputs = false;
    // The pool is laid over the tip's coins, so outputs of transactions that are not yet in a
    // block can be spent too. The cache above keeps what was fetched.
    CCoinsViewMemPool viewMemPool(&coinsTip, mempool);
    CCoinsViewCache view(&viewMemPool);
    if (!CheckAlone(candidate) || !FetchInputs(candidate, view, pfMissingInputs))
        return false;

    const CTransaction& tx = candidate.tx;
    const std::string txid = tx.GetHash().ToText();
    // Needs the spent outputs, so it cannot run before FetchInputs.
    if (candidate.fForPool && Params().IsStandardRequired() && !AreTxInputsStandard(tx, view))
        return candidate.Refuse(": : nonstandard transaction input");
    // Exactly the maximum still passes. The view must be filled here too, for the redeem scripts.
    if (const uint32_t nSigOps = CountLegacySigOps(tx) + CountP2SHSigOps(tx, view); nSigOps > MAX_STANDARD_TX_SIGOPS)
        return candidate.Refuse({0, REJECT_NONSTANDARD, "bad-txns-too-many-sigops"},
                                FormatString(" : too many sigops %s, %d > %d", txid, nSigOps, MAX_STANDARD_TX_SIGOPS));

    const CAmount nFee = view.SumInputValues(tx) - tx.GetValueOut();
    const int nHeight = candidate.nTipHeight;
    // Built before the fee is judged, because CheckFee reads size, fee and priority from it.
    const CMemPoolEntry& entry = candidate.entry.emplace(tx, nFee, GetTime(), view.InputPriority(tx, nHeight), nHeight);
    if (!candidate.admission.fIgnoreFees && !CheckFee(candidate, entry))
        return false;
    const CAmount nAbsurdFee = policy.minRelayFeeRate.FeeFor(entry.nTxSize) * kAbsurdFeeFactor;
    if (candidate.admission.fRejectAbsurdFee && nFee > nAbsurdFee) {
        candidate.state.Error("absurdly high fee");
        return candidate.Refuse(FormatString(": : insane fees %s, %d > %d", txid, nFee, nAbsurdFee));
    }

    // The transaction could stand in the next block at the earliest, hence the height of the tip
    // plus one.
    if (!CheckInputs(tx, candidate.state, view, nHeight + 1))
        return candidate.Refuse(FormatString(": : ConnectInputs failed %s", txid));
    // A trial ends here, without running any script.
    if (!candidate.fForPool)
        return true;
    if (!CheckInputScripts(tx, candidate.state, view, POOL_SCRIPT_CHECKS, true))
        return candidate.Refuse(FormatString(": : ConnectInputs failed %s", txid));
    // The standard rules should only ever add to those of the chain. Else blocks of ours would be refused.
    if (!CheckInputScripts(tx, candidate.state, view, CHECK_P2SH, true))
        return candidate.Refuse(
            FormatString(": : BUG! PLEASE REPORT THIS! ConnectInputs failed against MANDATORY but not STANDARD "
                         "flags %s",
                         txid));
    return true;
}

bool CTxGate::CheckAlone(const CCandidate& candidate) const
{
    const CTransaction& tx = candidate.tx;
    // CheckTransaction has already put code and score into the state, so this adds just a line to
    // the log.
    if (!CheckTransaction(tx, candidate.state))
        return candidate.Refuse(": : CheckTransaction failed");
    if (tx.IsCoinbaseTx())
        return candidate.Refuse({100, REJECT_INVALID, "coinbase"}, ": : coinbase as individual tx");
    // A trial lets a stake transaction pass here, but a coinbase is refused in both cases.
    if (candidate.fForPool && tx.IsStakeTx())
        return candidate.Refuse({100, REJECT_INVALID, "coinstake"},
                                FormatString(": coinstake as individual tx. txid=%s", tx.GetHash().ToText()));
    std::string strReason;
    // The height is that of the next block, so a transaction whose lock time is over only then can
    // already be pooled.
    if (candidate.fForPool && Params().IsStandardRequired() &&
        !IsTxStandard(tx, policy, candidate.nTipHeight + 1, GetNetworkAdjustedTime(), strReason))
        return candidate.Refuse({0, REJECT_NONSTANDARD, strReason},
                                FormatString(" : nonstandard transaction: %s", strReason));
    return true;
}

// Afterwards `view` holds copies of all coins that the transaction spends: the pool is locked no longer than that
// takes.
bool CTxGate::FetchInputs(const CCandidate& candidate, const CCoinsViewCache& view, bool* pfMissingInputs) const
{
    const CTransaction& tx = candidate.tx;
    // A known transaction is turned away without a code or score, since having it already is no
    // offence.
    if (mempool.Contains(tx.GetHash())) {
        if (candidate.fForPool)
            LogLimited("%s tx already in mempool\n", candidate.name);
        return false;
    }
    // An output may be locked for one transaction. If that is this very one, the lock is no
    // obstacle; a lock for any other refuses it.
    for (const CTxIn& txin : tx.vin)
        if (const uint256 txidLocked = hooks.InstantLockOn(txin.prevout);
            !txidLocked.IsNull() && txidLocked != tx.GetHash())
            return candidate.Refuse(
                {0, REJECT_INVALID, "tx-lock-conflict"},
                FormatString(" : conflicts with existing transaction lock: %s", txidLocked.ToText()));

    // Held to the end of the function, so that the search for spenders and the fetching of coins
    // see the same pool.
    LOCK(mempool.cs);
    const auto isSpentInPool = [this](const CTxIn& txin) { return mempool.FindSpender(txin.prevout) != nullptr; };
    // Coins under the transaction's own id mean that it is known already and has outputs left.
    if (std::ranges::any_of(tx.vin, isSpentInPool) || view.ContainsCoins(tx.GetHash()))
        return false;
    // If a parent is unknown, the flag is set and the state left alone, so the caller can tell
    // this from a broken rule.
    if (!std::ranges::all_of(tx.vin, [&view](const CTxIn& txin) { return view.ContainsCoins(txin.prevout.hash); })) {
        if (pfMissingInputs)
            *pfMissingInputs = true;
        return false;
    }
    // All parents have coins by now, but the very output that an input names may be gone.
    return view.InputsAvailable(tx) ||
           candidate.Refuse({0, REJECT_DUPLICATE, "bad-txns-inputs-spent"}, " : inputs already spent");
}

bool CTxGate::CheckFee(const CCandidate& candidate, const CMemPoolEntry& entry) const
{
    const bool fLimitFree = candidate.admission.fLimitFree;
    // Applies where the admission limits free transactions. A fee equal to the least one is
    // enough.
    if (const CAmount nLeast = MinRelayFeeOf(entry); fLimitFree && entry.nFee < nLeast)
        return candidate.Refuse(
            {0, REJECT_INSUFFICIENT_FEE, "insufficient fee"},
            FormatString(" : not enough fees %s, %d < %d", entry.tx.GetHash().ToText(), entry.nFee, nLeast));
    // Whoever pays the full rate needs neither priority nor a place with the limiter.
    if (entry.nFee >= policy.minRelayFeeRate.FeeFor(entry.nTxSize))
        return true;

    // A free one: old coins may move so, but not too many at a time.
    if (policy.fRelayPriority && entry.GetPriorityAt(static_cast<uint32_t>(candidate.nTipHeight) + 1) <= FREE_PRIORITY)
        return candidate.state.Invalid(REJECT_INSUFFICIENT_FEE, "insufficient priority");
    // Asked last, so that a transaction with too little priority takes nothing from the allowance.
    // Where free ones are not limited, nothing is counted.
    if (fLimitFree && !candidate.limiter.Admit(entry.nTxSize, policy.nFreeRelayLimit))
        return candidate.Refuse({0, REJECT_INSUFFICIENT_FEE, "rate limited free transaction"},
                                " : free transaction rejected by rate limiter");
    return true;
}

// Small transactions may be free, and so may those that the user wants to be mined.
CAmount CTxGate::MinRelayFeeOf(const CMemPoolEntry& entry) const
{
    double dPriorityDelta = 0;
    CAmount nFeeDelta = 0;
    // Adds what was set for this id, if anything; both sums start from 0.
    mempool.ApplyFeeDeltas(entry.tx.GetHash(), dPriorityDelta, nFeeDelta);
    if (dPriorityDelta > 0 || nFeeDelta > 0 || entry.nTxSize <= kMaxFreeTxSize)
        return 0;
    const CAmount nFee = policy.minRelayFeeRate.FeeFor(entry.nTxSize);
    // A fee out of range is replaced by the greatest amount there is, so the caller compares with
    // a valid one.
    return IsAmountInRange(nFee) ? nFee : Params().GetMaxMoney();
}

bool CChainState::AcceptToMemoryPool(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                                     bool* pfMissingInputs)
{
    const bool fPooled =
        txGate.AcceptToMemoryPool(state, tx, *coinsTip, chainActive.Height(), admission, pfMissingInputs);
    if (!fPooled) {
        // What only this node's user has, nobody else must hear of when it fails: somebody could have it mined, and he
        // would pay twice.
        const bool fOfPeer = admission.fLimitFree;
        // The hooks are asked only about a peer's transaction that was refused without a score. If
        // they return false, the refusal becomes one with a score of 100.
        if (fOfPeer && state.GetBanScore() == 0 && !hooks.NoteRefused(tx))
            return state.Invalid(100, REJECT_INVALID, "mandatory-script-verify-flag-failed");
        return false;
    }
    // Reached only once the pool has the transaction. Listeners get null in place of a block.
    hooks.NotePooled(tx);
    signals.Notify(&CValidationInterface::TransactionSynced, tx, nullptr);
    return true;
}

// A trial changes no pool, so neither hooks nor listeners are told of it.
bool CChainState::AcceptableInputs(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                                   bool* pfMissingInputs)
{
    return txGate.AcceptableInputs(state, tx, *coinsTip, chainActive.Height(), admission, pfMissingInputs);
}
