/*
 * Puts a wallet through random payments, blocks, reorganisations and crashes, and compares what it
 * remembers with a slow recount from its transactions and the chain. The events change the wallet,
 * the memory pool or the chain, and after about half of them Compare() and CompareChosen() run.
 * Both take cs_main before cs_wallet, as does the restart after a crash. The names of past events
 * are collected, so that a failure shows what led to it.
 */
#include "foundation/random.h"
#include "support/data_directory.h"
#include "support/full_disk.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

namespace {

// The wallet remembers what is spent, open and of use. Here the same is worked out anew from all its transactions.
class WalletModel : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    // The folder has to stand before the chain among the base classes: bases are built in that
    // order, and path() is used here.
    WalletModel() : CTestWalletChain(path())
    {
        Grow(40);
        EXPECT_TRUE(wallet->AddWatchScript(CScript() << OP_1)); // so that no block is too old for a rescan
    }

    void Compare()
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        // A multimap, because several transactions of the wallet may spend the same output when
        // they conflict.
        std::multimap<COutPoint, const CWalletTx*> spenders;
        std::map<uint256, const CWalletTx*> open;
        for (const auto& [txid, wtx] : wallet->ledger.GetTransactions()) {
            for (const CTxIn& txin : wtx.vin)
                spenders.emplace(txin.prevout, &wtx);
            if (wtx.GetBlockDepth() == 0)
                open.emplace(txid, &wtx);
        }
        CAmount nTrusted = 0, nUnconfirmed = 0;
        std::vector<COutPoint> coins, listed;
        for (const auto& [txid, wtx] : wallet->ledger.GetTransactions()) {
            std::set<uint256> conflicts;
            for (const CTxIn& txin : wtx.vin)
                for (auto [it, end] = spenders.equal_range(txin.prevout); it != end; ++it)
                    conflicts.insert(it->second->GetHash());
            // A transaction is found among the spenders of its own inputs, so it is taken out. If
            // A and B spend the same coin, A is left with B alone.
            conflicts.erase(txid);
            ASSERT_EQ(wtx.GetConflictingTxids(), conflicts);
            for (uint32_t n = 0; wtx.GetChainDepth() >= 0 && n < wtx.vout.size(); ++n) {
                const auto [begin, end] = spenders.equal_range({txid, n});
                const OwnershipType own = IsMine(*wallet, wtx.vout[n].scriptPubKey);
                // A spender with a negative depth has lost against the chain and does not count,
                // so the output is free again. One spender at depth 0 or more is enough to make it
                // spent.
                if (own == OWN_NONE ||
                    std::any_of(begin, end, [](const auto& item) { return item.second->GetChainDepth() >= 0; }))
                    continue;
                // Shared and watched outputs are listed as coins but add to neither balance.
                if (own == OWN_SPENDABLE)
                    (wtx.IsTrusted() ? nTrusted : nUnconfirmed) += wtx.vout[n].nValue;
                coins.emplace_back(txid, n);
            }
        }
        const auto& inChain = maker.CoinsAt(Tip());
        for (const COutput& output :
             wallet->ledger.ListAvailableOutputs({.fOnlyConfirmed = false, .watchOnly = WatchOnly::Include})) {
            listed.push_back(output.GetOutPoint());
            // Outputs at depth 0 are not in any block yet, so the chain cannot know them.
            ASSERT_TRUE(output.nDepth == 0 || inChain.contains(listed.back())) << "it is spent";
        }
        ASSERT_EQ(listed, coins);
        ASSERT_EQ(wallet->GetBalance(), nTrusted);
        ASSERT_EQ(wallet->GetUnconfirmedBalance(), nUnconfirmed);
        ASSERT_EQ(wallet->ledger.GetOpenTransactions(), open);

