/*
 * Checks the selection against a std::map while adding and removing at random. Each removal is
 * followed by a comparison of the whole content, ids and pointers alike.
 */
#include "foundation/random.h"
#include "wallet/wallet_tx_selection.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// As a set would hold them, whenever somebody reads or removes some.
TEST(WalletTxSelection, HasEachTransactionOnceAndInOrder)
{
    // Filled before the first pointer into it is taken, since growing would move the transactions.
    std::vector<CWalletTx> transactions;
    for (uint32_t n = 0; n < 3'000; ++n) {
        CMutableTransaction tx;
        // Gives each transaction its own id.
        tx.nLockTime = n;
        transactions.emplace_back(CTransaction(tx));
    }
    CWalletTxSelection selection;
    std::map<uint256, const CWalletTx*> expected;
    for (int i = 0; i < 20'000; ++i) {
        const CWalletTx& wtx = transactions[RandomBelow(transactions.size())];
        if (RandomBelow(100) > 0) {
            selection.Add(wtx);
            expected.emplace(wtx.GetHash(), &wtx);
        } else {
            selection.Remove(wtx.GetHash());
            expected.erase(wtx.GetHash());
            ASSERT_TRUE(std::ranges::equal(selection.Read(), expected, [](const auto& a, const auto& b) {
                return a.first == b.first && a.second == b.second;
            }));
        }
    }
    // An empty map at the end would mean that little was compared.
    EXPECT_FALSE(expected.empty());
    selection.Clear();
    EXPECT_TRUE(selection.Read().empty());
}

} // namespace
