/*
 * Reads payment requests from files and servers, has them checked, and tells a shop that it was
 * paid. Each transfer passes through Receive, which binds the reply to a handler;
 * netRequestFinished calls that with the whole body unless the size or an error has ended the
 * matter. Files and downloads meet in processPaymentRequest and so face the same checks.
 * netManager is null until initNetManager has run, so no transfer may start before. Failed
 * transfers are reported by TellOfServer, which adds a warning against paying twice if a payment
 * was posted.
 */
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "node/node_settings.h"
#include "qt/models/options_model.h"
#include "qt/models/payments.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "qt/requests/payment_request.h"
#include "qt/requests/request_checks.h"
#include "qt/tools/payment_server.h"

#include <QDebug>
#include <QFile>
#include <QFileInfo>
#include <QNetworkAccessManager>
#include <QNetworkProxy>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QSslError>

#include <algorithm>
#include <optional>
#include <utility>

// The payment server's talk with shops.

namespace {

constexpr qint64 MAX_PAYMENT_REQUEST_SIZE = 50'000; // bytes of a file, or of a server's answer
// Milliseconds. Until then headers without an end can fill the memory, as nobody tells how much of them has come.
constexpr int kMaxSilence = 15'000;

QNetworkRequest MakeNetworkRequest(const QUrl& url, const char* pszAccept)
{
    QNetworkRequest request(url);
    // The clock starts again whenever bytes move, so a slow but steady answer is not cut off by
    // it.
    request.setTransferTimeout(kMaxSilence);
    request.setRawHeader("User-Agent", QByteArray::fromStdString(ClientName));
    request.setRawHeader("Accept", pszAccept);
    request.setRawHeader("Accept-Encoding", "identity"); // or a few bytes could unpack to any size
    return request;
}

bool IsForPayment(const QNetworkReply& reply)
{
    // Only PostPayment sends a POST, so the operation tells whether the user has paid already.
    return reply.operation() == QNetworkAccessManager::PostOperation;
}

} // namespace

bool PaymentServer::readPaymentRequestFromFile(const QString& filename, PaymentRequestPlus& request)
{
    QFile file(filename);
    // Others can name a file, and who opens a pipe may wait for ever.
    if (!QFileInfo(filename).isFile() || !file.open(QIODevice::ReadOnly)) {
        qWarning() << "PaymentServer::readPaymentRequestFromFile: Failed to open" << filename;
        return false;
    }
    // One byte beyond the limit is enough to know: 50,001 bytes read mean too large, 50,000 are
    // accepted, and a huge file is never read whole.
    const QByteArray data = file.read(MAX_PAYMENT_REQUEST_SIZE + 1);
    if (data.size() > MAX_PAYMENT_REQUEST_SIZE) {
        // All three values go into a single arg() call. Filled in one after another, a "%3" in the
        // file name would be taken for a placeholder.
        qWarning() << "PaymentServer::readPaymentRequestFromFile:"
                   << QString("Payment request %1 is too large (%2 bytes, allowed %3 bytes).")
                          .arg(filename, QString::number(file.size()), QString::number(MAX_PAYMENT_REQUEST_SIZE));
        return false;
    }
    return request.parse(data);
}

bool PaymentServer::processPaymentRequest(const PaymentRequestPlus& request, SendCoinsRecipient& recipient)
{
    // No value means that the request is accepted. A refusal is told to the user right here, so
    // the callers add no message.
    const std::optional<CRequestRefusal> refusal =
        CheckPaymentRequest(request, RelayPolicyFromArgs(), optionsModel.getDisplayUnit(), recipient);
    if (refusal)
        Q_EMIT message(refusal->title, refusal->text, MSG_ERROR);
    else if (!recipient.authenticatedMerchant.isEmpty())
        qDebug() << "PaymentServer::processPaymentRequest : Secure payment request from"
                 << recipient.authenticatedMerchant;
    else
        qDebug() << "PaymentServer::processPaymentRequest : Insecure payment request to" << recipient.address;
    return !refusal;
}

