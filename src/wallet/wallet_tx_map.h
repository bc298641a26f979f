#pragma once

#include "chaindata/transaction.h"
#include "foundation/random.h"
#include "wallet/hash_filter.h"
#include "wallet/wallet_tx.h"

#include <cstddef>
#include <map>
#include <unordered_map>
#include <utility>

// Strangers choose the ids, but cannot aim at one bucket.
class CSaltedTxHash
{
public:
    size_t operator()(const uint256& txid) const { return txid.SaltedHash(salt); }
    size_t operator()(const COutPoint& out) const { return out.hash.SaltedHash(salt) + out.n; }

private:
    uint256 salt = RandomHash256();
};

// The wallet's transactions in the order of their ids. A sync asks here for every transaction of the chain, and mostly
// in vain: that takes as long in a large wallet as in a small one.
class CWalletTxMap : std::map<uint256, CWalletTx>
{
public:
    using Ordered = std::map<uint256, CWalletTx>;
    using Ordered::begin, Ordered::end, Ordered::lower_bound, Ordered::empty, Ordered::size;
    using Ordered::iterator, Ordered::const_iterator, Ordered::value_type;

    iterator find(const uint256& txid)
    {
        const auto place = known.MayHave(txid.Low64()) ? places.find(txid) : places.end();
        return place == places.end() ? end() : place->second;
    }
    const_iterator find(const uint256& txid) const { return const_cast<CWalletTxMap*>(this)->find(txid); }
    bool contains(const uint256& txid) const { return find(txid) != end(); }
    // Throws std::out_of_range when there is none.
    CWalletTx& at(const uint256& txid) { return places.at(txid)->second; }
    const CWalletTx& at(const uint256& txid) const { return places.at(txid)->second; }

    // In the place of another version. Like every entry, it never moves.
    CWalletTx& Store(CWalletTx wtx)
    {
        const uint256 txid = wtx.GetHash();
        const iterator place = insert_or_assign(txid, std::move(wtx)).first;
        places.emplace(txid, place);
        known.Add(txid.Low64());
        return place->second;
    }
    void erase(iterator place)
    {
        places.erase(place->first);
        Ordered::erase(place);
    }

private:
    std::unordered_map<uint256, iterator, CSaltedTxHash> places;
    CHashFilter known; // and some that were erased
};
