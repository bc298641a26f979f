/*
 * Performs the client's side of a SOCKS5 handshake on a socket that is already connected to the
 * proxy. Socks5Connect first runs ChooseMethod, which goes on to Authenticate if the proxy wants a
 * password, and then RequestConnection, which finishes with SkipBoundAddress. Answers are read to
 * their exact length, so whatever the destination sends afterwards stays in the socket for the
 * caller. The first failure ends the sequence and closes the socket.
 */
#include "sockets/socks5.h"

#include "foundation/log.h"

#include <array>
#include <cerrno>
#include <chrono>
#include <vector>

namespace {

// Holds for each call of ReceiveExactInterruptible, not for the handshake. With a password and a
// name in the reply there are six calls, so up to 120 seconds in all.
constexpr int64_t kAnswerLimitMs = 20000;
constexpr size_t kMaxTextLength = 255; // its length is one byte

enum Socks5 : unsigned char
{
    VERSION = 5,
    METHOD_NONE = 0,
    METHOD_PASSWORD = 2,
    PASSWORD_VERSION = 1,
    PASSWORD_ACCEPTED = 0,
    COMMAND_CONNECT = 1,
    ADDRESS_IPV4 = 1,
    ADDRESS_NAME = 3,
    ADDRESS_IPV6 = 4,
};

// Reply code 1 is at index 0.
constexpr std::array kReplyErrors = {
    "general failure", "connection not allowed", "network unreachable",        "host unreachable", "connection refused",
    "TTL expired",     "protocol error",         "address type not supported",
};

using Bytes = std::vector<unsigned char>;

// The text must not exceed kMaxTextLength, which callers check beforehand: 256 characters would be
// announced as 0.
void AppendText(Bytes& message, const std::string& text)
{
    message.push_back(static_cast<unsigned char>(text.size()));
    message.insert(message.end(), text.begin(), text.end());
}

// The messages are a few hundred bytes at most, for which a fresh connection always has room.
bool SendWhole(const CSocket& socket, const Bytes& message)
{
    // A partial write counts as failure and is not continued. The longest message is the one with
    // credentials: 1 + 256 + 256 = 513 bytes.
    return SendToSocket(socket, message) == static_cast<ssize_t>(message.size());
}

bool Authenticate(const CProxyCredentials& credentials, const CSocket& socket)
{
    if (credentials.strUsername.size() > kMaxTextLength || credentials.strPassword.size() > kMaxTextLength)
        return ReportError("Proxy username or password too long");
    // Version, then each text behind its length: "12" and "345" become 1, 2, '1', '2', 3, '3',
    // '4', '5'.
    Bytes message = {PASSWORD_VERSION};
    AppendText(message, credentials.strUsername);
    AppendText(message, credentials.strPassword);
    if (!SendWhole(socket, message))
        return ReportError("Error sending authentication to proxy");
    // They only keep connections apart, and are no secret.
    LogFormatCategory("proxy", "SOCKS5 sending proxy authentication %s:%s\n", credentials.strUsername,
                      credentials.strPassword);
    std::array<unsigned char, 2> answer;
    if (!ReceiveExactInterruptible(answer, socket))
        return ReportError("Error reading proxy authentication response");
    if (answer[0] != PASSWORD_VERSION || answer[1] != PASSWORD_ACCEPTED)
        return ReportError("Proxy authentication unsuccesful");
    return true;
}

bool ChooseMethod(const CProxyCredentials* pCredentials, const CSocket& socket)
{
    // The second byte counts the methods that follow. With credentials both are offered, and the
    // proxy may still choose to go without.
    const Bytes greeting =
        pCredentials ? Bytes{VERSION, 2, METHOD_NONE, METHOD_PASSWORD} : Bytes{VERSION, 1, METHOD_NONE};
    if (!SendWhole(socket, greeting))
        return ReportError("Error sending to proxy");
    std::array<unsigned char, 2> answer;
    if (!ReceiveExactInterruptible(answer, socket))
        return ReportError("Error reading proxy response");
    if (answer[0] != VERSION)
        return ReportError("Proxy failed to initialize");
    // A proxy that picks the password method without having been offered it falls through to the
    // error below.
    if (answer[1] == METHOD_PASSWORD && pCredentials)
        return Authenticate(*pCredentials, socket);
    if (answer[1] != METHOD_NONE)
        return ReportError("Proxy requested wrong authentication method %02x", static_cast<signed char>(answer[1]));
    return true;
}

// The address that the proxy connects from, which nobody needs.
bool SkipBoundAddress(unsigned char nAddressType, const CSocket& socket)
{
    // The address has to be read although it is dropped, or its bytes would pass for the first
    // data from the destination.
    unsigned char nLength;
    switch (nAddressType) {
    case ADDRESS_IPV4:
        nLength = 4;
        break;
    case ADDRESS_IPV6:
        nLength = 16;
        break;
    case ADDRESS_NAME:
        if (!ReceiveExactInterruptible({&nLength, 1}, socket))
            return ReportError("Error reading from proxy");
        break;
    default:
        return ReportError("Error: malformed proxy response");
    }
    // Has room for any length that one byte can state. A length of 0 reads nothing and succeeds.
    std::array<unsigned char, kMaxTextLength> address;
    std::array<unsigned char, 2> port;
    if (!ReceiveExactInterruptible(std::span(address).first(nLength), socket) ||
        !ReceiveExactInterruptible(port, socket))
        return ReportError("Error reading from proxy");
    return true;
}

bool RequestConnection(const std::string& strDestination, uint16_t nPort, const CSocket& socket)
{
    // The destination goes out as a name even if it is the text of an IP address, so resolving it
    // is left to the proxy.
    Bytes request = {VERSION, COMMAND_CONNECT, 0, ADDRESS_NAME};
    AppendText(request, strDestination);
    // High byte first: port 443 is sent as 1, 187.
    request.push_back(static_cast<unsigned char>(nPort >> 8));
    request.push_back(static_cast<unsigned char>(nPort));
    if (!SendWhole(socket, request))
        return ReportError("Error sending to proxy");

    std::array<unsigned char, 4> answer;
    if (!ReceiveExactInterruptible(answer, socket))
        return ReportError("Error reading proxy response");
    if (answer[0] != VERSION)
        return ReportError("Proxy failed to accept request");
    // Looked at before the rest of the answer, so that a refusal is logged with its own reason.
    // Code 5 gives "connection refused", 8 is the last in the table, and 9 or more gives
    // "unknown".
    if (const unsigned char nReply = answer[1]; nReply != 0)
        return ReportError("Proxy error: %s", nReply <= kReplyErrors.size() ? kReplyErrors[nReply - 1] : "unknown");
    if (answer[2] != 0)
        return ReportError("Error: malformed proxy response");
    return SkipBoundAddress(answer[3], socket);
}

} // namespace

