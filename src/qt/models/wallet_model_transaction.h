#pragma once

#include "foundation/amount.h"
#include "qt/kit/recipient.h"

#include <QList>

#include <cstddef>
#include <memory>

class CWalletTx;
struct CPreparedPayment;

// One try to pay: whom, and once WalletModel::prepareTransaction was successful, the signed transaction. Destroyed
// without being sent, it gives back what it had reserved in the wallet.
class WalletModelTransaction
{
public:
    explicit WalletModelTransaction(const QList<SendCoinsRecipient>& recipientsIn) : recipients(recipientsIn) {}

    const QList<SendCoinsRecipient>& getRecipients() const { return recipients; }
    CAmount getTotalTransactionAmount() const; // without the fee

    // Of the transaction; null and 0 without one.
    const CWalletTx* getTransaction() const;
    CAmount getTransactionFee() const;
    size_t getTransactionSize() const; // in bytes

private:
    friend class WalletModel;

    const QList<SendCoinsRecipient> recipients;
    std::shared_ptr<CPreparedPayment> payment; // dies on the worker, as that takes cs_wallet
};
