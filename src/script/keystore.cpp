/*
 * Implements the in-memory store with two maps and two sets behind one mutex. AddKey and
 * FindPubKey hold no data access of their own: they go through the virtual AddKeyWithPubKey and
 * FindKey, so a derived store that overrides those two serves the others as well. Adding something
 * twice or removing what is absent also returns true.
 */
#include "script/keystore.h"

#include "foundation/log.h"

// DerivePubKey asserts that the key is valid, so an invalid one stops here before anything is
// stored.
bool CKeyStore::AddKey(const CKey& key)
{
    return AddKeyWithPubKey(key, key.DerivePubKey());
}

bool CBasicKeyStore::AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey)
{
    LOCK(cs_KeyStore);
    // Replaces a key already stored under this id. That the two belong together is up to the
    // caller.
    mapKeyById[pubkey.GetID()] = key;
    return true;
}

bool CBasicKeyStore::ContainsKey(const CKeyID& id) const
{
    LOCK(cs_KeyStore);
    return mapKeyById.contains(id);
}

bool CBasicKeyStore::FindKey(const CKeyID& id, CKey& keyOut) const
{
    LOCK(cs_KeyStore);
    const auto it = mapKeyById.find(id);
    if (it == mapKeyById.end())
        return false;
    keyOut = it->second;
    return true;
}

void CBasicKeyStore::ListKeyIds(std::set<CKeyID>& idsOut) const
{
    idsOut.clear();
    LOCK(cs_KeyStore);
    // The map yields ids in ascending order, so the hint at the end is right each time and no
    // insertion has to search.
    for (const auto& [id, key] : mapKeyById)
        idsOut.insert(idsOut.end(), id);
}

// Takes no lock itself. FindKey locks while it copies the key, and the costly derivation then
// works on that copy without holding up other threads.
bool CBasicKeyStore::FindPubKey(const CKeyID& id, CPubKey& pubkeyOut) const
{
    CKey key;
    if (!FindKey(id, key))
        return false;
    pubkeyOut = key.DerivePubKey();
    return true;
}

bool CBasicKeyStore::AddCScript(const CScript& script)
{
    // Spending pushes the redeem script as one stack element, and a longer element makes the
    // spending script fail.
    if (script.size() > MAX_SCRIPT_ELEMENT_SIZE)
        return ReportError("CBasicKeyStore::AddCScript() : redeemScripts > %i bytes are invalid",
                           MAX_SCRIPT_ELEMENT_SIZE);
    LOCK(cs_KeyStore);
    mapRedeemScripts[CScriptID(script)] = script;
    return true;
}

bool CBasicKeyStore::HaveRedeemScript(const CScriptID& id) const
{
    LOCK(cs_KeyStore);
    return mapRedeemScripts.contains(id);
}

bool CBasicKeyStore::GetRedeemScript(const CScriptID& id, CScript& scriptOut) const
{
    LOCK(cs_KeyStore);
    const auto it = mapRedeemScripts.find(id);
    if (it == mapRedeemScripts.end())
        return false;
    scriptOut = it->second;
    return true;
}

bool CBasicKeyStore::AddWatchScript(const CScript& script)
{
    LOCK(cs_KeyStore);
    setWatchOnlyScripts.insert(script);
    return true;
}

bool CBasicKeyStore::RemoveWatchScript(const CScript& script)
{
    LOCK(cs_KeyStore);
    setWatchOnlyScripts.erase(script);
    return true;
}

bool CBasicKeyStore::IsWatchOnlyScript(const CScript& script) const
{
    LOCK(cs_KeyStore);
    return setWatchOnlyScripts.contains(script);
}

bool CBasicKeyStore::HasWatchOnly() const
{
    LOCK(cs_KeyStore);
    return !setWatchOnlyScripts.empty();
}

// Kept apart from the watched scripts: a script may be in either set, in both or in none.
bool CBasicKeyStore::AddMultiSigScript(const CScript& script)
{
    LOCK(cs_KeyStore);
    setMultiSigScripts.insert(script);
    return true;
}

bool CBasicKeyStore::RemoveMultiSigScript(const CScript& script)
{
    LOCK(cs_KeyStore);
    setMultiSigScripts.erase(script);
    return true;
}

bool CBasicKeyStore::IsMultiSigScript(const CScript& script) const
{
    LOCK(cs_KeyStore);
    return setMultiSigScripts.contains(script);
}

bool CBasicKeyStore::HasMultiSig() const
{
    LOCK(cs_KeyStore);
    return !setMultiSigScripts.empty();
}
