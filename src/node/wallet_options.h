/*
 * Declares the wallet's option table, some defaults, and the function that reads the arguments
 * into a CWalletSettings.
 */
#pragma once

#include "node/node_options.h"
#include "wallet/wallet_settings.h"

#include <vector>

inline constexpr const char* DEFAULT_WALLET_FILE = "wallet.dat";
inline constexpr bool DEFAULT_STAKING = true;
inline constexpr int DEFAULT_MINER_THREADS = 1;

std::vector<CNodeOption> WalletOptions();
CWalletSettings WalletSettingsFromArgs();