bool ReceiveExactInterruptible(std::span<unsigned char> buffer, const CSocket& socket)
{
    using std::chrono::steady_clock;
    // Set once for the whole buffer, so a proxy that sends byte by byte does not gain more time.
    const auto end = steady_clock::now() + std::chrono::milliseconds(kAnswerLimitMs);
    while (!buffer.empty()) {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - steady_clock::now());
        // Time over and a failed wait end the same way; what was read so far is lost to the
        // caller's handshake.
        if (left.count() <= 0 || WaitForSocket(socket, POLLIN, left.count()) <= 0)
            return false;
        const ssize_t nReceived = ReceiveFromSocket(socket, buffer);
        // 0 means that the proxy hung up in the middle of an answer. After a temporary error the
        // loop waits again.
        if (nReceived == 0 || (nReceived < 0 && !IsTemporaryError(errno)))
            return false;
        // Goes on behind what has arrived: with 1 of 4 bytes read, the next call asks for 3.
        if (nReceived > 0)
            buffer = buffer.subspan(nReceived);
    }
    return true;
}

bool Socks5Connect(const std::string& strDestination, uint16_t nPort, const CProxyCredentials* pCredentials,
                   CSocket& socket)
{
    LogFormat("SOCKS5 connecting %s\n", strDestination);
    // The length is checked before anything is sent, and the request follows only once a method is
    // settled.
    const bool fConnected = strDestination.size() <= kMaxTextLength
                                ? ChooseMethod(pCredentials, socket) && RequestConnection(strDestination, nPort, socket)
                                : ReportError("Hostname too long");
    if (!fConnected) {
        // A connection stuck partway through the handshake is of no use, so the caller gets the
        // socket back closed.
        CloseSocketHandle(socket);
        return false;
    }
    LogFormat("SOCKS5 connected %s\n", strDestination);
    return true;
}
