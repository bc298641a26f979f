#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/random.h"
#include "script/standard.h"
#include "support/block_maker.h"
#include "support/data_directory.h"
#include "validation/chain_state.h"
#include "wallet/database_environment.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <tuple>
#include <vector>

namespace {

constexpr const char* kFile = "wallet.dat";

struct CNetwork
{
    CNetwork()
    {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
    }
};

// A chain, whose money belongs to the maker of its blocks, and a wallet that has nothing yet.
class Wallet : public testing::Test
{
protected:
    Wallet()
    {
        chainSettings.directory = folder.path();
        chain = std::make_unique<CChainState>(chainSettings, signals, chainHooks);
        EXPECT_TRUE(chain->LoadBlockIndexDB() && chain->LoadBlockIndex());
        environment = std::make_unique<CWalletDBEnvironment>(folder.path());
        Open();
        for (const auto& pblock : maker.MakeChain(Params().HashGenesisBlock(), 40))
            Add(pblock);
    }
    ~Wallet() override { signals.UnregisterAll(); }

    void Open()
    {
        wallet = std::make_shared<CWallet>(*chain, walletHooks, environment.get(), kFile);
        wallet->settings.nKeyPoolSize = 5;
        bool fFirstRun;
        ASSERT_EQ(wallet->LoadWallet(fFirstRun), WalletLoadResult::Ok);
        signals.Register(wallet);
    }
    void Reopen()
    {
        signals.UnregisterAll();
        wallet.reset();
        Open();
    }

