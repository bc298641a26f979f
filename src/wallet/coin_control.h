#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "script/destination.h"

#include <set>

// Which outputs a choice of coins looks at.
enum OutputSelectionType
{
    OUTPUTS_ALL = 1,
    OUTPUTS_NOT_COLLATERAL = 3,  // chosen like all; the texts of errors differ
    OUTPUTS_COLLATERAL_ONLY = 5, // those of exactly a masternode's collateral, locked ones too
    OUTPUTS_STAKABLE = 6,        // chosen like all
};

// What the user decides about a payment.
struct CCoinSelectionControl
{
    std::set<COutPoint> setChosenOutputs; // pay with these
    bool fAllowUnselected = false;        // and with others, if they are not enough
    CTxDestination changeDestination;     // instead of a new address
    bool fSplitOutputs = false;           // into so many equal ones
    int nSplitCount = 1;

    bool HasSelected() const { return !setChosenOutputs.empty(); }
};

// What an instant payment pays at least: masternodes lock none for less.
inline constexpr CAmount MIN_QUICKTX_FEE = UNITS_PER_COIN / 100;

// How CWallet::CreateTransaction makes a payment.
struct CPaymentOptions
{
    const CCoinSelectionControl* pControl = nullptr;
    OutputSelectionType type = OUTPUTS_ALL;
    bool fQuickTX = false; // it is to be locked at once
    CAmount nFeeToPay = 0; // at least
};

enum class WatchOnly
{
    Exclude,
    Only,
    Include,
};

// What CWalletLedger::ListAvailableOutputs lists.
struct COutputFilter
{
    bool fOnlyConfirmed = true;
    const CCoinSelectionControl* pControl = nullptr; // only what it has chosen, unless it allows others
    bool fIncludeZeroValue = false;
    OutputSelectionType type = OUTPUTS_ALL;
    bool fQuickTX = false; // only what an instant payment may spend
    WatchOnly watchOnly = WatchOnly::Exclude;
};
