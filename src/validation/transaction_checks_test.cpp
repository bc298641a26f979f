/*
 * Tests the transaction rules at their edges. Most cases take a plain payment that passes, change
 * it in one way and compare the outcome with a table. A change must not break an earlier rule than
 * the one it names, or that rule would answer instead. For the functions that need spent outputs,
 * the fixture keeps a view of coins, which Spend fills while it builds the transaction that spends
 * them.
 */
#include "chaindata/chain_params.h"
#include "chaindata/transaction.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "script/hash160.h"
#include "script/standard.h"
#include "validation/transaction_checks.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// Zero bytes read as OP_0, which is a push. So a script of them passes the push-only rule, and its
// length alone decides.
CScript Bytes(size_t nSize, unsigned char byte = 0)
{
    return CScript(std::vector<unsigned char>(nSize, byte));
}

// The script has 25 bytes: four opcodes, the length of the hash and its 20 bytes. With 8 for the
// value and 1 for the script's length, the output takes the 34 bytes that the dust case reckons
// with.
const CScript kPayToKeyHash = CScript() << OP_DUP << OP_HASH160 << std::vector<unsigned char>(20) << OP_EQUALVERIFY
                                        << OP_CHECKSIG;
const CScript kData = CScript() << OP_RETURN << std::vector<unsigned char>(20);

CMutableTransaction Payment()
{
    CMutableTransaction tx;
    tx.vin.emplace_back(uint256(1), 0);
    tx.vout.emplace_back(UNITS_PER_COIN, kPayToKeyHash);
    return tx;
}

CMutableTransaction Coinbase(size_t nScriptSize)
{
    CMutableTransaction tx = Payment();
    // The null prevout of its single input is what makes this a coinbase.
    tx.vin[0].prevout = {};
    tx.vin[0].scriptSig = Bytes(nScriptSize);
    return tx;
}

using Change = std::function<void(CMutableTransaction&)>;

// Works on a copy and builds the final transaction only after the change.
CTransaction Changed(CMutableTransaction tx, const Change& change)
{
    change(tx);
    return CTransaction(tx);
}

TEST(TransactionChecks, NameTheRuleThatIsBroken)
{
    // The greatest amount comes from the network's parameters, so these must be selected before it
    // is read.
    SelectNetworkParams(NET_MAIN);
    const CAmount nMaxMoney = Params().GetMaxMoney();
    const auto sized = [](size_t nSize) {
        return [nSize](CMutableTransaction& tx) {
            // The length of so long a script takes 5 bytes in place of 1.
            tx.vout[0].scriptPubKey.clear();
            const size_t nOther = SerialSizeOf(tx, STREAM_NETWORK, 0) + 4;
            tx.vout[0].scriptPubKey = Bytes(nSize - nOther);
        };
    };
    // An empty output in front of the payment makes it a stake transaction, in which that output
    // is allowed.
    const auto stake = [](CMutableTransaction& tx) { tx.vout.insert(tx.vout.begin(), CTxOut(0, {})); };

    // The input that is spent twice has another between its two places, so comparing neighbours
    // without sorting would miss it. In the case of the sum, each output alone is in range, but
    // one coin and the maximum together are not.
    const struct
    {
        const char* what;
        CTransaction tx;
        int nBanScore;
        RejectCode code;
        const char* reason; // null when it passes
    } cases[] = {
        {"payment", CTransaction(Payment()), 0, REJECT_NONE, nullptr},
        {"no input", Changed(Payment(), [](auto& tx) { tx.vin.clear(); }), 10, REJECT_INVALID, "bad-txns-vin-empty"},
        {"no output", Changed(Payment(), [](auto& tx) { tx.vout.clear(); }), 10, REJECT_INVALID, "bad-txns-vout-empty"},
        {"largest", Changed(Payment(), sized(2'000'000)), 0, REJECT_NONE, nullptr},
        {"too large", Changed(Payment(), sized(2'000'001)), 100, REJECT_INVALID, "bad-txns-oversize"},
        {"empty output", Changed(Payment(), [](auto& tx) { tx.vout[0] = CTxOut(0, {}); }), 100, REJECT_NONE, ""},
        {"empty second output", Changed(Payment(), [](auto& tx) { tx.vout.emplace_back(0, CScript()); }), 100,
         REJECT_NONE, ""},
        {"coinstake", Changed(Payment(), stake), 0, REJECT_NONE, nullptr},
        {"negative", Changed(Payment(), [](auto& tx) { tx.vout[0].nValue = -1; }), 100, REJECT_INVALID,
         "bad-txns-vout-negative"},
        {"all money", Changed(Payment(), [=](auto& tx) { tx.vout[0].nValue = nMaxMoney; }), 0, REJECT_NONE, nullptr},
        {"more than all money", Changed(Payment(), [=](auto& tx) { tx.vout[0].nValue = nMaxMoney + 1; }), 100,
         REJECT_INVALID, "bad-txns-vout-toolarge"},
        {"more in sum", Changed(Payment(), [=](auto& tx) { tx.vout.emplace_back(nMaxMoney, kPayToKeyHash); }), 100,
         REJECT_INVALID, "bad-txns-txouttotal-toolarge"},
        {"spent twice", Changed(Payment(), [](auto& tx) { tx.vin = {tx.vin[0], CTxIn(uint256(2), 0), tx.vin[0]}; }),
         100, REJECT_INVALID, "bad-txns-inputs-duplicate"},
        {"shortest coinbase", CTransaction(Coinbase(2)), 0, REJECT_NONE, nullptr},
        {"longest coinbase", CTransaction(Coinbase(150)), 0, REJECT_NONE, nullptr},
        {"short coinbase", CTransaction(Coinbase(1)), 100, REJECT_INVALID, "bad-cb-length"},
        {"long coinbase", CTransaction(Coinbase(151)), 100, REJECT_INVALID, "bad-cb-length"},
        {"null input", Changed(Payment(), [](auto& tx) { tx.vin.emplace_back(); }), 10, REJECT_INVALID,
         "bad-txns-prevout-null"},
    };
    for (const auto& c : cases) {
        CValidationState state;
        EXPECT_EQ(CheckTransaction(c.tx, state), c.reason == nullptr) << c.what;
        EXPECT_EQ(state.IsValid(), c.reason == nullptr) << c.what;
        EXPECT_EQ(state.GetRejectReason(), c.reason ? c.reason : "") << c.what;
        EXPECT_EQ(state.GetRejectCode(), c.code) << c.what;
        // An empty output leaves the code and reason of a pass, so the score is needed to tell the
        // two apart.
        EXPECT_EQ(state.GetBanScore(), c.nBanScore) << c.what;
    }
}

