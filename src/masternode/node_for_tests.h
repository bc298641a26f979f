#pragma once

#include "masternode/block_payments.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/node_chain_view.h"
#include "masternode/spork_key_for_tests.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

// A node of the regression-test network that follows a real chain, sets switches and knows masternodes. Who derives
// from it answers the chain's questions about blocks.
class CTestMasternodeNode : protected CChainHooks
{
protected:
    CTestMasternodeNode()
    {
        ASSERT(chain.LoadBlockIndexDB() && chain.LoadBlockIndex());
        ASSERT(sporks.SetPrivKey(SecretText(TestSporkKey())));
    }
    ~CTestMasternodeNode() override { SetMockTime(0); }

    bool IsSporkEnabled(int nSpork) const override { return sporks.IsSporkEnabled(nSpork); }

    // The next block, which pays whom it has to, and `change` what it likes.
    std::shared_ptr<const CBlock> Make(const CBlockPayments& payments,
                                       const std::function<void(CMutableTransaction&)>& change = {},
                                       const std::vector<CTransaction>& vtx = {})
    {
        const CBlockIndex& tip = *chain.GetTip();
        const auto Pay = [&](CBlock& block) {
            CTransaction& paying = block.vtx.back();
            CMutableTransaction tx(paying);
            payments.AddBlockPayeeOutputs(tx, tip);
            if (change)
                change(tx);
            if (block.vtx.size() == 1)
                paying = CTransaction(tx);
            else
                paying = maker.Sign(tx, maker.CoinsAt(tip.GetBlockHash()).at(tx.vin[0].prevout).txout);
            block.vtx.insert(block.vtx.end(), vtx.begin(), vtx.end());
        };
        return maker.MakeChanged(tip.GetBlockHash(), Pay, Spacing());
    }
    // So that miners have little to do.
    uint32_t Spacing() const { return maker.ChooseSpacing(chain.GetTip()->GetBlockHash(), 60); }
    // True when the block becomes the tip.
    bool Add(const std::shared_ptr<const CBlock>& pblock)
    {
        SetMockTime(std::max<int64_t>(GetTime(), pblock->nTime));
        CValidationState state;
        chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock);
        return chain.GetTip()->GetBlockHash() == pblock->GetHash();
    }

    struct CSelected
    {
        CSelected()
        {
            SelectNetworkParams(NET_REGTEST);
            SetMockTime(Params().GenesisBlock().nTime);
        }
    } selected; // comes first
    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainState chain{{.directory = folder.path(), .fInMemory = true}, signals, *this};
    const CNodeMasternodeChain view{chain};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{view, sporks, network};
    CTestBlockMaker maker;
};
