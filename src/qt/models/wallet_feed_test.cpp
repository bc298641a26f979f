/*
 * Checks what a CWalletFeed tells about a wallet whose chain the tests build block by block, and
 * how TransactionRecord turns wallet transactions into rows. A test changes the chain or the
 * wallet, then compares HasNews and the next Gather with what it did. A feed remembers what it has
 * told, so the order of calls matters: several tests gather once to empty it, so that what follows
 * stems from the change under test. Rows come either from the feed or, through RowsOf, straight
 * from the ledger.
 */
#include "foundation/format.h"
#include "qt/models/wallet_feed.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>
#include <thread>

namespace {

using testing::ElementsAre;
using Rows = std::vector<TransactionRecord>;

class WalletFeed : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    // The stake test counts on these 40 blocks when it works out how many more it needs.
    WalletFeed() : CTestWalletChain(path()) { Grow(40); }

    // Copies one key of the block maker into the wallet, so that what the maker earns from then on
    // is the wallet's as well. The maker must hold a key, because the first id is read without
    // asking whether there is one.
    void Own(const CTestBlockMaker& rich)
    {
        std::set<CKeyID> ids;
        rich.Keys().ListKeyIds(ids);
        CKey key;
        EXPECT_TRUE(rich.Keys().FindKey(*ids.begin(), key) && wallet->AddKey(key));
    }
    // What the wallet has to tell, all of it.
    static std::map<uint256, Rows> GatherAll(CWalletFeed& feed)
    {
        // One Gather may bring only part of the news and then sets fMore, so this asks until
        // nothing is left. Rows told later for the same hash replace the earlier ones.
        std::map<uint256, Rows> transactions;
        for (bool fMore = true; fMore;) {
            const CWalletUpdate update = feed.Gather();
            for (const auto& transaction : update.transactions)
                transactions[transaction.hash] = transaction.rows;
            fMore = update.fMore;
        }
        return transactions;
    }
    Rows RowsOf(const uint256& txid) const
    {
        // cs_main comes before cs_wallet, as in the wallet model: two threads that take them in
        // opposite orders could block each other. The wallet must hold the txid, since the result
        // is dereferenced as it comes.
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        return TransactionRecord::ListRows(*wallet->ledger.GetWalletTx(txid));
    }
    // The newest transaction.
    uint256 Newest() const
    {
        LOCK(wallet->cs_wallet);
        return wallet->history.GetItems().rbegin()->second.first->GetHash();
    }
};

TEST_F(WalletFeed, TellsWhoWasPaidByWhom)
{
    Give({NewAddress(), NewAddress()}, 5 * UNITS_PER_COIN);
    const Rows received = RowsOf(Newest());
    ASSERT_EQ(received.size(), 2U);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_EQ(received[i].type, TransactionRecord::ReceivedWithAddress);
        EXPECT_EQ(received[i].credit, 5 * UNITS_PER_COIN);
        EXPECT_EQ(received[i].idx, static_cast<int>(i));
    }
    EXPECT_NE(received[0].address, received[1].address);
    EXPECT_EQ(received[0].status.status, TransactionStatus::Confirming);
    // The height comes first, padded to ten digits so that the order of the texts is that of the
    // numbers: 0000000041 sorts before 0000000100.
    EXPECT_EQ(received[0].status.sortKey.ToText(),
              FormatString("%010d-0-%010u-000", chain->GetChainHeight(), received[0].status.sortKey.nReceivedTime));

    // To two others at once. The change is no row, and the fee stands in the first one.
    CWalletTx wtx;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee = 0;
    std::string strReason;
    const CScript scriptOther = BuildScriptForDestination(CKeyID(num160(5)));
    ASSERT_TRUE(wallet->CreateTransaction({{scriptOther, UNITS_PER_COIN}, {maker.Script(), 2 * UNITS_PER_COIN}}, wtx,
                                          changeKey, nFee, strReason) &&
                wallet->CommitTransaction(wtx, changeKey, strReason))
        << strReason;
    const Rows sent = RowsOf(Newest());
    ASSERT_EQ(sent.size(), 2U);
    EXPECT_EQ(sent[0].type, TransactionRecord::SentToAddress);
    EXPECT_EQ(sent[0].debit + sent[1].debit, -(3 * UNITS_PER_COIN + nFee));
    // Debits are negative. A remainder of 0 shows that the fee is not in this row, whichever of
    // the two payments, 1 coin or 2, stands here.
    EXPECT_EQ(sent[1].debit % UNITS_PER_COIN, 0);
    EXPECT_EQ(sent[0].status.status, TransactionStatus::Unconfirmed);
    EXPECT_FALSE(sent[0].status.countsForBalance);

    Confirm();
    ASSERT_TRUE(Pay(*wallet, BuildScriptForDestination(NewAddress()), UNITS_PER_COIN, nFee, strReason));
    const Rows toSelf = RowsOf(Newest());
    ASSERT_EQ(toSelf.size(), 1U);
    EXPECT_EQ(toSelf[0].type, TransactionRecord::PaymentToSelf);
    // The coin comes back to the wallet, so the single row shows the loss of the fee alone.
    EXPECT_EQ(toSelf[0].GetAmount(), -nFee);
}

