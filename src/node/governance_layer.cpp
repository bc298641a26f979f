#include "node/governance_layer.h"

#include "commands/node_wallet.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "governance/budget_manager.h"
#include "governance/community_vote_manager.h"
#include "governance/node_budget_chain.h"
#include "masternode/cache_file.h"
#include "masternode/local_masternode.h"
#include "masternode/node_chain_view.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/reports.h"

// All that needs the chain.
struct CGovernanceParts
{
    const CNodeMasternodeChain chain;
    const CNodeBudgetChain transactions;
    const CGovernanceWorld world;
    CBudgetManager budgets;
    CCommunityVoteManager community{world};
    CCacheFile budgetFile{"budget.dat", "MasternodeBudget", "mnbudget"};
    CCacheFile communityFile{"communityvote.dat", "MasternodeCommunityVote", "masternode"};
    CGovernanceContext commandContext;

    explicit CGovernanceParts(CNodeContext& node)
        : chain(*node.chain),
          transactions(*node.chain),
          world{chain,        transactions, node.masternodes->list, node.masternodes->sync, node.masternodes->sporks,
                NodeNetwork()},
          budgets(world, AutomationOf(node)),
          commandContext{budgets, community}
    {}

private:
    static CBudgetAutomation AutomationOf(CNodeContext& node)
    {
        CNodeWallet* pWallet = node.walletHost->GetNodeWallet();
        return {.strBudgetVoteMode = GetArgString("-budgetvotemode", CBudgetAutomation().strBudgetVoteMode),
                .GetVoter = [&local = node.masternodes->local] { return local.GetVoter(); },
                .pWallet = pWallet ? &pWallet->wallet : nullptr};
    }
};

namespace {

// What masternodes ask of the budgets.
class CNodeBudgets : public CMasternodeBudgets
{
public:
    explicit CNodeBudgets(const std::unique_ptr<CGovernanceParts>& partsIn) : parts(partsIn) {}

    void AskForBudgets(CNode& peer) override { peer.PushMessage(CBudgetProposal::kKind.strRequest, uint256()); }
    void AskForCommunityProposals(CNode& peer) override
    {
        peer.PushMessage(CCommunityProposal::kKind.strRequest, uint256());
    }
    std::optional<CBlockBudget> ListBlockPayments(int nHeight, const CBlockIndex& indexBelow) const override
    {
        return parts && !fLiteMode ? parts->budgets.ListBlockPayments(nHeight, indexBelow) : std::nullopt;
    }

private:
    const std::unique_ptr<CGovernanceParts>& parts; // null while the chain is loaded
};

class CBlockListener : public CValidationInterface
{
public:
    explicit CBlockListener(CGovernanceParts& partsIn) : parts(partsIn) {}

    void BlockAccepted(int nHeight) override
    {
        parts.budgets.NewBlock(nHeight);
        parts.community.NewBlock();
    }

private:
    CGovernanceParts& parts;
};

} // namespace

CGovernanceLayer::CGovernanceLayer() = default;

CGovernanceLayer::~CGovernanceLayer() = default;

std::vector<CNodeOption> CGovernanceLayer::Options() const
{
    return {{OptionGroup::Masternode,
             "-budgetvotemode=<mode>",
             "Change automatic finalized budget voting behavior. mode=auto: Vote for only exact finalized budget match "
             "to my generated budget. (string, default: %s)",
             {CBudgetAutomation().strBudgetVoteMode}}};
}

bool CGovernanceLayer::BeforeChain(CNodeContext& node)
{
    node.masternodeBudgets = std::make_unique<CNodeBudgets>(parts);
    return true;
}

bool CGovernanceLayer::AfterChain(CNodeContext& node)
{
    parts = std::make_unique<CGovernanceParts>(node);
    if (fLiteMode)
        return true;
    // While blocks are missing, so are fees, and all would be forgotten for good.
    const bool fKnowsFees = !node.chain->IsInitialSync();
    ReportInitProgress("Loading budget cache...");
    parts->budgetFile.Read(parts->budgets);
    if (fKnowsFees)
        parts->budgets.CheckAndRemove();
    parts->budgets.AddMessages(node.layerMessages);
    ReportInitProgress("Loading community cache...");
    parts->communityFile.Read(parts->community);
    if (fKnowsFees)
        parts->community.proposals.CheckAndRemove();
    parts->community.AddMessages(node.layerMessages);
    listener = std::make_shared<CBlockListener>(*parts);
    node.validationSignals.Register(listener);
    return true;
}

void CGovernanceLayer::OnReady(CNodeContext& node)
{
    node.commandContext->governance = &parts->commandContext;
}

void CGovernanceLayer::Save(CNodeContext& node)
{
    if (listener)
        node.validationSignals.Unregister(listener.get());
    if (parts) {
        parts->budgetFile.Write(parts->budgets);
        parts->communityFile.Write(parts->community);
    }
}

void CGovernanceLayer::Close(CNodeContext&)
{
    parts.reset();
}
