#pragma once

#include <atomic>
#include <cstdint>

// What start-up decides for the whole process before the network starts.
extern std::atomic<bool> fListen;            // peers may connect to us
extern std::atomic<bool> fDiscover;          // we look for our own addresses and announce them
extern std::atomic<uint64_t> nLocalServices; // what we offer: ServiceBits

// "-port", or the port of the selected network. Throws std::runtime_error when the option is no port.
uint16_t GetConfiguredListenPort();
