/*
 * Tests the locking of payments with a real chain state, masternode list and memory pool, on a
 * mock clock. The fixture builds 46 blocks, splits a coin into fifteen and announces twelve
 * masternodes. Messages come from one peer through the registered handlers, while the queue of a
 * second shows what is relayed. Hooks connect the chain with the locks, and a listener records
 * what wallets would hear. Clock, network parameters and lite mode are global and outlive a test.
 */
#include "foundation/settings.h"
#include "masternode/lock_voting.h"
#include "masternode/locks_for_tests.h"
#include "masternode/masternodes_for_tests.h"
#include "net/received_messages.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <numeric>
#include <string>
#include <vector>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The second form of the signature in a script that has nothing else.
CScript WithHighS(const CScript& scriptSig)
{
    // The order of secp256k1's group. With the same R, S and the order less S verify alike, so the
    // second form can be made without the key.
    const uint256 order("fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141");
    std::vector<unsigned char> signature(scriptSig.begin() + 1, scriptSig.end());
    // The byte at 3 is the length of R. With an R of 32 bytes, S begins at 4 + 32 + 2 = 38.
    const size_t nS = 4 + signature[3] + 2; // after two headers and R
    uint256 s;
    // DER puts the highest byte first, uint256 the lowest. The last byte is the hash type and no
    // part of S.
    std::reverse_copy(signature.begin() + static_cast<ptrdiff_t>(nS), signature.end() - 1, s.begin());
    const uint256 high = order - s;
    std::vector<unsigned char> changed(signature.begin(), signature.begin() + static_cast<ptrdiff_t>(nS));
    changed.push_back(0); // else it would be negative
    changed.insert(changed.end(), std::make_reverse_iterator(high.end()), std::make_reverse_iterator(high.begin()));
    changed.push_back(signature.back());
    changed[nS - 1] = 33;
    // The length leaves out the two header bytes and the hash type: with an R of 32 bytes, 38 + 33
    // + 1 = 72 bytes give 69.
    changed[1] = static_cast<unsigned char>(changed.size() - 3);
    return CScript() << changed;
}

// A node of the unit-test network that knows twelve masternodes. Coins belong to the maker of its blocks.
class LockVoting : public testing::Test
{
protected:
    // Closes a circle: the chain needs its hooks when it is made, and the voting needs the chain.
    // So pVoting is null until the fixture sets it, after its blocks have been added.
    struct CHooks : CChainHooks
    {
        explicit CHooks(const CInstantLocks& locksIn) : locks(locksIn) {}
        // One switch for whatever spork the chain asks about. When it is off, the chain keeps
        // blocks that contradict a lock.
        bool IsSporkEnabled(int) const override { return fBlocksFiltered; }
        uint256 InstantLockOn(const COutPoint& out) const override { return locks.InstantLockOn(out); }
        void NotePooled(const CTransaction& tx) override
        {
            if (pVoting)
                pVoting->NotePooled(tx);
        }
        bool NoteRefused(const CTransaction& tx) override { return !pVoting || pVoting->NoteRefused(tx); }
        void NoteReturned(const CTransaction& tx) override { pVoting->NoteReturned(tx); }
        const CInstantLocks& locks;
        CLockVoting* pVoting = nullptr;
        bool fBlocksFiltered = true;
    };
    // Notes repeated calls, too. So ElementsAre with one id also proves that the payment was
    // called final just once.
    struct CListener : CValidationInterface
    {
        void TransactionLocked(const CTransaction& tx) override
        {
            cs_main.AssertHeld();
            locked.push_back(tx.GetHash());
        }
        void InventorySeen(const uint256& hash) override { seen.push_back(hash); }
        std::vector<uint256> locked, seen;
    };

    // 40 blocks, the split at 41 and 5 more make the tip 46. In the next block, the coins would be
    // 47 - 41 = 6 blocks old, where 5 are enough, and their voters are ranked at 41 + 5 - 2 = 44.
    LockVoting()
    {
        EXPECT_TRUE(chain.LoadBlockIndexDB() && chain.LoadBlockIndex());
        hashTip = Params().HashGenesisBlock();
        Grow(40);
        SplitCoin();
        Grow(5);
        SetMockTime(chain.GetTip()->nTime + 1);
        signals.Register(listener);
        peer->nPeerVersion = other->nPeerVersion = PROTOCOL_VERSION;
        voting.AddMessages(messages);
        hooks.pVoting = &voting;
        // Ten of them count for a payment. The other two provide votes that do not count, and can
        // move up when a better one goes.
        for (uint32_t n = 1; n <= 12; ++n) {
            const CTestMasternode& mn = masternodes.emplace_back(n);
            view.collaterals[mn.vin.prevout] = {mn.Collateral(), 1};
            EXPECT_TRUE(list.TakeAnnouncement(mn.Announcement(view)).fAccepted);
        }
        SetMockTime(GetTime() + 1'600);
        for (const CTestMasternode& mn : masternodes)
            EXPECT_TRUE(list.TakePing(mn.Ping(view)).fAccepted);
        // Reads the list as it stands, so announcements and pings come first. Without this call,
        // fEnoughVoters would stay false, and MayBeMined would hold nothing back.
        voting.FollowMasternodes();
        other->vInventoryQueue.clear();
    }
    ~LockVoting()
    {
        signals.UnregisterAll();
        SetMockTime(0);
    }

    void Add(const std::shared_ptr<const CBlock>& pblock)
    {
        CValidationState state;
        EXPECT_TRUE(chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock)) << state.GetRejectReason();
    }
    // Moves hashTip along, while Add alone leaves it where it was. Tests rely on that: once a
    // rival's block is taken off, the tip is hashTip again.
    void Grow(size_t nBlocks)
    {
        for (const auto& pblock : maker.MakeChain(hashTip, nBlocks)) {
            Add(pblock);
            hashTip = pblock->GetHash();
        }
    }

