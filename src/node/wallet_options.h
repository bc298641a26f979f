#pragma once

#include "node/node_options.h"
#include "wallet/wallet_settings.h"

#include <vector>

inline constexpr const char* DEFAULT_WALLET_FILE = "wallet.dat";
inline constexpr bool DEFAULT_STAKING = true;

std::vector<CNodeOption> WalletOptions();
CWalletSettings WalletSettingsFromArgs();
