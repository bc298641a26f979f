/*
 * Turns an order into a signed transaction and sends it, in two separate steps. PreparePayment
 * checks payees, balance and limit, then lets the wallet build the transaction into a
 * CPreparedPayment. SendPayment takes that payment, attaches messages and requests, commits it and
 * labels the payees. Both need the same order, since labels and messages are read from it only
 * when sending. Results are statuses, with a reason where the wallet gives one.
 */
#include "qt/models/payments.h"

#include "chaindata/chain_params.h"
#include "foundation/version.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_ledger.h"

#include <set>
#include <utility>
#include <variant>

namespace {

PaymentStatus AddAddress(const CPaymentOrder::CPayee& payee, CWallet::Recipients& recipients)
{
    const CEncodedAddress address(payee.strAddress);
    if (!address.IsValid())
        return PaymentStatus::InvalidAddress;
    recipients.emplace_back(BuildScriptForDestination(address.GetDestination()), payee.nAmount);
    return payee.nAmount > 0 ? PaymentStatus::OK : PaymentStatus::InvalidAmount;
}

PaymentStatus AddRequested(const CPaymentOrder::CPayee& payee, CWallet::Recipients& recipients)
{
    CAmount nSum = 0;
    for (const auto& [script, nAmount] : payee.requested) {
        // Comparing with what is left avoids an overflowing sum. For 10 with parts 6 and 5, the
        // second exceeds the remaining 4 and fails; 6 and 4 pass.
        if (nAmount < 0 || nAmount > payee.nAmount - nSum)
            return PaymentStatus::InvalidAmount;
        nSum += nAmount;
        if (nAmount > 0)
            recipients.emplace_back(script, nAmount);
    }
    // A request has to add up exactly to the amount the user saw, and one of nothing but zeros is
    // refused.
    return nSum > 0 && nSum == payee.nAmount ? PaymentStatus::OK : PaymentStatus::InvalidAmount;
}

// Adds up and turns into scripts what the payees get.
PaymentStatus CheckPayees(const CPaymentOrder& order, CWallet::Recipients& recipients, CAmount& nTotal)
{
    std::set<std::string> addresses;
    bool fTwice = false;
    for (const CPaymentOrder::CPayee& payee : order.payees) {
        const bool fRequest = !payee.strPaymentRequest.empty();
        const PaymentStatus status = fRequest ? AddRequested(payee, recipients) : AddAddress(payee, recipients);
        if (status != PaymentStatus::OK)
            return status;
        if (payee.nAmount > Params().GetMaxMoney() - nTotal)
            return PaymentStatus::AmountExceedsBalance; // nobody has that much
        nTotal += payee.nAmount;
        // Reported only at the end, so an invalid later payee takes precedence. Requests do not
        // count, for their scripts decide where the money goes.
        fTwice |= !fRequest && !addresses.insert(payee.strAddress).second;
    }
    return fTwice ? PaymentStatus::DuplicateAddress : PaymentStatus::OK;
}

// Change to another address than one of our own keys would be a gift: it gets a new one.
std::optional<CCoinSelectionControl> WithOwnChange(const CWallet& wallet, std::optional<CCoinSelectionControl> control)
{
    // Only a CKeyID that the wallet has is kept; even a script address of ours is dropped.
    const CKeyID* const pId = control ? std::get_if<CKeyID>(&control->changeDestination) : nullptr;
    if (control && !(pId && wallet.ContainsKey(*pId)))
        control->changeDestination = {};
    return control;
}

} // namespace

size_t CPreparedPayment::GetSize() const
{
    return tx.vin.empty() ? 0 : SerialSizeOf(static_cast<const CTransaction&>(tx), STREAM_NETWORK, PROTOCOL_VERSION);
}

CAmount GetSpendableBalance(const CWallet& wallet, const CCoinSelectionControl* pControl)
{
    if (!pControl)
        return wallet.GetBalance();
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    CAmount nSum = 0;
    for (const COutput& output : wallet.ledger.ListAvailableOutputs({.pControl = pControl}))
        if (output.fSpendable)
            nSum += output.GetValue();
    return nSum;
}

