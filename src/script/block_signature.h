#pragma once

#include "script/checked_signatures.h"

#include <optional>

class CBlock;
class CKeyStore;

// Who stakes a coin for a block signs it with the key that the second output of the coinstake pays to. That output has
// to show the public key itself: against the hash of a key no signature can be checked.

// The key that the coinstake shows; an invalid one when it shows none.
CPubKey GetStakeKey(const CTransaction& coinstake);

// What the block's signature claims. Nothing without such a key. The claim points into the block.
std::optional<CSignatureClaim> GetBlockSignatureClaim(const CBlock& block);

// A block without a coinstake must have no signature. Others must have the one form of it that CKey::SignDer writes:
// the hash of a block does not cover its signature, and anybody could blow up a looser one. So a false signature says
// nothing against the hash: the true block may still come. What CCheckedSignatures holds is not checked again.
bool VerifyBlockSignature(const CBlock& block);

// False when the block has no such key, or the store does not know it.
bool SignWithStakeKey(CBlock& block, const CKeyStore& keystore);
