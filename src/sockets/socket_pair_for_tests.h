#pragma once

#include "sockets/socket.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

// A port on the loopback that nobody else has.
inline CSocket ListenOnLoopback()
{
    const CNetworkEndpoint endpoint("127.0.0.1", 0);
    CSocket listener = OpenSocket(endpoint);
    EXPECT_TRUE(BindSocket(listener, endpoint) && ListenOnSocket(listener));
    return listener;
}

// The two ends of a connection. What one end was told waits for the other, so no test needs a second thread.
struct CSocketPair
{
    CSocket near;
    CSocket far;

    CSocketPair()
    {
        const CSocket listener = ListenOnLoopback();
        near = OpenSocket(LocalEndpoint(listener));
        BeginConnecting(near, LocalEndpoint(listener));
        EXPECT_EQ(WaitForSocket(listener, POLLIN, 60'000), 1);
        CNetworkEndpoint peer;
        far = AcceptConnection(listener, peer);
        EXPECT_EQ(WaitForSocket(near, POLLOUT, 60'000), 1);
        EXPECT_EQ(peer, LocalEndpoint(near));
    }
};

inline void SendText(const CSocket& socket, const std::string& text)
{
    EXPECT_EQ(SendToSocket(socket, {reinterpret_cast<const unsigned char*>(text.data()), text.size()}),
              static_cast<ssize_t>(text.size()));
}

// What has arrived.
inline std::string ReceiveText(const CSocket& socket)
{
    std::array<unsigned char, 10000> buffer;
    const ssize_t n = ReceiveFromSocket(socket, buffer);
    return n > 0 ? std::string(buffer.begin(), buffer.begin() + n) : "";
}