TEST_F(WalletFeed, ShowsAStakeAsOneRowWithItsGain)
{
    Own(maker);
    // The fixture's 40 blocks are taken off: were the last proof-of-work height 200, this would
    // add 160. The blocks after it have to be stakes, which is checked for the tip.
    Grow(static_cast<size_t>(Params().GetLastPowHeight()) - 40);
    Grow(3);
    const CBlockIndex* pindexTip = chain->GetTip();
    const auto pblock = chain->ReadBlock(*pindexTip);
    ASSERT_TRUE(pblock->IsStakeBlock());
    const Rows minted = RowsOf(pblock->vtx[1].GetHash());
    ASSERT_EQ(minted.size(), 1U);
    EXPECT_EQ(minted[0].type, TransactionRecord::Minted);
    CTransaction spent;
    uint256 hashBlock;
    const COutPoint& prevout = pblock->vtx[1].vin[0].prevout;
    ASSERT_TRUE(chain->GetTransaction(prevout.hash, spent, hashBlock, true));
    // The gain is what the stake pays out less what its input was worth: 100 coins staked and 102
    // paid out make 2. Only the first input is looked up, so the sum holds for a stake with one
    // input.
    EXPECT_EQ(minted[0].GetAmount(), pblock->vtx[1].GetValueOut() - spent.vout[prevout.n].nValue);
    EXPECT_GT(minted[0].GetAmount(), 0) << "an immature stake is no loss";
    EXPECT_FALSE(minted[0].status.countsForBalance);
    EXPECT_EQ(minted[0].status.maturesIn, Params().GetCoinbaseMaturity());

    // Height 50 lies above the fixture's 40 blocks, so the wallet already had the maker's key when
    // this block came.
    const Rows mined = RowsOf(chain->ReadBlock(*pindexTip->AncestorAt(50))->vtx[0].GetHash());
    ASSERT_EQ(mined.size(), 1U);
    EXPECT_EQ(mined[0].type, TransactionRecord::Mined);
    EXPECT_EQ(mined[0].status.status, TransactionStatus::Confirmed);
}

