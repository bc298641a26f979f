/*
 * Holds the wallet's transactions in memory and answers who spends an output, which payments are
 * rivals and what is still open. InsertTransaction stores a transaction and indexes its inputs by
 * the output they spend; ForgetTransaction undoes both. A new or changed transaction goes through
 * Recount, which drops the kept balances and marks it and the wallet transactions it spends as
 * unsettled. The queries walk the spender index and mostly judge each spender by its depth.
 */
#include "wallet/wallet_ledger.h"

#include "validation/chain_state.h"
#include "wallet/crypto_keystore.h"

#include <algorithm>

CWalletLedger::CWalletLedger(const CChainState& chainIn, const CWalletHooks& hooksIn, const CCryptoKeyStore& keystoreIn,
                             const CAddressBook& addressBookIn, const CWalletSettings& settingsIn)
    : chain(chainIn), hooks(hooksIn), keystore(keystoreIn), addressBook(addressBookIn), settings(settingsIn)
{}

const CWalletTx* CWalletLedger::GetWalletTx(const uint256& txid) const
{
    const auto found = mapWallet.find(txid);
    return found == mapWallet.end() ? nullptr : &found->second;
}

CWalletTx* CWalletLedger::FindToChange(const uint256& txid)
{
    const auto found = mapWallet.find(txid);
    return found == mapWallet.end() ? nullptr : &found->second;
}

void CWalletLedger::LoadTransaction(CWalletTx wtx)
{
    // Depth is not asked while loading: all enter as open, and GetOpenTransactions later drops
    // those that are in a block.
    Recount(InsertTransaction(std::move(wtx)), true);
}

CWalletTx& CWalletLedger::InsertTransaction(CWalletTx wtx)
{
    CWalletTx& stored = mapWallet.Store(std::move(wtx));
    stored.BindLedger(this);
    // A coinbase spends nothing, and its input holds the same null outpoint as that of every other
    // coinbase. Indexed, they would all look like rivals.
    if (!stored.IsCoinbaseTx())
        for (const CTxIn& txin : stored.vin) {
            // The multimap takes the same pair twice: a transaction inserted again would then
            // appear in GetConflictingTxids as its own rival.
            mapOutputSpenders.emplace(txin.prevout, stored.GetHash());
            spentTxids.Add(txin.prevout.hash.Low64());
        }
    return stored;
}

void CWalletLedger::ForgetTransaction(const uint256& txid)
{
    // The txid must be known, since the result is used unchecked. The map entry goes last: the
    // steps before it still read the transaction, and mapOpen points to it.
    const auto found = mapWallet.find(txid);
    UnsettleInputs(found->second);
    for (const CTxIn& txin : found->second.vin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        const auto spend = std::find_if(begin, end, [&](const auto& item) { return item.second == txid; });
        if (spend != end)
            mapOutputSpenders.erase(spend);
    }
    unsettled.Remove(txid);
    mapOpen.erase(txid);
    mapRelayRequests.erase(txid);
    mapWallet.erase(found);
}

void CWalletLedger::Recount(const CWalletTx& wtx, bool fOpen)
{
    wtx.ClearCaches();
    unsettled.Add(wtx);
    if (fOpen)
        mapOpen[wtx.GetHash()] = &wtx;
    UnsettleInputs(wtx);
}

// What the transaction spends may be spent now, or no longer.
void CWalletLedger::UnsettleInputs(const CWalletTx& wtx)
{
    // Dropped even when no input is known here, because Recount relies on this call for it.
    keptBalances = {};
    for (const CTxIn& txin : wtx.vin)
        if (const auto spent = mapWallet.find(txin.prevout.hash); spent != mapWallet.end()) {
            spent->second.ClearCaches();
            unsettled.Add(spent->second);
        }
}

void CWalletLedger::ForgetBalances()
{
    keptBalances = {};
}

void CWalletLedger::InvalidateAllTxCaches()
{
    keptBalances = {};
    for (const auto& [txid, wtx] : mapWallet) {
        wtx.ClearCaches();
        unsettled.Add(wtx);
    }
}

