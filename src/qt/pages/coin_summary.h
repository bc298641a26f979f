#pragma once

#include "chaindata/fee_rate.h"
#include "foundation/amount.h"
#include "qt/models/wallet_coins.h"
#include "validation/transaction_checks.h"
#include "wallet/wallet_settings.h"

#include <cstddef>
#include <vector>

// What a payment with chosen coins will come to, before the wallet makes it. The sizes are estimates: signatures vary.

// The coins together, so that each letter of an amount need not look at all of them again.
struct CChosenCoins
{
    CChosenCoins() = default;
    explicit CChosenCoins(const std::vector<CWalletCoin>& coins);
    // In a transaction with so many other bytes; without them, with two outputs.
    double GetPriority(size_t nOtherBytes = 78) const;

    size_t nQuantity = 0;
    CAmount nAmount = 0;
    double dAge = 0;   // amounts times confirmations
    size_t nBytes = 0; // as inputs
    size_t nLongKeys = 0;
};

// What the user wants to pay with them.
struct CPlannedPayment
{
    std::vector<CAmount> amounts = {}; // one for each recipient; 0 until it is typed
    int nParts = 0;                    // 0 without splitting
    bool fQuickTX = false;
    CWalletSettings settings = {};
};

// What the network takes.
struct CNetworkFees
{
    CRelayPolicy policy = {};
    CFeePerKilobyte feeEstimate = {}; // of the pool, for the wallet's target; 0 when it has none
    double dPriorityEstimate = 0;     // 0 or less when it has none
};

struct CCoinSummary
{
    size_t nQuantity = 0;
    CAmount nAmount = 0;
    size_t nBytes = 0;
    double dPriority = 0;
    const char* pszPriority = nullptr; // the word for it, to be translated
    bool fHighPriority = false;        // enough to be sent without a fee
    CAmount nFee = 0;
    bool fExactFee = true; // however large the transaction becomes
    CAmount nAfterFee = 0;
    CAmount nChange = 0; // below 0 when there is not enough
    CAmount nPaid = 0;   // to all recipients
    bool fDust = false;  // somebody gets too little to be sent
};

CCoinSummary Summarize(const CChosenCoins& coins, const CPlannedPayment& payment, const CNetworkFees& network);

// "medium" and the like, to be translated in the context "CoinControlDialog".
const char* PriorityWord(double dPriority, double dEstimate);