    // Into those that payments are made with.
    void SplitCoin()
    {
        const auto [prevout, coin] = maker.MatureCoin(hashTip);
        CMutableTransaction tx;
        tx.vin.emplace_back(prevout);
        // Coins 0 and 1 are for separate payments. Coin 2 is worth more than the 1000 that a lock
        // may move. Small ones follow as 3 to 14.
        for (const CAmount nValue : {900, 900, 1001})
            tx.vout.emplace_back(nValue * UNITS_PER_COIN, maker.Script());
        tx.vout.resize(15, CTxOut(10 * UNITS_PER_COIN, maker.Script()));
        const CTransaction split = maker.Sign(tx, coin.txout);
        for (uint32_t n = 0; n < split.vout.size(); ++n)
            coins.emplace_back(COutPoint(split.GetHash(), n), split.vout[n]);
        const auto pblock = maker.Make(hashTip, {split});
        Add(pblock);
        hashTip = pblock->GetHash();
    }
    // At which masternodes are ranked that vote for such payments.
    static constexpr int LOCK_HEIGHT = 44;

    // A payment that can be locked unless it is changed.
    CMutableTransaction Draft(CAmount nFee = 1'000'000, size_t nCoin = 0) const
    {
        CMutableTransaction tx;
        tx.vin.emplace_back(coins[nCoin].first);
        const CTxDestination destination = masternodes[0].keyCollateral.DerivePubKey().GetID();
        // There is no change, so another fee makes another payment of the same coin. That is how
        // tests get rivals.
        tx.vout.emplace_back(coins[nCoin].second.nValue - nFee, BuildScriptForDestination(destination));
        return tx;
    }
    CTransaction Sign(const CMutableTransaction& tx, size_t nCoin = 0) const
    {
        return maker.Sign(tx, coins[nCoin].second);
    }
    CTransaction Payment(CAmount nFee = 1'000'000) const { return Sign(Draft(nFee)); }
    // Of all these coins, and of some size.
    CTransaction PaymentOf(const std::vector<size_t>& spent, size_t nNotes = 0) const
    {
        // Only the first coin is paid out. The others go into the fee as a whole, so more coins
        // never make it too small.
        CMutableTransaction tx = Draft(1'000'000, spent[0]);
        for (size_t i = 1; i < spent.size(); ++i)
            tx.vin.emplace_back(coins[spent[i]].first);
        // Each note moves 1'000'000 from the first output into a new one, and the fee stays the
        // same. One note is enough for another id: PaymentOf({3}, 1) is a rival of PaymentOf({3}).
        for (; nNotes > 0; --nNotes) {
            tx.vout.push_back(tx.vout[0]);
            tx.vout.back().nValue = 1'000'000;
            tx.vout[0].nValue -= 1'000'000;
        }
        // Comes last, as SIGHASH_ALL covers all outputs: whoever changes one later breaks the
        // signatures, which some tests do on purpose.
        for (uint32_t i = 0; i < spent.size(); ++i)
            EXPECT_TRUE(SignTxInput(maker.Keys(), coins[spent[i]].second.scriptPubKey, tx, i, SIGHASH_ALL));
        return CTransaction(tx);
    }
    // Now this node has a vote.
    void BecomeMasternode(int nRank)
    {
        const CTestMasternode& mn = Ranked(nRank, LOCK_HEIGHT);
        voter = {mn.vin.prevout, mn.keyMasternode};
    }
    static void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }
    bool Pool(const CTransaction& tx)
    {
        LOCK(cs_main);
        CValidationState state;
        return chain.AcceptToMemoryPool(state, tx, {});
    }

    // That have been announced since the last call.
    std::vector<uint256> TakeProofs()
    {
        std::vector<uint256> proofs;
        for (const CInv& inv : std::exchange(other->vInventoryQueue, {}))
            if (inv.type == MSG_SPEND_PROOF)
                proofs.push_back(inv.hash);
        return proofs;
    }

    // The penalty.
    template<typename Record>
    int Send(const std::string& command, const Record& record)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        int nPenalty = 0;
        (*messages.FindMessage(command))(*peer, payload, [&](int n) { nPenalty += n; });
        return nPenalty;
    }
    // The masternode with this rank.
    const CTestMasternode& Ranked(int nRank, int nHeight) const
    {
        // Ranks are worked out anew each time. At another height, or after a masternode has gone,
        // the same number can mean somebody else.
        const auto found = std::ranges::find_if(masternodes, [&](const CTestMasternode& mn) {
            return list.GetMasternodeRank(mn.vin.prevout, nHeight, 0) == nRank;
        });
        EXPECT_NE(found, masternodes.end());
        return *found;
    }
    CConsensusVote Vote(const uint256& txid, int nRank, int nHeight = LOCK_HEIGHT) const
    {
        const CTestMasternode& mn = Ranked(nRank, nHeight);
        CConsensusVote vote(txid, mn.vin.prevout, nHeight);
        // The hash of a vote leaves its signature out, so tests can build a vote again just to ask
        // for its name.
        EXPECT_TRUE(vote.Sign(mn.keyMasternode));
        return vote;
    }
    void SendVotes(const CTransaction& tx, int nFirstRank, int nLastRank)
    {
        // Both ends are included. A last rank below the first sends nothing, as in the cases that
        // have no votes before the block.
        for (int nRank = nFirstRank; nRank <= nLastRank; ++nRank)
            EXPECT_EQ(Send("txlvote", Vote(tx.GetHash(), nRank)), 0);
    }
    // For a payment that this node has refused, as it had got the other one first.
    void LockAgainst(const CTransaction& rival)
    {
        const CTransaction tx = Payment();
        Send("ix", tx);
        // The request is kept, but peers do not get it until votes make it a contender.
        EXPECT_EQ(Served(MSG_TXLOCK_REQUEST, tx.GetHash()), "nothing");
        // On the way to ten, the lock gets complete. Enforce then clears the rival out of the pool
        // or takes its block off, and only after that offers this payment to the pool again.
        SendVotes(tx, 1, 10);
        EXPECT_THAT(listener->locked, ElementsAre(tx.GetHash()));
        EXPECT_TRUE(chain.mempool.Contains(tx.GetHash()));
        EXPECT_FALSE(chain.mempool.Contains(rival.GetHash()));
        EXPECT_EQ(Served(MSG_TXLOCK_REQUEST, tx.GetHash()), "ix");
    }
    // Of the peer, by the last message.
    CInv TakeAsked()
    {
        CReceivedMessages received;
        received.Append(peer->TakeUnsentBytes());
        // One empty entry, so that there is something to return when nothing was sent. Each
        // message replaces the list, and has to be one of CInv, as "getdata" is.
        std::vector<CInv> asked(1);
        while (std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION))
            message->vPayload >> asked;
        return asked[0];
    }
    std::string Served(int nKind, const uint256& hash)
    {
        if (!messages.FindObjectKind(nKind)->Serve(*peer, hash))
            return "nothing";
        CReceivedMessages received;
        received.Append(peer->TakeUnsentBytes());
        std::string name;
        while (const std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION))
            name = message->hdr.CommandText();
        return name;
    }

    // Members are made in the order in which they stand here. The parameters have to be chosen
    // before the block maker and the chain use them, so this one comes first.
    struct CNetwork
    {
        CNetwork()
        {
            SelectNetworkParams(NET_UNITTEST);
            GetModifiableParams().SetPowCheckSkipped(true);
        }
    } selected;
    CTemporaryDirectory folder;
    CTestBlockMaker maker;
    uint256 hashTip;
    std::vector<std::pair<COutPoint, CTxOut>> coins;
    // The list is made after the locks, so nobody may ask for voters before the fixture is
    // complete.
    CInstantLocks locks{[this](int nLockHeight) { return list.ListLockVoters(nLockHeight, 0, 20); }};
    CHooks hooks{locks};
    CValidationSignals signals;
    CChainState chain{{.directory = folder.path(), .fInMemory = true, .fCheckPool = true}, signals, hooks};
    const std::shared_ptr<CListener> listener = std::make_shared<CListener>();
    CViewWithCollaterals view{chain};
    CPeerNetwork network;
    const CNodeHandle peer = network.AddPeer(CSocket(), {.fIncoming = true});
    const CNodeHandle other = network.AddPeer(CSocket(), {.fIncoming = true});
    CSporkManager sporks{network};
    CMasternodeMan list{view, sporks, network};
    std::vector<CTestMasternode> masternodes;
    bool fSynced = true;
    // While it is empty, this node casts no vote of its own, and the counts are those of the votes
    // sent.
    std::optional<CMasternodeVoter> voter;
    CLockVoting voting{locks,
                       chain,
                       view,
                       list,
                       sporks,
                       network,
                       {.IsBlockchainSynced = [this] { return fSynced; }, .GetVoter = [this] { return voter; }}};
    CLayerMessages messages;
};

} // namespace