bool PaymentServer::IsWebAddress(const QUrl& url)
{
    // QUrl turns the scheme into lower case, so "HTTPS" passes as well. Other schemes and URLs
    // without a host are turned down before anything connects.
    return url.isValid() && !url.host().isEmpty() && (url.scheme() == "https" || url.scheme() == "http");
}

void PaymentServer::initNetManager()
{
    // As a child of the payment server it is deleted along with it.
    netManager = new QNetworkAccessManager(this);
    QNetworkProxy proxy;
    if (OptionsModel::getProxySettings(proxy))
        qDebug() << "PaymentServer::initNetManager : Using SOCKS5 proxy" << proxy.hostName() << ":" << proxy.port();
    else
        qDebug() << "PaymentServer::initNetManager : No active proxy server found.";
    netManager->setProxy(proxy);
}

// ---- What is sent

void PaymentServer::fetchRequest(const QUrl& url)
{
    Receive(netManager->get(MakeNetworkRequest(url, "application/varnex-paymentrequest")), &PaymentServer::TakeRequest);
}

void PaymentServer::fetchPaymentACK(WalletModel& wallet, const SendCoinsRecipient& recipient,
                                    const QByteArray& transaction)
{
    // The recipient carries the request in serialized form. It is parsed again for the payment
    // address and the merchant data, and without such an address there is nobody to tell.
    PaymentRequestPlus request;
    if (recipient.paymentRequest.empty() || !request.parse(QByteArray::fromStdString(recipient.paymentRequest)) ||
        !request.getDetails().has_payment_url())
        return;
    const QUrl url(QString::fromStdString(request.getDetails().payment_url()));
    if (!IsWebAddress(url)) {
        qWarning() << "PaymentServer::fetchPaymentACK : Invalid URL:" << url;
        return;
    }
    payments::Payment payment;
    // The shop gets its own data back as it came, and can match the payment to an order.
    payment.set_merchant_data(request.getDetails().merchant_data());
    payment.add_transactions(transaction.toStdString());
    const std::string strName = tr("Refund from %1").arg(recipient.authenticatedMerchant).toStdString();
    // The name is copied, but the wallet is held by reference and has to outlive the call.
    const auto findRefund = [&asked = wallet.Wallet(), strName] { return GetRefundScript(asked, strName); };
    // The URL and the payment are captured by value, as they are locals of a function that may
    // have returned by then; "mutable" lets the copy of the payment take the refund script.
    Ask(this, findRefund, [this, url, payment](const CScript& script) mutable {
        if (script.empty())
            qWarning("PaymentServer::fetchPaymentACK : Error getting refund key, refund_to not set");
        else
            payment.add_refund_to()->set_script(script.data(), script.size());
        // Sent with or without a refund script, since the shop has to hear of the payment in
        // either case.
        PostPayment(url, payment.SerializeAsString());
    });
}

void PaymentServer::PostPayment(const QUrl& url, const std::string& strPayment)
{
    QNetworkRequest request = MakeNetworkRequest(url, "application/varnex-paymentack");
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/varnex-payment");
    Receive(netManager->post(request, QByteArray::fromStdString(strPayment)), &PaymentServer::TakePaymentACK);
}

// ---- What is answered

void PaymentServer::Receive(QNetworkReply* reply, Handler handler)
{
    // The buffer has to hold more than the limit. With room for just 50,000 bytes, bytesAvailable
    // could stop there and IsTooLarge would not notice that more is coming.
    reply->setReadBufferSize(2 * MAX_PAYMENT_REQUEST_SIZE); // it may send faster than we look
    // The headers alone can give the size away; readyRead covers answers that announce no length
    // or a wrong one.
    connect(reply, &QNetworkReply::metaDataChanged, this, [this, reply] { IsTooLarge(reply); });
    connect(reply, &QNetworkReply::readyRead, this, [this, reply] { IsTooLarge(reply); });
    connect(reply, &QNetworkReply::sslErrors, this, &PaymentServer::reportSslErrors);
    connect(reply, &QNetworkReply::finished, this, [this, reply, handler] { netRequestFinished(reply, handler); });
}

