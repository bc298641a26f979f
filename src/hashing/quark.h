#pragma once

#include "foundation/uint256.h"

// The hash that names a block header and that its proof of work is measured by: nine 512-bit hashes of six
// kinds, one after the other, where some digests choose the next function. Any length will do, but the 80 bytes
// of a header take a shorter way.
uint256 QuarkPowHash(const unsigned char* begin, const unsigned char* end);