TEST(TransactionChecks, TellWhenALockTimeIsOver)
{
    // The meaning changes at 500,000,000: one less is a height, which no time can satisfy. The
    // last two cases show that 0xffffffff has to be exceeded, which takes a time of more than 32
    // bits.
    const struct
    {
        uint32_t nLockTime;
        int nHeight;
        int64_t nTime;
        bool fOver;
    } cases[] = {
        {0, 0, 0, true},
        {100, 100, 2'000'000'000, false},
        {100, 101, 0, true},
        {499'999'999, 5, 600'000'000, false},           // a height
        {500'000'000, 600'000'000, 500'000'000, false}, // a time
        {500'000'000, 5, 500'000'001, true},
        {0xffffffff, 5, 0xffffffff, false},
        {0xffffffff, 5, 0x100000000, true},
    };
    for (const auto& c : cases) {
        CMutableTransaction tx = Payment();
        tx.nLockTime = c.nLockTime;
        // The only input has the final sequence number, so no lock time holds the payment back.
        EXPECT_TRUE(IsTxFinalAt(CTransaction(tx), c.nHeight, c.nTime)) << c.nLockTime;
        // One more input with sequence 0 is enough to make the lock time count.
        tx.vin.emplace_back(uint256(2), 0, CScript(), 0);
        EXPECT_EQ(IsTxFinalAt(CTransaction(tx), c.nHeight, c.nTime), c.fOver) << c.nLockTime;
    }
}

TEST(TransactionChecks, NameWhatIsNotStandard)
{
    const CScript multisig = CScript() << OP_1 << std::vector<unsigned char>(33, 2) << OP_1 << OP_CHECKMULTISIG;
    CRelayPolicy policy;
    // 34 bytes, and 148 to spend them, cost 10000 at the least rate of a whole kilobyte.
    const CAmount nDust = 3 * policy.minRelayFeeRate.FeeFor(34 + 148);

    // The next height is 10, so a lock time of 10 still holds and 9 is over. An input with an
    // empty script takes 41 bytes: 2,440 of them make 100,040, beyond the limit of 99,999, while
    // 2,430 make 99,630 and leave room for the rest. The last case keeps the payment in front and
    // adds two data outputs.
    const struct
    {
        const char* reason; // empty when it is standard
        Change change;
    } cases[] = {
        {"", [](auto&) {}},
        {"version", [](auto& tx) { tx.nVersion = 2; }},
        {"non-final", [](auto& tx) { tx.nLockTime = 10, tx.vin[0].nSequence = 0; }},
        {"", [](auto& tx) { tx.nLockTime = 9, tx.vin[0].nSequence = 0; }},
        {"tx-size", [](auto& tx) { tx.vin.resize(2'440, tx.vin[0]); }},
        {"", [](auto& tx) { tx.vin.resize(2'430, tx.vin[0]); }},
        {"scriptsig-size", [](auto& tx) { tx.vin[0].scriptSig = Bytes(1'651); }},
        {"", [](auto& tx) { tx.vin[0].scriptSig = Bytes(1'650); }},
        {"scriptsig-not-pushonly", [](auto& tx) { tx.vin[0].scriptSig = CScript{OP_DUP}; }},
        {"scriptpubkey", [](auto& tx) { tx.vout[0].scriptPubKey = CScript{OP_1}; }},
        {"bare-multisig", [&](auto& tx) { tx.vout[0].scriptPubKey = multisig; }},
        {"dust", [=](auto& tx) { tx.vout[0].nValue = nDust - 1; }},
        {"", [=](auto& tx) { tx.vout[0].nValue = nDust; }},
        {"", [](auto& tx) { tx.vout.emplace_back(0, kData); }},
        {"multi-op-return", [](auto& tx) { tx.vout.resize(3, CTxOut(0, kData)); }},
    };
    // The default would let the bare multisig output through.
    policy.fPermitBareMultisig = false;
    for (const auto& c : cases) {
        std::string strReason;
        const bool fStandard = IsTxStandard(Changed(Payment(), c.change), policy, 10, 0, strReason);
        EXPECT_EQ(strReason, c.reason);
        EXPECT_EQ(fStandard, strReason.empty());
    }
}

class SpentScripts : public testing::Test
{
protected:
    // A transaction whose inputs spend these scripts with these answers.
    CTransaction Spend(const std::vector<std::pair<CScript, CScript>>& vScripts)
    {
        CMutableTransaction tx = Payment();
        tx.vin.clear();
        for (const auto& [scriptPubKey, scriptSig] : vScripts) {
            // The counter gives each script a transaction of its own, also over several calls in
            // one test, so earlier coins are not overwritten.
            const uint256 txid(++nCoins);
            view.EditCoins(txid)->vout = {CTxOut(1, scriptPubKey)};
            tx.vin.emplace_back(txid, 0, scriptSig);
        }
        return CTransaction(tx);
    }

    static CScript PayToHashOf(const CScript& script) { return BuildScriptForDestination(CScriptID(Hash160(script))); }
    // As a span, the script goes in as one element of data, which is how an input shows its redeem
    // script.
    static CScript Push(const CScript& script) { return CScript() << std::span<const unsigned char>(script); }

    // Must stand before the view, which holds a pointer to it and so has to be destroyed first.
    CCoinsView empty;
    CCoinsViewCache view{&empty};
    uint32_t nCoins = 0;
};

TEST_F(SpentScripts, AreStandardWhenTheAnswerFits)
{
    // Two elements in place of a signature and a key: just their number is looked at.
    const CScript two = CScript() << OP_1 << OP_1;
    const CScript otherScript{OP_1};
    CScript dear; // 15 signature checks, of a form that no template has
    for (int n = 0; n < 15; ++n)
        dear << OP_CHECKSIG;
    CScript tooDear = dear;
    tooDear << OP_CHECKSIG;
    CScript keyHashAnswer = two;
    keyHashAnswer << std::span<const unsigned char>(kPayToKeyHash);

    EXPECT_TRUE(AreTxInputsStandard(CTransaction(Coinbase(2)), view));
    EXPECT_TRUE(AreTxInputsStandard(Spend({{kPayToKeyHash, two}}), view));
    // The second answer has one element instead of two, and a good first input does not make up
    // for it.
    EXPECT_FALSE(AreTxInputsStandard(Spend({{kPayToKeyHash, two}, {kPayToKeyHash, otherScript}}), view));
    EXPECT_FALSE(AreTxInputsStandard(Spend({{kPayToKeyHash, CScript{OP_1, OP_RETURN}}}), view));
    EXPECT_FALSE(AreTxInputsStandard(Spend({{otherScript, {}}}), view));
    EXPECT_FALSE(AreTxInputsStandard(Spend({{kData, {}}}), view));
    // Nothing is pushed, so there is no redeem script to look at.
    EXPECT_FALSE(AreTxInputsStandard(Spend({{PayToHashOf(dear), {}}}), view));
    EXPECT_TRUE(AreTxInputsStandard(Spend({{PayToHashOf(dear), Push(dear)}}), view));
    EXPECT_FALSE(AreTxInputsStandard(Spend({{PayToHashOf(tooDear), Push(tooDear)}}), view));
    // Three elements: the two that the key-hash script asks for, and the script itself. The next
    // line shows the script alone and falls short by two.
    EXPECT_TRUE(AreTxInputsStandard(Spend({{PayToHashOf(kPayToKeyHash), keyHashAnswer}}), view));
    EXPECT_FALSE(AreTxInputsStandard(Spend({{PayToHashOf(kPayToKeyHash), Push(kPayToKeyHash)}}), view));
}

TEST_F(SpentScripts, CountTheSignaturesOfRedeemScripts)
{
    const CScript multisig = CScript() << OP_2 << OP_3 << OP_CHECKMULTISIG;
    // The second input pushes the same script, but what it spends is no script hash, so its 3 are
    // not counted.
    const CTransaction tx = Spend({{PayToHashOf(multisig), Push(multisig)}, {kPayToKeyHash, Push(multisig)}});
    EXPECT_EQ(CountP2SHSigOps(tx, view), 3);
    EXPECT_EQ(CountP2SHSigOps(CTransaction(Coinbase(2)), view), 0);

    CMutableTransaction bare(tx);
    bare.vin[0].scriptSig = multisig;
    bare.vout.emplace_back(1, multisig);
    // The bare multisig scripts in the first input and the last output count 20 each, the key-hash
    // output 1. The second input is a mere push and adds nothing.
    EXPECT_EQ(CountLegacySigOps(CTransaction(bare)), 20 + 1 + 20);
}

} // namespace
