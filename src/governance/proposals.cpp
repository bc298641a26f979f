/*
 * Holds the rules for budget proposals, final budgets and community proposals: their hashes, when
 * they are valid, and when and how often they pay. Heights are counted in budget cycles, whose
 * length depends on the chosen network, as do the waiting times. Each IsValid() stops at the first
 * rule that is broken and leaves its reason in strError. The hashes name these objects among all
 * nodes, so neither the fields in them nor their order can change.
 */
#include "governance/proposals.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/format.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "hashing/hashing_stream.h"
#include "script/standard.h"
#include "validation/reward.h"

#include <algorithm>
#include <limits>

namespace {

constexpr CAmount kLeastAmount = 10 * UNITS_PER_COIN;

bool Fail(std::string& strError, const std::string& strReason)
{
    strError = strReason;
    return false;
}

// As the commands make it. Anything else could stop the blocks that pay it, with all the signature checks that fit in.
bool HasAddress(const CScript& script)
{
    CTxDestination destination;
    // Building the script again from its address must give the same bytes, so another way of
    // writing a known address is refused too.
    return ExtractScriptDestination(script, destination) && BuildScriptForDestination(destination) == script;
}

// How long people have to see a proposal before it can be paid.
int64_t GetSecondsUntilEstablished()
{
    return Params().GetNetworkId() == NET_MAIN ? 24 * 60 * 60 : 5 * 60;
}

bool IsOlderThan(int64_t nSeconds, int64_t nTime)
{
    // An unset time does not count as old. The age must be exceeded: after exactly 24 hours a
    // proposal is not established yet.
    return nTime > 0 && nTime < GetTime() - nSeconds;
}

// Without a value when the sum is more than there can be.
std::optional<CAmount> SumOf(const std::vector<CBudgetPaymentItem>& payments)
{
    CAmount nSum = 0;
    for (const CBudgetPaymentItem& payment : payments) {
        // Checks each amount before adding it and the sum right after, so the sum cannot creep up
        // to an overflow. Zero is refused as well, while an empty list adds up to 0.
        if (payment.nAmount <= 0 || !IsAmountInRange(payment.nAmount))
            return std::nullopt;
        nSum += payment.nAmount;
        if (!IsAmountInRange(nSum))
            return std::nullopt;
    }
    return nSum;
}

} // namespace

// Lies strictly after the height: with cycles of 100 blocks, 250 gives 300, and 300 gives 400.
int NextCycleStart(int nHeight)
{
    return nHeight - nHeight % GetBudgetCycleBlocks() + GetBudgetCycleBlocks();
}

int GetFinalizationBlocks()
{
    switch (Params().GetNetworkId()) {
    case NET_MAIN:
        return 2880;
    case NET_TESTNET:
        return 64;
    default:
        return 8;
    }
}

int GetFinalizationTurnBlocks()
{
    // Gives 288, 6 and 1 blocks. The last would be 8 / 10 = 0 without the lower bound.
    return std::max(GetFinalizationBlocks() / 10, 1);
}

int64_t GetProposalLeadBlocks()
{
    constexpr int64_t kBlockSeconds = 60; // as staked blocks aim at
    // The final budget has a fee of its own, which somebody pays when it is his turn. That may be the last block of
    // one, and masternodes need as long again to agree.
    return GetSecondsUntilEstablished() / kBlockSeconds + 2 * GetFinalizationTurnBlocks() +
           Params().GetProposalFeeConfirmations() + 1;
}

uint256 CBudgetProposal::GetHash() const
{
    return (CHashingStream(STREAM_HASH, PROTOCOL_VERSION)
            << strProposalName << strURL << nBlockStart << nBlockEnd << nAmount << address)
        .GetHash();
}

std::string CBudgetProposal::GetTitle() const
{
    return "Proposal " + SanitizeText(strProposalName) + ": ";
}

bool CBudgetProposal::IsValid(std::string& strError, const std::string& strTitle, int nTipHeight) const
{
    if (nBlockStart < 0)
        return Fail(strError, "Invalid Proposal");
    if (nBlockEnd < nBlockStart)
        return Fail(strError, strTitle + "Invalid nBlockEnd (end before start)");
    if (nAmount < kLeastAmount)
        return Fail(strError, strTitle + "Invalid nAmount");
    if (!HasAddress(address))
        return Fail(strError, strTitle + "Invalid Payment Address");
    if (address.IsP2SH())
        return Fail(strError, strTitle + "Multisig is not currently supported.");
    if (nAmount > GetCycleBudgetLimit(nBlockStart))
        return Fail(strError, strTitle + "Payment more than max");
    // The last cycle is counted from the start, not from nBlockEnd, which has extra blocks in it.
    // With cycles of 100, start 200 and end 402 there are 2 payments, so it is too late from
    // height 401 on.
    if (nBlockStart + GetBudgetCycleBlocks() * GetTotalPaymentCount() < nTipHeight)
        return Fail(strError,
                    strTitle + FormatString("Invalid nBlockEnd (%d) < current height (%d)", nBlockEnd, nTipHeight));
    return true;
}

int64_t CBudgetProposal::GetStartCycleBlock() const
{
    return nBlockStart - nBlockStart % GetBudgetCycleBlocks();
}

int64_t CBudgetProposal::GetTotalPaymentCount() const
{
    return (nBlockEnd - GetStartCycleBlock()) / GetBudgetCycleBlocks();
}

