#pragma once

#include <QString>

#include <functional>
#include <string>

class CWallet;
struct TransactionRecord;

namespace TransactionDesc {

// Who signed a payment request, from its bytes. Empty when nobody known did.
using GetMerchant = std::function<QString(const std::string& strRequest)>;

// All that the wallet knows about the transaction of a row, as rich text, with amounts in the unit. Empty when it no
// longer has it. Takes cs_main and cs_wallet.
QString toHTML(const CWallet& wallet, const TransactionRecord& record, int unit, const GetMerchant& getMerchant = {});

} // namespace TransactionDesc