TEST_F(LockVoting, MakesAPaymentFinalThatMasternodesWant)
{
    const CTransaction tx = Payment(), rival = Payment(2'000'000);
    const uint256& txid = tx.GetHash();
    fSynced = false;
    EXPECT_EQ(Send("ix", tx), 0);
    EXPECT_FALSE(locks.IsRequestKnown(txid));
    fSynced = true;
    EXPECT_EQ(Send("ix", tx), 0);
    EXPECT_TRUE(chain.mempool.Contains(txid));
    EXPECT_TRUE(messages.FindObjectKind(MSG_TXLOCK_REQUEST)->IsKnown(txid));
    EXPECT_EQ(Served(MSG_TXLOCK_REQUEST, txid), "ix");

    // Six votes are counted but settle nothing. Among the next four, the payment becomes final,
    // and the listener must hear of it once.
    SendVotes(tx, 1, 6);
    EXPECT_EQ(voting.GetLockSignatureCount(txid), 6);
    EXPECT_FALSE(voting.IsLockFinal(txid));
    EXPECT_THAT(listener->locked, IsEmpty());
    SendVotes(tx, 7, 10);
    EXPECT_EQ(voting.GetLockSignatureCount(txid), 10);
    EXPECT_TRUE(voting.IsLockFinal(txid));
    EXPECT_THAT(listener->locked, ElementsAre(txid));
    EXPECT_EQ(Served(MSG_TXLOCK_VOTE, Vote(txid, 1).GetHash()), "txlvote");

    // Also for who has not got the payment any more.
    {
        LOCK(cs_main);
        chain.mempool.RemoveTx(txid);
    }
    // The pool holds nothing that spends this coin now, so it can only be the lock, asked through
    // InstantLockOn, that keeps the rival out.
    EXPECT_FALSE(Pool(rival));
    const auto pblock = maker.Make(hashTip, {rival});
    Add(pblock);
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), hashTip);

    // When many blocks follow there, nobody knows what is final.
    for (const auto& pblockLater : maker.MakeChain(pblock->GetHash(), 7))
        if (!chain.IsForkWarned())
            Add(pblockLater);
    EXPECT_EQ(voting.GetLockSignatureCount(txid), -2);
    EXPECT_FALSE(voting.IsLockFinal(txid));
    // The locked payment itself may be mined upon the old tip, 46 + 1 = 47, and the rival's branch
    // is still not followed.
    Add(maker.Make(hashTip, {tx}));
    EXPECT_EQ(chain.GetChainHeight(), 47);
}

TEST_F(LockVoting, CountsOnlyVotesOfTheBestTen)
{
    const CTransaction tx = Payment();
    const uint256& txid = tx.GetHash();
    Send("ix", tx);
    peer->TakeUnsentBytes();
    const CConsensusVote good = Vote(txid, 10);
    // The signature covers the transaction and the height, not the voter's input. So the votes
    // with a script or a wrong outpoint are still signed over the right text, and IsBareInput and
    // the search in the list have to stop them.
    const auto Changed = [&](auto change) {
        CConsensusVote vote = good;
        change(vote);
        return vote;
    };
    const std::pair<const char*, CConsensusVote> cases[] = {
        {"rank 11", Vote(txid, 11)},
        {"another height", Vote(txid, 10, LOCK_HEIGHT + 1)},
        {"height 0", Vote(txid, 10, 0)},
        {"a script that nobody signed", Changed([](auto& vote) { vote.vinVoter.scriptSig << OP_0; })},
        {"a damaged signature", Changed([](auto& vote) { vote.vchSig[5] ^= 1; })},
        {"an unknown masternode", Changed([](auto& vote) { vote.vinVoter.prevout.n = 7; })},
    };
    for (const auto& [name, vote] : cases) {
        // No penalty for any of them. When the voter is unknown or the signature does not fit,
        // this node's list may be behind, so it asks the sender for the entry.
        EXPECT_EQ(Send("txlvote", vote), 0) << name;
        EXPECT_EQ(locks.CountMatchingVotes(txid), 0) << name;
    }
    // The copies with the added script and the damaged signature have the same hash as this vote.
    // If the node remembered hashes of refused votes, the good one would be lost.
    EXPECT_EQ(Send("txlvote", good), 0) << "a damaged copy keeps nobody from voting";
    EXPECT_EQ(locks.CountMatchingVotes(txid), 1);
}

