/*
 * Builds the TLS contexts for both ends of an RPC connection from the options. Both use the same
 * certificate file: the server presents it, and the client trusts what is in it besides the
 * system's authorities. A file that is absent does not stop either of them, whereas one that
 * exists but cannot be used throws.
 */
#include "rpc/tls.h"

#include "foundation/data_directory.h"
#include "foundation/format.h"
#include "foundation/log.h"
#include "foundation/options.h"

#include <boost/asio/ssl/context.hpp>
#include <boost/asio/ssl/host_name_verification.hpp>
#include <boost/filesystem/operations.hpp>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <stdexcept>

namespace fs = boost::filesystem;
namespace ssl = boost::asio::ssl;

namespace {

using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;

fs::path CertificatePath()
{
    return PathFromOption("-rpcsslcertificatechainfile", DEFAULT_RPC_SSL_CERTIFICATE_FILE);
}

// Gives the file to `use` if there is one. Whether there was.
template<typename Use>
bool UseFile(const fs::path& path, Use use)
{
    if (!fs::exists(path))
        return false;
    boost::system::error_code error;
    use(path.string(), error);
    if (error)
        throw std::runtime_error(FormatString("Cannot use %s for RPC over TLS: %s", path, error.message()));
    return true;
}

// The first certificate of a file.
Certificate ReadCertificate(const fs::path& path)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(BIO_new_file(path.c_str(), "r"), BIO_free);
    // Null when the file cannot be opened or holds no certificate; callers must expect that.
    Certificate certificate(file ? PEM_read_bio_X509(file.get(), nullptr, nullptr, nullptr) : nullptr, X509_free);
    // OpenSSL queues errors per thread, and one left behind could be taken for the failure of a
    // later TLS call.
    ERR_clear_error();
    return certificate;
}

std::shared_ptr<ssl::context> NewContext(ssl::context::method method)
{
    auto context = std::make_shared<ssl::context>(method);
    context->set_options(ssl::context::no_sslv2 | ssl::context::no_sslv3 | ssl::context::no_compression);
    return context;
}

} // namespace

std::shared_ptr<ssl::context> BuildRpcServerTls()
{
    const auto context = NewContext(ssl::context::tls_server);
    const fs::path certificate = CertificatePath();
    if (!UseFile(certificate,
                 [&](const std::string& path, auto& error) { context->use_certificate_chain_file(path, error); }))
        LogFormat("ThreadRPCServer ERROR: missing server certificate file %s\n", certificate);

    const fs::path key = PathFromOption("-rpcsslprivatekeyfile", DEFAULT_RPC_SSL_KEY_FILE);
    // After the certificate, so that OpenSSL can refuse a key that does not belong to it.
    if (!UseFile(key, [&](const std::string& path, auto& error) {
            context->use_private_key_file(path, ssl::context::pem, error);
        }))
        LogFormat("ThreadRPCServer ERROR: missing server private key file %s\n", key);

    const std::string ciphers = GetArgString("-rpcsslciphers", DEFAULT_RPC_SSL_CIPHERS);
    // Fails only when not a single cipher of the list is usable. The suites of TLS 1.3 are not
    // governed by it.
    if (SSL_CTX_set_cipher_list(context->native_handle(), ciphers.c_str()) != 1) {
        ERR_clear_error();
        throw std::runtime_error(FormatString("No usable cipher in -rpcsslciphers=%s", ciphers));
    }
    return context;
}

std::shared_ptr<ssl::context> BuildRpcClientTls(const std::string& strHost)
{
    const auto context = NewContext(ssl::context::tls_client);
    context->set_default_verify_paths();
    const fs::path path = CertificatePath();
    UseFile(path, [&](const std::string& file, auto& error) { context->load_verify_file(file, error); });
    // A certificate of that file counts by itself, whoever issued it.
    X509_VERIFY_PARAM_set_flags(SSL_CTX_get0_param(context->native_handle()), X509_V_FLAG_PARTIAL_CHAIN);

    context->set_verify_mode(ssl::verify_peer);
    // Only the first certificate of the file is compared below, though all of them are trusted.
    const std::shared_ptr<X509> known = ReadCertificate(path);
    // Captures copies, as the context calls this long after the function has returned.
    context->set_verify_callback([known, strHost](bool fTrusted, ssl::verify_context& verification) {
        X509_STORE_CTX* const store = verification.native_handle();
        // OpenSSL calls this for the certificates of the chain in turn; depth 0 is the server's
        // own.
        const bool fServer = X509_STORE_CTX_get_error_depth(store) == 0;
        // The very certificate from the file needs no matching host name, so a self-signed one
        // works under whatever address the server is reached. It must still have passed OpenSSL's
        // checks: an expired one comes with `fTrusted` false and is refused.
        if (fTrusted && fServer && known && X509_cmp(known.get(), X509_STORE_CTX_get_current_cert(store)) == 0)
            return true;
        // Rejects what OpenSSL did not trust, and compares the name at depth 0 only.
        return ssl::host_name_verification(strHost)(fTrusted, verification);
    });
    return context;
}
