#include "commands/groups.h"

void AddNodeCommands(CRPCCommandTable& table)
{
    for (const auto& group :
         {ChainCommands(), StateCommands(), TransactionCommands(), SigningCommands(), StatusCommands()})
        table.Add(group);
}
