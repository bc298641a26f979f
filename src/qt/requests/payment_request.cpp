/*
 * Reads payment requests and finds out which merchant, if any, has signed them. parse unpacks two
 * layers, the outer request and the details serialized inside it, and clears the object when
 * either is bad. getMerchant then goes from the kind of signature to the certificates, from these
 * to somebody in the store, and on to the signature and the name; the first step that fails ends
 * it. Each failure goes to the log, while the caller gets just false and an empty name.
 */
#include "qt/requests/payment_request.h"

#include "qt/requests/openssl_pointers.h"

#include <QDateTime>
#include <QDebug>
#include <QScopeGuard>
#include <QSslCertificate>
#include <openssl/err.h>

#include <optional>
#include <span>

namespace {

using Chain = std::vector<COpenSSLPointer<X509>>;

// Returns false in every case, so that a caller can log and give up in one statement.
bool Refuse(const char* pszReason)
{
    qWarning("PaymentRequestPlus::getMerchant : %s", pszReason);
    return false;
}

// Null means that there is nothing to verify. A request that leaves out its pki_type counts as
// "none", the default of the format.
const EVP_MD* DigestOf(const std::string& strPkiType)
{
    if (strPkiType == "x509+sha256")
        return EVP_sha256();
    if (strPkiType == "x509+sha1")
        return EVP_sha1();
    if (strPkiType == "none")
        Refuse("Payment request: pki_type == none");
    else
        qWarning() << "PaymentRequestPlus::getMerchant : Payment request: unknown pki_type"
                   << QByteArray::fromStdString(strPkiType);
    return nullptr;
}

// The first of them has signed. What is no certificate is left out. Nothing when one of them must not be used today.
std::optional<Chain> ReadChain(const payments::X509Certificates& certificates)
{
    const QDateTime now = QDateTime::currentDateTimeUtc();
    Chain chain;
    for (const std::string& strDer : certificates.certificate()) {
        const QSslCertificate cert(QByteArray::fromStdString(strDer), QSsl::Der);
        if (cert.isNull())
            continue;
        const char* pszFault = cert.isBlacklisted() ? "blacklisted" : nullptr;
        // When a certificate is both blacklisted and out of its time, the log names the time.
        // Either one refuses the whole request, even if the chain would hold without this
        // certificate.
        if (now < cert.effectiveDate() || now > cert.expiryDate())
            pszFault = "expired or not yet active";
        if (pszFault) {
            qWarning() << "PaymentRequestPlus::getMerchant : Payment request: certificate" << pszFault << ":" << cert;
            return std::nullopt;
        }
        // The order is kept, as the callers take the first one for the signer.
        if (COpenSSLPointer<X509> decoded = DecodeCertificate(strDer))
            chain.push_back(std::move(decoded));
    }
    return chain;
}

// Null when somebody in the store vouches for the first certificate, by way of the others; else why not.
const char* FindFault(X509_STORE* store, const Chain& chain)
{
    // The stack only borrows the certificates: the chain goes on owning them, and must outlive the
    // check. The chain must not be empty, or subspan(1) and chain[0] would reach past its end.
    const COpenSSLPointer<STACK_OF(X509)> others(sk_X509_new_null());
    for (const COpenSSLPointer<X509>& certificate : std::span(chain).subspan(1))
        sk_X509_push(others.get(), certificate.get());
    const COpenSSLPointer<X509_STORE_CTX> context(X509_STORE_CTX_new());
    if (!context)
        return "error creating X509_STORE_CTX";
    // A result of 1 is the only success. Both functions can also return 0, and X509_verify_cert a
    // negative number, which would pass as true in a plain condition.
    const bool fGood = X509_STORE_CTX_init(context.get(), store, chain[0].get(), others.get()) == 1 &&
                       X509_verify_cert(context.get()) == 1;
    return fGood ? nullptr : X509_verify_cert_error_string(X509_STORE_CTX_get_error(context.get()));
}

// The signature stands in the request, and covers it with an empty one in its place.
bool IsSignedBy(const X509& signer, const EVP_MD* digest, const payments::PaymentRequest& request)
{
    payments::PaymentRequest covered = request;
    // Set to empty and not cleared: a field that is present but empty still takes its tag and a
    // length of zero in the serialized bytes, and the signer has signed those too.
    covered.set_signature("");
    const auto bytes = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    const std::string strCovered = covered.SerializeAsString();
    const std::string& strSignature = request.signature();
    const COpenSSLPointer<EVP_MD_CTX> context(EVP_MD_CTX_new());
    // Compared with 1, because a wrong signature gives 0 and other failures may give negative
    // numbers.
    return context && EVP_DigestVerifyInit(context.get(), nullptr, digest, nullptr, X509_get0_pubkey(&signer)) == 1 &&
           EVP_DigestVerify(context.get(), bytes(strSignature), strSignature.size(), bytes(strCovered),
                            strCovered.size()) == 1;
}

// Empty when there is none, or one that shows only its beginning.
QString CommonNameOf(const X509& certificate)
{
    const X509_NAME* const subject = X509_get_subject_name(&certificate);
    // Without a common name the index is -1, for which the library returns a null entry; the name
    // then comes out empty.
    const X509_NAME_ENTRY* const entry =
        X509_NAME_get_entry(subject, X509_NAME_get_index_by_NID(subject, NID_commonName, -1));
    unsigned char* utf8 = nullptr;
    // The length is negative when the conversion fails, hence the max below. On success the
    // library allocates the buffer, which is freed here once QString has copied it.
    const int nLength = entry ? ASN1_STRING_to_UTF8(&utf8, X509_NAME_ENTRY_get_data(entry)) : 0;
    const QString name = QString::fromUtf8(reinterpret_cast<const char*>(utf8), std::max(0, nLength));
    OPENSSL_free(utf8);
    // A name such as "bank.example", a zero and ".thief" would be shown as "bank.example" wherever
    // text ends at the zero, so it counts as no name.
    return name.contains(QChar::Null) ? QString() : name;
}

} // namespace

