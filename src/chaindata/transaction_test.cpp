/*
 * Pins the transaction types to fixed bytes, ids and texts, so that a changed format shows up even
 * where reading and writing still agree with each other. One handwritten transaction serves both
 * the byte test and the text test. The other tests mostly build a CMutableTransaction, change one
 * property at a time and turn it into a CTransaction, since the questions about its kind, sum and
 * size are asked of the finished form.
 */
#include "chaindata/transaction.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

#include <limits>
#include <type_traits>

namespace {

// Two inputs and two outputs, written by hand. Its ids were computed outside this program.
const std::string kTxHex = "02000000"
                           "02"
                           "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f"
                           "05000000"
                           "025152"
                           "feffffff"
                           "ffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffff"
                           "00000000"
                           "00"
                           "ffffffff"
                           "02"
                           "00e1f50500000000"
                           "1976a914abababababababababababababababababababab88ac"
                           "ffffffffffffff7f"
                           "00"
                           "e8030000";
// The text of a hash starts with its highest byte and the stream with its lowest, so this is the
// first input's hash from the hex above, read backwards.
const uint256 kHashA("1f1e1d1c1b1a191817161514131211100f0e0d0c0b0a09080706050403020100");

CScript Script(unsigned char opcode)
{
    return {opcode};
}

// A coin that is staked and pays to three scripts.
CMutableTransaction Coinstake()
{
    CMutableTransaction tx;
    // IsStakeTx() needs all of this: a first input that is not null, and at least two outputs of
    // which the first has value 0 and no script.
    tx.vin.emplace_back(kHashA, 0);
    tx.vout = {{0, {}}, {5, Script(OP_1)}, {6, Script(OP_2)}};
    return tx;
}

// Its id would go stale if a field were written. As a whole it is assigned, and moved without copying its lists.
template<typename Field>
constexpr bool kIsReadOnly = !std::is_assignable_v<Field&, Field> && !std::is_constructible_v<Field, Field>;
// CTxField keeps its copy and move operations private and has CTransaction as a friend. So both
// traits are false for a lone field, while the next assertion can hold for the whole.
static_assert(kIsReadOnly<decltype(CTransaction::vin)> && kIsReadOnly<decltype(CTransaction::nLockTime)>);
static_assert(std::is_copy_assignable_v<CTransaction> && std::is_nothrow_move_constructible_v<CTransaction>);

} // namespace

TEST(Transaction, HasTheBytesAndTheIdThatPeersExpect)
{
    const auto tx = FromHex<CTransaction>(kTxHex);
    EXPECT_EQ(tx.nVersion, 2);
    // The second input has index 0 and a hash of all ones, so its prevout is not null. Its
    // sequence is left to the default, FINAL_SEQUENCE.
    EXPECT_EQ(tx.vin, (std::vector<CTxIn>{CTxIn(kHashA, 5, {OP_1, OP_2}, 0xfffffffe), CTxIn(~uint256(), 0)}));
    ASSERT_EQ(tx.vout.size(), 2U);
    EXPECT_EQ(tx.vout[0].nValue, UNITS_PER_COIN);
    EXPECT_TRUE(tx.vout[0].scriptPubKey.IsKeyHashPayment());
    EXPECT_EQ(tx.vout[1], CTxOut(std::numeric_limits<CAmount>::max(), {}));
    EXPECT_EQ(tx.nLockTime, 1000U);

    const char* const id = "3916d58aae544784db729e4096e39578838fac9a24addb572607292ea1335fee";
    EXPECT_EQ(tx.GetHash().ToText(), id);
    CMutableTransaction editable(tx);
    EXPECT_EQ(editable.GetHash().ToText(), id);
    EXPECT_EQ(HexOf(tx), kTxHex);
    EXPECT_EQ(HexOf(editable), kTxHex);
    // The mutable form stores no id, so the edit shows at the next GetHash(), and the finished
    // copy must arrive at the same one.
    editable.nLockTime = 0;
    EXPECT_EQ(CTransaction(editable).GetHash(), editable.GetHash());
    // The move may leave `editable` without its lists, so this has to be its last use.
    EXPECT_EQ(CTransaction(std::move(editable)).vin, tx.vin);

    EXPECT_EQ(tx.vout[0].GetHash().ToText(), "de3b021d27dde3a0e13b2b8fe1c09db54e2aaffc6648cc9cf93ae30b30c43f33");
    EXPECT_EQ(tx.vin[0].prevout.HashKey().ToText(), "5071df2b28ad36cc0e01efa864e3c19ade41181f9b255771a8b4a931b2a7de2e");
}

