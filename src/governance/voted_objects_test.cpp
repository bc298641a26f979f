/*
 * Runs CVotedObjects against a simulated world of a chain that can grow or be replaced, a table of
 * fee transactions and 20 test masternodes. A test pays for an object, lets its fee confirm, casts
 * signed votes and reads back verdicts, tallies or offered inventory. The message tests send the
 * same records through the network handlers and decode what the peer would receive. Order matters:
 * an object is accepted only once its fee is deep enough in the chain, and one that is voted down
 * is removed only after FinishSync.
 */
#include "governance/governance_for_tests.h"
#include "governance/vote_messages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <limits>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr int64_t kHour = 60 * 60;

// Tests of budget proposals build a second CVotedObjects on the same `world`, so both collections
// see one chain, one set of fees and one list of masternodes.
class VotedObjects : public testing::Test, protected CTestGovernance
{
protected:
    VotedObjects() : CTestGovernance(20) {}

    static CCommunityProposal Question(const std::string& strName = "tea?") { return {.strProposalName = strName}; }
    // For 10 coins in the first cycle that pays.
    static CBudgetProposal Request()
    {
        return {.nBlockStart = 288,
                .nBlockEnd = *ProposalBlockEnd(288, 1),
                .nAmount = 10 * UNITS_PER_COIN,
                .address = BuildScriptForDestination(CKeyID())};
    }
    // Unsigned, and by default dated 1970. A masternode's first vote on an object may be that old,
    // so tests that don't care about time leave it at 0.
    static CBudgetVote Vote(const uint256& hash, VoteChoice choice = VOTE_YES, int64_t nTime = 0)
    {
        return {.nProposalHash = hash, .nVote = choice, .nTime = nTime};
    }
    // `fMayBeEarly` decides about votes for objects not yet accepted: with true they are kept as
    // Early, with false they are Refused.
    VoteVerdict Cast(const CBudgetVote& vote, bool fMayBeEarly = false)
    {
        std::string strError;
        return objects.AddVote(vote, strError, fMayBeEarly);
    }
    VoteVerdict Cast(const uint256& hash, size_t nMasternode, VoteChoice choice = VOTE_YES)
    {
        return Cast(Signed(Vote(hash, choice), vMasternodes[nMasternode]));
    }
    // Counts listed masternodes only. The object must have been accepted, because the result of
    // Find is dereferenced unchecked.
    int Yeas(const uint256& hash) const { return objects.Find(hash)->votes.listed.nYeas; }

    // `world` belongs to the base class, which is constructed before this member.
    CVotedObjects<CCommunityProposal> objects{world};
};

TEST_F(VotedObjects, CostAFee)
{
    const CCommunityProposal question = Question();
    // Gives "none" on success, so that acceptance and the reason of a refusal can be compared in
    // one expression.
    const auto Refusal = [&](const CCommunityProposal& proposal) {
        std::string strError;
        return objects.Add(proposal, strError) ? "none" : strError;
    };
    EXPECT_THAT(Refusal(question), testing::StartsWith("Can't find collateral tx"));
    // One unit below the 25 coins of the fee. The blocks that follow make it old enough, so only
    // the amount can be at fault.
    CCommunityProposal cheap = Paid(question, 25 * UNITS_PER_COIN - 1);
    chain.AddBlocks(3);
    EXPECT_THAT(Refusal(cheap), testing::StartsWith("Couldn't find opReturn"));

    const CCommunityProposal paid = Paid(question);
    // The entry stays under the hash named by the proposal while its transaction is swapped below,
    // so each variant is still found as the fee of `paid`.
    CFoundTransaction& fee = transactions.transactions[paid.nFeeTXHash];
    const CTransaction good = fee.tx;
    chain.AddBlocks(3);
    // Each edit starts from the good transaction, so changes don't pile up from one call to the
    // next.
    const auto Change = [&](const std::function<void(CMutableTransaction&)>& Edit) {
        CMutableTransaction tx(good);
        Edit(tx);
        fee.tx = CTransaction(tx);
        return Refusal(paid);
    };
    EXPECT_NE(Change([](CMutableTransaction& tx) { tx.nLockTime = 1; }), "none");
    EXPECT_NE(Change([](CMutableTransaction& tx) { tx.vout.clear(); }), "none");
    EXPECT_NE(Change([](CMutableTransaction& tx) { tx.vout[0].scriptPubKey << OP_0; }), "none");
    // A further output to a script hash spoils the fee, while the same output to a key hash, as
    // for change, is fine.
    EXPECT_THAT(
        Change([](CMutableTransaction& tx) { tx.vout.emplace_back(1, BuildScriptForDestination(CScriptID())); }),
        testing::StartsWith("Invalid Script"));
    // This has to be the last variant, because it succeeds and the proposal is held from then on.
    EXPECT_EQ(Change([](CMutableTransaction& tx) { tx.vout.emplace_back(1, BuildScriptForDestination(CKeyID())); }),
              "none");
    // The object takes its time from the block that holds the fee.
    EXPECT_EQ(objects.Find(paid.GetHash())->object.nTime, fee.pindex->nTime);
}

