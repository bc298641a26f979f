#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"
#include "masternode/instant_locks.h"
#include "masternode/message_signer.h"
#include "script/key.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::SizeIs;

namespace {

constexpr int kHeight = 100;

class InstantLocks : public testing::Test
{
protected:
    InstantLocks() { SetMockTime(1'800'000'000); }
    ~InstantLocks() { SetMockTime(0); }

    static void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }

    // Each has another id. They spend these outputs.
    static CTransaction Payment(const std::vector<COutPoint>& inputs, CAmount nValue = 1)
    {
        CMutableTransaction tx;
        for (const COutPoint& out : inputs)
            tx.vin.emplace_back(out);
        tx.vout.emplace_back(nValue, CScript());
        return CTransaction(std::move(tx));
    }
    static CConsensusVote Vote(const uint256& txid, uint32_t nVoter, int nHeight = kHeight)
    {
        return {txid, COutPoint(uint256(nVoter), 0), nHeight};
    }
    // How many of these voters are counted.
    int AddVotes(const uint256& txid, uint32_t nFirst, uint32_t nLast, int nHeight = kHeight)
    {
        int nCounted = 0;
        for (uint32_t n = nFirst; n <= nLast; ++n)
            nCounted += locks.AddVote(Vote(txid, n, nHeight)).fCounted;
        return nCounted;
    }
    void Lock(const CTransaction& tx)
    {
        locks.AddTransaction(tx, kHeight, LockRequest::Accepted);
        AddVotes(tx.GetHash(), 1, CInstantLocks::VOTES_TO_LOCK);
    }

    const COutPoint coin{uint256(1), 0}, other{uint256(2), 1};
    CInstantLocks locks;
};

} // namespace

// The values come from the definitions: a sum that wraps at 256 bits, and a text of digits.
TEST(LockVote, IsWhatOtherNodesMakeOfIt)
{
    CConsensusVote vote(uint256("ff" + std::string(60, '0') + "07"), COutPoint(uint256("02" + std::string(62, '0')), 9),
                        123456);
    EXPECT_EQ(vote.GetHash().ToText(), "01" + std::string(60, '0') + "10");

    CKey key;
    key.AssignSecret(uint256(5), false);
    ASSERT_TRUE(vote.Sign(key));
    EXPECT_TRUE(vote.SignatureValid(key.DerivePubKey()));
    EXPECT_TRUE(VerifyMessage(key.DerivePubKey(), vote.vchSig, vote.txHash.ToText() + "123456"));
    ++vote.nBlockHeight;
    EXPECT_FALSE(vote.SignatureValid(key.DerivePubKey()));

    vote.vchSig = {0xaa, 0xbb};
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << vote;
    EXPECT_EQ(HexEncode(stream), "07" + std::string(60, '0') + "ff" + std::string(62, '0') + "02" + "09000000" + "00" +
                                     "ffffffff" + "02aabb" + "41e20100");
}

TEST_F(InstantLocks, HoldInputsFromTheSixthVoteOn)
{
    const CTransaction tx = Payment({coin, other});
    const uint256& txid = tx.GetHash();
    EXPECT_EQ(locks.CountMatchingVotes(txid), -1);
    EXPECT_THAT(locks.AddTransaction(tx, kHeight, LockRequest::Accepted), SizeIs(0));
    EXPECT_EQ(AddVotes(txid, 1, 5), 5);
    EXPECT_EQ(AddVotes(txid, 1, 5), 0) << "they have voted";
    EXPECT_EQ(AddVotes(txid, 6, 20, kHeight + 1), 0) << "they have no rank there";
    EXPECT_EQ(locks.CountMatchingVotes(txid), 5);
    EXPECT_EQ(locks.InstantLockOn(coin), uint256());

    const CInstantLocks::CVoteResult sixth = locks.AddVote(Vote(txid, 6));
    ASSERT_TRUE(sixth.completed);
    EXPECT_EQ(sixth.completed->GetHash(), txid);
    EXPECT_EQ(locks.InstantLockOn(coin), txid);
    EXPECT_EQ(locks.InstantLockOn(other), txid);
    EXPECT_EQ(locks.InstantLockOn({uint256(1), 1}), uint256());

    const CInstantLocks::CVoteResult seventh = locks.AddVote(Vote(txid, 7));
    EXPECT_TRUE(seventh.fCounted);
    EXPECT_FALSE(seventh.completed) << "once is enough";
    EXPECT_EQ(locks.CountMatchingVotes(txid), 7);
}

TEST_F(InstantLocks, CountVotesThatCameBeforeTheirTransaction)
{
    const CTransaction tx = Payment({coin});
    EXPECT_EQ(AddVotes(tx.GetHash(), 1, 6), 0);
    EXPECT_FALSE(locks.NeedsVote(Vote(tx.GetHash(), 6)));
    const std::vector<CConsensusVote> early = locks.AddTransaction(tx, kHeight, LockRequest::Accepted);
    ASSERT_THAT(early, SizeIs(6));
    for (const CConsensusVote& vote : early)
        EXPECT_EQ(locks.AddVote(vote).completed.has_value(), vote == early.back());
}

// Whoever has a masternode can give his vote the name of any other one.
TEST_F(InstantLocks, AreNotKeptFromVotesByInventedTransactions)
{
    const CTransaction tx = Payment({coin});
    locks.AddTransaction(tx, kHeight, LockRequest::Accepted);
    for (uint32_t nVoter = 1; nVoter <= 6; ++nVoter) {
        const CConsensusVote honest = Vote(tx.GetHash(), nVoter);
        const CConsensusVote invented = Vote(honest.GetHash() - uint256(99), 99);
        ASSERT_EQ(invented.GetHash(), honest.GetHash());
        EXPECT_FALSE(locks.AddVote(invented).fCounted);
        EXPECT_FALSE(locks.FindVote(honest.GetHash())) << "nobody would ask for the honest one";
        EXPECT_TRUE(locks.NeedsVote(honest));
        EXPECT_TRUE(locks.AddVote(honest).fCounted);
        EXPECT_EQ(locks.FindVote(honest.GetHash()), honest);
        EXPECT_FALSE(locks.NeedsVote(invented));
    }
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash());
}

