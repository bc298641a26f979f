#pragma once

#include "chaindata/fee_rate.h"
#include "foundation/amount.h"
#include "mempool/mempool.h"

#include <cstddef>
#include <optional>

// How the user wants to pay. Start-up fills it from the options; commands may change it, under cs_wallet.
struct CWalletSettings
{
    CFeePerKilobyte payTxFeeRate{0};         // "-paytxfee"; 0 leaves it to the node
    CFeePerKilobyte minTxFeeRate{10'000};    // "-mintxfee": when nothing better is known
    bool fPayAtLeastRate = true;             // payTxFeeRate for every begun kilobyte
    CAmount maxTxFeeAmount = UNITS_PER_COIN; // "-maxtxfee"
    bool fSendFreeTransactions = false;      // "-sendfreetransactions"
    int nConfirmTargetBlocks = 1;            // "-txconfirmtarget"
    bool fSpendZeroConfChange = false;       // "-spendzeroconfchange"
    CAmount nReserveBalance = 0;             // kept out of staking
    std::optional<CAmount> nReserveOption;   // "-reservebalance": replaces it at each search for a stake
    int64_t nKeyPoolSize = 1000;             // "-keypool"

    void RestoreReserve() { nReserveBalance = nReserveOption.value_or(nReserveBalance); }
    // The least fee for a transaction of this size.
    CAmount GetRequiredFee(size_t nBytes, const CTxMemPool& mempool, const CFeePerKilobyte& minRelayFeeRate) const;
    // The same with what the pool's estimate is for the target.
    CAmount GetRequiredFee(size_t nBytes, const CFeePerKilobyte& estimate,
                           const CFeePerKilobyte& minRelayFeeRate) const;
};
