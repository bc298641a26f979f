/*
 * Speaks the line protocol of Tor's control port over a libevent bufferevent and takes its replies
 * apart. SendCommand queues one handler for a command it could write. OnReadable cuts the input
 * into lines, and ReadLine gathers these until the last line of a reply, then gives the whole to
 * the oldest handler. OnEvent tells of the beginning and the end of a connection. Handlers and
 * callbacks run inside these functions and may close the connection, so the state is put in order
 * before each is called.
 */
#include "net/tor_control.h"

#include "foundation/log.h"
#include "foundation/text.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>
#include <event2/event.h>
#include <event2/util.h>
#include <sys/socket.h>

#include <optional>

namespace {

// Bytes that may wait in the input without a line end.
constexpr size_t kMaxLineLength = 100000;
// Sum of the line lengths of one reply whose last line has not come yet.
constexpr size_t kMaxReplySize = 1'000'000;
constexpr int kFirstAsynchronousCode = 600; // events that nobody asked for

bool IsOctal(char c)
{
    return c >= '0' && c <= '7';
}

// Reads the character that an escape stands for, behind the backslash at `i`, and moves past it.
char ReadEscaped(std::string_view text, size_t& i)
{
    // The caller has made sure that a character follows the backslash, so `i` is in range here.
    const char c = text[i++];
    if (c == 'n')
        return '\n';
    if (c == 't')
        return '\t';
    if (c == 'r')
        return '\r';
    if (!IsOctal(c))
        return c;
    int nValue = c - '0';
    // The largest three digits are 377, which is 255. "\101" takes three and gives 65, an 'A'.
    // "\477" begins with 4, so it takes only 47, which is 39, and leaves the last 7 as plain text.
    const size_t nMaxDigits = c <= '3' ? 3 : 2; // so that they fit into a byte
    for (size_t n = 1; n < nMaxDigits && i < text.size() && IsOctal(text[i]); ++n)
        nValue = 8 * nValue + (text[i++] - '0');
    return static_cast<char>(nValue);
}

// Reads from behind the opening quote to behind the closing one. Nothing when that is missing.
std::optional<std::string> ReadQuoted(std::string_view text, size_t& i)
{
    std::string value;
    while (i < text.size() && text[i] != '"') {
        // A backslash at the very end moves `i` to the end and adds nothing, so the text then
        // counts as not closed.
        if (text[i] != '\\')
            value += text[i++];
        else if (++i < text.size())
            value += ReadEscaped(text, i);
    }
    if (i == text.size())
        return {};
    ++i;
    return value;
}

} // namespace

std::pair<std::string, std::string> SplitReplyLine(const std::string& line)
{
    const size_t nBlank = line.find(' ');
    if (nBlank == std::string::npos)
        return {line, ""};
    return {line.substr(0, nBlank), line.substr(nBlank + 1)};
}

std::map<std::string, std::string> ParseReplyMapping(const std::string& text)
{
    std::map<std::string, std::string> mapping;
    for (size_t i = 0; i < text.size();) {
        // Whichever comes first decides: a blank before any '=' means a word without a value, and
        // what was read before it is kept.
        const size_t nKeyEnd = text.find_first_of("= ", i);
        if (nKeyEnd == std::string::npos || text[nKeyEnd] == ' ')
            break;
        const std::string key = text.substr(i, nKeyEnd - i);
        i = nKeyEnd + 1;
        if (i < text.size() && text[i] == '"') {
            const std::optional<std::string> value = ReadQuoted(text, ++i);
            // An open quote throws away the earlier pairs too, so a caller never works with half
            // of a malformed line.
            if (!value)
                return {};
            mapping[key] = *value;
        } else {
            // Without a further blank, find gives npos, the largest size_t, and the minimum makes
            // it the end of the text. The value may itself hold '=': "A=x=y" gives "x=y".
            const size_t nEnd = std::min(text.find(' ', i), text.size());
            mapping[key] = text.substr(i, nEnd - i);
            i = nEnd;
        }
        // Skips a single blank. A second one in a row would be found before any '=' and end the
        // reading.
        if (i < text.size() && text[i] == ' ')
            ++i;
    }
    return mapping;
}

void TorControlConnection::SocketCloser::operator()(bufferevent* pSocket) const
{
    // Also closes the descriptor, because of BEV_OPT_CLOSE_ON_FREE.
    bufferevent_free(pSocket);
}

