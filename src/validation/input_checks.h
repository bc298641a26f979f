#pragma once

#include "validation/undo_data.h"

#include <cstdint>
#include <vector>

class CCoinsViewCache;
class CScriptCheck;
class CTransaction;
class CValidationState;

// What a transaction must keep to where its inputs spend what `view` holds, scripts aside, in a block at
// `nSpendHeight`. A coinbase spends nothing and passes.
bool CheckInputs(const CTransaction& tx, CValidationState& state, const CCoinsViewCache& view, int nSpendHeight);

// Appends the checks of its input scripts, for a CScriptCheckQueue, but for those that CCheckedSignatures spares us. A
// coinbase has none.
void AppendScriptChecks(std::vector<CScriptCheck>& checks, const CTransaction& tx, const CCoinsViewCache& view,
                        uint32_t nFlags);
// Runs them here and now. The state tells a rule of the chain from a rule that only this node has.
bool CheckInputScripts(const CTransaction& tx, CValidationState& state, const CCoinsViewCache& view, uint32_t nFlags,
                       bool fStoreInCache);

// Spends what the transaction spends, which must be there, and adds what it makes.
CTxSpentUndo ApplyTxToCoins(const CTransaction& tx, CCoinsViewCache& view, int nHeight);
