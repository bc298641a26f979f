/*
 * Fuzz target for the masternode list, payment votes, sporks and coin locks, all wired to one
 * message table. A static world supplies the chain, three masternodes with their keys, and three
 * payments that spend a common coin. Each conversation builds fresh managers on top of it, sends
 * records, moves the clock and damages files. After each step it checks the stored state against
 * the world's keys, and it reads the inventory of a second, silent peer to examine the spend
 * proofs offered there.
 */
#include "foundation/settings.h"
#include "layer_talk.h"
#include "masternode/budget_questions.h"
#include "masternode/list_messages.h"
#include "masternode/lock_voting.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/message_signer.h"
#include "masternode/payment_messages.h"
#include "masternode/payments.h"
#include "masternode/spork_key_for_tests.h"
#include "masternode/synchronisation.h"
#include "net/received_messages.h"
#include "script/interpreter.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"
#include "validation/script_check_queue.h"

#include <algorithm>
#include <array>
#include <ios>
#include <optional>
#include <span>
#include <utility>
#include <vector>

// A stranger talks about masternodes and switches to a node that follows the chain. What it cannot invent, signed
// records, it takes from a store, whole or with bytes changed. Whatever it says, the list holds only masternodes whose
// owners have announced them, with pings of their own, the votes for payments are theirs, no coin is locked by three
// masternodes, and only its owner can prove that it is spent.

namespace {

constexpr int64_t kNow = 1'800'000'000;
constexpr uint32_t kMasternodes = 3;

struct CWorld
{
    CWorld()
    {
        chain.AddBlocks(100);
        for (uint32_t n = 1; n <= kMasternodes; ++n) {
            // The reference is good until the next emplace_back, which may move the elements, so
            // the collateral is entered into the chain in the same round.
            const CTestMasternode& mn = vMasternodes.emplace_back(n);
            chain.outputs[mn.vin.prevout] = {mn.Collateral(), 50};
        }
        // The announcement is signed ten minutes in the past and the ping at kNow, so the ping is
        // 600 seconds younger than the announcement it belongs to.
        SetMockTime(kNow - 600);
        enabled = vMasternodes.front().Announcement(chain);
        SetMockTime(kNow);
        enabled.latestPing = vMasternodes.front().Ping(chain);
        ASSERT(chainState.LoadBlockIndexDB() && chainState.LoadBlockIndex());
        const CScript payer = vMasternodes.front().Collateral().scriptPubKey;
        // The third coin is deliberately not entered into chain.outputs below, so the chain has no
        // output to show for it.
        const COutPoint coin(uint256(1000), 0), other(uint256(1000), 1), unconfirmed(uint256(1001), 0);
        for (const COutPoint& each : {coin, other})
            chain.outputs[each] = {CTxOut(2 * UNITS_PER_COIN, payer), 50};
        // All three spend coin, so at most one can be confirmed. In the last one the unconfirmed
        // coin is input 0 and coin is input 1, which matters to the checks that look at vin[0] and
        // to the proofs.
        payments = {PaymentOf({coin}, payer), PaymentOf({coin, other}, payer), PaymentOf({unconfirmed, coin}, payer)};
        // Entered without validation, because these coins exist only in the test chain and not in
        // chainState. The fee of one unit is what is left when a coin of 2 pays an output of 1.
        chainState.mempool.AddEntryUnchecked(CMemPoolEntry(payments[0], UNITS_PER_COIN, kNow, 0, 0));
    }

    // Inputs and output are complete before the first signature, as SIGHASH_ALL covers them all;
    // an output added later would spoil the signatures. The coins must all pay to the same script,
    // which the first masternode's collateral key can sign for.
    CTransaction PaymentOf(const std::vector<COutPoint>& coins, const CScript& payer) const
    {
        CBasicKeyStore keys;
        keys.AddKey(vMasternodes.front().keyCollateral);
        CMutableTransaction tx;
        for (const COutPoint& coin : coins)
            tx.vin.emplace_back(coin);
        tx.vout.emplace_back(UNITS_PER_COIN, BuildScriptForDestination(CKeyID()));
        for (uint32_t i = 0; i < coins.size(); ++i)
            ASSERT(SignTxInput(keys, payer, tx, i, SIGHASH_ALL));
        return CTransaction(std::move(tx));
    }

