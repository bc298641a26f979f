/*
 * Drives a staking wallet on a test chain and checks which coins it stakes, when it refuses to,
 * and what it sends by itself from rewards and dust. The tests share the helpers of
 * CTestStakingWallet: Grow lengthens the chain, FindBlock searches for a candidate block, Stake
 * gives back the staking transaction. A candidate holds its coin for as long as it lives, so it
 * matters where one is kept or dropped. WalletAccounts keeps second books, worked out from the
 * blocks and the pool, and holds them against the wallet's own. Where both locks are needed,
 * cs_main is taken before cs_wallet.
 */
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/random.h"
#include "script/address.h"
#include "staking/proof_of_stake.h"
#include "support/data_directory.h"
#include "support/full_disk.h"
#include "support/staking_wallet.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_ledger.h"

#include <gtest/gtest.h>

namespace {

// The order of the bases matters: the data directory is made before the wallet that gets its path,
// and goes after it.
class WalletStaking : public testing::Test, CTestDataDirectory, protected CTestStakingWallet
{
protected:
    WalletStaking() : CTestStakingWallet(path()) {}

    // Adds up the pool's outputs whose script is exactly that of the address. Payments that are
    // already in a block do not count.
    CAmount PaidTo(const std::string& strAddress) const
    {
        const CScript script = BuildScriptForDestination(CEncodedAddress(strAddress).GetDestination());
        CAmount nPaid = 0;
        for (const CTransaction& tx : Pooled())
            for (const CTxOut& txout : tx.vout)
                nPaid += txout.scriptPubKey == script ? txout.nValue : 0;
        return nPaid;
    }
};

TEST_F(WalletStaking, LeavesLockedCoinsAlone)
{
    Grow(1);
    // The candidate is a temporary that ends with this statement, so it does not keep its coin
    // from the search below.
    ASSERT_TRUE(FindBlock()) << "it has its candidates from now on";
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        // The locks come after the staker has gathered its candidates. A staker that looked at
        // locks only while gathering would still use these coins.
        for (const COutput& output : wallet->ledger.ListAvailableOutputs())
            wallet->LockCoin(output.GetOutPoint());
    }
    EXPECT_FALSE(FindBlock());
    EXPECT_FALSE(staker->MintableCoins());
}

TEST_F(WalletStaking, StakesWhatItMay)
{
    Grow(1);
    ASSERT_TRUE(staker->MintableCoins());
    // High enough that the stake stays whole. Outputs are looked at from index 1 on, so two
    // outputs in all mean one that pays the staker, three mean a split.
    wallet->nStakeSplitThreshold = 25'000;
    const CAmount nBalance = wallet->GetBalance();
    const CTransaction whole = Stake();
    ASSERT_EQ(whole.vout.size(), 2U);
    // The stake earns one coin, which counts before it is mature. The other 25'000 are the mined
    // reward of the message.
    EXPECT_EQ(wallet->GetBalance() - nBalance, 25'001 * UNITS_PER_COIN) << "with the last mined reward";
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        // Compares what is below one coin, so that immature amounts in whole coins drop out and
        // the fraction of the stake remains.
        EXPECT_EQ(wallet->ledger.GetImmatureBalance() % UNITS_PER_COIN, whole.vout[1].nValue % UNITS_PER_COIN);
    }

    wallet->nStakeSplitThreshold = 0;
    const CTransaction split = Stake();
    ASSERT_EQ(split.vout.size(), 3U);
    EXPECT_EQ(split.vout[1].nValue % 1'000'000, 0);
    // Half of the sum, rounded down to a multiple of 1'000'000, meets both checks when the second
    // output takes the rest: 7'500'000 splits into 3'000'000 and 4'500'000, which are 1'500'000
    // apart.
    EXPECT_LT(split.vout[2].nValue - split.vout[1].nValue, 2'000'000);
    EXPECT_EQ(split.vout[1].scriptPubKey, split.vout[2].scriptPubKey);

    // A reserve as large as the balance leaves nothing to stake.
    wallet->settings.nReserveBalance = wallet->GetBalance();
    EXPECT_FALSE(staker->MintableCoins());
    EXPECT_FALSE(FindBlock());

    // RestoreReserve puts a set option in the place of nReserveBalance and does not add the two,
    // so the full reserve from above gives way to 1.
    wallet->settings.nReserveOption = 1;
    EXPECT_TRUE(staker->MintableCoins()) << "the option wins";
    EXPECT_EQ(staker->GetReserveBalance(), 1);
}

