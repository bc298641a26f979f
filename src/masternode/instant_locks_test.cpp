/*
 * Checks how votes of masternodes turn a payment into a lock on the coins it spends, and when that
 * lock becomes final, clashes with another one, gives way to blocks or is forgotten. The fixture
 * keeps the ranked voters of each height in a map, which CInstantLocks reads through a function,
 * so a test changes who may vote by editing the map. Most tests register a payment, feed votes one
 * by one, and compare each result with the state that can be asked for afterwards. Time is mocked
 * and moves only when a test says so.
 */
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"
#include "masternode/instant_locks.h"
#include "masternode/locks_for_tests.h"
#include "masternode/message_signer.h"
#include "script/key.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <future>
#include <map>
#include <optional>
#include <utility>
#include <vector>

using testing::ElementsAre;
using testing::SizeIs;

namespace {

constexpr int kHeight = 100;

class InstantLocks : public testing::Test
{
protected:
    // The clock stands still until a test calls Pass, so limits can be tried to the second: 3600
    // seconds are still within the hour, 3601 are not.
    InstantLocks() { SetMockTime(1'800'000'000); }
    ~InstantLocks() { SetMockTime(0); }

    static void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }

    // The order of the collaterals is their rank, and the first ten decide. Voters(1, 20) gives
    // ten whose votes count, 1 to 10, and ten behind them, 11 to 20, who may move up. nInAll is
    // the number of masternodes altogether, which can exceed the list and has its own effect on
    // how many votes are needed.
    static CLockVoters Voters(uint32_t nFirst, uint32_t nLast, size_t nInAll = 30)
    {
        CLockVoters voters{.nInAll = nInAll};
        for (uint32_t n = nFirst; n <= nLast; ++n)
            voters.collaterals.emplace_back(uint256(n), 0);
        return voters;
    }
    static CConsensusVote Vote(const uint256& txid, uint32_t nVoter, int nHeight = kHeight)
    {
        return {txid, COutPoint(uint256(nVoter), 0), nHeight};
    }
    // How many of these votes are kept.
    int AddVotes(const uint256& txid, uint32_t nFirst, uint32_t nLast, int nHeight = kHeight)
    {
        int nKept = 0;
        for (uint32_t n = nFirst; n <= nLast; ++n)
            nKept += locks.AddVote(Vote(txid, n, nHeight)).fKept;
        return nKept;
    }
    // AddTransaction returns the votes that came before the payment. Add expects none, so a test
    // with early votes has to call AddTransaction itself. The single height serves for payments
    // with two inputs as well.
    void Add(const CTransaction& tx, LockRequest request = LockRequest::Accepted)
    {
        EXPECT_THAT(locks.AddTransaction(tx, {kHeight}, request), SizeIs(0));
    }
    // The votes come from the top ranks, so they count. Their results are dropped: a caller has to
    // check whether a lock has come about, since a coin may be barred.
    void Lock(const CTransaction& tx)
    {
        Add(tx);
        AddVotes(tx.GetHash(), 1, CInstantLocks::VOTES_TO_LOCK);
    }

    const COutPoint coin{uint256(1), 0}, other{uint256(2), 1};
    // Declared before locks, so that it outlives the function that reads it. That function returns
    // a copy: after an edit here, CountAnew makes locks ask again. A height without an entry
    // yields an empty list.
    std::map<int, CLockVoters> voters{{kHeight, Voters(1, 20)}}; // by lock height
    CInstantLocks locks{[this](int nLockHeight) { return voters[nLockHeight]; }};
};

} // namespace

// The values come from the definitions: a sum that wraps at 256 bits, and a text of digits.
TEST(LockVote, IsWhatOtherNodesMakeOfIt)
{
    // The hash adds the payment's hash, the collateral's hash and its index. At the top, ff + 02 =
    // 101, whose carry is lost, which leaves 01; at the bottom, 07 + 9 = 10 in hexadecimal. The
    // height takes no part in it.
    CConsensusVote vote(uint256("ff" + std::string(60, '0') + "07"), COutPoint(uint256("02" + std::string(62, '0')), 9),
                        123456);
    EXPECT_EQ(vote.GetHash().ToText(), "01" + std::string(60, '0') + "10");

    CKey key;
    key.AssignSecret(uint256(5), false);
    ASSERT_TRUE(vote.Sign(key));
    EXPECT_TRUE(vote.SignatureValid(key.DerivePubKey()));
    // The signed text is the payment's hash followed by the height in decimal digits. The
    // collateral is not in it, but another height spoils the signature, as the next check shows.
    EXPECT_TRUE(VerifyMessage(key.DerivePubKey(), vote.vchSig, vote.txHash.ToText() + "123456"));
    ++vote.nBlockHeight;
    EXPECT_FALSE(vote.SignatureValid(key.DerivePubKey()));

    vote.vchSig = {0xaa, 0xbb};
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << vote;
    // Hashes are written with the lowest byte first. The collateral is laid out like the input of
    // a transaction, so an empty script and the sequence ffffffff follow its index. The last four
    // bytes are the height after the increment, 123457 = 0x1e241.
    EXPECT_EQ(HexEncode(stream), "07" + std::string(60, '0') + "ff" + std::string(62, '0') + "02" + "09000000" + "00" +
                                     "ffffffff" + "02aabb" + "41e20100");
}

TEST_F(InstantLocks, HoldInputsFromTheSeventhVoteOn)
{
    const CTransaction tx = MakeUnsignedPayment({coin, other});
    const uint256& txid = tx.GetHash();
    EXPECT_EQ(locks.CountMatchingVotes(txid), -1);
    Add(tx);
    EXPECT_EQ(AddVotes(txid, 1, 6), 6);
    EXPECT_EQ(AddVotes(txid, 1, 6), 0) << "they have voted";
    EXPECT_EQ(AddVotes(txid, 7, 7, kHeight + 1), 0) << "no coin has this height";
    // Voters 11 to 20 are on the list and 21 to 25 are not: ten of these fifteen votes are kept,
    // yet the count below stays at six.
    EXPECT_EQ(AddVotes(txid, 11, 25), 10) << "some may be among the ten soon";
    EXPECT_EQ(locks.CountMatchingVotes(txid), 6);
    EXPECT_FALSE(locks.IsComplete(txid));
    EXPECT_EQ(locks.InstantLockOn(coin), uint256());

    const CInstantLocks::CVoteResult seventh = locks.AddVote(Vote(txid, 10));
    ASSERT_TRUE(seventh.completed);
    EXPECT_EQ(seventh.completed->GetHash(), txid);
    EXPECT_TRUE(locks.IsComplete(txid));
    EXPECT_EQ(locks.InstantLockOn(coin), txid);
    EXPECT_EQ(locks.InstantLockOn(other), txid);
    EXPECT_EQ(locks.InstantLockOn({uint256(1), 1}), uint256());
    EXPECT_FALSE(locks.NoteFollowed(txid)) << "others may not count one of the votes";

    const CInstantLocks::CVoteResult eighth = locks.AddVote(Vote(txid, 7));
    EXPECT_TRUE(eighth.fKept);
    EXPECT_FALSE(eighth.completed) << "once is enough";
    EXPECT_TRUE(eighth.final);
    EXPECT_TRUE(locks.IsFinal(txid));
    EXPECT_FALSE(locks.AddVote(Vote(txid, 8)).final) << "the same";
    // Voters 1 to 6, 10, 7 and 8 are among the first ten. The ten votes kept from lower ranks are
    // not counted.
    EXPECT_EQ(locks.CountMatchingVotes(txid), 9);
}

// Else a payer could choose who votes, by naming another coin first.
TEST_F(InstantLocks, AskTheVotersOfEachCoin)
{
    // At height 100 the first ten are 1 to 10, at height 200 they are 5 to 14. Voter 10 belongs to
    // both, 11 only to the second, and 15 to neither.
    voters = {{100, Voters(1, 20)}, {200, Voters(5, 24)}, {300, Voters(31, 39, 9)}, {400, Voters(31, 39)}};
    const CTransaction tx = MakeUnsignedPayment({coin, other});
    const uint256& txid = tx.GetHash();
    locks.AddTransaction(tx, {100, 200}, LockRequest::Accepted);
    EXPECT_EQ(locks.FindVoteHeight(txid, COutPoint(uint256(10), 0)), 100) << "the first";
    EXPECT_EQ(locks.FindVoteHeight(txid, COutPoint(uint256(11), 0)), 200);
    EXPECT_EQ(locks.FindVoteHeight(txid, COutPoint(uint256(15), 0)), std::nullopt);
    EXPECT_EQ(AddVotes(txid, 1, 10, 100), 10);
    // The count is that of the coin with the fewest votes. Ten votes satisfy the first coin, but
    // only 5 to 10 may vote for the second, although these votes name height 100. Voter 11 is the
    // seventh there and completes the lock.
    EXPECT_EQ(locks.CountMatchingVotes(txid), 6) << "for the other coin";
    EXPECT_EQ(AddVotes(txid, 10, 10, 200), 0) << "one vote counts for all coins";
    EXPECT_FALSE(locks.IsComplete(txid));
    EXPECT_TRUE(locks.AddVote(Vote(txid, 11, 200)).completed);

    const CTransaction ofFew = MakeUnsignedPayment({{uint256(3), 0}});
    locks.AddTransaction(ofFew, {300}, LockRequest::Accepted);
    EXPECT_EQ(AddVotes(ofFew.GetHash(), 31, 35, 300), 5);
    EXPECT_TRUE(locks.AddVote(Vote(ofFew.GetHash(), 39, 300)).completed) << "there are only nine masternodes";
    const CTransaction old = MakeUnsignedPayment({{uint256(4), 0}});
    locks.AddTransaction(old, {400}, LockRequest::Accepted);
    EXPECT_EQ(AddVotes(old.GetHash(), 31, 36, 400), 6);
    // Nine may vote here as well, but there are 30 masternodes in all, so six votes do not suffice
    // as they did for the payment before.
    EXPECT_FALSE(locks.IsComplete(old.GetHash())) << "most masternodes are younger than the coin";
    EXPECT_TRUE(locks.AddVote(Vote(old.GetHash(), 37, 400)).completed);
}

// Nodes do not hear of it at the same moment. What is final for some must be so for all a minute later.
TEST_F(InstantLocks, CountAnewWhenAMasternodeHasLeft)
{
    const CTransaction tx = MakeUnsignedPayment({coin});
    Add(tx);
    AddVotes(tx.GetHash(), 1, 6);
    EXPECT_FALSE(locks.AddVote(Vote(tx.GetHash(), 11)).completed);
    EXPECT_THAT(locks.CountAnew(), SizeIs(0));
    std::vector<COutPoint>& collaterals = voters[kHeight].collaterals;
    // This removes collateral 9. Voter 11 moves up to the tenth rank, and its vote, kept so far
    // without effect, becomes the seventh.
    collaterals.erase(collaterals.begin() + 8);
    const std::vector<CInstantLocks::CVoteResult> changes = locks.CountAnew();
    ASSERT_THAT(changes, SizeIs(1));
    EXPECT_TRUE(changes[0].completed);
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash());
    // Now six of the seven who made the lock are gone as well. A count from scratch would find
    // only the vote of 11, but a completed lock is not undone by that.
    collaterals.erase(collaterals.begin(), collaterals.begin() + 6);
    EXPECT_THAT(locks.CountAnew(), SizeIs(0));
    EXPECT_TRUE(locks.IsComplete(tx.GetHash())) << "final is final";
}

