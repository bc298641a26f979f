#pragma once

#include <memory>
#include <string>

namespace boost::asio::ssl {
class context;
}

// What TLS connections are made from: certificates, keys and what is accepted of the other side.

inline constexpr char DEFAULT_RPC_SSL_CERTIFICATE_FILE[] = "server.cert";
inline constexpr char DEFAULT_RPC_SSL_KEY_FILE[] = "server.pem";
inline constexpr char DEFAULT_RPC_SSL_CIPHERS[] = "TLSv1.2+HIGH:TLSv1+HIGH:!SSLv2:!aNULL:!eNULL:!3DES:@STRENGTH";

// With the certificate, the key and the ciphers of the options "-rpcssl...". Files that are missing are logged; then no
// client can connect. Throws std::runtime_error when one cannot be used.
std::shared_ptr<boost::asio::ssl::context> BuildRpcServerTls();

// Accepts a server whose certificate the system's authorities, or the file of "-rpcsslcertificatechainfile", vouch for
// and that is made out to this host. The server's own certificate in that file needs no name.
std::shared_ptr<boost::asio::ssl::context> BuildRpcClientTls(const std::string& strHost);