TEST_F(WalletStaking, LooksForItsCoinsAgainWhenTheClockWasSetBack)
{
    Grow(1);
    wallet->settings.nReserveBalance = wallet->GetBalance();
    // The search that finds nothing takes place 100'000 seconds, more than 27 hours, ahead of the
    // tip. If the staker merely waited for its next refresh, a clock set back would leave it with
    // an empty list for all that time.
    SetMockTime(chain->chainActive.Tip()->nTime + 100'000);
    // Asks the assembler directly, so that the search runs at the time just set.
    EXPECT_FALSE(miner.Assembler().CreateStakedBlock(*staker));
    wallet->settings.nReserveBalance = 0;
    EXPECT_TRUE(FindBlock());
}

TEST_F(WalletStaking, LogsWhatBecomesOfCoinsForWhoWantsIt)
{
    Grow(1);
    Stake();
    fDebugEnabled = true;
    SetArg("-printcoinstake", "1");
    Stake();
    // Both settings are global and outlive the fixture, so they are taken back here. The third
    // stake then shows that logging has stopped.
    argMap.erase("-printcoinstake");
    fDebugEnabled = false;
    Stake();

    std::string strLog;
    ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / "debug.log", strLog));
    // Searched for as one string, which also checks that the three lines follow each other without
    // others in between.
    const std::string strStake = "CreateCoinStake : kernel found\n"
                                 "CreateCoinStake : parsed kernel type=1\n"
                                 "CreateCoinStake : added kernel type=1\n";
    EXPECT_NE(strLog.find(strStake), std::string::npos) << strLog;
    // The first and the last match are the same one, so of three stakes just the middle one was
    // logged.
    EXPECT_EQ(strLog.rfind("CreateCoinStake : added"), strLog.find("CreateCoinStake : added")) << strLog;
}

// While it catches up, the same coin may stake after each block that it hears of. Peers punish who makes much of that.
TEST_F(WalletStaking, MakesFewBlocksOfOneStake)
{
    Grow(1);
    ASSERT_TRUE(FindBlock());
    SetMockTime(GetTime() - 45); // when it was found
    // A stake is told by its coin and its time. The same coin at another time is another stake
    // with a count of its own.
    std::map<std::pair<COutPoint, uint32_t>, int> uses;
    // Three times the limit has to come out as exactly three stakes, each used up. With a limit of
    // 5, that would be 15 blocks, 5 for each stake.
    for (int i = 0; i < 3 * MAX_BLOCKS_OF_STAKE; ++i) {
        const auto candidate = miner.Assembler().CreateStakedBlock(*staker);
        ASSERT_TRUE(candidate) << "its other coins go on";
        // No miner runs here, so the test itself tells the staker of the block. This is what the
        // staker counts by.
        staker->NoteOwnBlock(candidate->block);
        ++uses[{candidate->block.vtx[1].vin[0].prevout, candidate->block.nTime}];
    }
    for (const auto& [stake, nBlocks] : uses)
        EXPECT_EQ(nBlocks, MAX_BLOCKS_OF_STAKE);
}

// A block takes a while from its stake to the chain. A payment with the same coin would be lost in between.
TEST_F(WalletStaking, KeepsPaymentsFromTheCoinThatItStakes)
{
    Grow(1);
    CCoinSelectionControl control;
    // A first search tells which coin would be staked. Its candidate ends with the statement,
    // which frees the coin for the payment made next.
    control.setChosenOutputs = {FindBlock()->block.vtx[1].vin[0].prevout};
    CWalletTx wtx, other;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee = 0;
    std::string strReason;
    const CWallet::Recipients recipients = {{maker.Script(), UNITS_PER_COIN}};
    ASSERT_TRUE(wallet->CreateTransaction(recipients, wtx, changeKey, nFee, strReason, {.pControl = &control}))
        << strReason;

    // Kept in a variable, the candidate goes on holding its coin. The test proves something only
    // if the same coin is found again, hence the check.
    auto candidate = FindBlock();
    ASSERT_TRUE(candidate && control.setChosenOutputs.contains(candidate->block.vtx[1].vin[0].prevout));
    EXPECT_FALSE(wallet->CreateTransaction(recipients, other, changeKey, nFee, strReason, {.pControl = &control}));
    // This payment was signed before the stake was found, so choosing coins can no longer stop it.
    // The commit has to look once more.
    EXPECT_FALSE(wallet->CommitTransaction(wtx, changeKey, strReason));
    EXPECT_NE(strReason.find("being staked"), std::string::npos) << strReason;
    // Ending the candidate gives the coin back, and the very same payment goes through.
    candidate.reset();
    ASSERT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason)) << strReason;

    chain->mempool.Clear(); // the payment is still on its way
    candidate = FindBlock();
    ASSERT_TRUE(candidate);
    // The pool knows nothing of the payment any more, so the staker must learn from the wallet
    // that the coin is taken.
    EXPECT_FALSE(control.setChosenOutputs.contains(candidate->block.vtx[1].vin[0].prevout));
}

