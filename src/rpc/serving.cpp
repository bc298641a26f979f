#include "rpc/serving.h"

#include "foundation/clock.h"
#include "foundation/encodings.h"
#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "foundation/text.h"
#include "rpc/http.h"
#include "rpc/places.h"
#include "rpc/requests.h"
#include "rpc/rest.h"
#include "rpc/stream.h"

#include <boost/thread/exceptions.hpp>

namespace {

constexpr int64_t kHeadTimeMs = 30'000;    // for the whole head of a request, from the moment that we wait for it
constexpr int64_t kPatienceMs = 30'000;    // without progress in a body or a reply
constexpr int64_t kFarewellTimeMs = 2'000; // for the client to take the last reply and close
constexpr size_t kMaxBodySize = 32 << 20;
constexpr size_t kMaxIgnoredBodySize = 8192; // of REST requests, which need none and no password

struct CHttpRequest
{
    int nProto = 0;
    std::string strMethod;
    std::string strPath;
    HttpHeaderMap headers;
};

// The requests of one connection. Each step returns whether the connection goes on.
class CRequestLoop
{
public:
    CRequestLoop(CRPCConnection& connectionIn, CRpcStream& streamIn, const CRPCServing& servingIn)
        : connection(connectionIn), stream(streamIn), serving(servingIn)
    {}

    bool ServeNext();

private:
    bool ServeJsonRpc(const CHttpRequest& request);
    bool ServeRest(const CHttpRequest& request);
    // Reads the body and says whether more requests may follow it.
    bool FinishReading(const CHttpRequest& request, size_t nMaxBodySize, std::string& body);
    bool Refuse(int nStatus);
    bool Reply(int nStatus, bool fKeepAlive, const std::string& contentType, const std::string& body);

    CRPCConnection& connection;
    CRpcStream& stream;
    const CRPCServing& serving;
};

bool CRequestLoop::ServeNext()
{
    CHttpRequest request;
    stream.SetDeadline(kHeadTimeMs);
    if (!ReadHttpRequestLine(stream, request.nProto, request.strMethod, request.strPath))
        return false;
    connection.waitingSince = CRPCConnection::Clock::now();
    if (!ReadHttpHeaders(stream, request.headers))
        return false;
    stream.ClearDeadline();

    if (request.strPath == "/")
        return ServeJsonRpc(request);
    if (serving.fRest && request.strPath.starts_with("/rest/"))
        return ServeRest(request);
    return Refuse(404);
}

bool CRequestLoop::ServeJsonRpc(const CHttpRequest& request)
{
    // Before the body, which may be large.
    const auto authorization = request.headers.find("authorization");
    if (authorization == request.headers.end())
        return Refuse(401);
    if (!IsHttpAuthorized(authorization->second, serving.strUserColonPass)) {
        LogFormat("ThreadRPCServer incorrect password attempt from %s\n", connection.peer.FormatIP());
        SleepMillis(250); // slows down guessing
        return Refuse(401);
    }
    std::string body;
    const bool fMayContinue = FinishReading(request, kMaxBodySize, body);
    const CRpcReply reply = ProcessJsonRpcBody(std::move(body));
    return Reply(reply.nStatus, fMayContinue && reply.nStatus == 200, "application/json", reply.text);
}

bool CRequestLoop::ServeRest(const CHttpRequest& request)
{
    std::string ignored;
    const bool fMayContinue = FinishReading(request, kMaxIgnoredBodySize, ignored);
    const CRPCLongPlace place; // until the client has taken the reply
    try {
        if (!place)
            throw RestErr{503, "Service temporarily unavailable: too many requests"};
        const std::optional<CRestReply> reply = RestDispatch(request.strPath);
        return reply ? Reply(200, fMayContinue, reply->contentType, reply->body) : Refuse(404);
    } catch (const RestErr& refusal) {
        return Reply(refusal.status, false, "text/plain", refusal.message + "\r\n");
    }
}

bool CRequestLoop::FinishReading(const CHttpRequest& request, size_t nMaxBodySize, std::string& body)
{
    // What is left of a body that was refused must not be read as the next request.
    const bool fWhole = ReadHttpBody(stream, request.headers, nMaxBodySize, body);
    connection.waitingSince = CRPCConnection::NOT_WAITING;
    return fWhole && serving.fKeepAlive && HttpKeepAliveWanted(request.headers, request.nProto);
}

bool CRequestLoop::Refuse(int nStatus)
{
    stream.Write(BuildHttpErrorReply(nStatus));
    return false;
}

bool CRequestLoop::Reply(int nStatus, bool fKeepAlive, const std::string& contentType, const std::string& body)
{
    // One piece for the network where that is cheap; a large body is not copied.
    constexpr size_t nLarge = 1 << 20;
    std::string head = BuildHttpReply(nStatus, fKeepAlive, body.size(), contentType);
    if (body.size() < nLarge)
        return stream.Write(head += body) && fKeepAlive;
    return stream.Write(head) && stream.Write(body) && fKeepAlive;
}

// Whatever went wrong is the client's affair alone.
void ReportFailure(CRPCConnection& connection, CRpcStream& stream, const char* reason)
{
    LogFormat("ThreadRPCServer request from %s failed: %s\n", connection.peer.FormatIP(), reason);
    stream.Write(BuildHttpErrorReply(500));
}

void ServeRequests(CRPCConnection& connection, CRpcStream& stream, const CRPCServing& serving)
{
    CRequestLoop requests(connection, stream, serving);
    try {
        while (!IsShutdownRequested() && requests.ServeNext())
            connection.waitingSince = CRPCConnection::Clock::now();
    } catch (const boost::thread_interrupted&) {
        throw;
    } catch (const std::exception& e) {
        ReportFailure(connection, stream, e.what());
    } catch (...) {
        ReportFailure(connection, stream, "unknown exception");
    }
}

} // namespace

void ServeRpcConnection(CRPCConnection& connection, const CRPCServing& serving)
{
    try {
        CRpcStream stream(connection.socket, kPatienceMs);
        if (serving.pTls) {
            stream.SetDeadline(kHeadTimeMs);
            stream.AcceptTls(*serving.pTls);
        }
        ServeRequests(connection, stream, serving);
        connection.waitingSince = CRPCConnection::Clock::now(); // it may make room for others while it leaves

        // Closing with bytes unread would take the last reply back from the client.
        ShutDownSocket(connection.socket, SHUT_WR);
        stream.SetDeadline(kFarewellTimeMs);
        stream.DiscardInput();
    } catch (const boost::thread_interrupted&) {
        // The server stops.
    } catch (const std::exception& e) {
        LogFormatCategory("rpc", "RPC connection from %s failed: %s\n", connection.peer.FormatIP(), e.what());
    }
}

bool IsHttpAuthorized(const std::string& strAuthorization, const std::string& strUserColonPass)
{
    constexpr std::string_view scheme = "Basic ";
    if (!strAuthorization.starts_with(scheme))
        return false;
    size_t nBegin = scheme.size();
    while (nBegin < strAuthorization.size() && IsSpace(strAuthorization[nBegin]))
        ++nBegin;
    const std::string given = DecodeBase64Text(strAuthorization.substr(nBegin));
    if (strUserColonPass.empty())
        return given.empty();
    size_t nDifference = given.size() ^ strUserColonPass.size();
    for (size_t i = 0; i < given.size(); ++i)
        nDifference |= static_cast<unsigned char>(given[i] ^ strUserColonPass[i % strUserColonPass.size()]);
    return nDifference == 0;
}
