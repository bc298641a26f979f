#include "chainstate/coins_entry_map.h"
#include "foundation/random.h"

#include <gtest/gtest.h>

#include <map>

// What pointers to entries promise, and that erased places are neither lost nor seen again.
TEST(CoinsEntryMap, KeepsEntriesInPlaceThroughGrowthAndErasure)
{
    CCoinsEntryMap entries;
    std::map<uint256, CCoinsCacheEntry*> model;
    for (int32_t n = 0; n < 20'000; ++n) {
        const uint256 txid(FastRandom() % 1000);
        CCoinsCacheEntry* pEntry = entries.Find(txid);
        const auto known = model.find(txid);
        ASSERT_EQ(pEntry, known == model.end() ? nullptr : known->second);
        if (!pEntry) {
            pEntry = model[txid] = &entries.Insert(txid);
            ASSERT_TRUE(pEntry->flags == 0 && pEntry->coins == CUnspentOutputs());
            pEntry->flags = CCoinsCacheEntry::FRESH;
        } else if (FastRandom() % 2 == 0) {
            entries.Erase(*pEntry);
            model.erase(known);
        }
        ASSERT_EQ(entries.size(), model.size());
    }
    size_t nVisited = 0;
    entries.ForEach([&](CCoinsCacheEntry& entry) {
        ++nVisited;
        EXPECT_EQ(&entry, model.at(entry.txid));
    });
    EXPECT_EQ(nVisited, model.size());

    entries.Clear();
    EXPECT_EQ(entries.Find(uint256(1)), nullptr);
    EXPECT_EQ(entries.Insert(uint256(1)).txid, uint256(1));
}
