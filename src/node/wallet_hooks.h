#pragma once

#include "wallet/wallet_hooks.h"

// The wallet of one node among others.
class CNodeWalletHooks : public CWalletHooks
{
public:
    void RelayTransaction(const CTransaction& tx) override;
};
