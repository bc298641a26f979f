#include "commands/groups.h"

void AddNodeCommands(CRPCCommandTable& table)
{
    for (const auto& group : {ChainCommands(), StateCommands(), StatusCommands()})
        table.Add(group);
}
