/*
 * Answers what one try to pay costs and contains, from the recipients and the prepared payment.
 */
#include "qt/models/wallet_model_transaction.h"

#include "qt/models/payments.h"

#include <numeric>

CAmount WalletModelTransaction::getTotalTransactionAmount() const
{
    return std::accumulate(recipients.begin(), recipients.end(), CAmount{0},
                           [](CAmount nSum, const SendCoinsRecipient& recipient) { return nSum + recipient.amount; });
}

const CWalletTx* WalletModelTransaction::getTransaction() const
{
    // A payment may be there while its transaction is still empty; size 0 then counts as having
    // none.
    return payment && payment->GetSize() > 0 ? &payment->tx : nullptr;
}

CAmount WalletModelTransaction::getTransactionFee() const
{
    return payment ? payment->nFee : 0;
}

size_t WalletModelTransaction::getTransactionSize() const
{
    return payment ? payment->GetSize() : 0;
}
