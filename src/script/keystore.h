#pragma once

#include "chaindata/script.h"
#include "foundation/locks.h"
#include "script/destination.h"
#include "script/key.h"

#include <map>
#include <set>

// Where signing finds keys and redeem scripts, and where the wallet marks scripts that it watches or shares.
// Any thread may call it. What it hands out are copies.
class CKeyStore
{
public:
    virtual ~CKeyStore() = default;

    // Stores the key under the id of the public key, which must be its own.
    virtual bool AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey) = 0;
    // The key must be valid.
    virtual bool AddKey(const CKey& key);
    virtual bool ContainsKey(const CKeyID& id) const = 0;
    // The outputs of this and the next Find and Get operations are unchanged when the store has no answer.
    virtual bool FindKey(const CKeyID& id, CKey& keyOut) const = 0;
    virtual void ListKeyIds(std::set<CKeyID>& idsOut) const = 0;
    virtual bool FindPubKey(const CKeyID& id, CPubKey& pubkeyOut) const = 0;

    // Redeem scripts. False for a script that is too long to be spent.
    virtual bool AddCScript(const CScript& script) = 0;
    virtual bool HaveRedeemScript(const CScriptID& id) const = 0;
    virtual bool GetRedeemScript(const CScriptID& id, CScript& scriptOut) const = 0;

    // Output scripts that are watched without their keys.
    virtual bool AddWatchScript(const CScript& script) = 0;
    virtual bool RemoveWatchScript(const CScript& script) = 0;
    virtual bool IsWatchOnlyScript(const CScript& script) const = 0;
    virtual bool HasWatchOnly() const = 0;

    // Output scripts that several signers share.
    virtual bool AddMultiSigScript(const CScript& script) = 0;
    virtual bool RemoveMultiSigScript(const CScript& script) = 0;
    virtual bool IsMultiSigScript(const CScript& script) const = 0;
    virtual bool HasMultiSig() const = 0;

protected:
    // Guards all that this and derived stores hold.
    mutable CRecursiveMutex cs_KeyStore;
};

// Keeps everything in memory, keys in plain form.
class CBasicKeyStore : public CKeyStore
{
public:
    bool AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey) override;
    bool ContainsKey(const CKeyID& id) const override;
    bool FindKey(const CKeyID& id, CKey& keyOut) const override;
    void ListKeyIds(std::set<CKeyID>& idsOut) const override;
    bool FindPubKey(const CKeyID& id, CPubKey& pubkeyOut) const override;

    bool AddCScript(const CScript& script) override;
    bool HaveRedeemScript(const CScriptID& id) const override;
    bool GetRedeemScript(const CScriptID& id, CScript& scriptOut) const override;

    bool AddWatchScript(const CScript& script) override;
    bool RemoveWatchScript(const CScript& script) override;
    bool IsWatchOnlyScript(const CScript& script) const override;
    bool HasWatchOnly() const override;

    bool AddMultiSigScript(const CScript& script) override;
    bool RemoveMultiSigScript(const CScript& script) override;
    bool IsMultiSigScript(const CScript& script) const override;
    bool HasMultiSig() const override;

protected:
    std::map<CKeyID, CKey> mapKeyById GUARDED_BY(cs_KeyStore);
    std::map<CScriptID, CScript> mapRedeemScripts GUARDED_BY(cs_KeyStore);
    std::set<CScript> setWatchOnlyScripts GUARDED_BY(cs_KeyStore);
    std::set<CScript> setMultiSigScripts GUARDED_BY(cs_KeyStore);
};
