/*
 * Checks a transaction against the outputs that it spends, then applies it to them. CheckInputs
 * comes first, since the other functions look up the spent outputs without asking whether they
 * exist. The scripts are either collected by AppendScriptChecks, to run in a queue, or run at once
 * by CheckInputScripts. ApplyTxToCoins alone changes the view, and returns what it took out so
 * that the step can be undone.
 */
#include "validation/input_checks.h"

#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "foundation/amount.h"
#include "foundation/assertion.h"
#include "foundation/log.h"
#include "script/checked_signatures.h"
#include "script/interpreter.h"
#include "validation/refusal.h"
#include "validation/reward.h"
#include "validation/script_check_queue.h"

bool CheckInputs(const CTransaction& tx, CValidationState& state, const CCoinsViewCache& view, int nSpendHeight)
{
    if (tx.IsCoinbaseTx())
        return true;
    // Has to come before the loop, which dereferences the coins and indexes their outputs
    // unchecked. The ban score is 0 and there is no reject code: that an input is unknown here
    // does not prove the transaction wrong.
    if (!view.InputsAvailable(tx))
        return Refuse(state, {0, REJECT_NONE, ""}, "CheckInputs() : %s inputs unavailable", tx.GetHash().ToText());

    CAmount nValueIn = 0;
    for (const CTxIn& txin : tx.vin) {
        const CUnspentOutputs& coins = *view.LookupCoins(txin.prevout.hash);
        // A depth equal to the maturity is enough. With a maturity of 10, coins made at height 100
        // are refused at 109, where the depth is 9, and pass at 110.
        const int nDepth = nSpendHeight - coins.nHeight;
        if ((coins.fFromCoinBase || coins.fFromCoinStake) && nDepth < Params().GetCoinbaseMaturity())
            return Refuse(state, {0, REJECT_INVALID, "bad-txns-premature-spend-of-coinbase"},
                          "CheckInputs() : tried to spend coinbase at depth %d, coinstake=%d", nDepth,
                          coins.fFromCoinStake);

        const CAmount nValue = coins.vout[txin.prevout.n].nValue;
        // The value is added only after it has passed the range check itself, and the sum is
        // checked after each addition. So the sum is at most twice the maximum when it is tested,
        // however many inputs there are.
        if (!IsAmountInRange(nValue) || !IsAmountInRange(nValueIn += nValue))
            return Refuse(state, {100, REJECT_INVALID, "bad-txns-inputvalues-outofrange"},
                          "CheckInputs() : txin values out of range");
    }

    // A coinstake also creates the reward: the block answers for that.
    const CAmount nValueOut = tx.GetValueOut();
    // Equal sums pass; what the inputs have beyond the outputs is the fee.
    if (!tx.IsStakeTx() && nValueIn < nValueOut)
        return Refuse(state, {100, REJECT_INVALID, "bad-txns-in-belowout"},
                      "CheckInputs() : %s value in (%s) < value out (%s)", tx.GetHash().ToText(),
                      FormatAmount(nValueIn), FormatAmount(nValueOut));
    return true;
}

void AppendScriptChecks(std::vector<CScriptCheck>& checks, const CTransaction& tx, const CCoinsViewCache& view,
                        uint32_t nFlags)
{
    if (tx.IsCoinbaseTx())
        return;
    // What the cache knows holds for the standard checks only. One flag beyond them, and every
    // input has to be checked again.
    const bool fMayBeChecked = (nFlags & ~STANDARD_SCRIPT_CHECKS) == 0;
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        // The script is part of the claim, so an entry made for the same input with another script
        // does not count.
        const CScript& script = view.SpentOutputOf(tx.vin[i]).scriptPubKey;
        if (!fMayBeChecked || !CCheckedSignatures::Shared().Contains(CInputClaim{tx, i, script}))
            checks.emplace_back(script, tx, i, nFlags, false);
    }
}

bool CheckInputScripts(const CTransaction& tx, CValidationState& state, const CCoinsViewCache& view, uint32_t nFlags,
                       bool fStoreInCache)
{
    // The checks that the memory pool makes beyond the rules of the chain. P2SH is taken out
    // because breaking it makes a transaction invalid for everyone.
    constexpr uint32_t nOnlyHere = POOL_SCRIPT_CHECKS & ~CHECK_P2SH;
    if (tx.IsCoinbaseTx())
        return true;
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        const CScript& script = view.SpentOutputOf(tx.vin[i]).scriptPubKey;
        CScriptCheck check(script, tx, i, nFlags, fStoreInCache);
        if (check())
            continue;
        // Taken from the first run, so that the message names the failure under the full flags
        // even if the second run passes.
        const char* const error = ScriptErrorText(check.GetScriptError());
        // Whoever relays what older nodes accept must not be banned for it.
        if (nFlags & nOnlyHere && CScriptCheck(script, tx, i, nFlags & ~nOnlyHere, fStoreInCache)())
            return state.Invalid(REJECT_NONSTANDARD, FormatString("non-mandatory-script-verify-flag (%s)", error));
        return state.Invalid(100, REJECT_INVALID, FormatString("mandatory-script-verify-flag-failed (%s)", error));
    }
    return true;
}

CTxSpentUndo ApplyTxToCoins(const CTransaction& tx, CCoinsViewCache& view, int nHeight)
{
    CTxSpentUndo undo;
    if (!tx.IsCoinbaseTx()) {
        // One entry for each input, in the same order. A coinbase leaves the list empty.
        undo.vSpent.resize(tx.vin.size());
        for (size_t i = 0; i < tx.vin.size(); ++i) {
            const COutPoint& prevout = tx.vin[i].prevout;
            // Earlier inputs are already spent at this point, so an output that is named twice
            // fails the assertion below.
            const bool fSpent = view.EditCoins(prevout.hash)->SpendOutput(prevout, undo.vSpent[i]);
            ASSERT(fSpent);
        }
    }
    *view.ReplaceCoins(tx.GetHash()) = CUnspentOutputs(tx, nHeight);
    return undo;
}
