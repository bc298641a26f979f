/*
 * Fills a wallet with more transactions than listsinceblock handles in one turn, and checks that
 * its answer holds each of them once.
 */
#include "commands/wallet_for_tests.h"
#include "script/standard.h"
#include "wallet/key_pool.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// The list is made in portions: none may lack what stands at its edge, or bring it twice.
TEST(HistoryCommands, ListEachTransactionOnce)
{
    // Takes three portions of at most 500, so two edges are crossed.
    constexpr size_t kTransactions = 1'100;
    CWalletTestNode test;
    test.node.commands.Add(HistoryCommands());
    CPubKey key;
    ASSERT_TRUE(test.wallet.keyPool.DrawKeyFromPool(key));
    for (size_t i = 0; i < kTransactions; ++i) {
        CMutableTransaction tx;
        // A different input each time gives each transaction its own id.
        tx.vin.emplace_back(COutPoint(uint256(uint64_t{i + 1}), 0));
        tx.vout.emplace_back(UNITS_PER_COIN, BuildScriptForDestination(key.GetID()));
        const CTransaction payment(tx);
        test.node.chain.mempool.AddEntryUnchecked({payment, 10'000, 1'600'000'000, 1e9, 0});
        test.wallet.TransactionSynced(payment, nullptr);
    }

    UniValue reply;
    ASSERT_TRUE(reply.read(test.node.Run("listsinceblock")));
    std::set<std::string> txids;
    for (const UniValue& entry : reply["transactions"].getValues())
        txids.insert(entry["txid"].get_str());
    // The size would show an entry listed twice, and the set of ids one that is missing.
    EXPECT_EQ(reply["transactions"].size(), kTransactions);
    EXPECT_EQ(txids.size(), kTransactions);
}

} // namespace