bool PaymentServer::IsTooLarge(QNetworkReply* reply)
{
    // Without the header this is 0 and the bytes received decide. Nothing is read from the reply
    // before it has finished, so bytesAvailable counts all that is buffered: 50,001 announced and
    // none received is already too large.
    const qint64 nAnnounced = reply->header(QNetworkRequest::ContentLengthHeader).toLongLong();
    const qint64 nSize = std::max(nAnnounced, reply->bytesAvailable());
    if (nSize <= MAX_PAYMENT_REQUEST_SIZE)
        return false;
    // Disconnected first, because abort() emits finished, and netRequestFinished would then give
    // the user a second message.
    reply->disconnect(this);
    reply->abort();
    reply->deleteLater();
    const QString text =
        tr("Payment request %1 is too large (%2 bytes, allowed %3 bytes).")
            .arg(reply->url().toString(), QString::number(nSize), QString::number(MAX_PAYMENT_REQUEST_SIZE));
    TellOfServer(tr("Payment request DoS protection"), text, IsForPayment(*reply));
    return true;
}

void PaymentServer::netRequestFinished(QNetworkReply* reply, Handler handler)
{
    // Bytes may have come since the last look. When this is true, the user has been told and the
    // reply is due for deletion.
    if (IsTooLarge(reply))
        return;
    // The deletion waits for the event loop, so the reply can still be used below.
    reply->deleteLater();
    const QUrl url = reply->url();
    if (reply->error() == QNetworkReply::NoError)
        return (this->*handler)(url, reply->readAll());
    // The abort in IsTooLarge does not arrive here, as it disconnects beforehand; what remains is
    // the transfer timeout.
    const bool fSilent = reply->error() == QNetworkReply::OperationCanceledError; // nobody but the clock cancels it
    const QString reason = fSilent ? tr("Connection timed out") : reply->errorString();
    TellOfServer(tr("Payment request error"), tr("Error communicating with %1: %2").arg(url.toString(), reason),
                 IsForPayment(*reply));
}

// They end the connection, which is told as well.
void PaymentServer::reportSslErrors(const QList<QSslError>& errs)
{
    QString text;
    for (const QSslError& error : errs) {
        qWarning() << "PaymentServer::reportSslErrors :" << error;
        text += error.errorString() + '\n';
    }
    Q_EMIT message(tr("Network request error"), text, MSG_ERROR);
}

void PaymentServer::TakeRequest(const QUrl&, const QByteArray& body)
{
    PaymentRequestPlus request;
    SendCoinsRecipient recipient;
    if (!request.parse(body)) {
        qWarning("PaymentServer::netRequestFinished : Error parsing payment request");
        Q_EMIT message(tr("Payment request error"), tr("Payment request cannot be parsed!"), MSG_ERROR);
    } else if (processPaymentRequest(request, recipient))
        Q_EMIT receivedPaymentRequest(recipient);
}

void PaymentServer::TakePaymentACK(const QUrl& url, const QByteArray& body)
{
    payments::PaymentACK answer;
    if (ParseMessage(answer, body.toStdString()))
        return handlePaymentACK(QString::fromStdString(answer.memo()));
    // An acknowledgement answers a posted payment, hence true: an unreadable answer does not undo
    // what was paid.
    TellOfServer(tr("Payment request error"), tr("Bad response from server %1").arg(url.toString()), true);
}

void PaymentServer::TellOfServer(const QString& title, const QString& text, bool fPaid)
{
    qWarning() << "PaymentServer::netRequestFinished:" << text;
    // Only the message to the user gets this sentence; the log has the bare error.
    const QString paid = tr("Your payment was sent. Do not pay again, but ask the shop whether it has arrived.");
    Q_EMIT message(title, fPaid ? paid + "\n\n" + text : text, MSG_ERROR);
}
