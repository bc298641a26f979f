/*
 * Tries two payment requests per input: the raw bytes taken as a request, and a properly signed
 * request with one of three fields changed. Setup runs once, before the inputs, and loads the test
 * root that also stands behind the shop's certificates. Both requests go through the same check,
 * which gives an empty recipient for a refusal and otherwise compares payees and amount with the
 * request that the recipient stores.
 */
#include "../decisions.h"
#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "qt/kit/units.h"
#include "qt/requests/payment_request.h"
#include "qt/requests/request_checks.h"
#include "qt/requests/root_certificates.h"
#include "support/merchants.h"
#include "validation/transaction_checks.h"

#include <numeric>

// A payment request with its certificates is read or refused. Who has not signed it is never named, and what the user
// sees is what he pays.

static const CTestIdentity& Root()
{
    static const CTestIdentity root("Authority");
    return root;
}

extern "C" int LLVMFuzzerInitialize(int*, char***)
{
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    SelectNetworkParams(NET_REGTEST);
    LoadRootCAs(Root().MakeStore());
    return 0;
}

static SendCoinsRecipient Check(const std::string& bytes)
{
    PaymentRequestPlus request;
    SendCoinsRecipient recipient;
    // CheckPaymentRequest gives something that counts as true when it refuses the request.
    if (!request.parse(QByteArray::fromStdString(bytes)) ||
        CheckPaymentRequest(request, CRelayPolicy{}, MertuneUnits::VRX, recipient))
        return {};
    PaymentRequestPlus stored;
    ASSERT(stored.parse(QByteArray::fromStdString(recipient.paymentRequest)));
    const auto payees = stored.getPayTo();
    ASSERT(payees == request.getPayTo());
    ASSERT(recipient.amount == std::accumulate(payees.begin(), payees.end(), CAmount{0},
                                               [](CAmount nSum, const auto& payee) { return nSum + payee.second; }));
    return recipient;
}

// One that a known shop has signed, before somebody changes some of its bytes.
static const payments::PaymentRequest& SignedRequest()
{
    static const payments::PaymentRequest request = [] {
        const CTestIdentity middle("Middle", &Root(), true), shop("Shop", &middle);
        payments::PaymentDetails details;
        details.set_network("regtest");
        details.set_time(1);
        details.add_outputs()->set_script("\x51");
        details.mutable_outputs(0)->set_amount(100'000);
        return MakeSignedRequest(details, shop, {shop.Certificate(), middle.Certificate()});
    }();
    return request;
}

static void Change(std::string& bytes, CFuzzDecisions& decisions)
{
    // A place at the end is allowed. replace takes away no more than is there, so the text can
    // grow: five bytes put at place 8 of ten remove two and leave thirteen. An empty piece changes
    // nothing.
    const size_t nPosition = (decisions.Number(256) << 8 | decisions.Number(256)) % (bytes.size() + 1);
    const auto piece = decisions.Piece();
    bytes.replace(nPosition, piece.size(), std::string(piece.begin(), piece.end()));
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    ASSERT(Check(std::string(data, data + nSize)).authenticatedMerchant.isEmpty());

    CFuzzDecisions decisions(std::span(data, nSize));
    payments::PaymentRequest request = SignedRequest();
    const size_t nChanged = decisions.Number(3);
    Change(*(nChanged == 0   ? request.mutable_pki_data()
             : nChanged == 1 ? request.mutable_serialized_payment_details()
                             : request.mutable_signature()),
           decisions);
    const QString merchant = Check(request.SerializeAsString()).authenticatedMerchant;
    const bool fSame = request.serialized_payment_details() == SignedRequest().serialized_payment_details();
    // An empty merchant is a good answer to any change. If a name is left, it has to be the
    // shop's, and the details must still be the signed ones.
    ASSERT(merchant.isEmpty() || (merchant == "Shop" && fSame));
    return 0;
}