TEST_F(VotedObjects, WaitForTheirFee)
{
    // The fee starts with 1 confirmation and needs 3, so it takes two more blocks before
    // CheckWaiting can let the object in.
    const CCommunityProposal paid = Paid(Question());
    const uint256 hash = paid.GetHash();
    std::string strError;
    EXPECT_FALSE(objects.Add(paid, strError));
    EXPECT_EQ(strError, "Collateral requires at least 3 confirmations - 1 confirmations");
    EXPECT_TRUE(objects.IsKnown(hash)) << "or each copy would be queued";
    // A waiting object is known but not accepted, so a vote for it still counts as early.
    EXPECT_EQ(Cast(Signed(Vote(hash), vMasternodes[0]), true), VoteVerdict::Early);
    // Nothing has been mined since, so this call must leave the object waiting, where Find doesn't
    // see it.
    objects.CheckWaiting();
    EXPECT_FALSE(objects.Find(hash));
    chain.AddBlocks(2);
    objects.CheckWaiting();
    // The early vote was kept and is counted once its object is accepted, without being cast
    // again.
    EXPECT_EQ(Yeas(hash), 1);
}

TEST_F(VotedObjects, WaitInALimitedNumber)
{
    std::vector<CCommunityProposal> paid;
    // Makes 1001 questions, one more than may wait. Different names give them different hashes.
    for (int n = 0; n <= 1000; ++n)
        paid.push_back(Paid(Question(std::to_string(n))));
    std::string strError;
    for (const CCommunityProposal& question : paid) {
        // Puts the fee into the newest block, so that it has 1 confirmation and the question must
        // wait, whatever was mined in the meantime.
        transactions.transactions.at(question.nFeeTXHash).pindex = chain.GetTip();
        EXPECT_FALSE(objects.Add(question, strError));
    }
    // Numbers 0 to 999 fill the 1000 places. Number 1000 is turned away and not remembered.
    EXPECT_TRUE(objects.IsKnown(paid[999].GetHash()));
    EXPECT_FALSE(objects.IsKnown(paid[1000].GetHash()));
}

TEST_F(VotedObjects, ComeAgainWhenTheirFeeDoes)
{
    CVotedObjects<CBudgetProposal> proposals{world};
    const CBudgetProposal paid = Paid(Request());
    chain.AddBlocks(3);
    std::string strError;
    ASSERT_TRUE(proposals.Add(paid, strError)) << strError;
    const uint256 hash = paid.GetHash();
    CFoundTransaction& fee = transactions.transactions.at(paid.nFeeTXHash);

    // The fee lies within the last ten blocks, so replacing them takes it out of the chain. The
    // proposal is kept but no longer valid.
    chain.Replace(10);
    proposals.CheckAndRemove();
    EXPECT_FALSE(proposals.Find(hash)->fValid) << "the fee is back in the pool";
    // Mined again in an older block, the fee has its confirmations at once, and the next check
    // revives the proposal without a new Add.
    fee.pindex = chain.GetTip()->AncestorAt(250);
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash)->fValid);

    chain.Replace(10);
    transactions.transactions.clear();
    // Without the index, a fee that isn't found may just be spent. That proves nothing, so the
    // proposal keeps its state.
    transactions.fTransactionIndex = false;
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash)->fValid) << "without an index nobody finds what is spent";
    // A new tip must not change that answer either.
    chain.AddBlocks(1);
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash)->fValid);
}

