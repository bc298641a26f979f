/*
 * Tests the checks of inputs and scripts, the coins that a transaction spends and makes, and the
 * queue that runs script checks on several threads. The first tests fill a view with made-up coins
 * and call the functions directly. The later ones feed the queue with good and bad checks, and
 * with serialized blocks that it reads ahead of their turn. Claims of checked signatures go into a
 * cache that all tests of the process share.
 */
#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "foundation/data_stream.h"
#include "foundation/format.h"
#include "foundation/random.h"
#include "script/block_signature.h"
#include "script/interpreter.h"
#include "script/key.h"
#include "validation/input_checks.h"
#include "validation/script_check_queue.h"

#include <boost/thread/thread.hpp>
#include <gtest/gtest.h>

#include <deque>
#include <thread>

namespace {

// With an empty input script, OP_1 leaves true on the stack and passes, while OP_0 leaves an empty
// value and fails. No keys or signatures are needed.
const CScript kAnybody{OP_1};
const CScript kNobody{OP_0};

// Gives each test its own view on top of an empty one, so that it holds just the coins that the
// test adds.
class InputChecks : public testing::Test
{
protected:
    static void SetUpTestSuite() { SelectNetworkParams(NET_MAIN); }

    // A transaction whose outputs are there to be spent.
    uint256 AddCoins(std::vector<CTxOut> vout, int nHeight = 1)
    {
        CMutableTransaction tx;
        // The counter keeps the hashes apart. Two calls with equal outputs would otherwise give
        // the same transaction, and the second would replace the coins of the first.
        tx.nLockTime = ++nCoins;
        tx.vout = std::move(vout);
        *view.EditCoins(tx.GetHash()) = CUnspentOutputs(CTransaction(tx), nHeight);
        return tx.GetHash();
    }

    static CTransaction Spend(std::vector<CTxIn> vin, std::vector<CTxOut> vout)
    {
        CMutableTransaction tx;
        tx.vin = std::move(vin);
        tx.vout = std::move(vout);
        return CTransaction(tx);
    }

