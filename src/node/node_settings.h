#pragma once

#include "validation/chain_state.h"

#include <cstdint>

// What the options of the node stand at when the user gives none, and their limits. The help prints them.

inline constexpr int DEFAULT_CHECK_BLOCKS = 100;
inline constexpr int DEFAULT_SCRIPT_THREADS = 0; // one for each processor
inline constexpr int MAX_SCRIPT_THREADS = 16;
inline constexpr int DEFAULT_DATABASE_CACHE_MB = 100;
inline constexpr int MIN_DATABASE_CACHE_MB = 4;
inline constexpr int MAX_DATABASE_CACHE_MB = 1024;
inline constexpr bool DEFAULT_PROXY_RANDOMIZE = true;
inline constexpr bool DEFAULT_LISTEN_ONION = true;
inline constexpr bool DEFAULT_PEER_BLOOM_FILTERS = true;

CRelayPolicy RelayPolicyFromArgs();
CChainSettings ChainSettingsFromArgs();

// Divides the memory of "-dbcache" between the two databases and the coins that have changed.
void DivideDatabaseCache(CChainSettings& settings, int64_t nMegabytes);