TEST_F(WalletFeed, TellsAllOnceAndThenOnlyWhatCanHaveChanged)
{
    const CTxDestination address = NewAddress();
    Give({address}, UNITS_PER_COIN);
    const uint256 txidOld = Newest();
    Grow(10);
    ASSERT_TRUE(wallet->SetAddressBookEntry(address, "mine", ""));

    CWalletFeed feed(*wallet);
    EXPECT_TRUE(feed.HasNews());
    const CWalletUpdate first = feed.Gather();
    ASSERT_EQ(first.transactions.size(), 1U);
    EXPECT_FALSE(first.transactions[0].fArrived) << "a notice for what has been there for long";
    EXPECT_EQ(first.state.balances.own.available, UNITS_PER_COIN);
    ASSERT_EQ(first.addresses.size(), 1U);
    EXPECT_EQ(first.addresses[0].label, "mine");
    EXPECT_EQ(first.addresses[0].kind, AddressBookRow::Receiving);
    EXPECT_FALSE(feed.HasNews());

    Receive(2 * UNITS_PER_COIN);
    EXPECT_TRUE(feed.HasNews());
    const CWalletUpdate second = feed.Gather();
    ASSERT_EQ(second.transactions.size(), 1U) << "the old one has only more confirmations";
    EXPECT_NE(second.transactions[0].hash, txidOld);
    EXPECT_FALSE(second.transactions[0].fArrived) << "the node still catches up";
    EXPECT_TRUE(second.addresses.empty());

    Grow(1);
    const CWalletUpdate third = feed.Gather();
    ASSERT_EQ(third.transactions.size(), 1U);
    // The block that brought the payment counts as 1, and the one from Grow makes it 2.
    EXPECT_EQ(third.transactions[0].rows[0].status.depth, 2);
    EXPECT_FALSE(third.transactions[0].fArrived);
    // One for its own block, 10 from the first Grow, one from Receive and one from the last Grow
    // make 13. The row is the one gathered first: it reckons its depth from the new height,
    // without being told again.
    EXPECT_EQ(first.transactions[0].rows[0].status.GetDepthAt(third.state.nHeight), 13);

    // With the clock at the time of the tip the node no longer counts as catching up, so the next
    // payment is one that has arrived.
    SetMockTime(chain->GetTip()->nTime);
    Receive(UNITS_PER_COIN);
    EXPECT_TRUE(feed.Gather().transactions[0].fArrived);

    ASSERT_TRUE(wallet->DeleteAddressBookEntry(address));
    EXPECT_THAT(feed.Gather().removedAddresses, ElementsAre(first.addresses[0].address));
}

TEST_F(WalletFeed, SeesAnotherBlockOfTheSameHeight)
{
    Receive(5 * UNITS_PER_COIN);
    const uint256 txid = Newest();
    CWalletFeed feed(*wallet);
    EXPECT_EQ(GatherAll(feed).at(txid)[0].status.status, TransactionStatus::Confirming);

    const int nHeight = chain->GetChainHeight();
    const uint256 hashParent = chain->GetTip()->pprev->GetBlockHash();
    CValidationState state;
    {
        LOCK(cs_main);
        ASSERT_TRUE(chain->MarkBlockInvalid(state, chain->chainActive.Tip()));
    }
    ASSERT_TRUE(chain->ActivateBestChain(state));
    // The new block has the same parent as the one just marked invalid, and the new seed is there
    // to make it a different block.
    ++maker.nSeed;
    Add(maker.Make(hashParent));
    ASSERT_EQ(chain->GetChainHeight(), nHeight);
    // The height is what it was at the last Gather, so a feed that compared heights alone would
    // miss this.
    EXPECT_TRUE(feed.HasNews());
    EXPECT_EQ(GatherAll(feed).at(txid)[0].status.status, TransactionStatus::Unconfirmed);
}

TEST_F(WalletFeed, SeesThatAPaymentHasNoChanceAnyMore)
{
    const auto [prevout, coin] = maker.MatureCoin(Tip());
    // Each call spends the same coin, so no two of the results can be in one chain. The script is
    // set before signing, because the signature has to cover it.
    const auto pay = [&, prevout = prevout, coin = coin](const CScript& script) {
        CMutableTransaction tx(maker.Pay(prevout, coin.txout));
        tx.vout[0].scriptPubKey = script;
        return maker.Sign(tx, coin.txout);
    };
    const CTransaction toUs = pay(BuildScriptForDestination(NewAddress()));
    {
        LOCK(cs_main);
        CValidationState state;
        ASSERT_TRUE(chain->AcceptToMemoryPool(state, toUs, {.fLimitFree = false})) << state.GetRejectReason();
    }
    CWalletFeed feed(*wallet);
    EXPECT_EQ(GatherAll(feed).at(toUs.GetHash())[0].status.status, TransactionStatus::Unconfirmed);
    Add(maker.Make(Tip(), {pay(maker.Script())}));
    EXPECT_EQ(GatherAll(feed).at(toUs.GetHash())[0].status.status, TransactionStatus::Conflicted);
    Grow(1);
    EXPECT_FALSE(GatherAll(feed).contains(toUs.GetHash())) << "it stays so, until the wallet tells something else";
}