    void Add(const std::shared_ptr<const CBlock>& pblock)
    {
        CValidationState state;
        ASSERT_TRUE(chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock)) << state.GetRejectReason();
    }
    uint256 Tip() const { return chain->chainActive.Tip()->GetBlockHash(); }
    CTxDestination NewAddress()
    {
        CPubKey pubkey;
        EXPECT_TRUE(wallet->DrawKeyFromPool(pubkey));
        return pubkey.GetID();
    }
    // The next block, in which the maker pays so much to the wallet.
    void Receive(CAmount nAmount)
    {
        auto [prevout, coin] = maker.MatureCoin(Tip());
        // One that stays mature when the last blocks are replaced.
        for (size_t nSkip = 1;
             coin.txout.nValue < nAmount + UNITS_PER_COIN || coin.pindexFrom->nHeight > chain->GetChainHeight() - 20;
             ++nSkip)
            std::tie(prevout, coin) = maker.MatureCoin(Tip(), nSkip);
        CMutableTransaction tx(maker.Pay(prevout, coin.txout));
        tx.vout = {CTxOut(nAmount, BuildScriptForDestination(NewAddress())),
                   CTxOut(coin.txout.nValue - nAmount - 10'000, maker.Script())};
        Add(maker.Make(Tip(), {maker.Sign(tx, coin.txout)}));
    }
    bool Pay(CAmount nAmount, CAmount& nFee, std::string& strReason)
    {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*wallet);
        return wallet->CreateTransaction({{maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason) &&
               wallet->CommitTransaction(wtx, changeKey);
    }
    // A block with all that the pool holds.
    void Confirm()
    {
        std::vector<CTransaction> vtx;
        {
            LOCK(chain->mempool.cs);
            std::set<uint256> waiting;
            for (const uint256& txid : chain->mempool.ListTxids())
                waiting.insert(txid);
            while (!waiting.empty())
                std::erase_if(waiting, [&](const uint256& txid) {
                    const CTransaction& tx = chain->mempool.GetEntries().at(txid).tx;
                    if (std::ranges::any_of(tx.vin, [&](const CTxIn& in) { return waiting.contains(in.prevout.hash); }))
                        return false;
                    vtx.push_back(tx);
                    return true;
                });
        }
        Add(maker.Make(Tip(), vtx));
    }

    CNetwork network;
    CTestDataDirectory folder;
    CTestBlockMaker maker;
    CChainSettings chainSettings;
    CValidationSignals signals;
    CChainHooks chainHooks;
    CWalletHooks walletHooks;
    std::unique_ptr<CChainState> chain;
    std::unique_ptr<CWalletDBEnvironment> environment;
    std::shared_ptr<CWallet> wallet;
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
    EXPECT_EQ(wallet->GetBalance() + wallet->GetUnconfirmedBalance(), 6 * UNITS_PER_COIN - nFee);
    Confirm();
    EXPECT_EQ(wallet->GetBalance(), 6 * UNITS_PER_COIN - nFee);
    EXPECT_FALSE(Pay(6 * UNITS_PER_COIN, nFee, strReason));
    EXPECT_EQ(strReason, "Insufficient funds.");

    const CAmount nBalance = wallet->GetBalance();
    Reopen();
    EXPECT_EQ(wallet->GetBalance(), nBalance);
    EXPECT_EQ(wallet->mapWallet.size(), 3U);
}

TEST_F(Wallet, NeverGivesOutAnAddressTwice)
{
    std::set<CTxDestination> addresses;
    for (int nRound = 0; nRound < 4; ++nRound) {
        for (int i = 0; i < 7; ++i)
            EXPECT_TRUE(addresses.insert(NewAddress()).second);
        Reopen();
        for (const CTxDestination& address : addresses)
            EXPECT_EQ(IsMine(*wallet, address), OWN_SPENDABLE);
    }
}

TEST_F(Wallet, HidesItsKeysBehindThePassphrase)
{
    Receive(5 * UNITS_PER_COIN);
    ASSERT_TRUE(wallet->EncryptWallet("right"));
    EXPECT_TRUE(wallet->IsLocked());
    CAmount nFee;
    std::string strReason;
    EXPECT_FALSE(Pay(UNITS_PER_COIN, nFee, strReason));
    EXPECT_EQ(wallet->GetBalance(), 5 * UNITS_PER_COIN);

    Reopen();
    EXPECT_TRUE(wallet->IsLocked());
    EXPECT_FALSE(wallet->UnlockWithPassphrase("wrong"));
    ASSERT_TRUE(wallet->UnlockWithPassphrase("right", true));
    EXPECT_FALSE(wallet->UnlockWithPassphrase("wrong", false)) << "open for staking is not open for everything";
    EXPECT_TRUE(wallet->fWalletUnlockStakingOnly);
    ASSERT_TRUE(wallet->ChangePassphrase("right", "new"));
    ASSERT_TRUE(wallet->UnlockWithPassphrase("new"));
    EXPECT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason;
}

// The wallet keeps the books through payments, blocks and reorganisations; a second one that reads the chain afterwards
// comes to the same result.
TEST_F(Wallet, KeepsTheBooksThroughReorganisations)
{
    wallet->settings.fSpendZeroConfChange = true;
    for (int i = 0; i < 5; ++i)
        Receive((1 + i) * UNITS_PER_COIN);
    CAmount nExpected = 15 * UNITS_PER_COIN;
    for (int nRound = 0; nRound < 60; ++nRound) {
        CAmount nFee = 0;
        std::string strReason;
        const CAmount nAmount = 1'000'000 + static_cast<CAmount>(RandomBelow(static_cast<uint64_t>(nExpected) / 4));
        if (Pay(nAmount, nFee, strReason))
            nExpected -= nAmount + nFee;
        switch (RandomBelow(6)) {
        case 0: { // the last blocks are replaced by one more, without payments
            const uint256 hashFork = chain->chainActive[chain->GetChainHeight() - 2]->GetBlockHash();
            ++maker.nSeed;
            for (const auto& pblock : maker.MakeChain(hashFork, 3))
                Add(pblock);
            Confirm(); // what was in them
            break;
        }
        case 1:
            Receive(UNITS_PER_COIN);
            nExpected += UNITS_PER_COIN;
            break;
        default:
            Confirm();
        }
        ASSERT_EQ(wallet->GetBalance() + wallet->GetUnconfirmedBalance(), nExpected) << nRound;
    }
    Confirm();
    EXPECT_EQ(wallet->GetBalance(), nExpected);
    Reopen();
    EXPECT_EQ(wallet->GetBalance(), nExpected);
}

} // namespace