TEST_F(LockVoting, LocksOnlyWhatMasternodesAgreeTo)
{
    const auto Changed = [&](auto change, CAmount nFee = 1'000'000) {
        CMutableTransaction tx = Draft(nFee);
        change(tx);
        return Sign(tx);
    };
    const auto AsItIs = [](const CMutableTransaction&) {};
    const std::pair<const char*, CTransaction> cases[] = {
        {"fee", Changed(AsItIs, 999'999)},
        {"lock time", Changed([](auto& tx) { tx.nLockTime = 1; })},
        {"a script's hash",
         Changed([](auto& tx) { tx.vout[0].scriptPubKey = BuildScriptForDestination(CScriptID()); })},
        {"no script", Changed([](auto& tx) { tx.vout[0].scriptPubKey.clear(); })},
    };
    // FindLockHeights returns none for these, so HandleRequest stops before the pool sees them.
    // The sender is not punished.
    for (const auto& [name, tx] : cases) {
        EXPECT_EQ(Send("ix", tx), 0) << name;
        EXPECT_FALSE(chain.mempool.Contains(tx.GetHash())) << name;
        EXPECT_FALSE(locks.IsRequestKnown(tx.GetHash())) << name;
    }
    CMutableTransaction large = Draft(0, 2);
    // Coin 2 leaves an ample fee, so the value alone decides: 1000 coins and one unit are refused,
    // exactly 1000 are locked.
    large.vout[0].nValue = 1000 * UNITS_PER_COIN + 1;
    Send("ix", Sign(large, 2));
    EXPECT_EQ(chain.mempool.Count(), 0U);
    --large.vout[0].nValue;
    const CTransaction tx = Sign(large, 2);
    Send("ix", tx);
    EXPECT_TRUE(locks.IsRequestKnown(tx.GetHash()));

    // What is too new to be locked is a payment all the same.
    CMutableTransaction next;
    next.vin.emplace_back(COutPoint(tx.GetHash(), 0));
    next.vout.emplace_back(tx.vout[0].nValue - 1'000'000, tx.vout[0].scriptPubKey);
    CBasicKeyStore keys;
    keys.AddKey(masternodes[0].keyCollateral);
    ASSERT_TRUE(SignTxInput(keys, tx.vout[0].scriptPubKey, next, 0, SIGHASH_ALL));
    const CTransaction child(next);
    // Its input is in no block yet, so FindLockHeights returns an empty list instead of none.
    // HandleRequest then offers it to the pool, but stops before Begin.
    Send("ix", child);
    EXPECT_TRUE(chain.mempool.Contains(child.GetHash()));
    EXPECT_FALSE(locks.IsRequestKnown(child.GetHash()));
}

// What some ignore, the next block of theirs can take back.
TEST_F(LockVoting, VotesOnlyForWhatAllOthersWillCount)
{
    BecomeMasternode(10);
    const auto CountOwnVotes = [&](const CTransaction& tx) {
        Send("ix", tx);
        EXPECT_TRUE(chain.mempool.Contains(tx.GetHash()));
        // -1 means that there is no lock at all, 0 that there is one, but this node has kept its
        // vote back.
        return locks.CountMatchingVotes(tx.GetHash());
    };
    EXPECT_EQ(CountOwnVotes(PaymentOf({3})), 1);
    // 301 outputs of 34 bytes make 10'234 bytes, and 10'000 is the limit.
    EXPECT_EQ(CountOwnVotes(PaymentOf({4}, 300)), -1) << "it is too large to be locked";

    const CTransaction known = PaymentOf({5}), knownForLong = PaymentOf({6});
    // Call this second 0, when coin 6 is taken. Coin 5 follows at second 1, and the refused rivals
    // show coins 7 and 8 at second 1, too.
    ASSERT_TRUE(Pool(knownForLong));
    Pass(1);
    ASSERT_TRUE(Pool(known));
    EXPECT_FALSE(Pool(PaymentOf({6, 7}))) << "others may have got this one first";
    EXPECT_FALSE(Pool(PaymentOf({6, 8})));
    Pass(2);
    // At second 3, coins 5 and 7 have been known for 2 seconds, which still allows a vote. Coin 6
    // has been known for 3, which does not.
    EXPECT_EQ(CountOwnVotes(known), 1);
    EXPECT_EQ(CountOwnVotes(knownForLong), 0);
    EXPECT_EQ(CountOwnVotes(PaymentOf({7})), 1);
    Pass(1);
    // At second 4, coin 8 has been known for 3 seconds as well, though the pool refused what spent
    // it.
    EXPECT_EQ(CountOwnVotes(PaymentOf({8})), 0);
}

// Scripts can take long, and the pool refuses a rival for nothing before it looks at them. So nobody must be able to
// have a masternode check the same coin again and again.
TEST_F(LockVoting, ChecksNoCoinOfRefusedPaymentsTwice)
{
    BecomeMasternode(10);
    ASSERT_TRUE(Pool(PaymentOf({3})));
    const auto BanScoreOf = [&](const CMutableTransaction& tx) {
        LOCK(cs_main);
        CValidationState state;
        EXPECT_FALSE(chain.AcceptToMemoryPool(state, CTransaction(tx), {}));
        return state.GetBanScore();
    };
    CMutableTransaction forged(PaymentOf({3, 4}));
    forged.vout[0].nValue -= 1;
    EXPECT_EQ(BanScoreOf(forged), 100);

    CMutableTransaction unusual(PaymentOf({3, 5}));
    // Blocks may have such a signature, the pool refuses it. So nobody is punished, but the owner
    // has signed, and coin 5 counts as seen.
    unusual.vin[1].scriptSig = WithHighS(unusual.vin[1].scriptSig);
    EXPECT_EQ(BanScoreOf(unusual), 0) << "older nodes relay it";
    Pass(3);
    // The forged payment proves nothing about coin 4, so this node votes for it. Coin 5 has been
    // known for 3 seconds, so there is no vote.
    for (const auto& [nCoin, nVotes] : {std::pair<size_t, int>(4, 1), {5, 0}}) {
        const CTransaction tx = PaymentOf({nCoin});
        Send("ix", tx);
        EXPECT_EQ(locks.CountMatchingVotes(tx.GetHash()), nVotes) << "a coin that is known has been checked";
    }
}

// Those who have no rival of it have it in their pools.
TEST_F(LockVoting, ProvesWhichCoinsARefusedPaymentSpends)
{
    BecomeMasternode(10);
    ASSERT_TRUE(Pool(PaymentOf({3})));
    const CTransaction rival = PaymentOf({3, 4});
    {
        LOCK(cs_main);
        CValidationState state;
        EXPECT_FALSE(chain.AcceptToMemoryPool(state, rival, {.fLimitFree = false}));
    }
    EXPECT_TRUE(TakeProofs().empty()) << "this node's user believes that it has failed";

    EXPECT_FALSE(Pool(PaymentOf({3})));
    EXPECT_TRUE(TakeProofs().empty()) << "the pool has it";

    EXPECT_FALSE(Pool(rival));
    EXPECT_EQ(TakeProofs(), std::vector{rival.GetHash()});
    EXPECT_TRUE(messages.FindObjectKind(MSG_SPEND_PROOF)->Serve(*peer, rival.GetHash()));
    CMutableTransaction proof(PaymentOf({3, 7}));
    EXPECT_FALSE(Pool(CTransaction(proof)));
    // The last proof has shown coin 3 already, so its script is left out. Scripts are part of the
    // id, which gives the shorter proof a name of its own.
    proof.vin[0].scriptSig.clear();
    EXPECT_EQ(TakeProofs(), std::vector{proof.GetHash()}) << "without what peers know";
    EXPECT_EQ(Send("spendproof", rival), 0);
    EXPECT_TRUE(TakeProofs().empty()) << "nothing new";

    CMutableTransaction forged(PaymentOf({5, 6}));
    forged.vin[1].scriptSig = forged.vin[0].scriptSig;
    EXPECT_EQ(Send("spendproof", forged), 100);
    EXPECT_TRUE(TakeProofs().empty());
    // An input without a script claims nothing. The other signature stays valid, as it does not
    // cover the scripts of inputs, so coin 5 alone is proved.
    forged.vin[1].scriptSig.clear();
    EXPECT_EQ(Send("spendproof", forged), 0);
    EXPECT_EQ(TakeProofs(), std::vector{forged.GetHash()});
    Pass(3);
    for (const auto& [nCoin, nVotes] : {std::pair<size_t, int>(5, 0), {6, 1}}) {
        const CTransaction tx = PaymentOf({nCoin});
        Send("ix", tx);
        EXPECT_EQ(locks.CountMatchingVotes(tx.GetHash()), nVotes);
    }
}

// Whoever has not followed the block knows nothing of them, and could lock their coins for others.
TEST_F(LockVoting, ProvesPaymentsThatOnlyALostBlockHad)
{
    const CTransaction known = PaymentOf({3}), unknown = PaymentOf({4});
    ASSERT_TRUE(Pool(known));
    Add(maker.Make(hashTip, {known, unknown}));
    const auto TakeOff = [this](int nBlocks) {
        LOCK(cs_main);
        CValidationState state;
        EXPECT_TRUE(chain.DisconnectBlocks(state, nBlocks));
        EXPECT_THAT(TakeProofs(), IsEmpty()) << "others wait for the chain";
    };
    TakeOff(1);
    voting.ProveReturned();
    EXPECT_THAT(TakeProofs(), ElementsAre(unknown.GetHash()));
    EXPECT_TRUE(chain.mempool.Contains(unknown.GetHash()));

    // A day with many payments must not fill the memory: this node forgets what is deep in the chain.
    CValidationState state;
    EXPECT_TRUE(chain.ActivateBestChain(state));
    hashTip = chain.GetTip()->GetBlockHash();
    // With these 29, there are 30 blocks to take off, and the node still remembers both payments:
    // it proves none. One block more makes 31, and both are forgotten, even the one that had been
    // in the pool.
    Grow(29);
    voting.FollowChain();
    TakeOff(30);
    voting.ProveReturned();
    EXPECT_THAT(TakeProofs(), IsEmpty());
    EXPECT_TRUE(chain.ActivateBestChain(state));
    Grow(1);
    voting.FollowChain();
    TakeOff(31);
    voting.ProveReturned();
    EXPECT_THAT(TakeProofs(), ElementsAre(known.GetHash(), unknown.GetHash()));
}

// Votes can be sent again for ever.
TEST_F(LockVoting, IgnoresRequestsThatComeTooLate)
{
    const CTransaction late = PaymentOf({3}), rival = PaymentOf({3, 4}), plain = PaymentOf({5});
    ASSERT_TRUE(Pool(rival) && Pool(plain));
    Pass(10);
    SendVotes(late, 1, 10);
    EXPECT_EQ(Send("ix", late), 0);
    EXPECT_FALSE(locks.HasTransaction(late.GetHash()));
    Pass(10);
    // These votes find their payment in the pool, and HandleVote could begin the lock without a
    // request. It asks IsTooLate first, as HandleRequest does.
    SendVotes(plain, 1, 10);
    EXPECT_EQ(Send("ix", plain), 0);
    EXPECT_FALSE(locks.HasTransaction(plain.GetHash()));
    EXPECT_THAT(listener->locked, IsEmpty());
}

// A node that gets a block late, with which the coin is old enough, begins later than all others. For them, the last
// vote has come too late to hold the coin.
TEST_F(LockVoting, CallsNothingFinalThatOthersHaveWaitedForLonger)
{
    const CTransaction tx = PaymentOf({3}), refused = PaymentOf({4});
    ASSERT_TRUE(Pool(tx) && Pool(PaymentOf({4}, 1)));
    Pass(9);
    for (const CTransaction& each : {tx, refused}) {
        Send("ix", each);
        SendVotes(each, 1, 6);
    }
    // For this node, the locks began 12 seconds ago. But Begin also passes on since when the pool
    // has had the coins spent, and that is 9 + 12 = 21 seconds: the lock still gets complete, but
    // not final.
    Pass(12);
    for (const CTransaction& each : {tx, refused}) {
        SendVotes(each, 7, 7);
        EXPECT_TRUE(locks.IsComplete(each.GetHash()));
        EXPECT_FALSE(voting.IsLockFinal(each.GetHash()));
    }
}

// Else the payment would be final for those alone who heard of it earlier.
TEST_F(LockVoting, CountsAnewWhenAMasternodeHasLeft)
{
    const CTransaction tx = Payment();
    Send("ix", tx);
    SendVotes(tx, 1, 7);
    // Rank 11 does not count, but its vote is kept in case the masternode moves up.
    SendVotes(tx, 11, 11);
    voting.FollowMasternodes();
    EXPECT_FALSE(voting.IsLockFinal(tx.GetHash()));
    // Rank 9 has not voted. When it goes, 11 becomes 10, and its kept vote is the eighth that
    // counts, after those of 1 to 7.
    view.collaterals.erase(Ranked(9, LOCK_HEIGHT).vin.prevout);
    list.CheckAll();
    voting.FollowMasternodes();
    EXPECT_TRUE(voting.IsLockFinal(tx.GetHash()));
}

// A vote could undo it at any time.
TEST_F(LockVoting, LeavesOutOfNewBlocksWhatIsNotSettled)
{
    const CTransaction plain = PaymentOf({3}), locked = PaymentOf({4}), rival = PaymentOf({5}),
                       contender = PaymentOf({5, 6});
    const int64_t nTime = GetTime();
    const auto MayBeMined = [&](const CTransaction& tx) { return voting.MayBeMined(tx, nTime); };
    ASSERT_TRUE(Pool(plain) && Pool(rival));
    Send("ix", locked);
    Send("ix", contender);
    SendVotes(locked, 1, 7);
    SendVotes(contender, 1, 3);
    EXPECT_TRUE(MayBeMined(locked));
    // A plain payment has to wait until it is 20 seconds old, while the complete lock above needed
    // no waiting at all.
    Pass(19);
    EXPECT_FALSE(MayBeMined(plain));
    Pass(1);
    EXPECT_TRUE(MayBeMined(plain) && MayBeMined(rival));
    EXPECT_EQ(Served(MSG_TXLOCK_REQUEST, contender.GetHash()), "nothing");

    // The fourth vote makes the request a contender. Now the rival has to wait although it is old
    // enough, and peers can get the request that this pool has refused.
    SendVotes(contender, 4, 4);
    EXPECT_FALSE(MayBeMined(rival));
    EXPECT_THAT(other->vInventoryQueue, Contains(CInv(MSG_TXLOCK_REQUEST, contender.GetHash())))
        << "whoever has only the rival must leave it out, too";
    EXPECT_EQ(Served(MSG_TXLOCK_REQUEST, contender.GetHash()), "ix");
    // Seven of twelve go, five are left. FollowMasternodes then clears fEnoughVoters, and
    // MayBeMined agrees even to a payment of age 0.
    for (uint32_t n = 5; n < 12; ++n)
        view.collaterals.erase(masternodes[n].vin.prevout);
    list.CheckAll();
    voting.FollowMasternodes();
    EXPECT_TRUE(voting.MayBeMined(rival, GetTime())) << "five masternodes lock nothing";
}

TEST_F(LockVoting, LocksAPaymentThatWasAPlainOneFirst)
{
    const CTransaction requested = Payment(), voted = Sign(Draft(1'000'000, 1), 1);
    ASSERT_TRUE(Pool(requested) && Pool(voted));
    BecomeMasternode(3);
    Send("ix", requested);
    EXPECT_EQ(locks.CountMatchingVotes(requested.GetHash()), 1) << "this node's own vote";
    EXPECT_THAT(other->vInventoryQueue, Contains(CInv(MSG_TXLOCK_REQUEST, requested.GetHash())));
    EXPECT_THAT(other->vInventoryQueue, Contains(CInv(MSG_TXLOCK_VOTE, Vote(requested.GetHash(), 3).GetHash())));

    // No request comes for this one. The first vote finds the payment in the pool, and HandleVote
    // begins the lock with LockRequest::None. So a later "ix" is not dropped as known.
    SendVotes(voted, 1, 8);
    EXPECT_THAT(listener->locked, ElementsAre(voted.GetHash()));
    EXPECT_FALSE(messages.FindObjectKind(MSG_TXLOCK_REQUEST)->IsKnown(voted.GetHash())) << "others may need our vote";
}

// A vote could be given the name of another one, which peers would then miss.
TEST_F(LockVoting, PassesVotesOnWithTheirTransaction)
{
    const CTransaction tx = Payment();
    SendVotes(tx, 1, 8);
    EXPECT_EQ(TakeAsked(), CInv(MSG_TXLOCK_REQUEST, tx.GetHash())) << "it may have been forgotten";
    EXPECT_THAT(other->vInventoryQueue, IsEmpty());
    // AddTransaction hands the kept votes back. CountKept checks their signatures again, and only
    // then does Count relay them.
    Send("ix", tx);
    EXPECT_THAT(other->vInventoryQueue, Contains(CInv(MSG_TXLOCK_VOTE, Vote(tx.GetHash(), 7).GetHash())));
    EXPECT_THAT(listener->locked, ElementsAre(tx.GetHash()));
}

// It would have another id, and compete with the first.
TEST_F(LockVoting, TakesNoOtherFormOfAPaymentThatAStrangerCanMake)
{
    const CTransaction tx = Payment();
    CMutableTransaction changed(tx);
    changed.vin[0].scriptSig = WithHighS(tx.vin[0].scriptSig);
    const CTransaction form(changed);
    CValidationState state;
    {
        LOCK(cs_main);
        EXPECT_FALSE(chain.AcceptToMemoryPool(state, form, {}));
    }
    EXPECT_EQ(state.GetBanScore(), 0);
    EXPECT_THAT(state.GetRejectReason(), testing::HasSubstr("S value is unnecessarily high"));
    // The form comes once before the payment and once after it. Its signature fails the rules of
    // the pool but not those of blocks, so HandleRequest neither keeps it nor punishes the sender.
    for (const CTransaction* pTx : {&form, &tx, &form})
        EXPECT_EQ(Send("ix", *pTx), 0);
    EXPECT_FALSE(locks.IsRequestKnown(form.GetHash()));
    SendVotes(tx, 1, 8);
    EXPECT_TRUE(voting.IsLockFinal(tx.GetHash()));

    const auto pblock = maker.Make(hashTip, {form});
    // Else the lock would keep this block off, as the form spends the locked coin under another
    // id.
    hooks.fBlocksFiltered = false;
    Add(pblock);
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), pblock->GetHash()) << "old blocks have such signatures";
}