TEST_F(VotedObjects, LoseThoseWhoseFeeIsGone)
{
    CVotedObjects<CBudgetProposal> proposals{world};
    const uint256 hash = Add(proposals, Request());
    chain.Replace(10);
    // The index stays on here, unlike in the test above, so a fee that can't be found is really
    // gone.
    transactions.transactions.clear();
    // During an import, blocks are still to come, and the check must put off the removal until it
    // is over.
    chain.fImporting = true;
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash)) << "its block may come next";
    chain.fImporting = false;
    proposals.CheckAndRemove();
    EXPECT_FALSE(proposals.Find(hash));
    EXPECT_FALSE(proposals.IsKnown(hash)) << "it may be paid for again";
}

TEST_F(VotedObjects, CountOneVoteOfEachListedMasternode)
{
    const uint256 hash = Add(objects, Question());
    EXPECT_EQ(Cast(hash, 0), VoteVerdict::Counted);
    EXPECT_EQ(Cast(hash, 1, VOTE_NO), VoteVerdict::Counted);
    EXPECT_EQ(Cast(hash, 2, VOTE_ABSTAIN), VoteVerdict::Counted);
    EXPECT_EQ(Cast(hash, 3), VoteVerdict::Counted);
    EXPECT_EQ(Cast(uint256(77), 4), VoteVerdict::Refused) << "nobody knows what it is about";

    // In this order: yeas, nays and abstentions of listed masternodes, then the yeas of all
    // voters, listed or not.
    const auto Counts = [&] {
        const CVoteTally tally = objects.Find(hash)->votes;
        return std::vector{tally.listed.nYeas, tally.listed.nNays, tally.listed.nAbstains, tally.all.nYeas};
    };
    EXPECT_THAT(Counts(), ElementsAre(2, 1, 1, 2));
    Unlist(vMasternodes[0]);
    EXPECT_THAT(Counts(), ElementsAre(1, 1, 1, 2)) << "or one collateral that moves on would vote again and again";
    // The ratio is taken from all voters and leaves out abstentions: 2 yeas of 3 votes for or
    // against. Listed voters alone would give 1 of 2.
    EXPECT_DOUBLE_EQ(objects.Find(hash)->votes.GetRatio(), 2.0 / 3);
    List(vMasternodes[0]);
    EXPECT_THAT(Counts(), ElementsAre(2, 1, 1, 2));

    Unlist(vMasternodes[0]);
    // Once the collateral of an unlisted voter is spent, its vote is dropped for good: the yeas of
    // all fall from 2 to 1, and three of the four votes remain.
    chain.outputs.erase(vMasternodes[0].vin.prevout);
    objects.ForgetSpentVoters();
    EXPECT_THAT(Counts(), ElementsAre(1, 1, 1, 1));
    EXPECT_EQ(objects.ListVotes(hash).size(), 3);
}

