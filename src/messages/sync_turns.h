#pragma once

#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

class CBlockIndex;

// Who sends us the chain while we are behind: peers do so in turns, each from our own tip, so that none of them can
// stop us for long.
//
// They stand in two rows: trusted ones, which we have called or the user has whitelisted, and strangers that called us.
// The turn goes to the first of each row alternately. Whoever is new or gets the turn goes to the end of its row, so
// nobody gains by calling again.
//
// It knows no clock: times are handed in, in microseconds.
class CSyncTurns
{
public:
    void Add(int nPeerId, bool fTrusted);
    void Remove(int nPeerId); // which ends its turn
    bool Knows(int nPeerId) const { return Find(nPeerId) != nullptr; }

    std::optional<int> Holder() const;
    bool Has(int nPeerId) const { return Holder() == nPeerId; }
    // Gives the turn to the next peer. Nobody has it now.
    void Begin(int64_t nNow);

    // The peer with the turn is to be asked what follows our tip: when its turn begins, and again when it has sent all
    // that and the tip is another one.
    bool IsNew() const { return turn->hashTip.IsNull(); }
    bool IsAskedAfter(const uint256& hashTip) const { return turn->hashTip == hashTip; }
    void NoteQuestion(const CBlockIndex& tip);
    // It has had time enough to answer that, and owes nothing.
    bool IsAnswerDue() const;

    // What there is to say of the peer with the turn, in each round of messages.
    struct CRound
    {
        int64_t nNow;
        int64_t nHandledUntil; // what it had sent until then was handled: time in which the rest waits is not its own
        bool fBlockArriving;
        bool fOwesBlocks;
        bool fAnswered; // the last question
        bool fBehind;   // we are
    };
    // Ends the turn when it is over: when the peer has not brought our tip forward for some time, has nothing left to
    // send, or gives way to a faster one.
    void Measure(const CRound& round);

    // It has sent this block of our chain. That counts when it brings the tip forward, also when another peer has sent
    // it first, or slow ones could hide behind each other.
    void NoteBlock(const CBlockIndex& block, size_t nBytes, int64_t nArrived);
    bool IsMakingProgress() const { return turn && turn->fProgress && !IsAnswerDue(); }
    // So many blocks may be on their way to us: what was asked for cannot be taken back. None while it gives way.
    size_t MaxBlocksOwed() const;

    // Whether the peer has had a turn that was of no use.
    bool IsUseless(int nPeerId) const;

private:
    struct CPeer
    {
        int nPeerId;
        bool fTrusted;
        std::optional<int64_t> nSpeed = {}; // in bytes a second, of its last turn
        int64_t nLastTurn = 0;              // its end
    };
    struct CTurn
    {
        int nPeerId;
        int64_t nMeasuredUntil;
        int64_t nLastRound;
        uint256 hashTip = {};    // when it was asked last
        uint256 nChainWork = {}; // of the best block that it has brought
        int64_t nWithoutProgress = 0;
        int64_t nSinceProgress = 0; // with the time that was not its own
        int64_t nSilent = 0;        // since the last question, while it owes nothing
        bool fAnswered = false;
        bool fOwesBlocks = false;
        int64_t nGivingWay = 0;
        bool fProgress = false;
        double dRecentBytes = 0; // of the last seconds, about
        int64_t nLastArrival = 0;
        // Speed is measured from block to block, the first time from the beginning.
        int64_t nSpeedSince = 0;
        int64_t nSpeedBytes = 0;
        bool fSpeedKnown = false;
    };

    const CPeer* Find(int nPeerId) const;
    const CPeer* FindNext() const;
    bool MayPassOnSoon(bool fBehind) const;
    void End();
    std::optional<int> FindFaster(const CPeer& slow, int64_t nNow) const;

    std::vector<CPeer> peers; // both rows
    std::optional<CTurn> turn;
    std::optional<int> successor; // to whom a slow peer gives way
    bool fTurnOfTrusted = true;
    double dBlockBytes = 0; // of the last blocks, about; none have come yet
};