// Anybody can ask for a lock on the coins of others.
TEST_F(LockVoting, LocksNothingForWhoHasNotSigned)
{
    const CTransaction payment = Payment();
    CMutableTransaction changed(payment);
    changed.vout[0].nValue -= 1;
    const CTransaction forged(changed);
    EXPECT_EQ(Send("ix", forged), 100);
    EXPECT_TRUE(Pool(payment));

    // Now the pool does not even look at the signature. With seven masternodes, somebody could end the lock of the
    // owner.
    Send("ix", payment);
    SendVotes(payment, 1, 8);
    EXPECT_EQ(Send("ix", forged), 100);
    EXPECT_FALSE(locks.IsRequestKnown(forged.GetHash()));
    // These votes are properly signed, but their transaction was not kept as a request. So even
    // ten of them must not touch the owner's lock.
    SendVotes(forged, 1, 10);
    EXPECT_THAT(listener->locked, ElementsAre(payment.GetHash()));
    EXPECT_EQ(locks.InstantLockOn(payment.vin[0].prevout), payment.GetHash());
    EXPECT_TRUE(chain.mempool.Contains(payment.GetHash()));
}

// It has paid no fee, and may come in any number.
TEST_F(LockVoting, KeepsNoCostlyRequestThatThePoolRefuses)
{
    ASSERT_TRUE(Pool(Payment(2'000'000)));
    CMutableTransaction large = Draft();
    // 999 new outputs of 10 bytes are 9'990. With the first output and the input, that is more
    // than 10'000 bytes.
    large.vout.resize(1'000, CTxOut(0, CScript() << OP_RETURN));
    CMutableTransaction slow(Payment());
    CScript checks;
    // Each round checks an empty signature, which fails, and drops the result. The stack is as
    // before, so the real signature behind it still works, and it does not cover the script of its
    // input.
    for (int n = 0; n < 100; ++n)
        checks << OP_0 << OP_0 << OP_CHECKSIG << OP_DROP;
    CScript& scriptSig = slow.vin[0].scriptSig;
    scriptSig.insert(scriptSig.begin(), checks.begin(), checks.end());
    for (const CTransaction& tx : {Sign(large), CTransaction(slow)}) {
        EXPECT_EQ(Send("ix", tx), 0);
        EXPECT_FALSE(locks.IsRequestKnown(tx.GetHash()));
    }
    const CTransaction tx = Payment();
    EXPECT_EQ(Send("ix", tx), 0);
    EXPECT_TRUE(locks.IsRequestKnown(tx.GetHash()));
}

// Masternodes can vote for what no block may take any more.
TEST_F(LockVoting, EndsWhenThePaymentIsRefusedAgain)
{
    const CTransaction tx = Payment(), rival = Payment(2'000'000);
    Add(maker.Make(hashTip, {rival}));
    hashTip = chain.GetTip()->GetBlockHash();
    Grow(5); // too many to take them off
    // The coin is spent in a block, but FindSpentOutput still finds it among the recent spends, so
    // the request can be kept.
    EXPECT_EQ(Send("ix", tx), 0);
    EXPECT_TRUE(locks.IsRequestKnown(tx.GetHash()));
    // MayBlockGo finds the rival too deep, so its block stays and the pool refuses the payment
    // again. Enforce then ends the lock.
    SendVotes(tx, 1, 10);
    EXPECT_THAT(listener->locked, IsEmpty());
    EXPECT_EQ(locks.InstantLockOn(tx.vin[0].prevout), uint256());
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), hashTip);

    const CTransaction another = Payment(3'000'000);
    Send("ix", another);
    SendVotes(another, 1, 7);
    EXPECT_EQ(voting.GetLockSignatureCount(another.GetHash()), -1) << "each try may take blocks off";
}

