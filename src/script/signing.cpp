/*
 * Signs transaction inputs and merges signature scripts that several owners made for the same
 * input. Signing matches the output's script to a known template, computes the digest and pushes
 * what the template asks for, as far as the store has keys. Merging runs both signature scripts
 * into stacks, joins these by the same templates and turns the result back into a script.
 * Incomplete results are kept, so owners can sign one after another, and the interpreter has the
 * last word on whether an input is complete.
 */
#include "script/signing.h"

#include "foundation/assertion.h"
#include "foundation/log.h"
#include "script/interpreter.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/standard.h"

#include <map>
#include <set>

namespace {

// Signs one input with the keys of a store.
struct CInputSigner
{
    // Only references are held, so the store and the transaction must outlive the signer.
    const CKeyStore& keystore;
    const CTransaction& tx;
    const uint32_t nIn;
    // Should fit in one byte: the digest covers all 32 bits, but the signature carries only the
    // lowest eight, from which a checker computes the digest again.
    const uint32_t nHashType;

    // Appends to `scriptSig` what `script` asks for, as far as there are keys. False unless that is all of it.
    bool Sign(const CScript& script, CScript& scriptSig) const;
    // The same for an output that pays to the hash of the script that asks.
    bool SignRedeemScript(const CScriptID& id, CScript& scriptSig) const;

private:
    bool SignWithKey(const CKeyID& id, const uint256& digest, CScript& scriptSig) const;
    bool SignKeyHash(const CKeyID& id, const uint256& digest, CScript& scriptSig) const;
    bool SignMultisigKeys(const ScriptSolutions& solutions, const uint256& digest, CScript& scriptSig) const;
};

bool CInputSigner::SignWithKey(const CKeyID& id, const uint256& digest, CScript& scriptSig) const
{
    // The digest of SIGHASH_SINGLE without its output is the same in every transaction: who has a signature of it can
    // take all coins of the key.
    if (digest == uint256(1))
        return false;
    CKey key;
    std::vector<unsigned char> signature;
    // Until here nothing has been pushed, so a key that is missing leaves `scriptSig` as it was
    // and the caller can try the next.
    if (!keystore.FindKey(id, key) || !key.SignDer(digest, signature))
        return false;
    signature.push_back(static_cast<unsigned char>(nHashType));
    scriptSig << signature;
    return true;
}

// The output names only the hash of the key, so the key itself must follow the signature and end
// up on top of the stack.
bool CInputSigner::SignKeyHash(const CKeyID& id, const uint256& digest, CScript& scriptSig) const
{
    if (!SignWithKey(id, digest, scriptSig))
        return false;
    CPubKey pubkey;
    keystore.FindPubKey(id, pubkey);
    scriptSig << pubkey;
    return true;
}

bool CInputSigner::SignMultisigKeys(const ScriptSolutions& solutions, const uint256& digest, CScript& scriptSig) const
{
    // The first solution holds the number of signatures needed, the last the number of keys, with
    // the keys in between. For 2 of 3 there are five solutions and `i` runs from 1 to 3. Signing
    // in the order of the keys matters, because the interpreter never goes back to a key it has
    // passed. It stops at the number needed, as the interpreter takes exactly that many.
    int nMissing = solutions.front()[0];
    for (size_t i = 1; i + 1 < solutions.size() && nMissing > 0; ++i)
        if (SignWithKey(CPubKey(solutions[i]).GetID(), digest, scriptSig))
            --nMissing;
    return nMissing == 0;
}

bool CInputSigner::Sign(const CScript& script, CScript& scriptSig) const
{
    const auto Fail = [](const char* reason) {
        LogWriteString(reason);
        return false;
    };
    OutputScriptKind kind;
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(script, kind, solutions))
        return Fail("*** solver solver failed \n");
    // For a redeem script this is the digest over that script, not over the output's script, which
    // holds only its hash.
    const uint256 digest = ComputeSigningDigest(script, tx, nIn, nHashType);
    switch (kind) {
    case OUTPUT_PUBKEY:
        return SignWithKey(CPubKey(solutions[0]).GetID(), digest, scriptSig) || Fail("*** Sign1 failed \n");
    case OUTPUT_PUBKEYHASH:
        return SignKeyHash(CKeyID(num160(solutions[0])), digest, scriptSig) || Fail("*** solver failed to sign \n");
    case OUTPUT_MULTISIG:
        scriptSig << OP_0; // which the interpreter takes without need
        return SignMultisigKeys(solutions, digest, scriptSig);
    case OUTPUT_SCRIPTHASH:
        return false; // a redeem script that pays to yet another script's hash could not be spent
    default:
        return Fail("*** null data \n");
    }
}

