#pragma once

#include <secp256k1.h>

#include <span>

// Reads a DER signature as loosely as the chain always has: lengths in any form, the outer one never checked,
// zeros in front of the numbers, anything behind them. Old blocks hold such signatures, so every node must
// read exactly these.
//
// False when there are no two numbers. Numbers out of range are read as zeros, which never verify.
bool ParseDerSignatureLax(std::span<const unsigned char> der, secp256k1_ecdsa_signature& signature);
