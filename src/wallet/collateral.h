#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "foundation/uint256.h"
#include "script/destination.h"

#include <vector>

class CPoolKeyReservation;
class CWallet;
class CWalletTx;

// What a masternode's owner locks, in one output.
inline constexpr CAmount MASTERNODE_COLLATERAL = 25'000 * UNITS_PER_COIN;

// An output of the wallet that can back a masternode.
struct CCollateral
{
    COutPoint out;
    CKeyID owner; // whose key signs for it
    int nDepth = 0;
    bool fLocked = false;
};

// Confirmed outputs of exactly this amount that pay to the hash of a key of ours, and that nothing is about to spend:
// the locked ones too.
std::vector<CCollateral> ListCollaterals(const CWallet& wallet);

// Payments that burn the fee of a proposal and carry its hash. Whoever commits them uses the same change key. False
// with the reason in the log.
bool GetBudgetSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, const uint256& hash,
                                 bool fQuickTX);
bool GetCommunityVoteSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey,
                                        const uint256& hash, bool fQuickTX);
