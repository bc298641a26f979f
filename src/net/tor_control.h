#pragma once

#include <cstddef>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct bufferevent;
struct event_base;

// An answer of Tor: one code, and the text of each line behind it.
struct TorControlReply
{
    int nCode = 0;
    std::vector<std::string> vLines;
};

// A connection to the control port of Tor, over which commands go and their replies come back in the same order. All of
// it happens on the thread that runs the event base, which must outlive the connection.
class TorControlConnection
{
public:
    using Callback = std::function<void()>;
    using ReplyHandler = std::function<void(const TorControlReply&)>;

    explicit TorControlConnection(event_base* baseIn) : base(baseIn) {}
    TorControlConnection(const TorControlConnection&) = delete;
    TorControlConnection& operator=(const TorControlConnection&) = delete;

    // `target` is a numeric address and a port. True when the attempt is under way; one of the callbacks tells how it
    // ends. `disconnected` also comes when a connection ends later.
    bool OpenConnection(const std::string& target, Callback connected, Callback disconnected);
    // Without a callback. Handlers that wait for replies are forgotten.
    void CloseConnection();
    // One line. False when there is no connection.
    bool SendCommand(const std::string& command, ReplyHandler handler);

private:
    struct SocketCloser
    {
        void operator()(bufferevent* pSocket) const;
    };

    static void OnReadable(bufferevent* pSocket, void* self);
    static void OnEvent(bufferevent* pSocket, short nEvents, void* self);
    void ReadLine(std::string_view line);

    event_base* const base;
    std::unique_ptr<bufferevent, SocketCloser> socket;
    Callback onConnected;
    Callback onDisconnected;
    std::deque<ReplyHandler> handlers;
    TorControlReply reply; // as far as it has come
    size_t nReplySize = 0;
};

// The first word of a line, and what follows the blank behind it.
std::pair<std::string, std::string> SplitReplyLine(const std::string& line);

// KEY=value KEY="quoted \"value\"", up to the first word without a value. Empty when the text is malformed.
std::map<std::string, std::string> ParseReplyMapping(const std::string& text);
