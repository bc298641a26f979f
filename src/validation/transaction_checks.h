#pragma once

#include "chaindata/block.h"
#include "chaindata/fee_rate.h"

#include <cstddef>
#include <cstdint>
#include <string>

class CCoinsViewCache;
class CValidationState;

// What can be said of a transaction before its inputs are looked at, or with its spent outputs at hand.

inline constexpr size_t MAX_TX_SIZE = MAX_BLOCK_SIZE;
inline constexpr uint32_t MAX_BLOCK_SIGOPS = 40'000;
inline constexpr uint32_t MAX_STANDARD_TX_SIGOPS = 8'000;
inline constexpr size_t MAX_STANDARD_TX_SIZE = 99'999;
inline constexpr uint32_t FIRST_LOCK_TIME_IN_SECONDS = 500'000'000; // below it, lock times are heights

// Consensus.
bool CheckTransaction(const CTransaction& tx, CValidationState& state);

// Whether the transaction may stand in a block of this height and time.
bool IsTxFinalAt(const CTransaction& tx, int nBlockHeight, int64_t nBlockTime);

// How many signatures it may take to check the scripts. The first counts those that stand in the transaction, the
// second those in the redeem scripts that its inputs show; `view` has every output that they spend.
uint32_t CountLegacySigOps(const CTransaction& tx);
uint32_t CountP2SHSigOps(const CTransaction& tx, const CCoinsViewCache& view);

// What this node relays and mines beyond consensus.
struct CRelayPolicy
{
    CFeePerKilobyte minRelayFeeRate{10'000}; // "-minrelaytxfee"
    bool fPermitBareMultisig = true;         // "-permitbaremultisig"
    bool fRelayPriority = true;              // "-relaypriority"
    int64_t nFreeRelayLimit = 15;            // "-limitfreerelay": thousands of bytes a minute

    // Worth less than a third of what it costs to spend it.
    bool IsDust(const CTxOut& txout) const;
};

// False with the first rule that is broken, as peers are told it. Height and time are those of the next block.
bool IsTxStandard(const CTransaction& tx, const CRelayPolicy& policy, int nNextHeight, int64_t nTime,
                  std::string& strReason);
// `view` has every output that the transaction spends.
bool AreTxInputsStandard(const CTransaction& tx, const CCoinsViewCache& view);
