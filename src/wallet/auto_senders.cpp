#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <algorithm>

// What the wallet does by itself after each block, where the user has turned it on.

namespace {

constexpr int64_t kFreshSeconds = 300; // an older tip means that the node is still catching up
constexpr size_t kBytesBase = 90, kBytesPerInput = 190, kMaxBytes = 99'800;
constexpr CAmount kMultiSendMargin = 500;

} // namespace

void CWallet::BlockAccepted(int /*nHeight*/)
{
    bool fMultiSend, fCombine;
    {
        LOCK(cs_wallet);
        fMultiSend = fMultiSendOnStake || fMultiSendOnMasternodeReward;
        fCombine = fAutoCombine;
    }
    // The block is accepted whatever becomes of these.
    try {
        if (fMultiSend)
            MultiSend();
        if (fCombine)
            AutoCombineDust();
    } catch (const std::runtime_error& error) {
        LogFormat("The wallet cannot send by itself: %s\n", error.what());
    }
}

bool CWallet::CanSendByItself() const
{
    const CBlockIndex* pindexTip = chain.chainActive.Tip();
    return pindexTip && pindexTip->nTime >= GetNetworkAdjustedTime() - kFreshSeconds && !IsLocked();
}

void CWallet::AutoCombineDust()
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    if (!CanSendByItself())
        return;
    const CAmount nThreshold = nCombineThreshold * UNITS_PER_COIN;
    for (const auto& [destination, outputs] : ListAvailableOutputsByAddress(true, nThreshold)) {
        if (IsMine(*this, destination) != OWN_SPENDABLE)
            continue; // others own them as well
        CCoinSelectionControl control;
        control.changeDestination = destination;
        CAmount nSum = 0;
        size_t nBytes = kBytesBase;
        for (const COutput& output : outputs) {
            control.setChosenOutputs.insert(output.GetOutPoint());
            nSum += output.GetValue();
            nBytes += kBytesPerInput;
            if (nSum > nThreshold || nBytes >= kMaxBytes)
                break;
        }
        if (control.setChosenOutputs.size() < 2)
            continue;

        // The fee comes out of the tenth that is not sent; the rest of it returns to the same output.
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*this);
        CAmount nFee = 0;
        std::string strReason;
        if (!CreateTransaction({{BuildScriptForDestination(destination), nSum - nSum / 10}}, wtx, changeKey, nFee,
                               strReason, {.pControl = &control})) {
            LogFormat("AutoCombineDust createtransaction failed, reason: %s\n", strReason);
            continue;
        }
        if (nBytes < kMaxBytes && nSum < nThreshold && nFee > 0)
            continue; // not worth a fee yet
        if (CommitTransaction(wtx, changeKey, strReason))
            LogFormat("AutoCombineDust sent transaction\n");
        else
            LogFormat("AutoCombineDust transaction commit failed\n");
    }
}

bool CWallet::MultiSend()
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    if (vMultiSendEntries.empty() || !CanSendByItself())
        return false;
    if (chain.chainActive.Height() <= nLastMultiSendHeight) {
        LogFormat("Multisend: lastmultisendheight is higher than current best height\n");
        return false;
    }
    bool fStakeSent = false, fMasternodeSent = false;
    for (const COutput& output : ListAvailableOutputs()) {
        // In the one block in which it can be spent first.
        if (!output.tx->IsStakeTx() || output.tx->GetChainDepth() != Params().GetCoinbaseMaturity() + 1)
            continue;
        const bool fMasternodeReward = output.GetOutPoint().IsStakeMasternodeReward(*output.tx);
        bool& fSent = fMasternodeReward ? fMasternodeSent : fStakeSent;
        if (fSent || !(fMasternodeReward ? fMultiSendOnMasternodeReward : fMultiSendOnStake))
            continue;
        if (!MultiSendFrom(output, fMasternodeReward))
            return false;
        fSent = true;
    }
    return true;
}

bool CWallet::MultiSendFrom(const COutput& output, bool fMasternodeReward)
{
    CCoinSelectionControl control;
    const CWalletTx& wtx = *output.tx;
    if (!ExtractScriptDestination(wtx.vout[static_cast<size_t>(output.i)].scriptPubKey, control.changeDestination)) {
        LogFormat("Multisend: failed to extract destination\n");
        return false;
    }
    if (std::ranges::count(vMultiSendDisabled, CEncodedAddress(control.changeDestination).ToBase58()) > 0) {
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
                nReward += GetCredit(wtx.vout[n], OWN_SPENDABLE);
    }
    Recipients recipients;
    for (const auto& [strAddress, nPercent] : vMultiSendEntries) {
        const CScript script = BuildScriptForDestination(CEncodedAddress(strAddress).GetDestination());
        if (script.empty())
            return ReportError("MultiSend: %s is no address", strAddress); // anybody could take the money
        recipients.emplace_back(script, nReward * nPercent / 100);
    }

    CWalletTx wtxNew;
    CPoolKeyReservation changeKey(*this);
    CAmount nFee = 0;
    std::string strReason;
    CreateTransaction(recipients, wtxNew, changeKey, nFee, strReason, {.pControl = &control}); // to learn the fee
    CAmount& nLast = recipients.back().second;
    if (nLast < nFee + kMultiSendMargin) {
        LogFormat("%s: fee of %d is too large to insert into last output\n", "MultiSend", nFee + kMultiSendMargin);
        return false;
    }
    nLast -= nFee + kMultiSendMargin;
    if (!CreateTransaction(recipients, wtxNew, changeKey, nFee, strReason, {.pControl = &control})) {
        LogFormat("MultiSend createtransaction failed\n");
        return false;
    }
    if (!CommitTransaction(wtxNew, changeKey, strReason)) {
        LogFormat("MultiSend transaction commit failed\n");
        return false;
    }
    fMultiSendSent = true;
    nLastMultiSendHeight = chain.chainActive.Height();
    if (!WriteRecord([this](CWalletDB& db) {
            return db.WriteMultiSendSettings(fMultiSendOnStake, fMultiSendOnMasternodeReward, nLastMultiSendHeight);
        }))
        LogFormat("Failed to write MultiSend setting to DB\n");
    LogFormat("MultiSend successfully sent\n");
    return true;
}
