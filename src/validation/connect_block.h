#pragma once

#include "chaindata/block.h"
#include "foundation/amount.h"
#include "validation/main_lock.h"
#include "validation/undo_data.h"

#include <vector>

class CBlockIndex;
class CCoinsViewCache;
class CScriptCheckQueue;
class CValidationState;

// What there is to remember of a connected block.
struct CConnectedBlock
{
    CBlockUndo undo;
    CAmount nMintedValue = 0;
    CAmount nExpectedValue = 0; // that its height and fees allow; more is a budget's
    CAmount nMoneyTotal = 0;
    std::vector<uint32_t> vTxOffsets; // of each transaction, from the end of the block's header
};

// Applies a block that has passed CheckBlock to the coins of its parent, if the rules allow it. `index` is the block's
// entry; it may be one that is not in the tree. Nothing is stored. After a failure `view` is half changed: throw it
// away. Scripts are not run below the last checkpoint.
bool ConnectBlock(const CBlock& block, CValidationState& state, const CBlockIndex& index, CCoinsViewCache& view,
                  CScriptCheckQueue& scriptQueue, bool fUseCheckpoints, CConnectedBlock& connected) REQUIRES(cs_main);

// Takes the block off the coins again, which are those after it. False when the undo data does not belong to the block;
// `view` is then half changed. With `pfClean` it also goes on where the coins are not what the block must have left,
// and tells so.
bool DisconnectBlock(const CBlock& block, const CBlockUndo& undo, const CBlockIndex& index, CCoinsViewCache& view,
                     bool* pfClean = nullptr);