TEST_F(WalletFeed, SeesAnInstantLockWithoutABlock)
{
    Receive(5 * UNITS_PER_COIN);
    const uint256 txid = Newest();
    CWalletFeed feed(*wallet);
    GatherAll(feed);
    // No block comes and no depth changes, so the lock itself has to be the news.
    wallet->TransactionLocked(*wallet->ledger.GetWalletTx(txid));
    EXPECT_TRUE(feed.HasNews());
    EXPECT_TRUE(GatherAll(feed).contains(txid));
}

TEST_F(WalletFeed, SeesCoinsThatACommandLocks)
{
    Receive(5 * UNITS_PER_COIN);
    const CWalletTx& wtx = *wallet->ledger.GetWalletTx(Newest());
    // The payment's output is found by its value, and its distance from the beginning gives the
    // index that the outpoint needs.
    const auto own = std::ranges::find(wtx.vout, 5 * UNITS_PER_COIN, &CTxOut::nValue);
    const COutPoint out(wtx.GetHash(), static_cast<uint32_t>(own - wtx.vout.begin()));
    CWalletFeed feed(*wallet);
    GatherAll(feed);
    ASSERT_FALSE(feed.HasNews());
    {
        LOCK(wallet->cs_wallet);
        wallet->LockCoin(out);
    }
    EXPECT_TRUE(feed.HasNews());
    EXPECT_EQ(feed.Gather().state.balances.own.locked, 5 * UNITS_PER_COIN);
    {
        LOCK(wallet->cs_wallet);
        wallet->UnlockAllCoins();
    }
    EXPECT_TRUE(feed.HasNews());
}

TEST_F(WalletFeed, LosesNothingWhileTheChainGrows)
{
    CWalletFeed feed(*wallet);
    std::thread chainThread([this] {
        for (int i = 0; i < 10; ++i)
            Receive(UNITS_PER_COIN);
    });
    CAmount nSeen = 0;
    std::map<uint256, Rows> transactions;
    while (nSeen < 10 * UNITS_PER_COIN)
        if (feed.HasNews()) {
            const CWalletUpdate update = feed.Gather();
            nSeen = update.state.balances.own.available;
            for (const auto& transaction : update.transactions)
                transactions[transaction.hash] = transaction.rows;
        }
    chainThread.join();
    // The Gather that showed the full balance may have left transactions for later, so the rest is
    // fetched after the join. For a hash that is already there merge keeps the old rows, which
    // does not matter here, as only the hashes are counted.
    transactions.merge(GatherAll(feed));
    EXPECT_EQ(transactions.size(), 10U);
}

TEST_F(WalletFeed, KeepsBeginningAndEndOfLongWork)
{
    CWalletFeed feed(*wallet);
    // Nothing is taken in between. 50 and 99 give way to 100, which stays as the end of the first
    // run; 0 stays as the beginning of the next, where 1 and 2 give way to 50.
    for (const int nPercent : {50, 99, 100, 0, 1, 2, 50})
        wallet->ShowProgress("Rescanning...", nPercent);
    std::vector<int> percents;
    for (const CWorkProgress& progress : feed.TakeProgress())
        percents.push_back(progress.nPercent);
    EXPECT_THAT(percents, ElementsAre(100, 0, 50));
}

} // namespace
