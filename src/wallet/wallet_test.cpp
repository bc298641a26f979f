/*
 * Runs a wallet on a small test chain and checks its books, its file and its payments, above all
 * when something fails or the chain changes. The usual course is to change something, look at the
 * wallet in memory, then Reopen it and look again, so that the file has to give the same answer.
 * Failures come from CFullDisk, from the write and sync hooks of Berkeley DB and from signal
 * handlers that throw. The hooks are global to the process, so each test that sets one sets it
 * back to null. WalletPaying splits a payment into making and sending, which lets tests act in
 * between.
 */
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "foundation/random.h"
#include "support/data_directory.h"
#include "support/full_disk.h"
#include "support/wallet_chain.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <db_cxx.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <functional>
#include <stdexcept>

namespace {

// The data directory comes before the chain and wallet that live in it, and so it is destroyed
// after them.
class Wallet : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    // Tests that expect a stored height of 40 mean this tip, from before they have done anything.
    Wallet() : CTestWalletChain(path()) { Grow(40); }

    // From which block on the next start looks for transactions.
    int StoredHeight(const std::string& strFile = kFile)
    {
        LOCK(wallet->cs_wallet);
        CBlockLocator locator;
        // Reads the file itself, not what the wallet remembers, as this is what the next start
        // will see.
        EXPECT_TRUE(CWalletDB(*environment, strFile).ReadBestBlock(locator));
        // If the stored block has left the chain, this is the height of the last block that both
        // branches share.
        return chain->FindLocatorFork(locator)->nHeight;
    }
};

TEST_F(Wallet, ReceivesPaysAndRemembers)
{
    Receive(5 * UNITS_PER_COIN);
    Receive(7 * UNITS_PER_COIN);
    EXPECT_EQ(wallet->GetBalance(), 12 * UNITS_PER_COIN);

    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(Pay(6 * UNITS_PER_COIN, nFee, strReason)) << strReason;
    EXPECT_GT(nFee, 0);
    // Until it confirms, the change counts as unconfirmed, so only the sum of both is certain: 12
    // less 6 less the fee.
    EXPECT_EQ(wallet->GetBalance() + wallet->GetUnconfirmedBalance(), 6 * UNITS_PER_COIN - nFee);
    Confirm();
    EXPECT_EQ(wallet->GetBalance(), 6 * UNITS_PER_COIN - nFee);
    // What is left is 6 less the first fee, so another 6 cannot be paid even before a new fee.
    EXPECT_FALSE(Pay(6 * UNITS_PER_COIN, nFee, strReason));
    EXPECT_EQ(strReason, "Insufficient funds.");

    const CAmount nBalance = wallet->GetBalance();
    Reopen();
    EXPECT_EQ(wallet->GetBalance(), nBalance);
    // Two receipts and one payment. The refused one has left nothing behind.
    EXPECT_EQ(wallet->ledger.GetTransactions().size(), 3U);
}