    struct CNetwork
    {
        CNetwork()
        {
            SelectNetworkParams(NET_TESTNET);
            fLogToDebugFile = false;
            SetMockTime(kNow);
        }
    } selected; // comes first
    // The members build on each other in this order: the chain state takes the folder, signals and
    // hooks above it, and the network parameters and clock are set before any of them.
    CTestMasternodeChain chain{0};
    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainHooks hooks;
    CChainState chainState{{.directory = folder.path(), .fInMemory = true}, signals, hooks};
    CPeerNetwork network;
    std::vector<CTestMasternode> vMasternodes;
    CMasternodeBroadcast enabled;       // the first one, which may vote
    std::vector<CTransaction> payments; // the pool has the first one; the others are its rivals
};

class CConversation : CLayerTalk
{
public:
    CConversation(CWorld& worldIn, std::span<const unsigned char> bytesIn)
        : CLayerTalk(bytesIn, worldIn.network), world(worldIn)
    {
        // The steps of an earlier input may have moved the clock, and the world's announcement and
        // ping were signed around kNow.
        SetMockTime(kNow);
        listener->nPeerVersion = PROTOCOL_VERSION;
        // Listed directly, without a message, so every input starts with one known masternode and
        // need not spend bytes on announcing it.
        list.UpdateMasternodeList(world.enabled);
        AddMasternodeListMessages(
            messages, list, world.network,
            {.IsBlockchainSynced = [] { return true; },
             .OnAnnouncementSeen = [this](const uint256& h) { sync.NoteMasternodeListItemSeen(h); },
             .OnMasternodeListed = [](const CMasternodeBroadcast&) {}});
        sporks.AddMessages(messages, [](int) {});
        sync.AddMessages(messages);
        AddPaymentMessages(messages, payments, list, sync);
        lockVoting.AddMessages(messages);
        // Tells the voting what the world's pool already holds, so that the other two payments
        // arrive as rivals of a known one.
        lockVoting.NotePooled(world.payments[0]);
    }

    void Hold()
    {
        while (!IsOver()) {
            Step();
            CheckState();
            CheckProofs();
        }
    }

private:
    void Step()
    {
        static constexpr std::array kCommands{"mnb", "mnp",   "dseg", "spork",   "getsporks", "ssc",
                                              "mnw", "mnget", "ix",   "txlvote", "spendproof"};
        const CTestMasternode& mn = OneOf(world.vMasternodes);
        switch (Number(13)) {
        case 0:
            return SendGarbage(kCommands);
        case 1:
            return SendRecord("mnb", mn.Announcement(world.chain));
        case 2:
            return SendRecord("mnp", mn.Ping(world.chain));
        case 3:
            // Asks about one masternode or, with the empty input, about none in particular.
            return SendRecord("dseg", Number(2) != 0 ? mn.vin : CTxIn());
        case 4: {
            // The one value that is ever signed is 77, so CheckState can tell that any value but
            // this or the default came from a damaged update.
            CSporkUpdate update{.nSporkId = kSpork, .nValue = kSetValue, .nSignedAt = GetTime()};
            ASSERT(SignMessage(update.SignedText(), TestSporkKey(), update.vchSignature));
            return SendRecord("spork", update);
        }
        case 5:
            return SetMockTime(GetTime() + 60 * static_cast<int64_t>(Number(100)));
        case 6:
            list.CheckAll();
            payments.CleanPaymentList();
            lockVoting.FollowMasternodes();
            lockVoting.FollowChain();
            // The upkeep runs in the middle of the talk, at whatever time the clock has reached,
            // so entries may expire between two messages.
            return list.CheckAndRemove(Number(2) != 0);
        case 7:
            return SendVote(mn);
        case 8:
            // Shifting spreads one byte over the whole range of the number, negative ones
            // included: 3 << 4 is 48, while 1 << 31 becomes the lowest int32_t.
            return SendRecord("mnget", static_cast<int32_t>(Number(256) << Number(32)));
        case 9:
            return SendRecord("ix", OneOf(world.payments));
        case 10:
            return SendRecord("spendproof", OneOf(world.payments));
        case 11: {
            // The vote has a right signature but may come from a masternode that is not listed, or
            // name a payment that was not announced yet. Repeats and votes for rival payments
            // arise as the input goes on.
            CConsensusVote vote(OneOf(world.payments).GetHash(), mn.vin.prevout, kLockHeight);
            ASSERT(vote.Sign(mn.keyMasternode));
            return SendRecord("txlvote", vote);
        }
        default:
            return ReadFile();
        }
    }

