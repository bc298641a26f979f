#include "commands/context.h"
#include "commands/governance_commands.h"
#include "commands/groups.h"
#include "commands/masternode_texts.h"
#include "commands/wallet_params.h"
#include "foundation/encodings.h"
#include "foundation/text.h"
#include "governance/budget_manager.h"
#include "masternode/local_masternode.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"

#include <univalue.h>

#include <algorithm>
#include <string_view>

// The commands that vote on budgets, and the old name of all commands for them.

namespace {

const CCommandHelp kBudgetVoteHelp = VoteHelp("mnbudgetvote", "Vote on a budget proposal", "getbudgetinfo");

UniValue mnbudgetvote(const UniValue& params, bool fHelp)
{
    std::string strMode = params.empty() ? "" : params[0].get_str();
    if (strMode == "vote")
        strMode = "local";
    else if (strMode.starts_with("vote-"))
        strMode.erase(0, 5);
    if (fHelp || !IsVoterMode(strMode, params.size()))
        kBudgetVoteHelp.Throw();
    const uint256 hash = ParseHashParam(params[1], "parameter 1");
    const std::optional<int32_t> nVote = VoteChoiceFromText(params[2].get_str());
    if (!nVote)
        return kNoVoteChoice;
    return VoteWith(ListVoters(strMode, TextParam(params, 3)), Governance().budgets.proposals, hash, *nVote,
                    strMode == "local" ? "Error voting : " : "");
}

const CCommandHelp kBudgetRawVoteHelp{
    .usage = R"(mnbudgetrawvote "masternode-tx-hash" masternode-tx-index "proposal-hash" yes|no time "vote-sig")",
    .purpose = "Compile and relay a proposal vote with provided external signature instead of signing vote internally"
               "\nIt is for masternodes whose keys are kept elsewhere. With yours at hand, use mnbudgetvote.",
    .fBreaksPurpose = false,
    .arguments = {{"masternode-tx-hash", "string, required", kCollateralTx},
                  {"masternode-tx-index", "numeric, required", kCollateralOutput},
                  {"proposal-hash", "string, required", "as getbudgetinfo tells it"},
                  {"yes|no", "string, required"},
                  {"time", "numeric, required", "Unix time of the vote, as it was signed"},
                  {"vote-sig", "string, required", "signature with the masternode's key, in base64"}},
    .result = {{"status", "string", "\"Voted successfully\", or why not"}},
    .examples = {{R"("7a1c4e93b5d20f68e1a3c7954d8b6f20c9e5731ab84d02f6357e9c1b8a4d6f03", 1, )" +
                  std::string(kExampleHash) +
                  R"(, "yes", 1800000000, )"
                  R"("HzuxLto8KY213iVZf1TZJPLhfniiatiVPtghjuaC8Lu+kCHi8wCdFSyRG/HyXsaDqQJxQWZ2evvY5b0PsBJOy4o=")"}},
};

UniValue mnbudgetrawvote(const UniValue& params, bool fHelp)
{
    kBudgetRawVoteHelp.Check(params, fHelp);
    CBudgetVote vote;
    vote.vin = CTxIn(ParseHashParam(params[0], "mn tx hash"), static_cast<uint32_t>(params[1].get_int64()));
    vote.nProposalHash = ParseHashParam(params[2], "Proposal hash");
    const std::optional<int32_t> nVote = VoteChoiceFromText(params[3].get_str());
    if (!nVote)
        return kNoVoteChoice;
    vote.nVote = *nVote;
    vote.nTime = params[4].get_int64();
    bool fInvalid = false;
    vote.vchSig = DecodeBase64Text(params[5].get_str().c_str(), &fInvalid);
    if (fInvalid)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Malformed base64 encoding");

    std::string strError;
    switch (Governance().budgets.proposals.AddVote(vote, strError)) {
    case VoteVerdict::Counted:
        return "Voted successfully";
    case VoteVerdict::UnknownMasternode:
        return "Failure to find masternode in list : " + vote.vin.ToText();
    case VoteVerdict::BadSignature:
        return strError;
    case VoteVerdict::Early:
    case VoteVerdict::Refused:
        break;
    }
    return "Error voting : " + strError;
}

// Final budgets.

// The hash behind the subcommand.
uint256 BudgetHashParam(const UniValue& params, const std::string& strUsage)
{
    if (params.size() != 2)
        throw std::runtime_error("Correct usage is '" + strUsage + "'");
    return uint256(params[1].get_str());
}

UniValue VoteWithMany(const UniValue& params)
{
    const uint256 hash = BudgetHashParam(params, "mnfinalbudget vote-many BUDGET_HASH");
    CVoteSummary summary;
    UniValue detail(UniValue::VOBJ);
    for (const CNamedVoter& masternode : ListVoters("many")) {
        std::string strError = masternode.strError;
        const bool fVoted =
            masternode.voter && CastVote(Governance().budgets.finalBudgets, masternode, {{}, hash}, strError);
        UniValue object(UniValue::VOBJ);
        object.pushKV("result", fVoted ? "success" : masternode.voter ? strError : "failed");
        if (!masternode.voter)
            object.pushKV("errorMessage", strError);
        detail.pushKV(masternode.strNode, object);
        summary.Count(fVoted);
    }
    return summary.ToJson(detail);
}

UniValue VoteLocally(const UniValue& params)
{
    const uint256 hash = BudgetHashParam(params, "mnfinalbudget vote BUDGET_HASH");
    if (!Masternodes().local.IsOn())
        return "Error upon calling SetKey";
    const CNamedVoter masternode = ListVoters("local").front();
    if (!masternode.voter)
        return masternode.strError;
    std::string strError;
    return CastVote(Governance().budgets.finalBudgets, masternode, {{}, hash}, strError) ? "success"
                                                                                         : "Error voting : " + strError;
}

UniValue ShowFinalBudgets(const UniValue&)
{
    const CBudgetManager& budgets = Governance().budgets;
    UniValue shown(UniValue::VOBJ);
    for (const CVotedObject<CFinalizedBudget>& stored : budgets.GetFinalizedBudgets()) {
        const CFinalizedBudget& budget = stored.object;
        std::string strError;
        UniValue object(UniValue::VOBJ);
        object.pushKV("FeeTX", budget.nFeeTXHash.ToText());
        object.pushKV("Hash", stored.hash.ToText());
        object.pushKV("BlockStart", budget.GetBlockStart());
        object.pushKV("BlockEnd", budget.GetBlockEnd());
        object.pushKV("Proposals", budgets.GetProposalNames(budget));
        object.pushKV("VoteCount", stored.votes.listed.nYeas);
        object.pushKV("Status", budgets.GetStatus(budget));
        object.pushKV("IsValid", budgets.finalBudgets.Check(stored, strError));
        object.pushKV("IsValidReason", strError);
        // Most of them are called "main".
        const std::string strName = SanitizeText(budget.strBudgetName);
        shown.pushKV(shown.exists(strName) ? strName + "-" + stored.hash.ToText() : strName, object);
    }
    return shown;
}

UniValue ShowFinalBudgetVotes(const UniValue& params)
{
    const uint256 hash = BudgetHashParam(params, "mnbudget getvotes budget-hash");
    if (!Governance().budgets.finalBudgets.Find(hash))
        return "Unknown budget hash";
    UniValue votes(UniValue::VOBJ);
    for (const CCastVote<CFinalizedBudgetVote>& cast : Governance().budgets.finalBudgets.ListVotes(hash)) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("nHash", cast.key.ToText());
        object.pushKV("nTime", cast.vote.nTime);
        object.pushKV("fValid", cast.fValid);
        votes.pushKV(cast.vote.vin.prevout.ToShortText(), object);
    }
    return votes;
}

