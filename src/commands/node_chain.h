#pragma once

class CChainState;

// The chain that commands are about. Start-up names it before the first command runs, and takes it back (null) after
// the last one.
CChainState& NodeChain();
void SetNodeChain(CChainState* pChain);