    void SendVote(const CTestMasternode& mn)
    {
        // From 10 below the tip to 29 above it: with a tip at 100, heights 90 to 129. CheckVotes
        // allows at most 120, so the node has to refuse the last nine although they are signed
        // properly.
        const int nHeight = world.chain.GetTip()->nHeight - 10 + static_cast<int>(Number(40));
        SendRecord("mnw", mn.VoteFor(OneOf(world.vMasternodes), nHeight));
    }

    // Of another node, whose disk damages it.
    void ReadFile()
    {
        ReadVotes();
        CDataStream file(STREAM_DISK, 0);
        list.WriteTo(file);
        Damage(file);
        // A list of its own takes the damaged entries, since CheckState would rightly reject them
        // in the real one.
        CMasternodeMan other(world.chain, sporks, world.network);
        try {
            other.ReadFrom(file);
        } catch (const std::ios_base::failure&) {
            // After a failed read the list must be empty, not filled up to the damaged place.
            // After a successful one, ranking and clean-up must cope with odd entries.
            ASSERT(other.size() == 0);
        }
        other.GetMasternodeRanks(0, 0);
        other.CheckAll();
        other.CheckAndRemove(false);
    }

    void ReadVotes()
    {
        CDataStream file(STREAM_DISK, 0);
        payments.votes.WriteTo(file);
        Damage(file);
        CMasternodePayments other(world.chain, list, budgets, sporks, world.network);
        try {
            other.votes.ReadFrom(file);
        } catch (const std::ios_base::failure&) {
            // The text serves as the test for emptiness, so a change to the wording of ToString
            // has to be repeated here.
            ASSERT(other.votes.ToString() == "Votes: 0, Blocks: 0");
        }
        const int nHeight = world.chain.GetTip()->nHeight;
        other.GetNextMasternodeInQueueForPayment(nHeight + 10);
        other.GetRequiredPaymentsString(nHeight);
        other.CleanPaymentList();
    }

    void CheckVotes() const
    {
        const int nTip = world.chain.GetTip()->nHeight;
        // The upper bound lies far beyond the allowed nTip + 20, so that a vote for too late a
        // height would be listed and caught below.
        for (const uint256& hash : payments.votes.ListVotes(0, nTip + 1000)) {
            // Dereferenced without a check, because the hash comes from the list of stored votes
            // and nothing removes one in between.
            const CMasternodePaymentWinner vote = *payments.votes.Find(hash);
            const auto voter = std::ranges::find(world.vMasternodes, vote.vin, &CTestMasternode::vin);
            ASSERT(voter != world.vMasternodes.end());
            ASSERT(vote.VerifySignature(voter->keyMasternode.DerivePubKey()));
            ASSERT(vote.nBlockHeight <= nTip + 20);
        }
    }

