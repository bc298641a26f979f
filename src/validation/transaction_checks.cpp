/*
 * Judges a transaction first by its own form, then by the outputs it spends, against the rules of
 * the chain and the tighter ones of relay. CheckTransaction refuses through the validation state
 * with a score, IsTxStandard hands back a short reason, and AreTxInputsStandard just says no.
 * Nothing is kept between calls. The functions that take a view look up spent outputs in it, so
 * these must have been fetched before.
 */
#include "validation/transaction_checks.h"

#include "chaindata/transaction.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "script/interpreter.h"
#include "script/signature_checker.h"
#include "script/standard.h"
#include "validation/refusal.h"
#include "validation/reward.h"

#include <algorithm>

namespace {

constexpr size_t kMaxStandardScriptSigSize = 1'650;
constexpr size_t kSpendingInputSize = 148; // of the usual input that spends an output
constexpr unsigned kMaxRedeemScriptSigOps = 15;

template<typename Record>
size_t SizeOf(const Record& record)
{
    return SerialSizeOf(record, STREAM_NETWORK, PROTOCOL_VERSION);
}

bool CheckOutputs(const CTransaction& tx, CValidationState& state)
{
    // Coinbase and stake transactions may hold empty outputs. In any other, one is refused with
    // the full score, but without a code or a reason.
    const bool fMayBeEmpty = tx.IsCoinbaseTx() || tx.IsStakeTx();
    CAmount nTotal = 0;
    for (const CTxOut& txout : tx.vout) {
        if (txout.IsEmpty() && !fMayBeEmpty)
            return Refuse(state, {100, REJECT_NONE, ""}, "CheckTransaction(): txout empty for user transaction");
        if (txout.nValue < 0)
            return Refuse(state, {100, REJECT_INVALID, "bad-txns-vout-negative"},
                          "CheckTransaction() : txout.nValue negative");
        if (!IsAmountInRange(txout.nValue))
            return Refuse(state, {100, REJECT_INVALID, "bad-txns-vout-toolarge"},
                          "CheckTransaction() : txout.nValue too high");
        // Both parts are in range here, so the sum is at most twice the maximum when the next line
        // judges it. A check after the loop alone could come too late, once the sum has
        // overflowed.
        nTotal += txout.nValue;
        if (!IsAmountInRange(nTotal))
            return Refuse(state, {100, REJECT_INVALID, "bad-txns-txouttotal-toolarge"},
                          "CheckTransaction() : txout total out of range");
    }
    return true;
}

// Sorting a copy leaves the inputs in their order and brings equal outpoints together: A, B, A
// becomes A, A, B, and the first two neighbours match.
bool SpendsAnOutputTwice(const CTransaction& tx)
{
    if (tx.vin.size() < 2)
        return false;
    std::vector<COutPoint> vSpent;
    vSpent.reserve(tx.vin.size());
    for (const CTxIn& txin : tx.vin)
        vSpent.push_back(txin.prevout);
    std::ranges::sort(vSpent);
    return std::ranges::adjacent_find(vSpent) != vSpent.end();
}

} // namespace

bool CheckTransaction(const CTransaction& tx, CValidationState& state)
{
    if (tx.vin.empty())
        return Refuse(state, {10, REJECT_INVALID, "bad-txns-vin-empty"}, "CheckTransaction() : vin empty");
    if (tx.vout.empty())
        return Refuse(state, {10, REJECT_INVALID, "bad-txns-vout-empty"}, "CheckTransaction() : vout empty");
    if (SizeOf(tx) > MAX_TX_SIZE)
        return Refuse(state, {100, REJECT_INVALID, "bad-txns-oversize"}, "CheckTransaction() : size limits failed");
    if (!CheckOutputs(tx, state))
        return false;
    if (SpendsAnOutputTwice(tx))
        return Refuse(state, {100, REJECT_INVALID, "bad-txns-inputs-duplicate"},
                      "CheckTransaction() : duplicate inputs");

    // Only a coinbase may have a null prevout. Its first input exists, since an empty list was
    // refused at the top.
    if (tx.IsCoinbaseTx()) {
        const size_t nSize = tx.vin[0].scriptSig.size();
        // Both ends are allowed: 2 and 150 pass, 1 and 151 do not.
        if (nSize < 2 || nSize > 150)
            return Refuse(state, {100, REJECT_INVALID, "bad-cb-length"}, "CheckTransaction() : coinbase script size=%d",
                          nSize);
    } else if (std::ranges::any_of(tx.vin, [](const CTxIn& txin) { return txin.prevout.IsNull(); })) {
        return Refuse(state, {10, REJECT_INVALID, "bad-txns-prevout-null"}, "CheckTransaction() : prevout is null");
    }
    return true;
}

