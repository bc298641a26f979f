#pragma once

#include <cstdint>

// Where the server listens and clients connect: "-rpcport", or the port of the selected network. Throws
// std::runtime_error when the option is no port.
uint16_t GetRpcPort();