    void CheckState() const
    {
        CheckVotes();
        // Address, key and ping must be those of the world's masternode with the same input. A
        // damaged announcement that got through would show up here as a foreign address or key.
        for (const CMasternode& entry : list.ListMasternodes()) {
            const auto owner = std::ranges::find(world.vMasternodes, entry.vin, &CTestMasternode::vin);
            ASSERT(owner != world.vMasternodes.end());
            ASSERT(entry.addr == owner->addr);
            ASSERT(entry.pubKeyMasternode == owner->keyMasternode.DerivePubKey());
            ASSERT(entry.latestPing.vin == entry.vin);
            ASSERT(entry.latestPing.VerifySignature(entry.pubKeyMasternode));
        }
        for (const CTransaction& tx : world.payments) {
            // With three masternodes in the world there are at most three voters, which must not
            // be enough for a lock. The count may not pass three either, so a masternode that
            // repeats its vote must not be counted twice.
            ASSERT(locks.InstantLockOn(tx.vin[0].prevout).IsNull());
            ASSERT(locks.CountMatchingVotes(tx.GetHash()) <= int{kMasternodes});
        }
        const int64_t nValue = sporks.GetSporkValue(kSpork);
        ASSERT(nValue == nDefaultValue || nValue == kSetValue);
    }

    // Whoever gets a proof from this node locks the coin for nobody else.
    void CheckProofs()
    {
        // The exchange empties the queue while taking it, so each announcement is examined once
        // and the queue does not grow from step to step.
        for (const CInv& inv : std::exchange(listener->vInventoryQueue, {})) {
            if (inv.type != MSG_SPEND_PROOF)
                continue;
            ASSERT(messages.FindObjectKind(inv.type)->Serve(*listener, inv.hash));
            CReceivedMessages received;
            received.Append(listener->TakeUnsentBytes());
            CTransaction proof;
            received.Take(PROTOCOL_VERSION)->vPayload >> proof;
            bool fProvesAnything = false;
            for (uint32_t i = 0; i < proof.vin.size(); ++i) {
                // An input without a script claims nothing and is passed over. This matters for
                // the payment with the unconfirmed coin: the chain has no output for input 0, so
                // that input has to arrive blank, while input 1 can still prove its spend.
                if (proof.vin[i].scriptSig.empty())
                    continue;
                const std::optional<CChainOutput> output = world.chain.FindUnspentOutput(proof.vin[i].prevout);
                // The script is run against the output in the chain, so a damaged signature that
                // the node passed on would fail here.
                ASSERT(output && CScriptCheck(output->txout.scriptPubKey, proof, i, CHECK_P2SH, false)());
                fProvesAnything = true;
            }
            // A proof whose inputs are all blank would prove nothing and must not be offered.
            ASSERT(fProvesAnything);
        }
    }

    static constexpr SporkId kSpork = SPORK_5_MAX_VALUE;
    static constexpr int64_t kSetValue = 77;
    static constexpr int kLockHeight = 53;

    CWorld& world;
    // A second peer beside the one that talks. It sends nothing; its queue shows what the node
    // passes on to others.
    const CNodeHandle listener = world.network.AddPeer(CSocket(), {.fIncoming = true});
    CSporkManager sporks{world.network};
    CMasternodeMan list{world.chain, sporks, world.network};
    CMasternodeBudgets budgets;
    CMasternodeSync sync{world.chain, list, budgets, sporks, world.network};
    // These are the votes for masternode payments, while world.payments are the transactions that
    // compete for a coin.
    CMasternodePayments payments{world.chain, list, budgets, sporks, world.network};
    // The voters are asked for at the time of each query, so they follow the list as it changes
    // during the conversation.
    CInstantLocks locks{
        [this](int nLockHeight) { return list.ListLockVoters(nLockHeight, 0, CInstantLocks::MAX_VOTERS); }};
    CLockVoting lockVoting{locks,
                           world.chainState,
                           world.chain,
                           list,
                           sporks,
                           world.network,
                           {.IsBlockchainSynced = [] { return true; }, .GetVoter = [] { return std::nullopt; }}};
    // Read while the members are built, before the constructor registers the handlers, so no
    // message can have changed it yet.
    const int64_t nDefaultValue = sporks.GetSporkValue(kSpork);
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    // The world is built once and lives on between inputs, while the managers with their lists and
    // votes are made anew for each.
    static CWorld world;
    CConversation(world, {data, nSize}).Hold();
    return 0;
}
