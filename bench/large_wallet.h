#pragma once

#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <utility>
#include <vector>

// A wallet with 1,000 coins, each of which it has paid to itself 100 times: 100,000 transactions in as many blocks as
// there are payments of a coin.
struct CLargeWallet : CTestDataDirectory, CTestWalletChain
{
    static constexpr size_t kCoins = 1'000;
    static constexpr size_t kBlocks = 100;

    CLargeWallet() : CTestWalletChain(path())
    {
        Grow(40);
        std::vector<CScript> scripts;
        for (int i = 0; i < 50; ++i)
            scripts.push_back(BuildScriptForDestination(NewAddress()));
        CTxDestination first;
        ExtractScriptDestination(scripts[0], first);
        wallet->AddWatchScript(CScript() << OP_1); // so that no block is too old
        signals.Unregister(wallet.get());
        pindexStart = chain->chainActive.Tip();
        Give(std::vector<CTxDestination>(kCoins, first), UNITS_PER_COIN);

        std::vector<std::pair<COutPoint, CTxOut>> coins;
        for (const auto& [out, coin] : maker.CoinsAt(Tip()))
            if (coin.txout.scriptPubKey == scripts[0])
                coins.emplace_back(out, coin.txout);
        for (size_t nBlock = 0; nBlock < kBlocks; ++nBlock) {
            std::vector<CTransaction> vtx;
            for (auto& [out, txout] : coins) {
                CMutableTransaction tx;
                tx.vin.emplace_back(out);
                tx.vout.emplace_back(txout.nValue - 10'000, scripts[(nBlock + out.n) % scripts.size()]);
                SignTxInput(*wallet, txout.scriptPubKey, tx, 0, SIGHASH_ALL);
                vtx.emplace_back(tx);
                out = {vtx.back().GetHash(), 0};
                txout = vtx.back().vout[0];
            }
            Add(maker.Make(Tip(), vtx));
        }
    }
    const CBlockIndex* pindexStart; // the last block without the wallet
};