CPaymentResult PreparePayment(CWallet& wallet, const CPaymentOrder& order, int64_t nQuickTXLimit,
                              CPreparedPayment& payment)
{
    if (order.payees.empty())
        return {};
    if (wallet.IsOpenForStakingOnly())
        return {PaymentStatus::StakingOnlyUnlocked};
    CWallet::Recipients recipients;
    CAmount nTotal = 0;
    if (const PaymentStatus status = CheckPayees(order, recipients, nTotal); status != PaymentStatus::OK)
        return {status};

    // Held until the end, so that the balance just checked is the one the transaction is built
    // from.
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const std::optional<CCoinSelectionControl> control = WithOwnChange(wallet, order.control);
    const CCoinSelectionControl* const pControl = control ? &*control : nullptr;
    const CAmount nBalance = GetSpendableBalance(wallet, pControl);
    if (nTotal > nBalance)
        return {PaymentStatus::AmountExceedsBalance};

    const auto isAboveLimit = [&](CAmount nAmount) {
        // Exactly the limit is still allowed: with 1000, 1000 coins give 999 after the division,
        // and one unit more gives 1000.
        return order.fQuickTX && (nAmount - 1) / UNITS_PER_COIN >= nQuickTXLimit;
    };
    const CPaymentResult tooMuch{.status = PaymentStatus::TransactionCreationFailed, .nQuickTXLimit = nQuickTXLimit};
    if (isAboveLimit(nTotal))
        return tooMuch;
    std::string strReason;
    const bool fMade = wallet.CreateTransaction(recipients, payment.tx, payment.changeKey, payment.nFee, strReason,
                                                {.pControl = pControl, .type = order.type, .fQuickTX = order.fQuickTX});
    // Checked again because the outputs now include the change, which can lift a small payment
    // above the limit.
    if (fMade && isAboveLimit(payment.tx.GetValueOut()))
        return tooMuch;
    // nTotal alone fits the balance here, so the fee must be what exceeds it.
    if (!fMade && nTotal + payment.nFee > nBalance)
        return {PaymentStatus::AmountWithFeeExceedsBalance};
    if (!fMade)
        return {PaymentStatus::TransactionCreationFailed, strReason};
    const CAmount nUsualFee = wallet.chain.settings.relayPolicy.minRelayFeeRate.FeeFor(payment.GetSize());
    // The transaction is ready even then; the status leaves the decision to the caller. At a usual
    // fee of 5, 50000 passes and 50001 does not.
    return {payment.nFee > INSANE_FEE_FACTOR * nUsualFee ? PaymentStatus::InsaneFee : PaymentStatus::OK};
}

CPaymentResult SendPayment(CWallet& wallet, const CPaymentOrder& order, CPreparedPayment& payment)
{
    // The wallet can have been restricted to staking since the payment was prepared.
    if (wallet.IsOpenForStakingOnly())
        return {PaymentStatus::StakingOnlyUnlocked};
    // The notes go in before the commit, so that they are part of what is committed. A request
    // takes the place of a message.
    for (const CPaymentOrder::CPayee& payee : order.payees)
        if (!payee.strPaymentRequest.empty())
            payment.tx.vecOrderNotes.emplace_back("PaymentRequest", payee.strPaymentRequest);
        else if (!payee.strMessage.empty())
            payment.tx.vecOrderNotes.emplace_back("Message", payee.strMessage);
    std::string strReason;
    if (!wallet.CommitTransaction(payment.tx, payment.changeKey, strReason, order.fQuickTX))
        return {PaymentStatus::TransactionCommitFailed, strReason};
    // Only after a successful commit, so a failed payment adds no labels. A request pays its own
    // scripts and not strAddress, so it gets none.
    for (const CPaymentOrder::CPayee& payee : order.payees)
        if (payee.strPaymentRequest.empty())
            LabelPayee(wallet, CEncodedAddress(payee.strAddress).GetDestination(), payee.strLabel);
    return {};
}

CScript GetRefundScript(CWallet& wallet, const std::string& strName)
{
    LOCK(wallet.cs_wallet);
    // Others can have the user give such a name to an address of theirs.
    for (const CTxDestination& destination : wallet.addressBook.GetAccountDestinations(strName))
        if (wallet.addressBook.GetEntries().at(destination).purpose == "refund" &&
            IsMine(wallet, destination) == OWN_SPENDABLE)
            return BuildScriptForDestination(destination);
    CPubKey pubkey;
    // The purpose written here is what the loop above looks for, so the next call with this name
    // finds the same key.
    const bool fNew =
        wallet.keyPool.DrawKeyFromPool(pubkey) && wallet.SetAddressBookEntry(pubkey.GetID(), strName, "refund");
    return fNew ? BuildScriptForDestination(pubkey.GetID()) : CScript();
}

void LabelPayee(CWallet& wallet, const CTxDestination& destination, const std::string& strLabel)
{
    LOCK(wallet.cs_wallet);
    const auto entry = wallet.addressBook.GetEntries().find(destination);
    // A known address is written again only when its label differs.
    if (entry == wallet.addressBook.GetEntries().end())
        wallet.SetAddressBookEntry(destination, strLabel, "send");
    else if (entry->second.name != strLabel)
        wallet.SetAddressBookEntry(destination, strLabel, "");
}
