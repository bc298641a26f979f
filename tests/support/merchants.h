#pragma once

#include "qt/requests/openssl_pointers.h"

#include <openssl/x509v3.h>
#include <paymentrequest.pb.h>

#include <ctime>
#include <string>
#include <vector>

struct CTestValidity // of a certificate, in seconds from now
{
    long nFrom = -3'600;
    long nTo = 3'600;
};

// Somebody with a certificate, and the key for it, which is made anew each time.
class CTestIdentity
{
public:
    // Without an issuer, he vouches for himself, as an authority does. Only authorities can issue.
    explicit CTestIdentity(const std::string& strName, const CTestIdentity* issuer = nullptr, bool fAuthority = false,
                           CTestValidity validity = {})
        : key(EVP_EC_gen("P-256"), EVP_PKEY_free), certificate(X509_new())
    {
        static long nSerial = 0;
        X509_set_version(certificate.get(), X509_VERSION_3);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), ++nSerial);
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), validity.nFrom);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), validity.nTo);
        X509_set_pubkey(certificate.get(), key.get());
        if (!strName.empty())
            X509_NAME_add_entry_by_NID(X509_get_subject_name(certificate.get()), NID_commonName, MBSTRING_UTF8,
                                       reinterpret_cast<const unsigned char*>(strName.data()),
                                       static_cast<int>(strName.size()), -1, 0);
        if (!issuer || fAuthority) {
            X509_EXTENSION* extension =
                X509V3_EXT_conf_nid(nullptr, nullptr, NID_basic_constraints, "critical,CA:TRUE");
            X509_add_ext(certificate.get(), extension, -1);
            X509_EXTENSION_free(extension);
        }
        const CTestIdentity& signer = issuer ? *issuer : *this;
        X509_set_issuer_name(certificate.get(), X509_get_subject_name(signer.certificate.get()));
        X509_sign(certificate.get(), signer.key.get(), EVP_sha256());
    }

    // As it stands in requests.
    std::string Certificate() const
    {
        unsigned char* bytes = nullptr;
        const int nLength = i2d_X509(certificate.get(), &bytes);
        const std::string der(reinterpret_cast<const char*>(bytes), static_cast<size_t>(nLength));
        OPENSSL_free(bytes);
        return der;
    }
    std::string Sign(const std::string& text, const EVP_MD* digest) const
    {
        const COpenSSLPointer<EVP_MD_CTX> context(EVP_MD_CTX_new());
        const auto* const bytes = reinterpret_cast<const unsigned char*>(text.data());
        std::string signature(200, '\0');
        size_t nLength = signature.size();
        EVP_DigestSignInit(context.get(), nullptr, digest, nullptr, key.get());
        EVP_DigestSign(context.get(), reinterpret_cast<unsigned char*>(signature.data()), &nLength, bytes, text.size());
        signature.resize(nLength);
        return signature;
    }
    // Trusts him and nobody else.
    X509_STORE* MakeStore() const
    {
        X509_STORE* const store = X509_STORE_new();
        X509_STORE_add_cert(store, certificate.get());
        return store;
    }

private:
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key;
    COpenSSLPointer<X509> certificate;
};

// Signs a request, for its details, with the certificates from his own up to one that somebody trusts.
inline payments::PaymentRequest MakeSignedRequest(const payments::PaymentDetails& details,
                                                  const CTestIdentity& merchant, const std::vector<std::string>& chain,
                                                  const std::string& strPkiType = "x509+sha256")
{
    payments::X509Certificates certificates;
    for (const std::string& certificate : chain)
        certificates.add_certificate(certificate);
    payments::PaymentRequest request;
    request.set_pki_type(strPkiType);
    request.set_pki_data(certificates.SerializeAsString());
    request.set_serialized_payment_details(details.SerializeAsString());
    request.set_signature("");
    request.set_signature(
        merchant.Sign(request.SerializeAsString(), strPkiType == "x509+sha1" ? EVP_sha1() : EVP_sha256()));
    return request;
}