        ASSERT_EQ(wallet->history.GetItems().size(), wallet->ledger.GetTransactions().size());
        for (const auto& [nPosition, item] : wallet->history.GetItems()) {
            // The history must point to the very object in the ledger, not to an equal copy.
            ASSERT_EQ(item.first, wallet->ledger.GetWalletTx(item.first->GetHash()));
            ASSERT_EQ(item.first->nOrderPosition, nPosition);
            ASSERT_EQ(wallet->history.GetItems().count(nPosition), 1U);
        }
        // The opposite direction: the recount above starts from the wallet's transactions and
        // could not notice one that the wallet has missed.
        for (const auto& [out, coin] : maker.CoinsAt(Tip()))
            ASSERT_TRUE(!IsMine(*wallet, coin.txout.scriptPubKey) || wallet->ledger.GetWalletTx(out.hash))
                << "it is missing";
    }

    // Chosen coins alone are looked up without the others. The list must be as if all were looked through, and in the
    // same order: what a payment spends depends on it.
    void CompareChosen()
    {
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        CCoinSelectionControl control;
        // An output of a transaction that the wallet does not have: it must be passed over.
        control.setChosenOutputs.emplace(RandomHash256(), 0);
        // From 1 to 20. With 1 all outputs are chosen, with 20 about one in twenty.
        const uint64_t nRarity = 1 + RandomBelow(20);
        for (const auto& [txid, wtx] : wallet->ledger.GetTransactions())
            for (uint32_t n = 0; n <= wtx.vout.size(); ++n) // one more than there are
                if (RandomBelow(nRarity) == 0)
                    control.setChosenOutputs.emplace(txid, n);
        const COutputFilter filter = {
            .fOnlyConfirmed = RandomBelow(2) == 0, .pControl = &control, .watchOnly = WatchOnly::Include};
        std::vector<std::tuple<const CWalletTx*, int, int, bool>> listed, expected;
        for (const COutput& output : wallet->ledger.ListAvailableOutputs(filter))
            listed.emplace_back(output.tx, output.i, output.nDepth, output.fSpendable);
        // The filter points to this control, so the second call sees the change and lists the
        // unchosen outputs too. Picking the chosen ones from that list gives the expected order.
        control.fAllowUnselected = true;
        for (const COutput& output : wallet->ledger.ListAvailableOutputs(filter))
            if (control.setChosenOutputs.contains(output.GetOutPoint()))
                expected.emplace_back(output.tx, output.i, output.nDepth, output.fSpendable);
        ASSERT_EQ(listed, expected);
    }

    void PaySomebody()
    {
        const CScript script = RandomBelow(2) ? maker.Script() : BuildScriptForDestination(NewAddress());
        CAmount nFee;
        std::string strReason;
        if (!Pay(*wallet, script, 100'000 + static_cast<CAmount>(RandomBelow(3 * UNITS_PER_COIN)), nFee, strReason)) {
            ASSERT_TRUE(strReason.starts_with("Insufficient funds.")) << strReason;
        }
    }
    // Who owns what this one only watches, or shares.
    void PayFromAnother()
    {
        if (!other)
            other = Open("other.dat");
        const CTxDestination address = NewAddress(*other), change = NewAddress(*other);
        // Each address is left unknown to the wallet in about half the cases, else watched or
        // marked as shared. This comes before any payment to it.
        for (const CTxDestination& destination : {address, change})
            if (const CScript script = BuildScriptForDestination(destination); RandomBelow(2)) {
                ASSERT_TRUE(RandomBelow(2) ? wallet->AddWatchScript(script) : wallet->AddMultiSigScript(script));
            }
        if (RandomBelow(3) == 0)
            Give({address}, UNITS_PER_COIN);
        // The change goes to an address that the wallet may know, so that it can also gain a coin
        // from a payment to somebody else.
        CCoinSelectionControl control;
        control.changeDestination = change;
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*other);
        CAmount nFee;
        std::string strReason;
        const CScript script = RandomBelow(3) ? maker.Script() : BuildScriptForDestination(address);
        if (other->CreateTransaction({{script, 100'000 + static_cast<CAmount>(RandomBelow(UNITS_PER_COIN))}}, wtx,
                                     changeKey, nFee, strReason, {.pControl = &control}))
            other->CommitTransaction(wtx, changeKey, strReason);
    }
    // A copy of the wallet spends the same coins, and a block takes that.
    void LoseAgainstACopy()
    {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*wallet);
        CAmount nFee;
        std::string strReason;
        if (!wallet->CreateTransaction({{maker.Script(), UNITS_PER_COIN}}, wtx, changeKey, nFee, strReason))
            return;
        // The payment is not committed, so the wallet does not count its coins as spent and
        // PaySomebody() may choose the same ones.
        changeKey.Return();
        PaySomebody();
        // The payment may spend outputs that are not confirmed or, by now, no longer there. The
        // block would be invalid with it, so it is made only if the chain still has all its coins.
        const auto& coins = maker.CoinsAt(Tip());
        if (std::ranges::all_of(wtx.vin, [&](const CTxIn& txin) { return coins.contains(txin.prevout); }))
            Add(maker.Make(Tip(), {wtx}));
    }
    void ConfirmSome()
    {
        std::vector<CTransaction> vtx;
        // Whatever spends an output of a transaction left out is left out too, else the block
        // would lack its parent. If A is left, so is B that spends A, and then C that spends B.
        // For this, Pooled() has to list parents before children.
        std::set<uint256> left;
        for (const CTransaction& tx : Pooled())
            if (RandomBelow(3) == 0 ||
                std::ranges::any_of(tx.vin, [&](const CTxIn& txin) { return left.contains(txin.prevout.hash); }))
                left.insert(tx.GetHash());
            else
                vtx.push_back(tx);
        Add(maker.Make(Tip(), vtx));
    }
    void ForgetSomeOfPool()
    {
        for (const CTransaction& tx : Pooled())
            if (RandomBelow(2) == 0)
                chain->mempool.RemoveTx(tx.GetHash());
    }
    void Flush()
    {
        CValidationState state;
        ASSERT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
    }

    // What the node does after a crash, also with -zapwallettxes.
    void CrashAndStart(bool fZap)
    {
        signals.Unregister(wallet.get());
        {
            // While the wallet is destroyed the disk takes nothing more, so what it would still
            // save at an orderly end is lost, as in a crash.
            const CFullDisk disk(0);
            wallet.reset();
        }
        chain->mempool.Clear();
        std::vector<CWalletTx> vRemoved;
        if (fZap) {
            // The zap has to come before Open(), which then loads a file without transactions.
            ASSERT_EQ(CWallet(*chain, walletHooks, environment.get(), kFile).ZapTransactions(vRemoved),
                      WalletLoadResult::Ok);
        }
        wallet = Open();
        LOCK(cs_main);
        LOCK(wallet->cs_wallet);
        // It stays empty if the file has no best block, as after a zap. The rescan finds the
        // transactions again, and only then can RestoreNotes() put back what was noted on them.
        CBlockLocator locator;
        CWalletDB(*environment, kFile).ReadBestBlock(locator);
        ASSERT_TRUE(wallet->RescanFromBlock(chain->FindLocatorFork(locator), true));
        ASSERT_TRUE(wallet->RestoreNotes(vRemoved));
    }

    // Opened at the first use. As a member it is destroyed before the base classes that hold the
    // chain and the environment.
    std::shared_ptr<CWallet> other;
};

