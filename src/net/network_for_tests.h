#pragma once

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "net/message.h"
#include "net/peer_network.h"
#include "sockets/outbound_socket.h"
#include "sockets/socket.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <functional>
#include <span>
#include <string>
#include <vector>

// Waits for what other threads do; a minute is far more than any machine needs.
inline void WaitUntil(const std::function<bool()>& condition)
{
    for (int i = 0; i < 60'000; ++i) {
        if (condition())
            return;
        SleepMillis(1);
    }
    FAIL() << "It did not happen within a minute.";
}

// A running network on a port of the loopback that the system chose. Its chain takes every message and does nothing.
struct CTestNetwork : CPeerNetwork
{
    CTestNetwork()
    {
        signals.ProcessMessages.connect([this](CNode& peer) {
            if (std::optional<CReceivedMessage> message = peer.TakeMessage())
                OnMessage(peer, *message);
            return true;
        });
    }
    ~CTestNetwork() { Stop(); }

    std::function<void(CNode&, CReceivedMessage&)> OnMessage = [](CNode&, CReceivedMessage&) {};

    void StartListening()
    {
        std::string strError;
        ASSERT_TRUE(BindListenPort(CNetworkEndpoint("127.0.0.1"), strError, false)) << strError;
        Start();
    }
    CNetworkEndpoint Endpoint() const { return ListenEndpoints().at(0); }

    CNodeHandle Connect(const CTestNetwork& other, CPeerOrigin origin = {.fOutboundNetworkPeer = true})
    {
        origin.address = CPeerAddress(other.Endpoint());
        CSocket socket;
        EXPECT_TRUE(ConnectSocketDirectly(origin.address, socket, 60'000));
        return AddPeer(std::move(socket), std::move(origin));
    }

    // The one peer that is connected, once there is one.
    CNodeHandle OnlyPeer() const
    {
        WaitUntil([this] { return Peers().size() == 1; });
        return Peers()[0];
    }
};

// A connection whose bytes the test itself sends and reads.
struct CRawConnection
{
    CSocket socket;

    explicit CRawConnection(const CNetworkEndpoint& endpoint) : socket(OpenSocket(endpoint))
    {
        BeginConnecting(socket, endpoint);
        EXPECT_EQ(WaitForSocket(socket, POLLOUT, 60'000), 1);
        EXPECT_EQ(TakeSocketError(socket), 0);
    }

    // False once the other side has ended the connection.
    bool Send(std::span<const unsigned char> bytes)
    {
        while (!bytes.empty()) {
            const ssize_t n = SendToSocket(socket, bytes);
            if (n < 0 && !IsTemporaryError(errno))
                return false;
            if (n < 0)
                WaitForSocket(socket, POLLOUT, 60'000);
            else
                bytes = bytes.subspan(static_cast<size_t>(n));
        }
        return true;
    }

    // Promises a payload, and sends none of it.
    void SendHeader(const std::string& command, uint32_t nPayload)
    {
        CDataStream header(STREAM_NETWORK, PROTOCOL_VERSION);
        header << CMessageHeader(command, nPayload);
        Send({header.begin(), header.end()});
    }

    bool HasEnded() const
    {
        unsigned char byte;
        const ssize_t n = ReceiveFromSocket(socket, {&byte, 1});
        return n == 0 || (n < 0 && !IsTemporaryError(errno));
    }

    // Reads until the other side ends the connection.
    size_t ReadToEnd()
    {
        std::vector<unsigned char> buffer(0x10000);
        for (size_t nTotal = 0;;) {
            const ssize_t n = ReceiveFromSocket(socket, buffer);
            if (n > 0)
                nTotal += static_cast<size_t>(n);
            else if (n == 0 || !IsTemporaryError(errno))
                return nTotal;
            else if (WaitForSocket(socket, POLLIN, 60'000) != 1)
                return nTotal;
        }
    }
};

// A whole message with this many bytes of payload.
inline std::vector<unsigned char> MessageBytes(const std::string& command, size_t nPayload = 0)
{
    CMessageWriter message(command, PROTOCOL_VERSION);
    const std::vector<unsigned char> payload(nPayload, 'x');
    message.write(payload.data(), payload.size());
    return std::move(message).Finish();
}