TEST_F(LockVoting, ReplacesARivalInThePool)
{
    const CTransaction rival = Payment(2'000'000);
    ASSERT_TRUE(Pool(rival));
    LockAgainst(rival);
}

TEST_F(LockVoting, ReplacesARivalInABlock)
{
    const CTransaction rival = Payment(2'000'000);
    Add(maker.Make(hashTip, {rival}));
    LockAgainst(rival);
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), hashTip);
}

TEST_F(LockVoting, ReplacesARivalOfManyCoins)
{
    std::vector<size_t> twelve(12);
    std::iota(twelve.begin(), twelve.end(), 3U);
    const CTransaction tx = PaymentOf(twelve), rival = PaymentOf({twelve.begin(), twelve.end() - 1}, 1),
                       another = PaymentOf({twelve.back()}, 1);
    // The two rivals share the twelve coins, eleven and one, and lie in two blocks. The lock has
    // to find the lower block as well and take off both.
    const auto pblock = maker.Make(hashTip, {rival});
    Add(pblock);
    Add(maker.Make(pblock->GetHash(), {another}));
    Send("ix", tx);
    SendVotes(tx, 1, 8);
    EXPECT_TRUE(voting.IsLockFinal(tx.GetHash()));
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), hashTip);
}

// Else nobody could rely on any block.
TEST_F(LockVoting, TakesOffOnlyTheNewestBlocks)
{
    struct CCase
    {
        const char* what;
        bool fPooled;     // the rival, long before
        int nVotesBefore; // without any, the request comes after the block, too
        int nFollowers;   // other blocks, at once
        int64_t nAge;     // of the block, when the last vote comes
        bool fLocked, fFinal;
    };
    // Compare the cases with 6 early votes. With no follower, the block still goes after 41
    // seconds, but not after 42. With one follower, it stays at 41 already: the longer a lock
    // takes, the fewer blocks it can take off.
    const std::vector<CCase> cases{
        {"just published", false, 0, 0, 0, true, true},
        {"others have a branch beside it", false, 0, 1, 600, true, true},
        {"others may have had the next blocks for longer", false, 0, 2, 10, true, false},
        {"no longer among the newest", false, 0, 2, 30, false, false},
        {"the lock is late", false, 6, 2, 27, true, false},
        {"the lock is later", false, 6, 0, 41, true, false},
        {"the lock is later, and somebody has followed", false, 6, 1, 41, false, false},
        {"the lock is too late", false, 6, 0, 42, false, false},
        {"honest", true, 3, 0, 1, false, false},
        {"by somebody who should have known better", true, 4, 0, 0, true, false},
    };
    // Each case gets a coin of its own, 3 to 12, as a lock that has ended would spoil the coin for
    // the next one.
    size_t nCoin = 3;
    for (const CCase& each : cases) {
        const CTransaction tx = PaymentOf({nCoin}), rival = PaymentOf({nCoin}, 1);
        ++nCoin;
        if (each.fPooled) {
            ASSERT_TRUE(Pool(rival));
        }
        if (each.nVotesBefore > 0)
            Send("ix", tx);
        SendVotes(tx, 1, each.nVotesBefore);
        // The rival has been in the pool for 20 seconds when its block comes, so it counts as
        // settled. Then the block goes only if the request contended before: with 4 early votes it
        // did, with 3 it did not.
        if (each.fPooled)
            Pass(20);
        auto pblock = maker.Make(hashTip, {rival});
        Add(pblock);
        for (int nBlock = 0; nBlock < each.nFollowers; ++nBlock) {
            pblock = maker.Make(pblock->GetHash());
            Add(pblock);
        }
        Pass(each.nAge);
        Send("ix", tx);
        SendVotes(tx, each.nVotesBefore + 1, 8);
        EXPECT_EQ(chain.GetTip()->GetBlockHash() == hashTip, each.fLocked) << each.what;
        EXPECT_EQ(locks.InstantLockOn(tx.vin[0].prevout), each.fLocked ? tx.GetHash() : uint256()) << each.what;
        EXPECT_EQ(voting.IsLockFinal(tx.GetHash()), each.fFinal) << each.what;
        // The rival's branch has stayed, so the next case builds upon its last block. Otherwise
        // the chain is back at hashTip.
        if (!each.fLocked)
            hashTip = pblock->GetHash();
    }
}

