#pragma once

#include "chaindata/script.h"

class CKeyStore;
class UniValue;

// The redeem script that asks for `nRequired` signatures of the keys. A key is the hex of a public key or, with the key
// store of a wallet, the address of one of its own. Throws std::runtime_error, with the reason for the user, when there
// is no such script or it could not be spent.
CScript BuildMultisigRedeemScript(int nRequired, const UniValue& keys, const CKeyStore* pKeystore);
