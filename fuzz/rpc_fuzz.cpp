#include "foundation/assertion.h"
#include "rpc/http.h"
#include "rpc/places.h"
#include "rpc/requests.h"
#include "rpc/stream.h"
#include "rpc/warmup.h"

#include <sys/socket.h>
#include <univalue.h>

#include <string_view>

// What a client sends to the RPC server: HTTP messages and, in their bodies, JSON-RPC requests. Every body has an
// answer.

static void CheckAnswer(const std::string& body)
{
    const std::string reply = ProcessJsonRpcBody(body).text;
    UniValue json;
    ASSERT(reply.ends_with('\n') && json.read(reply));
}

// The stream that a server sees when a client sends these bytes and leaves.
static void ReadMessages(std::string_view bytes)
{
    int pair[2];
    ASSERT(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, pair) == 0);
    const CSocket socket(pair[0]);
    {
        const CSocket client(pair[1]);
        CRpcStream(client, 0).Write(bytes);
    }
    CRpcStream stream(socket, 0);
    int nProto;
    std::string strMethod, strUri, body;
    HttpHeaderMap headers;
    while (ReadHttpRequestLine(stream, nProto, strMethod, strUri) && ReadHttpHeaders(stream, headers) &&
           ReadHttpBody(stream, headers, 1000, body)) {
        ASSERT(headers.size() <= MAX_HTTP_HEADERS && body.size() <= 1000);
        CheckAnswer(body);
        if (!HttpKeepAliveWanted(headers, nProto))
            break;
    }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    static const bool fReady = [] {
        SetRpcPlaces(1);
        EndRpcWarmup();
        return true;
    }();
    ASSERT(fReady);
    const std::string_view bytes(reinterpret_cast<const char*>(data), nSize);
    ReadMessages(bytes);
    CheckAnswer(std::string(bytes));
    return 0;
}
