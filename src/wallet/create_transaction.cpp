#include "chaindata/chain_params.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/coin_selection.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>

// Making a payment, and sending it.

namespace {

constexpr size_t kMaxPaymentSize = 100'000; // no longer standard from here on
constexpr size_t kMinInputSize = 110;
constexpr int kMaxOutputs = 10'000; // more would not fit in
constexpr size_t kMaxFreeSize = 1'000;

// The outputs of a payment, each recipient's split as the user wants it. Empty, with the reason for the user, when
// nobody can be paid so.
std::vector<CTxOut> MakeOutputs(const CWallet::Recipients& recipients, const CCoinSelectionControl* pControl,
                                const CRelayPolicy& policy, std::string& strFailReason)
{
    CAmount nTotal = 0;
    for (const auto& [script, nAmount] : recipients) {
        if (nAmount < 0 || nAmount > Params().GetMaxMoney() || nTotal > Params().GetMaxMoney()) {
            strFailReason = TranslateText("Transaction amounts must be positive");
            return {};
        }
        nTotal += nAmount;
    }
    if (recipients.empty())
        strFailReason = TranslateText("Transaction amounts must be positive");

    const bool fSplit = pControl && pControl->fSplitOutputs;
    if (fSplit && pControl->nSplitCount > kMaxOutputs) {
        strFailReason = TranslateText("Transaction too large");
        return {};
    }
    const int nSplitCount = fSplit ? std::max(1, pControl->nSplitCount) : 1;
    std::vector<CTxOut> vout;
    for (const auto& [script, nAmount] : recipients) {
        const CAmount nPart = nAmount / nSplitCount;
        for (int i = 1; i < nSplitCount; ++i)
            vout.emplace_back(nPart, script);
        vout.emplace_back(nAmount - nPart * (nSplitCount - 1), script);
    }
    if (pControl && !fSplit && std::ranges::any_of(vout, [&](const CTxOut& txout) { return policy.IsDust(txout); })) {
        strFailReason = TranslateText("Transaction amount too small");
        return {};
    }
    return vout;
}

// Of these outputs. Empty when there is not enough; more than fit into a payment when fewer are not enough. In the
// order of transaction ids.
std::vector<COutput> ChooseCoins(const CWalletLedger& ledger, std::vector<COutput> all, CAmount nTarget,
                                 const CCoinSelectionControl* pControl)
{
    const auto sumOf = [](const std::vector<COutput>& outputs) {
        CAmount nSum = 0;
        for (const COutput& output : outputs)
            nSum += output.GetValue();
        return nSum;
    };
    std::vector<COutput> wanted; // by the user
    if (pControl && pControl->HasSelected()) {
        const auto others = std::partition(all.begin(), all.end(), [pControl](const COutput& output) {
            return pControl->setChosenOutputs.contains(output.GetOutPoint());
        });
        std::copy_if(all.begin(), others, std::back_inserter(wanted), std::mem_fn(&COutput::fSpendable));
        nTarget -= sumOf(wanted);
        if (nTarget <= 0 || !pControl->fAllowUnselected)
            return nTarget <= 0 ? wanted : std::vector<COutput>();
        all.erase(all.begin(), others);
    }

    // The safest coins first: how deep those from ourselves and those from others must lie.
    struct CDepths
    {
        int nMine, nTheirs;
    };
    std::vector<COutput> candidates;
    for (const CDepths& depths : {CDepths{1, 6}, CDepths{1, 1}, CDepths{0, 1}}) {
        if (depths.nMine == 0 && !ledger.settings.fSpendZeroConfChange)
            break;
        candidates.clear();
        std::vector<CAmount> values;
        for (const COutput& output : all) {
            // Automatic choice leaves alone what others own as well.
            const CScript& script = output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey;
            if (!output.fSpendable || IsMine(ledger.keystore, script) != OWN_SPENDABLE ||
                output.nDepth < (output.tx->GetDebit(OWN_ALL) > 0 ? depths.nMine : depths.nTheirs))
                continue;
            candidates.push_back(output);
            values.push_back(output.GetValue());
        }
        std::vector<size_t> places = SelectCoins(values, nTarget);
        std::ranges::sort(places);
        if (places.empty())
            continue;
        for (const size_t i : places)
            wanted.push_back(candidates[i]);
        return wanted;
    }
    return sumOf(candidates) < nTarget ? std::vector<COutput>() : candidates;
}

std::string NotEnough(OutputSelectionType type, bool fQuickTX, bool fHeldAreEnough)
{
    std::string strReason;
    if (type == OUTPUTS_ALL)
        strReason = TranslateText("Insufficient funds.");
    else if (type == OUTPUTS_NOT_COLLATERAL)
        strReason = TranslateText("Unable to locate enough funds for this transaction that are not equal 25000 VRX.");
    if (fQuickTX)
        strReason += " " + TranslateText("QuickTX requires inputs with at least 6 confirmations, you might need to "
                                         "wait a few minutes and try again.");
    if (fHeldAreEnough)
        strReason += " " + TranslateText("Other coins are held by payments that are in no block yet. If these never "
                                         "will be, start once with -zapwallettxes=1.");
    return strReason;
}

bool IsFree(const CWalletLedger& ledger, double dPriority, size_t nBytes)
{
    if (!ledger.settings.fSendFreeTransactions || nBytes > kMaxFreeSize)
        return false;
    const double dNeeded = ledger.chain.mempool.EstimatePriorityFor(ledger.settings.nConfirmTargetBlocks);
    return dNeeded <= 0 ? dPriority > FREE_PRIORITY : dPriority >= dNeeded;
}

// Gives back to us what is left over, or leaves it to the fee when that is next to nothing. False without a key for it.
bool AddChange(CMutableTransaction& tx, CAmount nChange, CAmount& nFee, CPoolKeyReservation& changeKey,
               const CCoinSelectionControl* pControl, const CRelayPolicy& policy)
{
    if (nChange <= 0) {
        nFee += nChange; // no more is left for it
        changeKey.Return();
        return true;
    }
    CScript scriptChange = pControl ? BuildScriptForDestination(pControl->changeDestination) : CScript();
    if (scriptChange.empty()) {
        CPubKey pubkey;
        if (!changeKey.Reserve(pubkey))
            return false;
        scriptChange = BuildScriptForDestination(pubkey.GetID());
    } else {
        changeKey.Return();
        const auto same = std::ranges::find(tx.vout, scriptChange, &CTxOut::scriptPubKey);
        if (same != tx.vout.end()) {
            same->nValue += nChange;
            return true;
        }
    }

    const CTxOut txout(nChange, scriptChange);
    if (policy.IsDust(txout)) {
        nFee += nChange;
        changeKey.Return();
        return true;
    }
    // Anywhere, so that nobody can tell which output it is.
    tx.vout.insert(tx.vout.begin() + RandomIntBelow(static_cast<int>(tx.vout.size()) + 1), txout);
    return true;
}

// Signatures do not cover each other. Hundreds of them would be copied and hashed for each input, so they are set
// aside.
bool SignInputs(const CKeyStore& keystore, const std::vector<COutput>& spent, CMutableTransaction& tx)
{
    std::vector<CScript> signatures(spent.size());
    for (uint32_t i = 0; i < spent.size(); ++i) {
        if (!SignTxInputFromTx(keystore, *spent[i].tx, tx, i, SIGHASH_ALL))
            return false;
        std::swap(signatures[i], tx.vin[i].scriptSig);
    }
    for (size_t i = 0; i < signatures.size(); ++i)
        tx.vin[i].scriptSig = std::move(signatures[i]);
    return true;
}

} // namespace

