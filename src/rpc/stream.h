#pragma once

#include "sockets/socket.h"

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace boost::asio::ssl {
class context;
}

// A connection as a stream of bytes, plain or under TLS, for both of its ends. Calls wait for the other side, but never
// longer than they may, and waits are interruption points. After a failure nothing more can be read or written.
class CRpcStream
{
public:
    static constexpr int64_t FOREVER_MS = int64_t{365} * 24 * 3600 * 1000;

    // Waits at most so long for the next bytes to come or to leave. The socket must outlive the stream.
    CRpcStream(const CSocket& socketIn, int64_t nPatienceMs);
    ~CRpcStream();

    // All waits from now on end after so long together; until the next call.
    void SetDeadline(int64_t nMilliseconds);
    void ClearDeadline() { deadline = Clock::time_point::max(); }

    // Agrees with the other side on TLS, before the first byte. Throws boost::system::system_error, with the reason,
    // when they do not agree or a certificate is refused.
    void AcceptTls(boost::asio::ssl::context& context);
    void ConnectTls(boost::asio::ssl::context& context);

    // A line without its line feed. False when none came whole, or when it is longer than 8 KiB.
    static constexpr size_t MAX_LINE_SIZE = 8192;
    bool ReadLine(std::string& line);
    // Appends exactly so many bytes. Memory grows with what comes, not with what was announced. False when fewer came.
    bool ReadBytes(std::string& bytes, size_t nCount);
    // Reads and forgets until the other side ends the connection or time is over.
    void DiscardInput();

    bool Write(std::string_view bytes);

private:
    using Clock = std::chrono::steady_clock;
    struct TlsSession;
    class TlsTransport;

    void StartTls(boost::asio::ssl::context& context, bool fServer);
    bool Wait(short nEvents);
    // The number of bytes; 0 when no more will come or leave.
    size_t ReceiveSome(std::span<char> buffer);
    size_t SendSome(std::string_view bytes);
    size_t ReadSome(std::span<char> buffer);

    const CSocket& socket;
    const int64_t nPatienceMs;
    Clock::time_point deadline = Clock::time_point::max();
    std::unique_ptr<TlsSession> tls;
    std::string received; // what was read but not asked for yet, from `nTaken` on
    size_t nTaken = 0;
};
