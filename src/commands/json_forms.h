#pragma once

#include "commands/help.h"
#include "foundation/uint256.h"

class CBlock;
class CBlockIndex;
class CChainState;
class CTransaction;
class UniValue;

// Blocks and transactions as commands and REST show them. Amounts are numbers with eight decimals. All take cs_main for
// themselves, and only for a moment.

// How many times as hard as the easiest target of the compact form 0x1d00ffff. 1 without a block.
double BlockDifficulty(const CBlockIndex* pindex);

// `index` is the block's own entry. "tx" has the transactions whole, or their ids.
UniValue BlockToJson(const CChainState& chain, const CBlock& block, const CBlockIndex& index, bool fTxDetails);
UniValue HeaderToJson(const CBlock& block, const CBlockIndex& index);

// Appends the transaction and, unless the hash is zero, what is known of the block that holds it.
void TransactionToJson(const CChainState& chain, const CTransaction& tx, const uint256& hashBlock, UniValue& object);

// What the help tells of a script that ScriptPubKeyToJson shows.
std::vector<CHelpValue> ScriptHelp(bool fWithHex);
