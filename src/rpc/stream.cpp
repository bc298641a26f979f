// Nothing here is asynchronous. The data-race sanitizer does not know the fences that would serve it.
#define BOOST_ASIO_DISABLE_FENCED_BLOCK

#include "rpc/stream.h"

#include <boost/asio/buffer.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ssl/stream.hpp>
#include <boost/asio/write.hpp>

#include <algorithm>
#include <cerrno>

namespace asio = boost::asio;

// The socket as Asio's TLS stream wants it.
class CRpcStream::TlsTransport
{
public:
    using lowest_layer_type = TlsTransport;
    using executor_type = asio::io_context::executor_type;

    // Keeps only a reference back to the CRpcStream that owns the session, so that encrypted bytes
    // travel under the same patience and deadline as plain ones.
    explicit TlsTransport(CRpcStream& streamIn) : stream(streamIn) {}

    lowest_layer_type& lowest_layer() { return *this; }
    executor_type get_executor()
    {
        static asio::io_context unused; // nothing here is asynchronous
        return unused.get_executor();
    }

    // An empty result has to become an error: Asio's TLS loop asks for input until it gets some or
    // sees an error, so a bare 0 would keep it going.
    size_t read_some(const asio::mutable_buffer& buffer, boost::system::error_code& error)
    {
        const size_t n = stream.ReceiveSome({static_cast<char*>(buffer.data()), buffer.size()});
        if (n == 0)
            error = asio::error::eof;
        return n;
    }
    template<typename Buffers>
    size_t write_some(const Buffers& buffers, boost::system::error_code& error)
    {
        // Only the first buffer is offered. That is enough, since write_some may take less than it
        // is given and Asio's write calls it again for the rest.
        const asio::const_buffer buffer = *asio::buffer_sequence_begin(buffers);
        const size_t n = stream.SendSome({static_cast<const char*>(buffer.data()), buffer.size()});
        if (n == 0)
            error = asio::error::broken_pipe;
        return n;
    }

private:
    CRpcStream& stream;
};

struct CRpcStream::TlsSession
{
    TlsSession(CRpcStream& stream, asio::ssl::context& context) : session(TlsTransport(stream), context) {}

    asio::ssl::stream<TlsTransport> session;
};

CRpcStream::CRpcStream(const CSocket& socketIn, int64_t nPatienceMsIn) : socket(socketIn), nPatienceMs(nPatienceMsIn) {}

// Defined here because the unique_ptr can destroy a TlsSession only where that type is complete.
CRpcStream::~CRpcStream() = default;

void CRpcStream::SetDeadline(int64_t nMilliseconds)
{
    deadline = Clock::now() + std::chrono::milliseconds(nMilliseconds);
}

void CRpcStream::StartTls(asio::ssl::context& context, bool fServer)
{
    // Set before the handshake, which reads and writes through the TlsTransport and thus ends when
    // Wait gives up.
    tls = std::make_unique<TlsSession>(*this, context);
    tls->session.handshake(fServer ? asio::ssl::stream_base::server : asio::ssl::stream_base::client);
}

void CRpcStream::AcceptTls(asio::ssl::context& context)
{
    StartTls(context, true);
}

void CRpcStream::ConnectTls(asio::ssl::context& context)
{
    StartTls(context, false);
}

bool CRpcStream::Wait(short nEvents)
{
    // The shorter of patience and time left counts. A fraction is rounded up, so as not to give up
    // early: with 30,000 ms of patience and 1,999.2 ms left, it waits 2,000 ms.
    int64_t nLeftMs = nPatienceMs;
    if (deadline != Clock::time_point::max())
        nLeftMs =
            std::min<int64_t>(nLeftMs, std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count());
    return WaitForSocket(socket, nEvents, nLeftMs) > 0;
}

