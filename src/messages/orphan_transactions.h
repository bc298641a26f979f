#pragma once

#include "chaindata/transaction.h"

#include <cstddef>
#include <map>
#include <set>
#include <vector>

// Transactions that spend outputs which nobody knows yet, kept until their parents come. cs_main guards them.
class COrphanTransactions
{
public:
    static constexpr size_t MAX_TX_BYTES = 5000; // larger ones are not kept: whoever has them will send them again

    struct Orphan
    {
        CTransaction tx;
        int nFromPeer;
    };

    // False when it is there already, or too large.
    bool Add(const CTransaction& tx, int nFromPeer);
    void Erase(const uint256& txid);
    void EraseOfPeer(int nPeerId);
    // Removes any, until at most so many are left. Returns how many.
    size_t Limit(size_t nMaxOrphans);

    bool Contains(const uint256& txid) const { return mapOrphanTxByHash.contains(txid); }
    size_t size() const { return mapOrphanTxByHash.size(); }
    // Those that spend an output of this transaction, in the order of their ids.
    std::vector<Orphan> ChildrenOf(const uint256& txid) const;

private:
    std::map<uint256, Orphan> mapOrphanTxByHash;
    std::map<uint256, std::set<uint256>> mapOrphanTxByPrevout; // by each transaction that they spend from
};