bool IsTxFinalAt(const CTransaction& tx, int nBlockHeight, int64_t nBlockTime)
{
    // In 64 bits the lock time compares rightly with a signed height or time: 0xffffffff stays
    // positive.
    const int64_t nLockTime = tx.nLockTime;
    // The comparison is strict: a lock time of 100 still holds at height 100 and is over at 101.
    if (nLockTime == 0 || nLockTime < (nLockTime < FIRST_LOCK_TIME_IN_SECONDS ? nBlockHeight : nBlockTime))
        return true;
    // A lock time that is not over binds only if at least one input has a sequence number other
    // than the final one.
    return std::ranges::all_of(tx.vin, [](const CTxIn& txin) { return txin.nSequence == CTxIn::FINAL_SEQUENCE; });
}

uint32_t CountLegacySigOps(const CTransaction& tx)
{
    uint32_t nSigOps = 0;
    // With false, OP_CHECKMULTISIG counts as 20, however few keys it names.
    for (const CTxIn& txin : tx.vin)
        nSigOps += txin.scriptSig.CountSigOps(false);
    for (const CTxOut& txout : tx.vout)
        nSigOps += txout.scriptPubKey.CountSigOps(false);
    return nSigOps;
}

uint32_t CountP2SHSigOps(const CTransaction& tx, const CCoinsViewCache& view)
{
    if (tx.IsCoinbaseTx())
        return 0;
    uint32_t nSigOps = 0;
    // Here the number of keys is used: a redeem script with OP_3 before its OP_CHECKMULTISIG adds
    // 3. Inputs that spend other kinds of output add nothing.
    for (const CTxIn& txin : tx.vin)
        if (const CScript& script = view.SpentOutputOf(txin).scriptPubKey; script.IsP2SH())
            nSigOps += script.CountRedeemSigOps(txin.scriptSig);
    return nSigOps;
}

bool CRelayPolicy::IsDust(const CTxOut& txout) const
{
    // Where that fee is 10000, the bound is 30000: an output of 29999 is dust, one of 30000 is
    // not.
    return txout.nValue < 3 * minRelayFeeRate.FeeFor(SizeOf(txout) + kSpendingInputSize);
}

bool IsTxStandard(const CTransaction& tx, const CRelayPolicy& policy, int nNextHeight, int64_t nTime,
                  std::string& strReason)
{
    const auto refuse = [&strReason](const char* reason) {
        strReason = reason;
        return false;
    };
    if (tx.nVersion != 1)
        return refuse("version");
    if (!IsTxFinalAt(tx, nNextHeight, nTime))
        return refuse("non-final");
    if (SizeOf(tx) > MAX_STANDARD_TX_SIZE)
        return refuse("tx-size");
    for (const CTxIn& txin : tx.vin) {
        if (txin.scriptSig.size() > kMaxStandardScriptSigSize)
            return refuse("scriptsig-size");
        if (!txin.scriptSig.HasOnlyPushes())
            return refuse("scriptsig-not-pushonly");
    }

    int nDataOutputs = 0;
    for (const CTxOut& txout : tx.vout) {
        OutputScriptKind kind;
        if (!IsStandardScript(txout.scriptPubKey, kind))
            return refuse("scriptpubkey");
        // Data outputs skip the dust rule, so they may be worth nothing. A multisig output that
        // the policy permits still has to pass it.
        if (kind == OUTPUT_NULLDATA)
            ++nDataOutputs;
        else if (kind == OUTPUT_MULTISIG && !policy.fPermitBareMultisig)
            return refuse("bare-multisig");
        else if (policy.IsDust(txout))
            return refuse("dust");
    }
    return nDataOutputs <= 1 || refuse("multi-op-return");
}

// How many elements it takes to spend the output; -1 when it is none of the standard ones.
static int ElementsExpected(const CScript& scriptPubKey, OutputScriptKind& kind)
{
    ScriptSolutions solutions;
    return MatchScriptTemplate(scriptPubKey, kind, solutions) ? SigArgsExpected(kind, solutions) : -1;
}

bool AreTxInputsStandard(const CTransaction& tx, const CCoinsViewCache& view)
{
    if (tx.IsCoinbaseTx())
        return true;
    for (const CTxIn& txin : tx.vin) {
        OutputScriptKind kind;
        int nExpected = ElementsExpected(view.SpentOutputOf(txin).scriptPubKey, kind);
        ScriptStack stack;
        // Only the answer is run, not the spent script, to see how many elements it leaves. An
        // answer that fails on the way is refused.
        if (nExpected < 0 || !EvaluateScript(stack, txin.scriptSig, 0, BaseSignatureChecker()))
            return false;
        if (kind == OUTPUT_SCRIPTHASH) {
            if (stack.empty())
                return false;
            const CScript redeemScript(stack.back());
            ScriptSolutions solutions;
            OutputScriptKind redeemKind;
            // Any other script will do that costs little to check. The inputs behind it are not asked.
            if (!MatchScriptTemplate(redeemScript, redeemKind, solutions))
                return redeemScript.CountSigOps(true) <= kMaxRedeemScriptSigOps;
            const int nMore = SigArgsExpected(redeemKind, solutions);
            if (nMore < 0)
                return false;
            // For a key-hash script inside a script hash this makes three: one for the redeem
            // script and two for what it asks.
            nExpected += nMore;
        }
        // Surplus elements are refused just as missing ones are.
        if (stack.size() != static_cast<size_t>(nExpected))
            return false;
    }
    return true;
}
