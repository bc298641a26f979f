#pragma once

#include "chainstate/unspent_outputs.h"
#include "foundation/serialize.h"

#include <vector>

// What it takes to take a block off the chain again: the outputs that it spent. It lies in the undo files for years, so
// the bytes never change.

// The outputs that one transaction spent, in the order of its inputs.
struct CTxSpentUndo
{
    std::vector<CSpentOutputUndo> vSpent;

    SERIALIZE_FIELDS(vSpent)
};

// Of the block's transactions after the first, which spends nothing.
struct CBlockUndo
{
    std::vector<CTxSpentUndo> vTxUndo;

    SERIALIZE_FIELDS(vTxUndo)
};
