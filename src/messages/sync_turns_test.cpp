/*
 * Simulates syncing on a clock of its own and checks who has the turn to send us blocks, and for
 * how long. A simulation registers its peers, then goes forward in rounds of a tenth of a second:
 * the peer with the turn sends what its speed allows, CSyncTurns measures it, and when that ends
 * the turn, the next one begins in the same round. The turns come back as text for the table of
 * cases to compare: "A10 b60" means that A had it for 10 seconds, then b for 60.
 */
#include "chainstate/block_index.h"
#include "foundation/format.h"
#include "messages/sync_turns.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace {

constexpr int64_t kSecond = 1'000'000;
// Neither sends a byte, but the first also reports that it owes no blocks, which ends its turn
// sooner: after 1 second in the cases below, not 10.
constexpr int kSaysNothing = -1, kSendsNothing = 0;

// Peers are letters, capital ones those that we called.
struct CTestPeer
{
    char letter;
    int nSpeed;       // thousands of bytes a second
    int nPause = 0;   // seconds, from the beginning, in which it sends nothing
    int nWaiting = 0; // seconds until we handle what it sends
};

// Lets the peers send blocks of 5 KB for some time, and tells who had the turn for how many seconds.
class CSimulation
{
public:
    explicit CSimulation(const std::vector<CTestPeer>& peersIn) : peers(peersIn)
    {
        tip.pBlockHash = &hashTip;
        for (const CTestPeer& peer : peers)
            turns.Add(peer.letter, peer.letter < 'a');
    }

    std::string Run(int nSeconds)
    {
        std::string strTurns;
        int64_t nBegin = nNow;
        const auto Note = [&](int nPeerId) {
            // To the nearest second, as turns end on rounds: 10.1 seconds are noted as 10.
            const int64_t nTime = (nNow - nBegin + kSecond / 2) / kSecond;
            strTurns += FormatString("%s%c%d", strTurns.empty() ? "" : " ", static_cast<char>(nPeerId), nTime);
            nBegin = nNow;
        };
        for (const int64_t nEnd = nNow + nSeconds * kSecond; nNow < nEnd; nNow += kRound) {
            const std::optional<int> before = turns.Holder();
            if (before)
                LetSend(*std::ranges::find(peers, *before, &CTestPeer::letter));
            if (turns.Holder())
                continue;
            if (before)
                Note(*before);
            turns.Begin(nNow);
            // What the last peer had begun to send must not help the next one to its first block.
            nUnsent = 0;
        }
        Note(*turns.Holder());
        return strTurns;
    }

    CSyncTurns turns;

private:
    static constexpr int64_t kRound = kSecond / 10;
    static constexpr int64_t kBlockSize = 5'000;

    void SendBlock()
    {
        ++tip.nHeight;
        tip.nChainWork += uint256(1);
        turns.NoteBlock(tip, kBlockSize, nNow);
    }
    void LetSend(const CTestPeer& peer)
    {
        if (turns.IsNew())
            turns.NoteQuestion(tip);
        // A speed of 1000 makes 100000 bytes a round, which are 20 blocks. A speed of 1 makes 100,
        // so that a block takes 50 rounds, or 5 seconds.
        if (nNow >= kStart + peer.nPause * kSecond)
            nUnsent += std::max(0, peer.nSpeed) * 1000 * kRound / kSecond;
        for (; nUnsent >= kBlockSize; nUnsent -= kBlockSize)
            SendBlock();
        turns.Measure({.nNow = nNow,
                       .nHandledUntil = nNow - peer.nWaiting * kSecond,
                       .fBlockArriving = false,
                       .fOwesBlocks = peer.nSpeed != kSaysNothing && turns.MaxBlocksOwed() > 0,
                       .fAnswered = false,
                       .fBehind = true});
    }

    static constexpr int64_t kStart = 1'000'000 * kSecond;
    const std::vector<CTestPeer> peers;
    // Not null, or IsNew could not tell a peer that was asked from one that was not. All blocks
    // share it; only height and work grow.
    const uint256 hashTip{1};
    CBlockIndex tip;
    int64_t nNow = kStart;
    int64_t nUnsent = 0;
};

} // namespace

TEST(SyncTurns, PassOn)
{
    // A pause counts from the start of the run, not of a turn: the A that rests for 45 seconds
    // loses two turns, and sends when its third, begun at 40, is 5 seconds old.
    const struct
    {
        const char* what;
        std::vector<CTestPeer> peers;
        int nSeconds;
        const char* turns;
    } kCases[] = {
        {"a fast peer keeps its turn", {{'A', 1000}, {'B', 1000}, {'c', 5000}}, 60, "A60"},
        {"who sends nothing loses it, in both rows alternately",
         {{'A', kSendsNothing}, {'B', kSendsNothing}, {'c', kSendsNothing}, {'d', kSendsNothing}},
         60,
         "A10 c10 B10 d10 A10 c10"},
        {"also when we have much else to do for it", {{'A', kSendsNothing, 0, 1000}, {'B', 1000}}, 100, "A60 B40"},
        {"who has nothing to say loses it sooner", {{'A', kSaysNothing}, {'B', kSaysNothing}}, 3, "A1 B1 A1"},
        {"strangers cannot keep it from a peer that rests for a while",
         {{'A', 1000, 45}, {'b', kSendsNothing}, {'c', kSendsNothing}, {'d', kSendsNothing}},
         100,
         "A10 b10 A10 c10 A60"},
        {"the fastest of slow ones has it in the end", {{'A', 100}, {'B', 300}, {'C', 50}}, 100, "A10 B10 C10 B70"},
        {"slow ones do not take it from each other for little", {{'A', 100}, {'B', 150}}, 100, "A10 B90"},
        {"nobody who called us takes it from one that we called", {{'A', 20}, {'b', 900}}, 100, "A100"},
        {"unless that one is of no use", {{'A', 1}, {'b', 900}}, 100, "A10 b90"},
        {"a slow stranger gives it back", {{'A', 1000, 15}, {'b', 100}}, 100, "A10 b60 A30"},
        {"who sends nothing does not take it from a slow one again and again",
         {{'A', 100}, {'B', kSendsNothing}, {'C', kSendsNothing}},
         700,
         "A10 B10 C10 A590 B10 C10 A60"},
    };
    for (const auto& [what, peers, nSeconds, expected] : kCases)
        EXPECT_EQ(CSimulation(peers).Run(nSeconds), expected) << what;
}