TEST_F(WalletStaking, WaitsForTheEndOfAnImport)
{
    Grow(1);
    // Nothing but this flag differs between the two searches.
    chain->fImporting = true;
    EXPECT_FALSE(FindBlock());
    chain->fImporting = false;
    EXPECT_TRUE(FindBlock());
}

// The blocks that are there may come again.
TEST_F(WalletStaking, HoldsTheCoinsOfItsStakesWhileBlocksAreReadAnew)
{
    Grow(1);
    const COutPoint coin = Stake().vin[0].prevout;
    // Takes the block of the stake out of the chain, and with it the reason to hold the coin, as
    // the first check shows.
    Reorganise(1);
    LOCK(cs_main);
    LOCK(wallet->cs_wallet);
    EXPECT_FALSE(wallet->ledger.ListHeldCoins().contains(coin));
    // Sets one flag at a time and clears it again, so that either of them has to hold the coin
    // alone.
    for (std::atomic<bool>* const pReading : {&chain->fImporting, &chain->reindexing}) {
        *pReading = true;
        EXPECT_TRUE(wallet->ledger.ListHeldCoins().contains(coin));
        *pReading = false;
    }
}

// Raw transactions do not ask the wallet. This one comes while the block is being signed.
TEST_F(WalletStaking, DropsABlockWhoseCoinAPaymentHasSpent)
{
    struct CPeer : CMiningHooks
    {
        int GetPeerCount() const override { return 1; }
    } onePeer;
    // Gets in between the miner and the wallet's staker: it spends the staked coin just before the
    // signing and notes how the miner goes on. The miner works in the background while the test
    // polls, hence the atomics.
    struct CSlowStaker : CWalletStaker
    {
        CSlowStaker(CWallet& walletIn, CChainState& chainIn, const CTestBlockMaker& makerIn)
            : CWalletStaker(walletIn), chain(chainIn), maker(makerIn)
        {}
        bool SignBlock(CBlock& block) override
        {
            const COutPoint coin = block.vtx[1].vin[0].prevout;
            LOCK(cs_main);
            CValidationState state;
            // Goes straight to the pool, past the wallet, which would refuse. The output being
            // spent is looked up as of the block that the new one builds upon.
            fPaid =
                chain.AcceptToMemoryPool(state, maker.Pay(coin, maker.CoinsAt(block.hashPrevBlock).at(coin).txout), {});
            return CWalletStaker::SignBlock(block);
        }
        uint32_t GetStakeHashInterval() const override
        {
            // Being asked for the interval after the payment means that the miner has given up the
            // block and searches again. The method is const, so the flag is mutable.
            fDropped = fPaid.load(); // it looks for the next one
            return 1'000'000;
        }
        // Does not call the base: the mere call tells that the block was good enough to go out.
        void NoteOwnBlock(const CBlock&) override { fSent = true; }
        CChainState& chain;
        const CTestBlockMaker& maker;
        std::atomic<bool> fPaid = false, fSent = false;
        mutable std::atomic<bool> fDropped = false;
    };
    Grow(1);
    CSlowStaker slowStaker(*wallet, *chain, maker);
    // Declared after the staker, so it is destroyed first and does not outlive what it works with.
    CMiner busyMiner(*chain, onePeer);
    // Makes sure that there is a stake to be found. The clock then goes to its time, so that the
    // miner meets it too.
    ASSERT_TRUE(FindBlock());
    SetMockTime(GetTime() - 45); // when it was found
    busyMiner.StartStaking(slowStaker);
    // Waits for either outcome, at most 3'000 times 10 milliseconds, which is half a minute.
    for (int nTries = 0; nTries < 3'000 && !slowStaker.fDropped && !slowStaker.fSent; ++nTries)
        SleepMillis(10);
    EXPECT_TRUE(slowStaker.fDropped);
    EXPECT_FALSE(slowStaker.fSent);
    // The payment stays, the block is what gives way.
    EXPECT_EQ(chain->mempool.Count(), 1U);
}

// The coin is as old as it must be, then the chain loses two blocks, and gets others.
TEST_F(WalletStaking, OffersPaymentsAgainAfterAReorganisation)
{
    // As of those that tell peers of the new tip, which cannot wait for the wallet.
    struct CListener : CValidationInterface
    {
        explicit CListener(const std::vector<uint256>& relayedIn) : relayed(relayedIn) {}
        // Overwritten at each new tip, so in the end it tells how many payments had been relayed
        // when the last one was announced.
        void TipUpdated(const CBlockIndex*) override { nRelayedBefore = relayed.size(); }
        const std::vector<uint256>& relayed;
        size_t nRelayedBefore = 0;
    };
    const auto listener = std::make_shared<CListener>(walletHooks.relayed);
    signals.Register(listener);
    SetMockTime(chain->chainActive.Tip()->nTime);
    CCoinSelectionControl control;
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        // The coin of the least depth has only just become spendable. Without the two blocks it is
        // too young, and the payment leaves the pool until new blocks have made up for them.
        control.setChosenOutputs = {
            std::ranges::min(wallet->ledger.ListAvailableOutputs(), {}, &COutput::nDepth).GetOutPoint()};
    }
    CWalletTx wtx;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(wallet->CreateTransaction({{maker.Script(), UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason,
                                          {.pControl = &control}) &&
                wallet->CommitTransaction(wtx, changeKey, strReason))
        << strReason;
    Reorganise(2);
    EXPECT_TRUE(chain->mempool.Contains(wtx.GetHash()));
    // Once for the commit and once for the return after the reorganisation.
    EXPECT_EQ(walletHooks.relayed, std::vector<uint256>(2, wtx.GetHash())) << "peers have dropped it too";
    // At the last new tip only the commit had been relayed. The second offer came after the
    // listeners had heard of the tip, so it did not keep them waiting.
    EXPECT_EQ(listener->nRelayedBefore, 1U);
}

// Two outputs of one stake are one reward, and that of a masternode is not a stake's.
TEST_F(WalletStaking, SendsSharesOfEachRewardOnce)
{
    Grow(1);
    wallet->nStakeSplitThreshold = 0;
    // From here on, each further block makes the reward of one of these stakes mature.
    for (int i = 0; i < Params().GetCoinbaseMaturity(); ++i)
        Stake();
    EXPECT_FALSE(wallet->multiSend.Send()) << "to nobody";
    // Made-up key hashes, so the wallet does not own the addresses, and PaidTo sees nothing but
    // the shares.
    const std::string strFirst = CEncodedAddress(CKeyID(num160(uint64_t{1}))).ToBase58(),
                      strSecond = CEncodedAddress(CKeyID(num160(uint64_t{2}))).ToBase58();
    // Together 200 percent. The list is accepted, but nothing is sent from it.
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{strFirst, 100}, {strSecond, 100}}));
    ASSERT_TRUE(wallet->multiSend.Switch(true, true));
    Stake();
    EXPECT_EQ(chain->mempool.Count(), 0U) << "more than the reward";

    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{strFirst, 10}, {strSecond, 20}}));
    // With the switch for stakes off, the reward that matures now is not shared, and TakeSent has
    // nothing to tell.
    ASSERT_TRUE(wallet->multiSend.Switch(false, true));
    Stake();
    EXPECT_EQ(chain->mempool.Count(), 0U);
    EXPECT_FALSE(wallet->multiSend.TakeSent());
    ASSERT_TRUE(wallet->multiSend.Switch(true, true));
    Stake();
    // The stakes are split in two outputs, yet there is one payment, with the shares of one
    // reward.
    ASSERT_EQ(chain->mempool.Count(), 1U);
    EXPECT_EQ(PaidTo(strFirst), UNITS_PER_COIN / 10);
    EXPECT_GT(PaidTo(strSecond), UNITS_PER_COIN / 10);
    // The fee comes out of the last share: the first address gets its full tenth, the second at
    // least 500 less than its fifth.
    EXPECT_LE(PaidTo(strSecond), UNITS_PER_COIN / 5 - 500);
    EXPECT_FALSE(wallet->multiSend.Send()) << "at the same height again";
    EXPECT_TRUE(wallet->multiSend.TakeSent());
    // Asking takes the news away, so the user is told once of each sending.
    EXPECT_FALSE(wallet->multiSend.TakeSent()) << "twice";
    // The last height is in the file together with the list. Without it, a restart could share the
    // same reward again.
    Reopen();
    const CMultiSendSettings settings = wallet->multiSend.GetSettings();
    EXPECT_EQ(settings.nLastHeight, chain->GetChainHeight());
    EXPECT_EQ(settings.vEntries, CMultiSend::Entries({{strFirst, 10}, {strSecond, 20}}));
    EXPECT_TRUE(settings.fOnStake && settings.fOnMasternodeReward);
}

