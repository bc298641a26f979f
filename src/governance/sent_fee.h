#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

class CWallet;

// The payment that burns the fee of an object, when the wallet has one in pool or chain: it may have sent it before the
// last start. Zero without one.
uint256 FindSentFee(const CWallet& wallet, const uint256& hashObject, CAmount nAmount);
