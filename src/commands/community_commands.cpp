/*
 * Lets the node's user put questions to all masternodes, list them and vote on them. Asking takes
 * two calls: preparecommunityproposal pays a fee tied to the hash of the proposal, and
 * submitcommunityproposal builds the proposal again from the same arguments, adds the hash of the
 * fee's transaction and sends it. Both read their arguments through ProposalFromParams, so that
 * equal input gives an equal proposal. The commands share the collection of proposals in the
 * governance context, and the table at the end makes them known to the RPC server.
 */
#include "commands/context.h"
#include "commands/governance_commands.h"
#include "commands/groups.h"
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

// Asks for the context on each call instead of keeping a reference, because start-up sets it and
// shutdown takes it back. Without one, Governance throws the error object, so no caller has to
// check.
CVotedObjects<CCommunityProposal>& Proposals()
{
    return Governance().community.proposals;
}

// Used in the help of both preparecommunityproposal and submitcommunityproposal, which must take
// the same first three arguments.
const std::vector<CHelpValue> kProposalArguments{
    kProposalNameHelp,
    {"proposal-description", "string, required", "the question: up to 160 of these characters"},
    {"block-end", "numeric, required", "height up to which you ask; later votes count, too"}};

const std::string kProposalExample = R"("test-proposal", "proposal-description", 820800)";

// What the first three parameters ask.
CCommunityProposal ProposalFromParams(const UniValue& params)
{
    CCommunityProposal proposal;
    // The limits here, 20 and 160 characters, are also told in the help texts and have to change
    // together with them.
    proposal.strProposalName = LimitedTextParam(params[0], "proposal name", 20);
    proposal.strDescription = LimitedTextParam(params[1], "proposal description", 160);
    proposal.nBlockEnd = params[2].get_int();
    // Both commands pass through this check. A question whose last block goes by while its fee
    // gathers confirmations is therefore refused by submitcommunityproposal, although the fee is
    // spent.
    if (proposal.nBlockEnd < Node().chain.GetChainHeight())
        throw std::runtime_error("Invalid block end - must be a higher than current block height.");
    return proposal;
}

const CCommandHelp kPrepareCommunityProposalHelp{
    .usage = R"(preparecommunityproposal "proposal-name" "proposal-description" block-end)",
    .purpose = "Burns 25 VRX at once, also when you only try the example: nobody gets them back. They pay for a "
               "question to all masternodes, which submitcommunityproposal then sends.",
    .fNeedsUnlocked = true,
    .arguments = kProposalArguments,
    .result = {{"fee-tx", "string", "transaction of the fee, for submitcommunityproposal"}},
    .examples = {{kProposalExample}},
};

UniValue preparecommunityproposal(const UniValue& params, bool fHelp)
{
    kPrepareCommunityProposalHelp.Check(params, fHelp);
    // All checks come before PayFee, since a burnt fee cannot be taken back: a wallet that cannot
    // pay, a bad argument or a proposal that is already known must end the command earlier.
    RequireReadyToPay();
    const CCommunityProposal proposal = ProposalFromParams(params);
    RequireTextLeft(params[0], params[1], "proposal description");
    RequireNewAndValid(Proposals(), proposal, "Community Proposal");
    // The hash is taken while nFeeTXHash is still unset, as the transaction of the fee does not
    // exist yet.
    return PayFee(GetCommunityVoteSystemCollateralTX, proposal.GetHash(), proposal.kKind.nFee, "community proposal");
}

const CCommandHelp kSubmitCommunityProposalHelp{
    .usage = R"(submitcommunityproposal "proposal-name" "proposal-description" block-end "fee-tx")",
    .purpose = "Sends a question to all masternodes. Give it the same arguments as preparecommunityproposal, once its "
               "fee has 6 confirmations.",
    .arguments =
        JoinHelp({kProposalArguments, {{"fee-tx", "string, required", "what preparecommunityproposal answered"}}}),
    .result = {{"votehash", "string", "hash of the proposal, for mncommunityvote"}},
    .examples = {{kProposalExample + ", " + kExampleHash}},
};

UniValue submitcommunityproposal(const UniValue& params, bool fHelp)
{
    kSubmitCommunityProposalHelp.Check(params, fHelp);
    // Nothing is kept from preparecommunityproposal. Another name, description or block end would
    // make a different proposal from the one that the fee was paid for.
    CCommunityProposal proposal = ProposalFromParams(params);
    proposal.nFeeTXHash = ParseHashParam(params[3], "parameter 1");
    return Submit(Proposals(), proposal, Masternodes().sync.IsBlockchainSynced());
}

