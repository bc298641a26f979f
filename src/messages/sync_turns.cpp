#include "messages/sync_turns.h"

#include "chainstate/block_index.h"
#include "foundation/assertion.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int64_t kSecond = 1'000'000;

constexpr int64_t kPatience = 10 * kSecond;
constexpr int64_t kPatienceForBlock = 60 * kSecond; // 2 MB on a slow line
constexpr int64_t kAnswerTime = 1 * kSecond;
constexpr int64_t kLongestRound = 1 * kSecond; // when one takes longer, it is not the peer that keeps us waiting

constexpr int64_t kFastEnough = 500'000; // bytes a second
constexpr int64_t kUseless = 2'000;
constexpr int64_t kSpeedTime = 10 * kSecond;      // over which it is measured, at least
constexpr int64_t kLastBlocksTime = 60 * kSecond; // for what a slow peer still owes, or the line carries it twice
constexpr int64_t kRest = 600 * kSecond;          // or slow ones would lose turn after turn to those that send nothing
constexpr int64_t kShortRest = 60 * kSecond;      // of one that we called, when it would take the turn from a stranger

constexpr double dBytesAhead = 500'000;
constexpr double dSecondsAhead = 3;
constexpr double dBlocksAhead = 1000; // enough for small ones, should the next ones be large

} // namespace

void CSyncTurns::Add(int nPeerId, bool fTrusted)
{
    peers.push_back({nPeerId, fTrusted});
}

void CSyncTurns::Remove(int nPeerId)
{
    if (Has(nPeerId))
        End();
    std::erase_if(peers, [=](const CPeer& peer) { return peer.nPeerId == nPeerId; });
}

std::optional<int> CSyncTurns::Holder() const
{
    return turn ? std::optional(turn->nPeerId) : std::nullopt;
}

const CSyncTurns::CPeer* CSyncTurns::Find(int nPeerId) const
{
    const auto found = std::ranges::find(peers, nPeerId, &CPeer::nPeerId);
    return found == peers.end() ? nullptr : &*found;
}

// The first of the row whose turn it is, else of the other one.
const CSyncTurns::CPeer* CSyncTurns::FindNext() const
{
    for (const bool fTrusted : {fTurnOfTrusted, !fTurnOfTrusted})
        for (const CPeer& peer : peers)
            if (peer.fTrusted == fTrusted && !Has(peer.nPeerId))
                return &peer;
    return nullptr;
}

void CSyncTurns::Begin(int64_t nNow)
{
    ASSERT(!turn);
    const CPeer* chosen = successor ? Find(*std::exchange(successor, std::nullopt)) : nullptr;
    if (chosen == nullptr)
        chosen = FindNext();
    if (chosen == nullptr)
        return;
    fTurnOfTrusted = !chosen->fTrusted;
    turn = {.nPeerId = chosen->nPeerId, .nMeasuredUntil = nNow, .nLastRound = nNow, .nSpeedSince = nNow};
}

void CSyncTurns::Measure(const CRound& round)
{
    const int64_t nRound = std::max<int64_t>(0, round.nHandledUntil - turn->nMeasuredUntil);
    const int64_t nCounted = std::min(nRound, kLongestRound);
    turn->nSinceProgress += std::min(round.nNow - std::exchange(turn->nLastRound, round.nNow), kLongestRound);
    const bool fHadTimeForNews = IsAnswerDue(); // it could be asked for them since
    turn->nMeasuredUntil += nRound;
    turn->nWithoutProgress += nCounted;
    turn->nSilent = round.fOwesBlocks ? 0 : turn->nSilent + nCounted;
    turn->nGivingWay += successor ? nCounted : 0;
    turn->fOwesBlocks = round.fOwesBlocks;
    turn->fAnswered = round.fAnswered;

    // Who has us do much else would keep the turn if we waited for ever until that is done.
    const bool fOutOfPatience = turn->nWithoutProgress >= (round.fBlockArriving ? kPatienceForBlock : kPatience) ||
                                turn->nSinceProgress >= kPatienceForBlock;
    const bool fHasGivenWay =
        successor && (!round.fOwesBlocks || IsUseless(turn->nPeerId) || turn->nGivingWay >= kLastBlocksTime);
    if (fOutOfPatience || fHasGivenWay || (fHadTimeForNews && !round.fOwesBlocks && MayPassOnSoon(round.fBehind)))
        End();
}