// Everybody knows the second in which a masternode gets its vote back. Whoever pays then has some nodes count by the
// old ranks and others by the new ones.
TEST_F(InstantLocks, NeedMoreVotesToBeFinalWhenSomebodyComes)
{
    struct CCase
    {
        size_t nInAll, nComing;
        uint32_t nVotes;
    };
    // Each number is exact: the loop fails if fewer votes are enough, and the check after it fails
    // if these are not. Among 20 masternodes, eight votes do when nobody comes, nine with one
    // coming and ten with two. Among six, six votes do even if six are coming.
    for (const auto& [nInAll, nComing, nVotes] : {CCase{6, 0, 6},
                                                  {6, 6, 6},
                                                  {7, 0, 7},
                                                  {8, 1, 8},
                                                  {9, 0, 7},
                                                  {9, 1, 9},
                                                  {10, 0, 8},
                                                  {20, 0, 8},
                                                  {20, 1, 9},
                                                  {20, 2, 10}}) {
        voters[kHeight].nInAll = nInAll;
        voters[kHeight].nComing = nComing;
        locks.CountAnew(); // they are asked for anew
        // Each case spends a coin of its own, so that the locks of earlier cases do not stand in
        // its way.
        const CTransaction tx = MakeUnsignedPayment({{uint256(100 + nInAll), static_cast<uint32_t>(nComing)}});
        Add(tx);
        bool fFinal = false;
        for (uint32_t n = 1; n <= nVotes; ++n) {
            EXPECT_FALSE(fFinal) << n << " of " << nInAll << " are enough when " << nComing << " come";
            const CInstantLocks::CVoteResult result = locks.AddVote(Vote(tx.GetHash(), n));
            // A lock can become final in two ways: by a later vote, or at once when it is
            // completed with enough votes and NoteFollowed confirms it.
            fFinal = result.final || (result.completed && locks.NoteFollowed(tx.GetHash()));
        }
        EXPECT_TRUE(fFinal) << nVotes << " of " << nInAll;
    }
}