TEST_F(WalletModel, AgreesWhateverHappens)
{
    // The payment stands here twice, which makes it 2 of 13 events and so twice as likely as
    // another.
    const std::pair<const char*, std::function<void()>> events[] = {
        {"receive", [this] { Give({NewAddress(), NewAddress()}, UNITS_PER_COIN); }},
        {"pay", [this] { PaySomebody(); }},
        {"pay again", [this] { PaySomebody(); }},
        {"another", [this] { PayFromAnother(); }},
        {"lose", [this] { LoseAgainstACopy(); }},
        {"confirm", [this] { ConfirmSome(); }},
        {"reorganise", [this] { Reorganise(1 + static_cast<int>(RandomBelow(6))); }},
        {"forget pool", [this] { ForgetSomeOfPool(); }},
        {"resubmit", [this] { wallet->ResubmitUnconfirmedToMempool(); }},
        {"flush", [this] { Flush(); }},
        {"restart", [this] { Reopen(); }},
        {"crash", [this] { CrashAndStart(false); }},
        {"zap", [this] { CrashAndStart(true); }},
    };
    // Sets the number of events, else 100. A text that is not a number gives 0, and then nothing
    // is tested.
    const char* pszEvents = std::getenv("VARNEX_WALLET_EVENTS");
    const int nEvents = pszEvents ? std::atoi(pszEvents) : 100;
    for (int i = 0; i < 4; ++i)
        Give({NewAddress(), NewAddress()}, 2 * UNITS_PER_COIN);
    std::string strStory;
    for (int i = 0; i < nEvents; ++i) {
        // The name is added before the event runs, so the last one in the story is the one that
        // failed.
        const auto& [pszName, happen] = events[RandomBelow(std::size(events))];
        (strStory += pszName) += ", ";
        // An ASSERT in a called function ends just that function. Without this check the loop
        // would go on after a failure.
        ASSERT_NO_FATAL_FAILURE(happen()) << strStory;
        if (RandomBelow(2) == 0) { // else what it remembers grows older
            ASSERT_NO_FATAL_FAILURE(Compare()) << strStory;
            ASSERT_NO_FATAL_FAILURE(CompareChosen()) << strStory;
        }
    }
}

} // namespace
