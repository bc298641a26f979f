#include "commands/account_balance.h"

#include "wallet/wallet.h"

bool CountsForAccounts(const CWalletTx& wtx)
{
    return wtx.IsFinalNow() && wtx.GetBlocksUntilMature() == 0 && wtx.GetChainDepth() >= 0;
}

CAmount ComputeAccountBalance(const CWallet& wallet, const std::string& strAccount, int nMinDepth,
                              OwnershipFilter filter)
{
    CAmount nBalance = 0;
    for (const auto& [txid, wtx] : wallet.mapWallet) {
        if (!CountsForAccounts(wtx))
            continue;
        CAmount nReceived, nSent, nFee;
        wtx.SumAccountAmounts(strAccount, nReceived, nSent, nFee, filter);
        if (nReceived != 0 && wtx.GetChainDepth() >= nMinDepth)
            nBalance += nReceived;
        nBalance -= nSent + nFee;
    }
    for (const CAccountingRecord& record : wallet.listAccountingRecords)
        if (record.strAccount == strAccount)
            nBalance += record.nCreditDebit;
    return nBalance;
}
