#pragma once

#include "foundation/amount.h"

#include <cstdint>

class CChainState;
struct CBlockCandidate;

// Fills the template with transactions of the memory pool: first those whose coins are old, then those that pay the
// most for their size. A transaction follows those that it spends from. Returns their fees. The caller holds cs_main.
CAmount ChooseTransactions(CChainState& chain, CBlockCandidate& candidate, int nHeight);