// Thousands of coins can be contested, and each block asks for locks.
TEST_F(InstantLocks, AnswerWhileMasternodesAreRankedAnew)
{
    std::vector<std::future<uint256>> answers;
    bool fCounting = false;
    CInstantLocks busy([&](int nLockHeight) {
        if (fCounting) {
            // The question has to come from another thread, since a recursive mutex would let this
            // one pass and hide that it is held. The time limit turns a blocked answer into a
            // failed check instead of a test that hangs.
            answers.push_back(std::async(std::launch::async, [&] { return busy.InstantLockOn(other); }));
            EXPECT_EQ(answers.back().wait_for(std::chrono::seconds(10)), std::future_status::ready);
        }
        return voters[nLockHeight];
    });
    const CTransaction locked = MakeUnsignedPayment({other}), contested = MakeUnsignedPayment({coin});
    for (const auto& [tx, nVotes] : {std::pair(locked, 7U), {contested, 6U}}) {
        busy.AddTransaction(tx, {kHeight}, LockRequest::Accepted);
        for (uint32_t n = 1; n <= nVotes; ++n)
            busy.AddVote(Vote(tx.GetHash(), n));
    }
    fCounting = true;
    busy.CountAnew();
    // Two payments share the height, and its voters are asked for once.
    ASSERT_THAT(answers, SizeIs(1));
    EXPECT_EQ(answers[0].get(), locked.GetHash());
}

