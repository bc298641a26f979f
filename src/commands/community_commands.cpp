#include "commands/context.h"
#include "commands/governance_commands.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/wallet_params.h"
#include "governance/community_vote_manager.h"
#include "masternode/synchronisation.h"
#include "rpc/parameters.h"
#include "validation/chain_state.h"
#include "wallet/collateral.h"

#include <univalue.h>

#include <map>

// The commands that ask the community for its opinion, and that answer.

namespace {

CVotedObjects<CCommunityProposal>& Proposals()
{
    return Governance().community.proposals;
}

constexpr char kProposalArguments[] =
    "\nArguments:\n"
    "1. \"proposal-name\"         (string, required) Desired proposal name (20 character limit)\n"
    "2. \"proposal-description\"  (string, required) Description of proposal (160 character limit)\n"
    "                           All characters but letters, digits and blanks and .,;_-/:?@() are taken out of both.\n"
    "3. block-end               (numeric, required) Last block available for votes\n";

// What the first three parameters ask.
CCommunityProposal ProposalFromParams(const UniValue& params)
{
    CCommunityProposal proposal;
    proposal.strProposalName = LimitedTextParam(params[0], "proposal name", 20);
    proposal.strDescription = LimitedTextParam(params[1], "proposal description", 160);
    proposal.nBlockEnd = params[2].get_int();
    if (proposal.nBlockEnd < Node().chain.GetChainHeight())
        throw std::runtime_error("Invalid block end - must be a higher than current block height.");
    return proposal;
}

UniValue preparecommunityproposal(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 3)
        ThrowHelp("preparecommunityproposal \"proposal-name\" \"proposal-description\" block-end\n"
                  "\nPrepare community proposal for network by signing and creating tx\n"
                  "It costs 25 VRX, which nobody gets back. Submit the proposal with submitcommunityproposal and the "
                  "same arguments when the transaction is confirmed.\n" +
                      std::string(kProposalArguments) +
                      "\nResult:\n"
                      "\"xxxx\"                    (string) proposal fee hash (if successful) or error message (if "
                      "failed)\n"
                      "\nExamples:\n",
                  "\"test-proposal\" \"proposal-description\" 820800",
                  "\"test-proposal\", \"proposal-description\", 820800");
    RequireReadyToPay();
    const CCommunityProposal proposal = ProposalFromParams(params);
    RequireTextLeft(params[0], params[1], "proposal description");
    RequireNewAndValid(Proposals(), proposal, "Community Proposal");
    return PayFee(GetCommunityVoteSystemCollateralTX, proposal.GetHash(), proposal.kKind.nFee, "community proposal");
}

UniValue submitcommunityproposal(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 4)
        ThrowHelp("submitcommunityproposal \"proposal-name\" \"proposal-description\" block-end \"fee-tx\"\n"
                  "\nSubmit community proposal to the network\n" +
                      std::string(kProposalArguments) +
                      "4. \"fee-tx\"                (string, required) Transaction hash from preparecommunityproposal "
                      "command\n"
                      "\nResult:\n"
                      "\"xxxx\"                    (string) proposal hash (if successful) or error message (if "
                      "failed)\n"
                      "\nExamples:\n",
                  "\"test-proposal\" \"proposal-description\" 820800 " + std::string(kExampleHash),
                  "\"test-proposal\", \"proposal-description\", 820800, " + std::string(kExampleHash));
    CCommunityProposal proposal = ProposalFromParams(params);
    proposal.nFeeTXHash = ParseHashParam(params[3], "parameter 1");
    return Submit(Proposals(), proposal, Masternodes().sync.IsBlockchainSynced());
}

UniValue getcommunityinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowProposalsHelp(
            "getcommunityinfo ( \"proposal\" )\n"
            "\nShow current community proposals\n"
            "\nArguments:\n"
            "1. \"proposal\"    (string, optional) Proposal name\n",
            {.strFirst = "    \"Name\": \"xxxx\",               (string) Proposal Name\n"
                         "    \"Description\": \"xxxx\",        (string) Proposal Description\n"
                         "    \"Hash\": \"xxxx\",               (string) Proposal vote hash\n"
                         "    \"FeeHash\": \"xxxx\",            (string) Proposal fee hash\n"
                         "    \"BlockEnd\": n,                (numeric) Proposal ending block\n",
             .strBehindVotes = "    \"IsEstablished\": true|false,  (boolean) More than five minutes old\n"});
    UniValue proposals(UniValue::VARR);
    for (const CVotedObject<CCommunityProposal>& stored : ListToShow(Proposals(), params)) {
        const CCommunityProposal& proposal = stored.object;
        UniValue object(UniValue::VOBJ);
        object.pushKV("Name", SanitizeText(proposal.strProposalName));
        object.pushKV("Description", SanitizeText(proposal.strDescription));
        object.pushKV("Hash", stored.hash.ToText());
        object.pushKV("FeeHash", proposal.nFeeTXHash.ToText());
        object.pushKV("BlockEnd", proposal.nBlockEnd);
        AddTally(stored.votes, object);
        object.pushKV("IsEstablished", proposal.IsEstablished());
        AddValidity(Proposals(), stored, object);
        proposals.push_back(object);
    }
    return proposals;
}

UniValue getcommunityproposalvotes(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowVotesHelp("getcommunityproposalvotes \"proposal-name\"\n"
                       "\nPrint vote information for a community proposal\n"
                       "\nArguments:\n"
                       "1. \"proposal-name\"    (string, required) Name of the community proposal\n",
                       "Hash of the vote");
    std::map<uint256, UniValue> votes; // by their hashes
    for (const CCastVote<CCommunityVote>& cast : Proposals().ListVotes(FindByNameParam(Proposals(), params[0]).hash))
        votes.emplace(cast.vote.GetHash(), VoteToJson(cast, cast.vote.GetHash()));
    UniValue list(UniValue::VARR);
    for (const auto& [hash, vote] : votes)
        list.push_back(vote);
    return list;
}

UniValue checkcommunityproposals(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("checkcommunityproposals\n"
                  "\nInitiates a community proposal check cycle manually\n"
                  "\nExamples:\n");
    Proposals().CheckAndRemove();
    return {};
}

UniValue mncommunityvote(const UniValue& params, bool fHelp)
{
    const std::string strMode = params.empty() ? "" : params[0].get_str();
    if (fHelp || !IsVoterMode(strMode, params.size()))
        ThrowVoteHelp("mncommunityvote", "Vote on a community proposal");
    const uint256 hash = ParseHashParam(params[1], "parameter 1");
    const std::optional<int32_t> nVote = VoteChoiceFromText(params[2].get_str());
    if (!nVote)
        throw std::runtime_error(kNoVoteChoice);
    return VoteWith(ListVoters(strMode, TextParam(params, 3)), Proposals(), hash, *nVote);
}

constexpr CRPCCommandEntry kCommunityCommands[] = {
    {"varnex", "checkcommunityproposals", checkcommunityproposals, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getcommunityinfo", getcommunityinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getcommunityproposalvotes", getcommunityproposalvotes, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "mncommunityvote", mncommunityvote, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "preparecommunityproposal", preparecommunityproposal, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "submitcommunityproposal", submitcommunityproposal, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> CommunityCommands()
{
    return kCommunityCommands;
}
