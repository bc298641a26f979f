#pragma once

#include <openssl/evp.h>
#include <openssl/x509.h>
#include <openssl/x509_vfy.h>

#include <memory>

// Owners of what the library hands out.
struct CFreeOpenSSL
{
    void operator()(X509* certificate) const { X509_free(certificate); }
    void operator()(X509_STORE* store) const { X509_STORE_free(store); }
    void operator()(X509_STORE_CTX* context) const { X509_STORE_CTX_free(context); }
    void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
    void operator()(STACK_OF(X509) * certificates) const { sk_X509_free(certificates); } // not what is in it
};
template<typename T>
using COpenSSLPointer = std::unique_ptr<T, CFreeOpenSSL>;

// Null when the bytes are no certificate.
template<typename Bytes>
COpenSSLPointer<X509> DecodeCertificate(const Bytes& der)
{
    const auto* bytes = reinterpret_cast<const unsigned char*>(der.data());
    return COpenSSLPointer<X509>(d2i_X509(nullptr, &bytes, static_cast<long>(der.size())));
}