bool TorControlConnection::OpenConnection(const std::string& target, Callback connected, Callback disconnected)
{
    // Forgets the old handlers and a half-read reply, or the first replies on the new connection
    // would go to handlers of the old one.
    CloseConnection();
    sockaddr_storage address{};
    int nLength = sizeof address;
    if (evutil_parse_sockaddr_port(target.c_str(), reinterpret_cast<sockaddr*>(&address), &nLength) < 0) {
        LogFormat("tor: Error parsing socket address %s\n", target);
        return false;
    }
    socket.reset(bufferevent_socket_new(base, -1, BEV_OPT_CLOSE_ON_FREE));
    if (!socket)
        return false;
    if (bufferevent_socket_connect(socket.get(), reinterpret_cast<sockaddr*>(&address), nLength) < 0) {
        LogFormat("tor: Error connecting to address %s\n", target);
        return false;
    }
    onConnected = std::move(connected);
    onDisconnected = std::move(disconnected);
    bufferevent_setcb(socket.get(), OnReadable, nullptr, OnEvent, this); // only now: a failure is told once
    bufferevent_enable(socket.get(), EV_READ | EV_WRITE);
    return true;
}

void TorControlConnection::CloseConnection()
{
    // The two callbacks stay, since OnReadable and OnEvent close first and call onDisconnected
    // afterwards.
    socket.reset();
    handlers.clear();
    reply = {};
    nReplySize = 0;
}

bool TorControlConnection::SendCommand(const std::string& command, ReplyHandler handler)
{
    // This only appends to the output buffer; the event loop sends it later. The handler is queued
    // after the write succeeded, so that the queue matches the commands that will be answered.
    if (!socket || bufferevent_write(socket.get(), (command + "\r\n").data(), command.size() + 2) < 0)
        return false;
    handlers.push_back(std::move(handler));
    return true;
}

void TorControlConnection::OnReadable(bufferevent* pSocket, void* self)
{
    auto& connection = *static_cast<TorControlConnection*>(self);
    evbuffer* const input = bufferevent_get_input(pSocket);
    size_t nLength;
    // A handler may end the connection.
    while (connection.socket) {
        const std::unique_ptr<char, decltype(&std::free)> line(evbuffer_readln(input, &nLength, EVBUFFER_EOL_CRLF),
                                                               std::free);
        if (!line)
            break;
        connection.ReadLine({line.get(), nLength});
    }
    // The loop has taken every whole line, so what is left in the input is the beginning of one.
    // The second limit stops a reply that goes on for ever in short lines.
    if (connection.socket && (evbuffer_get_length(input) > kMaxLineLength || connection.nReplySize > kMaxReplySize)) {
        LogFormat("tor: Disconnecting because MAX_LINE_LENGTH exceeded\n");
        connection.CloseConnection();
        connection.onDisconnected();
    }
}

void TorControlConnection::ReadLine(std::string_view line)
{
    if (line.size() < 4)
        return;
    // Each line sets the code anew, so that of the last line counts. In "250-VERSION" the
    // character behind the code announces more lines; in "250 OK" the blank ends the reply.
    reply.nCode = ToInt(std::string(line.substr(0, 3)));
    reply.vLines.emplace_back(line.substr(4));
    nReplySize += line.size();
    if (line[3] != ' ')
        return; // there is more to come

    // Emptied before the handler runs, so that the next line begins a new reply whatever the
    // handler does.
    const TorControlReply whole = std::exchange(reply, {});
    nReplySize = 0;
    // An event must not take a handler from the queue, or each later reply would reach the handler
    // of another command.
    if (whole.nCode >= kFirstAsynchronousCode)
        return;
    if (handlers.empty()) {
        LogFormatCategory("tor", "tor: Received unexpected sync reply %i\n", whole.nCode);
        return;
    }
    // Taken out of the queue before the call: a handler that closes the connection clears the
    // queue, and would destroy itself while it runs.
    const ReplyHandler handler = std::move(handlers.front());
    handlers.pop_front();
    handler(whole);
}

void TorControlConnection::OnEvent(bufferevent*, short nEvents, void* self)
{
    auto& connection = *static_cast<TorControlConnection*>(self);
    if (nEvents & BEV_EVENT_CONNECTED) {
        LogFormatCategory("tor", "tor: Successfully connected!\n");
        connection.onConnected();
    } else if (nEvents & (BEV_EVENT_EOF | BEV_EVENT_ERROR)) {
        if (nEvents & BEV_EVENT_ERROR)
            LogFormatCategory("tor", "tor: Error connecting to Tor control socket\n");
        else
            LogFormatCategory("tor", "tor: End of stream\n");
        // Closed before the callback, which thus finds no socket and may open a new connection.
        connection.CloseConnection();
        connection.onDisconnected();
    }
}
