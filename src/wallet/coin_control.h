#pragma once

#include "chaindata/transaction.h"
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
