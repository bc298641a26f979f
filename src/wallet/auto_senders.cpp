#include "foundation/clock.h"
#include "foundation/log.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_ledger.h"

// What the wallet does by itself after each block, where the user has turned it on.

namespace {

constexpr int64_t kFreshSeconds = 300; // an older tip means that the node is still catching up
constexpr size_t kBytesBase = 90, kBytesPerInput = 190, kMaxBytes = 99'800;

} // namespace

void CWallet::BlockAccepted(int /*nHeight*/)
{
    // The pool forgets payments at a restart, and drops them when blocks leave the chain: what they spend may be too
    // young then, or not be there yet. Each block may change that.
    if (!chain.IsInitialSync())
        ResubmitUnconfirmedToMempool();

    bool fMultiSend, fCombine;
    {
        LOCK(cs_wallet);
        fMultiSend = multiSend.GetSettings().IsOn();
        fCombine = fAutoCombine;
    }
    // The block is accepted whatever becomes of these.
    try {
        if (fMultiSend)
            multiSend.Send();
        if (fCombine)
            AutoCombineDust();
    } catch (const std::runtime_error& error) {
        LogFormat("The wallet cannot send by itself: %s\n", error.what());
    }
}

bool CWallet::CanSendByItself() const
{
    cs_main.AssertHeld();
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
    for (const auto& [destination, outputs] : ledger.ListAvailableOutputsByAddress(true, nThreshold)) {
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
        // What is not worth a fee yet only moves for free. To make a payment for each of thousands of such addresses
        // would stop the node.
        const bool fWorthFee = nBytes >= kMaxBytes || nSum >= nThreshold;
        if (control.setChosenOutputs.size() < 2 || (!fWorthFee && !settings.fSendFreeTransactions))
            continue;

        // The fee comes out of the tenth that is not sent; the rest of it returns to the same output.
        CWalletTx wtx;
        wtx.strFromAccount = addressBook.GetName(destination);
        CPoolKeyReservation changeKey(*this);
        CAmount nFee = 0;
        std::string strReason;
        if (!CreateTransaction({{BuildScriptForDestination(destination), nSum - nSum / 10}}, wtx, changeKey, nFee,
                               strReason, {.pControl = &control})) {
            LogFormat("AutoCombineDust createtransaction failed, reason: %s\n", strReason);
            continue;
        }
        if (!fWorthFee && nFee > 0)
            continue;
        wtx.fSentByWallet = false;
        if (CommitTransaction(wtx, changeKey, strReason))
            LogFormat("AutoCombineDust sent transaction\n");
        else
            LogFormat("AutoCombineDust transaction commit failed\n");
    }
}

bool CWallet::SetAutoCombine(bool fEnable, int64_t nThreshold)
{
    LOCK(cs_wallet);
    fAutoCombine = fEnable;
    nCombineThreshold = nThreshold;
    return writer.WriteRecord([&](CWalletDB& db) { return db.WriteAutoCombineSettings(fEnable, nThreshold); });
}
