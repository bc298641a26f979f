#include "chaindata/chain_params.h"
#include "support/block_maker.h"
#include "support/data_directory.h"
#include "validation/chain_state.h"

#include <gtest/gtest.h>

namespace {

// A chain of the unit-test network, where blocks take no work, in a folder of its own.
class ChainState : public testing::Test
{
protected:
    ChainState()
    {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
        maker = std::make_unique<CTestBlockMaker>();
        settings.directory = folder.path();
        settings.fCheckBlockIndex = true;
        settings.fCheckPool = true;
        settings.nScriptThreads = 2;
        Open();
    }

    void Open()
    {
        chain = std::make_unique<CChainState>(settings, signals, hooks);
        ASSERT_TRUE(chain->LoadBlockIndexDB());
        ASSERT_TRUE(chain->LoadBlockIndex());
    }

    bool Add(const std::shared_ptr<const CBlock>& pblock)
    {
        state = CValidationState();
        return chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
    }
    uint256 AddChain(const uint256& hashPrev, size_t nBlocks)
    {
        uint256 hash = hashPrev;
        for (const auto& pblock : maker->MakeChain(hashPrev, nBlocks)) {
            EXPECT_TRUE(Add(pblock)) << state.GetRejectReason();
            hash = pblock->GetHash();
        }
        return hash;
    }
    uint256 Genesis() const { return Params().HashGenesisBlock(); }
    uint256 Tip() const { return chain->chainActive.Tip()->GetBlockHash(); }

    CTestDataDirectory folder;
    CChainSettings settings;
    CValidationSignals signals;
    CChainHooks hooks;
    std::unique_ptr<CTestBlockMaker> maker;
    std::unique_ptr<CChainState> chain;
    CValidationState state;
};

TEST_F(ChainState, BeginsWithTheFirstBlockOfTheNetwork)
{
    EXPECT_EQ(chain->GetChainHeight(), 0);
    EXPECT_EQ(Tip(), Genesis());
}

TEST_F(ChainState, GrowsFromMinedIntoStakedBlocks)
{
    const uint256 hash = AddChain(Genesis(), 260);
    EXPECT_EQ(Tip(), hash);
    EXPECT_EQ(chain->GetChainHeight(), 260);
    EXPECT_TRUE(chain->VerifyDB(4, 0));

    chain.reset();
    Open();
    EXPECT_EQ(Tip(), Genesis()); // nothing was flushed
}

} // namespace