TEST(OutPoint, OrdersByNumberAndNotByStoredBytes)
{
    const uint256 small("00000000000000000000000000000000000000000000000000000000000000ff");
    const uint256 large("0100000000000000000000000000000000000000000000000000000000000000");
    // Stored lowest byte first, `small` begins with ff and `large` with 00, so comparing raw bytes
    // would turn the order round. The indexes 9 and 0 do not matter while the hashes differ.
    EXPECT_LT(COutPoint(small, 9), COutPoint(large, 0));
    // The index is unsigned. As a signed number 0xffffffff would be -1 and sort before 1.
    EXPECT_LT(COutPoint(small, 1), COutPoint(small, 0xffffffff));
}

TEST(Transaction, TellsCoinbasesFromCoinstakes)
{
    CMutableTransaction coinbase;
    coinbase.vin.resize(1);
    // With the outputs of a coinstake, only the null prevout of the first input keeps IsStakeTx()
    // false.
    coinbase.vout = Coinstake().vout;
    EXPECT_TRUE(CTransaction(coinbase).IsCoinbaseTx());
    EXPECT_FALSE(CTransaction(coinbase).IsStakeTx());
    coinbase.vin.resize(2);
    EXPECT_FALSE(CTransaction(coinbase).IsCoinbaseTx()) << "two inputs";
    // A null prevout needs both the zero hash and NULL_INDEX. Index 0 makes it an ordinary
    // reference.
    coinbase.vin = {CTxIn(uint256(), 0)};
    EXPECT_FALSE(CTransaction(coinbase).IsCoinbaseTx()) << "the first output of the transaction zero";

    CMutableTransaction coinstake = Coinstake();
    EXPECT_TRUE(CTransaction(coinstake).IsStakeTx());
    coinstake.vout[0].nValue = 1;
    EXPECT_FALSE(CTransaction(coinstake).IsStakeTx()) << "the first output has a value";
    coinstake.vout = {CTxOut(0, {})};
    EXPECT_FALSE(CTransaction(coinstake).IsStakeTx()) << "one output";
    // With no inputs the check has to stop before it looks at vin[0].
    EXPECT_FALSE(CTransaction().IsStakeTx());
}

TEST(OutPoint, KnowsTheMasternodesPartOfAStakeReward)
{
    CMutableTransaction tx = Coinstake();
    // The hash is zero and not the id of `tx`, yet the answer is true: the caller has to know that
    // the outpoint belongs to this transaction.
    EXPECT_TRUE(COutPoint(uint256(), 2).IsStakeMasternodeReward(CTransaction(tx)));
    EXPECT_FALSE(COutPoint(uint256(), 1).IsStakeMasternodeReward(CTransaction(tx)));
    // The outputs are 0 to 2, so index 3 lies past the end and must give false.
    EXPECT_FALSE(COutPoint(uint256(), 3).IsStakeMasternodeReward(CTransaction(tx)));
    tx.vout[2].scriptPubKey = tx.vout[1].scriptPubKey;
    EXPECT_FALSE(COutPoint(uint256(), 2).IsStakeMasternodeReward(CTransaction(tx))) << "all to the staker";
}