UniValue mnfinalbudget(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.empty() ? "" : params[0].get_str();
    if (!fHelp) {
        if (strCommand == "suggest") // it does nothing
            return {};
        if (strCommand == "vote-many")
            return VoteWithMany(params);
        if (strCommand == "vote")
            return VoteLocally(params);
        if (strCommand == "show")
            return ShowFinalBudgets(params);
        if (strCommand == "getvotes")
            return ShowFinalBudgetVotes(params);
    }
    throw std::runtime_error("mnfinalbudget \"command\"... ( \"passphrase\" )\n"
                             "Vote or show current budgets\n"
                             "\nAvailable commands:\n"
                             "  vote-many   - Vote on a finalized budget with all of your masternode.conf\n"
                             "  vote        - Vote on a finalized budget\n"
                             "  show        - Show existing finalized budgets\n"
                             "  getvotes    - Get vote information for each finalized budget\n");
}

// The old names of the commands.
struct CSubcommand
{
    std::string_view name;
    std::string_view command;
    std::string_view help;
};

constexpr CSubcommand kSubcommands[] = {
    {"prepare", "preparebudget", "Prepare proposal for network by signing and creating tx"},
    {"submit", "submitbudget", "Submit proposal to the network"},
    {"vote-many", "mnbudgetvote", "Vote on a Varnex initiative"},
    {"vote-alias", "", "Vote on a Varnex initiative"},
    {"vote", "mnbudgetvote", "Vote on a Varnex initiative/budget"},
    {"getvotes", "getbudgetvotes", "Print vote information for a budget proposal"},
    {"getinfo", "getbudgetinfo", "Show current masternode budgets"},
    {"show", "getbudgetinfo", "Show current masternode budgets"},
    {"projection", "getbudgetprojection", "Show the projection of which proposals will be paid the next cycle"},
    {"check", "checkbudgets", "Forget proposals that are over or no longer valid"},
    {"nextblock", "getnextsuperblock", "Print the next super block height"},
};

UniValue mnbudget(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.empty() ? "" : params[0].get_str();
    const auto subcommand = std::ranges::find(kSubcommands, strCommand, &CSubcommand::name);
    if (fHelp || subcommand == std::end(kSubcommands)) {
        std::string text = "mnbudget \"command\"... ( \"passphrase\" )\n"
                           "\nVote or show current budgets\n"
                           "This command is deprecated, please see individual command documentation for future "
                           "reference\n\n"
                           "\nAvailable commands:\n";
        for (const CSubcommand& row : kSubcommands)
            text += FormatString("  %-11s - %s\n", std::string(row.name), std::string(row.help));
        throw std::runtime_error(text);
    }
    if (subcommand->command.empty())
        throw std::runtime_error("vote-alias is not supported with this command\n"
                                 "Please use mnbudgetvote instead.\n");
    // Only "mnbudgetvote" knows the old names by itself.
    UniValue forwarded(UniValue::VARR);
    for (size_t i = subcommand->command == "mnbudgetvote" ? 0 : 1; i < params.size(); ++i)
        forwarded.push_back(params[i]);
    return rpcCommandTable.Find(subcommand->command)->actor(forwarded, false);
}

constexpr CRPCCommandEntry kBudgetVoteCommands[] = {
    {"varnex", "mnbudget", mnbudget, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "mnbudgetrawvote", mnbudgetrawvote, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "mnbudgetvote", mnbudgetvote, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "mnfinalbudget", mnfinalbudget, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> BudgetVoteCommands()
{
    return kBudgetVoteCommands;
}
