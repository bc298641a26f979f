/*
 * Fills the command table that the node answers from, one group of rows after another. A group
 * that is declared in groups.h but not named in this list stays unknown to the table.
 */
#include "commands/groups.h"

void AddNodeCommands(CRPCCommandTable& table)
{
    // The groups of the wallet are added without a condition, so this function does not decide
    // whether they can be used.
    for (const auto& group : {ChainCommands(),       StateCommands(),
                              TransactionCommands(), SigningCommands(),
                              PeerCommands(),        PeerListCommands(),
                              StatusCommands(),      SporkCommands(),
                              MasternodeCommands(),  MasternodeListCommands(),
                              BudgetCommands(),      BudgetVoteCommands(),
                              CommunityCommands(),   AddressCommands(),
                              MiningCommands(),      TemplateCommands(),
                              AccountCommands(),     BalanceCommands(),
                              CoinCommands(),        DumpCommands(),
                              HistoryCommands(),     KeyCommands(),
                              MultiSendCommands(),   PassphraseCommands(),
                              SendingCommands(),     StakingCommands(),
                              WalletCommands()})
        table.Add(group);
}