TEST_F(InstantLocks, TellWhichPaymentsMayStillBeLocked)
{
    const CTransaction tx = MakeUnsignedPayment({coin}), rival = MakeUnsignedPayment({other, coin});
    Add(tx);
    Add(rival, LockRequest::Refused);
    AddVotes(rival.GetHash(), 1, 3);
    EXPECT_FALSE(locks.HasContender(tx));
    EXPECT_FALSE(locks.FindRequest(rival.GetHash())) << "whoever has refused it can ignore it";
    // Lets the time of the fourth vote differ from that of the request, so that ContendsSince can
    // be seen to give the former.
    Pass(7);
    // If four of the ten have chosen the rival and vote for nothing else on this coin, six are
    // left, one too few for a lock. From here on the rival counts as a contender, even where it
    // was refused.
    EXPECT_TRUE(locks.AddVote(Vote(rival.GetHash(), 4)).fContends);
    EXPECT_EQ(locks.ContendsSince(rival.GetHash()), GetTime());
    EXPECT_TRUE(locks.HasContender(tx));
    // The question is about the coins, so it can be asked for a payment that was never added. A
    // payment is not its own contender.
    EXPECT_TRUE(locks.HasContender(MakeUnsignedPayment({other})));
    EXPECT_FALSE(locks.HasContender(rival));
    EXPECT_TRUE(locks.FindRequest(rival.GetHash()));
    EXPECT_FALSE(locks.AddVote(Vote(rival.GetHash(), 5)).fContends) << "once is enough";
}