// The masternode is the user's, too. He gives away what he wants to of each reward, and no more.
TEST_F(WalletStaking, SendsTheWholeRewardOfEach)
{
    // Set before the stakes below, so that each block that matures later pays this wallet twice:
    // as staker and as masternode.
    miningHooks.masternode = BuildScriptForDestination(NewAddress());
    Grow(1);
    for (int i = 0; i < Params().GetCoinbaseMaturity(); ++i)
        Stake();
    const std::string strFriend = CEncodedAddress(CKeyID(num160(uint64_t{1}))).ToBase58();
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{strFriend, 100}}));
    // First the masternode's part alone, then the stake's, then both, which make up one coin.
    for (const auto& [fOnStake, fOnMasternodeReward, nEarned] :
         {std::tuple(false, true, CHooks::kReward), std::tuple(true, false, UNITS_PER_COIN - CHooks::kReward),
          std::tuple(true, true, UNITS_PER_COIN)}) {
        ASSERT_TRUE(wallet->multiSend.Switch(fOnStake, fOnMasternodeReward));
        Stake();
        // PaidTo reads the pool alone. The bounds hold because the payment of the round before has
        // left it for a block.
        EXPECT_LT(PaidTo(strFriend), nEarned);
        EXPECT_GT(PaidTo(strFriend), nEarned - 10'000) << "but for the fee";
    }
}

