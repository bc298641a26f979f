/*
 * Chooses whom this node votes for and decides which votes of others count. For its own vote it
 * takes the longest waiting masternodes from list and schedule, lets a block hash pick one and
 * signs the result. A peer's vote has to pass checks of range, form, rank and signature. Both ways
 * end in AddAndRelay, so peers hear only of votes that were stored. Besides, it lists votes for
 * peers, drops old ones and describes what a height is to pay.
 */
#include "masternode/payments.h"

#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "masternode/chain_view.h"
#include "masternode/masternode_list.h"
#include "masternode/masternode_scores.h"
#include "masternode/message_signer.h"
#include "masternode/sporks.h"
#include "net/peer_network.h"

#include <algorithm>

namespace {

constexpr int kVoters = 10;       // for each block
constexpr int kRankedBelow = 100; // blocks, so that a short reorganisation changes no voters
// Voters vote ten blocks above their own tip. With twenty, a node that is up to ten blocks behind
// them still takes their votes.
constexpr int kVotesAhead = 20;
constexpr int kKeptBlocks = 1000; // at least

// Votes matter for a round of payments and a little more.
double RoundOf(size_t nMasternodes)
{
    return 1.25 * static_cast<double>(nMasternodes);
}

} // namespace

CMasternodePayments::CMasternodePayments(const CMasternodeChain& chainIn, const CMasternodeMan& listIn,
                                         const CMasternodeBudgets& budgetsIn, const CSporkManager& sporksIn,
                                         CPeerNetwork& networkIn)
    : chain(chainIn), list(listIn), budgets(budgetsIn), sporks(sporksIn), network(networkIn)
{}

CPaymentSchedule CMasternodePayments::GetSchedule() const
{
    // Fewer than twenty masternodes always vote for the one that has waited longest. It gets two blocks in a row, as
    // they vote ten blocks ahead, but look only at the votes for the next eight. So a round takes twice as many blocks.
    // If its first payments were forgotten before it ends, the same ones would be paid again, and some never.
    constexpr size_t kFewMasternodes = 20;
    const size_t nEnabled = list.CountEnabledMasternodes(0);
    // The fraction is cut off: 19 enabled masternodes count as 38 and give 47 blocks, while 20
    // give 25.
    return {votes, chain.GetTip(), static_cast<int>(RoundOf(nEnabled < kFewMasternodes ? 2 * nEnabled : nEnabled))};
}

CMasternodeQueue CMasternodePayments::GetNextMasternodeInQueueForPayment(int nBlockHeight) const
{
    constexpr int64_t kSecondsPerPayment = 156;
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr)
        return {};

    // A round of payments takes as many blocks as there are masternodes. Who came later than that waits, unless this
    // leaves too few.
    const size_t nEnabled = list.CountEnabledMasternodes();
    const int nMinProtocol = sporks.GetMinMasternodePaymentsProto();
    // The schedule is a snapshot, so all candidates below are measured against the same votes and
    // the same chain.
    const CPaymentSchedule schedule = GetSchedule();
    std::vector<CMasternode> entries = list.ListMasternodes();
    // Whoever is already to be paid at a nearby height is out. The height in question is exempt:
    // votes that others have cast for it must not change this node's choice.
    std::erase_if(entries, [&](const CMasternode& mn) {
        return !mn.IsEnabled() || mn.nProtocolVersion < nMinProtocol ||
               mn.GetCollateralAge(pindexTip->nHeight) < static_cast<int>(nEnabled) ||
               schedule.IsScheduled(mn.GetPayee(), nBlockHeight);
    });
    // With 100 enabled masternodes, whoever was announced within the last 15600 seconds counts as
    // new.
    const int64_t nLatest = GetNetworkAdjustedTime() - static_cast<int64_t>(nEnabled) * kSecondsPerPayment;
    const auto IsNew = [&](const CMasternode& mn) { return mn.sigTime > nLatest; };
    const auto nNew = static_cast<size_t>(std::ranges::count_if(entries, IsNew));
    // With 30 enabled, the new ones are dropped only if at least 10 others remain. nNew counts
    // among the entries, so the subtraction cannot go below zero.
    if (entries.size() - nNew >= nEnabled / 3)
        std::erase_if(entries, IsNew);

    // The size is taken after all filters, and callers get it even when no masternode can be
    // chosen.
    CMasternodeQueue queue{entries.size(), std::nullopt};
    // A vote for ten blocks above the tip asks for a score block 90 below it, which nodes with
    // slightly different tips have in common.
    const CBlockIndex* pindexScore = FindScoreBlock(pindexTip, nBlockHeight - kRankedBelow);
    if (entries.empty() || pindexScore == nullptr)
        return queue;

    // Of the tenth that has waited longest, the block chooses one.
    std::vector<std::pair<int64_t, const CMasternode*>> waiting;
    // The pointers lead into entries, which must not change until the chosen one has been copied.
    for (const CMasternode& mn : entries)
        waiting.emplace_back(schedule.GetSecondsSincePayment(mn), &mn);
    // The longest wait comes first; equal ones keep the order of the list.
    std::ranges::stable_sort(waiting, std::greater(), [](const auto& entry) { return entry.first; });
    // A tenth of the enabled ones, not of the candidates: 57 give 5, and fewer than 20 give 1. As
    // entries is not empty, at least one stays for max_element.
    waiting.resize(std::min(waiting.size(), std::max<size_t>(nEnabled / 10, 1)));

    std::vector<COutPoint> collaterals;
    for (const auto& [nSeconds, pEntry] : waiting)
        collaterals.push_back(pEntry->vin.prevout);
    const std::vector<uint256> scores = CalculateScores(pindexScore->GetBlockHash(), collaterals);
    // Scores are in the order of the collaterals, and those in the order of waiting, so one index
    // serves for both.
    queue.next = *waiting[static_cast<size_t>(std::ranges::max_element(scores) - scores.begin())].second;
    return queue;
}