bool CWallet::CreateTransaction(const Recipients& recipients, CWalletTx& wtxNew, CPoolKeyReservation& changeKey,
                                CAmount& nFee, std::string& strFailReason, const CPaymentOptions& options)
{
    const auto fail = [&](std::string strReason) {
        changeKey.Return();
        strFailReason = std::move(strReason);
        return false;
    };
    const CCoinSelectionControl* const pControl = options.pControl;
    const CAmount nLeastFee = std::max(options.nFeeToPay, options.fQuickTX ? MIN_QUICKTX_FEE : CAmount{0});

    LOCK(cs_main);
    LOCK(cs_wallet);
    const CRelayPolicy& policy = chain.settings.relayPolicy;
    std::string strReason;
    const std::vector<CTxOut> vRecipients = MakeOutputs(recipients, pControl, policy, strReason);
    if (vRecipients.empty())
        return fail(strReason);
    CAmount nTotal = 0;
    for (const CTxOut& txout : vRecipients)
        nTotal += txout.nValue;

    // The fee depends on the size, and that on the coins, of which a higher fee may need others.
    const std::vector<COutput> listed =
        ledger.ListAvailableOutputs({.pControl = pControl, .type = options.type, .fQuickTX = options.fQuickTX});
    std::vector<COutput> available = listed;
    std::erase_if(available, [held = ledger.ListHeldCoins()](const COutput& output) {
        return held.contains(output.GetOutPoint());
    });
    std::vector<COutput> chosen;
    bool fCoinsStay = false, fLowered = false;
    for (nFee = nLeastFee;;) {
        CMutableTransaction tx;
        tx.vout = vRecipients;
        if (!fCoinsStay)
            chosen = ChooseCoins(ledger, available, nTotal + nFee, pControl);
        if (chosen.empty())
            return fail(NotEnough(options.type, options.fQuickTX,
                                  !ChooseCoins(ledger, listed, nTotal + nFee, pControl).empty()));
        if (chosen.size() * kMinInputSize >= kMaxPaymentSize)
            return fail(TranslateText("Transaction too large")); // before thousands of signatures

        CAmount nChange = -nTotal - nFee;
        double dPriority = 0;
        for (const COutput& output : chosen) {
            tx.vin.emplace_back(output.GetOutPoint());
            nChange += output.GetValue();
            const int nDepth = output.tx->GetChainDepth();
            dPriority += static_cast<double>(output.GetValue()) * (nDepth == 0 ? 0 : nDepth + 1);
        }
        if (!AddChange(tx, nChange, nFee, changeKey, pControl, policy))
            return fail(TranslateText("Keypool ran out, please call keypoolrefill first"));
        if (!SignInputs(*this, chosen, tx))
            return fail(TranslateText("Signing transaction failed"));

        const CTransaction txSigned(tx);
        const size_t nBytes = SerialSizeOf(txSigned, STREAM_NETWORK, PROTOCOL_VERSION);
        if (nBytes >= kMaxPaymentSize)
            return fail(TranslateText("Transaction too large"));
        const CAmount nFeeNeeded =
            std::max(nLeastFee, settings.GetRequiredFee(nBytes, chain.mempool, policy.minRelayFeeRate));
        const bool fFree = IsFree(ledger, txSigned.PriorityPerSize(dPriority, nBytes), nBytes);
        if (!fFree && nFeeNeeded < policy.minRelayFeeRate.FeeFor(nBytes))
            return fail(TranslateText("Transaction too large for fee policy"));
        const bool fEnough = fFree || nFee >= nFeeNeeded;
        // It may be far too much: once many coins needed it, and now there are few. Those stay then, and what they do
        // not need goes back to us. The fee is lowered only once, so that this ends.
        const bool fTooMuch = !policy.IsDust(CTxOut(nFee - nFeeNeeded, vRecipients[0].scriptPubKey));
        if (fEnough && (fLowered || !fTooMuch)) {
            wtxNew.SetTransaction(txSigned);
            wtxNew.BindLedger(&ledger);
            wtxNew.fReceivedTimeIsTxTime = 1;
            wtxNew.fSentByWallet = true;
            return true;
        }
        // Signatures differ in length: with the next ones, all that is left of the coins may be too little.
        fCoinsStay = fEnough || (fCoinsStay && nChange > 0);
        fLowered |= fEnough;
        nFee = nFeeNeeded;
    }
}

