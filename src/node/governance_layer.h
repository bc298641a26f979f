#pragma once

#include "node/layer.h"

#include <memory>

class CValidationInterface;
struct CGovernanceParts;

// Budgets and votes of the community in the life of the node. It comes after the masternodes' layer, whose parts it
// uses. With "-litemode" it hears nothing of them.
class CGovernanceLayer : public CNodeLayer
{
public:
    CGovernanceLayer();
    ~CGovernanceLayer() override;

    std::vector<CNodeOption> Options() const override;

    bool BeforeChain(CNodeContext& node) override;
    bool AfterChain(CNodeContext& node) override;
    void OnReady(CNodeContext& node) override;
    void Save(CNodeContext& node) override;
    void Close(CNodeContext& node) override;

private:
    std::unique_ptr<CGovernanceParts> parts; // from AfterChain to Close
    std::shared_ptr<CValidationInterface> listener;
};