bool CMasternodePayments::IsInRange(int nBlockHeight) const
{
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr)
        return false;
    const int nTip = pindexTip->nHeight;
    // With the tip at 1000 and 11 masternodes, 1000 - 13.75 is cut to 986, so heights from 986 to
    // 1020 are taken.
    const int nFirstBlock = static_cast<int>(nTip - RoundOf(list.CountEnabledMasternodes()));
    if (nBlockHeight >= nFirstBlock && nBlockHeight <= nTip + kVotesAhead)
        return true;
    LogFormatCategory("mnpayments", "mnw - winner out of range - FirstBlock %d Height %d bestHeight %d\n", nFirstBlock,
                      nBlockHeight, nTip);
    return false;
}

bool CMasternodePayments::IsVoter(const COutPoint& collateral, int nBlockHeight) const
{
    const int nRank =
        list.GetMasternodeRank(collateral, nBlockHeight - kRankedBelow, sporks.GetMinPeerProtocolVersion());
    // A rank below 1 is no place in the order and is refused like one above ten.
    if (nRank >= 1 && nRank <= kVoters)
        return true;
    LogFormatCategory("mnpayments", "Masternode not in the top %d (%d)\n", kVoters, nRank);
    return false;
}

bool CMasternodePayments::AddAndRelay(const CMasternodePaymentWinner& vote)
{
    // Relaying only what was new ends the spread of a vote: a node that hears of it again stays
    // silent.
    if (!votes.Add(vote))
        return false;
    network.RelayInventoryToPeers(CInv(MSG_MASTERNODE_WINNER, vote.GetHash()));
    return true;
}

PaymentVoteResult CMasternodePayments::TakeVote(const CMasternodePaymentWinner& vote)
{
    const COutPoint& collateral = vote.vin.prevout;
    if (!IsInRange(vote.nBlockHeight) || !IsBareInput(vote.vin) || !vote.payee.IsKeyHashPayment())
        return PaymentVoteResult::Refused;
    const std::optional<CMasternode> voter = list.FindByVin(collateral);
    if (!voter)
        return PaymentVoteResult::UnknownVoter;
    // Both questions come before the signature, which costs far more to check. A voter that has
    // used up its ten votes causes no such work.
    if (!IsVoter(collateral, vote.nBlockHeight) || !votes.CanVote(collateral, vote.nBlockHeight))
        return PaymentVoteResult::Refused;
    // The list may hold an outdated key for this voter, so a signature that does not fit is
    // reported like an unknown voter, not as a plain refusal.
    if (!vote.VerifySignature(voter->pubKeyMasternode))
        return PaymentVoteResult::UnknownVoter;
    // Add can still refuse here, as another thread may have stored the same vote since CanVote was
    // asked.
    return AddAndRelay(vote) ? PaymentVoteResult::Accepted : PaymentVoteResult::Refused;
}

bool CMasternodePayments::IsFirstVoteFor(int nBlockHeight)
{
    LOCK(cs);
    // Comparing and raising happen under one lock, so of two threads with the same height only one
    // gets true. After 110, a call for 109 gets false, too.
    const bool fFirst = nBlockHeight > nLastBlockHeight;
    nLastBlockHeight = std::max(nLastBlockHeight, nBlockHeight);
    return fFirst;
}

