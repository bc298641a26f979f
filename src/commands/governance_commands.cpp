#include "commands/governance_commands.h"

#include "commands/context.h"
#include "commands/node_wallet.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "masternode/local_masternode.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"

std::string LimitedTextParam(const UniValue& value, const std::string& strWhat, size_t nMaxLength)
{
    std::string text = SanitizeText(value.get_str());
    if (text.size() > nMaxLength)
        throw std::runtime_error(FormatString("Invalid %s, limit of %d characters.", strWhat, nMaxLength));
    return text;
}

void RequireSync(bool fSynced)
{
    if (!fSynced)
        throw std::runtime_error("Must wait for client to sync with masternode network. Try again in a minute or so.");
}

void RequireReadyToPay()
{
    RequireWallet().RequireUnlocked();
    RequireSync(!Node().chain.IsInitialSync());
}

UniValue PayFee(MakeFeeTransaction* Make, const uint256& hash, const std::string& strWhat)
{
    CWallet& wallet = RequireWallet().wallet;
    CWalletTx wtx;
    CPoolKeyReservation changeKey(wallet);
    if (!Make(wallet, wtx, changeKey, hash, false))
        throw std::runtime_error("Error making collateral transaction for " + strWhat +
                                 ". Please check your wallet balance.");
    return CommitPayment(wallet, wtx, changeKey);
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

static constexpr char kBadKey[] = "Masternode signing error, could not set key correctly: Invalid private key.";

static CNamedVoter LocalVoter()
{
    if (!Masternodes().local.IsOn())
        return {"local", std::nullopt, kBadKey};
    const std::optional<CMasternodeVoter> voter = Masternodes().local.GetVoter();
    const COutPoint collateral = Masternodes().local.GetState().collateral;
    if (!voter || !Masternodes().list.FindByVin(collateral))
        return {"local", std::nullopt, "Failure to find masternode in list : " + CTxIn(collateral).ToText()};
    return {"local", voter, ""};
}

static CNamedVoter VoterOf(const CMasternodeConfEntry& entry)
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

const char kVotesResult[] = "\nResult:\n"
                            "{\n"
                            "  \"overall\": \"xxxx\",       (string) How many votes count, and how many do not\n"
                            "  \"detail\": [\n"
                            "    {\n"
                            "      \"node\": \"xxxx\",      (string) 'local' or the MN alias\n"
                            "      \"result\": \"xxxx\",    (string) Either 'success' or 'failed'\n"
                            "      \"error\": \"xxxx\"      (string) Error message, if vote failed\n"
                            "    }\n"
                            "    ,...\n"
                            "  ]\n"
                            "}\n";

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
