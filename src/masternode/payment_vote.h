#pragma once

#include "chaindata/transaction.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <string>
#include <vector>

class CKey;
class CPubKey;

// The address of whoever is paid; empty when the script has none.
std::string PayeeToText(const CScript& payee);

// "mnw": a masternode says whom the block at a height has to pay.
class CMasternodePaymentWinner
{
public:
    CTxIn vin; // the voter's collateral
    int32_t nBlockHeight = 0;
    CScript payee;
    std::vector<unsigned char> vchSig;

    // The name under which peers ask for it: the signature is no part of it.
    uint256 GetHash() const;

    // False for an invalid key.
    bool Sign(const CKey& keyMasternode);
    bool VerifySignature(const CPubKey& pubKeyMasternode) const;

    bool operator==(const CMasternodePaymentWinner&) const = default;
    SERIALIZE_FIELDS(vin, nBlockHeight, payee, vchSig)

private:
    std::string SignedText() const;
};
