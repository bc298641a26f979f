/*
 * Turns transactions and scripts into JSON and reads hashes and hex back from it. TxToJson adds
 * the block and the raw hex to what TxFieldsToJson writes, which in turn builds the inputs with
 * TxInputToJson and the outputs with ScriptPubKeyToJson. Fields are added to the object the caller
 * passes in, in the order of the calls.
 */
#include "script/json_forms.h"

#include "chaindata/transaction.h"
#include "foundation/encodings.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/standard.h"

#include <univalue.h>

uint256 ParseHashFromValue(const UniValue& value, const std::string& name)
{
    // A value that is no string goes on as empty text, so ParseHashText decides about it as about
    // any other text.
    return ParseHashText(value.isStr() ? value.getValStr() : "", name);
}

std::vector<unsigned char> ParseHexFromValue(const UniValue& value, const std::string& name)
{
    return ParseHexText(value.isStr() ? value.getValStr() : "", name);
}

void ScriptPubKeyToJson(const CScript& script, UniValue& object, bool fWithHex)
{
    object.pushKV("asm", script.ToText());
    if (fWithHex)
        object.pushKV("hex", HexEncode(script));

    OutputScriptKind kind;
    std::vector<CTxDestination> destinations;
    int nRequired;
    // The kind is written out below even if this returns false, but nRequired and the destinations
    // are used only if it returns true.
    const bool fHasDestinations = ExtractScriptDestinations(script, kind, destinations, nRequired);
    if (fHasDestinations)
        object.pushKV("reqSigs", nRequired);
    object.pushKV("type", TxOutTypeName(kind));
    if (!fHasDestinations)
        return;
    UniValue addresses(UniValue::VARR);
    for (const CTxDestination& destination : destinations)
        addresses.push_back(CEncodedAddress(destination).ToBase58());
    object.pushKV("addresses", addresses);
}

static UniValue TxInputToJson(const CTxIn& txin, bool fCoinbase)
{
    UniValue object(UniValue::VOBJ);
    // A coinbase input spends no earlier output, so it shows its raw script and no txid or vout.
    if (fCoinbase) {
        object.pushKV("coinbase", HexEncode(txin.scriptSig));
    } else {
        UniValue scriptSig(UniValue::VOBJ);
        scriptSig.pushKV("asm", txin.scriptSig.ToText());
        scriptSig.pushKV("hex", HexEncode(txin.scriptSig));
        object.pushKV("txid", txin.prevout.hash.ToHex());
        // Widened to 64 bits, so that a large index such as 4294967295 is not shown as negative.
        object.pushKV("vout", uint64_t{txin.prevout.n});
        object.pushKV("scriptSig", scriptSig);
    }
    object.pushKV("sequence", uint64_t{txin.nSequence});
    return object;
}

// The caller chooses how amounts look. This is a plain function pointer, so a lambda passed here
// must capture nothing.
void TxFieldsToJson(const CTransaction& tx, UniValue& object, UniValue (*AmountToJson)(CAmount))
{
    object.pushKV("txid", tx.GetHash().ToHex());
    object.pushKV("version", int{tx.nVersion});
    object.pushKV("locktime", uint64_t{tx.nLockTime});

    UniValue vin(UniValue::VARR);
    for (const CTxIn& txin : tx.vin)
        vin.push_back(TxInputToJson(txin, tx.IsCoinbaseTx()));
    object.pushKV("vin", vin);

    UniValue vout(UniValue::VARR);
    for (uint64_t n = 0; n < tx.vout.size(); ++n) {
        UniValue scriptPubKey(UniValue::VOBJ);
        ScriptPubKeyToJson(tx.vout[n].scriptPubKey, scriptPubKey, true);
        UniValue output(UniValue::VOBJ);
        output.pushKV("value", AmountToJson(tx.vout[n].nValue));
        output.pushKV("n", n);
        output.pushKV("scriptPubKey", scriptPubKey);
        vout.push_back(output);
    }
    object.pushKV("vout", vout);
}

void TxToJson(const CTransaction& tx, const uint256& hashBlock, UniValue& object)
{
    // The amount goes in as the text of a number, which spares it the rounding of a double.
    TxFieldsToJson(tx, object, [](CAmount n) { return UniValue(UniValue::VNUM, FormatAmount(n)); });
    // A null hash means that there is no block to name, and the field is left out.
    if (!hashBlock.IsNull())
        object.pushKV("blockhash", hashBlock.ToHex());
    object.pushKV("hex", TxToHex(tx));
}