TEST_F(VotedObjects, LetVotersChangeTheirMindsOnceAnHour)
{
    const uint256 hash = Add(objects, Question());
    const int64_t nNow = GetTime();
    // The rows build on each other, as each vote is measured against the last one counted. After
    // nNow - 3600, a vote at nNow - 1 comes 3599 seconds later and is too soon, but one at nNow
    // counts. A vote may be exactly an hour ahead of the clock, not a second more. The smallest
    // int64_t would overflow in a plain subtraction.
    const struct
    {
        int64_t nTime;
        VoteVerdict verdict;
    } kCases[] = {
        {nNow + kHour + 1, VoteVerdict::Refused}, // ahead of the clock
        {nNow - kHour, VoteVerdict::Counted},
        {nNow - 1, VoteVerdict::Refused}, // too soon
        {nNow, VoteVerdict::Counted},
        {std::numeric_limits<int64_t>::min(), VoteVerdict::Refused}, // older
        {nNow + kHour, VoteVerdict::Counted},
    };
    for (const auto& [nTime, verdict] : kCases) {
        SCOPED_TRACE(nTime);
        const CBudgetVote vote = Signed(Vote(hash, VOTE_YES, nTime), vMasternodes[0]);
        EXPECT_EQ(Cast(vote), verdict);
        // Votes refused as too soon or too old are remembered, since time can't mend them. The one
        // from the future is not, because the clock will catch up with it.
        EXPECT_EQ(objects.IsVoteKnown(vote.GetHash()), nTime != nNow + kHour + 1) << "later it may be welcome";
    }
    // A newer vote takes the place of the older one of the same masternode.
    EXPECT_EQ(objects.ListVotes(hash).size(), 1);
    EXPECT_EQ(Yeas(hash), 1);
}

TEST_F(VotedObjects, TakeOnlyWhatTheMasternodeSigned)
{
    const uint256 hash = Add(objects, Question());
    const CBudgetVote vote = Signed(Vote(hash), vMasternodes[0]);
    CBudgetVote forged = vote;
    // The hash leaves out the signature, so the forged copy has the same hash as the real vote.
    // Were it remembered as known, the real vote at the end would be turned away.
    forged.vchSig.back() ^= 1;
    EXPECT_EQ(Cast(forged), VoteVerdict::BadSignature);
    CBudgetVote laden = vote;
    // Only the outpoint of `vin` is signed, so the signature still holds. But the hash covers all
    // of `vin`, and one vote could otherwise circulate under any number of hashes.
    laden.vin.scriptSig << OP_0;
    EXPECT_EQ(Cast(laden), VoteVerdict::Refused);
    // A voter that is not on the list gets a verdict of its own, since no key is at hand to judge
    // the signature.
    EXPECT_EQ(Cast(Signed(Vote(hash), CTestMasternode(99))), VoteVerdict::UnknownMasternode);
    EXPECT_EQ(Cast(vote), VoteVerdict::Counted) << "no forged copy shuts it out";
}

TEST_F(VotedObjects, KeepEarlyVotes)
{
    const CCommunityProposal paid = Paid(Question());
    const uint256 hash = paid.GetHash();
    // The fee is still too young, and the question has not even been offered, so all 20 votes are
    // put aside.
    for (const CTestMasternode& mn : vMasternodes)
        EXPECT_EQ(Cast(Signed(Vote(hash), mn), true), VoteVerdict::Early);
    // Somebody votes for things that never come.
    for (uint32_t n = 0; n < 150; ++n)
        EXPECT_EQ(Cast(Signed(Vote(uint256(n), VOTE_YES, GetTime() + 1), vMasternodes[0]), true), VoteVerdict::Early);
    // Masternode 0 has cast 151 early votes but may keep only 100, and the one for the question is
    // among those it lost. The other 19 masternodes keep theirs, so nobody can crowd out the votes
    // of others.
    EXPECT_EQ(objects.CountVotes(), 19 + 100);
    chain.AddBlocks(3);
    std::string strError;
    EXPECT_TRUE(objects.Add(paid, strError));
    EXPECT_EQ(Yeas(hash), 19);
}

