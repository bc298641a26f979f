/*
 * Answers what a wallet transaction is worth to us, how deep it lies and who paid whom. Depth
 * comes from the block link, checked against the active chain, then from the pool and instant
 * locks; maturity and trust build on it. Many amounts are asked of the ledger once and kept in
 * vCachedAmounts, so whatever changes their basis must call ClearCaches. BindLedger has to come
 * before questions about amounts.
 */
#include "wallet/wallet_tx.h"

#include "chaindata/chain_params.h"
#include "chaindata/merkle.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/reward.h"
#include "wallet/address_book.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"
#include "wallet/wallet_settings.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr int kDeepEnough = 5; // from here on a lock adds nothing

CTxDestination AddressOf(const CTxOut& txout)
{
    CTxDestination destination;
    return ExtractScriptDestination(txout.scriptPubKey, destination) ? destination : CNoDestination();
}

// Whether all coins that it spends were at this address. Strangers write long payments: the first coin mostly tells.
bool ComesFrom(const CWalletTx& wtx, const CTxDestination& address)
{
    return std::ranges::all_of(wtx.vin, [&](const CTxIn& txin) {
        const CTxOut* pSpent = wtx.Ledger().FindSpentOutput(txin);
        return pSpent && AddressOf(*pSpent) == address;
    });
}

void CheckRange(CAmount nValue, const char* pszFunction)
{
    if (!IsAmountInRange(nValue))
        throw std::runtime_error(std::string(pszFunction) + " : value out of range");
}

} // namespace

void CMerkleLinkedTx::SetMerkleBranch(const CBlock& block)
{
    hashContainingBlock = block.GetHash();
    fPathChecked = false;
    for (size_t i = 0; i < block.vtx.size(); ++i)
        if (block.vtx[i].GetHash() == GetHash()) {
            nPosInBlock = static_cast<int32_t>(i);
            vecMerklePath = block.MerkleBranchOf(i);
            return;
        }
    // The block's hash stays, but position -1 makes GetBlockDepth answer 0.
    nPosInBlock = -1;
    vecMerklePath.clear();
    LogFormat("ERROR: SetMerkleBranch() : couldn't find tx in block\n");
}

void CMerkleLinkedTx::TakePlaceOf(const CMerkleLinkedTx& other)
{
    hashContainingBlock = other.hashContainingBlock;
    vecMerklePath = other.vecMerklePath;
    nPosInBlock = other.nPosInBlock;
    fPathChecked = false;
}

void CWalletTx::BindLedger(const CWalletLedger* pledgerIn)
{
    pledger = pledgerIn;
    ClearCaches();
}

int CWalletTx::GetBlockDepth(const CBlockIndex** pindexOut) const
{
    cs_main.AssertHeld();
    if (hashContainingBlock.IsNull() || nPosInBlock == -1)
        return 0;
    const CChainState& chain = pledger->chain;
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hashContainingBlock);
    if (pindex == nullptr || !chain.chainActive.Holds(pindex))
        return 0;
    // The path is hashed until it has matched once; a mismatch is not remembered. Whether the
    // block is in the active chain is asked each time, as a reorganisation can change that.
    if (!fPathChecked && ApplyMerkleBranch(GetHash(), vecMerklePath, nPosInBlock) != pindex->hashMerkleRoot)
        return 0;
    fPathChecked = true;
    // Written on success alone, so the caller sets a default.
    if (pindexOut)
        *pindexOut = pindex;
    // With the tip at height 100, a block at 98 gives 3, and the tip itself 1.
    return chain.chainActive.Height() - pindex->nHeight + 1;
}

int CWalletTx::GetChainDepth(bool fQuickTX) const
{
    int nDepth = GetBlockDepth();
    if (nDepth == 0 && !IsInMemoryPool())
        return -1;
    // At depth 5 a final lock still adds its confirmations, at 6 no more. Where they lift a pool
    // transaction above 0, IsTrusted no longer looks at its inputs.
    if (fQuickTX && nDepth <= kDeepEnough && pledger->hooks.IsLockFinal(*this))
        nDepth += pledger->chain.hooks.GetQuickTXConfirmations(GetHash());
    return nDepth;
}

int CWalletTx::GetBlocksUntilMature() const
{
    if (!IsCoinbaseTx() && !IsStakeTx())
        return 0;
    // With a maturity of 100, depth 1 leaves 100 blocks and depth 101 none. A reward in neither
    // chain nor pool has depth -1, which gives 102.
    return std::max(0, Params().GetCoinbaseMaturity() + 1 - GetChainDepth());
}

