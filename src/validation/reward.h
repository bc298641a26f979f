#pragma once

#include "foundation/amount.h"

#include <cstdint>

class CBlockIndex;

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

// In the first blocks of each cycle the community pays for what it has voted for. This money is created beside the
// rewards.
constexpr int32_t BUDGET_PAYMENT_BLOCKS = 100;
int32_t GetBudgetCycleBlocks();
// The most that a cycle may pay, by the height at which it starts.
CAmount GetCycleBudgetLimit(int32_t nHeight);
// What is left of it for the block after this one: 0 where the budget pays nothing. Whatever an earlier block of the
// cycle has created beyond its own reward is spent.
CAmount GetBudgetLeft(const CBlockIndex& indexPrev);