TEST_F(Wallet, CountsItsMoneyAnewWhenAnythingHasChanged)
{
    Receive(5 * UNITS_PER_COIN);
    const auto balances = [this] {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        return std::pair(wallet->GetBalance() / UNITS_PER_COIN,
                         wallet->ledger.GetBalances().own.locked / UNITS_PER_COIN);
    };
    EXPECT_EQ(balances(), std::pair(CAmount(5), CAmount(0)));
    // The wallet has a single transaction so far. Its own output is the one at index 1, which
    // ReceiveCoin relies on as well.
    const COutPoint out(wallet->ledger.GetTransactions().begin()->first, 1);
    wallet->LockCoin(out);
    EXPECT_EQ(balances().second, 5);
    wallet->UnlockCoin(out);
    EXPECT_EQ(balances().second, 0);
    Receive(2 * UNITS_PER_COIN);
    EXPECT_EQ(balances().first, 7);
    // The block with the 2 coins goes, so the 7 must fall back to 5.
    Reorganise(1);
    EXPECT_EQ(balances().first, 5);

    // A payment that only the clock makes final.
    CMutableTransaction tx;
    tx.nLockTime = static_cast<uint32_t>(GetTime() + 1'000);
    // The sequence of 0 keeps the lock time in force. With the highest one, the transaction would
    // be final whatever the clock says.
    tx.vin.emplace_back(COutPoint(uint256(1), 0), CScript(), 0);
    tx.vout.emplace_back(3 * UNITS_PER_COIN, BuildScriptForDestination(NewAddress()));
    const CAmount nBefore = wallet->GetUnconfirmedBalance();
    ASSERT_TRUE(wallet->AddToWallet(CWalletTx(CTransaction(tx))));
    EXPECT_EQ(wallet->GetUnconfirmedBalance(), nBefore + 3 * UNITS_PER_COIN);
    SetMockTime(tx.nLockTime + 1);
    // Neither the wallet nor the chain has changed since the last count, only the time. A balance
    // kept from before would still show the 3 coins.
    EXPECT_EQ(wallet->GetUnconfirmedBalance(), nBefore);
}

TEST_F(Wallet, EndsTheProgressOfARescanThatFails)
{
    Receive(5 * UNITS_PER_COIN);
    wallet->AddWatchScript(CScript() << OP_1); // so that no block is too old
    int nPercent = -1;
    wallet->ShowProgress.connect([&](const std::string&, int n) { nPercent = n; });
    // Throws at the first transaction that the rescan finds, which is the receipt from above.
    wallet->NotifyTransactionChanged.connect(
        [&](CWallet*, const uint256&, ChangeType) { throw std::runtime_error("no memory"); });
    EXPECT_THROW(wallet->RescanFromBlock(chain->chainActive.Genesis(), true), std::runtime_error);
    // The exception passes through the rescan, and the final 100 has to be sent on its way out.
    EXPECT_EQ(nPercent, 100) << "a window would wait for ever";
}

TEST_F(Wallet, NamesTheCollateralWhenOtherCoinsDoNotSuffice)
{
    CWalletTx wtx;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee = 0;
    std::string strReason;
    // The wallet has no coins at all, so the payment fails in any case. What the restriction
    // changes is the reason given.
    EXPECT_FALSE(wallet->CreateTransaction({{maker.Script(), UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason,
                                           {.type = OUTPUTS_NOT_COLLATERAL}));
    EXPECT_EQ(strReason, "Unable to locate enough funds for this transaction that are not equal 25000 VRX.");
}

TEST_F(Wallet, NeverGivesOutAnAddressTwice)
{
    std::set<CTxDestination> addresses;
    for (int nRound = 0; nRound < 4; ++nRound) {
        // The set tells a repeated address by a failed insert. In all, 28 addresses are drawn over
        // four rounds.
        for (int i = 0; i < 7; ++i)
            EXPECT_TRUE(addresses.insert(NewAddress()).second);
        // After each round the file alone knows which keys are used up. The loop below also makes
        // sure that none of the earlier keys was lost.
        Reopen();
        for (const CTxDestination& address : addresses)
            EXPECT_EQ(IsMine(*wallet, address), OWN_SPENDABLE);
    }
}

// Else a new customer would count as having paid what the old one paid.
TEST_F(Wallet, GivesOutNoAddressThatWasPaidSinceItsBackup)
{
    SetMockTime(chain->GetTip()->nTime);
    wallet->settings.nKeyPoolSize = 7;
    ASSERT_TRUE(wallet->keyPool.TopUpKeyPool() && wallet->EncryptWallet("right"));
    const boost::filesystem::path file = environment->PathOf(kFile);
    std::string strBackup;
    // Brings everything into the wallet's file before it is copied, so that the copy is whole.
    environment->Flush(true);
    ASSERT_TRUE(ReadWholeFile(file, strBackup) && wallet->UnlockWithPassphrase("right"));
    std::vector<CTxDestination> addresses;
    // The backup's pool holds all eight of these keys, for the last of them is expected from it at
    // the end.
    for (int i = 0; i < 8; ++i)
        addresses.push_back(NewAddress());
    // Pays the second address and not the first, which must be passed over later all the same
    // because it is older.
    Give({addresses[1]}, UNITS_PER_COIN);

    signals.Unregister(wallet.get());
    wallet.reset();
    // The old wallet is gone and its data written out, so nothing overwrites the backup that is
    // put in place now.
    environment->Flush(true);
    ASSERT_TRUE(WriteWholeFile(file, strBackup));
    wallet = Open();
    // Locked, the wallet cannot make new keys. The scan has to strike out the used ones from the
    // pool as it is.
    ASSERT_TRUE(wallet->IsLocked() && wallet->RescanFromBlock(chain->chainActive.Genesis(), true));
    {
        CPoolKeyReservation onLoan(*wallet);
        CPubKey pubkey;
        ASSERT_TRUE(onLoan.Reserve(pubkey));
        EXPECT_EQ(CTxDestination(pubkey.GetID()), addresses[2]) << "nobody has paid it, nor any after it";
        // The key is paid while it is on loan. When the loan ends with this scope, the key must
        // not go back among those on offer.
        Give({addresses[2]}, UNITS_PER_COIN);
    }
    // Takes back the block with that payment. A key that was paid once stays used, so the next one
    // is addresses[3].
    Reorganise(1);
    EXPECT_EQ(NewAddress(), addresses[3]);

    // As files have it that came back before.
    CPubKey paid;
    ASSERT_TRUE(wallet->FindPubKey(std::get<CKeyID>(addresses[1]), paid));
    // Puts a key that has been paid back into the pool's records under the first number. Loading
    // has to pass over it, and the next new address is addresses[4].
    ASSERT_TRUE(CWalletDB(*environment, kFile).WritePool(1, CPoolKeyRecord(paid)));
    Reopen();
    EXPECT_EQ(NewAddress(), addresses[4]);

    // The user himself may pay them, too. The change goes to the one before.
    CAmount nFee;
    std::string strReason;
    ASSERT_TRUE(wallet->UnlockWithPassphrase("right"));
    ASSERT_TRUE(Pay(*wallet, BuildScriptForDestination(addresses[6]), UNITS_PER_COIN / 2, nFee, strReason))
        << strReason;
    // The change took addresses[5] and the payment went to addresses[6].
    EXPECT_EQ(NewAddress(), addresses[7]);
}

TEST_F(Wallet, HidesItsKeysBehindThePassphrase)
{
    EXPECT_FALSE(wallet->EncryptWallet("right")) << "there is no key yet";
    CPoolKeyReservation loan(*wallet);
    CPubKey pubkeyOld, pubkeyNew;
    // Out on loan while the wallet is encrypted, so it is not in the pool when the old keys are
    // replaced there.
    ASSERT_TRUE(loan.Reserve(pubkeyOld));
    Receive(5 * UNITS_PER_COIN);
    ASSERT_TRUE(wallet->EncryptWallet("right"));
    EXPECT_TRUE(wallet->IsLocked());
    // Comes back too late: the key was once stored in the clear, so it must not be handed out
    // again.
    loan.Return();
    ASSERT_TRUE(wallet->keyPool.DrawKeyFromPool(pubkeyNew));
    EXPECT_NE(pubkeyNew, pubkeyOld) << "which old copies of the file show";
    CAmount nFee;
    std::string strReason;
    EXPECT_FALSE(Pay(UNITS_PER_COIN, nFee, strReason));
    // A locked wallet can still count its money, as it needs no private keys for that.
    EXPECT_EQ(wallet->GetBalance(), 5 * UNITS_PER_COIN);

    Reopen();
    EXPECT_TRUE(wallet->IsLocked());
    EXPECT_FALSE(wallet->UnlockWithPassphrase("wrong"));
    // The second argument opens the wallet for staking alone.
    ASSERT_TRUE(wallet->UnlockWithPassphrase("right", true));
    EXPECT_FALSE(wallet->UnlockWithPassphrase("wrong", false)) << "open for staking is not open for everything";
    // The failed attempt must not widen what the wallet is open for.
    EXPECT_TRUE(wallet->fWalletUnlockStakingOnly);
    ASSERT_TRUE(wallet->ChangePassphrase("right", "new"));
    // Without the second argument the wallet is open for payments, too, as the next line shows.
    ASSERT_TRUE(wallet->UnlockWithPassphrase("new"));
    EXPECT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason;
}

TEST_F(Wallet, LetsNobodyUnlockItHalfwayThroughLocking)
{
    wallet->GenerateNewKey();
    ASSERT_TRUE(wallet->EncryptWallet("right"));
    ASSERT_TRUE(wallet->UnlockWithPassphrase("right", true));
    bool fHeld = false;
    // The handler runs in the midst of LockWallet and notes whether cs_wallet is held at that
    // moment. If it were free, another thread could unlock the wallet before the locking is
    // complete.
    wallet->KeyStoreStatusChanged.connect([&](CCryptoKeyStore*) { fHeld = wallet->cs_wallet.IsHeld(); });
    wallet->LockWallet();
    EXPECT_TRUE(fHeld) << "it would be open for spending";
}

// The user is told so and pays again: if the first payment came back at the next start, both would go out.
TEST_F(Wallet, ForgetsAPaymentThatThePoolRefuses)
{
    Receive(5 * UNITS_PER_COIN);
    CWalletTx wtx;
    CPoolKeyReservation changeKey(*wallet);
    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(wallet->CreateTransaction({{maker.Script(), UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason));
    CMutableTransaction spoiled(wtx);
    // Replaces the signature, so the pool refuses the transaction. Its hash changes with it, and
    // the wallet gets to see only this form.
    spoiled.vin[0].scriptSig = CScript() << OP_1;
    wtx.SetTransaction(CTransaction(spoiled));
    EXPECT_FALSE(wallet->CommitTransaction(wtx, changeKey, strReason));
    EXPECT_NE(strReason, "");
    // An amount of 1 can be put into a transaction, and is then refused by the commit as dust: a
    // second way to fail, after the signature.
    ASSERT_TRUE(wallet->CreateTransaction({{maker.Script(), 1}}, wtx, changeKey, nFee, strReason));
    EXPECT_FALSE(wallet->CommitTransaction(wtx, changeKey, strReason));
    EXPECT_EQ(strReason, "dust");
    changeKey.Return(); // the wallet that has lent it ends
    // Reopening is the loop's step, so the first round looks at the memory and the second at the
    // file.
    for (int i = 0; i < 2; ++i, Reopen()) {
        EXPECT_EQ(wallet->ledger.GetWalletTx(wtx.GetHash()), nullptr);
        EXPECT_EQ(wallet->GetBalance(), 5 * UNITS_PER_COIN);
    }
    // Needs most of the one coin, which shows that neither refused payment still holds it.
    EXPECT_TRUE(Pay(4 * UNITS_PER_COIN, nFee, strReason)) << strReason;
}

// After a restart the pool is empty. A payment is refused while it lacks the one that it builds upon.
TEST_F(Wallet, OffersPaymentsAgainInTheirOrder)
{
    Receive(5 * UNITS_PER_COIN);
    // There is one coin to begin with, so each payment spends the change of the one before, and
    // ten of them form a chain.
    for (int i = 0; i < 10; ++i) {
        wallet->settings.fSpendZeroConfChange = true;
        CAmount nFee = 0;
        std::string strReason;
        ASSERT_TRUE(Pay(UNITS_PER_COIN / 10, nFee, strReason)) << strReason;
    }
    chain->mempool.Clear();
    Reopen();
    // Transactions are kept by their hash, which says nothing of their order. Offered in that
    // order, a payment could come before its parent and be refused.
    wallet->ResubmitUnconfirmedToMempool();
    EXPECT_EQ(chain->mempool.Count(), 10U);
}

// Lets a test make a payment, change the world, and send it afterwards. All drafts share one
// change key.
class WalletPaying : public Wallet
{
protected:
    // Signed, and not sent yet.
    CWalletTx Draft(const std::set<COutPoint>& coins, CAmount nAmount, const std::string& strAccount = "")
    {
        CWalletTx wtx;
        wtx.strFromAccount = strAccount;
        CCoinSelectionControl control;
        // An empty set leaves the choice to the wallet.
        control.setChosenOutputs = coins;
        CAmount nFee = 0;
        std::string strReason;
        EXPECT_TRUE(wallet->CreateTransaction({{maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason,
                                              {.pControl = &control}))
            << strReason;
        return wtx;
    }
    // Takes a copy, so that a const draft can be sent and its hash asked for later.
    void Send(CWalletTx wtx)
    {
        std::string strReason;
        EXPECT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason)) << strReason;
    }
    COutPoint ReceiveCoin(CAmount nAmount)
    {
        const CTxDestination address = NewAddress();
        Give({address}, nAmount);
        // The payment is the last transaction of the newest block, and the new address gets its
        // output at index 1.
        const CTransaction tx = chain->ReadBlock(*chain->chainActive.Tip())->vtx.back();
        return {tx.GetHash(), 1};
    }
    // Tries out a payment without sending it. An empty answer means that it could have been made,
    // so tests also use this to see how much is free.
    std::string WhyNot(CAmount nAmount)
    {
        CWalletTx wtx;
        CAmount nFee = 0;
        std::string strReason;
        wallet->CreateTransaction({{maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason);
        return strReason;
    }

    // Belongs to the wallet that is open when the test starts. As a member of the derived class it
    // ends before that wallet does.
    CPoolKeyReservation changeKey{*wallet};
};

// The pool forgets it at a restart. Whoever spends its coins then takes it back.
TEST_F(WalletPaying, HoldsTheCoinsOfAPaymentOnItsWay)
{
    ReceiveCoin(5 * UNITS_PER_COIN);
    Send(Draft({}, UNITS_PER_COIN));
    // The payment stays in the wallet, but nobody would mine it now.
    chain->mempool.Clear();
    const std::string strHeld = WhyNot(UNITS_PER_COIN);
    EXPECT_TRUE(strHeld.starts_with("Insufficient funds. Other coins are held by payments")) << strHeld;
    // More than the 5 coins there are, held or not, so a hint at other payments would mislead.
    EXPECT_EQ(WhyNot(6 * UNITS_PER_COIN), "Insufficient funds.");
    // A payment that is in no pool does not lower the balance, although its coin is held.
    EXPECT_EQ(wallet->GetBalance(), 5 * UNITS_PER_COIN);
    wallet->ResubmitUnconfirmedToMempool();
    EXPECT_EQ(chain->mempool.Count(), 1U);
}

TEST_F(WalletPaying, FreesTheCoinsOfAPaymentThatABlockContradicts)
{
    wallet->settings.fSpendZeroConfChange = true;
    const COutPoint first = ReceiveCoin(5 * UNITS_PER_COIN), second = ReceiveCoin(5 * UNITS_PER_COIN);
    ReceiveCoin(5 * UNITS_PER_COIN);
    // Made before the other payments and kept back: it spends the first coin, too.
    const CWalletTx rival = Draft({first}, UNITS_PER_COIN);
    Send(Draft({first, second}, 8 * UNITS_PER_COIN));
    // Takes the third coin of 5 and the change of nearly 2, so it depends on the payment before
    // it.
    Send(Draft({}, 6 * UNITS_PER_COIN)); // with the change of the one before
    EXPECT_EQ(chain->mempool.Count(), 2U);
    chain->mempool.Clear();
    EXPECT_NE(WhyNot(UNITS_PER_COIN), "");
    // The block takes the first coin. That contradicts the payment of 8, and through its change
    // the payment of 6.
    Add(maker.Make(Tip(), {rival}));
    // Free again are the second and the third coin with 5 each, and the rival's change of nearly
    // 4: almost 14, enough for 13 and a fee.
    EXPECT_EQ(WhyNot(13 * UNITS_PER_COIN), "");
}

// Somebody pays us, we spend that, and then his payment is replaced in the chain by one that is not for us.
TEST_F(WalletPaying, FreesTheCoinsOfAPaymentWhoseMoneyIsGone)
{
    ReceiveCoin(5 * UNITS_PER_COIN);
    const uint256 hashFork = Tip();
    ReceiveCoin(3 * UNITS_PER_COIN);
    // The coin with which the payer has paid us. Spending it otherwise on another branch makes his
    // payment impossible.
    const COutPoint spent = chain->ReadBlock(*chain->chainActive.Tip())->vtx.back().vin[0].prevout;
    // Needs both coins, the 5 that will stay and the 3 that will go.
    Send(Draft({}, 7 * UNITS_PER_COIN));
    ++maker.nSeed;
    const auto replaced = maker.Make(hashFork, {maker.Pay(spent, maker.CoinsAt(hashFork).at(spent).txout)});
    Add(replaced);
    // The second block makes the new branch longer than the one with the 3 coins, and the chain
    // changes over.
    Add(maker.Make(replaced->GetHash()));
    EXPECT_EQ(wallet->GetBalance(), 5 * UNITS_PER_COIN);
    // The payment of 7 can no longer come true, so it must let go of the 5 coins that it had used
    // beside the lost ones.
    EXPECT_EQ(WhyNot(4 * UNITS_PER_COIN), "");
}

// Peers ask the pool what it holds at any time.
TEST_F(WalletPaying, ShowsNobodyAPaymentThatItCannotWrite)
{
    struct CListener : CValidationInterface
    {
        void TransactionSynced(const CTransaction&, const CBlock*) override { ++nSeen; }
        int nSeen = 0;
    };
    const auto listener = std::make_shared<CListener>();
    ReceiveCoin(5 * UNITS_PER_COIN);
    CWalletTx wtx = Draft({}, UNITS_PER_COIN);
    // Registered after the receipt, so it counts nothing but what the commits announce.
    signals.Register(listener);
    std::string strReason;
    {
        const CFullDisk disk(0);
        EXPECT_FALSE(wallet->CommitTransaction(wtx, changeKey, strReason));
    }
    EXPECT_NE(strReason.find("cannot be written"), std::string::npos) << strReason;
    // The write comes before the pool, the listeners and the peers. When it fails, nobody has
    // heard of the payment.
    EXPECT_EQ(listener->nSeen, 0);
    EXPECT_TRUE(walletHooks.relayed.empty());
    // The same payment again, now with a working disk: the failure has left nothing that stands in
    // its way.
    EXPECT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason)) << strReason;
    EXPECT_EQ(listener->nSeen, 1);
}

// Called failed, a payment is made again: only one of the two may go out.
TEST_F(WalletPaying, SendsOrForgetsAPaymentWhenSomethingFails)
{
    ReceiveCoin(5 * UNITS_PER_COIN);
    CWalletTx wtx = Draft({}, UNITS_PER_COIN);
    std::string strReason;
    chainHooks.fFailing = true;
    // The failure leaves as an exception, so the caller takes the payment for failed.
    EXPECT_THROW(wallet->CommitTransaction(wtx, changeKey, strReason), std::runtime_error);
    chainHooks.fFailing = false;
    wallet->ResubmitUnconfirmedToMempool();
    // Had the wallet kept it, offering its payments again would have brought it into the pool.
    EXPECT_EQ(chain->mempool.Count(), 0U);

    // Now the failure comes from a listener, when the payment can no longer be called back. The
    // commit has to report success, or the user would pay twice.
    wallet->NotifyTransactionChanged.connect(
        [](CWallet*, const uint256&, ChangeType) { throw std::runtime_error("no memory"); });
    EXPECT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason)) << strReason;
    EXPECT_EQ(chain->mempool.Count(), 1U);
    EXPECT_EQ(walletHooks.relayed.size(), 1U);
}

// They tell from which account it was paid, and what the user wrote.
TEST_F(WalletPaying, KeepsTheNotesOfEachPaymentForACoin)
{
    const COutPoint coin = ReceiveCoin(5 * UNITS_PER_COIN);
    // Both spend the same coin, so at most one of them can ever confirm, but each has an account
    // of its own.
    const CWalletTx first = Draft({coin}, UNITS_PER_COIN, "shop"), second = Draft({coin}, 2 * UNITS_PER_COIN, "house");
    Send(first);
    // Makes room in the pool, which would refuse the second payment for the coin.
    chain->mempool.Clear();
    Send(second);
    // First in memory, then from the file.
    for (int i = 0; i < 2; ++i, Reopen()) {
        EXPECT_EQ(wallet->ledger.GetWalletTx(first.GetHash())->strFromAccount, "shop");
        EXPECT_EQ(wallet->ledger.GetWalletTx(second.GetHash())->strFromAccount, "house");
    }
}

TEST_F(Wallet, PaysWithTheChosenCoinsFirst)
{
    for (int i = 0; i < 5; ++i)
        Receive(UNITS_PER_COIN);
    const COutPoint chosen = [this] {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        return wallet->ledger.ListAvailableOutputs().back().GetOutPoint();
    }();
    CCoinSelectionControl control;
    control.setChosenOutputs = {chosen};
    const auto inputsFor = [&](CAmount nAmount) {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*wallet);
        CAmount nFee = 0;
        std::string strReason;
        wallet->CreateTransaction({{maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason, {.pControl = &control});
        // Either nothing could be made, or the chosen coin is in it, and not twice.
        EXPECT_TRUE(wtx.vin.empty() || std::ranges::count(wtx.vin, chosen, &CTxIn::prevout) == 1);
        return wtx.vin.size();
    };
    EXPECT_EQ(inputsFor(UNITS_PER_COIN / 2), 1U);
    // The chosen coin is worth 1 and others may not be added, so 1.5 cannot be paid.
    EXPECT_EQ(inputsFor(UNITS_PER_COIN * 3 / 2), 0U);
    control.fAllowUnselected = true;
    EXPECT_EQ(inputsFor(UNITS_PER_COIN / 2), 1U);
    // Now one more coin joins the chosen one: 2 are enough for 1.5 and the fee.
    EXPECT_EQ(inputsFor(UNITS_PER_COIN * 3 / 2), 2U);
}

// Many small coins are enough for the payment alone, and a single one for the fee that they would need.
TEST_F(Wallet, PaysNoFeeForCoinsThatItLeavesAlone)
{
    // 200 coins of a tenth make exactly the 20 that are paid below. They leave nothing for their
    // own fee, and only the coin of 30 could cover that.
    Give(std::vector<CTxDestination>(200, NewAddress()), UNITS_PER_COIN / 10);
    Receive(30 * UNITS_PER_COIN);
    const CAmount nBalance = wallet->GetBalance();
    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(Pay(20 * UNITS_PER_COIN, nFee, strReason)) << strReason;
    EXPECT_EQ(Pooled()[0].vin.size(), 1U);
    // Rules out a fee that was reckoned for the 200 inputs and kept when they were dropped.
    EXPECT_LT(nFee, 5'000);
    EXPECT_EQ(wallet->GetBalance() + wallet->GetUnconfirmedBalance(), nBalance - 20 * UNITS_PER_COIN - nFee);
}

// The wallet is told of the newest blocks alone.
void CatchUp(const CChainState& chain)
{
    // With the clock at the time of the tip, the chain no longer counts as being behind. The tests
    // on waiting for the disk depend on which of the two it is.
    SetMockTime(chain.GetTip()->nTime);
    EXPECT_FALSE(chain.IsInitialSync());
}

// Each time that the wallet waits for the disk, everybody waits for the chain.
TEST_F(Wallet, WaitsForTheDiskOnceForAllPaymentsOfABlock)
{
    CatchUp(*chain);
    // Static, because the hook is a plain function pointer and its lambda can capture nothing.
    static std::atomic<int> nSyncs;
    const auto countSyncs = [this](size_t nPayments) {
        const CScript script = BuildScriptForDestination(NewAddress());
        std::vector<CTransaction> vtx;
        for (size_t i = 0; i < nPayments; ++i) {
            // The index gives each payment a coin of its own, so that they can all stand in one
            // block.
            const auto [prevout, coin] = maker.MatureCoin(Tip(), i);
            CMutableTransaction tx(maker.Pay(prevout, coin.txout));
            tx.vout[0].scriptPubKey = script;
            // Changing the output has made the first signature worthless, so the transaction is
            // signed again.
            vtx.push_back(maker.Sign(tx, coin.txout));
        }
        const auto pblock = maker.Make(Tip(), vtx);
        // Set back after the block is made, so that only its way into the chain and the wallet is
        // counted.
        nSyncs = 0;
        Add(pblock);
        EXPECT_TRUE(wallet->ledger.GetWalletTx(vtx.back().GetHash()));
        return nSyncs.load();
    };
    db_env_set_func_fsync([](int descriptor) {
        // Counts, and then does the real work, so the database behaves as usual.
        ++nSyncs;
        return fsync(descriptor);
    });
    const int nForOne = countSyncs(1);
    EXPECT_GT(nForOne, 0);
    // Ten payments may not cost more waits than one, so they have to share a transaction of the
    // database.
    EXPECT_EQ(countSyncs(10), nForOne);
    db_env_set_func_fsync(nullptr);
}

TEST_F(Wallet, WaitsForTheDiskNowAndThenDuringTheFirstSync)
{
    constexpr int kBlocks = 50;
    const CTxDestination address = NewAddress();
    static std::atomic<int> nSyncs;
    db_env_set_func_fsync([](int descriptor) {
        ++nSyncs;
        return fsync(descriptor);
    });
    nSyncs = 0;
    // CatchUp is not called here, so the chain still counts as syncing. The blocks have to share
    // their waits, fewer than 50 in all.
    for (int i = 0; i < kBlocks; ++i)
        Give({address}, UNITS_PER_COIN);
    EXPECT_LT(nSyncs, kBlocks);
    nSyncs = 0;
    NewAddress();
    EXPECT_GT(nSyncs, 0) << "an address that was given out has its key on the disk";
    db_env_set_func_fsync(nullptr);
}

// The next start looks for transactions from the stored block on.
TEST_F(Wallet, StoresItsBlockAfterWhatCameBeforeIt)
{
    // Stores height 40 as the point to return to. The two receipts come in blocks 41 and 42.
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    Receive(UNITS_PER_COIN);
    Receive(UNITS_PER_COIN);
    {
        const CFullDisk disk(0);
        wallet->BestChainSet(chain->chainActive.BuildLocator());
    }
    // With a height of 42 in the file and the receipts not surely there, the next start would pass
    // over them.
    EXPECT_EQ(StoredHeight(), 40);
    Reopen();
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    EXPECT_EQ(StoredHeight(), 42);
    EXPECT_EQ(wallet->GetBalance(), 2 * UNITS_PER_COIN);
}

// Two branches have the payment in different blocks. A backup, or what a crash leaves, names the one that has lost.
TEST_F(Wallet, FindsAPaymentWhoseFirstBlockHasComeBack)
{
    ASSERT_TRUE(wallet->AddWatchScript(CScript() << OP_1)); // so that no block is too old
    Receive(UNITS_PER_COIN);
    // The very same transaction goes into both branches, so its hash does not tell in which block
    // it is.
    const std::vector<CTransaction> payment{chain->ReadBlock(*chain->chainActive.Tip())->vtx.back()};
    Grow(1);
    const uint256 hashFirst = Tip();
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    ++maker.nSeed;
    // Branches off below the payment: here it stands in a rival block 41, and two more blocks
    // bring this branch to 43, past the first one's 42.
    const auto pRival = maker.Make(chain->chainActive[40]->GetBlockHash(), payment);
    Add(pRival);
    for (const auto& pblock : maker.MakeChain(pRival->GetHash(), 2))
        Add(pblock);
    std::string strReason;
    ASSERT_TRUE(BackupWalletFile(*wallet, (chainSettings.directory / "backup.dat").string(), strReason)) << strReason;
    // Brings the first branch from 42 to 44, so it wins again after the backup has been made.
    for (const auto& pblock : maker.MakeChain(hashFirst, 2))
        Add(pblock);

    const std::shared_ptr<CWallet> restored = Open("backup.dat");
    // The backup names the rival's block, which is not in the chain now, so the payment does not
    // count yet.
    EXPECT_EQ(restored->GetBalance(), 0);
    // Finds the payment only if the backup's stored height does not lie past block 41, where the
    // first branch has it.
    ASSERT_TRUE(restored->RescanFromBlock(chain->chainActive[StoredHeight("backup.dat")], true));
    EXPECT_EQ(restored->GetBalance(), UNITS_PER_COIN);
}

// No scan of the chain would find it.
TEST_F(Wallet, StoresAtOnceWhatHasLostItsBlock)
{
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    Receive(UNITS_PER_COIN);
    // The receipt now belongs to no block. The stored height is 40, but reading on from there
    // would not meet it.
    Reorganise(1);
    signals.Unregister(wallet.get());
    {
        const CFullDisk disk(0); // as if it were killed
        // Closing the wallet cannot write anything either, so what the reopened one knows was
        // stored at the time of the reorganisation.
        wallet.reset();
    }
    wallet = Open();
    EXPECT_EQ(wallet->ledger.GetTransactions().size(), 1U);
}

// The chain brings back what is missing, and that comes last in the history: it must be the newest.
TEST_F(Wallet, KeepsItsHistoryInOrderWhenItEndsWhileItWrites)
{
    constexpr uint32_t kBlocks = 4, kPayments = 500;
    ASSERT_TRUE(wallet->AddWatchScript(CScript() << OP_1)); // so that no block is too old
    const CScript script = BuildScriptForDestination(NewAddress());
    const auto [prevout, coin] = maker.MatureCoin(Tip());
    // One output for each of the 2'000 payments, so that none has to wait for another.
    const CTransaction split = maker.Pay(prevout, coin.txout, 1'000'000, kBlocks * kPayments);
    Add(maker.Make(Tip(), {split}));
    signals.Unregister(wallet.get()); // it finds all of them together
    // The last block before the payments. The rescan starts here and meets four blocks with 500
    // payments each.
    const CBlockIndex* const pindexStart = chain->GetTip();
    for (uint32_t n = 0; n < kBlocks * kPayments;) {
        std::vector<CTransaction> vtx;
        for (; vtx.size() < kPayments; ++n) {
            CMutableTransaction tx(maker.Pay({split.GetHash(), n}, split.vout[n]));
            tx.vout[0].scriptPubKey = script;
            vtx.push_back(maker.Sign(tx, split.vout[n]));
        }
        Add(maker.Make(Tip(), vtx));
    }
    static size_t nRoom;
    nRoom = 2'700'000;
    db_env_set_func_write([](int descriptor, const void* pBytes, size_t nSize) {
        errno = ENOSPC;
        // Refuses a write that is larger than the room left, with the error of a full disk.
        // Otherwise it takes the size off and writes.
        return nSize > nRoom ? ssize_t{-1} : (nRoom -= nSize, write(descriptor, pBytes, nSize));
    });
    EXPECT_FALSE(wallet->RescanFromBlock(pindexStart, true));
    // Closed while there is still no room, so the wallet cannot save the rest at the last moment.
    wallet.reset();
    db_env_set_func_write(nullptr);
    wallet = Open();
    LOCK(cs_main);
    LOCK(wallet->cs_wallet);
    // Two of the four blocks are in the file as a whole. The room given above leads to just this
    // number, so it has to change when the wallet writes more or less for a payment.
    EXPECT_EQ(wallet->ledger.GetTransactions().size(), 1'000U) << "some of them";
    EXPECT_TRUE(wallet->RescanFromBlock(chain->chainActive[StoredHeight()], true));
    EXPECT_EQ(wallet->ledger.GetTransactions().size(), kBlocks * kPayments);
    int nDepth = kBlocks;
    for (const auto& [nPosition, item] : wallet->history.GetItems()) {
        // The history runs from old to new, so the depth may only stay or fall: 4 for the first
        // block, 1 for the last. A payment added late with an old position would break this.
        ASSERT_LE(item.first->GetBlockDepth(), nDepth) << nPosition;
        nDepth = item.first->GetBlockDepth();
    }
}

// A power cut may then take it back.
TEST_F(Wallet, LooksAgainForAPaymentThatTheDiskDidNotStore)
{
    // The wallet has to be up to date, as during the first sync it does not wait for the disk at
    // every block.
    CatchUp(*chain);
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    const CTxDestination address = NewAddress();
    // The data is written, but no sync succeeds, so the wallet cannot know whether it will last.
    db_env_set_func_fsync([](int) {
        errno = EIO;
        return -1;
    });
    Give({address}, UNITS_PER_COIN);
    db_env_set_func_fsync(nullptr);
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    // The disk works again by now, and still the height must not move past the block whose payment
    // is in doubt.
    EXPECT_EQ(StoredHeight(), 40);
}

TEST_F(Wallet, SaysWhenAPaymentNeedsTooManyCoins)
{
    const CTxDestination address = NewAddress();
    // Coins of 1, so the number of coins asked for below is also the least number of inputs
    // needed.
    Give(std::vector<CTxDestination>(1'200, address), UNITS_PER_COIN);
    const auto reasonFor = [this](CAmount nCoins) {
        CAmount nFee = 0;
        std::string strReason;
        EXPECT_FALSE(Pay(nCoins * UNITS_PER_COIN, nFee, strReason));
        return strReason;
    };
    EXPECT_EQ(reasonFor(950), "Transaction too large");
    EXPECT_EQ(reasonFor(1'100), "Transaction too large");
    // One more than there is. The size of the transaction is no longer the point, and the reason
    // has to say so.
    EXPECT_EQ(reasonFor(1'201), "Insufficient funds.");
}

// Signatures differ in length, and so does the fee from one try to the next. Where the chosen coins hardly suffice for
// it, the search for the right one went on for ever.
TEST_F(Wallet, EndsTheSearchForAFeeThatTheCoinsHardlyCover)
{
    constexpr CAmount kCoin = UNITS_PER_COIN, kPerByte = 10'000;
    constexpr int kCoins = 8;
    // At 10'000 for each byte, a signature that is one byte longer moves the fee by a clear step.
    wallet->settings.payTxFeeRate = CFeePerKilobyte(1'000 * kPerByte);
    const CTxDestination address = NewAddress();
    const CScript script = BuildScriptForDestination(address);
    Give(std::vector<CTxDestination>(80, NewAddress()), kCoin);
    LOCK(cs_main);
    LOCK(wallet->cs_wallet);
    const std::vector<COutput> outputs = wallet->ledger.ListAvailableOutputs();
    CAmount nUsualFee = 0;
    // Moves a window of eight coins over the list. With 80 outputs there are 73 windows, each with
    // other signatures.
    for (size_t nFirst = 0; nFirst + kCoins <= outputs.size(); ++nFirst) {
        CCoinSelectionControl control;
        control.changeDestination = address;
        for (size_t i = nFirst; i < nFirst + kCoins; ++i)
            control.setChosenOutputs.insert(outputs[i].GetOutPoint());
        // Pays all but nLeft of the eight coins, so the fee has to come out of nLeft. Returns the
        // fee, or 0 when the payment was refused.
        const auto create = [&](CAmount nLeft) {
            CWalletTx wtx;
            CPoolKeyReservation changeKey(*wallet);
            CAmount nFee = 0;
            std::string strReason;
            if (!wallet->CreateTransaction({{script, kCoins * kCoin - nLeft}}, wtx, changeKey, nFee, strReason,
                                           {.pControl = &control}))
                return CAmount{0};
            const auto nBytes = static_cast<CAmount>(SerialSizeOf(CTransaction(wtx), STREAM_NETWORK, PROTOCOL_VERSION));
            // Measured on the finished transaction, so a fee worked out for a shorter try would
            // show.
            EXPECT_GE(nFee, nBytes * kPerByte);
            // What the inputs do not pay out is the fee, and the wallet must name the same amount
            // to the user.
            EXPECT_EQ(kCoins * kCoin - wtx.GetValueOut(), nFee);
            return nFee;
        };
        // A whole coin left over is more than enough, which gives the fee of an ordinary try to
        // start from.
        if (nUsualFee == 0)
            nUsualFee = create(kCoin);
        ASSERT_GT(nUsualFee, 0);
        // From 20'000 below the usual fee to 30'000 above it. A refusal is fine here: what counts
        // is that the call comes back, and that a fee which is named is right.
        for (int nBytes = -2; nBytes <= 3; ++nBytes)
            create(nUsualFee + nBytes * kPerByte);
    }
}

// Coins come to an address before the wallet knows its script, in a transaction that gives it nothing else any more.
TEST_F(Wallet, HasTheCoinsOfAScriptThatItLearns)
{
    const CTxDestination address = NewAddress();
    const CScript redeemScript = BuildScriptForDestination(address);
    Receive(5 * UNITS_PER_COIN);
    CAmount nFee = 0;
    std::string strReason;
    // The wallet owns the key, but does not know the script yet, so it takes this for a payment to
    // somebody else.
    ASSERT_TRUE(Pay(*wallet, BuildScriptForDestination(CScriptID(redeemScript)), UNITS_PER_COIN, nFee, strReason));
    Confirm();
    // Spends the change of that payment, after which the transaction holds nothing more that the
    // wallet knows as its own.
    ASSERT_TRUE(Pay(3 * UNITS_PER_COIN, nFee, strReason)) << strReason;
    Confirm();
    const CAmount nBalance = wallet->GetBalance();
    ASSERT_TRUE(wallet->AddCScript(redeemScript));
    // The coin shows up without a rescan, so learning a script has to look through old
    // transactions, spent ones included.
    EXPECT_EQ(wallet->GetBalance(), nBalance + UNITS_PER_COIN);

    const CScript watchedScript = BuildScriptForDestination(NewAddress());
    const CScriptID watched(watchedScript);
    ASSERT_TRUE(wallet->AddWatchScript(BuildScriptForDestination(watched)));
    Give({watched}, UNITS_PER_COIN);
    // Here the address was watched first. Learning the script turns a coin that was merely seen
    // into one that can be spent.
    ASSERT_TRUE(wallet->AddCScript(watchedScript));
    EXPECT_EQ(wallet->GetBalance(), nBalance + 2 * UNITS_PER_COIN);
}

// The payment gives this wallet nothing.
TEST_F(Wallet, SeesSharedCoinsGoWhenAnotherOwnerSpendsThem)
{
    const auto other = Open("second.dat");
    const CTxDestination address = NewAddress(*other);
    // Makes the coin one that both wallets follow, while the key is in the other wallet alone.
    ASSERT_TRUE(wallet->AddMultiSigScript(BuildScriptForDestination(address)));
    Give({address}, 2 * UNITS_PER_COIN);
    LOCK(cs_main);
    LOCK(wallet->cs_wallet);
    ASSERT_EQ(wallet->ledger.ListAvailableOutputs().size(), 1U);
    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(Pay(*other, maker.Script(), UNITS_PER_COIN, nFee, strReason)) << strReason;
    // None of the outputs is this wallet's, so it has to notice the payment by the input. That
    // must work in the pool and, below, in a block.
    EXPECT_EQ(wallet->ledger.ListAvailableOutputs().size(), 0U);
    Confirm();
    EXPECT_EQ(wallet->ledger.ListAvailableOutputs().size(), 0U);
}

// A wallet lacks something since a write failed. Scanning newer blocks must not hide that from the next start.
TEST_F(Wallet, KeepsOutsideOfItsBooksWhatItCouldNotWrite)
{
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    EXPECT_EQ(StoredHeight(), 40);
    // Makes the payment that follows one of the wallet's own.
    ASSERT_TRUE(wallet->AddWatchScript(maker.Script())); // no block is too old for it
    {
        const CFullDisk disk(0);
        const CWalletTx wtx(maker.Pay(maker.MatureCoin(Tip()).first, maker.MatureCoin(Tip()).second.txout));
        // The wallet now lacks something that may lie anywhere after the stored height.
        EXPECT_FALSE(wallet->AddToWallet(wtx));
    }
    Grow(5);
    // Goes well, but begins at block 43 and so says nothing about what was missed before.
    wallet->RescanFromBlock(chain->chainActive[43], true);
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    // Staying at 40 makes the next start read everything from there again.
    EXPECT_EQ(StoredHeight(), 40);
}

// The start tells the user when notes could not be kept.
TEST_F(Wallet, LosesNoNotesWhereThereAreNone)
{
    ASSERT_TRUE(wallet->AddWatchScript(CScript() << OP_1)); // so that no block is too old
    const CTxDestination address = NewAddress();
    signals.Unregister(wallet.get());
    Give({address}, UNITS_PER_COIN);
    // Stays full to the end of the test.
    const CFullDisk disk(0);
    EXPECT_FALSE(wallet->RescanFromBlock(chain->chainActive.Genesis(), true));
    // With no notes to write, a full disk is no reason to report a loss.
    EXPECT_TRUE(wallet->RestoreNotes({}));
    LOCK(wallet->cs_wallet);
    // The payment is known in memory although it could not be written, so there is something whose
    // notes can fail below.
    ASSERT_EQ(wallet->ledger.GetTransactions().size(), 1U);
    EXPECT_FALSE(wallet->RestoreNotes({wallet->ledger.GetTransactions().begin()->second}));
}

TEST_F(Wallet, FindsPaymentsToKeysThatSeemToBeYounger)
{
    // The key seems to be made 14 hours after the block that pays it. A scan that leaves out
    // blocks older than the keys needs a margin wider than that for clocks that differ.
    SetMockTime(chain->GetTip()->nTime + 14 * 3'600);
    const CTxDestination address = NewAddress();
    signals.Unregister(wallet.get());
    Give({address}, UNITS_PER_COIN);
    EXPECT_TRUE(wallet->RescanFromBlock(chain->chainActive.Genesis(), true));
    EXPECT_EQ(wallet->GetBalance(), UNITS_PER_COIN);
}

TEST_F(Wallet, ReadsAllBlocksForWhoAsksForThem)
{
    const int64_t nNow = chain->GetTip()->nTime;
    // A thousand days ahead, far more than a margin for wrong clocks could make up for.
    SetMockTime(nNow + 1'000 * 86'400); // by a wrong clock
    const CTxDestination address = NewAddress();
    SetMockTime(nNow);
    signals.Unregister(wallet.get());
    Give({address}, UNITS_PER_COIN);
    // Asks for all blocks whatever the age of the keys. The option is global, so it is erased
    // again below.
    SetArg("-rescan", "1");
    EXPECT_TRUE(wallet->RescanFromBlock(chain->chainActive.Genesis(), true));
    argMap.erase("-rescan");
    EXPECT_EQ(wallet->GetBalance(), UNITS_PER_COIN);
}

// The node logs the failure and goes on with the next block.
TEST_F(Wallet, LooksAgainForWhatAFailureKeptFromIt)
{
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    const CTxDestination first = NewAddress(), second = NewAddress();
    {
        // Disconnects at the end of the scope, so that the second payment is taken in without
        // trouble.
        const boost::signals2::scoped_connection failing = wallet->NotifyTransactionChanged.connect(
            [](CWallet*, const uint256&, ChangeType) { throw std::runtime_error("no memory"); });
        EXPECT_THROW(Give({first}, UNITS_PER_COIN), std::runtime_error);
    }
    Give({second}, UNITS_PER_COIN);
    wallet->BestChainSet(chain->chainActive.BuildLocator());
    // The success with the second payment must not move the height past the block of the first.
    EXPECT_EQ(StoredHeight(), 40);
}

TEST_F(Wallet, HearsOfBlocksAfterAListenerThatFails)
{
    struct CFailing : CValidationInterface
    {
        void BlockConnected(const CBlock&) override { throw std::runtime_error("no memory"); }
    };
    const CTxDestination address = NewAddress();
    signals.Register(std::make_shared<CFailing>());
    // Opening the wallet registers it anew, behind the listener that fails.
    Reopen(); // it comes after the other one
    // The failure is still reported, but after the others have had their turn: the wallet has the
    // payment.
    EXPECT_THROW(Give({address}, UNITS_PER_COIN), std::runtime_error);
    EXPECT_EQ(wallet->GetBalance(), UNITS_PER_COIN);
}

// Three wallets pay each other at random, while the chain is reorganised under them. The test keeps its own books.
TEST_F(Wallet, NeitherMakesNorLosesMoney)
{
    constexpr size_t kWallets = 3;
    const char* pszPayments = std::getenv("VARNEX_PAYMENTS");
    // 25 payments unless the environment asks for another number, for longer runs.
    const int nPayments = pszPayments ? std::atoi(pszPayments) : 25;

    std::vector<std::shared_ptr<CWallet>> wallets{wallet, Open("second.dat"), Open("third.dat")};
    std::vector<CAmount> books(kWallets);
    for (size_t i = 0; i < kWallets; ++i) {
        // The first wallet waits for its change to confirm, the others spend it at once, so both
        // ways are tried together.
        wallets[i]->settings.fSpendZeroConfChange = i > 0;
        for (int n = 0; n < 4; ++n) {
            Give({NewAddress(*wallets[i]), NewAddress(*wallets[i])}, 3 * UNITS_PER_COIN);
            // Four times two payments of 3 coins: each wallet starts with 24.
            books[i] += 6 * UNITS_PER_COIN;
        }
    }
    // Puts the first receipts out of reach of the reorganisations below, which take back at most
    // four blocks.
    for (int i = 0; i < 5; ++i)
        Confirm();

    const auto check = [&](const char* pszWhen) {
        for (size_t i = 0; i < kWallets; ++i) {
            const CAmount nBalance = wallets[i]->GetBalance(), nUnconfirmed = wallets[i]->GetUnconfirmedBalance();
            ASSERT_EQ(nBalance + nUnconfirmed, books[i]) << i << pszWhen;
            {
                LOCK(wallets[i]->cs_wallet);
                // Throws away the stored sums and counts again. A difference would mean that some
                // event had not refreshed them.
                wallets[i]->ledger.InvalidateAllTxCaches();
            }
            ASSERT_EQ(wallets[i]->GetBalance(), nBalance) << i << pszWhen;
        }
    };
    int nPaid = 0;
    for (int n = 0; n < nPayments; ++n) {
        const size_t nFrom = RandomBelow(kWallets), nTo = RandomBelow(kWallets);
        // At least 100'000, so that no payment is dust, and at most about a third of what the
        // sender owns.
        const CAmount nAmount = 100'000 + static_cast<CAmount>(RandomBelow(static_cast<uint64_t>(books[nFrom]) / 3));
        const CScript script = BuildScriptForDestination(NewAddress(*wallets[nTo]));
        CAmount nFee = 0;
        std::string strReason;
        if (Pay(*wallets[nFrom], script, nAmount, nFee, strReason)) {
            // Sender and receiver may be the same wallet. The amount then cancels out and only the
            // fee is gone.
            books[nFrom] -= nAmount + nFee;
            books[nTo] += nAmount;
            ++nPaid;
        } else {
            // May happen while change is unconfirmed or the coins are in use. Any other reason is
            // an error.
            ASSERT_EQ(strReason, "Insufficient funds.");
        }
        ASSERT_NO_FATAL_FAILURE(check(" after a payment"));
        // Three times in ten a block confirms the payments, once in ten the chain is reorganised,
        // otherwise they pile up.
        const uint64_t nNext = RandomBelow(10);
        if (nNext < 3)
            Confirm();
        else if (nNext == 3)
            Reorganise(1 + static_cast<int>(RandomBelow(4)));
        ASSERT_NO_FATAL_FAILURE(check(" after a block"));
    }
    // If most payments were refused, the comparisons above would prove little.
    EXPECT_GT(nPaid, nPayments / 3);

    Confirm();
    for (size_t i = 0; i < kWallets; ++i) {
        CAmount nInChain = 0;
        // A third count, from the unspent outputs of the chain itself, without the help of the
        // wallets' records.
        for (const auto& [out, coin] : maker.CoinsAt(Tip()))
            nInChain += IsMine(*wallets[i], coin.txout.scriptPubKey) ? coin.txout.nValue : 0;
        EXPECT_EQ(nInChain, books[i]);
        EXPECT_EQ(wallets[i]->GetBalance(), books[i]);
    }
    // The list shares ownership of the wallets. Without this, the first one would still be open
    // when its file is opened anew.
    wallets.clear();
    Reopen();
    EXPECT_EQ(wallet->GetBalance(), books[0]);
}

// Every write fails once, at whatever point. Then the change is refused, and neither memory nor the file knows of it.
TEST_F(Wallet, ChangesNothingOnAFullDisk)
{
    for (int i = 0; i < 8; ++i)
        Receive(UNITS_PER_COIN);
    CKey key;
    key.GenerateRandom(true);
    const CTxDestination known = CKeyID(num160(uint64_t{1})), friendly = CKeyID(num160(uint64_t{2}));
    const CScript scriptWatched = BuildScriptForDestination(friendly), redeemScript = CScript() << OP_1;
    ASSERT_TRUE(wallet->SetAddressBookEntry(known, "old name", "send"));
    ASSERT_TRUE(wallet->addressBook.AddDestinationValue(known, "rr1", "old value"));
    const CScript scriptOfKey = BuildScriptForDestination(key.DerivePubKey().GetID());
    // Importing the key later has to remove this watched script, so that change consists of more
    // than one write.
    ASSERT_TRUE(wallet->AddWatchScript(scriptOfKey)) << "the key will take its place";

    // Each entry makes one change and returns whether it was made. They reach the wallet through
    // the fixture, so they work on the new one after Reopen.
    const std::pair<const char*, std::function<bool()>> changes[] = {
        {"a new address",
         [&] {
             CPubKey pubkey;
             return wallet->keyPool.DrawKeyFromPool(pubkey);
         }},
        {"an imported key", [&] { return wallet->AddKeyWithPubKey(key, key.DerivePubKey()); }},
        {"a script", [&] { return wallet->AddCScript(redeemScript); }},
        {"a watched script", [&] { return wallet->AddWatchScript(scriptWatched); }},
        {"a name", [&] { return wallet->SetAddressBookEntry(known, "new name", "receive"); }},
        {"a value", [&] { return wallet->addressBook.AddDestinationValue(known, "rr1", "new value"); }},
        {"a payment",
         [&] {
             CAmount nFee;
             std::string strReason;
             return Pay(UNITS_PER_COIN / 2, nFee, strReason);
         }},
        {"a forgotten address", [&] { return wallet->DeleteAddressBookEntry(known); }},
    };
    // Puts all that the changes can touch into one text. Two equal texts mean that nothing was
    // changed by halves.
    const auto describe = [&] {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        std::string text =
            FormatString("%d %d %d %d %d %d %d", wallet->GetBalance(), wallet->GetUnconfirmedBalance(),
                         wallet->ledger.GetTransactions().size(), wallet->ContainsKey(key.DerivePubKey().GetID()),
                         wallet->IsWatchOnlyScript(scriptOfKey), wallet->HaveRedeemScript(CScriptID(redeemScript)),
                         wallet->IsWatchOnlyScript(scriptWatched));
        for (const auto& [destination, entry] : wallet->addressBook.GetEntries()) {
            text += " " + entry.name + " " + entry.purpose;
            for (const auto& [strKey, strValue] : entry.mapData)
                text += " " + strKey + "=" + strValue;
        }
        return text;
    };
    for (const auto& [pszName, change] : changes) {
        const std::string before = describe();
        int nFailed = 0;
        // Gives the change 100 bytes more each time until it succeeds, so the disk gets full
        // early, midway and late in what it writes.
        for (rlim_t nRoom = 0;; nRoom += 100) {
            std::string log; // its end is empty
            ASSERT_TRUE(ReadWholeFile(environment->LogDirectory() / "log.0000000001", log));
            bool fChanged = false;
            try {
                // The log may grow to its used length and nRoom more. With 5'000 bytes in use and
                // a room of 200, writing fails past 5'200. The zeros at the end are space not used
                // yet and do not count.
                const CFullDisk disk(log.find_last_not_of('\0') + 1 + nRoom);
                fChanged = change();
            } catch (const std::runtime_error&) {
            }
            if (fChanged)
                break;
            ++nFailed;
            ASSERT_EQ(describe(), before) << pszName << " in memory, " << nRoom;
            Reopen();
            // Also shows that the file can be opened after a write that broke off.
            ASSERT_EQ(describe(), before) << pszName << " in the file, " << nRoom;
        }
        // If the first try had succeeded, no failure would have been tested.
        EXPECT_GT(nFailed, 0) << pszName;
        const std::string after = describe();
        Reopen();
        // The change that was reported as made has to be in the file as well.
        EXPECT_EQ(describe(), after) << pszName;
    }
}

} // namespace
