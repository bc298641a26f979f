#include "wallet/wallet_tx.h"

#include "chaindata/chain_params.h"
#include "chaindata/merkle.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/reward.h"
#include "wallet/wallet.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr int kDeepEnough = 5; // from here on a lock adds nothing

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

void CWalletTx::BindWallet(const CWallet* pwalletIn)
{
    pwallet = pwalletIn;
    ClearCaches();
}

int CWalletTx::GetBlockDepth(const CBlockIndex** pindexOut) const
{
    cs_main.AssertHeld();
    if (hashContainingBlock.IsNull() || nPosInBlock == -1)
        return 0;
    const CChainState& chain = pwallet->chain;
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hashContainingBlock);
    if (pindex == nullptr || !chain.chainActive.Holds(pindex))
        return 0;
    if (!fPathChecked && ApplyMerkleBranch(GetHash(), vecMerklePath, nPosInBlock) != pindex->hashMerkleRoot)
        return 0;
    fPathChecked = true;
    if (pindexOut)
        *pindexOut = pindex;
    return chain.chainActive.Height() - pindex->nHeight + 1;
}

int CWalletTx::GetChainDepth(bool fQuickTX) const
{
    int nDepth = GetBlockDepth();
    if (nDepth == 0 && !IsInMemoryPool())
        return -1;
    if (fQuickTX && nDepth <= kDeepEnough && pwallet->hooks.IsLockComplete(*this))
        nDepth += pwallet->chain.hooks.GetQuickTXConfirmations(GetHash());
    return nDepth;
}

int CWalletTx::GetBlocksUntilMature() const
{
    if (!IsCoinbaseTx() && !IsStakeTx())
        return 0;
    return std::max(0, Params().GetCoinbaseMaturity() + 1 - GetChainDepth());
}

bool CWalletTx::IsInMemoryPool() const
{
    return pwallet->chain.mempool.Contains(GetHash());
}

bool CWalletTx::IsFinalNow() const
{
    cs_main.AssertHeld();
    return IsTxFinalAt(*this, pwallet->chain.chainActive.Height(), GetNetworkAdjustedTime());
}

bool CWalletTx::IsTrusted() const
{
    if (!IsFinalNow())
        return false;
    const int nDepth = GetChainDepth();
    if (nDepth != 0)
        return nDepth > 0;
    if (!pwallet->settings.fSpendZeroConfChange || GetDebit(OWN_ALL) <= 0)
        return false;
    return std::ranges::all_of(vin,
                               [this](const CTxIn& txin) { return pwallet->GetInputOwnership(txin) == OWN_SPENDABLE; });
}

template<typename Compute>
CAmount CWalletTx::Cached(CachedAmount which, const Compute& compute) const
{
    std::optional<CAmount>& cached = vCachedAmounts[which];
    if (!cached)
        cached = compute();
    return *cached;
}

CAmount CWalletTx::GetDebit(OwnershipFilter filter) const
{
    CAmount nDebit = 0;
    if (filter & OWN_SPENDABLE)
        nDebit += Cached(CACHE_DEBIT, [this] { return pwallet->GetDebit(*this, OWN_SPENDABLE); });
    if (filter & OWN_WATCH_ONLY)
        nDebit += Cached(CACHE_WATCH_DEBIT, [this] { return pwallet->GetDebit(*this, OWN_WATCH_ONLY); });
    return nDebit;
}

CAmount CWalletTx::GetCredit(OwnershipFilter filter) const
{
    if (IsCoinbaseTx() && GetBlocksUntilMature() > 0)
        return 0;
    CAmount nCredit = 0;
    if (filter & OWN_SPENDABLE)
        nCredit += Cached(CACHE_CREDIT, [this] { return pwallet->GetCredit(*this, OWN_SPENDABLE); });
    if (filter & OWN_WATCH_ONLY)
        nCredit += Cached(CACHE_WATCH_CREDIT, [this] { return pwallet->GetCredit(*this, OWN_WATCH_ONLY); });
    return nCredit;
}

