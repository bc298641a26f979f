#pragma once

#include "foundation/amount.h"

// Each coin counts in one of these.
struct CBalance
{
    CAmount available = 0; // to pay with
    CAmount pending = 0;   // until a block has it
    CAmount immature = 0;  // rewards that cannot be spent yet
    CAmount locked = 0;    // by the user or for a masternode, whatever else it is

    CAmount GetTotal() const { return available + pending + immature + locked; }
    friend bool operator==(const CBalance&, const CBalance&) = default;
};

struct CWalletBalances
{
    CBalance own;
    CBalance watchOnly;

    friend bool operator==(const CWalletBalances&, const CWalletBalances&) = default;
};
