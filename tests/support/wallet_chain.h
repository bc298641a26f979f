#pragma once

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "script/standard.h"
#include "support/block_maker.h"
#include "validation/chain_state.h"
#include "wallet/database_environment.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_tx.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <tuple>
#include <vector>

// A chain, whose money belongs to the maker of its blocks, and a wallet on it that has nothing yet.
class CTestWalletChain
{
public:
    static constexpr const char* kFile = "wallet.dat";

    // Begins with what is in the directory.
    explicit CTestWalletChain(const boost::filesystem::path& directory)
    {
        chainSettings.directory = directory;
        chain = std::make_unique<CChainState>(chainSettings, signals, chainHooks);
        EXPECT_TRUE(chain->LoadBlockIndexDB() && chain->LoadBlockIndex());
        environment = std::make_unique<CWalletDBEnvironment>(directory);
        wallet = Open();
    }
    ~CTestWalletChain()
    {
        signals.UnregisterAll();
        SetMockTime(0);
    }

    std::shared_ptr<CWallet> Open(const std::string& strFile = kFile)
    {
        auto opened = std::make_shared<CWallet>(*chain, walletHooks, environment.get(), strFile);
        opened->settings.nKeyPoolSize = 5;
        bool fFirstRun;
        EXPECT_EQ(opened->LoadWallet(fFirstRun), WalletLoadResult::Ok);
        signals.Register(opened);
        return opened;
    }
    // As after a restart of the program, or a crash.
    void Reopen()
    {
        signals.Unregister(wallet.get());
        wallet.reset();
        wallet = Open();
    }

    void Add(const std::shared_ptr<const CBlock>& pblock)
    {
        CValidationState state;
        ASSERT_TRUE(chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock)) << state.GetRejectReason();
    }
    uint256 Tip() const { return chain->chainActive.Tip()->GetBlockHash(); }
    void Grow(size_t nBlocks)
    {
        for (const auto& pblock : maker.MakeChain(Tip(), nBlocks))
            Add(pblock);
    }

    static CTxDestination NewAddress(CWallet& of)
    {
        CPubKey pubkey;
        LOCK(of.cs_wallet);
        EXPECT_TRUE(of.keyPool.DrawKeyFromPool(pubkey));
        return pubkey.GetID();
    }
    CTxDestination NewAddress() { return NewAddress(*wallet); }

    // The next block, in which the maker pays so much to each of these addresses.
    void Give(const std::vector<CTxDestination>& addresses, CAmount nAmount)
    {
        const CAmount nTotal = nAmount * static_cast<CAmount>(addresses.size());
        auto [prevout, coin] = maker.MatureCoin(Tip());
        // One that stays mature when the last blocks are replaced.
        for (size_t nSkip = 1;
             coin.txout.nValue < nTotal + UNITS_PER_COIN || coin.pindexFrom->nHeight > chain->GetChainHeight() - 20;
             ++nSkip)
            std::tie(prevout, coin) = maker.MatureCoin(Tip(), nSkip);
        CMutableTransaction tx(maker.Pay(prevout, coin.txout));
        tx.vout = {CTxOut(coin.txout.nValue - nTotal - 10'000, maker.Script())};
        for (const CTxDestination& address : addresses)
            tx.vout.emplace_back(nAmount, BuildScriptForDestination(address));
        const auto pblock = maker.Make(Tip(), {maker.Sign(tx, coin.txout)});
        Add(pblock);
        EXPECT_EQ(Tip(), pblock->GetHash()) << "a stake has spent the same coin";
    }
    void Receive(CAmount nAmount) { Give({NewAddress()}, nAmount); }

    static bool Pay(CWallet& from, const CScript& scriptTo, CAmount nAmount, CAmount& nFee, std::string& strReason)
    {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(from);
        return from.CreateTransaction({{scriptTo, nAmount}}, wtx, changeKey, nFee, strReason) &&
               from.CommitTransaction(wtx, changeKey, strReason);
    }
    bool Pay(CAmount nAmount, CAmount& nFee, std::string& strReason)
    {
        return Pay(*wallet, maker.Script(), nAmount, nFee, strReason);
    }

    // All that the pool holds, parents first.
    std::vector<CTransaction> Pooled() const
    {
        std::vector<CTransaction> vtx;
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
        return vtx;
    }
    // A block with them.
    void Confirm() { Add(maker.Make(Tip(), Pooled())); }
    // The last blocks are replaced by one more, without payments.
    void Reorganise(int nBlocks)
    {
        const uint256 hashFork = chain->chainActive[chain->GetChainHeight() - nBlocks]->GetBlockHash();
        ++maker.nSeed;
        for (const auto& pblock : maker.MakeChain(hashFork, static_cast<size_t>(nBlocks) + 1))
            Add(pblock);
    }

    struct CNetwork
    {
        CNetwork()
        {
            SelectNetworkParams(NET_UNITTEST);
            GetModifiableParams().SetPowCheckSkipped(true);
        }
    } network; // comes first
    CTestBlockMaker maker;
    CChainSettings chainSettings;
    CValidationSignals signals;
    struct CLocks : CChainHooks
    {
        uint256 InstantLockOn(const COutPoint&) const override
        {
            return fFailing ? throw std::runtime_error("no memory") : txidLocked;
        }
        uint256 txidLocked; // another payment that has all coins
        bool fFailing = false;
    } chainHooks;
    struct CHooks : CWalletHooks
    {
        void RelayTransaction(const CTransaction& tx) override { relayed.push_back(tx.GetHash()); }
        std::vector<uint256> relayed;
    } walletHooks;
    std::unique_ptr<CChainState> chain;
    std::unique_ptr<CWalletDBEnvironment> environment;
    std::shared_ptr<CWallet> wallet;
};
