/*
 * Keeps orphans in two maps that change together: one holds each transaction by its id, the other
 * leads from a parent's id to the ids of those that spend from it. Add fills both and Erase clears
 * both, and the other removals go through Erase, so ChildrenOf can follow an id from the second
 * map into the first.
 */
#include "messages/orphan_transactions.h"

#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/version.h"

bool COrphanTransactions::Add(const CTransaction& tx, int nFromPeer)
{
    const uint256 txid = tx.GetHash();
    if (Contains(txid))
        return false;
    const size_t nSize = SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION);
    if (nSize > MAX_TX_BYTES) {
        LogFormatCategory("mempool", "ignoring large orphan tx (size: %u, hash: %s)\n", nSize, txid.ToText());
        return false;
    }
    mapOrphanTxByHash.emplace(txid, Orphan{tx, nFromPeer});
    for (const CTxIn& txin : tx.vin)
        mapOrphanTxByPrevout[txin.prevout.hash].insert(txid);
    LogFormatCategory("mempool", "stored orphan tx %s (mapsz %u prevsz %u)\n", txid.ToText(), mapOrphanTxByHash.size(),
                      mapOrphanTxByPrevout.size());
    return true;
}

void COrphanTransactions::Erase(const uint256& txid)
{
    const auto orphan = mapOrphanTxByHash.find(txid);
    if (orphan == mapOrphanTxByHash.end())
        return;
    for (const CTxIn& txin : orphan->second.tx.vin) {
        const auto spenders = mapOrphanTxByPrevout.find(txin.prevout.hash);
        if (spenders == mapOrphanTxByPrevout.end())
            continue; // two inputs spend from the same transaction
        spenders->second.erase(txid);
        if (spenders->second.empty())
            mapOrphanTxByPrevout.erase(spenders);
    }
    mapOrphanTxByHash.erase(orphan);
}

void COrphanTransactions::EraseOfPeer(int nPeerId)
{
    // The ids are collected first, because Erase would remove the entry on which the loop over the
    // map stands.
    std::vector<uint256> vTxids;
    for (const auto& [txid, orphan] : mapOrphanTxByHash)
        if (orphan.nFromPeer == nPeerId)
            vTxids.push_back(txid);
    for (const uint256& txid : vTxids)
        Erase(txid);
    if (!vTxids.empty())
        LogFormatCategory("mempool", "Erased %d orphan tx from peer %d\n", vTxids.size(), nPeerId);
}

size_t COrphanTransactions::Limit(size_t nMaxOrphans)
{
    size_t nEvicted = 0;
    for (; size() > nMaxOrphans; ++nEvicted) {
        // Picks the first orphan at or after a random hash, and the first of all when the hash
        // lies beyond the last one. The map is not empty here, as its size exceeds nMaxOrphans.
        auto orphan = mapOrphanTxByHash.lower_bound(RandomHash256());
        if (orphan == mapOrphanTxByHash.end())
            orphan = mapOrphanTxByHash.begin();
        // The copy keeps the id valid while Erase removes the entry that holds the key.
        Erase(uint256(orphan->first));
    }
    return nEvicted;
}

std::vector<COrphanTransactions::Orphan> COrphanTransactions::ChildrenOf(const uint256& txid) const
{
    std::vector<Orphan> vChildren;
    if (const auto spenders = mapOrphanTxByPrevout.find(txid); spenders != mapOrphanTxByPrevout.end())
        for (const uint256& child : spenders->second)
            vChildren.push_back(mapOrphanTxByHash.at(child));
    return vChildren;
}
