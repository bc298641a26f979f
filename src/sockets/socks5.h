#pragma once

#include "sockets/socket.h"

#include <cstdint>
#include <span>
#include <string>

struct CProxyCredentials
{
    std::string strUsername;
    std::string strPassword;
};

// Asks the SOCKS5 proxy (RFC 1928, RFC 1929) at the other end of the socket to connect to a host, by its name. After
// that the socket speaks to the host. Failures are logged, and close the socket. `pCredentials` may be null.
bool Socks5Connect(const std::string& strDestination, uint16_t nPort, const CProxyCredentials* pCredentials,
                   CSocket& socket);

// False when not all bytes came within 20 seconds. An interruption point.
bool ReceiveExactInterruptible(std::span<unsigned char> buffer, const CSocket& socket);
