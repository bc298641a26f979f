#include "node/node_context.h"

std::vector<std::unique_ptr<CNodeLayer>> MakeNodeLayers()
{
    return {};
}
