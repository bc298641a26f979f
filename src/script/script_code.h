#pragma once

#include "chaindata/script.h"

#include <span>

// Removes every instruction that consists of exactly these bytes. The same bytes within pushed data stay, and so does
// all that follows an instruction that cannot be read.
void RemoveInstruction(CScript& script, std::span<const unsigned char> instruction);
