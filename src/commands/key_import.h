#pragma once

#include <cstdint>

class CBlockIndex;
class CKey;
class CWallet;

// Before an import that a rescan follows: a restart in between does not forget that. Throws the error object when the
// wallet cannot be written.
void ExpectRescan(CWallet& wallet);

// Looks for the coins of what was imported, from this block on. Throws the error object when some may be missing.
void Rescan(CWallet& wallet, const CBlockIndex* pindexStart, bool fUpdate = true);

// Takes in a key that the wallet does not hold, made at this time, in seconds since 1970: 1 when it may be as old as
// the chain. Then come InvalidateAllTxCaches and a rescan. Throws the error object when the key cannot be stored. The
// caller holds cs_main and cs_wallet.
void ImportKey(CWallet& wallet, const CKey& key, int64_t nCreateTime = 1);

// Takes in a key of any age, and finds its coins. Its address is then one at which the user receives, under the label
// that it has already. False, with nothing done, when the wallet holds the key. Throws the error object when the key
// cannot be stored, or some coins may be missing. The caller holds cs_main and cs_wallet.
bool ImportKeyWithCoins(CWallet& wallet, const CKey& key);