    // Declared before the view that points to it, so that it is built earlier and destroyed later.
    CCoinsView empty;
    CCoinsViewCache view{&empty};
    uint32_t nCoins = 0;
};

TEST_F(InputChecks, NameTheRuleThatIsBroken)
{
    const CAmount nMax = Params().GetMaxMoney();
    // Output 0 holds a small amount, output 1 all the money there may be, and output 2 one unit
    // too much.
    const uint256 coin = AddCoins({CTxOut(10, kAnybody), CTxOut(nMax, kAnybody), CTxOut(nMax + 1, kAnybody)});
    const uint256 mined = AddCoins({CTxOut(10, kAnybody)}, 100), staked = AddCoins({CTxOut(10, kAnybody)}, 100);
    // AddCoins makes plain transactions, so the origin is set by hand afterwards.
    view.EditCoins(mined)->fFromCoinBase = true;
    view.EditCoins(staked)->fFromCoinStake = true;
    // The empty output is there for the last case: put first, it makes the transaction a
    // coinstake, which may pay out 11 for 10.
    const CTxOut ten(10, kAnybody), eleven(11, kAnybody), none(0, {});

    // Each case breaks one rule at most. The coin has outputs 0 to 2, so number 3 is unknown even
    // though the transaction exists. In "more in sum" both values are in range by themselves, and
    // only the second addition goes beyond the maximum.
    const struct
    {
        const char* what;
        CTransaction tx;
        int nHeight;
        bool fGood;
        int nBanScore;
        RejectCode code;
        const char* reason;
    } cases[] = {
        {"coinbase", Spend({CTxIn()}, {ten}), 1, true, 0, REJECT_NONE, ""},
        {"payment", Spend({CTxIn(coin, 0)}, {ten}), 1, true, 0, REJECT_NONE, ""},
        {"unknown transaction", Spend({CTxIn(uint256(1), 0)}, {ten}), 1, false, 0, REJECT_NONE, ""},
        {"unknown output", Spend({CTxIn(coin, 0), CTxIn(coin, 3)}, {ten}), 1, false, 0, REJECT_NONE, ""},
        {"mined too late", Spend({CTxIn(mined, 0)}, {ten}), 109, false, 0, REJECT_INVALID,
         "bad-txns-premature-spend-of-coinbase"},
        {"mined in time", Spend({CTxIn(mined, 0)}, {ten}), 110, true, 0, REJECT_NONE, ""},
        {"staked too late", Spend({CTxIn(staked, 0)}, {ten}), 109, false, 0, REJECT_INVALID,
         "bad-txns-premature-spend-of-coinbase"},
        {"staked in time", Spend({CTxIn(staked, 0)}, {ten}), 110, true, 0, REJECT_NONE, ""},
        {"all money", Spend({CTxIn(coin, 1)}, {ten}), 1, true, 0, REJECT_NONE, ""},
        {"more than all money", Spend({CTxIn(coin, 2)}, {ten}), 1, false, 100, REJECT_INVALID,
         "bad-txns-inputvalues-outofrange"},
        {"more in sum", Spend({CTxIn(coin, 1), CTxIn(coin, 0)}, {ten}), 1, false, 100, REJECT_INVALID,
         "bad-txns-inputvalues-outofrange"},
        {"money from nothing", Spend({CTxIn(coin, 0)}, {eleven}), 1, false, 100, REJECT_INVALID,
         "bad-txns-in-belowout"},
        {"stake reward", Spend({CTxIn(coin, 0)}, {none, eleven}), 1, true, 0, REJECT_NONE, ""},
    };
    for (const auto& c : cases) {
        CValidationState state;
        EXPECT_EQ(CheckInputs(c.tx, state, view, c.nHeight), c.fGood) << c.what;
        EXPECT_EQ(state.IsValid(), c.fGood) << c.what;
        EXPECT_EQ(state.GetBanScore(), c.nBanScore) << c.what;
        EXPECT_EQ(state.GetRejectCode(), c.code) << c.what;
        EXPECT_EQ(state.GetRejectReason(), c.reason) << c.what;
    }
}

// Who relays what older nodes accept must not be banned for it.
TEST_F(InputChecks, TellRulesOfTheChainFromOurOwn)
{
    // Output 0 passes under all flags used here and output 1 under none. Output 2 passes until
    // upgradable NOPs are discouraged, which is a rule of the pool alone.
    const uint256 coin = AddCoins({CTxOut(1, kAnybody), CTxOut(1, kNobody), CTxOut(1, CScript{OP_NOP1, OP_1})});
    // The first input is good in every call, so a failure shows that the loop goes on to the
    // second.
    const auto check = [&](uint32_t nOutput, uint32_t nFlags, CValidationState& state) {
        return CheckInputScripts(Spend({CTxIn(coin, 0), CTxIn(coin, nOutput)}, {}), state, view, nFlags, false);
    };
    CValidationState good, bad, ours;
    EXPECT_TRUE(check(0, STANDARD_SCRIPT_CHECKS, good));
    EXPECT_TRUE(check(2, CHECK_P2SH, good));
    EXPECT_TRUE(good.IsValid());

    // Fails with the pool's own flags and again without them, so it counts as a breach of the
    // chain's rules.
    EXPECT_FALSE(check(1, STANDARD_SCRIPT_CHECKS, bad));
    EXPECT_EQ(bad.GetBanScore(), 100);
    EXPECT_EQ(bad.GetRejectCode(), REJECT_INVALID);
    EXPECT_EQ(bad.GetRejectReason(),
              FormatString("mandatory-script-verify-flag-failed (%s)", ScriptErrorText(SE_EVAL_FALSE)));

    // The same script passed above with P2SH alone. Here the first run fails and the second
    // passes, which gives a refusal without a ban score.
    EXPECT_FALSE(check(2, STANDARD_SCRIPT_CHECKS, ours));
    EXPECT_EQ(ours.GetBanScore(), 0);
    EXPECT_EQ(ours.GetRejectCode(), REJECT_NONSTANDARD);
    EXPECT_EQ(ours.GetRejectReason(),
              FormatString("non-mandatory-script-verify-flag (%s)", ScriptErrorText(SE_DISCOURAGE_UPGRADABLE_NOPS)));
}

TEST_F(InputChecks, AppendNoScriptThatIsKnownToPass)
{
    const uint256 coin = AddCoins({CTxOut(1, kNobody), CTxOut(2, kNobody)});
    const CTransaction tx = Spend({CTxIn(coin, 0), CTxIn(coin, 1)}, {});
    // Counts the checks that are left to run. None of them is run here.
    const auto count = [&](uint32_t nFlags) {
        std::vector<CScriptCheck> checks;
        AppendScriptChecks(checks, tx, view, nFlags);
        return checks.size();
    };
    EXPECT_EQ(count(CHECK_P2SH), 2u);
    // The script would fail if it were run: an entry in the cache is enough to leave the check
    // out. Only input 0 gets an entry with the script of its own coin, so one of the two checks
    // remains.
    CCheckedSignatures::Shared().Add(CInputClaim{tx, 0, kNobody});
    CCheckedSignatures::Shared().Add(CInputClaim{tx, 1, kAnybody}); // another coin's script
    EXPECT_EQ(count(CHECK_P2SH), 1u);
    EXPECT_EQ(count(CHECK_P2SH | CHECK_LOW_S), 2u) << "of which nothing is known";
}

TEST_F(InputChecks, SpendAndMakeCoins)
{
    const uint256 coin = AddCoins({CTxOut(1, kAnybody), CTxOut(2, kAnybody)}, 7);
    // The inputs name the outputs in reverse, to show that the undo data follow the inputs and not
    // the coin.
    const CTransaction tx = Spend({CTxIn(coin, 1), CTxIn(coin, 0)}, {CTxOut(3, kAnybody), CTxOut(0, {OP_RETURN})});
    const CTxSpentUndo undo = ApplyTxToCoins(tx, view, 9);
    // Output 1, worth 2, is spent first and leaves the record in place, so its value is enough.
    // The second spend empties the record, and its entry has to keep the height 7 and the rest.
    EXPECT_EQ(undo.vSpent,
              (std::vector<CSpentOutputUndo>{{CTxOut(2, kAnybody)}, {CTxOut(1, kAnybody), false, false, 7, 1}}));
    EXPECT_FALSE(view.ContainsCoins(coin));
    const CUnspentOutputs& made = *view.LookupCoins(tx.GetHash());
    EXPECT_EQ(made.vout, std::vector{CTxOut(3, kAnybody)}) << "nobody can spend the other";
    EXPECT_EQ(made.nHeight, 9);
}

// Runs each test with several sizes of the queue, given as the parameter.
class ScriptCheckQueue : public InputChecks, public testing::WithParamInterface<size_t>
{
protected:
    // So many checks, of which one fails unless it is beyond them.
    std::vector<CScriptCheck> Checks(size_t nChecks, size_t nBad = SIZE_MAX)
    {
        std::vector<CScriptCheck> checks;
        for (size_t i = 0; i < nChecks; ++i)
            checks.emplace_back(i == nBad ? kNobody : kAnybody, tx, 0, CHECK_P2SH, false);
        return checks;
    }
    // The view does not know this input. That does not matter, as each check is handed its script
    // directly.
    const CTransaction tx = Spend({CTxIn(uint256(1), 0)}, {});
    // Declared after the transaction, so that the queue ends before the transaction its checks
    // were made for.
    CScriptCheckQueue queue{GetParam()};
};

TEST_P(ScriptCheckQueue, FindsTheBadOneAmongMany)
{
    for (const size_t nChecks : {0, 1, 2, 100, 3'000}) {
        // With no checks, nChecks - 1 wraps round to SIZE_MAX and the other positions are not
        // below the count either, so all four runs must pass. With 100 checks the bad one is
        // absent, first, at 50 or last.
        for (const size_t nBad : {SIZE_MAX, size_t{0}, nChecks / 2, nChecks - 1}) {
            CScriptCheckQueueControl control(queue);
            // Only the second of three batches can hold the bad check, so its failure must not be
            // lost when good ones follow.
            for (int nParts = 0; nParts < 3; ++nParts) {
                std::vector<CScriptCheck> checks = Checks(nChecks, nParts == 1 ? nBad : SIZE_MAX);
                control.Add(checks);
                EXPECT_TRUE(checks.empty());
            }
            // A position at or beyond the count means that no bad check was added.
            EXPECT_EQ(control.Wait(), nBad >= nChecks) << nBad << " of " << nChecks;
        }
    }
}

TEST_P(ScriptCheckQueue, FindsTheBadOneWhileItLooksAhead)
{
    std::deque<CBlock> waiting;
    for (uint64_t nBlock = 1; nBlock <= 500; ++nBlock) {
        // Fills the queue as far as it allows, and then takes one block per round from the front,
        // in the order in which they were handed over.
        while (queue.HasRoomToLookAhead()) {
            CBlock& block = waiting.emplace_back();
            // Keeps the blocks distinct. If the first round adds 2, 3 and 4, one block leaves, and
            // the next is number 3 in round 2 and gets 5.
            block.hashMerkleRoot = uint256(nBlock + waiting.size());
            block.vtx.assign(RandomBelow(8), tx); // with few such inputs a block counts as seen
            CDataStream stream(STREAM_DISK, 0);
            stream << block;
            queue.LookAhead({stream.begin(), stream.end()});
        }
        // Nothing waits if the queue had no room from the start. The round then tests the plain
        // checks only.
        if (!waiting.empty()) {
            EXPECT_TRUE(queue.BeginTurnOf(waiting.front()));
            waiting.pop_front();
        }
        // The position is drawn from twice the number of checks, so about half of the rounds have
        // no bad one.
        const size_t nChecks = 1 + RandomBelow(100), nBad = RandomBelow(2 * nChecks);
        // These checks share the queue with the blocks that are read ahead, whose results must not
        // mix with theirs.
        CScriptCheckQueueControl control(queue);
        std::vector<CScriptCheck> checks = Checks(nChecks, nBad);
        control.Add(checks);
        EXPECT_EQ(control.Wait(), nBad >= nChecks);
    }
}

TEST(LookingAhead, ChecksTheBlocksOwnSignatureToo)
{
    CKey key;
    key.GenerateRandom(true);
    CMutableTransaction stake;
    stake.vin.emplace_back(uint256(1), 0);
    // The empty first output marks a coinstake, and the second pays to the key that signs the
    // block.
    stake.vout = {CTxOut(0, {}), CTxOut(1, CScript() << key.DerivePubKey() << OP_CHECKSIG)};
    CBlock block;
    block.vtx = {CTransaction(), CTransaction(stake)};
    // Signed once the transactions are in place and before the block is serialized, so that the
    // bytes carry the signature.
    ASSERT_TRUE(key.SignDer(block.GetHash(), block.vchBlockSignature));

    CDataStream stream(STREAM_DISK, 0);
    stream << block;
    CScriptCheckQueue queue(1);
    queue.LookAhead({stream.begin(), stream.end()});
    // The test never adds this claim itself, so its presence shows that the look-ahead has checked
    // the signature. That happens on another thread, hence the polling.
    while (!CCheckedSignatures::Shared().Contains(*GetBlockSignatureClaim(block)))
        std::this_thread::yield();
}

TEST(LookingAhead, KeepsABlockUntilItsTurn)
{
    std::vector<std::vector<unsigned char>> records;
    for (uint64_t i = 0; i < 3; ++i) {
        CBlock block;
        // The number tells the blocks apart when one of them is found again below.
        block.hashMerkleRoot = uint256(i);
        CDataStream stream(STREAM_DISK, 0);
        stream << block;
        records.emplace_back(stream.begin(), stream.end());
    }
    records[0].push_back(0); // so that it is more than a block
    CScriptCheckQueue queue(1);
    for (const auto& bytes : records)
        queue.LookAhead(bytes);
    // The records are read in order. Once the last is there, the first has been dealt with, and
    // not finding it is final.
    while (!queue.FindBlockReadAhead(records[2])) // the last that is read
        std::this_thread::yield();
    EXPECT_FALSE(queue.FindBlockReadAhead(records[0]));
    // The start of a record does not stand for the record: all its bytes have to match.
    EXPECT_FALSE(queue.FindBlockReadAhead(std::span(records[1]).first(80)));
    // The shared pointer keeps the block alive for the calls below, even when the queue lets go of
    // it at its turn.
    const std::shared_ptr<const CBlock> pblock = queue.FindBlockReadAhead(records[1]);
    ASSERT_TRUE(pblock);
    EXPECT_EQ(pblock->hashMerkleRoot, uint256(1));
    EXPECT_TRUE(queue.BeginTurnOf(*pblock));
    // Its turn takes the block out of the queue, while the one after it stays.
    EXPECT_FALSE(queue.FindBlockReadAhead(records[1]));
    EXPECT_TRUE(queue.FindBlockReadAhead(records[2]));
}

// A block may be left because of another rule, and its transactions end right after it.
TEST_P(ScriptCheckQueue, LetsNoCheckOutliveItsBlock)
{
    for (int nRound = 0; nRound < 100; ++nRound) {
        // A transaction of its own for each round, freed at the end of it. It is declared before
        // the control, so the control is destroyed first and has to see to it that no check still
        // uses the transaction.
        const auto pSpending = std::make_unique<const CTransaction>(tx);
        CScriptCheckQueueControl control(queue);
        std::vector<CScriptCheck> checks(200, CScriptCheck(kNobody, *pSpending, 0, CHECK_P2SH, false));
        control.Add(checks);
        // Every other round leaves without Wait(), so that the destructor alone has to finish or
        // drop the checks.
        if (nRound % 2 == 0) {
            EXPECT_FALSE(control.Wait());
        }
    }
    // No checks are added here, so only a failure left over from the rounds above could make this
    // false.
    CScriptCheckQueueControl control(queue);
    EXPECT_TRUE(control.Wait()) << "what failed before does not count";
}

TEST_P(ScriptCheckQueue, DoesNotLetItsMasterBeInterrupted)
{
    bool fPassed = false;
    // A boost::thread, because a std::thread has no interrupt().
    boost::thread master([&] {
        CScriptCheckQueueControl control(queue);
        std::vector<CScriptCheck> checks = Checks(2'000);
        control.Add(checks);
        fPassed = control.Wait();
    });
    // May arrive before, during or after the wait. If it took effect inside the queue, the
    // exception would skip the assignment and leave fPassed false.
    master.interrupt();
    // The flag is a plain bool, and may be read only after the thread has ended.
    master.join();
    EXPECT_TRUE(fPassed);
}

// The value 0 is included so that the queue has to give the same answers with it as with 1 and 4.
INSTANTIATE_TEST_SUITE_P(Threads, ScriptCheckQueue, testing::Values(0, 1, 4));

} // namespace