bool CWalletTx::IsInMemoryPool() const
{
    return pledger->chain.mempool.Contains(GetHash());
}

bool CWalletTx::IsFinalNow() const
{
    cs_main.AssertHeld();
    return IsTxFinalAt(*this, pledger->chain.chainActive.Height(), GetNetworkAdjustedTime());
}

bool CWalletTx::IsTrusted() const
{
    if (!IsFinalNow())
        return false;
    const int nDepth = GetChainDepth();
    // Above 0 it counts, at -1 it does not; only depth 0 needs the look at the inputs below.
    if (nDepth != 0)
        return nDepth > 0;
    if (!pledger->settings.fSpendZeroConfChange || GetDebit(OWN_ALL) <= 0)
        return false;
    // One input of somebody else, or one merely watched, is enough to refuse.
    return std::ranges::all_of(vin,
                               [this](const CTxIn& txin) { return pledger->GetInputOwnership(txin) == OWN_SPENDABLE; });
}

template<typename Compute>
CAmount CWalletTx::Cached(CachedAmount which, const Compute& compute) const
{
    // An optional, so that an amount of 0 is kept too and not computed again.
    std::optional<CAmount>& cached = vCachedAmounts[which];
    if (!cached)
        cached = compute();
    return *cached;
}

CAmount CWalletTx::GetDebit(OwnershipFilter filter) const
{
    CAmount nDebit = 0;
    if (filter & OWN_SPENDABLE)
        nDebit += Cached(CACHE_DEBIT, [this] { return pledger->GetDebit(*this, OWN_SPENDABLE); });
    if (filter & OWN_WATCH_ONLY)
        nDebit += Cached(CACHE_WATCH_DEBIT, [this] { return pledger->GetDebit(*this, OWN_WATCH_ONLY); });
    return nDebit;
}

CAmount CWalletTx::GetCredit(OwnershipFilter filter) const
{
    // Answered before the cache: an immature reward leaves no 0 behind that would outlast its
    // maturity.
    if (IsCoinbaseTx() && GetBlocksUntilMature() > 0)
        return 0;
    CAmount nCredit = 0;
    if (filter & OWN_SPENDABLE)
        nCredit += Cached(CACHE_CREDIT, [this] { return pledger->GetCredit(*this, OWN_SPENDABLE); });
    if (filter & OWN_WATCH_ONLY)
        nCredit += Cached(CACHE_WATCH_CREDIT, [this] { return pledger->GetCredit(*this, OWN_WATCH_ONLY); });
    return nCredit;
}

CAmount CWalletTx::GetImmatureCredit() const
{
    if (GetBlocksUntilMature() == 0 || GetBlockDepth() == 0)
        return 0;
    return Cached(CACHE_IMMATURE, [this] { return pledger->GetCredit(*this, OWN_SPENDABLE); });
}

CAmount CWalletTx::GetAvailableCredit() const
{
    if (IsCoinbaseTx() && GetBlocksUntilMature() > 0)
        return 0;
    // Not kept: which outputs are spent changes with the pool and the chain, of which the wallet is not always told.
    CAmount nSum = 0;
    for (uint32_t i = 0; i < vout.size(); ++i)
        if (!pledger->IsSpent(GetHash(), i)) {
            nSum += pledger->GetCredit(vout[i], OWN_SPENDABLE);
            CheckRange(nSum, "CWalletTx::GetAvailableCredit()");
        }
    return nSum;
}

CAmount CWalletTx::GetChange() const
{
    return Cached(CACHE_CHANGE, [this] { return pledger->GetChange(*this); });
}

void CWalletTx::ClearCaches() const
{
    vCachedAmounts.fill(std::nullopt);
}