TEST_F(VotedObjects, CanBeVotedAway)
{
    CVotedObjects<CBudgetProposal> proposals{world};
    const uint256 hash = Add(proposals, Request());
    const uint256 hashQuestion = Add(objects, Question());
    std::string strError;
    // Each pass checks before it votes, so the proposal is seen with 0, 1 and 2 nays. The third
    // nay, 3 of 20, exceeds a tenth.
    for (size_t n = 0; n < 3; ++n) {
        proposals.CheckAndRemove();
        EXPECT_TRUE(proposals.Find(hash)) << "a tenth may be against it";
        EXPECT_EQ(proposals.AddVote(Signed(Vote(hash, VOTE_NO), vMasternodes[n]), strError), VoteVerdict::Counted);
        Cast(hashQuestion, n, VOTE_NO);
    }
    // Check already fails, although removal still has to wait for the end of the synchronisation.
    EXPECT_FALSE(proposals.Check(*proposals.Find(hash), strError));
    EXPECT_EQ(strError, "Proposal unknown: Active removal");
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash)) << "not before the node knows all masternodes";
    FinishSync();
    proposals.CheckAndRemove();
    EXPECT_FALSE(proposals.Find(hash));
    EXPECT_TRUE(proposals.IsKnown(hash)) << "others may still have it";
    EXPECT_FALSE(proposals.Add(Paid(Request()), strError));
    // Even with `fMayBeEarly` the vote is not kept for later: its object was voted away, so the
    // vote is refused and remembered as known.
    const CBudgetVote late = Signed(Vote(hash), vMasternodes[5]);
    EXPECT_EQ(proposals.AddVote(late, strError, true), VoteVerdict::Refused);
    EXPECT_TRUE(proposals.IsVoteKnown(late.GetHash()));

    // The question has the same three nays, but it only becomes invalid and stays available.
    objects.CheckAndRemove();
    ASSERT_TRUE(objects.Find(hashQuestion)) << "a question stays";
    EXPECT_FALSE(objects.Find(hashQuestion)->fValid);
}

TEST_F(VotedObjects, StayWithATenthAgainstThem)
{
    CVotedObjects<CBudgetProposal> proposals{world};
    const uint256 hash = Add(proposals, Request());
    // With the synchronisation finished, removal is in force, so the proposal survives by its
    // votes and not because the check was put off.
    FinishSync();
    std::string strError;
    // 2 of 20 is exactly a tenth. The share has to be exceeded before anything is removed.
    for (size_t n = 0; n < 2; ++n) // of 20
        EXPECT_EQ(proposals.AddVote(Signed(Vote(hash, VOTE_NO), vMasternodes[n]), strError), VoteVerdict::Counted);
    EXPECT_TRUE(proposals.Check(*proposals.Find(hash), strError)) << strError;
    proposals.CheckAndRemove();
    EXPECT_TRUE(proposals.Find(hash));
}

TEST_F(VotedObjects, AreOfferedOnceAndOnRequest)
{
    const uint256 hash = Add(objects, Question());
    const CBudgetVote vote = Signed(Vote(hash), vMasternodes[0]);
    Cast(vote);
    const CInv invObject(MSG_COMMUNITY_PROPOSAL, hash), invVote(MSG_COMMUNITY_VOTE, vote.GetHash());
    // The second call repeats the object but not the vote. With true, both are listed once more.
    EXPECT_THAT(objects.TakeNews(false), ElementsAre(invObject, invVote));
    EXPECT_THAT(objects.TakeNews(false), ElementsAre(invObject));
    EXPECT_THAT(objects.TakeNews(true), ElementsAre(invObject, invVote));
    // The zero hash asks for everything, the hash of an object for it and its votes, and an
    // unknown hash yields nothing.
    EXPECT_THAT(objects.ListOffers(uint256()), ElementsAre(invObject, invVote));
    EXPECT_THAT(objects.ListOffers(hash), ElementsAre(invObject, invVote));
    EXPECT_THAT(objects.ListOffers(uint256(5)), IsEmpty());
}

TEST_F(VotedObjects, OfferNoVoteThatTheListedKeyHasNotSigned)
{
    const uint256 hash = Add(objects, Question());
    const CBudgetVote vote = Signed(Vote(hash), vMasternodes[0]);
    Cast(vote);
    const CInv inv(MSG_COMMUNITY_VOTE, vote.GetHash());
    // Stands for the node after a restart: it has only what Export wrote, but shares the
    // masternode list.
    CVotedObjects<CCommunityProposal> restarted{world};
    restarted.Import(objects.Export());
    EXPECT_THAT(restarted.ListOffers(hash), Contains(inv));
    EXPECT_TRUE(restarted.FindVoteToServe(vote.GetHash()));

    Pass(600);
    // The collateral stays and only the key changes. The vote still counts, as votes belong to the
    // collateral, but peers with the new key could not verify it, so it must not be offered.
    vMasternodes[0].keyMasternode.GenerateRandom(false);
    List(vMasternodes[0]);
    EXPECT_EQ(Yeas(hash), 1) << "it is the same masternode";
    EXPECT_THAT(objects.ListOffers(hash), Not(Contains(inv)));
    EXPECT_THAT(restarted.ListOffers(hash), Not(Contains(inv)));
    // This one is filled after the change of key, so the vote never matched the listed key while
    // it was here, and it isn't served even on request.
    CVotedObjects<CCommunityProposal> restartedLater{world};
    restartedLater.Import(objects.Export());
    EXPECT_FALSE(restartedLater.FindVoteToServe(vote.GetHash()));
}

