#pragma once

#include "foundation/amount.h"
#include "wallet/ownership.h"

#include <string>

class CWallet;
class CWalletTx;

// What an account has: what it received with at least so many confirmations, and moves, without all that it sent, also
// when that is not confirmed. May be below zero. The caller holds cs_main and cs_wallet.
CAmount ComputeAccountBalance(const CWallet& wallet, const std::string& strAccount, int nMinDepth,
                              OwnershipFilter filter);

// Whether the transaction has a place in the books: it is final and mature, and in the chain or the pool.
bool CountsForAccounts(const CWalletTx& wtx);
