#pragma once

#include "script/base58.h"
#include "script/destination.h"
#include "script/key.h"

// What people see of destinations and private keys. The prefixes, and so what is valid, belong to the selected
// network.

class CChainParams;

class CEncodedAddress : public CBase58Payload<std::vector<unsigned char>>
{
public:
    CEncodedAddress() = default;
    explicit CEncodedAddress(std::string_view text) { SetBase58Text(text); }
    explicit CEncodedAddress(const CTxDestination& destination) { SetDestination(destination); }

    // False, with nothing set, when there is no destination.
    bool SetDestination(const CTxDestination& destination);

    bool IsValid() const;
    bool IsValid(const CChainParams& params) const;
    bool IsScriptAddress() const;

    // CNoDestination when invalid.
    CTxDestination GetDestination() const;
    // False, with `idOut` unchanged, unless this is the address of a key.
    bool ToKeyID(CKeyID& idOut) const;
};

// A private key as text: the secret and, when its public key is written compressed, a byte 1.
class CEncodedSecret : public CBase58Payload<SecureBytes>
{
public:
    // The key must be valid.
    void SetFromKey(const CKey& key);
    // False unless the text is a secret of the selected network.
    bool SetBase58Text(std::string_view text);

    bool IsValid() const;
    // Invalid when this is no secret of the selected network, or not in the range of private keys.
    CKey ToKey() const;
};
