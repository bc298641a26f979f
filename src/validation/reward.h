#pragma once

#include "foundation/amount.h"

#include <cstdint>

// How much money there may be. All of this is consensus, of the selected network.

// From zero to all money that will ever exist.
bool IsAmountInRange(CAmount nValue);

// What a block may create by the height of its PARENT, fees aside. `nMoneyTotal` exists already: a parent's
// CBlockIndex::nMoneyTotal.
CAmount GetBlockRewardAt(int32_t nHeight, CAmount nMoneyTotal);

// Whether whoever stakes a block may take its fees, too, by the height of its PARENT. Miners always may.
bool DoStakersEarnFees(int32_t nHeight);

// The part of it that belongs to the masternode.
CAmount GetMasternodeShare(int32_t nHeight, CAmount nBlockValue);
