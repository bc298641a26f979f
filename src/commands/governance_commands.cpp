/*
 * Helpers behind the commands that propose and vote. For a fee, RequireTextLeft and
 * RequireReadyToPay do the checks, while PayFee makes none of them itself and relies on its caller
 * for that. For a vote, ListVoters turns a mode into CNamedVoter records, and VoteWith in the
 * header casts with each and counts through CVoteSummary. Unfit input is thrown as a
 * runtime_error, but a masternode that cannot vote carries its reason in strError, so the others
 * still get their turn. The help builders repeat by hand the keys that the JSON builders write.
 */
#include "commands/governance_commands.h"

#include "commands/context.h"
#include "commands/masternode_texts.h"
#include "commands/node_wallet.h"
#include "foundation/format.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "governance/sent_fee.h"
#include "masternode/local_masternode.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "validation/chain_state.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_tx.h"

namespace {

constexpr char kBadKey[] = "Masternode signing error, could not set key correctly: Invalid private key.";

// Exactly one of `voter` and `strError` is filled. VoteWith relies on this: it skips signing
// without a voter and shows the error instead.
CNamedVoter LocalVoter()
{
    if (!Masternodes().local.IsOn())
        return {"local", std::nullopt, kBadKey};
    const std::optional<CMasternodeVoter> voter = Masternodes().local.GetVoter();
    const COutPoint collateral = Masternodes().local.GetState().collateral;
    // A key is not enough. The collateral has to be on the masternode list too, and the error
    // names the input that was looked for.
    if (!voter || !Masternodes().list.FindByVin(collateral))
        return {"local", std::nullopt, "Failure to find masternode in list : " + CTxIn(collateral).ToText()};
    return {"local", voter, ""};
}

// Goes from the private key to the public key, and from there to the listed masternode. Of the
// entry itself, only the alias and the key are read.
CNamedVoter VoterOf(const CMasternodeConfEntry& entry)
{
    CKey key;
    CPubKey pubkey;
    if (!KeysFromSecret(entry.privKey, key, pubkey))
        return {entry.alias, std::nullopt, kBadKey};
    const std::optional<CMasternode> listed = Masternodes().list.FindByPubKey(pubkey);
    if (!listed)
        return {entry.alias, std::nullopt, "Can't find masternode by pubkey"};
    // The collateral comes from the list and the signing key from masternode.conf. CastVote needs
    // both.
    return {entry.alias, CMasternodeVoter{listed->vin.prevout, key}, ""};
}

} // namespace

std::string LimitedTextParam(const UniValue& value, const std::string& strWhat, size_t nMaxLength)
{
    // Cleaned first and measured afterwards, so dropped characters do not count: 22 characters of
    // which 2 are dropped pass a limit of 20.
    std::string text = SanitizeText(value.get_str());
    if (text.size() > nMaxLength)
        throw std::runtime_error(FormatString("Invalid %s, limit of %d characters.", strWhat, nMaxLength));
    return text;
}

void RequireTextLeft(const UniValue& name, const UniValue& details, const std::string& strDetails)
{
    // Compares the text with its cleaned copy and refuses any difference, rather than paying for
    // an altered text. The search for something other than a blank catches both "" and "  ", which
    // cleaning leaves as they are.
    const auto Require = [](const std::string& text, const std::string& strWhat) {
        if (SanitizeText(text) != text || text.find_first_not_of(' ') == std::string::npos)
            throw std::runtime_error("Invalid " + strWhat +
                                     ", write it with letters (a-z, A-Z), digits, blanks and .,;_-/:?@() alone.");
    };
    Require(name.get_str(), "proposal name");
    // Empty details are allowed, but details made of blanks alone are refused.
    if (!details.get_str().empty())
        Require(details.get_str(), strDetails);
}

void RequireSync(bool fSynced)
{
    // Comes first because waiting, which the next message advises, does not help a node in lite
    // mode.
    if (fLiteMode)
        throw std::runtime_error("Peers do not hear of proposals from a node with -litemode.");
    if (!fSynced)
        throw std::runtime_error("Must wait for client to sync with masternode network. Try again in a minute or so.");
}

void RequireReadyToPay()
{
    RequireWallet().RequireUnlocked();
    RequireSync(!Node().chain.IsInitialSync());
}

// Can be called again for the same proposal: the hash leads back to the fee that was sent before.
// `nAmount` serves only that search and is not handed to Make, so it has to be the amount that
// Make pays.
UniValue PayFee(MakeFeeTransaction* Make, const uint256& hash, CAmount nAmount, const std::string& strWhat)
{
    CWallet& wallet = RequireWallet().wallet;
    LOCK(cs_main); // nobody else spends these coins in between
    // Taken after cs_main. Both locks are held from the search to the commit; otherwise two calls
    // with the same hash could both find nothing and both pay.
    LOCK(wallet.cs_wallet);
    if (const uint256 txid = FindSentFee(wallet, hash, nAmount); !txid.IsNull())
        return txid.ToText();
    CWalletTx wtx;
    CPoolKeyReservation changeKey(wallet);
    if (!Make(wallet, wtx, changeKey, hash, false))
        throw std::runtime_error("Error making collateral transaction for " + strWhat +
                                 ". Please check your wallet balance.");
    return CommitPayment(wallet, wtx, changeKey);
}