TEST_F(InstantLocks, CountVotesThatCameBeforeTheirTransaction)
{
    const CTransaction tx = MakeUnsignedPayment({coin});
    // These votes are reported as not kept, since there is no payment to count them for, but they
    // are remembered: NeedsVote no longer wants the sixth.
    EXPECT_EQ(AddVotes(tx.GetHash(), 1, 6), 0);
    EXPECT_FALSE(locks.NeedsVote(Vote(tx.GetHash(), 6)));
    EXPECT_TRUE(locks.NeedsVote(Vote(tx.GetHash(), 7)));
    AddVotes(tx.GetHash(), 7, 7);
    AddVotes(tx.GetHash(), 21, 21);
    // Voter 21 is not on the list, so its vote is left out of the eight. The others are handed
    // back and not yet counted; the caller has to pass them to AddVote, where the last one
    // completes the lock.
    const std::vector<CConsensusVote> early = locks.AddTransaction(tx, {kHeight}, LockRequest::Accepted);
    ASSERT_THAT(early, SizeIs(7));
    for (const CConsensusVote& vote : early)
        EXPECT_EQ(locks.AddVote(vote).completed.has_value(), vote == early.back());
}

// Whoever has a masternode can give his vote the name of any other one.
TEST_F(InstantLocks, AreNotKeptFromVotesByInventedTransactions)
{
    const CTransaction tx = MakeUnsignedPayment({coin});
    Add(tx);
    // Puts 99 on the list at rank 20, so that the invented votes come from somebody who is a voter
    // at this height.
    voters[kHeight].collaterals[19] = COutPoint(uint256(99), 0);
    for (uint32_t nVoter = 1; nVoter <= 7; ++nVoter) {
        const CConsensusVote honest = Vote(tx.GetHash(), nVoter);
        // The hash of a vote is a sum, so it can be steered: (honest hash - 99) + 99 + index 0 is
        // the honest hash again. Hence a hash alone does not tell which vote is meant.
        const CConsensusVote invented = Vote(honest.GetHash() - uint256(99), 99);
        ASSERT_EQ(invented.GetHash(), honest.GetHash());
        EXPECT_FALSE(locks.AddVote(invented).fKept);
        EXPECT_FALSE(locks.FindVote(honest.GetHash())) << "nobody would ask for the honest one";
        EXPECT_TRUE(locks.NeedsVote(honest));
        EXPECT_TRUE(locks.AddVote(honest).fKept);
        EXPECT_EQ(locks.FindVote(honest.GetHash()), honest);
        EXPECT_FALSE(locks.NeedsVote(invented));
    }
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash());
}

