#pragma once

#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "support/wallet_chain.h"
#include "wallet/staking.h"

#include <memory>
#include <optional>
#include <stdexcept>

// A wallet that owns all the money of a chain. After one more block, only stakes make blocks.
class CTestStakingWallet : public CTestWalletChain
{
public:
    explicit CTestStakingWallet(const boost::filesystem::path& directory)
        : CTestWalletChain(directory), miner(*chain, miningHooks)
    {
        std::set<CKeyID> ids;
        maker.Keys().ListKeyIds(ids);
        CKey key;
        EXPECT_TRUE(maker.Keys().FindKey(*ids.begin(), key) && wallet->AddKey(key));
        SetMockTime(Params().GenesisBlock().nTime + 30'000);
        Grow(static_cast<size_t>(Params().GetLastPowHeight()) - 1);
        staker.emplace(*wallet);
    }

    std::unique_ptr<CBlockCandidate> FindBlock()
    {
        SetMockTime(chain->chainActive.Tip()->nTime + 60);
        std::unique_ptr<CBlockCandidate> candidate;
        for (int nTries = 0; !candidate && nTries < 20; ++nTries, SetMockTime(GetTime() + 45))
            candidate = miner.Assembler().CreateStakedBlock(*staker);
        return candidate;
    }
    // The coinstake of the next block.
    CTransaction Stake()
    {
        const auto candidate = FindBlock();
        if (!candidate || !staker->SignBlock(candidate->block))
            throw std::runtime_error("The wallet finds no block.");
        Add(std::make_shared<CBlock>(candidate->block));
        return candidate->block.vtx[1];
    }

    // Pay a masternode, where there is one.
    struct CHooks : CMiningHooks
    {
        static constexpr CAmount kReward = UNITS_PER_COIN * 85 / 100;
        CScript masternode;
        void AddBlockPayeeOutputs(CMutableTransaction& tx, const CBlockIndex&) override
        {
            if (masternode.empty())
                return;
            if (tx.vout.back().nValue < kReward) { // half of a small coin
                tx.vout[1].nValue += tx.vout.back().nValue;
                tx.vout.pop_back();
            }
            tx.vout.back().nValue -= kReward;
            tx.vout.emplace_back(kReward, masternode);
        }
    } miningHooks;
    CMiner miner;
    std::optional<CWalletStaker> staker;
};