// What peers say.
class VoteMessages : public VotedObjects
{
protected:
    // Registers the handlers for objects and votes, and the sync request that answers with
    // ListOffers. After FinishSync the tests run as on a node that is up to date.
    VoteMessages()
    {
        AddVotedObjectMessages(messages, objects, world);
        AddSyncRequest(messages, CCommunityProposal::kKind, world, [this](CNode& sender, const uint256& hash) {
            SendOffers(sender, CCommunityProposal::kKind, objects.ListOffers(hash));
        });
        FinishSync();
    }

    // Serialises the record as on the wire, calls the handler directly and adds up the penalties
    // it reports; 0 means no blame. The command must be registered, because the result of
    // FindMessage is dereferenced unchecked.
    template<typename Record>
    int PenaltyFor(const char* pszCommand, const Record& record, const CNodeHandle& sender)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        int nPenalties = 0;
        (*messages.FindMessage(pszCommand))(*sender, payload, [&](int nPenalty) { nPenalties += nPenalty; });
        return nPenalties;
    }
    template<typename Record>
    int PenaltyFor(const char* pszCommand, const Record& record)
    {
        return PenaltyFor(pszCommand, record, peer);
    }
    // The commands of what we have sent since the last call.
    std::vector<std::string> Answers() { return Answers(peer); }
    static std::vector<std::string> Answers(const CNodeHandle& whom)
    {
        std::vector<std::string> vCommands;
        const std::vector<unsigned char> bytes = whom->TakeUnsentBytes();
        // In the 24 bytes of a header, the command starts at 4, padded with zeros and so readable
        // as a C string, and the payload size is at 16. A payload of 32 bytes puts the next header
        // at 56.
        constexpr size_t kHeader = 24, kSizeOffset = 16;
        for (size_t n = 0; n + kHeader <= bytes.size();) {
            vCommands.emplace_back(reinterpret_cast<const char*>(&bytes[n + 4]));
            uint32_t nSize;
            std::memcpy(&nSize, &bytes[n + kSizeOffset], sizeof nSize);
            n += kHeader + nSize;
        }
        return vCommands;
    }

    CLayerMessages messages;
    const CNodeHandle peer = Connect();
};

TEST_F(VoteMessages, BringObjectsAndVotes)
{
    const CCommunityProposal paid = Paid(Question());
    const uint256 hash = paid.GetHash();
    chain.AddBlocks(3);
    // The vote comes before its question, so the sender is asked for the question. The second vote
    // finds that request already made and sends nothing.
    EXPECT_EQ(PenaltyFor("mcvote", Signed(Vote(hash), vMasternodes[0])), 0);
    EXPECT_THAT(Answers(), ElementsAre("mncvs")) << "who knows the vote may know what it is about";
    EXPECT_EQ(PenaltyFor("mcvote", Signed(Vote(hash), vMasternodes[1])), 0);
    EXPECT_THAT(Answers(), IsEmpty());
    EXPECT_EQ(PenaltyFor("mcprop", paid), 0);
    // Both votes were waiting and count as soon as the question is accepted.
    EXPECT_EQ(Yeas(hash), 2);

    // "ssc" ends the answer even when there is nothing to offer, so the asker hears back in either
    // case.
    EXPECT_EQ(PenaltyFor("mncvs", hash), 0);
    EXPECT_THAT(Answers(), ElementsAre("inv", "ssc"));
    EXPECT_EQ(PenaltyFor("mncvs", uint256(3)), 0);
    EXPECT_THAT(Answers(), ElementsAre("ssc"));
}

