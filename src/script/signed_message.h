#pragma once

#include "foundation/uint256.h"

#include <string>

// What the owner of an address signs to prove that a text comes from him. No transaction has such a digest.
uint256 SignedMessageDigest(const std::string& strMessage);
