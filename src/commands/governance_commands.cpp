#include "commands/governance_commands.h"

#include "commands/context.h"
#include "commands/help.h"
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

CNamedVoter LocalVoter()
{
    if (!Masternodes().local.IsOn())
        return {"local", std::nullopt, kBadKey};
    const std::optional<CMasternodeVoter> voter = Masternodes().local.GetVoter();
    const COutPoint collateral = Masternodes().local.GetState().collateral;
    if (!voter || !Masternodes().list.FindByVin(collateral))
        return {"local", std::nullopt, "Failure to find masternode in list : " + CTxIn(collateral).ToText()};
    return {"local", voter, ""};
}

CNamedVoter VoterOf(const CMasternodeConfEntry& entry)
{
    CKey key;
    CPubKey pubkey;
    if (!KeysFromSecret(entry.privKey, key, pubkey))
        return {entry.alias, std::nullopt, kBadKey};
    const std::optional<CMasternode> listed = Masternodes().list.FindByPubKey(pubkey);
    if (!listed)
        return {entry.alias, std::nullopt, "Can't find masternode by pubkey"};
    return {entry.alias, CMasternodeVoter{listed->vin.prevout, key}, ""};
}

} // namespace

std::string LimitedTextParam(const UniValue& value, const std::string& strWhat, size_t nMaxLength)
{
    std::string text = SanitizeText(value.get_str());
    if (text.size() > nMaxLength)
        throw std::runtime_error(FormatString("Invalid %s, limit of %d characters.", strWhat, nMaxLength));
    return text;
}

void RequireTextLeft(const UniValue& name, const UniValue& details, const std::string& strDetails)
{
    const auto Require = [](const std::string& text, const std::string& strWhat) {
        if (SanitizeText(text) != text || text.find_first_not_of(' ') == std::string::npos)
            throw std::runtime_error("Invalid " + strWhat +
                                     ", write it with letters (a-z, A-Z), digits, blanks and .,;_-/:?@() alone.");
    };
    Require(name.get_str(), "proposal name");
    if (!details.get_str().empty())
        Require(details.get_str(), strDetails);
}

void RequireSync(bool fSynced)
{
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

UniValue PayFee(MakeFeeTransaction* Make, const uint256& hash, CAmount nAmount, const std::string& strWhat)
{
    CWallet& wallet = RequireWallet().wallet;
    LOCK(cs_main); // nobody else spends these coins in between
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

void ThrowVoteHelp(const std::string& strCommand, const std::string& strPurpose)
{
    const std::string strHash = kExampleHash;
    ThrowHelp(strCommand + " \"local|many|alias\" \"votehash\" \"yes|no\" ( \"alias\" )\n\n" + strPurpose +
                  "\n"
                  "\nArguments:\n"
                  "1. \"mode\"      (string, required) Which masternodes vote.\n"
                  "                 local: the one that this node runs\n"
                  "                 many: all of masternode.conf\n"
                  "                 alias: the one with this name in masternode.conf\n"
                  "2. \"votehash\"  (string, required) The vote hash for the proposal\n"
                  "3. \"votecast\"  (string, required) Your vote. 'yes' to vote for the proposal, 'no' to vote "
                  "against\n"
                  "4. \"alias\"     (string, required for 'alias' mode) The MN alias to cast a vote for\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"overall\": \"xxxx\",     (string) How many votes count, and how many do not\n"
                  "  \"detail\": [\n"
                  "    {\n"
                  "      \"node\": \"xxxx\",    (string) 'local' or the MN alias\n"
                  "      \"result\": \"xxxx\",  (string) Either 'success' or 'failed'\n"
                  "      \"error\": \"xxxx\"    (string) Error message, if vote failed\n"
                  "    }\n"
                  "    ,...\n"
                  "  ]\n"
                  "}\n"
                  "\nExamples:\n",
              "\"local\" " + strHash + " \"yes\"", "\"local\", " + strHash + ", \"yes\"");
}

std::optional<int32_t> VoteChoiceFromText(const std::string& strVote)
{
    if (strVote == "yes")
        return VOTE_YES;
    if (strVote == "no")
        return VOTE_NO;
    return std::nullopt;
}

bool IsVoterMode(const std::string& strMode, size_t nParams)
{
    return nParams == 4 ? strMode == "alias" : nParams == 3 && (strMode == "local" || strMode == "many");
}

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

void ThrowVotesHelp(const std::string& text, const std::string& strHashMeaning)
{
    ThrowHelp(text +
                  "\nResult:\n"
                  "[\n"
                  "  {\n"
                  "    \"mnId\": \"xxxx\",        (string) Hash of the masternode's collateral transaction\n"
                  "    \"nHash\": \"xxxx\",       (string) " +
                  strHashMeaning +
                  "\n"
                  "    \"Vote\": \"YES|NO\",      (string) Vote cast ('YES' or 'NO' or 'ABSTAIN')\n"
                  "    \"nTime\": xxxx,         (numeric) Time in seconds since epoch the vote was cast\n"
                  "    \"fValid\": true|false   (boolean) Whether the vote counts\n"
                  "  }\n"
                  "  ,...\n"
                  "]\n"
                  "\nExamples:\n",
              "\"test-proposal\"");
}

void ThrowProposalsHelp(const std::string& text, const CProposalFields& fields)
{
    ThrowHelp(text +
              "\nResult:\n"
              "[\n"
              "  {\n" +
              fields.strFirst +
              "    \"Ratio\": x.xxx,               (numeric) Ratio of yeas vs nays\n"
              "    \"Yeas\": n,                    (numeric) Number of yea votes\n"
              "    \"Nays\": n,                    (numeric) Number of nay votes\n"
              "    \"Abstains\": n,                (numeric) Number of abstains\n" +
              fields.strBehindVotes +
              "    \"IsValid\": true|false,        (boolean) Valid now\n"
              "    \"IsValidReason\": \"xxxx\",      (string) Why it is not, or empty\n"
              "    \"fValid\": true|false" +
              (fields.strLast.empty() ? " " : ",") + "         (boolean) Valid when it was last checked\n" +
              fields.strLast +
              "  }\n"
              "  ,...\n"
              "]\n"
              "\nExamples:\n");
}

UniValue VoteToJson(const CCastVote<CBudgetVote>& cast, const uint256& hash)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("mnId", cast.vote.vin.prevout.hash.ToText());
    object.pushKV("nHash", hash.ToText());
    object.pushKV("Vote", VoteChoiceText(cast.vote.nVote));
    object.pushKV("nTime", cast.vote.nTime);
    object.pushKV("fValid", cast.fValid);
    return object;
}

void AddTally(const CVoteTally& votes, UniValue& object)
{
    object.pushKV("Ratio", votes.GetRatio());
    object.pushKV("Yeas", votes.listed.nYeas);
    object.pushKV("Nays", votes.listed.nNays);
    object.pushKV("Abstains", votes.listed.nAbstains);
}