TEST(Transaction, NeverSumsToAWrongAmount)
{
    const CAmount nMax = std::numeric_limits<CAmount>::max();
    // -1 and 5 add up to a plausible 4, so checking the total alone would miss the negative value.
    // The largest int64_t plus 0 still passes, and plus 1 it throws.
    const struct
    {
        std::vector<CAmount> values;
        std::string result;
    } cases[] = {
        {{}, "0"},
        {{1, 2, 3}, "6"},
        {{nMax, 0}, std::to_string(nMax)},
        {{nMax, 1}, "CTransaction::GetValueOut() : value out of range : wraps the int64_t boundary"},
        {{-1, 5}, "CTransaction::GetValueOut() : value out of range : less than 0"},
    };
    for (const auto& [values, expected] : cases) {
        CMutableTransaction tx;
        for (const CAmount nValue : values)
            tx.vout.emplace_back(nValue, CScript());
        // Takes either the sum or the text of the exception, so that one comparison covers both
        // outcomes and a missing throw shows as a mismatch.
        std::string result;
        try {
            result = std::to_string(CTransaction(tx).GetValueOut());
        } catch (const std::runtime_error& e) {
            result = e.what();
        }
        EXPECT_EQ(result, expected);
    }
}

TEST(Transaction, DoesNotChargePriorityForSigning)
{
    // An input takes off 41 bytes (36 prevout, 1 script length, 4 sequence) and its script up to
    // 110: 1000 - 41 - 110 = 849. Nothing comes off unless something remains, so 151 stays 151 and
    // 152 becomes 1. Size 0 is measured as 51 bytes, which leaves 10.
    const struct
    {
        size_t nScriptSize, nBytes, nModified;
    } cases[] = {{200, 1000, 849}, {0, 1000, 959}, {110, 151, 151}, {110, 152, 1}, {0, 0, 10}};
    for (const auto& [nScriptSize, nBytes, nModified] : cases) {
        CMutableTransaction tx;
        tx.vin.emplace_back(COutPoint(), CScript(std::vector<unsigned char>(nScriptSize)));
        EXPECT_EQ(CTransaction(tx).ModifiedSize(nBytes), nModified) << nScriptSize << " " << nBytes;
    }
    // Without inputs nothing comes off the 10 bytes, so this is 25 / 10.
    EXPECT_EQ(CTransaction().PriorityPerSize(25, 10), 2.5);
}

TEST(Transaction, ReadsAsText)
{
    // The sequence is printed only when it is not final, so the second input shows none. The key
    // hash script is cut after 30 characters.
    const std::string lines =
        "    CTxIn(COutPoint(1f1e1d1c1b1a191817161514131211100f0e0d0c0b0a09080706050403020100, 5), scriptSig=1 2, "
        "nSequence=4294967294)\n"
        "    CTxIn(COutPoint(ffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffff, 0), scriptSig=)\n"
        "    CTxOut(nValue=1.00000000, scriptPubKey=OP_DUP OP_HASH160 abababababab)\n"
        "    CTxOut(nValue=92233720368.54775807, scriptPubKey=)\n";
    const auto tx = FromHex<CTransaction>(kTxHex);
    EXPECT_EQ(tx.ToText(), "CTransaction(hash=3916d58aae, ver=2, vin.size=2, vout.size=2, nLockTime=1000)\n" + lines);
    EXPECT_EQ(CMutableTransaction(tx).ToText(),
              "CMutableTransaction(ver=2, vin.size=2, vout.size=2, nLockTime=1000)\n" + lines);
    // A null prevout has its script printed as plain hex. These bytes end in a push opcode, 4c,
    // with no length behind it, so they would not read as a whole script.
    EXPECT_EQ(CTxIn(COutPoint(), {0x51, 0x4c}).ToText(),
              "CTxIn(COutPoint(" + std::string(64, '0') + ", 4294967295), coinbase 514c)");
}