TEST_F(InstantLocks, EndTogetherWhenTwoHoldOneCoin)
{
    const CTransaction first = Payment({coin, other}), second = Payment({coin}), third = Payment({other});
    Lock(first);
    locks.AddTransaction(second, kHeight, LockRequest::Refused);
    EXPECT_EQ(AddVotes(second.GetHash(), 1, 5), 5);
    const CInstantLocks::CVoteResult sixth = locks.AddVote(Vote(second.GetHash(), 6));
    EXPECT_TRUE(sixth.fConflict);
    EXPECT_FALSE(sixth.completed);
    for (const CTransaction* tx : {&first, &second}) {
        EXPECT_EQ(locks.CountMatchingVotes(tx->GetHash()), -1) << "neither payment is final";
        EXPECT_EQ(AddVotes(tx->GetHash(), 7, 16), 0) << "they do not come back";
    }
    EXPECT_EQ(locks.InstantLockOn(coin), uint256());

    // Else a third one could take the place of the first, in the pool and in blocks.
    Lock(third);
    EXPECT_EQ(locks.CountMatchingVotes(third.GetHash()), -1);
    EXPECT_EQ(locks.InstantLockOn(other), uint256());
    Pass(3601);
    locks.RemoveExpiredQuickTXLocks();
    Lock(third);
    EXPECT_EQ(locks.InstantLockOn(other), third.GetHash());
}

TEST_F(InstantLocks, EndAfterAnHour)
{
    const CTransaction tx = Payment({coin}), refused = Payment({other});
    Lock(tx);
    locks.AddTransaction(refused, kHeight, LockRequest::Refused);
    AddVotes(uint256(7), 1, 1);
    EXPECT_FALSE(locks.IsTimedOut(refused.GetHash()));
    Pass(301);
    EXPECT_TRUE(locks.IsTimedOut(refused.GetHash()));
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
    EXPECT_TRUE(locks.NeedsVote(Vote(uint256(7), 1)));
    Lock(tx);
    EXPECT_EQ(locks.InstantLockOn(coin), tx.GetHash()) << "it may begin anew";
}

TEST_F(InstantLocks, KeepAThousandOfWhatCostsNothing)
{
    const auto Refused = [&](size_t n) { return Payment({coin}, static_cast<CAmount>(n)); };
    const CTransaction locked = Payment({other});
    locks.AddTransaction(locked, kHeight, LockRequest::Refused);
    AddVotes(locked.GetHash(), 1, 6);
    locks.AddTransaction(locked, kHeight, LockRequest::Accepted);
    for (size_t n = 0; n <= CInstantLocks::MAX_REFUSED; ++n)
        locks.AddTransaction(Refused(n), kHeight, LockRequest::Refused);
    EXPECT_FALSE(locks.IsRequestKnown(Refused(0).GetHash()));
    EXPECT_TRUE(locks.IsRequestKnown(Refused(1).GetHash()));
    EXPECT_TRUE(locks.IsRequestKnown(Refused(CInstantLocks::MAX_REFUSED).GetHash()));
    EXPECT_EQ(locks.InstantLockOn(other), locked.GetHash());

    const uint256 awaited(12345);
    AddVotes(awaited, 1, 1);
    for (uint32_t n = 0; n < 2000; ++n)
        AddVotes(uint256(n), 2, 2);
    EXPECT_FALSE(locks.NeedsVote(Vote(awaited, 1))) << "one voter has pushed out another one's vote";
    EXPECT_TRUE(locks.NeedsVote(Vote(uint256(1999 - CInstantLocks::MAX_EARLY_VOTES_OF_ONE), 2)));
    EXPECT_FALSE(locks.NeedsVote(Vote(uint256(1999), 2)));
    for (uint32_t n = 0; n < CInstantLocks::MAX_EARLY_VOTES; ++n)
        AddVotes(uint256(7), 100 + n, 100 + n);
    EXPECT_TRUE(locks.NeedsVote(Vote(awaited, 1)));
}
