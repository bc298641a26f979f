/*
 * Decides whether a payment request may be paid, and turns it into a recipient for the wallet. The
 * checks run from the cheap ones, network and expiry, to the certificates and then to the single
 * outputs. A refusal comes back as a title and a text, and an empty optional means that all is
 * well. The serialized request is kept with the recipient, so that MerchantOf can later find the
 * name again.
 */
#include "qt/requests/request_checks.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/requests/payment_request.h"
#include "qt/requests/root_certificates.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/transaction_checks.h"

#include <QCoreApplication>
#include <QStringList>

namespace {

struct PaymentServer // whose texts these are
{
    Q_DECLARE_TR_FUNCTIONS(PaymentServer)
};

CRequestRefusal Reject(const QString& text)
{
    return {PaymentServer::tr("Payment request rejected"), text};
}

CRequestRefusal Fail(const QString& text)
{
    return {PaymentServer::tr("Payment request error"), text};
}

// Adds up the outputs, and lists whom they pay.
std::optional<CRequestRefusal> CheckOutputs(const PaymentRequestPlus& request, const CRelayPolicy& policy, int unit,
                                            SendCoinsRecipient& recipient)
{
    QStringList addresses;
    for (const auto& [script, nAmount] : request.getPayTo()) {
        CTxDestination destination;
        // A script without an address cannot be shown to the user, so it is accepted only when a
        // verified merchant stands for it. It then adds to the amount but not to the list of
        // addresses.
        if (ExtractScriptDestination(script, destination))
            addresses << QString::fromStdString(CEncodedAddress(destination).ToBase58());
        else if (recipient.authenticatedMerchant.isEmpty())
            return Reject(PaymentServer::tr("Unverified payment requests to custom payment scripts are unsupported."));
        // Compares with what is left and does not add first, so the sum cannot overflow. If the
        // maximum were 100 and 70 were added up, 30 would pass and 31 be refused. Negative amounts
        // are possible, since getPayTo casts from unsigned.
        if (nAmount < 0 || nAmount > Params().GetMaxMoney() - recipient.amount)
            return Fail(PaymentServer::tr("The requested payment amount is more than there is."));
        if (policy.IsDust(CTxOut(nAmount, script)))
            return Fail(PaymentServer::tr("Requested payment amount of %1 is too small (considered dust).")
                            .arg(MertuneUnits::formatWithUnit(unit, nAmount)));
        recipient.amount += nAmount;
    }
    recipient.address = GUIUtil::ShortText(addresses.join('\n'));
    return std::nullopt;
}

} // namespace

std::optional<CRequestRefusal> CheckPaymentRequest(const PaymentRequestPlus& request, const CRelayPolicy& policy,
                                                   int unit, SendCoinsRecipient& recipient)
{
    // Starts from an empty recipient, as CheckOutputs adds to its amount. After a refusal it may
    // be filled in part, so it is of use only when nothing is returned.
    recipient = {};
    if (!request.IsInitialized())
        return Fail(PaymentServer::tr("Payment request is not initialized."));
    if (request.getDetails().network() != Params().GetNetworkName())
        return Reject(PaymentServer::tr("Payment request network doesn't match client network."));
    if (const std::optional<CRequestRefusal> expired = CheckExpiry(request))
        return expired;

    request.SerializeToString(&recipient.paymentRequest);
    recipient.message = GUIUtil::ShortText(QString::fromStdString(request.getDetails().memo()));
    // Has to come before CheckOutputs, which asks for the name. The result can be ignored: a
    // request that is not verified leaves the name empty and may still be paid, if its scripts
    // have addresses.
    request.getMerchant(getCertStore(), recipient.authenticatedMerchant);
    return CheckOutputs(request, policy, unit, recipient);
}

std::optional<CRequestRefusal> CheckExpiry(const PaymentRequestPlus& request)
{
    const payments::PaymentDetails& details = request.getDetails();
    // A request without an expiry never expires. With one of 100 it still passes at time 100, and
    // is refused at 101.
    if (details.has_expires() && static_cast<int64_t>(details.expires()) < GetTime())
        return Reject(PaymentServer::tr("Payment request has expired."));
    return std::nullopt;
}

// Verifies everything anew, against the store and the time of the call. A request that had a name
// when it was paid can therefore give an empty one later, for instance once a certificate has
// expired.
QString MerchantOf(const std::string& strRequest)
{
    PaymentRequestPlus request;
    QString merchant;
    if (request.parse(QByteArray::fromStdString(strRequest)))
        request.getMerchant(getCertStore(), merchant);
    return merchant;
}
