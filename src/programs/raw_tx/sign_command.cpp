/*
 * Signs the inputs of a transaction with keys and previous outputs taken from two JSON registers.
 * ApplySignCommand reads the hash type, fills a temporary key store and a map from outpoint to
 * script, and passes both to SignInputs. The transaction is changed only in that last step, so an
 * error in the registers leaves it as it was.
 */
#include "programs/raw_tx/sign_command.h"

#include "chaindata/transaction.h"
#include "foundation/text.h"
#include "programs/raw_tx/json_registers.h"
#include "script/address.h"
#include "script/curve.h"
#include "script/json_forms.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"

#include <map>
#include <stdexcept>

namespace {

// The empty name stands for a "sign" command without a value. Names must match exactly, including
// case and the order around "|".
constexpr struct
{
    std::string_view name;
    uint32_t nHashType;
} kHashTypes[] = {
    {"", SIGHASH_ALL},
    {"ALL", SIGHASH_ALL},
    {"NONE", SIGHASH_NONE},
    {"SINGLE", SIGHASH_SINGLE},
    {"ALL|ANYONECANPAY", SIGHASH_ALL | SIGHASH_ANYONECANPAY},
    {"NONE|ANYONECANPAY", SIGHASH_NONE | SIGHASH_ANYONECANPAY},
    {"SINGLE|ANYONECANPAY", SIGHASH_SINGLE | SIGHASH_ANYONECANPAY},
};

uint32_t ParseHashType(const std::string& text)
{
    for (const auto& [name, nHashType] : kHashTypes)
        if (name == text)
            return nHashType;
    throw std::runtime_error("unknown sighash flag/sign option");
}

// What computing on the curve takes, for as long as one command signs.
class CCurveContexts
{
public:
    // The verify handle, being a member, exists before this body runs and is destroyed only after
    // the destructor's body has released the signing context.
    CCurveContexts() { CreateSigningContext(); }
    ~CCurveContexts() { ReleaseSigningContext(); }

private:
    CSecpVerifyHandle verifyHandle;
};

void AddPrivateKey(const UniValue& text, CKeyStore& keystore)
{
    if (!text.isStr())
        throw std::runtime_error("privatekey not a string");
    CEncodedSecret secret;
    secret.SetBase58Text(text.getValStr());
    const CKey key = secret.ToKey();
    if (!key.IsValid())
        throw std::runtime_error("privatekey not valid");
    keystore.AddKey(key);
}

// The scripts of the outputs that the transaction spends.
using PreviousScripts = std::map<COutPoint, CScript>;

COutPoint ParseOutPoint(const UniValue& prevtx)
{
    const uint256 txid = ParseHashFromValue(prevtx["txid"], "txid");
    // The type check in AddPreviousOutput has made sure that this is a number; its text is
    // converted here.
    const int32_t nOut = ToInt(prevtx["vout"].getValStr());
    if (nOut < 0)
        throw std::runtime_error("vout must be positive");
    return COutPoint(txid, nOut);
}

// Adds the output to `scripts`, and the redeem script that it may need to the store.
void AddPreviousOutput(const UniValue& prevtx, PreviousScripts& scripts, CKeyStore& keystore)
{
    if (!prevtx.isObject())
        throw std::runtime_error("expected prevtxs internal object");
    // The redeem script is not in this list because it is optional; its presence is tested below.
    if (!prevtx.checkObject({{"txid", UniValue::VSTR}, {"vout", UniValue::VNUM}, {"scriptPubKey", UniValue::VSTR}}))
        throw std::runtime_error("prevtxs internal object typecheck fail");

    const COutPoint outpoint = ParseOutPoint(prevtx);
    const CScript script(ParseHexFromValue(prevtx["scriptPubKey"], "scriptPubKey"));
    // An output may be listed twice, but only with the same script. try_emplace keeps the first
    // entry and returns it, so a second one with another script is noticed by the comparison and
    // refused.
    const CScript& known = scripts.try_emplace(outpoint, script).first->second;
    if (known != script)
        throw std::runtime_error("Previous output scriptPubKey mismatch:\n" + known.ToText() + "\nvs:\n" +
                                 script.ToText());

    // Only an output that pays to a script hash needs the redeem script for signing; with other
    // outputs it is ignored.
    if (script.IsP2SH() && prevtx.exists("redeemScript"))
        keystore.AddCScript(CScript(ParseHexFromValue(prevtx["redeemScript"], "redeemScript")));
}

void SignInputs(CMutableTransaction& tx, const PreviousScripts& scripts, const CKeyStore& keystore, uint32_t nHashType)
{
    // Without the mask, "SINGLE|ANYONECANPAY" would not be recognised as a kind of SINGLE.
    const bool fSingle = (nHashType & ~SIGHASH_ANYONECANPAY) == SIGHASH_SINGLE;
    // A copy from before any change: the loop clears each script it works on, and the old
    // signatures are then merged back from here.
    const CTransaction txPrior(tx);
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        const auto previous = scripts.find(tx.vin[i].prevout);
        // Inputs whose previous output is not listed keep their scripts untouched.
        if (previous == scripts.end())
            continue;
        CScript& scriptSig = tx.vin[i].scriptSig;
        scriptSig.clear();
        // SINGLE signs the output with the same index as the input. With 3 inputs and 2 outputs,
        // input 2 has no such output and gets no new signature, but the merge still runs with its
        // earlier script.
        if (!fSingle || i < tx.vout.size())
            SignTxInput(keystore, previous->second, tx, i, nHashType);
        scriptSig = MergeSignatureScripts(previous->second, txPrior, i, scriptSig, txPrior.vin[i].scriptSig);
    }
}

} // namespace

void ApplySignCommand(CMutableTransaction& tx, const CJsonRegisters& registers, const std::string& hashType)
{
    const uint32_t nHashType = ParseHashType(hashType);
    // Declared before the key store, and so destroyed after it: the contexts last as long as the
    // keys do.
    const CCurveContexts contexts;

    // Both registers are lists, and what is no list has no elements.
    CBasicKeyStore keystore;
    const UniValue& keys = registers.Get("privatekeys");
    for (size_t i = 0; i < keys.size(); ++i)
        AddPrivateKey(keys[i], keystore);

    PreviousScripts scripts;
    const UniValue& prevtxs = registers.Get("prevtxs");
    for (size_t i = 0; i < prevtxs.size(); ++i)
        AddPreviousOutput(prevtxs[i], scripts, keystore);

    SignInputs(tx, scripts, keystore, nHashType);
}