TEST_F(InstantLocks, EndTogetherWhenTwoHoldOneCoin)
{
    const CTransaction first = MakeUnsignedPayment({coin, other}), second = MakeUnsignedPayment({coin}),
                       third = MakeUnsignedPayment({other});
    Lock(first);
    Add(second, LockRequest::Refused);
    // The same six have voted for the first payment too. Votes for rivals are kept side by side,
    // and the clash shows only when the second one reaches seven.
    EXPECT_EQ(AddVotes(second.GetHash(), 1, 6), 6);
    const CInstantLocks::CVoteResult seventh = locks.AddVote(Vote(second.GetHash(), 7));
    EXPECT_TRUE(seventh.fConflict);
    EXPECT_FALSE(seventh.completed);
    for (const CTransaction* tx : {&first, &second}) {
        EXPECT_EQ(locks.CountMatchingVotes(tx->GetHash()), -1) << "neither payment is final";
        EXPECT_EQ(AddVotes(tx->GetHash(), 8, 20), 0) << "they do not come back";
    }
    EXPECT_EQ(locks.InstantLockOn(coin), uint256());

    // Else a third one could take the place of the first, in the pool and in blocks.
    Lock(third);
    // The third payment shares only the other coin with the first. That coin stays barred as well,
    // although no lock is shown on it, until the hour is over.
    EXPECT_EQ(locks.CountMatchingVotes(third.GetHash()), -1);
    EXPECT_EQ(locks.InstantLockOn(other), uint256());
    Pass(3601);
    locks.RemoveExpiredQuickTXLocks();
    Lock(third);
    EXPECT_EQ(locks.InstantLockOn(other), third.GetHash());
}

TEST_F(InstantLocks, EndAfterAnHour)
{
    const CTransaction tx = MakeUnsignedPayment({coin}), refused = MakeUnsignedPayment({other});
    Lock(tx);
    Add(refused, LockRequest::Refused);
    AddVotes(uint256(7), 1, 1);
    EXPECT_FALSE(locks.IsTimedOut(refused.GetHash()));
    Pass(301);
    EXPECT_TRUE(locks.IsTimedOut(refused.GetHash()));
    // 301 + 3299 = 3600 seconds since the request: the hour is full but not exceeded, so nothing
    // is removed yet.
    Pass(3600 - 301);
    EXPECT_FALSE(locks.RemoveExpiredQuickTXLocks());
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash());
    Pass(1);
    EXPECT_TRUE(locks.RemoveExpiredQuickTXLocks());
    EXPECT_EQ(locks.InstantLockOn(coin), uint256());
    for (const CTransaction& each : {tx, refused}) {
        EXPECT_FALSE(locks.HasTransaction(each.GetHash()));
        EXPECT_FALSE(locks.FindVote(Vote(each.GetHash(), 1).GetHash()));
    }
    // Votes without a payment are forgotten after the hour too, so this one would be accepted
    // again.
    EXPECT_TRUE(locks.NeedsVote(Vote(uint256(7), 1)));
    Lock(tx);
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash()) << "it may begin anew";
}