// `strCommand` must not contain a blank, since CCommandHelp::Throw takes the usage up to the first
// blank as the command's name.
CCommandHelp VoteHelp(const std::string& strCommand, const std::string& strPurpose, const std::string& strList)
{
    return {.usage = strCommand + R"( "local|many|alias" "votehash" "yes|no" ( "alias" ))",
            .purpose = strPurpose + "\nEach masternode has one vote, which it can change an hour later.",
            .arguments = {{"mode", "string, required",
                           "who votes"
                           "\nlocal: the masternode that this node runs (masternode=1)"
                           "\nmany: all of your masternode.conf"
                           "\nalias: one of them"},
                          {"votehash", "string, required", "\"Hash\" of the proposal: see " + strList},
                          {"votecast", "string, required"},
                          kAliasHelp},
            .result = {{.kind = "object",
                        .members = {{"overall", "string", "how many votes count"},
                                    {"detail",
                                     "array",
                                     "",
                                     {{.kind = "object",
                                       .members = {{"node", "string", "\"local\", or the alias"},
                                                   {"result", "string", R"("success" or "failed")"},
                                                   {"error", "string", "why not; empty if it counts"}}}}}}}},
            .examples = {{R"("local", )" + std::string(kExampleHash) + R"(, "yes")"}}};
}

// The match is exact: "Yes" or "abstain" gives nothing.
std::optional<int32_t> VoteChoiceFromText(const std::string& strVote)
{
    if (strVote == "yes")
        return VOTE_YES;
    if (strVote == "no")
        return VOTE_NO;
    return std::nullopt;
}

// `nParams` counts the mode itself. So "many" with 3 passes, while "many" with 4 and "alias" with
// 3 do not.
bool IsVoterMode(const std::string& strMode, size_t nParams)
{
    return nParams == 4 ? strMode == "alias" : nParams == 3 && (strMode == "local" || strMode == "many");
}

// Expects a mode that IsVoterMode has accepted, because anything but "local" and "many" is treated
// as a search by alias. Entries that share an alias are all returned, and an unknown alias gives
// an empty list.
std::vector<CNamedVoter> ListVoters(const std::string& strMode, const std::string& strAlias)
{
    if (strMode == "local")
        return {LocalVoter()};
    std::vector<CNamedVoter> masternodes;
    for (const CMasternodeConfEntry& entry : Masternodes().config.GetEntries())
        if (strMode == "many" || entry.alias == strAlias)
            masternodes.push_back(VoterOf(entry));
    return masternodes;
}

UniValue CVoteSummary::ToJson(const UniValue& detail) const
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("overall", FormatString("Voted successfully %d time(s) and failed %d time(s).", nVoted, nFailed));
    object.pushKV("detail", detail);
    return object;
}

UniValue VoteToJson(const CCastVote<CBudgetVote>& cast, const uint256& hash)
{
    UniValue object(UniValue::VOBJ);
    // The output index is left out, so masternodes whose collaterals lie in one transaction show
    // the same mnId.
    object.pushKV("mnId", cast.vote.vin.prevout.hash.ToText());
    object.pushKV("nHash", hash.ToText());
    object.pushKV("Vote", VoteChoiceText(cast.vote.nVote));
    object.pushKV("nTime", cast.vote.nTime);
    object.pushKV("fValid", cast.fValid);
    return object;
}

// Describes what VoteToJson writes. A key that changes there has to change here as well.
CHelpValue VotesHelp(const std::string& strHash)
{
    return {
        .kind = "array",
        .members = {{.kind = "object",
                     .members = {{"mnId", "string", "transaction of the masternode's 25,000 VRX"},
                                 {"nHash", "string", strHash},
                                 {"Vote", "string", "YES, NO or ABSTAIN"},
                                 {"nTime", "numeric", "Unix time"},
                                 {"fValid", "boolean", "whether it counts: listmasternodes shows the masternode"}}}}};
}

// The three counts come from `votes.listed`. TallyHelp names the same keys in the same order.
void AddTally(const CVoteTally& votes, UniValue& object)
{
    object.pushKV("Ratio", votes.GetRatio());
    object.pushKV("Yeas", votes.listed.nYeas);
    object.pushKV("Nays", votes.listed.nNays);
    object.pushKV("Abstains", votes.listed.nAbstains);
}

std::vector<CHelpValue> TallyHelp()
{
    return {{"Ratio", "numeric", "votes for it among those for and against, from 0 to 1"},
            {"Yeas", "numeric", "masternodes for it"},
            {"Nays", "numeric", "masternodes against it"},
            {"Abstains", "numeric", "masternodes that abstain"}};
}

// Belongs to AddValidity in the header, which runs the check anew for IsValid but reads fValid
// from the stored proposal, so the two can differ.
std::vector<CHelpValue> ValidityHelp()
{
    return {{"IsValid", "boolean", "whether it keeps the rules now"},
            {"IsValidReason", "string", "why not; empty if it does"},
            {"fValid", "boolean", "the same, when the node last looked by itself"}};
}