// The redeem script takes the place of the output's script while signing. It is pushed last
// because it has to be the top element when the output's script checks its hash.
bool CInputSigner::SignRedeemScript(const CScriptID& id, CScript& scriptSig) const
{
    CScript redeemScript;
    if (!keystore.GetRedeemScript(id, redeemScript))
        return false;
    const bool fSigned = Sign(redeemScript, scriptSig);
    // Those who sign next need it, whatever was signed so far.
    scriptSig << redeemScript;
    return fSigned;
}

using Element = ScriptStack::value_type;

// An input whose signature scripts are merged.
struct CSignatureMerger
{
    const CTransaction& tx;
    const uint32_t nIn;

    ScriptStack Merge(const CScript& script, ScriptStack stack1, ScriptStack stack2) const;

private:
    ScriptStack MergeRedeemScript(ScriptStack stack1, ScriptStack stack2) const;
    ScriptStack MergeMultisig(const CScript& script, const ScriptSolutions& solutions,
                              const std::set<Element>& signatures) const;
};

// Joins what two signature scripts leave on the stack into one stack for `script`. Only multisig
// can combine signatures from both sides; the other templates choose one side, the first if both
// are equally good.
ScriptStack CSignatureMerger::Merge(const CScript& script, ScriptStack stack1, ScriptStack stack2) const
{
    OutputScriptKind kind;
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(script, kind, solutions))
        kind = OUTPUT_NONSTANDARD;
    switch (kind) {
    case OUTPUT_PUBKEY:
    case OUTPUT_PUBKEYHASH:
        // One signature is all that is needed here, so a side that has it is taken whole, together
        // with its public key if there is one.
        return !stack1.empty() && !stack1[0].empty() ? stack1 : stack2;
    case OUTPUT_SCRIPTHASH:
        return MergeRedeemScript(std::move(stack1), std::move(stack2));
    case OUTPUT_MULTISIG: {
        // The set drops signatures that both sides have. The empty element goes too: it stands for
        // the extra element in front or for a missing signature, and MergeMultisig reads the last
        // byte of each one.
        std::set<Element> signatures(stack1.begin(), stack1.end());
        signatures.insert(stack2.begin(), stack2.end());
        signatures.erase(Element());
        return MergeMultisig(script, solutions, signatures);
    }
    default:
        // Nothing is known about such a script, so the side with more elements is taken to be
        // further along.
        return stack1.size() >= stack2.size() ? stack1 : stack2;
    }
}

ScriptStack CSignatureMerger::MergeRedeemScript(ScriptStack stack1, ScriptStack stack2) const
{
    // A side without a redeem script has nothing to merge, so the other is returned as it is.
    if (stack1.empty() || stack1.back().empty())
        return stack2;
    if (stack2.empty() || stack2.back().empty())
        return stack1;
    const CScript redeemScript(stack1.back());
    // What remains are the elements that the redeem script itself asks for. Should that script
    // again be of the script hash kind, Merge comes back here, but each round takes one element
    // from both stacks, so it ends.
    stack1.pop_back();
    stack2.pop_back();
    ScriptStack merged = Merge(redeemScript, std::move(stack1), std::move(stack2));
    merged.emplace_back(redeemScript.begin(), redeemScript.end());
    return merged;
}

// Every signature goes to the keys that it fits and that have none yet: a script may ask for one owner several times.
ScriptStack CSignatureMerger::MergeMultisig(const CScript& script, const ScriptSolutions& solutions,
                                            const std::set<Element>& signatures) const
{
    // Strangers may send hundreds of signatures, so the transaction is hashed once for each hash type only.
    std::map<unsigned char, uint256> digests;
    // One place for each key, the solutions without the two numbers: 5 - 2 = 3 for 2 of 3. The set
    // is ordered by bytes, and these places bring the signatures back into the order of the keys.
    std::vector<Element> signatureOfKey(solutions.size() - 2);
    for (const Element& signature : signatures) {
        const auto [digest, fNew] = digests.try_emplace(signature.back());
        if (fNew)
            digest->second = ComputeSigningDigest(script, tx, nIn, signature.back());
        const auto withoutHashType = std::span(signature).first(signature.size() - 1);
        for (size_t i = 0; i < signatureOfKey.size(); ++i)
            if (signatureOfKey[i].empty() && CPubKey(solutions[i + 1]).VerifySig(digest->second, withoutHashType))
                signatureOfKey[i] = signature;
    }

    // An empty element in front, and one for each signature that is missing.
    const size_t nElements = solutions.front()[0] + size_t{1};
    // For 2 of 3 with only the third key's signature, the result is an empty element, that
    // signature and another empty element. Signatures beyond the number needed are dropped, since
    // the interpreter would take them for something else.
    ScriptStack merged(1);
    for (const Element& signature : signatureOfKey)
        if (!signature.empty() && merged.size() < nElements)
            merged.push_back(signature);
    merged.resize(nElements);
    return merged;
}

