#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

class CWallet;

// An output of the wallet, as a copy that stays good when the wallet changes.
struct CWalletCoin
{
    COutPoint out = {};
    CAmount nAmount = 0;
    std::string strAddress = {}; // empty when it names nobody
    int nDepth = 0;
    int64_t nTime = 0;     // seconds since 1970
    bool fShared = false;  // others must sign, too
    bool fLongKey = false; // not compressed, so that it takes more bytes to spend it

    friend bool operator==(const CWalletCoin&, const CWalletCoin&) = default;
};

std::set<COutPoint> OutPointsOf(const std::vector<CWalletCoin>& coins);

// These take cs_main and cs_wallet.

// What the user can pay with, alone or with others, or has locked. Change stands under the address whose coins it comes
// from.
std::map<std::string, std::vector<CWalletCoin>> ListCoins(const CWallet& wallet);
// Those that can still be spent: the others have gone, or are locked.
std::vector<CWalletCoin> FindCoins(const CWallet& wallet, const std::vector<COutPoint>& outs);
