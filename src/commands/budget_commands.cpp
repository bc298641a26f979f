#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "commands/context.h"
#include "commands/governance_commands.h"
#include "commands/groups.h"
#include "commands/wallet_params.h"
#include "governance/budget_manager.h"
#include "masternode/synchronisation.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/reward.h"
#include "wallet/collateral.h"

#include <univalue.h>

// The commands that ask the community for money, and that tell what others ask for.

namespace {

CVotedObjects<CBudgetProposal>& Proposals()
{
    return Governance().budgets.proposals;
}

const std::vector<CHelpValue> kProposalArguments{
    kProposalNameHelp,
    {"url", "string, required", "page that describes it: up to 64 of these characters, so none of =, & and %"},
    {"payment-count", "numeric, required", "for how many months"},
    {"block-start", "numeric, required",
     "height of the first payment: what getnextsuperblock tells, or 43200 blocks later, and so on"},
    {"vrx-address", "string, required", "who is paid; no address of a script"},
    {"monthly-payment", "numeric, required", "VRX, 10 at least"}};

const std::string kProposalExample =
    R"("test-proposal", "https://example.org/proposal", 2, 820800, "2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", 500)";

// What the first six parameters ask for.
CBudgetProposal ProposalFromParams(const UniValue& params)
{
    CBudgetProposal proposal;
    proposal.strProposalName = LimitedTextParam(params[0], "proposal name", 20);
    proposal.strURL = LimitedTextParam(params[1], "url", 64);
    const int64_t nPayments = params[2].get_int64();
    if (nPayments < 1)
        throw std::runtime_error("Invalid payment count, must be more than zero.");

    const int nNextStart = NextCycleStart(Node().chain.GetChainHeight());
    proposal.nBlockStart = params[3].get_int();
    if (proposal.nBlockStart % GetBudgetCycleBlocks() != 0)
        throw std::runtime_error(
            FormatString("Invalid block start - must be a budget cycle block. Next valid block: %d", nNextStart));
    if (proposal.nBlockStart < nNextStart)
        throw std::runtime_error("Invalid block start, must be more than current height.");
    const std::optional<int32_t> nBlockEnd = ProposalBlockEnd(proposal.nBlockStart, nPayments);
    if (!nBlockEnd)
        throw std::runtime_error("Invalid payment count, the last payment would be too far ahead.");
    proposal.nBlockEnd = *nBlockEnd;

    proposal.address = BuildScriptForDestination(DestinationFromJsonValue(params[4]));
    proposal.nAmount = AmountFromJsonValue(params[5]);
    return proposal;
}

const CCommandHelp kPrepareBudgetHelp{
    .usage = R"(preparebudget "proposal-name" "url" payment-count block-start "vrx-address" monthy-payment)",
    .purpose = "Prepare proposal for network by signing and creating tx"
               "\nThis burns 50 VRX at once, and nobody gets them back, whatever masternodes decide. They vote on "
               "whether the network pays you each month, as soon as submitbudget has told them.",
    .fNeedsUnlocked = true,
    .arguments = kProposalArguments,
    .result = {{"fee-tx", "string", "transaction of the fee, for submitbudget"}},
    .examples = {{kProposalExample}},
};

UniValue preparebudget(const UniValue& params, bool fHelp)
{
    kPrepareBudgetHelp.Check(params, fHelp);
    RequireReadyToPay();
    const CBudgetProposal proposal = ProposalFromParams(params);
    RequireTextLeft(params[0], params[1], "url");
    if (proposal.nBlockStart - Node().chain.GetChainHeight() <= GetProposalLeadBlocks())
        throw std::runtime_error(
            FormatString("Invalid block start, masternodes could not decide in time. Next valid block: %d",
                         proposal.nBlockStart + GetBudgetCycleBlocks()));
    RequireNewAndValid(Proposals(), proposal, "Proposal");
    return PayFee(GetBudgetSystemCollateralTX, proposal.GetHash(), proposal.kKind.nFee, "proposal");
}

const CCommandHelp kSubmitBudgetHelp{
    .usage = R"(submitbudget "proposal-name" "url" payment-count block-start "vrx-address" monthy-payment "fee-tx")",
    .purpose = "Submit proposal to the network"
               "\nGive it the same arguments as preparebudget, once its fee has 6 confirmations.",
    .arguments = JoinHelp({kProposalArguments, {{"fee-tx", "string, required", "what preparebudget answered"}}}),
    .result = {{"votehash", "string", "hash of the proposal, for mnbudgetvote"}},
    .examples = {{kProposalExample + ", " + kExampleHash}},
};

UniValue submitbudget(const UniValue& params, bool fHelp)
{
    kSubmitBudgetHelp.Check(params, fHelp);
    CBudgetProposal proposal = ProposalFromParams(params);
    proposal.nFeeTXHash = ParseHashParam(params[6], "parameter 1");
    return Submit(Proposals(), proposal, Masternodes().sync.IsBlockchainSynced());
}

UniValue ProposalToJson(const CVotedObject<CBudgetProposal>& stored)
{
    const CBudgetProposal& proposal = stored.object;
    CTxDestination destination;
    ExtractScriptDestination(proposal.address, destination);
    UniValue object(UniValue::VOBJ);
    object.pushKV("Name", SanitizeText(proposal.strProposalName));
    object.pushKV("URL", SanitizeText(proposal.strURL));
    object.pushKV("Hash", stored.hash.ToText());
    object.pushKV("FeeHash", proposal.nFeeTXHash.ToText());
    object.pushKV("BlockStart", proposal.nBlockStart);
    object.pushKV("BlockEnd", proposal.nBlockEnd);
    object.pushKV("TotalPaymentCount", proposal.GetTotalPaymentCount());
    object.pushKV("RemainingPaymentCount", proposal.GetRemainingPaymentCount(Node().chain.GetChainHeight()));
    object.pushKV("PaymentAddress", CEncodedAddress(destination).ToBase58());
    AddTally(stored.votes, object);
    object.pushKV("TotalPayment", AmountToJsonValue(proposal.GetTotalPayment()));
    object.pushKV("MonthlyPayment", AmountToJsonValue(proposal.nAmount));
    object.pushKV("IsEstablished", proposal.IsEstablished());
    AddValidity(Proposals(), stored, object);
    return object;
}

// What ProposalToJson tells.
const std::vector<CHelpValue> kProposalHelp =
    JoinHelp({{{"Name", "string"},
               {"URL", "string", "page that describes it"},
               {"Hash", "string", "for mnbudgetvote"},
               {"FeeHash", "string", "transaction of the fee"},
               {"BlockStart", "numeric", "height of the first payment"},
               {"BlockEnd", "numeric", "height behind the last one"},
               {"TotalPaymentCount", "numeric", "payments, one each month"},
               {"RemainingPaymentCount", "numeric", "those to come"},
               {"PaymentAddress", "string", "who is paid"}},
              TallyHelp(),
              {{"TotalPayment", "numeric", "VRX, all together"},
               {"MonthlyPayment", "numeric", "VRX"},
               {"IsEstablished", "boolean", "whether it is a day old: earlier, it isn't paid"}},
              ValidityHelp()});

const CCommandHelp kGetBudgetInfoHelp{
    .usage = R"(getbudgetinfo ( "proposal" ))",
    .purpose = "Show current masternode budgets"
               "\nThat is what the community is asked to pay for, and how masternodes have voted.",
    .arguments = {{"proposal", "string, optional", "its name; without it, all that are valid"}},
    .result = {{.kind = "array", .members = {{.kind = "object", .members = kProposalHelp}}}},
};

UniValue getbudgetinfo(const UniValue& params, bool fHelp)
{
    kGetBudgetInfoHelp.Check(params, fHelp);
    UniValue proposals(UniValue::VARR);
    for (const CVotedObject<CBudgetProposal>& stored : ListToShow(Proposals(), params))
        proposals.push_back(ProposalToJson(stored));
    return proposals;
}

const CCommandHelp kGetBudgetProjectionHelp{
    .usage = "getbudgetprojection",
    .purpose = "Show the projection of which proposals will be paid the next cycle"
               "\nThe best come first, as the votes stand now.",
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members =
                                 JoinHelp({kProposalHelp,
                                           {{"Alloted", "numeric", "VRX that it gets next"},
                                            {"TotalBudgetAlloted", "numeric", "VRX for this and those above"}}})}}}},
};

