#pragma once

#include "foundation/uint256.h"

#include <span>

// RIPEMD-160 of the SHA-256: the short hash by which scripts and addresses name public keys and scripts.
num160 Hash160(std::span<const unsigned char> data);
