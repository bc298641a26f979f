/*
 * Works out what one account has by walking through all wallet transactions and then the recorded
 * moves.
 */
#include "commands/account_balance.h"

#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

bool CountsForAccounts(const CWalletTx& wtx)
{
    return wtx.IsFinalNow() && wtx.GetBlocksUntilMature() == 0 && wtx.GetChainDepth() >= 0;
}

CAmount ComputeAccountBalance(const CWallet& wallet, const std::string& strAccount, int nMinDepth,
                              OwnershipFilter filter)
{
    wallet.cs_wallet.AssertHeld();
    CAmount nBalance = 0;
    for (const auto& [txid, wtx] : wallet.ledger.GetTransactions()) {
        if (!CountsForAccounts(wtx))
            continue;
        CAmount nReceived, nSent, nFee;
        wtx.SumAccountAmounts(strAccount, nReceived, nSent, nFee, filter);
        // Only receipts wait for nMinDepth. With nMinDepth 6, 10 received at depth 3 add nothing,
        // while 4 sent at depth 0 with a fee of 1 take off 5.
        if (nReceived != 0 && wtx.GetChainDepth() >= nMinDepth)
            nBalance += nReceived;
        nBalance -= nSent + nFee;
    }
    for (const CAccountingRecord& record : wallet.history.GetMoves())
        if (record.strAccount == strAccount)
            nBalance += record.nCreditDebit;
    return nBalance;
}