bool CMasternodePayments::ProcessBlock(int nBlockHeight, const CMasternodeVoter& voter)
{
    const std::optional<CMasternode> entry = list.FindByVin(voter.collateral);
    // IsFirstVoteFor has to be last, because it uses up the height. A node that is not among the
    // voters leaves it unused and may be asked again.
    if (!entry || !IsVoter(voter.collateral, nBlockHeight) || !IsFirstVoteFor(nBlockHeight))
        return false;
    // Where a budget payment is due, masternodes do not vote. An unknown budget does not hold the
    // vote back.
    if (const auto budget = ForeseeBudgetPayments(nBlockHeight); budget && budget->IsDue())
        return false;
    const std::optional<CMasternode> winner = GetNextMasternodeInQueueForPayment(nBlockHeight).next;
    if (!winner) {
        LogFormatCategory("masternode", "CMasternodePayments::ProcessBlock() Failed to find masternode to pay\n");
        return false;
    }

    CMasternodePaymentWinner vote;
    vote.vin = CTxIn(voter.collateral);
    vote.nBlockHeight = nBlockHeight;
    vote.payee = winner->GetPayee();
    LogFormatCategory("masternode", "CMasternodePayments::ProcessBlock() Winner payee %s nHeight %d. \n",
                      PayeeToText(vote.payee), nBlockHeight);
    // Its owner may have announced it with another key, for another node: who knows that key would not count the vote.
    if (!vote.Sign(voter.key) || !vote.VerifySignature(entry->pubKeyMasternode))
        return ReportError("CMasternodePayments::ProcessBlock() - the masternode is listed with another key");
    return AddAndRelay(vote);
}

std::vector<uint256> CMasternodePayments::ListVotesForPeer(int nCountNeeded) const
{
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr)
        return {};
    // The peer's number is only a wish: a negative one becomes 0, a huge one a round. Even with 0
    // it gets the votes for the tip and the heights above.
    const int nBlocks = std::clamp(nCountNeeded, 0, static_cast<int>(RoundOf(list.CountEnabledMasternodes())));
    return votes.ListVotes(pindexTip->nHeight - nBlocks, pindexTip->nHeight + kVotesAhead);
}

void CMasternodePayments::CleanPaymentList()
{
    // 1000 masternodes keep 1250 blocks; up to 800 the minimum of 1000 applies. The whole list
    // counts here, not just the enabled ones.
    if (const CBlockIndex* pindexTip = chain.GetTip())
        votes.RemoveBelow(pindexTip->nHeight - std::max(static_cast<int>(RoundOf(list.size())), kKeptBlocks));
}

std::optional<CBlockBudget> CMasternodePayments::ListBudgetPayments(int nBlockHeight,
                                                                    const CBlockIndex& indexBelow) const
{
    // An empty budget differs from nullopt: it is known that nothing is to be paid.
    if (!sporks.IsSporkEnabled(SPORK_13_ENABLE_SUPERBLOCKS))
        return CBlockBudget();
    return budgets.ListBlockPayments(nBlockHeight, indexBelow);
}

std::optional<CBlockBudget> CMasternodePayments::ForeseeBudgetPayments(int nBlockHeight) const
{
    const CBlockIndex* pindexTip = chain.GetTip();
    if (pindexTip == nullptr)
        return std::nullopt;
    // The parent of a block further ahead does not exist yet, so the tip takes its place.
    const CBlockIndex* pindexParent = pindexTip->AncestorAt(nBlockHeight - 1);
    return ListBudgetPayments(nBlockHeight, pindexParent ? *pindexParent : *pindexTip);
}

std::string CMasternodePayments::GetRequiredPaymentsString(int nBlockHeight) const
{
    std::string strPayments;
    if (const auto budget = ForeseeBudgetPayments(nBlockHeight); budget && budget->IsDue())
        for (const CBudgetPayment& payment : budget->payments)
            strPayments += (strPayments.empty() ? "" : ",") + payment.hashProposal.ToText();
    // Votes for masternodes appear only when no proposal has been listed.
    if (strPayments.empty())
        for (const CPayeeVotes& payee : votes.GetTally(nBlockHeight).vecPayments)
            strPayments +=
                FormatString("%s%s:%d", strPayments.empty() ? "" : ", ", PayeeToText(payee.payeeScript), payee.nVotes);
    return strPayments.empty() ? "Unknown" : strPayments;
}