size_t CRpcStream::ReceiveSome(std::span<char> buffer)
{
    while (Wait(POLLIN)) {
        const ssize_t n = ReceiveFromSocket(socket, {reinterpret_cast<unsigned char*>(buffer.data()), buffer.size()});
        // Zero means that the other side has ended its stream; callers treat it like a timeout or
        // a lasting error. After a temporary error the wait begins again with full patience.
        if (n >= 0)
            return n;
        if (!IsTemporaryError(errno))
            break;
    }
    return 0;
}

size_t CRpcStream::SendSome(std::string_view bytes)
{
    // Unlike ReceiveSome this tries first and waits only when the socket takes nothing, as there
    // is mostly room.
    do {
        const ssize_t n = SendToSocket(socket, {reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()});
        if (n >= 0)
            return n;
        if (!IsTemporaryError(errno))
            break;
    } while (Wait(POLLOUT));
    return 0;
}

size_t CRpcStream::ReadSome(std::span<char> buffer)
{
    if (!tls)
        return ReceiveSome(buffer);
    // Taken only so that read_some does not throw; a failure shows as 0 bytes, as in ReceiveSome.
    boost::system::error_code ended;
    return tls->session.read_some(asio::buffer(buffer.data(), buffer.size()), ended);
}

bool CRpcStream::ReadLine(std::string& line)
{
    // The search resumes behind what was already looked at, so a line that comes in many pieces is
    // not scanned again from its start.
    size_t nSearched = nTaken;
    for (;;) {
        const size_t nEnd = received.find('\n', nSearched);
        if (nEnd != std::string::npos && nEnd - nTaken <= MAX_LINE_SIZE) {
            line.assign(received, nTaken, nEnd - nTaken);
            nTaken = nEnd + 1;
            return true;
        }
        // Now `received` begins with the unfinished line. If that exceeds 8,192 bytes, with or
        // without a line feed, it is refused; otherwise the buffer grows to 16,384 bytes at most.
        received.erase(0, nTaken);
        nTaken = 0;
        nSearched = received.size();
        if (nSearched > MAX_LINE_SIZE)
            return false;
        received.resize(nSearched + MAX_LINE_SIZE);
        const size_t n = ReadSome(std::span(received).subspan(nSearched));
        // Cuts off the unused room. What came beyond the line stays for the next ReadLine or
        // ReadBytes.
        received.resize(nSearched + n);
        if (n == 0)
            return false;
    }
}

bool CRpcStream::ReadBytes(std::string& bytes, size_t nCount)
{
    constexpr size_t nPieceSize = 262'144;
    const size_t nEnd = bytes.size() + nCount;
    // Bytes that ReadLine fetched too early come first; the rest is read straight into `bytes`.
    // For 300,000 bytes with 1,000 at hand, an empty `bytes` grows to 263,144 and, once that is
    // full, to 300,000.
    const size_t nReceived = std::min(nCount, received.size() - nTaken);
    bytes.append(received, nTaken, nReceived);
    nTaken += nReceived;

    size_t nFilled = bytes.size();
    while (nFilled < nEnd) {
        if (nFilled == bytes.size())
            bytes.resize(std::min(nEnd, nFilled + nPieceSize));
        const size_t n = ReadSome(std::span(bytes).subspan(nFilled));
        nFilled += n;
        if (n == 0) {
            // Drops the room that was not filled, so the caller keeps just what came.
            bytes.resize(nFilled);
            return false;
        }
    }
    return true;
}

void CRpcStream::DiscardInput()
{
    // The buffer serves as scratch space here, which overwrites anything unread in it; hence both
    // members are reset afterwards.
    received.resize(MAX_LINE_SIZE);
    while (ReadSome(received) > 0)
        ;
    received.clear();
    nTaken = 0;
}

bool CRpcStream::Write(std::string_view bytes)
{
    if (tls) {
        boost::system::error_code error;
        asio::write(tls->session, asio::buffer(bytes.data(), bytes.size()), error);
        return !error;
    }
    while (!bytes.empty()) {
        const size_t n = SendSome(bytes);
        if (n == 0)
            return false;
        bytes.remove_prefix(n);
    }
    return true;
}
