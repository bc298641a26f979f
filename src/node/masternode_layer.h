#pragma once

#include "masternode/sporks.h"
#include "node/layer.h"
#include "node/masternode_options.h"

#include <memory>

struct CMasternodeParts;

// Masternodes and the network's switches in the life of the node. With "-litemode" it hears nothing of both from peers,
// and stakes without asking.
class CMasternodeLayer : public CNodeLayer
{
public:
    CMasternodeLayer();
    ~CMasternodeLayer() override;

    std::vector<CNodeOption> Options() const override;

    bool BeforeThreads(CNodeContext& node) override;
    bool BeforeChain(CNodeContext& node) override;
    bool OnChainOpened(CNodeContext& node) override;
    bool AfterChain(CNodeContext& node) override;
    bool BeforeNetwork(CNodeContext& node) override;
    void OnReady(CNodeContext& node) override;
    void Save(CNodeContext& node) override;
    void Close(CNodeContext& node) override;

private:
    // So that no payment and no stake takes what masternodes of the user run on, or shall run on.
    bool LockCollaterals(const CMasternodeConfigList& config);

    CSporkManager sporks;
    CMasternodeSettings settings;
    CQuickTXSettings quickTXSettings;
    std::unique_ptr<CMasternodeParts> parts; // from AfterChain to Close
};
