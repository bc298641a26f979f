#pragma once

#include "foundation/amount.h"
#include "qt/kit/recipient.h"

#include <QString>

#include <optional>
#include <string>

class PaymentRequestPlus;
struct CRelayPolicy;

// Why a request is not paid, for a message box.
struct CRequestRefusal
{
    QString title;
    QString text;
};

// Whether a request can be paid here and now. Then the recipient is what the user sees of it: whom he pays, how much
// and why, and who has signed that, if somebody did for whom the root certificates vouch. Amounts that people read are
// in the unit.
std::optional<CRequestRefusal> CheckPaymentRequest(const PaymentRequestPlus& request, const CRelayPolicy& policy,
                                                   int unit, SendCoinsRecipient& recipient);

// Whether it is too late to pay it.
std::optional<CRequestRefusal> CheckExpiry(const PaymentRequestPlus& request);

// Who signed a request, from its bytes. Empty when nobody known did.
QString MerchantOf(const std::string& strRequest);