// A shop would hand over the goods.
TEST_F(LockVoting, CallsNothingFinalWhoseRivalTheChainKeeps)
{
    // The chain need not respect locks now and keeps the rival's block. Enforce sees that the
    // payment is in neither pool nor chain, and ends the lock before anybody is told that it is
    // final.
    hooks.fBlocksFiltered = false;
    const CTransaction tx = Payment(), rival = Payment(2'000'000);
    const auto pblock = maker.Make(hashTip, {rival});
    Add(pblock);
    Send("ix", tx);
    SendVotes(tx, 1, 10);
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), pblock->GetHash());
    EXPECT_THAT(listener->locked, IsEmpty());
    EXPECT_EQ(voting.GetLockSignatureCount(tx.GetHash()), -1);
}

// Seven masternodes of one owner can end a lock. With two rivals they could also take the payment back.
TEST_F(LockVoting, LeavesAPaymentWhereItIsWhenItsLockEnds)
{
    const CTransaction tx = Payment();
    Send("ix", tx);
    SendVotes(tx, 1, 8);
    const auto pblock = maker.Make(hashTip, {tx});
    Add(pblock);
    // Ranks 1 to 7 vote for both rivals, too. That may end the lock, but the payment stays in its
    // block, and neither rival is ever reported as final.
    for (const CAmount nFee : {2'000'000, 3'000'000}) {
        const CTransaction rival = Payment(nFee);
        Send("ix", rival);
        SendVotes(rival, 1, 7);
    }
    EXPECT_EQ(chain.GetTip()->GetBlockHash(), pblock->GetHash());
    EXPECT_THAT(listener->locked, ElementsAre(tx.GetHash()));
}

TEST_F(LockVoting, SendsOwnRequestsAtOnce)
{
    const CTransaction tx = Payment();
    ASSERT_TRUE(Pool(tx));
    // RequestLock signals InventorySeen for each peer whose handshake is done. The other peer's is
    // not, so there is just one signal.
    peer->fHandshakeDone = true;
    // Lite mode comes first: RequestLock returns before Begin, and the count is -1 for no lock. In
    // the other order, the lock would exist already. The last turn also leaves the global flag
    // off.
    for (const bool fLite : {true, false}) {
        fLiteMode = fLite;
        peer->TakeUnsentBytes();
        listener->seen.clear();
        voting.RequestLock(tx);
        EXPECT_THAT(listener->seen, ElementsAre(tx.GetHash())) << "the wallet would call the payment offline";
        CReceivedMessages received;
        received.Append(peer->TakeUnsentBytes());
        const std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION);
        ASSERT_TRUE(message);
        EXPECT_EQ(message->hdr.CommandText(), "ix");
        EXPECT_EQ(voting.GetLockSignatureCount(tx.GetHash()), fLite ? -1 : 0);
    }
    SendVotes(tx, 1, 7);
    EXPECT_EQ(voting.GetLockSignatureCount(tx.GetHash()), 7);
}