CAmount CWalletTx::GetImmatureCredit() const
{
    if (GetBlocksUntilMature() == 0 || GetBlockDepth() == 0)
        return 0;
    return Cached(CACHE_IMMATURE, [this] { return pwallet->GetCredit(*this, OWN_SPENDABLE); });
}

CAmount CWalletTx::GetAvailableCredit() const
{
    if (IsCoinbaseTx() && GetBlocksUntilMature() > 0)
        return 0;
    // Not kept: which outputs are spent changes with the pool and the chain, of which the wallet is not always told.
    CAmount nSum = 0;
    for (uint32_t i = 0; i < vout.size(); ++i)
        if (!pwallet->IsSpent(GetHash(), i)) {
            nSum += pwallet->GetCredit(vout[i], OWN_SPENDABLE);
            CheckRange(nSum, "CWalletTx::GetAvailableCredit()");
        }
    return nSum;
}

CAmount CWalletTx::GetChange() const
{
    return Cached(CACHE_CHANGE, [this] { return pwallet->GetChange(*this); });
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
    nFee = nDebit > 0 ? nDebit - GetValueOut() : 0;

    for (size_t i = 0; i < vout.size(); ++i) {
        const CTxOut& txout = vout[i];
        const bool fMine = IsMine(*pwallet, txout.scriptPubKey) & filter;
        // What a masternode of ours earns is no change of the coin that was staked.
        const bool fEarned = COutPoint(GetHash(), static_cast<uint32_t>(i)).IsStakeMasternodeReward(*this);
        if (nDebit > 0 ? fMine && !fEarned && pwallet->IsChange(txout) : !fMine)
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
    if (strAccount == strSentAccount) {
        for (const COutputEntry& entry : vSent)
            nSent += entry.nAmount;
        nFee = nAllFee;
    }
    LOCK(pwallet->cs_wallet);
    for (const COutputEntry& entry : vReceived)
        if (AccountOf(*pwallet, entry.destination) == strAccount)
            nReceived += entry.nAmount;
}

// Labels move, and backups don't know what was sent after them: whose coin has come back is seen from the addresses.
std::string CWalletTx::GetSendingAccount() const
{
    if (fSentByWallet && !IsStakeTx())
        return strFromAccount;
    const auto addressOf = [](const CTxOut* pTxout) {
        CTxDestination destination;
        return pTxout && ExtractScriptDestination(pTxout->scriptPubKey, destination) ? destination : CNoDestination();
    };
    LOCK(pwallet->cs_wallet);
    const CTxDestination source = addressOf(pwallet->FindSpentOutput(vin[0]));
    const bool fComesBack =
        std::ranges::all_of(vin,
                            [&](const CTxIn& txin) { return addressOf(pwallet->FindSpentOutput(txin)) == source; }) &&
        std::ranges::any_of(vout, [&](const CTxOut& txout) { return addressOf(&txout) == source; });
    return fComesBack ? AccountOf(*pwallet, source) : strFromAccount;
}

int CWalletTx::GetRelayRequestCount() const
{
    LOCK(pwallet->cs_wallet);
    const int nBlockCount = hashContainingBlock.IsNull() ? -1 : pwallet->GetRelayRequestCount(hashContainingBlock);
    if (IsCoinbaseTx())
        return nBlockCount;
    const int nCount = pwallet->GetRelayRequestCount(GetHash());
    if (nCount != 0 || hashContainingBlock.IsNull())
        return nCount;
    return nBlockCount >= 0 ? nBlockCount : 1; // it reached whoever made the block
}

std::set<uint256> CWalletTx::GetConflictingTxids() const
{
    std::set<uint256> txids = pwallet ? pwallet->GetConflictingTxids(GetHash()) : std::set<uint256>();
    txids.erase(GetHash());
    return txids;
}