// After the next start, the rewards would go to others than the user was told.
TEST_F(WalletStaking, KeepsAListOfMultiSendThatItCannotReplace)
{
    const std::string strAddress = CEncodedAddress(CKeyID(num160(uint64_t{1}))).ToBase58();
    // The same address twice is allowed, and both entries stay, in their order.
    const CMultiSend::Entries before = {{strAddress, 10}, {strAddress, 20}};
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries(before));
    {
        // Writes fail until the end of this scope. The reopening below has a working disk again
        // and shows what the file has kept.
        const CFullDisk disk(0);
        EXPECT_FALSE(wallet->multiSend.ReplaceEntries({{strAddress, 30}}));
    }
    EXPECT_EQ(wallet->multiSend.GetSettings().vEntries, before);
    Reopen();
    EXPECT_EQ(wallet->multiSend.GetSettings().vEntries, before);
}

// Every coin belongs to an account: that of its address, or that of whoever has left it over. Who spends it is the
// account that the user has named, and for what the wallet sends by itself, that of the coin. Here the accounts are
// worked out so from all coins.
class WalletAccounts : public WalletStaking
{
protected:
    // Works out what each account has from the raw transactions, then from the wallet's own sums,
    // and demands the same. It returns early at the first difference, so callers wrap it in
    // ASSERT_NO_FATAL_FAILURE.
    void Compare()
    {
        std::vector<CTransaction> vtx;
        const int nMature = chain->GetChainHeight() - Params().GetCoinbaseMaturity();
        for (int nHeight = 1; nHeight <= chain->GetChainHeight(); ++nHeight) {
            const auto pblock = chain->ReadBlock(*chain->chainActive[nHeight]);
            std::ranges::copy_if(pblock->vtx, std::back_inserter(vtx), [&](const CTransaction& tx) {
                // Leaves out rewards that are not mature: at height 100 with a maturity of 10,
                // those of blocks 91 to 100. This skips the input of a young stake too, so the
                // staked coin counts for its owner as if it still lay there.
                return nHeight <= nMature || !(tx.IsCoinbaseTx() || tx.IsStakeTx());
            });
        }
        // The pool comes after the blocks, as the loop below must have seen an output before the
        // transaction that spends it.
        std::ranges::copy(Pooled(), std::back_inserter(vtx));

        std::map<std::string, CAmount> expected;
        std::map<COutPoint, CTxOut> outputs;
        for (const CTransaction& tx : vtx) {
            bool fSpends = false;
            // The account that PayFrom has noted, else that of the first coin spent, for what the
            // wallet sent by itself.
            const std::string strSender = senders.contains(tx.GetHash()) ? senders.at(tx.GetHash()) : OwnerOfFirst(tx);
            for (const CTxIn& txin : tx.vin)
                if (const auto spent = outputs.find(txin.prevout); spent != outputs.end() && IsOurs(spent->second)) {
                    expected[strSender] -= spent->second.nValue;
                    fSpends = true;
                }
            for (uint32_t n = 0; n < tx.vout.size(); ++n) {
                const CTxOut& txout = outputs[{tx.GetHash(), n}] = tx.vout[n];
                // In a stake, an output to another script than the first payee's is the
                // masternode's reward. It is income, not change, and belongs to the address that
                // gets it.
                const bool fEarned = tx.IsStakeTx() && txout.scriptPubKey != tx.vout[1].scriptPubKey;
                // Change is an own output without a name in a transaction that spends own coins:
                // it stays with the sender. Anything else goes to the account of its address.
                if (IsOurs(txout))
                    expected[fSpends && !fEarned && !IsNamed(txout) ? strSender : LabelOf(txout)] += txout.nValue;
            }
        }

        CAmount nSum = 0;
        for (const auto& [strAccount, nExpected] : expected) {
            CAmount nBalance = 0;
            LOCK(cs_main);
            LOCK(wallet->cs_wallet);
            for (const auto& [txid, wtx] : wallet->ledger.GetTransactions()) {
                CAmount nReceived, nSent, nFee;
                wtx.SumAccountAmounts(strAccount, nReceived, nSent, nFee, OWN_SPENDABLE);
                // A negative depth marks what the chain contradicts. Depth 0 still counts, as the
                // pool is in the expected sums as well.
                if (wtx.GetChainDepth() >= 0 && wtx.GetBlocksUntilMature() == 0)
                    nBalance += nReceived - nSent - nFee;
            }
            ASSERT_EQ(nBalance, nExpected) << strAccount;
            nSum += nBalance;
        }
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        for (const auto& [txid, wtx] : wallet->ledger.GetTransactions())
            if (wtx.IsStakeTx() && wtx.GetBlocksUntilMature() > 0)
                nSum += wtx.GetCredit(OWN_SPENDABLE) - wtx.GetDebit(OWN_SPENDABLE);
        ASSERT_EQ(nSum, wallet->GetBalance() + wallet->GetUnconfirmedBalance());
    }

