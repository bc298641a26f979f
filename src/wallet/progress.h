#pragma once

#include "wallet/wallet.h"

#include <algorithm>
#include <string>

// Long work of a wallet, as its user sees it. It ends on every way out: nobody could close the display otherwise.
class CWalletProgress
{
public:
    CWalletProgress(CWallet& walletIn, const std::string& strTitleIn) : wallet(walletIn), strTitle(strTitleIn)
    {
        wallet.ShowProgress(strTitle, 0);
    }
    ~CWalletProgress() { wallet.ShowProgress(strTitle, 100); }
    CWalletProgress(const CWalletProgress&) = delete;
    CWalletProgress& operator=(const CWalletProgress&) = delete;

    // From 0 to 1.
    void Show(double dDone) const
    {
        wallet.ShowProgress(strTitle, static_cast<int>(std::clamp(dDone * 100, 1.0, 99.0)));
    }

private:
    CWallet& wallet;
    const std::string strTitle;
};
