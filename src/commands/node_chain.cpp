/*
 * Holds the chain for commands by plain pointer, without owning it; asking before it is set fails
 * the assertion.
 */
#include "commands/node_chain.h"

#include "foundation/assertion.h"

static CChainState* pNodeChain = nullptr;

CChainState& NodeChain()
{
    ASSERT(pNodeChain);
    return *pNodeChain;
}

void SetNodeChain(CChainState* pChain)
{
    pNodeChain = pChain;
}
