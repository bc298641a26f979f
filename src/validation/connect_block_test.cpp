/*
 * Connects blocks to prepared coins and takes them off again, comparing verdicts, reject reasons,
 * undo data and the coins left behind. The fixture holds a parent at height 99 and a transaction
 * with four outputs; a test fills `block`, and Connect() gives it an index entry and runs it over
 * a view. Two tests compare verdicts on signatures before and after a second queue has looked
 * ahead, waiting on the shared set of checked signatures. Two others walk random chains forwards
 * and back, flushing at times, and compare the coins with earlier pictures or a separate book.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "chainstate/coins_cache.h"
#include "chainstate/coins_database.h"
#include "chainstate/validation_state.h"
#include "foundation/data_stream.h"
#include "foundation/random.h"
#include "script/checked_signatures.h"
#include "script/hash160.h"
#include "script/key.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "validation/connect_block.h"
#include "validation/input_checks.h"
#include "validation/script_check_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <map>
#include <set>
#include <thread>

namespace {

// OP_1 leaves a true value by itself, so an empty scriptSig spends such an output and tests of
// amounts or heights need no key.
const CScript kAnybody{OP_1};
// The most a mined block at height 100 may mint without fees; one unit more is refused.
constexpr CAmount kReward = 25'000 * UNITS_PER_COIN;

// A block that is to follow a parent, and the coins as they are there.
class ConnectingABlock : public testing::Test
{
protected:
    // Runs once for the whole suite, not before each test, so a test that selects another network
    // has to select this one again at its end.
    static void SetUpTestSuite() { SelectNetworkParams(NET_REGTEST); }

    ConnectingABlock()
    {
        // The entry holds a pointer to the hash, so hashParent has to live as long as the entry.
        parent.pBlockHash = &hashParent;
        parent.nHeight = 99;
        parent.nMoneyTotal = 1'000 * UNITS_PER_COIN;
        // The coins have to stand at the block that `block` names as its parent.
        coins.SetBestBlockHash(hashParent);

        CMutableTransaction tx;
        // The first two can be spent freely. The third fails with whatever scriptSig, as OP_0
        // leaves false, and the fourth asks for `dear` as redeem script.
        tx.vout = {CTxOut(10, kAnybody), CTxOut(20, kAnybody), CTxOut(30, CScript{OP_0}),
                   CTxOut(40, PayToHashOf(dear))};
        *coins.EditCoins(tx.GetHash()) = CUnspentOutputs(CTransaction(tx), 50);
        coin = tx.GetHash();

        block.hashPrevBlock = hashParent;
        block.vtx = {Tx({CTxIn()}, {CTxOut(kReward, kAnybody)})};
    }

    static CTransaction Tx(std::vector<CTxIn> vin, std::vector<CTxOut> vout)
    {
        CMutableTransaction tx;
        tx.vin = std::move(vin);
        tx.vout = std::move(vout);
        return CTransaction(tx);
    }
    static CScript PayToHashOf(const CScript& script) { return BuildScriptForDestination(CScriptID(Hash160(script))); }

    // The entry points to hashBlock, which the next call overwrites: an entry that a test keeps
    // stays right as long as later calls are for the same block.
    CBlockIndex EntryOf(const CBlock& b)
    {
        CBlockIndex entry(b);
        entry.pprev = &parent;
        entry.nHeight = parent.nHeight + 1;
        entry.pBlockHash = &(hashBlock = b.GetHash());
        return entry;
    }
    // Clears earlier results first, so that the reason and undo data seen afterwards belong to
    // this run. The changes stay in `view` for whatever the test does next.
    bool Connect(CCoinsViewCache& view)
    {
        connected = {};
        state = {};
        return ConnectBlock(block, state, EntryOf(block), view, queue, true, connected);
    }
    // The view is dropped without a flush, so `coins` is the same for the next call, whether the
    // block was good or not.
    bool Connect()
    {
        CCoinsViewCache view(&coins);
        return Connect(view);
    }

    const CScript dear = CScript() << OP_16 << OP_16 << OP_CHECKMULTISIG; // 16 signature checks
    const uint256 hashParent{5};
    uint256 hashBlock;
    CBlockIndex parent;
    CCoinsView empty;
    CCoinsViewCache coins{&empty};
    uint256 coin; // a transaction with outputs of 10, 20, 30 and 40
    CBlock block;
    CScriptCheckQueue queue{2};
    CValidationState state;
    CConnectedBlock connected;
};

TEST_F(ConnectingABlock, TellsWhatToRemember)
{
    // Takes 10 and gives 7; the transaction after it takes 7 + 20 and gives 26. The fees are 3 + 1
    // = 4, which the coinbase claims on top of kReward.
    const CTransaction first = Tx({CTxIn(coin, 0)}, {CTxOut(7, kAnybody)});
    block.vtx = {Tx({CTxIn()}, {CTxOut(kReward + 4, kAnybody)}), first,
                 Tx({CTxIn(first.GetHash(), 0), CTxIn(coin, 1)}, {CTxOut(26, kAnybody)})};
    CCoinsViewCache view(&coins);
    ASSERT_TRUE(Connect(view)) << state.GetRejectReason();
    EXPECT_EQ(view.GetBestBlock(), block.GetHash());
    // Fees are money that exists already: of the kReward + 4 minted, 4 came from the inputs, so
    // the total grows by kReward.
    EXPECT_EQ(connected.nMoneyTotal, parent.nMoneyTotal + kReward);
    EXPECT_EQ(connected.nMintedValue, kReward + 4);
    // The coinbase spends nothing and has no record, so vTxUndo[1] belongs to block.vtx[2].
    ASSERT_EQ(connected.undo.vTxUndo.size(), 2);
    // The height is kept when spending leaves nothing of a transaction, since its whole record
    // must then be rebuilt. Output 1 of `coin` leaves 30 and 40 unspent, so its undo is the bare
    // output.
    EXPECT_EQ(connected.undo.vTxUndo[1].vSpent[0].nHeight, 100) << "made in this block, and the last of its kind";
    EXPECT_EQ(connected.undo.vTxUndo[1].vSpent[1], CSpentOutputUndo{CTxOut(20, kAnybody)});
    const size_t nSize = SerialSizeOf(block.vtx[0], STREAM_DISK, 0);
    // The number of transactions comes right after the header; 3 takes one byte, so the coinbase
    // begins at 1.
    EXPECT_EQ(connected.vTxOffsets[0], 1);
    EXPECT_EQ(connected.vTxOffsets[1], 1 + nSize);
}

TEST_F(ConnectingABlock, CanBeTakenBack)
{
    block.vtx.push_back(Tx({CTxIn(coin, 0), CTxIn(coin, 1)}, {CTxOut(30, kAnybody)}));
    // Spends what the block itself has made, so undoing has to go from last to first: the output
    // of vtx[1] must be back before vtx[1] is taken off.
    block.vtx.push_back(Tx({CTxIn(block.vtx[1].GetHash(), 0)}, {CTxOut(30, {OP_RETURN})}));
    const CUnspentOutputs before = *coins.LookupCoins(coin);
    CCoinsViewCache view(&coins);
    ASSERT_TRUE(Connect(view)) << state.GetRejectReason();
    const CBlockIndex entry = EntryOf(block);

    // One record for two spending transactions. The next call uses the same view and must succeed,
    // so this mismatch has to be noticed before the coins are changed.
    CBlockUndo undo = connected.undo;
    undo.vTxUndo.pop_back();
    EXPECT_FALSE(DisconnectBlock(block, undo, entry, view)) << "of another block";
    ASSERT_TRUE(DisconnectBlock(block, connected.undo, entry, view));
    EXPECT_EQ(view.GetBestBlock(), hashParent);
    EXPECT_EQ(*view.LookupCoins(coin), before);
    for (const CTransaction& tx : block.vtx)
        EXPECT_FALSE(view.ContainsCoins(tx.GetHash()));
    EXPECT_TRUE(Connect(view)) << "and come again";

    // Coins that are not what the block has left.
    view.EditCoins(block.vtx[0].GetHash())->nHeight = 5;
    // With a flag to report to, a coinbase record of height 5 instead of 100 is reported but does
    // not stop the call.
    bool fClean = true;
    EXPECT_TRUE(DisconnectBlock(block, connected.undo, entry, view, &fClean));
    EXPECT_FALSE(fClean);
    EXPECT_TRUE(Connect(view));
    // The block spent output 0, yet it is there again, so undoing would restore an output that is
    // unspent. Without the flag this ends in failure.
    view.EditCoins(coin)->vout = {CTxOut(10, kAnybody)};
    EXPECT_FALSE(DisconnectBlock(block, connected.undo, entry, view));
}

TEST_F(ConnectingABlock, NamesTheRuleThatIsBroken)
{
    const CTxOut nothing(0, {});
    const auto coinbase = [](const CTxOut& txout) { return Tx({CTxIn()}, {txout}); };
    const CTransaction stake = Tx({CTxIn(coin, 0)}, {nothing, CTxOut(10, kAnybody)});
    constexpr CAmount kBudget = 4'536 * UNITS_PER_COIN; // of the cycle from height 288 on
    // Gives back the staked 10 with one coin of reward and nMore. At 387 nMore may be the whole
    // kBudget, at 388 not even 1.
    const auto paidStake = [&](CAmount nMore) {
        return Tx({CTxIn(coin, 0)}, {nothing, CTxOut(10 + UNITS_PER_COIN + nMore, kAnybody)});
    };
    // Each opcode counts as one signature check, and a block may have 40'000. With 39'985 the
    // coinbase is within that, but `dear` adds 16 and makes 40'001.
    const auto manySigOps = [](size_t n) { return CTxOut(0, CScript(std::vector<unsigned char>(n, OP_CHECKSIG))); };
    const auto spendDear =
        Tx({CTxIn(coin, 3, CScript() << std::span<const unsigned char>(dear))}, {CTxOut(1, kAnybody)});

    const struct
    {
        const char* what;
        int nHeight;
        std::vector<CTransaction> vtx;
        const char* reason; // null when it passes
        // Differs for the failing script, which leaves neither code nor reason in the state. Its
        // reason is an empty string, not null, so that the block is still expected to fail, with
        // the full score of 100.
        RejectCode code = REJECT_INVALID;
    } cases[] = {
        {"last mined block", 200, {block.vtx[0]}, nullptr},
        {"mined too late", 201, {block.vtx[0]}, "PoW-ended"},
        {"staked too early", 200, {coinbase(nothing), stake}, "PoS-early"},
        {"first staked block", 201, {coinbase(nothing), stake}, nullptr},
        {"as much as allowed", 100, {coinbase(CTxOut(kReward, kAnybody))}, nullptr},
        {"too much", 100, {coinbase(CTxOut(kReward + 1, kAnybody))}, "bad-cb-amount"},
        {"stake reward", 201, {coinbase(nothing), paidStake(0)}, nullptr},
        {"too much stake reward", 201, {coinbase(nothing), paidStake(1)}, "bad-cb-amount"},
        {"stake reward and a whole budget", 387, {coinbase(nothing), paidStake(kBudget)}, nullptr},
        {"more than the budget", 387, {coinbase(nothing), paidStake(kBudget + 1)}, "bad-cb-amount"},
        {"after the budget's time", 388, {coinbase(nothing), paidStake(1)}, "bad-cb-amount"},
        {"unknown coin", 100, {block.vtx[0], Tx({CTxIn(coin, 9)}, {nothing})}, "bad-txns-inputs-missingorspent"},
        {"spent twice",
         100,
         {block.vtx[0], Tx({CTxIn(coin, 0)}, {CTxOut(1, kAnybody)}), Tx({CTxIn(coin, 0)}, {CTxOut(2, kAnybody)})},
         "bad-txns-inputs-missingorspent"},
        {"money from nothing",
         100,
         {block.vtx[0], Tx({CTxIn(coin, 0)}, {CTxOut(11, kAnybody)})},
         "bad-txns-in-belowout"},
        {"bad script", 100, {block.vtx[0], Tx({CTxIn(coin, 2)}, {CTxOut(1, kAnybody)})}, "", REJECT_NONE},
        {"most signatures", 100, {coinbase(manySigOps(40'000))}, nullptr},
        {"too many signatures", 100, {coinbase(manySigOps(40'001))}, "bad-blk-sigops"},
        {"too many with a redeem script", 100, {coinbase(manySigOps(39'985)), spendDear}, "bad-blk-sigops"},
    };
    for (const auto& c : cases) {
        // EntryOf adds one to the parent's height.
        parent.nHeight = c.nHeight - 1;
        block.vtx = c.vtx;
        EXPECT_EQ(Connect(), c.reason == nullptr) << c.what << ": " << state.GetRejectReason();
        EXPECT_EQ(state.GetRejectReason(), c.reason ? c.reason : "") << c.what;
        EXPECT_EQ(state.GetRejectCode(), c.reason ? c.code : REJECT_NONE) << c.what;
        EXPECT_EQ(state.GetBanScore(), c.reason ? 100 : 0) << c.what;
    }
}

// Every signature here shares something with a valid one that was looked at ahead, or is valid for another coin.
TEST_F(ConnectingABlock, FindsFalseSignaturesWhetherOrNotItHasLookedAhead)
{
    CBasicKeyStore keys;
    CKey key;
    key.GenerateRandom(true);
    keys.AddKey(key);
    const CScript script = BuildScriptForDestination(key.DerivePubKey().GetID());
    CMutableTransaction gift;
    gift.vout = {CTxOut(10, script)};
    *coins.EditCoins(gift.GetHash()) = CUnspentOutputs(CTransaction(gift), 50);
    // Locked to another key hash. `stolen` is signed for `script` all the same, so its signature
    // is right for a coin that pays to `script` but not for this one.
    CMutableTransaction othersGift;
    othersGift.vout = {CTxOut(10, BuildScriptForDestination(CKeyID()))};
    *coins.EditCoins(othersGift.GetHash()) = CUnspentOutputs(CTransaction(othersGift), 50);
    // Signs as if the coin were locked by `script`, whichever transaction it comes from.
    // ASSERT_TRUE cannot be used in a lambda that returns a value.
    const auto Pay = [&](CAmount nValue, const CMutableTransaction& from) {
        CMutableTransaction tx;
        tx.vin.emplace_back(COutPoint(from.GetHash(), 0));
        tx.vout = {CTxOut(nValue, script)};
        EXPECT_TRUE(SignTxInput(keys, script, tx, 0, SIGHASH_ALL));
        return tx;
    };
    const CMutableTransaction valid = Pay(10, gift), other = Pay(9, gift), stolen = Pay(10, othersGift);
    CMutableTransaction sameSignature = other, sameDigestAndKey = valid;
    // `other` pays 9 and so has another digest, while signature and key are those of `valid`.
    // Remembering signatures without their digest would let this pass.
    sameSignature.vin[0].scriptSig = valid.vin[0].scriptSig;
    // The digest does not cover the scriptSig, so digest and key are those of `valid`, but the
    // signature was made for paying 9. Remembering without the signature would let this pass.
    sameDigestAndKey.vin[0].scriptSig = other.vin[0].scriptSig;

    const auto Accepts = [&](const CMutableTransaction& tx) {
        block.vtx.resize(1);
        block.vtx.emplace_back(tx);
        return Connect();
    };
    CScriptCheckQueue ahead(1);
    // The round without looking ahead comes first, while nothing has been handed to `ahead` yet.
    for (const bool fLookAhead : {false, true}) {
        if (fLookAhead) {
            // Bytes that are no block must not stop the queue, which has real blocks to take after
            // them.
            for (const size_t nBytes : {0, 1, 100, 1'000})
                ahead.LookAhead(std::vector<unsigned char>(nBytes, 0xff)); // no blocks
            // `valid` goes in last, so that its claim turning up tells that the others have had
            // their turn.
            for (const CMutableTransaction& tx : {sameSignature, sameDigestAndKey, stolen, valid}) {
                block.vtx.resize(1);
                block.vtx.emplace_back(tx);
                CDataStream stream(STREAM_DISK, 0);
                stream << block;
                ahead.LookAhead({stream.begin(), stream.end()});
            }
            const CTransaction last(valid);
            // The work may go on after LookAhead has returned, hence the polling. Nothing limits
            // the wait: the test hangs if the claim is not recorded.
            while (!CCheckedSignatures::Shared().Contains(CInputClaim{last, 0, script}))
                std::this_thread::yield();
        }
        EXPECT_FALSE(Accepts(sameSignature)) << fLookAhead;
        EXPECT_FALSE(Accepts(sameDigestAndKey)) << fLookAhead;
        EXPECT_FALSE(Accepts(stolen)) << fLookAhead;
        EXPECT_TRUE(Accepts(valid)) << fLookAhead;
    }
}

// Inputs of many kinds, most of them nearly good, with keys and signatures of all forms.
TEST_F(ConnectingABlock, JudgesAnyInputAlikeWhetherOrNotItHasLookedAhead)
{
    using Bytes = std::vector<unsigned char>;
    // Returns a copy, since the array may be a temporary. A thing listed twice is drawn twice as
    // often.
    const auto oneOf = [](const auto& things) { return things[FastRandom() % std::size(things)]; };
    // Makes a coin of 10 with an id of its own. Lock times are nRound, below 500, or 1'000 +
    // nRound, so they do not meet.
    const auto addCoin = [&](const CScript& script, uint32_t nLockTime) {
        CMutableTransaction from;
        from.vout = {CTxOut(10, script)};
        from.nLockTime = nLockTime; // so that it is another one each time
        *coins.EditCoins(from.GetHash()) = CUnspentOutputs(CTransaction(from), 50);
        return from.GetHash();
    };
    // The same signature with the other S, which the chain accepts too.
    const auto turnS = [](Bytes& signature) {
        // In DER a tag, the total length, another tag and R's length come before R, and one more
        // tag before the length of S. With 33 bytes of R that length is at 38.
        const size_t nSizePlace = 5 + signature[3];
        uint256 s;
        // The signature has the highest byte first, uint256 the lowest.
        std::reverse_copy(signature.begin() + nSizePlace + 1, signature.end(), s.begin());
        s = uint256("fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141") - s;
        signature.resize(nSizePlace + 2, 0);
        signature.insert(signature.end(), std::reverse_iterator(s.end()), std::reverse_iterator(s.begin()));
        signature[nSizePlace] = 33;
        signature[1] = static_cast<unsigned char>(signature.size() - 2);
    };

    CKey key;
    CScriptCheckQueue ahead(1);
    size_t nGood = 0, nBad = 0, nKnown = 0;
    for (uint32_t nRound = 0; nRound < 500; ++nRound) {
        key.GenerateRandom(FastRandom() % 2 == 0);
        const CPubKey pubkey = key.DerivePubKey();
        Bytes keyBytes(pubkey.begin(), pubkey.end());
        // An even last byte gives 6, an odd one 7. The scripts below are built from these changed
        // bytes, so key and script still agree.
        if (!key.IsCompressed() && FastRandom() % 2 == 0)
            keyBytes[0] = static_cast<unsigned char>(6 + keyBytes.back() % 2); // the hybrid form
        const CScript toHash = BuildScriptForDestination(CPubKey(keyBytes).GetID());
        const CScript toKey = CScript() << keyBytes << OP_CHECKSIG;
        const CScript toAnyKey{OP_NOP1, OP_CHECKSIG}, toNobody = BuildScriptForDestination(CKeyID());
        // `code` is what gets signed, `spent` what the coin holds. In three of five draws they are
        // the same, in one the coin holds the hash of `code`, and in one it asks for something
        // else.
        const CScript code = oneOf(std::array{toHash, toHash, toKey, toKey, toAnyKey});
        const CScript spent = oneOf(std::array{code, code, code, PayToHashOf(code), toNobody});

        // Stakes are allowed from height 201 on, so the outputs here and the parent's height
        // further down depend on the same draw.
        const bool fStake = FastRandom() % 2 == 0;
        CMutableTransaction tx;
        tx.vin.emplace_back(addCoin(spent, nRound), 0);
        if (fStake)
            tx.vout = {CTxOut(0, {}), CTxOut(10, oneOf(std::array{spent, toKey}))};
        else
            tx.vout.resize(FastRandom() % 2, CTxOut(10, kAnybody)); // SIGHASH_SINGLE may have nothing to sign
        // The digest uses the same type byte that is appended to the signature, so that unusual
        // types get a matching signature too.
        const auto nHashType = oneOf(std::array<unsigned char, 8>{1, 1, 2, 3, 0x81, 0x83, 0, 0x44});
        Bytes signature;
        // Inputs and outputs have to be complete here. What is filled in later is the scriptSig,
        // which the digest does not cover.
        ASSERT_TRUE(key.SignDer(ComputeSigningDigest(code, CTransaction(tx), 0, nHashType), signature));
        // Five draws in eight leave the signature alone. Changes come before the type byte is
        // appended, as turnS takes the end of the signature for the end of S.
        switch (FastRandom() % 8) {
        case 0:
            // R begins at byte 4, so this changes its value and leaves the lengths right.
            signature[8] ^= 1;
            break;
        case 1:
            signature.push_back(0); // no strict form
            break;
        case 2:
            turnS(signature);
            break;
        default:
            break;
        }
        signature.push_back(nHashType);
        CScript& scriptSig = tx.vin[0].scriptSig;
        // With its type byte the signature stays below 76 bytes, so its size alone can be the push
        // opcode. OP_PUSHDATA1 pushes the same data with one byte more.
        if (FastRandom() % 8 == 0) // not the shortest way
            scriptSig = {OP_PUSHDATA1, static_cast<unsigned char>(signature.size())};
        else
            scriptSig = {static_cast<unsigned char>(signature.size())};
        scriptSig.insert(scriptSig.end(), signature.begin(), signature.end());
        // toKey holds the key itself. Where it is pushed all the same, OP_CHECKSIG finds the key
        // in the place of the signature, and the input is bad.
        if (code != toKey || FastRandom() % 8 == 0)
            scriptSig << keyBytes;
        // The redeem script is taken from the top of the stack, so it has to be pushed last.
        if (spent.IsP2SH())
            scriptSig << std::span<const unsigned char>(code);

        // Last, a payment that tells when the block has been looked at.
        CBasicKeyStore keys;
        keys.AddKey(key);
        const CScript toMark = BuildScriptForDestination(pubkey.GetID());
        CMutableTransaction mark;
        mark.vin.emplace_back(addCoin(toMark, 1'000 + nRound), 0);
        mark.vout = {CTxOut(10, kAnybody)};
        ASSERT_TRUE(SignTxInput(keys, toMark, mark, 0, SIGHASH_ALL));
        parent.nHeight = fStake ? 200 : 99;
        block.vtx = {Tx({CTxIn()}, {CTxOut(0, {})}), CTransaction(tx), CTransaction(mark)};

        // The verdict before this block is handed to `ahead`; the one after the wait has to be the
        // same.
        const bool fGood = Connect();
        CDataStream stream(STREAM_DISK, 0);
        stream << block;
        ahead.LookAhead({stream.begin(), stream.end()});
        // The mark is valid and stands last in the block, so its claim tells that the input before
        // it has been looked at.
        while (!CCheckedSignatures::Shared().Contains(CInputClaim{block.vtx[2], 0, toMark}))
            std::this_thread::yield();
        ASSERT_EQ(Connect(), fGood) << block.ToText() << spent.ToText();
        EXPECT_TRUE(ahead.BeginTurnOf(block));
        ++(fGood ? nGood : nBad);
        nKnown += CCheckedSignatures::Shared().Contains(CInputClaim{block.vtx[1], 0, spent});
    }
    // Equal verdicts prove little if nearly all blocks are good, or bad, or no tested input gets
    // into the shared set. These bounds on the 500 rounds rule that out.
    EXPECT_GT(nGood, 100U);
    EXPECT_GT(nBad, 100U);
    EXPECT_GT(nKnown, 20U);
}

// On the main network, whoever stakes gets the fees only from a height on. Elsewhere always.
TEST_F(ConnectingABlock, GivesStakersTheFeesFromAHeightOn)
{
    const CTxOut nothing(0, {});
    const CAmount nReward = 6 * UNITS_PER_COIN;
    // The last transaction takes 20 and gives 15, a fee of 5. The stake claims just that above
    // nReward, so the verdict tells whether the fee is its own.
    block.vtx = {Tx({CTxIn()}, {nothing}), Tx({CTxIn(coin, 0)}, {nothing, CTxOut(10 + nReward + 5, kAnybody)}),
                 Tx({CTxIn(coin, 1)}, {CTxOut(15, kAnybody)})};
    const struct
    {
        NetworkId network;
        int nParentHeight;
        bool fGood;
    } cases[] = {{NET_MAIN, 259'999, false}, {NET_MAIN, 260'000, true}, {NET_TESTNET, 259'999, true}};
    // The block comes one above its parent: on the main network the fee is refused at 260'000 and
    // granted at 260'001.
    for (const auto& c : cases) {
        SelectNetworkParams(c.network);
        parent.nHeight = c.nParentHeight;
        EXPECT_EQ(Connect(), c.fGood) << c.nParentHeight;
        EXPECT_EQ(state.GetRejectReason(), c.fGood ? "" : "bad-cb-amount");
    }
    SelectNetworkParams(NET_REGTEST);
}

TEST_F(ConnectingABlock, RefusesAnIdThatIsThereAlready)
{
    CCoinsViewCache view(&coins);
    ASSERT_TRUE(Connect(view));
    // Moves the view back to the parent but leaves the coins, so the block fits again while its
    // coinbase still has an unspent output.
    view.SetBestBlockHash(hashParent);
    EXPECT_FALSE(Connect(view));
    EXPECT_EQ(state.GetRejectReason(), "bad-txns-BIP30");
    // This was the coinbase's single output.
    view.EditCoins(block.vtx[0].GetHash())->SpendIndex(0);
    EXPECT_TRUE(Connect(view)) << "nothing is left of the first one";
}

// Random blocks over coins that are flushed now and then, forwards and back again.
TEST_F(ConnectingABlock, LeavesTheCoinsOfAnyBlockAsTheyWere)
{
    constexpr int kBlocks = 60;
    CCoinsViewCache top(&coins);
    std::vector<uint256> vTxids{coin};
    // A wholly spent record may still be in the cache or be gone after a flush, so both are shown
    // as an empty one.
    const auto show = [&] {
        std::vector<CUnspentOutputs> vShown;
        for (const uint256& txid : vTxids) {
            const CUnspentOutputs* pCoins = top.LookupCoins(txid);
            vShown.push_back(pCoins && !pCoins->IsPruned() ? *pCoins : CUnspentOutputs());
        }
        return vShown;
    };
    const auto someTx = [&](const CCoinsViewCache& view, uint32_t nLockTime) {
        CMutableTransaction tx;
        tx.nLockTime = nLockTime;
        for (int nTries = 0; nTries < 10; ++nTries) {
            const uint256& txid = vTxids[FastRandom() % vTxids.size()];
            const COutPoint out(txid, FastRandom() % 4);
            const CUnspentOutputs* pCoins = view.LookupCoins(txid);
            // Coinbase outputs may not be mature. The outputs of 30 and 40 are left out because an
            // empty scriptSig does not spend them.
            if (pCoins && !pCoins->fFromCoinBase && pCoins->IsAvailable(out.n) && pCoins->vout[out.n].nValue < 30 &&
                std::ranges::none_of(tx.vin, [&](const CTxIn& txin) { return txin.prevout == out; }))
                tx.vin.emplace_back(out);
        }
        for (uint32_t n = 1 + FastRandom() % 4; n > 0; --n)
            tx.vout.emplace_back(1, FastRandom() % 4 == 0 ? CScript{OP_RETURN} : kAnybody);
        // Each output is worth 1 and each input at least 1, so no more outputs than inputs means
        // enough money: two inputs keep two of four outputs. Without inputs the caller drops the
        // transaction.
        tx.vout.resize(std::min(tx.vout.size(), tx.vin.size()));
        return CTransaction(tx);
    };

    struct Step
    {
        CBlock block;
        CBlockUndo undo;
        CBlockIndex entry;
        uint256 hash;
        std::vector<CUnspentOutputs> vBefore;
    };
    // Each entry points to the one before it and to the hash in its own step. A deque that changes
    // at its end leaves the other steps where they are; a vector might move them.
    std::deque<Step> steps;
    CBlockIndex* pParent = &parent;
    for (int nHeight = 100; nHeight < 100 + kBlocks; ++nHeight) {
        Step& step = steps.emplace_back();
        step.vBefore = show();
        step.block.hashPrevBlock = pParent->GetBlockHash();
        // The height, 100 to 159, is the one byte of the scriptSig, so no two coinbases have the
        // same id.
        step.block.vtx = {
            Tx({CTxIn(COutPoint(), CScript(std::vector<unsigned char>(1, nHeight)))}, {CTxOut(1, kAnybody)})};
        {
            // Transactions are tried out on a view that is dropped, so ConnectBlock meets `top`
            // without them.
            CCoinsViewCache scratch(&top);
            // Later transactions may spend what earlier ones of the block make.
            for (uint32_t n = FastRandom() % 5; n > 0; --n) {
                const CTransaction tx = someTx(scratch, n);
                if (tx.vin.empty())
                    continue;
                ApplyTxToCoins(tx, scratch, nHeight);
                step.block.vtx.push_back(tx);
                vTxids.push_back(tx.GetHash());
            }
        }
        vTxids.push_back(step.block.vtx[0].GetHash());
        step.entry = CBlockIndex(step.block);
        step.entry.pprev = pParent;
        step.entry.nHeight = nHeight;
        step.entry.pBlockHash = &(step.hash = step.block.GetHash());
        pParent = &step.entry;
        CConnectedBlock result;
        ASSERT_TRUE(ConnectBlock(step.block, state, step.entry, top, queue, true, result)) << state.GetRejectReason();
        step.undo = std::move(result.undo);
        // After a flush, later steps have to find coins in the view below and not just in the
        // cache.
        if (FastRandom() % 4 == 0)
            top.Flush();
    }
    // From the last block to the first, as undo data fits the coins that its own block has left.
    for (; !steps.empty(); steps.pop_back()) {
        const Step& step = steps.back();
        ASSERT_TRUE(DisconnectBlock(step.block, step.undo, step.entry, top));
        std::vector<CUnspentOutputs> vAfter = show();
        // Ids are added at the end of vTxids, so cutting the tail leaves those that were known
        // before this block, in the same order.
        vAfter.resize(step.vBefore.size());
        ASSERT_EQ(vAfter, step.vBefore) << step.entry.nHeight;
        if (FastRandom() % 4 == 0)
            top.Flush();
    }
}

// A few coinbases and what can follow from them come again and again, also when coinbases must tell their height. A
// book of all unspent outputs says which blocks are good, and what they leave, forwards and back again.
TEST_F(ConnectingABlock, JudgesRepeatedIdsAsABookOfAllOutputsDoes)
{
    SelectNetworkParams(NET_UNITTEST);
    // The parameters outlast the test, so the old value is kept to be put back.
    const int nMajorityBefore = Params().GetUpgradeEnforceMajority();
    GetModifiableParams().SetUpgradeEnforceMajority(0);
    const int nGap = Params().GetCoinbaseMaturity(); // between two blocks, so that every coinbase can be spent
    // All outputs are worth 0, so no block here can fail for its amounts.
    const auto someOutputs = [] {
        std::vector<CTxOut> vout(1 + FastRandom() % 2, CTxOut(0, kAnybody));
        if (FastRandom() % 8 == 0)
            vout.back().scriptPubKey = CScript{OP_RETURN};
        return vout;
    };
    std::vector<CTransaction> pool;
    std::vector<COutPoint> vOutputs;
    constexpr uint32_t kCoinbases = 4;
    // After four coinbases, each transaction spends one or two outputs from earlier in the pool,
    // so all go back to coinbases. When a coinbase comes again, those that follow from it can too,
    // with the same ids.
    for (uint32_t i = 0; i < 24; ++i) {
        std::vector<CTxIn> vin{CTxIn(COutPoint(), CScript(std::vector<unsigned char>(2, static_cast<uint8_t>(i))))};
        if (i >= kCoinbases) {
            vin = {CTxIn(vOutputs[FastRandom() % vOutputs.size()])};
            const COutPoint& other = vOutputs[FastRandom() % vOutputs.size()];
            // The same input twice would make the transaction bad for a reason other than a
            // repeated id.
            if (FastRandom() % 4 == 0 && other != vin[0].prevout)
                vin.emplace_back(other);
        }
        const CTransaction& tx = pool.emplace_back(Tx(vin, someOutputs()));
        for (uint32_t n = 0; n < tx.vout.size(); ++n)
            vOutputs.emplace_back(tx.GetHash(), n);
    }

    using Book = std::map<COutPoint, int>; // the height of each unspent output
    const auto inputsAreIn = [](const Book& book, const CTransaction& tx) {
        return std::ranges::all_of(tx.vin, [&](const CTxIn& txin) { return book.contains(txin.prevout); });
    };
    const auto isInUse = [](const Book& book, const CTransaction& tx) {
        // Outpoints are ordered by hash, then by number, so the first one from output 0 on has
        // this hash if any output of the id is unspent.
        const auto first = book.lower_bound(COutPoint(tx.GetHash(), 0));
        return first != book.end() && first->first.hash == tx.GetHash();
    };
    // A coinbase's empty outpoint is not in the book, so erasing it does nothing. Outputs with
    // OP_RETURN are not entered.
    const auto apply = [](Book& book, const CTransaction& tx, int nHeight) {
        for (const CTxIn& txin : tx.vin)
            book.erase(txin.prevout);
        for (uint32_t n = 0; n < tx.vout.size(); ++n)
            if (tx.vout[n].scriptPubKey == kAnybody)
                book[COutPoint(tx.GetHash(), n)] = nHeight;
    };

    struct Step
    {
        CBlock block;
        CBlockUndo undo;
        CBlockIndex entry;
        uint256 hash;
        Book bookBefore;
    };
    std::deque<Step> steps;
    Book book;
    parent.nHeight = 0;
    CCoinsViewDB database({}, 1 << 20, true);
    CCoinsViewCache top(&database);
    top.SetBestBlockHash(hashParent);
    size_t nRefused = 0, nRepeated = 0;
    std::set<uint256> seen;
    for (int nRound = 0; nRound < 20'000; ++nRound) {
        // Blocks come at nGap, 2 * nGap and so on, which makes a coinbase mature for the very next
        // block.
        const int nHeight = static_cast<int>(steps.size() + 1) * nGap;
        // Blocks here are mined, so above the last mined height the way leads back; otherwise one
        // draw in three does.
        if (!steps.empty() && (nHeight > Params().GetLastPowHeight() || FastRandom() % 3 == 0)) {
            const Step& last = steps.back();
            CCoinsViewCache view(&top);
            ASSERT_TRUE(DisconnectBlock(last.block, last.undo, last.entry, view));
            ASSERT_TRUE(view.Flush());
            book = last.bookBefore;
            steps.pop_back();
        } else {
            Step step;
            step.bookBefore = book;
            CBlockIndex& entryBefore = steps.empty() ? parent : steps.back().entry;
            step.block.hashPrevBlock = entryBefore.GetBlockHash();
            // The same transactions may follow the same parent again; the nonce makes it another
            // block.
            step.block.nNonce = static_cast<uint32_t>(nRound);
            step.block.vtx = {pool[FastRandom() % kCoinbases]};
            Book bookAfter = book;
            bool fGood = !isInUse(book, step.block.vtx[0]);
            apply(bookAfter, step.block.vtx[0], nHeight);
            for (int nTries = 0; nTries < 12; ++nTries) {
                const CTransaction& tx = pool[kCoinbases + FastRandom() % (pool.size() - kCoinbases)];
                const bool fYoung = std::ranges::any_of(
                    tx.vin, [&](const CTxIn& txin) { return txin.prevout.hash == step.block.vtx[0].GetHash(); });
                // This block's own coinbase is not mature yet. Outputs of its other transactions
                // can be spent at once, so bookAfter is asked.
                if (fYoung || !inputsAreIn(bookAfter, tx))
                    continue;
                // Asks the book as it was before the block: an id with an output left there is in
                // use, even if this block spends that output first.
                fGood = fGood && !isInUse(book, tx);
                apply(bookAfter, tx, nHeight);
                step.block.vtx.push_back(tx);
            }
            step.entry = CBlockIndex(step.block);
            step.entry.pprev = &entryBefore;
            step.entry.nHeight = nHeight;
            Step& stored = steps.emplace_back(std::move(step));
            // Set after the move, since a pointer into the local step would not outlive it.
            stored.entry.pBlockHash = &(stored.hash = stored.block.GetHash());

            CCoinsViewCache view(&top);
            connected = {};
            state = {};
            ASSERT_EQ(ConnectBlock(stored.block, state, stored.entry, view, queue, true, connected), fGood)
                << state.GetRejectReason();
            if (fGood) {
                ASSERT_TRUE(view.Flush());
                stored.undo = connected.undo;
                book = std::move(bookAfter);
                // `seen` also keeps ids from blocks taken back since, so their return counts as a
                // repeat.
                for (const CTransaction& tx : stored.block.vtx)
                    nRepeated += !seen.insert(tx.GetHash()).second;
            } else {
                // Everything else about the block is in order, so this has to be the reason. The
                // view is dropped, and `top` stays as it was.
                ASSERT_EQ(state.GetRejectReason(), "bad-txns-BIP30");
                ++nRefused;
                steps.pop_back();
            }
        }
        if (FastRandom() % 8 == 0) {
            ASSERT_TRUE(top.Flush());
        }
        // Read back from the coins after each round, also a refused one. Heights count too: a
        // repeated id must show the height of its latest coming.
        Book shown;
        for (const CTransaction& tx : pool)
            if (const CUnspentOutputs* pCoins = top.LookupCoins(tx.GetHash()))
                for (uint32_t n = 0; n < pCoins->vout.size(); ++n)
                    if (pCoins->IsAvailable(n))
                        shown[COutPoint(tx.GetHash(), n)] = pCoins->nHeight;
        ASSERT_EQ(shown, book) << nRound;
    }
    // Without many refusals and many allowed repeats the comparison would have tested little.
    EXPECT_GT(nRefused, 100U);
    EXPECT_GT(nRepeated, 100U);
    // Done before the network changes, so that the value goes back where it was read.
    GetModifiableParams().SetUpgradeEnforceMajority(nMajorityBefore);
    SelectNetworkParams(NET_REGTEST);
}

} // namespace