// Where nobody has anything new, the turn would go round and round.
bool CSyncTurns::MayPassOnSoon(bool fBehind) const
{
    const CPeer* next = FindNext();
    return !fBehind || (next && (turn->nSilent >= kAnswerTime || next->nLastTurn + kPatience <= turn->nMeasuredUntil));
}

void CSyncTurns::End()
{
    const auto ended = std::ranges::find(peers, turn->nPeerId, &CPeer::nPeerId);
    std::rotate(ended, ended + 1, peers.end());
    CPeer& peer = peers.back();
    if (!turn->fSpeedKnown)
        peer.nSpeed = turn->nSpeedBytes * kSecond / std::max(kSecond, turn->nMeasuredUntil - turn->nSpeedSince);
    peer.nLastTurn = turn->nMeasuredUntil;
    turn.reset();
}

void CSyncTurns::NoteQuestion(const CBlockIndex& tip)
{
    if (IsNew())
        turn->nChainWork = tip.nChainWork;
    turn->hashTip = tip.GetBlockHash();
    turn->nSilent = 0;
    turn->fAnswered = false;
}

bool CSyncTurns::IsAnswerDue() const
{
    return !turn->fOwesBlocks && (turn->fAnswered || turn->nSilent >= kAnswerTime);
}

void CSyncTurns::NoteBlock(const CBlockIndex& block, size_t nBytes, int64_t nArrived)
{
    if (block.nChainWork <= turn->nChainWork)
        return;
    turn->nChainWork = block.nChainWork;
    turn->fProgress = true;
    turn->nWithoutProgress = 0;
    turn->nSinceProgress = 0;

    const auto dSize = static_cast<double>(nBytes);
    const auto dPause = static_cast<double>(std::max<int64_t>(0, nArrived - turn->nLastArrival)) / kSecond;
    turn->nLastArrival = nArrived;
    turn->dRecentBytes = turn->dRecentBytes * std::exp(-dPause / dSecondsAhead) + dSize;
    dBlockBytes = dBlockBytes == 0 ? dSize : dBlockBytes + (dSize - dBlockBytes) / 16;

    turn->nSpeedBytes += static_cast<int64_t>(nBytes);
    const int64_t nTime = nArrived - turn->nSpeedSince;
    if (nTime < kSpeedTime)
        return;
    CPeer& peer = *std::ranges::find(peers, turn->nPeerId, &CPeer::nPeerId);
    peer.nSpeed = std::exchange(turn->nSpeedBytes, 0) * kSecond / nTime;
    turn->nSpeedSince = nArrived;
    turn->fSpeedKnown = true;
    if (*peer.nSpeed < kFastEnough && !successor)
        successor = FindFaster(peer, nArrived);
}

// Nobody who called us takes the place of one that we called, unless that one is of no use.
std::optional<int> CSyncTurns::FindFaster(const CPeer& slow, int64_t nNow) const
{
    const CPeer* fastest = &slow;
    const bool fOnlyTrusted = slow.fTrusted && !IsUseless(slow.nPeerId);
    for (const bool fTrusted : {true, false}) {
        const int64_t nRest = fTrusted && !slow.fTrusted ? kShortRest : kRest;
        for (const CPeer& peer : peers) {
            if (peer.fTrusted != fTrusted || (fOnlyTrusted && !fTrusted) || &peer == &slow)
                continue;
            if (peer.nLastTurn + nRest <= nNow)
                return peer.nPeerId;
            if (peer.nSpeed > fastest->nSpeed)
                fastest = &peer;
        }
    }
    return *fastest->nSpeed >= 2 * *slow.nSpeed && fastest != &slow ? std::optional(fastest->nPeerId) : std::nullopt;
}

size_t CSyncTurns::MaxBlocksOwed() const
{
    if (successor)
        return 0;
    const double dBlocks = dBlockBytes == 0 ? 0 : (dBytesAhead + turn->dRecentBytes) / dBlockBytes;
    return static_cast<size_t>(std::clamp(dBlocks, 2.0, dBlocksAhead));
}

bool CSyncTurns::IsUseless(int nPeerId) const
{
    const CPeer* peer = Find(nPeerId);
    const bool fBeingMeasured = Has(nPeerId) && turn->fProgress && !turn->fSpeedKnown;
    return peer && !fBeingMeasured && peer->nSpeed && *peer->nSpeed < kUseless;
}