int64_t CBudgetProposal::GetRemainingPaymentCount(int nTipHeight) const
{
    // The current cycle counts as paid. With cycles of 100 and payments at 200 and 300 (end 402),
    // a tip at 250 gives 202 / 100 - 1 = 1. Long before the start the quotient is too large and is
    // cut to the total, and after the end it is raised to 0. The inner max() is there because
    // clamp() must not get an upper bound below the lower one.
    const int64_t nCycle = GetBudgetCycleBlocks();
    const int64_t nCurrentCycleBlock = nTipHeight - nTipHeight % nCycle;
    return std::clamp<int64_t>((nBlockEnd - nCurrentCycleBlock) / nCycle - 1, 0,
                               std::max<int64_t>(GetTotalPaymentCount(), 0));
}

CAmount CBudgetProposal::GetTotalPayment() const
{
    CAmount nTotal;
    // A product that does not fit becomes the largest amount, so it cannot wrap round to a small
    // one.
    return __builtin_mul_overflow(nAmount, GetTotalPaymentCount(), &nTotal) ? std::numeric_limits<CAmount>::max()
                                                                            : nTotal;
}

bool CBudgetProposal::IsEstablished() const
{
    return IsOlderThan(GetSecondsUntilEstablished(), nTime);
}

std::optional<int32_t> ProposalBlockEnd(int32_t nBlockStart, int64_t nPaymentCount)
{
    const int64_t nCycle = GetBudgetCycleBlocks();
    const int64_t nMaxEnd = std::numeric_limits<int32_t>::max();
    // Bounds the count before it is multiplied. The sum can still be too high for 32 bits and is
    // checked once more at the end.
    if (nPaymentCount < 1 || nPaymentCount > nMaxEnd / nCycle)
        return std::nullopt;
    // One block more for each payment: the end is part of the hash that all nodes know.
    const int64_t nBlockEnd = nBlockStart - nBlockStart % nCycle + nPaymentCount * (nCycle + 1);
    return nBlockEnd <= nMaxEnd ? std::optional(static_cast<int32_t>(nBlockEnd)) : std::nullopt;
}

uint256 CFinalizedBudget::GetHash() const
{
    // The order of the payments counts here, so the same payments in another order make another
    // budget. PaysTheSame() is there to see through that.
    return (CHashingStream(STREAM_HASH, PROTOCOL_VERSION) << strBudgetName << nBlockStart << vecBudgetPayments)
        .GetHash();
}

bool CFinalizedBudget::IsValid(std::string& strError, const std::string& strTitle, int nTipHeight) const
{
    const int64_t nCycle = GetBudgetCycleBlocks();
    if (nBlockStart % nCycle != 0)
        return Fail(strError, "Invalid BlockStart");
    if (GetBlockEnd() - nBlockStart > static_cast<int64_t>(MAX_PAYMENTS))
        return Fail(strError, "Invalid BlockEnd");
    if (vecBudgetPayments.size() > MAX_PAYMENTS)
        return Fail(strError, "Invalid budget payments count (too many)");
    if (strBudgetName.empty())
        return Fail(strError, "Invalid Budget Name");
    if (nBlockStart <= 0)
        return Fail(strError, strTitle + "Invalid BlockStart == 0");
    const std::optional<CAmount> nTotal = SumOf(vecBudgetPayments);
    if (!nTotal || *nTotal > GetCycleBudgetLimit(nBlockStart))
        return Fail(strError, strTitle + "Invalid Payout (more than max)");
    if (!std::ranges::all_of(vecBudgetPayments, HasAddress, &CBudgetPaymentItem::payee))
        return Fail(strError, strTitle + "Invalid Payout (no address)");
    const int64_t nNextCycle = nTipHeight - nTipHeight % nCycle + nCycle;
    // This bound is the start of the cycle before the current one: with cycles of 100 and a tip at
    // 250 it is 300 - 200 = 100, so a budget that ends at 99 is too old.
    if (GetBlockEnd() < nNextCycle - 2 * nCycle)
        return Fail(strError, strTitle + FormatString("(ends at block %d) too old and obsolete", GetBlockEnd()));
    return true;
}

std::optional<CBudgetPaymentItem> CFinalizedBudget::GetPaymentByBlock(int64_t nBlockHeight) const
{
    if (nBlockHeight < GetBlockStart() || nBlockHeight > GetBlockEnd())
        return std::nullopt;
    // Stays within the payments as long as GetBlockEnd() is the height of the last one.
    return vecBudgetPayments[static_cast<size_t>(nBlockHeight - GetBlockStart())];
}

bool CFinalizedBudget::PaysTheSame(const CFinalizedBudget& other) const
{
    // Name and fee do not matter, but a payment that occurs twice must do so in both.
    return nBlockStart == other.nBlockStart && std::ranges::is_permutation(vecBudgetPayments, other.vecBudgetPayments);
}

uint256 CCommunityProposal::GetHash() const
{
    return (CHashingStream(STREAM_HASH, PROTOCOL_VERSION) << strProposalName << strDescription << nBlockEnd).GetHash();
}

std::string CCommunityProposal::GetTitle() const
{
    return "Proposal " + SanitizeText(strProposalName) + ": ";
}

bool CCommunityProposal::IsEstablished() const
{
    // Five minutes on each network, as no block pays for these.
    return IsOlderThan(5 * 60, nTime);
}