UniValue getbudgetprojection(const UniValue& params, bool fHelp)
{
    kGetBudgetProjectionHelp.Check(params, fHelp);
    UniValue proposals(UniValue::VARR);
    CAmount nTotal = 0;
    for (const CVotedObject<CBudgetProposal>& stored : Governance().budgets.GetBudget()) {
        nTotal += stored.object.nAmount;
        UniValue object = ProposalToJson(stored);
        object.pushKV("Alloted", AmountToJsonValue(stored.object.nAmount));
        object.pushKV("TotalBudgetAlloted", AmountToJsonValue(nTotal));
        proposals.push_back(object);
    }
    return proposals;
}

const CCommandHelp kGetBudgetVotesHelp{
    .usage = R"(getbudgetvotes "proposal-name")",
    .purpose = "Print vote information for a budget proposal",
    .arguments = {{"proposal-name", "string, required"}},
    .result = {VotesHelp("stands for the masternode")},
    .examples = {{R"("test-proposal")"}},
};

UniValue getbudgetvotes(const UniValue& params, bool fHelp)
{
    kGetBudgetVotesHelp.Check(params, fHelp);
    UniValue votes(UniValue::VARR);
    for (const CCastVote<CBudgetVote>& cast : Proposals().ListVotes(FindByNameParam(Proposals(), params[0]).hash))
        votes.push_back(VoteToJson(cast, cast.key));
    return votes;
}

const CCommandHelp kGetNextSuperblockHelp{
    .usage = "getnextsuperblock",
    .purpose = "Print the next super block height"
               "\nSuch a block comes once a month, and pays the proposals that masternodes have voted for.",
    .result = {{"height", "numeric"}},
};

UniValue getnextsuperblock(const UniValue& params, bool fHelp)
{
    kGetNextSuperblockHelp.Check(params, fHelp);
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    return pindexTip ? UniValue(NextCycleStart(pindexTip->nHeight)) : UniValue("unknown");
}

const CCommandHelp kCheckBudgetsHelp{
    .usage = "checkbudgets",
    .purpose = "Initiates a buddget check cycle manually"
               "\nThe node forgets proposals that are over or no longer valid. It does so by itself, too.",
};

UniValue checkbudgets(const UniValue& params, bool fHelp)
{
    kCheckBudgetsHelp.Check(params, fHelp);
    Governance().budgets.CheckAndRemove();
    return {};
}

constexpr CRPCCommandEntry kBudgetCommands[] = {
    {"varnex", "checkbudgets", checkbudgets, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getbudgetinfo", getbudgetinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getbudgetprojection", getbudgetprojection, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getbudgetvotes", getbudgetvotes, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getnextsuperblock", getnextsuperblock, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "preparebudget", preparebudget, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "submitbudget", submitbudget, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> BudgetCommands()
{
    return kBudgetCommands;
}