bool ParseMessage(google::protobuf::MessageLite& message, const std::string& data)
{
    // When something is missing, the library itself would tell the console so.
    return message.ParsePartialFromString(data) && message.IsInitialized();
}

bool PaymentRequestPlus::parse(const QByteArray& data)
{
    // Resets both messages, so that after a failure IsInitialized is false and getPayTo is empty,
    // even if the outer layer had been read.
    const auto refuse = [this] {
        *this = {};
        return false;
    };
    if (!ParseMessage(paymentRequest, data.toStdString())) {
        qWarning("PaymentRequestPlus::parse : Error parsing payment request");
        return refuse();
    }
    // Checked before the details are read, as a later version may lay them out in another way. A
    // request that names no version has version 1.
    if (paymentRequest.payment_details_version() > 1) {
        qWarning("PaymentRequestPlus::parse : Received up-version payment details, version=%u",
                 paymentRequest.payment_details_version());
        return refuse();
    }
    if (!ParseMessage(details, paymentRequest.serialized_payment_details())) {
        qWarning("PaymentRequestPlus::parse : Error parsing payment details");
        return refuse();
    }
    return true;
}

std::vector<std::pair<CScript, CAmount>> PaymentRequestPlus::getPayTo() const
{
    std::vector<std::pair<CScript, CAmount>> payees;
    for (const payments::Output& output : details.outputs()) {
        const auto* const bytes = reinterpret_cast<const unsigned char*>(output.script().data());
        // The amount is unsigned in the message, so one above the signed range turns negative
        // here. Whoever uses the amounts has to check their range.
        payees.emplace_back(CScript(std::span(bytes, output.script().size())), static_cast<CAmount>(output.amount()));
    }
    return payees;
}

bool PaymentRequestPlus::getMerchant(X509_STORE* certStore, QString& merchant) const
{
    // Comes before any return, so that a name from an earlier request cannot stay behind when this
    // one fails.
    merchant.clear();
    const EVP_MD* const digest = IsInitialized() ? DigestOf(paymentRequest.pki_type()) : nullptr;
    if (!digest)
        return false;
    // Or the next connection would take them for its own.
    const auto forgetErrors = qScopeGuard([] { ERR_clear_error(); });
    payments::X509Certificates certificates;
    if (!ParseMessage(certificates, paymentRequest.pki_data()))
        return Refuse("Payment request: error parsing pki_data");
    const std::optional<Chain> chain = ReadChain(certificates);
    if (!chain)
        return false;
    if (chain->empty())
        return Refuse("Payment request: empty certificate chain");

    const X509& signer = *chain->front();
    // The store has to vouch for the signer before the signature means anything: anybody can sign
    // with a certificate made by himself.
    const char* pszFault = FindFault(certStore, *chain);
    if (!pszFault && !IsSignedBy(signer, digest, paymentRequest))
        pszFault = "Bad signature, invalid PaymentRequest.";
    // The name is assigned only after both checks have passed, so merchant is filled just when the
    // result is true.
    if (!pszFault && (merchant = CommonNameOf(signer)).isEmpty())
        pszFault = "Bad certificate, missing common name.";
    return !pszFault || Refuse(QByteArray("SSL error: ").append(pszFault));
}
