#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "commands/context.h"
#include "commands/governance_commands.h"
#include "commands/groups.h"
#include "commands/help.h"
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

constexpr char kProposalArguments[] =
    "\nArguments:\n"
    "1. \"proposal-name\"  (string, required) Desired proposal name (20 character limit)\n"
    "2. \"url\"            (string, required) URL of proposal details (64 character limit)\n"
    "                    All characters but letters, digits and blanks and .,;_-/:?@() are taken out of both: a URL "
    "with \"=\", \"&\" or \"%\"\n"
    "                    leads nowhere then.\n"
    "3. payment-count    (numeric, required) Total number of monthly payments\n"
    "4. block-start      (numeric, required) Starting super block height\n"
    "5. \"vrx-address\"    (string, required) VRX address to send payments to\n"
    "6. monthly-payment  (numeric, required) Monthly payment amount\n";

constexpr char kCliProposal[] =
    "\"test-proposal\" \"https://example.org/proposal\" 2 820800 \"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" 500";
constexpr char kRpcProposal[] =
    "\"test-proposal\", \"https://example.org/proposal\", 2, 820800, \"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", 500";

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

UniValue preparebudget(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 6)
        ThrowHelp("preparebudget \"proposal-name\" \"url\" payment-count block-start \"vrx-address\" monthy-payment\n"
                  "\nPrepare proposal for network by signing and creating tx\n"
                  "It costs 50 VRX, which nobody gets back. Submit the proposal with submitbudget and the same "
                  "arguments when the transaction is confirmed.\n" +
                      std::string(kProposalArguments) +
                      "\nResult:\n"
                      "\"xxxx\"             (string) proposal fee hash (if successful) or error message (if failed)\n"
                      "\nExamples:\n",
                  kCliProposal, kRpcProposal);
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

UniValue submitbudget(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 7)
        ThrowHelp("submitbudget \"proposal-name\" \"url\" payment-count block-start \"vrx-address\" monthy-payment "
                  "\"fee-tx\"\n"
                  "\nSubmit proposal to the network\n" +
                      std::string(kProposalArguments) +
                      "7. \"fee-tx\"         (string, required) Transaction hash from preparebudget command\n"
                      "\nResult:\n"
                      "\"xxxx\"             (string) proposal hash (if successful) or error message (if failed)\n"
                      "\nExamples:\n",
                  std::string(kCliProposal) + " " + kExampleHash, std::string(kRpcProposal) + ", " + kExampleHash);
    CBudgetProposal proposal = ProposalFromParams(params);
    proposal.nFeeTXHash = ParseHashParam(params[6], "parameter 1");
    return Submit(Proposals(), proposal, Masternodes().sync.IsBlockchainSynced());
}

[[noreturn]] void ThrowBudgetProposalsHelp(const std::string& text, const std::string& strLast = "")
{
    ThrowProposalsHelp(text, {.strFirst = "    \"Name\": \"xxxx\",               (string) Proposal Name\n"
                                          "    \"URL\": \"xxxx\",                (string) Proposal URL\n"
                                          "    \"Hash\": \"xxxx\",               (string) Proposal vote hash\n"
                                          "    \"FeeHash\": \"xxxx\",            (string) Proposal fee hash\n"
                                          "    \"BlockStart\": n,              (numeric) Proposal starting block\n"
                                          "    \"BlockEnd\": n,                (numeric) Proposal ending block\n"
                                          "    \"TotalPaymentCount\": n,       (numeric) Number of payments\n"
                                          "    \"RemainingPaymentCount\": n,   (numeric) Number of remaining payments\n"
                                          "    \"PaymentAddress\": \"xxxx\",     (string) VRX address of payment\n",
                              .strBehindVotes = "    \"TotalPayment\": xxx.xxx,      (numeric) Total payment amount\n"
                                                "    \"MonthlyPayment\": xxx.xxx,    (numeric) Monthly payment amount\n"
                                                "    \"IsEstablished\": true|false,  (boolean) Old enough to be paid\n",
                              .strLast = strLast});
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

UniValue getbudgetinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowBudgetProposalsHelp("getbudgetinfo ( \"proposal\" )\n"
                                 "\nShow current masternode budgets\n"
                                 "\nArguments:\n"
                                 "1. \"proposal\"    (string, optional) Proposal name\n");
    UniValue proposals(UniValue::VARR);
    for (const CVotedObject<CBudgetProposal>& stored : ListToShow(Proposals(), params))
        proposals.push_back(ProposalToJson(stored));
    return proposals;
}

UniValue getbudgetprojection(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowBudgetProposalsHelp(
            "getbudgetprojection\n"
            "\nShow the projection of which proposals will be paid the next cycle\n",
            "    \"Alloted\": xxx.xxx,           (numeric) Amount alloted in this cycle\n"
            "    \"TotalBudgetAlloted\": xxx.xxx (numeric) The same with all proposals before this one\n");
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

UniValue getbudgetvotes(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowVotesHelp("getbudgetvotes \"proposal-name\"\n"
                       "\nPrint vote information for a budget proposal\n"
                       "\nArguments:\n"
                       "1. \"proposal-name\"    (string, required) Name of the proposal\n",
                       "Hash of the masternode's collateral output");
    UniValue votes(UniValue::VARR);
    for (const CCastVote<CBudgetVote>& cast : Proposals().ListVotes(FindByNameParam(Proposals(), params[0]).hash))
        votes.push_back(VoteToJson(cast, cast.key));
    return votes;
}

UniValue getnextsuperblock(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getnextsuperblock\n"
                  "\nPrint the next super block height\n"
                  "\nResult:\n"
                  "n      (numeric) Block height of the next super block\n"
                  "\nExamples:\n");
    const CBlockIndex* pindexTip = Node().chain.GetTip();
    return pindexTip ? UniValue(NextCycleStart(pindexTip->nHeight)) : UniValue("unknown");
}

UniValue checkbudgets(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("checkbudgets\n"
                  "\nInitiates a buddget check cycle manually\n"
                  "\nExamples:\n");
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
