/*
 * Runs random insertions, changes and erasures on the map and compares it with simple references:
 * a std::map of pointers for the entries, and a fresh sum over the coins for the memory. Few ids
 * and many rounds bring erased places back into use often.
 */
#include "chainstate/coins_entry_map.h"
#include "foundation/random.h"

#include <gtest/gtest.h>

#include <map>
#include <utility>

// What pointers to entries promise, and that erased places are neither lost nor seen again.
TEST(CoinsEntryMap, KeepsEntriesInPlaceThroughGrowthAndErasure)
{
    CCoinsEntryMap entries;
    std::map<uint256, CCoinsCacheEntry*> model;
    for (int32_t n = 0; n < 20'000; ++n) {
        const uint256 txid(FastRandom() % 1000);
        CCoinsCacheEntry* pEntry = entries.Find(txid);
        const auto known = model.find(txid);
        // Equal pointers show that the entry is found, and also that it has not moved.
        ASSERT_EQ(pEntry, known == model.end() ? nullptr : known->second);
        if (!pEntry) {
            pEntry = model[txid] = &entries.Insert(txid);
            ASSERT_TRUE(pEntry->flags == 0 && pEntry->coins == CUnspentOutputs());
            // Leaves a mark, so that a place used again without a reset fails the check above.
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

TEST(CoinsEntryMap, KnowsWhatItsCoinsTakeHoweverTheyChanged)
{
    CCoinsEntryMap entries;
    for (int n = 0; n < 20'000; ++n) {
        const uint256 txid(FastRandom() % 100);
        CCoinsCacheEntry* pEntry = entries.Find(txid);
        if (!pEntry)
            pEntry = &entries.Insert(txid);
        else if (FastRandom() % 3 == 0)
            entries.Erase(*std::exchange(pEntry, nullptr));
        else
            entries.WillChange(*pEntry);
        if (pEntry)
            pEntry->coins.vout.assign(FastRandom() % 10,
                                      CTxOut(1, CScript(std::vector<unsigned char>(FastRandom() % 60))));
        // Measuring only now and then lets changes and erasures meet both counted and uncounted
        // entries.
        if (FastRandom() % 4 == 0)
            entries.MemoryBytes();
    }

    const size_t nBytes = entries.MemoryBytes();
    size_t nCoinsBytes = 0;
    entries.ForEach([&](CCoinsCacheEntry& entry) { nCoinsBytes += entry.coins.HeapBytes(); });
    ASSERT_GT(nCoinsBytes, 0U);
    // These are all the ids that the loop above can draw. Places and chains remain, so just the
    // bytes of the coins go.
    for (int n = 0; n < 100; ++n)
        if (CCoinsCacheEntry* pEntry = entries.Find(uint256(n)))
            entries.Erase(*pEntry);
    EXPECT_EQ(entries.MemoryBytes(), nBytes - nCoinsBytes);
}
