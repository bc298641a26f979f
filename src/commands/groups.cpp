#include "commands/groups.h"

void AddNodeCommands(CRPCCommandTable& table)
{
    for (const auto& group : {ChainCommands(), StatusCommands()})
        table.Add(group);
}
