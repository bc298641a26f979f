#include "wallet/ownership.h"

#include "script/keystore.h"
#include "script/standard.h"

#include <algorithm>
#include <span>

OwnershipType IsMine(const CKeyStore& keystore, const CTxDestination& destination)
{
    return IsMine(keystore, BuildScriptForDestination(destination));
}

OwnershipType IsMine(const CKeyStore& keystore, const CScript& scriptPubKey)
{
    // What the user has marked stays so, whatever keys there are.
    if (keystore.IsWatchOnlyScript(scriptPubKey))
        return OWN_WATCH_ONLY;
    if (keystore.IsMultiSigScript(scriptPubKey))
        return OWN_MULTISIG;

    // The usual form. A wallet sees millions of them, and takes twice as long when each allocates its solutions.
    constexpr size_t kHashAt = 3;
    if (scriptPubKey.IsKeyHashPayment() && scriptPubKey[kHashAt - 1] == num160::SIZE) {
        const std::span hash(scriptPubKey.begin() + kHashAt, num160::SIZE);
        return keystore.ContainsKey(CKeyID(num160(hash))) ? OWN_SPENDABLE : OWN_NONE;
    }

    OutputScriptKind kind;
    ScriptSolutions solutions;
    if (!MatchScriptTemplate(scriptPubKey, kind, solutions))
        return OWN_NONE;
    const auto holdsKey = [&keystore](const std::vector<unsigned char>& pubkey) {
        return keystore.ContainsKey(CPubKey(pubkey).GetID());
    };
    switch (kind) {
    case OUTPUT_PUBKEY: { // as stakes do, also of a coin at an address that is watched
        const CKeyID id = CPubKey(solutions[0]).GetID();
        if (keystore.ContainsKey(id))
            return OWN_SPENDABLE;
        return keystore.HasWatchOnly() && keystore.IsWatchOnlyScript(BuildScriptForDestination(id)) ? OWN_WATCH_ONLY
                                                                                                    : OWN_NONE;
    }
    case OUTPUT_PUBKEYHASH:
        return keystore.ContainsKey(CKeyID(num160(solutions[0]))) ? OWN_SPENDABLE : OWN_NONE;
    case OUTPUT_SCRIPTHASH: {
        CScript redeemScript;
        return keystore.GetRedeemScript(CScriptID(num160(solutions[0])), redeemScript) ? IsMine(keystore, redeemScript)
                                                                                       : OWN_NONE;
    }
    case OUTPUT_MULTISIG: // whoever lacks a key could lose the money to those who have the others
        return std::all_of(solutions.begin() + 1, solutions.end() - 1, holdsKey) ? OWN_SPENDABLE : OWN_NONE;
    default:
        return OWN_NONE;
    }
}

void CollectKeys(const CKeyStore& keystore, const CScript& script, std::vector<CKeyID>& ids)
{
    OutputScriptKind kind;
    std::vector<CTxDestination> destinations;
    int nRequired;
    if (!ExtractScriptDestinations(script, kind, destinations, nRequired))
        return;
    for (const CTxDestination& destination : destinations) {
        CScript redeemScript;
        if (const auto* pKeyId = std::get_if<CKeyID>(&destination); pKeyId && keystore.ContainsKey(*pKeyId))
            ids.push_back(*pKeyId);
        else if (const auto* pScriptId = std::get_if<CScriptID>(&destination);
                 pScriptId && keystore.GetRedeemScript(*pScriptId, redeemScript))
            CollectKeys(keystore, redeemScript, ids);
    }
}
