/*
 * Pins the exact JSON text that TxToJson writes, and the refusal of values that hold no hex text.
 * Two transactions stand as hex beside the JSON expected of them. AsJson parses the hex, converts
 * the transaction and writes the object out, so a change in member order, number format or address
 * shows up as a difference between two strings.
 */
#include "chaindata/chain_params.h"
#include "script/hex_forms.h"
#include "script/json_forms.h"

#include <gtest/gtest.h>
#include <univalue.h>

namespace {

// An input and one output of each kind that differs in JSON.
const std::string kPayment =
    "ffffffff01000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1ffeffffff0151050000000400e1"
    "f505000000001976a914222222222222222222222222222222222222222288ac4e61bc000000000017a91422222222222222"
    "222222222222222222222222228780d1f0080000000025512102111111111111111111111111111111111111111111111111"
    "111111111111111151ae0000000000000000036a0105ffffffff";
// Traces the raw bytes above: version ffffffff is signed and gives -1, while the same bytes as
// locktime give 4294967295. The input's hash bytes 00 to 1f print in reverse. The amount 4e61bc00
// is 12345678 units, so 0.12345678, and 100000000 units keep two decimals as 1.00. There is no
// "blockhash", because this case passes a zero hash.
const std::string kPaymentAsJson =
    R"({"txid":"463bd8c48ba9d37ef05491376826a3f6ae57275fca0bfc0a14cadb7051fcb1ef","version":-1,"locktime":4294967295,)"
    R"("vin":[{"txid":"1f1e1d1c1b1a191817161514131211100f0e0d0c0b0a09080706050403020100","vout":4294967294,)"
    R"("scriptSig":{"asm":"1","hex":"51"},"sequence":5}],"vout":[{"value":1.00,"n":0,)"
    R"("scriptPubKey":{"asm":"OP_DUP OP_HASH160 2222222222222222222222222222222222222222 OP_EQUALVERIFY OP_CHECKSIG",)"
    R"("hex":"76a914222222222222222222222222222222222222222288ac",)"
    R"("reqSigs":1,"type":"pubkeyhash","addresses":["ELGPMjQkFygqAVgocSApw9xCb3jiq1eVqP"]}},)"
    R"({"value":0.12345678,"n":1,)"
    R"("scriptPubKey":{"asm":"OP_HASH160 2222222222222222222222222222222222222222 OP_EQUAL",)"
    R"("hex":"a914222222222222222222222222222222222222222287",)"
    R"("reqSigs":1,"type":"scripthash","addresses":["3U96moMy67BB5nvTx7BDqmbxbRnFhjdNpE"]}},)"
    R"({"value":1.50,"n":2,)"
    R"("scriptPubKey":{"asm":"1 021111111111111111111111111111111111111111111111111111111111111111 1 OP_CHECKMULTISIG",)"
    R"("hex":"512102111111111111111111111111111111111111111111111111111111111111111151ae",)"
    R"("reqSigs":1,"type":"multisig","addresses":["EZ1sMGuVV2R8DwDuJLRcDD9QDdPGV69TGt"]}},)"
    R"({"value":0.00,"n":3,"scriptPubKey":{"asm":"OP_RETURN 5","hex":"6a0105","type":"nulldata"}}],)"
    R"("hex":")" +
    kPayment + "\"}";

// The input has a zero hash and index ffffffff, which marks a coinbase. Its script 0102 is
// therefore shown raw under "coinbase", without "txid", "vout" or "scriptSig".
const std::string kCoinbase =
    "01000000010000000000000000000000000000000000000000000000000000000000000000ffffffff020102ffffffff0100"
    "e1f505000000001976a914222222222222222222222222222222222222222288ac00000000";
const std::string kCoinbaseAsJson =
    R"({"txid":"fff079988f39a50faf86545915f94a8d9e7691ff7bba9d8b4a12d17bbefad1c9","version":1,"locktime":0,)"
    R"("vin":[{"coinbase":"0102","sequence":4294967295}],"vout":[{"value":1.00,"n":0,)"
    R"("scriptPubKey":{"asm":"OP_DUP OP_HASH160 2222222222222222222222222222222222222222 OP_EQUALVERIFY OP_CHECKSIG",)"
    R"("hex":"76a914222222222222222222222222222222222222222288ac",)"
    R"("reqSigs":1,"type":"pubkeyhash","addresses":["ELGPMjQkFygqAVgocSApw9xCb3jiq1eVqP"]}}],)"
    R"("blockhash":"0000000000000000000000000000000000000000000000000000000000000007",)"
    R"("hex":")" +
    kCoinbase + "\"}";

std::string AsJson(const std::string& hex, const uint256& hashBlock)
{
    CTransaction tx;
    EXPECT_TRUE(TxFromHex(tx, hex));
    UniValue object(UniValue::VOBJ);
    TxToJson(tx, hashBlock, object);
    return object.write();
}

} // namespace

TEST(JsonForms, OfATransactionStayAsProgramsReadThem)
{
    // Addresses carry a prefix of the network, so the expected strings hold only for this one.
    SelectNetworkParams(NET_MAIN);
    EXPECT_EQ(AsJson(kPayment, uint256()), kPaymentAsJson);
    EXPECT_EQ(AsJson(kCoinbase, uint256(7)), kCoinbaseAsJson);
}

TEST(JsonForms, TakeHexOnlyFromTexts)
{
    EXPECT_EQ(ParseHashFromValue(UniValue("0a"), "txid"), uint256(10));
    EXPECT_EQ(ParseHexFromValue(UniValue("0a"), "script"), std::vector<unsigned char>{10});
    // The number 10 must fail although its digits would pass as hex: only the type string counts.
    for (const UniValue& value : {UniValue(), UniValue(10), UniValue("")}) {
        EXPECT_THROW(ParseHashFromValue(value, "txid"), std::runtime_error);
        EXPECT_THROW(ParseHexFromValue(value, "script"), std::runtime_error);
    }
}
