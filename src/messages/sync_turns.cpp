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
constexpr int64_t kLastBlocksTime = 30 * kSecond; // for what a slow peer still owes, or the line carries it twice
constexpr int64_t kLongestRest = 600 * kSecond;
constexpr int64_t kRestForWaste = 6; // times what its turns have cost

constexpr double dBytesAhead = 500'000;
constexpr double dSecondsAhead = 3;
constexpr double dBlocksAhead = 1000; // enough for small ones, should the next ones be large

} // namespace

void CSyncTurns::Add(int nPeerId, bool fCalledByUs)
{
    peers.push_back({nPeerId, fCalledByUs});
}

void CSyncTurns::Remove(int nPeerId)
{
    if (Has(nPeerId))
        End();
    std::erase_if(peers, [=](const CPeer& peer) { return peer.nPeerId == nPeerId; });
}

bool CSyncTurns::Knows(int nPeerId) const
{
    return std::ranges::find(peers, nPeerId, &CPeer::nPeerId) != peers.end();
}

std::optional<int> CSyncTurns::Holder() const
{
    return turn ? std::optional(turn->nPeerId) : std::nullopt;
}

CSyncTurns::CPeer* CSyncTurns::Find(int nPeerId)
{
    const auto found = std::ranges::find(peers, nPeerId, &CPeer::nPeerId);
    return found == peers.end() ? nullptr : &*found;
}

void CSyncTurns::Begin(int64_t nNow)
{
    ASSERT(!turn);
    auto chosen = peers.end();
    if (const auto successor = std::exchange(next, std::nullopt))
        chosen = std::ranges::find(peers, *successor, &CPeer::nPeerId);
    if (chosen == peers.end())
        chosen = std::ranges::find(peers, fTurnOfOurs, &CPeer::fCalledByUs);
    if (chosen == peers.end())
        chosen = peers.begin();
    if (chosen == peers.end())
        return;
    fTurnOfOurs = !chosen->fCalledByUs;
    turn = {.nPeerId = chosen->nPeerId, .nBegin = nNow, .nMeasuredUntil = nNow};
}

void CSyncTurns::Measure(const CRound& round)
{
    const int64_t nRound = std::max<int64_t>(0, round.nHandledUntil - turn->nMeasuredUntil);
    turn->nMeasuredUntil += nRound;
    const int64_t nCounted = std::min(nRound, kLongestRound);
    const bool fWasSilent = IsAnswerDue(); // and could be asked for its news since
    turn->nWithoutProgress += nCounted;
    turn->nSinceQuestion = round.fOwesBlocks ? 0 : turn->nSinceQuestion + nCounted;
    turn->nGivingWay += turn->successor ? nCounted : 0;

    const bool fOthers = peers.size() > 1 || !round.fBehind;
    if (turn->nWithoutProgress >= (round.fBlockArriving ? kPatienceForBlock : kPatience) ||
        (turn->successor && (!round.fOwesBlocks || IsUseless(turn->nPeerId) || turn->nGivingWay >= kLastBlocksTime)) ||
        (fWasSilent && !round.fOwesBlocks && fOthers))
        End();
}

void CSyncTurns::End()
{
    const auto ended = std::ranges::find(peers, turn->nPeerId, &CPeer::nPeerId);
    std::rotate(ended, ended + 1, peers.end());
    CPeer& peer = peers.back();
    peer.nWasted += turn->nWithoutProgress;
    peer.nTryAgain = turn->nMeasuredUntil + std::min(kLongestRest, kRestForWaste * peer.nWasted);
    if (turn->fSpeedKnown)
        peer.nTryAgain = turn->nMeasuredUntil + kLongestRest;
    else
        peer.nSpeed = turn->nBytes * kSecond / std::max(kSecond, turn->nMeasuredUntil - turn->nBegin);
    next = turn->successor;
    turn.reset();
}

void CSyncTurns::NoteQuestion(const CBlockIndex& tip)
{
    if (IsNew())
        turn->nChainWork = tip.nChainWork;
    turn->hashTip = tip.GetBlockHash();
    turn->nSinceQuestion = 0;
}

bool CSyncTurns::IsAnswerDue() const
{
    return turn->nSinceQuestion >= kAnswerTime;
}

void CSyncTurns::NoteBlock(const CBlockIndex& block, size_t nBytes, int64_t nArrived)
{
    if (block.nChainWork <= turn->nChainWork)
        return;
    turn->nChainWork = block.nChainWork;
    turn->nWithoutProgress = 0;
    const auto nSize = static_cast<int64_t>(nBytes);
    const auto dSize = static_cast<double>(nBytes);
    const auto dPause = static_cast<double>(std::max<int64_t>(0, nArrived - turn->nLastArrival)) / kSecond;
    turn->nLastArrival = nArrived;
    turn->dRecentBytes = turn->dRecentBytes * std::exp(-dPause / dSecondsAhead) + dSize;
    dBlockBytes = dBlockBytes == 0 ? dSize : dBlockBytes + (dSize - dBlockBytes) / 16;
    turn->nBytes += nSize;

    if (!std::exchange(turn->fProgress, true)) {
        turn->nSpeedSince = nArrived;
        return;
    }
    turn->nSpeedBytes += nSize;
    const int64_t nTime = nArrived - turn->nSpeedSince;
    if (nTime < kSpeedTime)
        return;
    CPeer& peer = *Find(turn->nPeerId);
    peer.nSpeed = std::exchange(turn->nSpeedBytes, 0) * kSecond / nTime;
    turn->nSpeedSince = nArrived;
    turn->fSpeedKnown = true;
    if (*peer.nSpeed < kFastEnough && !turn->successor)
        turn->successor = FindFaster(peer, nArrived);
}

// Nobody who called us takes the place of one that we called.
std::optional<int> CSyncTurns::FindFaster(const CPeer& slow, int64_t nNow) const
{
    const CPeer* fastest = &slow;
    for (const bool fCalledByUs : {true, false}) {
        for (const CPeer& peer : peers) {
            if (peer.fCalledByUs != fCalledByUs || (slow.fCalledByUs && !fCalledByUs) || &peer == &slow)
                continue;
            if (peer.nTryAgain <= nNow)
                return peer.nPeerId;
            if (peer.nSpeed > fastest->nSpeed)
                fastest = &peer;
        }
    }
    return *fastest->nSpeed >= 2 * *slow.nSpeed && fastest != &slow ? std::optional(fastest->nPeerId) : std::nullopt;
}

size_t CSyncTurns::MaxBlocksOwed() const
{
    if (turn->successor)
        return 0;
    const double dBlocks = dBlockBytes == 0 ? 0 : (dBytesAhead + turn->dRecentBytes) / dBlockBytes;
    return static_cast<size_t>(std::clamp(dBlocks, 2.0, dBlocksAhead));
}

bool CSyncTurns::IsUseless(int nPeerId) const
{
    const auto peer = std::ranges::find(peers, nPeerId, &CPeer::nPeerId);
    const bool fBeingMeasured = Has(nPeerId) && turn->fProgress && !turn->fSpeedKnown;
    return peer != peers.end() && !fBeingMeasured && peer->nSpeed && *peer->nSpeed < kUseless;
}