// Else nodes that have them somewhat earlier or later would stay apart.
TEST_F(InstantLocks, GiveWayToABranch)
{
    struct CCase
    {
        int64_t nTook;
        int nBlocks;
    };
    // The longer the seventh vote took, the fewer blocks a branch needs. The pairs 10 and 11, 20
    // and 21, 27 and 28 stand on both sides of a step: 20 seconds still ask for five blocks, 21
    // for four.
    for (const auto& [nTook, nBlocks] : {CCase{10, 10}, {11, 5}, {20, 5}, {21, 4}, {27, 4}, {28, 3}, {42, 1}}) {
        const COutPoint spent(uint256(100), static_cast<uint32_t>(nTook));
        const CTransaction tx = MakeUnsignedPayment({spent});
        Add(tx);
        AddVotes(tx.GetHash(), 1, 6);
        Pass(nTook);
        EXPECT_TRUE(locks.AddVote(Vote(tx.GetHash(), 7)).completed);
        locks.NoteFollowed(tx.GetHash());
        // An eighth vote makes a lock final only if it was completed quickly enough: after 10
        // seconds it does, after 11 it does not.
        EXPECT_EQ(locks.AddVote(Vote(tx.GetHash(), 8)).final.has_value(), nTook == 10);
        // One block fewer must change nothing. Locks of earlier cases have given way already, so
        // the answers concern this one.
        EXPECT_FALSE(locks.YieldLocks(nBlocks - 1)) << nTook;
        EXPECT_EQ(locks.InstantLockOn(spent), tx.GetHash());
        EXPECT_TRUE(locks.YieldLocks(nBlocks)) << nTook;
        EXPECT_EQ(locks.InstantLockOn(spent), uint256());
        EXPECT_FALSE(locks.IsFinal(tx.GetHash()));
        EXPECT_TRUE(locks.IsComplete(tx.GetHash())) << "new blocks prefer it for the rest of the hour";
    }
}

// Others may have forgotten it a moment earlier, and would not follow.
TEST_F(InstantLocks, AreNotCompletedAtTheEndOfTheirHour)
{
    const CTransaction tx = MakeUnsignedPayment({coin}), late = MakeUnsignedPayment({other});
    for (const CTransaction* pTx : {&tx, &late}) {
        Add(*pTx);
        AddVotes(pTx->GetHash(), 1, 6);
    }
    // 3300 seconds after the request a lock can still be completed, one second later it cannot.
    // That leaves five minutes until it is forgotten.
    Pass(55 * 60);
    EXPECT_TRUE(locks.AddVote(Vote(tx.GetHash(), 7)).completed);
    Pass(1);
    EXPECT_FALSE(locks.AddVote(Vote(late.GetHash(), 7)).completed);
}

// Requests that pools refuse cost nothing, and somebody with many coins gets votes for thousands of payments. None of
// that must make some nodes forget what others know, nor keep new payments out.
TEST_F(InstantLocks, ForgetTheOldestOfTheFullestStage)
{
    constexpr std::array<uint32_t, 5> kStages{0, 1, 3, 4, 7}; // votes
    for (const uint32_t nMany : kStages) {
        CInstantLocks full{[this](int nLockHeight) { return voters[nLockHeight]; }};
        const auto AddWithVotes = [&](uint32_t n, uint32_t nVotes) {
            const CTransaction tx = MakeUnsignedPayment({COutPoint(uint256(100), n)});
            full.AddTransaction(tx, {kHeight}, LockRequest::Refused);
            for (uint32_t nVoter = 1; nVoter <= nVotes; ++nVoter)
                full.AddVote(Vote(tx.GetHash(), nVoter));
            return tx.GetHash();
        };
        std::map<uint32_t, uint256> first;
        for (const uint32_t nVotes : kStages)
            first[nVotes] = AddWithVotes(nVotes, nVotes);
        // The first payment of each stage is the oldest there. The flood fills one stage, and only
        // the oldest of that stage may go. Indexes from 100 on keep its coins apart from those of
        // the first five.
        for (uint32_t n = 0; n < CInstantLocks::MAX_LOCKS; ++n)
            AddWithVotes(100 + n, nMany);
        for (const uint32_t nVotes : kStages) {
            EXPECT_EQ(full.HasTransaction(first[nVotes]), nVotes != nMany) << nVotes << " beside " << nMany;
            EXPECT_EQ(full.FindVote(Vote(first[nVotes], 1).GetHash()).has_value(), nVotes > 0 && nVotes != nMany);
        }
        // Nothing has expired, as the clock stands still. The call reports that a completed lock
        // was pushed out and its coin set free, and it reports this once.
        EXPECT_EQ(full.RemoveExpiredQuickTXLocks(), nMany == 7) << "a coin is free";
        EXPECT_FALSE(full.RemoveExpiredQuickTXLocks());
    }
}