bool CWalletLedger::IsRelevant(const CTransaction& tx) const
{
    LOCK(keystore.cs_KeyStore);
    return std::ranges::any_of(
               tx.vout, [this](const CTxOut& txout) { return IsMine(keystore, txout.scriptPubKey) != OWN_NONE; }) ||
           std::ranges::any_of(tx.vin, [this](const CTxIn& txin) { return GetInputOwnership(txin) != OWN_NONE; });
}

bool CWalletLedger::IsRivalOfOurs(const CTransaction& tx) const
{
    return std::ranges::any_of(tx.vin, [this](const CTxIn& txin) {
        // The filter spares most lookups but keeps the ids of forgotten transactions, so only the
        // index can say yes.
        return spentTxids.MayHave(txin.prevout.hash.Low64()) && mapOutputSpenders.contains(txin.prevout);
    });
}

std::set<uint256> CWalletLedger::GetConflictingTxids(const uint256& txid) const
{
    std::set<uint256> txids;
    if (const auto found = mapWallet.find(txid); found != mapWallet.end())
        for (const CTxIn& txin : found->second.vin) {
            const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
            // One spender is the transaction itself. If A and B spend the same output, asking for
            // A gives both A and B; if A is alone, nothing.
            if (begin != end && std::next(begin) != end)
                std::for_each(begin, end, [&](const auto& spender) { txids.insert(spender.second); });
        }
    return txids;
}

const CWalletTx& CWalletLedger::FindFirstVersion(const CWalletTx& wtx) const
{
    const CWalletTx* pFirst = &wtx;
    if (wtx.IsStakeTx())
        return wtx;
    for (const CTxIn& txin : wtx.vin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        // Among positions 7, 4 and 9 the one with 4 wins. The lookup with at() holds because
        // ForgetTransaction removes the index entries together with the transaction.
        for (auto it = begin; it != end; ++it)
            if (const CWalletTx& other = mapWallet.at(it->second);
                !other.IsStakeTx() && other.nOrderPosition < pFirst->nOrderPosition)
                pFirst = &other;
    }
    return *pFirst;
}

bool CWalletLedger::IsSpent(const uint256& txid, uint32_t n) const
{
    const auto [begin, end] = mapOutputSpenders.equal_range({txid, n});
    return std::any_of(begin, end, [this](const auto& spender) {
        const auto found = mapWallet.find(spender.second);
        // A spender with negative depth does not count, so its coin is free again.
        return found != mapWallet.end() && found->second.GetChainDepth() >= 0;
    });
}

// One has spent what it spends, or it was made by a block that the chain has left. Before the first sync ends, a block
// may only not have come yet. While blocks are read anew, nobody knows which of them the chain will keep.
bool CWalletLedger::IsContradicted(const CWalletTx& wtx) const
{
    cs_main.AssertHeld();
    if (chain.fImporting || chain.reindexing)
        return false;
    if (wtx.IsCoinbaseTx() || wtx.IsStakeTx())
        return chain.mapBlockIndex.Find(wtx.hashContainingBlock) || !chain.IsInitialSync();
    // The transaction finds itself among the spenders too, but is in no active block and so cannot
    // match.
    return std::ranges::any_of(wtx.vin, [this](const CTxIn& txin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        return std::any_of(begin, end,
                           [this](const auto& spender) { return mapWallet.at(spender.second).GetBlockDepth() > 0; });
    });
}

// The chain tells the wallet of each transaction that leaves it, and Recount then brings it back here.
const std::map<uint256, const CWalletTx*>& CWalletLedger::GetOpenTransactions() const
{
    std::erase_if(mapOpen, [](const auto& item) { return item.second->GetBlockDepth() > 0; });
    return mapOpen;
}

int CWalletLedger::GetRelayRequestCount(const uint256& hash) const
{
    const auto found = mapRelayRequests.find(hash);
    return found == mapRelayRequests.end() ? -1 : found->second;
}

void CWalletLedger::NoteRelayRequest(const uint256& hash)
{
    // Only hashes registered by CountRelayRequests are counted, so requests for others do not make
    // the map grow.
    if (const auto found = mapRelayRequests.find(hash); found != mapRelayRequests.end())
        ++found->second;
}