    // Watched scripts do not count, which matters for the stranger's address in the test below.
    bool IsOurs(const CTxOut& txout) const { return IsMine(*wallet, txout.scriptPubKey) == OWN_SPENDABLE; }
    bool IsNamed(const CTxOut& txout) const
    {
        CTxDestination destination;
        return ExtractScriptDestination(txout.scriptPubKey, destination) &&
               wallet->addressBook.GetEntries().contains(destination);
    }
    std::string LabelOf(const CTxOut& txout) const
    {
        CTxDestination destination;
        return ExtractScriptDestination(txout.scriptPubKey, destination) ? wallet->addressBook.GetName(destination)
                                                                         : "";
    }
    std::string OwnerOfFirst(const CTransaction& tx) const
    {
        const CWalletTx* pSpent = wallet->ledger.GetWalletTx(tx.vin[0].prevout.hash);
        // Mined transactions have no earlier output, so they find nothing here and fall to the
        // account without a name.
        return pSpent ? LabelOf(pSpent->vout[tx.vin[0].prevout.n]) : "";
    }

    CTxDestination NamedAddress(const std::string& strAccount)
    {
        const CTxDestination address = NewAddress();
        EXPECT_TRUE(wallet->SetAddressBookEntry(address, strAccount, "receive"));
        return address;
    }
    void PayFrom(const std::string& strAccount, const CTxDestination& to, CAmount nAmount)
    {
        CWalletTx wtx;
        wtx.strFromAccount = strAccount;
        CPoolKeyReservation changeKey(*wallet);
        CAmount nFee = 0;
        std::string strReason;
        ASSERT_TRUE(
            wallet->CreateTransaction({{BuildScriptForDestination(to), nAmount}}, wtx, changeKey, nFee, strReason) &&
            wallet->CommitTransaction(wtx, changeKey, strReason))
            << strReason;
        // Noted after the commit, so a payment that failed leaves no entry.
        senders[wtx.GetHash()] = strAccount;
    }

