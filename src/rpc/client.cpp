/*
 * Sends one command to the server as a JSON-RPC request over HTTP and returns the parsed reply.
 * The connection comes first, then TLS if it is wanted, and only then are the credentials read and
 * sent. Failures that may pass with time are thrown as CConnectionFailed, the others as plain
 * std::runtime_error, and a caller can tell by the type whether another try makes sense.
 */
#include "rpc/client.h"

#include "foundation/data_directory.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "rpc/auth_cookie.h"
#include "rpc/http.h"
#include "rpc/json_rpc.h"
#include "rpc/port.h"
#include "rpc/stream.h"
#include "rpc/tls.h"
#include "sockets/host_names.h"
#include "sockets/outbound_socket.h"

#include <limits>
#include <vector>

namespace {

// Tries the addresses of the host in turn and returns the first socket that connects. An unknown
// name is no CConnectionFailed, unlike a host where no address answers.
CSocket ConnectToServer(const std::string& strHost)
{
    std::vector<CNetworkEndpoint> endpoints;
    if (!ResolveEndpoints(strHost, endpoints, GetRpcPort(), true, 0))
        throw std::runtime_error("couldn't find the host " + strHost);
    CSocket socket;
    for (const CNetworkEndpoint& endpoint : endpoints)
        if (ConnectSocketDirectly(endpoint, socket, connectTimeoutMs))
            return socket;
    throw CConnectionFailed("couldn't connect to server");
}

// Whoever listens while no node uses the data directory has taken its port, mostly after a crash. He could answer as he
// likes, and would hear keys and passphrases. A node on another computer may share the directory, and not its locks:
// the user then says where it is.
void RequireOwnNode()
{
    // Either option skips the check, as the lock in the local data directory then says nothing
    // about the server that was named.
    if (!HasArg("-rpcconnect") && !HasArg("-rpccookiefile") && IsLockFree(GetDataDirectoryLockPath()))
        throw CConnectionFailed(
            FormatString("The node does not run, and somebody else listens at its port %u. Nothing was sent.\n"
                         "If it runs elsewhere, or with another data directory, name its computer with -rpcconnect "
                         "(127.0.0.1 for this one).",
                         GetRpcPort()));
}

std::string ReadCredentials()
{
    // Before the configured password too, not just the cookie: either would otherwise go to a
    // stranger.
    RequireOwnNode();
    if (const std::string configured = ConfiguredCredentials(); !configured.empty())
        return configured;
    std::string cookie;
    if (!ReadAuthCookie(cookie))
        throw CConnectionFailed(
            FormatString("You must set rpcpassword=<password> in the configuration file:\n%s\n"
                         "If the file does not exist, create it with owner-readable-only file permissions.",
                         GetConfigFilePath()));
    return cookie;
}

// The body of the reply. The server sends its errors with status 400, 404 and 500.
std::string ReadReply(CRpcStream& stream, const std::string& credentials)
{
    const int nStatus = ReadHttpStatusLine(stream);
    HttpHeaderMap headers;
    std::string body;
    // If the headers cannot be read the body stays empty, which is reported further down unless
    // the status already tells more.
    if (ReadHttpHeaders(stream, headers))
        ReadHttpBody(stream, headers, std::numeric_limits<size_t>::max(), body);
    // The credentials are read a second time. If the cookie has changed since the request was
    // built, the server was restarted in between and the next try can succeed. A configured
    // password is the same both times and falls through to the final error.
    if (nStatus == 401 && ReadCredentials() != credentials)
        throw CConnectionFailed("the server has only just started");
    if (nStatus == 401)
        throw std::runtime_error("incorrect rpcuser or rpcpassword (authorization failed)");
    // The bodies of 400, 404 and 500 hold a JSON error that the caller should see. Others, such as
    // 403 or 503, end here with just their number.
    if (nStatus > 400 && nStatus != 404 && nStatus != 500)
        throw std::runtime_error(FormatString("server returned HTTP error %d", nStatus));
    if (body.empty())
        throw std::runtime_error("no response from server");
    return body;
}

} // namespace

UniValue CallRpcServer(const std::string& strMethod, const UniValue& params)
{
    const std::string strHost = GetArgString("-rpcconnect", DEFAULT_RPC_CONNECT);
    const CSocket socket = ConnectToServer(strHost);
    CRpcStream stream(socket, CRpcStream::FOREVER_MS); // a command may take long
    // Must come before the first write, or the password would cross the network in the clear.
    if (GetArgFlag("-rpcssl", false))
        stream.ConnectTls(*BuildRpcClientTls(strHost));

    // Read only after connecting: while nobody listens, the user hears that the connection failed
    // and not that a password is missing.
    const std::string credentials = ReadCredentials();
    const HttpHeaderMap headers{{"Authorization", "Basic " + EncodeBase64Text(credentials)}};
    stream.Write(BuildHttpPostRequest(BuildJsonRpcRequestText(strMethod, params, 1), headers));

    UniValue reply;
    if (!reply.read(ReadReply(stream, credentials)))
        throw std::runtime_error("couldn't parse reply from server");
    // `get_obj` itself throws when the reply is no object, so this line is left with the empty
    // one. An "error" inside the reply is not looked at here.
    if (reply.get_obj().empty())
        throw std::runtime_error("expected reply to have result, error and id properties");
    return reply;
}