// Who has kept back a vote for each of them completes thousands at once. The next request must not take all the time
// that it takes to forget as many.
TEST_F(InstantLocks, ForgetOneAfterTheOther)
{
    const auto AddMany = [&](uint32_t nBlock) {
        std::vector<uint256> txids;
        // The requests of a block are all made before any vote, so that the votes then complete
        // them in one go and leave far more locks than a single request should clear away.
        for (uint32_t n = 0; n < CInstantLocks::MAX_REQUESTS; ++n) {
            const CTransaction tx = MakeUnsignedPayment({COutPoint(uint256(nBlock), n)});
            Add(tx);
            txids.push_back(tx.GetHash());
        }
        return txids;
    };
    const auto CountKnown = [&](const std::vector<uint256>& txids) {
        return std::ranges::count_if(txids, [&](const uint256& txid) { return locks.HasTransaction(txid); });
    };
    std::vector<uint256> first;
    for (const uint32_t nBlock : {100U, 101U}) {
        const std::vector<uint256> txids = AddMany(nBlock);
        for (const uint256& txid : txids)
            AddVotes(txid, 1, 7);
        if (first.empty())
            first = txids;
    }
    // Counted and not assumed, because some may have been forgotten already.
    const auto nBefore = CountKnown(first);
    Add(MakeUnsignedPayment({other}));
    EXPECT_EQ(CountKnown(first), nBefore - 1);
    // At most MAX_REQUESTS payments of the first block were left. If each new request forgets one,
    // this many are enough to clear them all.
    AddMany(102);
    EXPECT_EQ(CountKnown(first), 0);
}

TEST_F(InstantLocks, KeepOnlySoManyEarlyVotes)
{
    voters[kHeight] = Voters(1, 2'000);
    const uint256 awaited(12345);
    AddVotes(awaited, 1, 1);
    for (uint32_t n = 0; n < 2000; ++n)
        AddVotes(uint256(n), 2, 2);
    EXPECT_FALSE(locks.NeedsVote(Vote(awaited, 1))) << "one voter has pushed out another one's vote";
    // Of the 2000 votes of voter 2, the newest MAX_EARLY_VOTES_OF_ONE remain. The last of them is
    // 1999, so this number is the youngest that had to go.
    EXPECT_TRUE(locks.NeedsVote(Vote(uint256(1999 - CInstantLocks::MAX_EARLY_VOTES_OF_ONE), 2)));
    EXPECT_FALSE(locks.NeedsVote(Vote(uint256(1999), 2)));
    // Each voter sends one vote here, so the limit for a single voter does not apply. The limit
    // for all of them does, and the vote for the awaited payment is the oldest.
    for (uint32_t n = 0; n < CInstantLocks::MAX_EARLY_VOTES; ++n)
        AddVotes(uint256(7), 100 + n, 100 + n);
    EXPECT_TRUE(locks.NeedsVote(Vote(awaited, 1)));
}

// Ten masternodes that may not vote yet send as many votes as are kept.
TEST_F(InstantLocks, KeepTheVotesOfVotersWhateverOthersSend)
{
    const CTransaction late = MakeUnsignedPayment({other});
    // This vote comes first and would be the first to go if the following ones took up the same
    // room.
    locks.AddVote(Vote(late.GetHash(), 1));
    for (uint32_t n = 0; n < 100; ++n) {
        const CTransaction tx = MakeUnsignedPayment({COutPoint(uint256(100), n)});
        Add(tx);
        // Voters 21 to 30 are not on the list, which ends at 20, so these 1000 votes must not
        // displace the one from voter 1.
        AddVotes(tx.GetHash(), 21, 30);
    }
    EXPECT_THAT(locks.AddTransaction(late, {kHeight}, LockRequest::Accepted), SizeIs(1));
}
