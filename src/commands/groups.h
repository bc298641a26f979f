#pragma once

#include "rpc/command_table.h"
#include "rpc/rest.h"

#include <span>

// The commands of the node. Each group has a file of its own with its table of rows; this is the list of the groups.

std::span<const CRPCCommandEntry> ChainCommands();
std::span<const CRPCCommandEntry> StateCommands();
std::span<const CRPCCommandEntry> TransactionCommands();
std::span<const CRPCCommandEntry> SigningCommands();
std::span<const CRPCCommandEntry> PeerCommands();
std::span<const CRPCCommandEntry> PeerListCommands();
std::span<const CRPCCommandEntry> StatusCommands();
std::span<const CRPCCommandEntry> SporkCommands();
std::span<const CRPCCommandEntry> MasternodeCommands();
std::span<const CRPCCommandEntry> MasternodeListCommands();
std::span<const CRPCCommandEntry> BudgetCommands();
std::span<const CRPCCommandEntry> BudgetVoteCommands();
std::span<const CRPCCommandEntry> CommunityCommands();
std::span<const CRPCCommandEntry> AddressCommands();
std::span<const CRPCCommandEntry> MiningCommands();
std::span<const CRPCCommandEntry> TemplateCommands();

// Those of the wallet, which are unknown without one.
std::span<const CRPCCommandEntry> AccountCommands();
std::span<const CRPCCommandEntry> BalanceCommands();
std::span<const CRPCCommandEntry> CoinCommands();
std::span<const CRPCCommandEntry> DumpCommands();
std::span<const CRPCCommandEntry> HistoryCommands();
std::span<const CRPCCommandEntry> KeyCommands();
std::span<const CRPCCommandEntry> MultiSendCommands();
std::span<const CRPCCommandEntry> PassphraseCommands();
std::span<const CRPCCommandEntry> SendingCommands();
std::span<const CRPCCommandEntry> StakingCommands();
std::span<const CRPCCommandEntry> WalletCommands();

std::span<const CRestEndpoint> RestEndpoints();

// Hands the rows of all groups to the table. Before the first command runs.
void AddNodeCommands(CRPCCommandTable& table);