    std::map<uint256, std::string> senders; // of what the user has sent
};

TEST_F(WalletAccounts, HaveWhatTheirCoinsAreWorth)
{
    Grow(1);
    const CTxDestination stranger = CKeyID(num160(uint64_t{1}));
    // A foreign one, an own one without a name, one with an account of its own, and one that
    // shares its account with a customer.
    const std::vector<CTxDestination> masternodes = {stranger, NewAddress(), NamedAddress("masternode"),
                                                     NamedAddress("customer 1")};
    const std::vector<std::string> accounts = {"", "staker", "customer 0", "customer 1"};
    CTxDestination staking;
    ASSERT_TRUE(ExtractScriptDestination(maker.Script(), staking));
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{CEncodedAddress(stranger).ToBase58(), 30}}));
    ASSERT_TRUE(wallet->multiSend.Switch(true, true) && wallet->SetAutoCombine(true, 10));
    const CTxDestination dusty = NamedAddress("customer 0");
    ASSERT_TRUE(wallet->AddWatchScript(BuildScriptForDestination(stranger)));

    for (int i = 0; i < 80; ++i) {
        // Also while the staking address has no name.
        if (i % 40 == 0) {
            // The name is there in rounds 0 to 19 and 40 to 59, and missing in the others.
            ASSERT_TRUE(wallet->SetAddressBookEntry(staking, "staker", "receive"));
        } else if (i % 40 == 20) {
            ASSERT_TRUE(wallet->DeleteAddressBookEntry(staking));
        }
        wallet->nStakeSplitThreshold = RandomBelow(2) ? 0 : 100'000;
        // About one block in four has no masternode to pay.
        miningHooks.masternode =
            RandomBelow(4) ? BuildScriptForDestination(masternodes[RandomBelow(masternodes.size())]) : CScript();
        const std::string& strFrom = accounts[RandomBelow(accounts.size())];
        const CAmount nLarge = UNITS_PER_COIN * static_cast<CAmount>(1 + RandomBelow(9'000));
        switch (RandomBelow(6)) {
        case 0:
            ASSERT_NO_FATAL_FAILURE(PayFrom(strFrom, stranger, nLarge));
            break;
        case 1:
            ASSERT_NO_FATAL_FAILURE(PayFrom(strFrom, NamedAddress("customer 1"), nLarge));
            break;
        case 2:
            // An own address without a name looks just like change, so the money stays with the
            // account that sent it.
            ASSERT_NO_FATAL_FAILURE(PayFrom(strFrom, NewAddress(), nLarge));
            break;
        case 3:
            // Coins of 4 gather at one address until the wallet combines them by itself: three of
            // them make 12, which is more than the 10 set above.
            ASSERT_NO_FATAL_FAILURE(PayFrom(strFrom, dusty, 4 * UNITS_PER_COIN));
            break;
        default:
            break;
        }
        Stake();
        ASSERT_NO_FATAL_FAILURE(Compare()) << i;
    }
}

TEST_F(WalletStaking, CombinesDustWhenThereIsEnough)
{
    // Three coins of 4 make 12 and reach the threshold of 10, two make 8 and do not, and one alone
    // has nothing to be combined with. The shared address has 12 as well, but others own its coins
    // too.
    const CTxDestination enough = NewAddress(), little = NewAddress(), single = NewAddress(), shared = NewAddress();
    ASSERT_TRUE(wallet->AddMultiSigScript(BuildScriptForDestination(shared)));
    Give({enough, enough, enough, little, little, single, shared, shared, shared}, 4 * UNITS_PER_COIN);
    SetMockTime(chain->chainActive.Tip()->nTime);
    wallet->nCombineThreshold = 10;
    wallet->AutoCombineDust();

    ASSERT_EQ(chain->mempool.Count(), 1U);
    const CTransaction tx = Pooled()[0];
    EXPECT_EQ(tx.vin.size(), 3U);
    ASSERT_EQ(tx.vout.size(), 1U);
    EXPECT_EQ(tx.vout[0].scriptPubKey, BuildScriptForDestination(enough));
    EXPECT_GT(tx.vout[0].nValue, 12 * UNITS_PER_COIN - 100'000);

    // Whose coins they are stays clear when their address changes hands, and to a backup that did not send this.
    ASSERT_TRUE(wallet->SetAddressBookEntry(enough, "customer", "receive"));
    for (const bool fBackup : {false, true}) {
        if (fBackup) {
            // Forgets the payment and hears of it anew, as a backup would: the wallet then has to
            // tell the account from the coins alone.
            ASSERT_TRUE(wallet->EraseWalletTx(tx.GetHash()));
            wallet->TransactionSynced(tx, nullptr);
        }
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        CAmount nReceived, nSent, nFee;
        wallet->ledger.GetWalletTx(tx.GetHash())->SumAccountAmounts("customer", nReceived, nSent, nFee, OWN_SPENDABLE);
        // The account has paid itself, so it is poorer by nothing but the fee.
        EXPECT_EQ(nSent, nReceived);
        EXPECT_GT(nFee, 0);
    }

    chain->mempool.Clear();
    // A tip that is 301 seconds old already counts as being behind. The pool was emptied first, so
    // that a new payment would show.
    SetMockTime(chain->chainActive.Tip()->nTime + 301);
    wallet->AutoCombineDust();
    EXPECT_EQ(chain->mempool.Count(), 0U) << "while it catches up";
}

TEST_F(WalletStaking, CombinesLittleDustOnlyForFree)
{
    const CTxDestination address = NewAddress();
    // Together 800, short of the threshold of 1'000, so they are left alone as long as combining
    // costs a fee.
    Give({address, address}, 400 * UNITS_PER_COIN);
    SetMockTime(chain->chainActive.Tip()->nTime);
    wallet->nCombineThreshold = 1'000;
    wallet->AutoCombineDust();
    EXPECT_EQ(chain->mempool.Count(), 0U);
    wallet->settings.fSendFreeTransactions = true;
    wallet->AutoCombineDust();
    ASSERT_EQ(chain->mempool.Count(), 1U);
    // Exactly what went in: no fee was taken.
    EXPECT_EQ(Pooled()[0].GetValueOut(), 800 * UNITS_PER_COIN);
}

// One key signs a block: a coin that takes a script cannot stake.
TEST_F(WalletStaking, StakesCoinsAtAddressesOfItsKeys)
{
    CPubKey pubkey;
    {
        LOCK(wallet->cs_wallet);
        ASSERT_TRUE(wallet->keyPool.DrawKeyFromPool(pubkey));
    }
    // The script needs the very key of the plain address. The wallet can sign for both coins, and
    // only the form of the output differs.
    const CScript redeemScript = BuildMultisigScript(1, std::vector{pubkey});
    ASSERT_TRUE(wallet->AddCScript(redeemScript));
    const CTxDestination address = pubkey.GetID(), shared = CScriptID(redeemScript);
    Give({address, shared}, 12'000 * UNITS_PER_COIN);
    Grow(70); // until they are old enough

    std::map<CTxDestination, COutPoint> coins;
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        for (const auto& [destination, outputs] : wallet->ledger.ListAvailableOutputsByAddress(true, 0))
            for (const COutput& output : outputs)
                if (destination == address || destination == shared)
                    coins[destination] = output.GetOutPoint();
                else
                    wallet->LockCoin(output.GetOutPoint());
    }
    // Both coins are available, so the one behind the script is not passed over for being unknown
    // to the wallet.
    ASSERT_EQ(coins.size(), 2U);
    auto candidate = FindBlock();
    ASSERT_TRUE(candidate);
    EXPECT_EQ(candidate->block.vtx[1].vin[0].prevout, coins[address]);
    candidate.reset(); // its coin is free again

    // Lets the list of candidates count as outdated at once, so that each search sees the locks as
    // they are.
    wallet->nStakeCandidateRefreshSeconds = -1;
    const auto findAnyStake = [&] {
        // An easy target, so that the outcome depends on which coins may stake and not on luck.
        return staker->FindStake(*chain->chainActive.Tip(), 0x207fffff, static_cast<uint32_t>(GetTime()));
    };
    EXPECT_TRUE(findAnyStake());
    wallet->LockCoin(coins[address]);
    // The coin behind the script is the last one left, and it does not stake even so.
    EXPECT_FALSE(findAnyStake());
}

} // namespace
