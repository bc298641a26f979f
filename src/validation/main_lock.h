#pragma once

#include "foundation/locks.h"

// The lock of all chain state: the block index, the active chain, the unspent outputs. It is taken before every other
// lock except a peer's receive lock, and outlives the chain state itself.
extern CRecursiveMutex cs_main;
