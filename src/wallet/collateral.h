#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <string>

class CKey;
class CPoolKeyReservation;
class CPubKey;
class CWallet;
class CWalletTx;
struct CTxIn;

// What a masternode's owner locks, in one output.
inline constexpr CAmount MASTERNODE_COLLATERAL = 25'000 * UNITS_PER_COIN;

// What masternodes and proposals need of a wallet. Functions return false with the reason in the log.

// The collateral of a masternode: the first one, or the one at this transaction and index, as texts of the user.
bool GetMasternodeVinAndKeys(CWallet& wallet, CTxIn& txin, CPubKey& pubkey, CKey& key, const std::string& strTxid = "",
                             const std::string& strOutputIndex = "");

// Payments that burn the fee of a proposal and carry its hash. Whoever commits them uses the same change key.
bool GetBudgetSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, const uint256& hash,
                                 bool fQuickTX);
bool GetCommunityVoteSystemCollateralTX(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey,
                                        const uint256& hash, bool fQuickTX);
