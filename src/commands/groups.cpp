#include "commands/groups.h"

void AddNodeCommands(CRPCCommandTable& table)
{
    for (const auto& group :
         {ChainCommands(), StateCommands(), TransactionCommands(), SigningCommands(), PeerCommands(),
          PeerListCommands(), StatusCommands(), AddressCommands(), MiningCommands(), TemplateCommands()})
        table.Add(group);
}
