#pragma once

#include "commands/help.h"
#include "foundation/amount.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/text.h"
#include "governance/voted_objects.h"
#include "masternode/message_signer.h"

#include <univalue.h>

#include <cstddef>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

class CPoolKeyReservation;
class CWallet;
class CWalletTx;

// What the commands about budgets and those about community proposals share. What does not fit is thrown.

// Proposing.

inline const CHelpValue kProposalNameHelp{"proposal-name", "string, required",
                                          "up to 20 letters, digits, blanks and .,;_-/:?@()"};
inline constexpr char kExampleHash[] = "\"ed2f83cedee59a91406f5f47ec4d60bf5a7f9ee6293913c82976bd2d3a658041\"";

// The text without the characters that SanitizeText drops. `strWhat` is what the message calls it.
std::string LimitedTextParam(const UniValue& value, const std::string& strWhat, size_t nMaxLength);
// Before a fee is paid for a link that leads nowhere, or for a text that says something else: both have to be left as
// they are. Only the name has to be there.
void RequireTextLeft(const UniValue& name, const UniValue& details, const std::string& strDetails);
void RequireSync(bool fSynced);
// Nobody pays for a proposal without a wallet that is open, nor while this node does not know how high the chain is.
void RequireReadyToPay();

using MakeFeeTransaction = bool(CWallet&, CWalletTx&, CPoolKeyReservation&, const uint256& hash, bool fQuickTX);
// Sends the fee, unless the wallet has sent it before, and returns the id of its transaction.
UniValue PayFee(MakeFeeTransaction* Make, const uint256& hash, CAmount nAmount, const std::string& strWhat);

// For a proposal that nobody has paid for yet. `strTitle` begins the reason.
template<typename Object>
void RequireNewAndValid(const CVotedObjects<Object>& proposals, const Object& proposal, const std::string& strTitle)
{
    const uint256 hash = proposal.GetHash();
    std::string strError = "It is known already";
    if (proposals.IsKnown(hash) || !proposals.CheckRules(proposal, strError))
        throw std::runtime_error(strTitle + " is not valid - " + hash.ToText() + " - " + strError);
}

// Tells the network. Returns the hash, also of a proposal that is there already.
template<typename Object>
UniValue Submit(CVotedObjects<Object>& proposals, const Object& proposal, bool fSynced)
{
    const uint256 hash = proposal.GetHash();
    std::string strError;
    if (!proposals.Find(hash) && !proposals.CheckFee(proposal, strError))
        throw std::runtime_error("Proposal FeeTX is not valid - " + proposal.nFeeTXHash.ToText() + " - " + strError);
    RequireSync(fSynced);
    if (!proposals.Add(proposal, strError)) {
        LogFormat("%s - refused %s - %s\n", Object::kKind.strObject, hash.ToText(), strError);
        throw std::runtime_error("Invalid proposal, see debug.log for details.");
    }
    return hash.ToText();
}

// Voting.

// The help of "mnbudgetvote" and "mncommunityvote", which differ in what they vote on.
// `strList` is the command that shows it.
CCommandHelp VoteHelp(const std::string& strCommand, const std::string& strPurpose, const std::string& strList);

inline constexpr char kNoVoteChoice[] = "You can only vote 'yes' or 'no'";
// VOTE_YES for "yes", VOTE_NO for "no", and nothing else.
std::optional<int32_t> VoteChoiceFromText(const std::string& strVote);

// A masternode of the user.
struct CNamedVoter
{
    std::string strNode; // "local", or its name in masternode.conf
    std::optional<CMasternodeVoter> voter;
    std::string strError; // why there is none
};

// Whether a command that takes the mode, the hash, the vote and maybe an alias has got as much as the mode needs.
bool IsVoterMode(const std::string& strMode, size_t nParams);
// "local" is the one that this node runs, "many" are all of masternode.conf, and "alias" those with this name.
std::vector<CNamedVoter> ListVoters(const std::string& strMode, const std::string& strAlias = "");

// Signs the vote, keeps it and tells the peers. There is a voter.
template<typename Object>
bool CastVote(CVotedObjects<Object>& objects, const CNamedVoter& masternode, typename Object::Vote vote,
              std::string& strError)
{
    vote.vin = CTxIn(masternode.voter->collateral);
    vote.nTime = GetNetworkAdjustedTime();
    if (SignVote(vote, masternode.voter->key))
        return objects.AddVote(vote, strError) == VoteVerdict::Counted;
    strError = "Failure to sign.";
    return false;
}

// What became of several votes.
class CVoteSummary
{
public:
    void Count(bool fVoted) { ++(fVoted ? nVoted : nFailed); }
    UniValue ToJson(const UniValue& detail) const;

private:
    int nVoted = 0;
    int nFailed = 0;
};

// Votes on a proposal with several masternodes. `strRefusal` begins the reasons why a vote does not count.
template<typename Object>
UniValue VoteWith(const std::vector<CNamedVoter>& masternodes, CVotedObjects<Object>& proposals, const uint256& hash,
                  int32_t nVote, const std::string& strRefusal = "")
{
    CVoteSummary summary;
    UniValue detail(UniValue::VARR);
    for (const CNamedVoter& masternode : masternodes) {
        std::string strError = masternode.strError;
        const bool fVoted = masternode.voter && CastVote(proposals, masternode, {{}, hash, nVote}, strError);
        if (masternode.voter && !fVoted)
            strError = strRefusal + strError;
        UniValue object(UniValue::VOBJ);
        object.pushKV("node", masternode.strNode);
        object.pushKV("result", fVoted ? "success" : "failed");
        object.pushKV("error", strError);
        detail.push_back(object);
        summary.Count(fVoted);
    }
    return summary.ToJson(detail);
}

// Showing.

// One vote on a proposal. `hash` is what the command shows for it.
UniValue VoteToJson(const CCastVote<CBudgetVote>& cast, const uint256& hash);
// What the help tells of a list of them. `strHash` says what the hash is.
CHelpValue VotesHelp(const std::string& strHash);
// Everything from "Ratio" to "Abstains".
void AddTally(const CVoteTally& votes, UniValue& object);
std::vector<CHelpValue> TallyHelp();
// Everything from "IsValid" on.
std::vector<CHelpValue> ValidityHelp();
template<typename Object>
void AddValidity(const CVotedObjects<Object>& proposals, const CVotedObject<Object>& stored, UniValue& object)
{
    std::string strError;
    object.pushKV("IsValid", proposals.Check(stored, strError));
    object.pushKV("IsValidReason", strError);
    object.pushKV("fValid", stored.fValid);
}

// The proposal of the first parameter.
template<typename Object>
CVotedObject<Object> FindByNameParam(const CVotedObjects<Object>& proposals, const UniValue& value)
{
    const auto stored = FindProposalByName(proposals, SanitizeText(value.get_str()));
    if (!stored)
        throw std::runtime_error("Unknown proposal name");
    return *stored;
}

// That proposal, or all that are valid.
template<typename Object>
std::vector<CVotedObject<Object>> ListToShow(const CVotedObjects<Object>& proposals, const UniValue& params)
{
    if (!params.empty())
        return {FindByNameParam(proposals, params[0])};
    std::vector<CVotedObject<Object>> objects = proposals.List();
    std::erase_if(objects, [](const CVotedObject<Object>& stored) { return !stored.fValid; });
    return objects;
}