ScriptStack ElementsOf(const CScript& scriptSig)
{
    ScriptStack stack;
    // Signature scripts normally just push data, so no signature needs checking and the base
    // checker will do. The result is not asked for: whatever is on the stack gets merged.
    EvaluateScript(stack, scriptSig, CHECK_STRICT_ENCODING, BaseSignatureChecker());
    return stack;
}

// Pushes from the bottom up, so that running the script gives the same stack again.
CScript PushAllElements(const ScriptStack& stack)
{
    CScript script;
    for (const Element& element : stack)
        script << element;
    return script;
}

} // namespace

bool SignTxInput(const CKeyStore& keystore, const CScript& scriptPubKey, CMutableTransaction& tx, uint32_t nIn,
                 uint32_t nHashType)
{
    ASSERT(nIn < tx.vin.size());
    // Digests are computed from this copy while `scriptSig` in `tx` is rewritten. The copy still
    // has the old signature script, which does not matter, as signature scripts are not part of
    // the digest.
    const CTransaction txToSign(tx);
    const CInputSigner signer{keystore, txToSign, nIn, nHashType};
    CScript& scriptSig = tx.vin[nIn].scriptSig;
    // Earlier signatures are lost here. To keep them, pass them to SignTxInputWithOthers.
    scriptSig.clear();
    CTxDestination destination;
    ExtractScriptDestination(scriptPubKey, destination);
    const auto* pScriptID = std::get_if<CScriptID>(&destination);
    const bool fSigned =
        pScriptID ? signer.SignRedeemScript(*pScriptID, scriptSig) : signer.Sign(scriptPubKey, scriptSig);
    // Even if this is false, the signatures made so far stay in `tx` for others to complete.
    return fSigned && VerifyInputScript(scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS,
                                        TransactionSignatureChecker(txToSign, nIn));
}

bool SignTxInputFromTx(const CKeyStore& keystore, const CTransaction& txFrom, CMutableTransaction& tx, uint32_t nIn,
                       uint32_t nHashType)
{
    ASSERT(nIn < tx.vin.size());
    // `txFrom` must be the transaction that this input spends. Only the index is checked here, not
    // the hash.
    const COutPoint& prevout = tx.vin[nIn].prevout;
    ASSERT(prevout.n < txFrom.vout.size());
    return SignTxInput(keystore, txFrom.vout[prevout.n].scriptPubKey, tx, nIn, nHashType);
}

CScript MergeSignatureScripts(const CScript& scriptPubKey, const CTransaction& tx, uint32_t nIn,
                              const CScript& scriptSig1, const CScript& scriptSig2)
{
    const CSignatureMerger merger{tx, nIn};
    return PushAllElements(merger.Merge(scriptPubKey, ElementsOf(scriptSig1), ElementsOf(scriptSig2)));
}

bool SignTxInputWithOthers(const CKeyStore& keystore, const CScript& scriptPubKey, CMutableTransaction& tx,
                           uint32_t nIn, uint32_t nHashType, std::span<const CScript> scriptSigsOfOthers)
{
    CScript& scriptSig = tx.vin[nIn].scriptSig;
    // The result is ignored on purpose: a partial signature script, or one with no signature, is a
    // valid start for merging.
    SignTxInput(keystore, scriptPubKey, tx, nIn, nHashType);
    const CTransaction txSigned(tx);
    // Each round adds to the result of the last. For 2 of 3, an own signature for the first key
    // and a stranger's for the third become an empty element followed by both, in the order of the
    // keys.
    for (const CScript& scriptSigOfOther : scriptSigsOfOthers)
        scriptSig = MergeSignatureScripts(scriptPubKey, txSigned, nIn, scriptSig, scriptSigOfOther);
    return VerifyInputScript(scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS,
                             TransactionSignatureChecker(txSigned, nIn));
}