TEST_F(VoteMessages, AskAgainForVotesOfUnknownMasternodes)
{
    const uint256 hash = Add(objects, Question());
    const CBudgetVote vote = Signed(Vote(hash), CTestMasternode(99));
    const CInv inv(MSG_COMMUNITY_VOTE, vote.GetHash());
    PenaltyFor("mcvote", vote);
    EXPECT_THAT(Answers(), ElementsAre("dseg"));
    // CancelRequest tells whether the vote had been requested again, and withdraws that request so
    // that the next call can detect a new one.
    EXPECT_TRUE(peer->CancelRequest(inv));
    PenaltyFor("mcvote", vote);
    EXPECT_FALSE(peer->CancelRequest(inv)) << "once is enough";
}

// They may know another key of the masternode than we do.
TEST_F(VoteMessages, BlameNobodyForVotesWithAnotherKey)
{
    const uint256 hash = Add(objects, Question());
    // The same collateral with a different key, so the signature doesn't fit the key on our list.
    CTestMasternode otherHalf = vMasternodes[0];
    otherHalf.keyMasternode.GenerateRandom(false);
    const CBudgetVote vote = Signed(Vote(hash), otherHalf);
    const CInv inv(MSG_COMMUNITY_VOTE, vote.GetHash());
    // What has been asked of one sender doesn't count for the next: each is asked once for the
    // masternode and once for the vote.
    for (const CNodeHandle& sender : {peer, Connect()}) {
        EXPECT_EQ(PenaltyFor("mcvote", vote, sender), 0);
        EXPECT_THAT(Answers(sender), ElementsAre("dseg")) << "the first one may have lied";
        EXPECT_TRUE(sender->CancelRequest(inv));
        EXPECT_EQ(PenaltyFor("mcvote", vote, sender), 0);
        EXPECT_THAT(Answers(sender), IsEmpty());
        EXPECT_FALSE(sender->CancelRequest(inv)) << "once is enough";
    }
    EXPECT_EQ(Yeas(hash), 0);
}

TEST_F(VoteMessages, ProlongTheSynchronisationOnlyWithWhatIsKept)
{
    const uint256 hash = Add(objects, Question());
    const int64_t nBefore = sync.GetStatus().lastCommunityItem;
    CBudgetVote refused = Signed(Vote(hash), vMasternodes[0]);
    // Like a filled scriptSig, this changes the unsigned part of `vin`, so the vote is refused
    // despite its good signature.
    refused.vin.nSequence = 1;
    // One vote is refused and the other has no object. Each is sent twice, since a repeated vote
    // must not count as progress either.
    for (const CBudgetVote& vote : {refused, Signed(Vote(uint256(5)), vMasternodes[0])})
        for (int i = 0; i < 2; ++i)
            PenaltyFor("mcvote", vote);
    EXPECT_EQ(sync.GetStatus().lastCommunityItem, nBefore);
    PenaltyFor("mcvote", Signed(Vote(hash), vMasternodes[0]));
    EXPECT_EQ(sync.GetStatus().lastCommunityItem, GetTime());
}

TEST_F(VoteMessages, AnswerForAllOnceOnTheMainNetwork)
{
    EXPECT_EQ(PenaltyFor("mncvs", uint256()), 0);
    EXPECT_EQ(PenaltyFor("mncvs", uint256()), 0);
    EXPECT_THAT(Answers(), ElementsAre("ssc", "ssc"));
    // From here on, a peer may ask for everything once. The second time costs it 20 and gets no
    // answer, while asking for a single object stays free, hence two answers to three requests.
    SelectNetworkParams(NET_MAIN);
    EXPECT_EQ(PenaltyFor("mncvs", uint256()), 0);
    EXPECT_EQ(PenaltyFor("mncvs", uint256()), 20);
    EXPECT_EQ(PenaltyFor("mncvs", uint256(5)), 0);
    EXPECT_THAT(Answers(), ElementsAre("ssc", "ssc"));
}

} // namespace