// The fields are listed in the order in which getcommunityinfo adds them; TallyHelp and
// ValidityHelp stand where AddTally and AddValidity are called. A new field belongs in both
// places.
const CCommandHelp kGetCommunityInfoHelp{
    .usage = R"(getcommunityinfo ( "proposal" ))",
    .purpose = "Shows the questions to the community, and how masternodes have voted.",
    .arguments = {{"proposal", "string, optional",
                   "its name; without it, all but those that masternodes have clearly answered with no"}},
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = JoinHelp({{{"Name", "string"},
                                                   {"Description", "string", "the question"},
                                                   {"Hash", "string", "for mncommunityvote"},
                                                   {"FeeHash", "string", "transaction of the fee"},
                                                   {"BlockEnd", "numeric", "height up to which it is asked"}},
                                                  TallyHelp(),
                                                  {{"IsEstablished", "boolean", "whether it is five minutes old"}},
                                                  ValidityHelp()})}}}},
};

UniValue getcommunityinfo(const UniValue& params, bool fHelp)
{
    kGetCommunityInfoHelp.Check(params, fHelp);
    UniValue proposals(UniValue::VARR);
    for (const CVotedObject<CCommunityProposal>& stored : ListToShow(Proposals(), params)) {
        const CCommunityProposal& proposal = stored.object;
        UniValue object(UniValue::VOBJ);
        // Names and descriptions may have been written by others on the network, so they are
        // cleaned of unwanted characters before they are shown.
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

const CCommandHelp kGetCommunityProposalVotesHelp{
    .usage = R"(getcommunityproposalvotes "proposal-name")",
    .purpose = "Lists how each masternode has voted on a question to the community.",
    .arguments = {{"proposal-name", "string, required"}},
    .result = {VotesHelp("of the vote")},
    .examples = {{R"("test-proposal")"}},
};

UniValue getcommunityproposalvotes(const UniValue& params, bool fHelp)
{
    kGetCommunityProposalVotesHelp.Check(params, fHelp);
    // The map puts the votes in the order of their hashes, whatever order ListVotes has, and a
    // hash that comes twice is listed once.
    std::map<uint256, UniValue> votes; // by their hashes
    for (const CCastVote<CCommunityVote>& cast : Proposals().ListVotes(FindByNameParam(Proposals(), params[0]).hash))
        votes.emplace(cast.vote.GetHash(), VoteToJson(cast, cast.vote.GetHash()));
    UniValue list(UniValue::VARR);
    for (const auto& [hash, vote] : votes)
        list.push_back(vote);
    return list;
}

const CCommandHelp kCheckCommunityProposalsHelp{
    .usage = "checkcommunityproposals",
    .purpose = "Initiates a community proposal check cycle manually"
               "\nIt finds out which questions are still valid. The node does so by itself, too.",
};

UniValue checkcommunityproposals(const UniValue& params, bool fHelp)
{
    kCheckCommunityProposalsHelp.Check(params, fHelp);
    Proposals().CheckAndRemove();
    // An empty UniValue is null in JSON: the command has no result to tell.
    return {};
}

const CCommandHelp kCommunityVoteHelp =
    VoteHelp("mncommunityvote", "Answers a question to the community with your masternodes.", "getcommunityinfo");

UniValue mncommunityvote(const UniValue& params, bool fHelp)
{
    // Without parameters the mode is empty text, so that params[0] is not read as a string.
    const std::string strMode = params.empty() ? "" : params[0].get_str();
    // The mode decides how many parameters are needed, so both are checked together. The reads of
    // params[1] and params[2] below rely on this.
    if (fHelp || !IsVoterMode(strMode, params.size()))
        kCommunityVoteHelp.Throw();
    const uint256 hash = ParseHashParam(params[1], "parameter 1");
    const std::optional<int32_t> nVote = VoteChoiceFromText(params[2].get_str());
    // Empty when the text is none of the known choices. This is found out before any masternode
    // votes.
    if (!nVote)
        throw std::runtime_error(kNoVoteChoice);
    return VoteWith(ListVoters(strMode, TextParam(params, 3)), Proposals(), hash, *nVote);
}

// All are marked RPC_THREAD_SAFE, and none of the functions above takes cs_main or asserts that it
// is held. A command that needs it held throughout does not fit this row of flags.
constexpr CRPCCommandEntry kCommunityCommands[] = {
    {"varnex", "checkcommunityproposals", checkcommunityproposals, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getcommunityinfo", getcommunityinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "getcommunityproposalvotes", getcommunityproposalvotes, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "mncommunityvote", mncommunityvote, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "preparecommunityproposal", preparecommunityproposal, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"varnex", "submitcommunityproposal", submitcommunityproposal, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

// The span points to a constant array that lasts as long as the program, so callers may keep it.
std::span<const CRPCCommandEntry> CommunityCommands()
{
    return kCommunityCommands;
}