void CWalletTx::GetAmounts(std::vector<COutputEntry>& received, std::vector<COutputEntry>& sent, CAmount& nFee,
                           std::string& strSentAccount, OwnershipFilter filter) const
{
    received.clear();
    sent.clear();
    const CAmount nDebit = GetDebit(filter);
    strSentAccount = nDebit > 0 ? GetSendingAccount() : strFromAccount;
    // Coins of 10 spent into outputs of 9 give a fee of 1. A stake that pays out more than it
    // spends comes out negative.
    nFee = nDebit > 0 ? nDebit - GetValueOut() : 0;

    for (size_t i = 0; i < vout.size(); ++i) {
        const CTxOut& txout = vout[i];
        const bool fMine = IsMine(pledger->keystore, txout.scriptPubKey) & filter;
        // What a masternode of ours earns is no change of the coin that was staked.
        const bool fEarned = COutPoint(GetHash(), static_cast<uint32_t>(i)).IsStakeMasternodeReward(*this);
        // When we pay, our change is left out; when we receive, what goes to others is. Spending
        // 10 as 7 to a stranger and 2 of change lists 7 as sent and nothing as received. An output
        // of ours that is no change stands in both lists.
        if (nDebit > 0 ? fMine && !fEarned && pledger->IsChange(txout) : !fMine)
            continue;
        COutputEntry entry{{}, txout.nValue, static_cast<int>(i)};
        const bool fKnown = ExtractScriptDestination(txout.scriptPubKey, entry.destination);
        if (!fKnown && !txout.scriptPubKey.empty()) // which is the mark of a stake
            LogFormat("CWalletTx::GetAmounts: Unknown transaction type found, txid %s\n", GetHash().ToText());
        if (nDebit > 0)
            sent.push_back(entry);
        if (fMine)
            received.push_back(entry);
    }
}

void CWalletTx::SumAccountAmounts(const std::string& strAccount, CAmount& nReceived, CAmount& nSent, CAmount& nFee,
                                  OwnershipFilter filter) const
{
    std::vector<COutputEntry> vReceived, vSent;
    std::string strSentAccount;
    CAmount nAllFee;
    GetAmounts(vReceived, vSent, nAllFee, strSentAccount, filter);

    nReceived = nSent = nFee = 0;
    // What was sent and the fee count for one account alone, while receipts go by the label of
    // each address. When A pays 7 with a fee of 1 to our address labelled B, A has sent 7 and paid
    // 1, and B has received 7.
    if (strAccount == strSentAccount) {
        for (const COutputEntry& entry : vSent)
            nSent += entry.nAmount;
        nFee = nAllFee;
    }
    for (const COutputEntry& entry : vReceived)
        if (pledger->addressBook.GetName(entry.destination) == strAccount)
            nReceived += entry.nAmount;
}

// Labels move, and backups don't know what was sent after them: whose coin has come back is seen from the addresses.
std::string CWalletTx::GetSendingAccount() const
{
    if (fSentByWallet && !IsStakeTx())
        return strFromAccount;
    // The first output whose address is also that of all spent coins names the account; without
    // one the stored name stays.
    const auto back =
        std::ranges::find_if(vout, [this](const CTxOut& txout) { return ComesFrom(*this, AddressOf(txout)); });
    return back == vout.end() ? strFromAccount : pledger->addressBook.GetName(AddressOf(*back));
}

bool CWalletTx::HasComeBack(const CTxOut& txout) const
{
    if (IsStakeTx()) // which may also pay its own address, for a masternode: that has another script
        return txout.scriptPubKey == vout[1].scriptPubKey;
    const CTxDestination address = AddressOf(txout);
    // Coins from X pay 7 to a stranger and 2 to X: the 2 came back. Had they left change at
    // another address of ours, the payment to X would be on purpose and the answer false.
    return ComesFrom(*this, address) && std::ranges::none_of(vout, [&](const CTxOut& other) {
               return AddressOf(other) != address && pledger->IsChange(other);
           });
}

int CWalletTx::GetRelayRequestCount() const
{
    const int nBlockCount = hashContainingBlock.IsNull() ? -1 : pledger->GetRelayRequestCount(hashContainingBlock);
    if (IsCoinbaseTx())
        return nBlockCount;
    const int nCount = pledger->GetRelayRequestCount(GetHash());
    if (nCount != 0 || hashContainingBlock.IsNull())
        return nCount;
    // An own count of 0 and a block's count of 4 give 4; when nobody counts for the block, it is
    // 1.
    return nBlockCount >= 0 ? nBlockCount : 1; // it reached whoever made the block
}

std::set<uint256> CWalletTx::GetConflictingTxids() const
{
    // A transaction that was just read may have no ledger yet, and then gets the empty set.
    std::set<uint256> txids = pledger ? pledger->GetConflictingTxids(GetHash()) : std::set<uint256>();
    txids.erase(GetHash());
    return txids;
}