bool CWallet::CommitTransaction(CWalletTx& wtxNew, CPoolKeyReservation& changeKey, std::string& strFailReason,
                                bool fInstantLock)
{
    const auto fail = [&strFailReason](std::string strReason) {
        strFailReason = std::move(strReason);
        return ReportError("CommitTransaction() : %s", strFailReason);
    };
    LOCK(cs_main);
    LOCK(cs_wallet);
    LogFormat("CommitTransaction:\n%s", wtxNew.ToText());
    const uint256 txid = wtxNew.GetHash();
    if (ledger.GetWalletTx(txid))
        return fail(TranslateText("The payment has been sent before"));
    if (const auto staked = ledger.GetCoinBeingStaked();
        staked && std::ranges::count(wtxNew.vin, *staked, &CTxIn::prevout))
        return fail(TranslateText("One of the coins is being staked at this moment: please try again"));
    const CWalletTx& stored = history.InsertTransaction(wtxNew);
    ledger.CountRelayRequests(txid);

    // The file comes after the pool's judgement: a payment that is refused must never come back, because the user is
    // told so and will pay again. And it comes before the pool itself, which shows to others what it holds.
    bool fWritten = true, fSafe = true;
    const auto writeDown = [&] {
        cs_wallet.AssertHeld();
        CWalletWriter::CSharedHandle handle(writer);
        fWritten = changeKey.Keep() && history.WriteTransaction(stored, true);
        fSafe = handle.Close();
        return fWritten;
    };
    CValidationState state;
    bool fAccepted;
    try {
        fAccepted = chain.AcceptToMemoryPool(state, wtxNew,
                                             {.fLimitFree = false, .fRejectAbsurdFee = true, .writeDown = writeDown});
    } catch (...) {
        // Perhaps only somebody who was told of it has failed. What the pool has goes out: called failed, it would be
        // paid twice.
        fAccepted = chain.mempool.Contains(txid);
        if (!fAccepted) {
            if (!EraseWalletTx(txid))
                ForgetTransaction(txid);
            throw;
        }
    }
    if (!fAccepted) {
        ForgetTransaction(txid);
        if (!fWritten)
            return fail(TranslateText("The payment cannot be written to the wallet: the disk may be full"));
        return fail(state.IsValid() ? TranslateText("Some of the coins in your wallet may be spent already, such as if "
                                                    "you used a copy of wallet.dat and coins were spent in the copy "
                                                    "but not marked as spent here")
                                    : state.GetRejectReason());
    }
    // It may come back from the file: called failed, it would be paid twice.
    if (!fSafe)
        nodeUISignals.ShowMessageBox(
            TranslateText("The payment is sent, but the disk may have failed to store it. Look after the disk before "
                          "you start again."),
            TranslateText("Warning"), MSG_ICON_WARNING);

    try {
        keyPool.DropPaidPoolKeys(stored);
        if (fInstantLock)
            hooks.RelayAndRequestLock(wtxNew);
        else
            hooks.RelayTransaction(wtxNew);
        NotifyTransactionChanged(this, txid, CT_NEW);
        for (const CTxIn& txin : wtxNew.vin)
            if (ledger.GetWalletTx(txin.prevout.hash))
                NotifyTransactionChanged(this, txin.prevout.hash, CT_UPDATED);
    } catch (const std::exception& error) {
        LogFormat("CommitTransaction() : the payment is sent, but %s\n", error.what());
    }
    return true;
}
