#include "foundation/clock.h"
#include "masternode/locks_for_tests.h"
#include "masternode/seen_spends.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

class SeenSpends : public testing::Test
{
protected:
    SeenSpends() { SetMockTime(kBegin); }
    ~SeenSpends() override { SetMockTime(0); }

    static void SetSeconds(int64_t n) { SetMockTime(kBegin + n); }

    static constexpr int64_t kBegin = 1'800'000'000;
    const COutPoint coin{uint256(1), 0}, other{uint256(2), 1};
    const CTransaction tx = MakeUnsignedPayment({coin, other}), rival = MakeUnsignedPayment({coin}, 2);
    CSeenSpends seen;
};

} // namespace

// Whatever it has heard of: the others may hold what it has refused.
TEST_F(SeenSpends, EndTheTimeToVoteAfterThreeSeconds)
{
    for (const auto& note : std::vector<std::function<void(CSeenSpends&)>>{
             [this](CSeenSpends& spends) { spends.NotePooled(tx); },
             [this](CSeenSpends& spends) { spends.NotePooled(rival); },
             [this](CSeenSpends& spends) { spends.NoteRefused(coin); },
         }) {
        CSeenSpends spends;
        SetSeconds(0);
        EXPECT_TRUE(spends.MayVoteFor(tx));
        note(spends);
        SetSeconds(2);
        EXPECT_TRUE(spends.MayVoteFor(tx));
        note(spends);
        SetSeconds(3);
        EXPECT_FALSE(spends.MayVoteFor(tx));
        EXPECT_TRUE(spends.MayVoteFor(MakeUnsignedPayment({{uint256(3), 0}})));
    }
}

// The pool can change its mind: a block brings a rival, and is taken off again.
TEST_F(SeenSpends, AllowVotesForOneOfTwoRivals)
{
    seen.NotePooled(rival);
    seen.NoteVote(rival);
    EXPECT_FALSE(seen.MayVoteFor(tx));
    EXPECT_TRUE(seen.MayVoteFor(rival));
    EXPECT_TRUE(seen.MayVoteFor(MakeUnsignedPayment({other})));
}

// Votes can be sent again for ever.
TEST_F(SeenSpends, EndTheTimeToAskForALock)
{
    seen.NotePooled(tx);
    seen.NoteRefused({uint256(3), 0});
    SetSeconds(9);
    EXPECT_FALSE(seen.IsTooLateToLock(rival));
    SetSeconds(10);
    EXPECT_TRUE(seen.IsTooLateToLock(rival));
    EXPECT_TRUE(seen.IsTooLateToLock(MakeUnsignedPayment({other})));
    SetSeconds(19);
    EXPECT_FALSE(seen.IsTooLateToLock(tx));
    SetSeconds(20);
    EXPECT_TRUE(seen.IsTooLateToLock(tx));
    EXPECT_FALSE(seen.IsTooLateToLock(MakeUnsignedPayment({{uint256(3), 0}})))
        << "what the pool refuses, it does not protect";

    EXPECT_EQ(seen.PooledSince(tx), kBegin);
    EXPECT_EQ(seen.PooledSince(rival), std::nullopt);
}

// A payment may wait for ever, here and in the pools of others.
TEST_F(SeenSpends, AreRememberedForADay)
{
    seen.NotePooled(tx);
    for (const bool fSpentInPool : {false, true, false}) {
        SetMockTime(GetTime() + 12 * 60 * 60 + 1);
        seen.ForgetOld([&](const COutPoint& out) { return fSpentInPool && out == coin; });
        if (!fSpentInPool)
            continue;
        EXPECT_FALSE(seen.MayVoteFor(rival));
        EXPECT_TRUE(seen.MayVoteFor(MakeUnsignedPayment({other})));
    }
    EXPECT_TRUE(seen.MayVoteFor(rival));
}

// Nodes forget a coin at different moments. One that still knows it must not keep from the others that it is spent.
TEST_F(SeenSpends, AreProvenAgainBeforeAnybodyForgetsThem)
{
    constexpr int64_t kHalfADay = 12 * 60 * 60;
    seen.NotePooled(rival);
    EXPECT_TRUE(seen.NeedsProof(coin)) << "peers may refuse what the pool has";
    for (int nTime = 0; nTime < 2; ++nTime) {
        seen.NoteRefused(coin);
        SetMockTime(GetTime() + kHalfADay - 1);
        EXPECT_FALSE(seen.NeedsProof(coin));
        SetMockTime(GetTime() + 1);
        EXPECT_TRUE(seen.NeedsProof(coin));
    }
    seen.ForgetOld([](const COutPoint&) { return false; });
    EXPECT_FALSE(seen.MayVoteFor(rival)) << "heard of half a day ago";
}

// Whoever floods a node with proofs must not fill its memory.
TEST_F(SeenSpends, KeepTheLatestProofs)
{
    std::vector<uint256> hashes;
    for (int n = 0; n < 500; ++n) {
        CMutableTransaction proof(tx);
        proof.vin[0].scriptSig = CScript(std::vector<unsigned char>(99'000));
        proof.nLockTime = static_cast<uint32_t>(n);
        seen.KeepProof(CTransaction(proof));
        hashes.push_back(proof.GetHash());
        for (const size_t nBack : {1U, 200U})
            EXPECT_TRUE(hashes.size() < nBack || seen.FindProof(hashes[hashes.size() - nBack]));
    }
    EXPECT_FALSE(seen.FindProof(hashes[0]));

    for (const int64_t nSeconds : {599, 600, 1200}) {
        SetSeconds(nSeconds);
        seen.ForgetOld([](const COutPoint&) { return false; });
        EXPECT_EQ(seen.FindProof(hashes.back()) != nullptr, nSeconds < 1200) << "nobody asks for it any more";
    }
}
