#pragma once

#include "foundation/uint256.h"
#include "wallet/wallet_tx.h"

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

// Some transactions of the wallet, each once, in the order of their ids. To add one takes next to no time, as a sync
// does for many: they are put in order when somebody reads them. Whoever removes one from the wallet removes it here.
class CWalletTxSelection
{
public:
    using Entry = std::pair<uint256, const CWalletTx*>;

    void Add(const CWalletTx& wtx)
    {
        constexpr size_t kFew = 1'000;
        if (entries.size() >= 2 * nInOrder + kFew) // some of them again and again
            PutInOrder();
        entries.emplace_back(wtx.GetHash(), &wtx);
    }
    void Remove(const uint256& txid)
    {
        EraseIf([&txid](const Entry& entry) { return entry.first == txid; });
    }
    template<typename Predicate>
    void EraseIf(const Predicate& isOut)
    {
        PutInOrder();
        std::erase_if(entries, isOut);
        nInOrder = entries.size();
    }
    void Clear()
    {
        entries.clear();
        nInOrder = 0;
    }

    const std::vector<Entry>& Read()
    {
        PutInOrder();
        return entries;
    }

private:
    void PutInOrder()
    {
        if (nInOrder == entries.size())
            return;
        const auto added = entries.begin() + static_cast<std::ptrdiff_t>(nInOrder);
        std::sort(added, entries.end());
        std::inplace_merge(entries.begin(), added, entries.end());
        entries.erase(std::unique(entries.begin(), entries.end()), entries.end());
        nInOrder = entries.size();
    }

    std::vector<Entry> entries;
    size_t nInOrder = 0; // so many at the beginning
};
