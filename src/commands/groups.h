#pragma once

#include "rpc/command_table.h"
#include "rpc/rest.h"

#include <span>

// The commands of the node. Each group has a file of its own with its table of rows; this is the list of the groups.

std::span<const CRPCCommandEntry> ChainCommands();          // chain_commands.cpp
std::span<const CRPCCommandEntry> StateCommands();          // state_commands.cpp
std::span<const CRPCCommandEntry> TransactionCommands();    // transaction_commands.cpp
std::span<const CRPCCommandEntry> SigningCommands();        // signing_commands.cpp
std::span<const CRPCCommandEntry> PeerCommands();           // peer_commands.cpp
std::span<const CRPCCommandEntry> PeerListCommands();       // peer_list_commands.cpp
std::span<const CRPCCommandEntry> StatusCommands();         // status_commands.cpp
std::span<const CRPCCommandEntry> SporkCommands();          // spork_commands.cpp
std::span<const CRPCCommandEntry> MasternodeCommands();     // masternode_commands.cpp
std::span<const CRPCCommandEntry> MasternodeListCommands(); // masternode_list_commands.cpp
std::span<const CRPCCommandEntry> AddressCommands();        // address_commands.cpp
std::span<const CRPCCommandEntry> MiningCommands();         // mining_commands.cpp
std::span<const CRPCCommandEntry> TemplateCommands();       // template_commands.cpp

// Those of the wallet, which are unknown without one.
std::span<const CRPCCommandEntry> AccountCommands();    // account_commands.cpp
std::span<const CRPCCommandEntry> BalanceCommands();    // balance_commands.cpp
std::span<const CRPCCommandEntry> CoinCommands();       // coin_commands.cpp
std::span<const CRPCCommandEntry> DumpCommands();       // dump_commands.cpp
std::span<const CRPCCommandEntry> HistoryCommands();    // history_commands.cpp
std::span<const CRPCCommandEntry> KeyCommands();        // key_commands.cpp
std::span<const CRPCCommandEntry> MultiSendCommands();  // multisend_command.cpp
std::span<const CRPCCommandEntry> PassphraseCommands(); // passphrase_commands.cpp
std::span<const CRPCCommandEntry> SendingCommands();    // sending_commands.cpp
std::span<const CRPCCommandEntry> StakingCommands();    // staking_commands.cpp
std::span<const CRPCCommandEntry> WalletCommands();     // wallet_commands.cpp

std::span<const CRestEndpoint> RestEndpoints(); // rest_endpoints.cpp

// Hands the rows of all groups to the table. Before the first command runs.
void AddNodeCommands(CRPCCommandTable& table);
