#pragma once

#include "script/destination.h"

#include <cstdint>
#include <vector>

class CKeyStore;
class CScript;

// What a wallet can do with an output. Also a filter: several bits together.
using OwnershipFilter = uint8_t;
enum OwnershipType : OwnershipFilter
{
    OWN_NONE = 0,
    OWN_WATCH_ONLY = 1, // see it, without its keys
    OWN_MULTISIG = 2,   // spend it together with others
    OWN_SPENDABLE = 4,
    OWN_ALL = OWN_WATCH_ONLY | OWN_SPENDABLE,
};

OwnershipType IsMine(const CKeyStore& keystore, const CScript& scriptPubKey);
OwnershipType IsMine(const CKeyStore& keystore, const CTxDestination& destination);

// Adds the keys of the store that a script names, also through redeem scripts.
void CollectKeys(const CKeyStore& keystore, const CScript& script, std::vector<CKeyID>& ids);
