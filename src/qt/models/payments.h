#pragma once

#include "foundation/amount.h"
#include "wallet/coin_control.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_tx.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A payment as the user orders it. Texts are UTF-8.
struct CPaymentOrder
{
    struct CPayee
    {
        std::string strAddress;
        CAmount nAmount = 0;
        std::string strLabel = {};
        std::string strMessage = {};
        // Who has sent a payment request gets exactly what it asks for, wherever that goes. The amount is what the user
        // sees of it.
        std::string strPaymentRequest = {};
        CWallet::Recipients requested = {};
    };
    std::vector<CPayee> payees;
    std::optional<CCoinSelectionControl> control;
    OutputSelectionType type = OUTPUTS_ALL;
    bool fQuickTX = false;
};

inline constexpr int INSANE_FEE_FACTOR = 10'000; // times the least that nodes relay for

enum class PaymentStatus : int
{
    OK,
    InvalidAmount,
    InvalidAddress,
    AmountExceedsBalance,
    AmountWithFeeExceedsBalance,
    DuplicateAddress,
    TransactionCreationFailed,
    TransactionCommitFailed,
    StakingOnlyUnlocked,
    InsaneFee,
    PaymentRequestExpired,
};

struct CPaymentResult
{
    PaymentStatus status = PaymentStatus::OK;
    std::string strReason = {}; // in the user's language, when the payment could not be made
    int64_t nQuickTXLimit = -1; // in whole coins, when the payment is above it
};

// A payment that is signed and not sent. It holds a key for the change, which it gives back under cs_wallet.
struct CPreparedPayment
{
    explicit CPreparedPayment(CWallet& wallet) : changeKey(wallet) {}

    CWalletTx tx;
    CPoolKeyReservation changeKey;
    CAmount nFee = 0;
    size_t GetSize() const; // in bytes; 0 while there is no transaction
};

// These take cs_main and cs_wallet.

// The network locks no more whole coins at once than the limit.
CPaymentResult PreparePayment(CWallet& wallet, const CPaymentOrder& order, int64_t nQuickTXLimit,
                              CPreparedPayment& payment);
// Afterwards the payees are in the address book, under their labels, and payment requests lie with the transaction.
CPaymentResult SendPayment(CWallet& wallet, const CPaymentOrder& order, CPreparedPayment& payment);

// Pays an address of ours to which a shop can send money back: the same one whenever the name is the same. Empty when
// the wallet has no key for it, or cannot write it down.
CScript GetRefundScript(CWallet& wallet, const std::string& strName);

// What the user can pay, or with a choice of coins what those are worth.
CAmount GetSpendableBalance(const CWallet& wallet, const CCoinSelectionControl* pControl);
// Gives a payee his label. An address that is known keeps its purpose.
void LabelPayee(CWallet& wallet, const CTxDestination& destination, const std::string& strLabel);
