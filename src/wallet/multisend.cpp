#include "wallet/multisend.h"

#include "chaindata/chain_params.h"
#include "foundation/log.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr CAmount kFeeMargin = 500;

} // namespace

int64_t CMultiSend::SumOfPercents(const Entries& vEntries)
{
    return std::accumulate(vEntries.begin(), vEntries.end(), int64_t{0},
                           [](int64_t n, const auto& entry) { return n + entry.second; });
}

CMultiSendSettings CMultiSend::GetSettings() const
{
    LOCK(wallet.cs_wallet);
    return settings;
}

bool CMultiSend::ReplaceEntries(Entries vEntries)
{
    LOCK(wallet.cs_wallet);
    if (!wallet.writer.WriteTogether([&](CWalletDB& db) {
            return db.EraseMultiSendEntries(settings.vEntries) && db.WriteMultiSendEntries(vEntries);
        }))
        return false;
    settings.vEntries = std::move(vEntries);
    return true;
}

bool CMultiSend::EnableAllAddresses()
{
    LOCK(wallet.cs_wallet);
    if (!wallet.writer.WriteRecord([this](CWalletDB& db) { return db.EraseMultiSendDisabled(settings.vDisabled); }))
        return false;
    settings.vDisabled.clear();
    return true;
}

bool CMultiSend::Switch(bool fOnStake, bool fOnMasternodeReward)
{
    LOCK(wallet.cs_wallet);
    settings.fOnStake = fOnStake;
    settings.fOnMasternodeReward = fOnMasternodeReward;
    return WriteSwitches();
}

bool CMultiSend::DisableAddress(const std::string& strAddress)
{
    LOCK(wallet.cs_wallet);
    settings.vDisabled.push_back(strAddress);
    return wallet.writer.WriteRecord([this](CWalletDB& db) { return db.WriteMultiSendDisabled(settings.vDisabled); });
}

bool CMultiSend::TakeSent()
{
    LOCK(wallet.cs_wallet);
    return std::exchange(fHasSent, false);
}

bool CMultiSend::WriteSwitches() const
{
    wallet.cs_wallet.AssertHeld();
    return wallet.writer.WriteRecord([this](CWalletDB& db) {
        return db.WriteMultiSendSettings(settings.fOnStake, settings.fOnMasternodeReward, settings.nLastHeight);
    });
}

bool CMultiSend::Send()
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    if (settings.vEntries.empty() || !wallet.CanSendByItself())
        return false;
    if (wallet.chain.chainActive.Height() <= settings.nLastHeight) {
        LogFormat("Multisend: lastmultisendheight is higher than current best height\n");
        return false;
    }
    if (SumOfPercents(settings.vEntries) > 100)
        return ReportError("MultiSend: the list gives away more than a reward");
    bool fStakeSent = false, fMasternodeSent = false;
    for (const COutput& output : wallet.ledger.ListAvailableOutputs()) {
        // In the one block in which it can be spent first.
        if (!output.tx->IsStakeTx() || output.tx->GetChainDepth() != Params().GetCoinbaseMaturity() + 1)
            continue;
        const bool fMasternodeReward = output.GetOutPoint().IsStakeMasternodeReward(*output.tx);
        bool& fSent = fMasternodeReward ? fMasternodeSent : fStakeSent;
        if (fSent || !(fMasternodeReward ? settings.fOnMasternodeReward : settings.fOnStake))
            continue;
        if (!SendFrom(output, fMasternodeReward))
            return false;
        fSent = true;
    }
    return true;
}

bool CMultiSend::SendFrom(const COutput& output, bool fMasternodeReward)
{
    wallet.cs_wallet.AssertHeld();
    CCoinSelectionControl control;
    const CWalletTx& wtx = *output.tx;
    if (!ExtractScriptDestination(wtx.vout[static_cast<size_t>(output.i)].scriptPubKey, control.changeDestination)) {
        LogFormat("Multisend: failed to extract destination\n");
        return false;
    }
    if (std::ranges::count(settings.vDisabled, CEncodedAddress(control.changeDestination).ToBase58()) > 0) {
        LogFormat("Multisend: disabled address preventing multisend\n");
        return false;
    }
    control.setChosenOutputs.insert(output.GetOutPoint());

    // A stake's own reward is what it gained beside a masternode's part, which may be ours too.
    CAmount nReward = output.GetValue();
    if (!fMasternodeReward) {
        nReward = -wtx.GetDebit(OWN_SPENDABLE);
        for (uint32_t n = 0; n < wtx.vout.size(); ++n)
            if (!COutPoint(wtx.GetHash(), n).IsStakeMasternodeReward(wtx))
                nReward += wallet.ledger.GetCredit(wtx.vout[n], OWN_SPENDABLE);
    }
    CWallet::Recipients recipients;
    for (const auto& [strAddress, nPercent] : settings.vEntries) {
        const CScript script = BuildScriptForDestination(CEncodedAddress(strAddress).GetDestination());
        if (script.empty())
            return ReportError("MultiSend: %s is no address", strAddress); // anybody could take the money
        recipients.emplace_back(script, nReward * nPercent / 100);
    }

    CWalletTx wtxNew;
    wtxNew.strFromAccount = wallet.addressBook.GetName(control.changeDestination);
    CPoolKeyReservation changeKey(wallet);
    CAmount nFee = 0;
    std::string strReason;
    // To learn the fee.
    wallet.CreateTransaction(recipients, wtxNew, changeKey, nFee, strReason, {.pControl = &control});
    CAmount& nLast = recipients.back().second;
    if (nLast < nFee + kFeeMargin) {
        LogFormat("%s: fee of %d is too large to insert into last output\n", "MultiSend", nFee + kFeeMargin);
        return false;
    }
    nLast -= nFee + kFeeMargin;
    if (!wallet.CreateTransaction(recipients, wtxNew, changeKey, nFee, strReason, {.pControl = &control})) {
        LogFormat("MultiSend createtransaction failed\n");
        return false;
    }
    wtxNew.fSentByWallet = false;
    if (!wallet.CommitTransaction(wtxNew, changeKey, strReason)) {
        LogFormat("MultiSend transaction commit failed\n");
        return false;
    }
    fHasSent = true;
    settings.nLastHeight = wallet.chain.GetChainHeight();
    if (!WriteSwitches())
        LogFormat("Failed to write MultiSend setting to DB\n");
    LogFormat("MultiSend successfully sent\n");
    return true;
}
