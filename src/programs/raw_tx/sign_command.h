#pragma once

#include <string>

class CJsonRegisters;
struct CMutableTransaction;

// Signs the inputs that spend an output of the register "prevtxs", as far as the register "privatekeys" has their keys.
// Signatures that the transaction has already stay beside the new ones, so several owners can sign one after the other.
//
// `hashType` names what the signatures sign: "ALL", "NONE" or "SINGLE", each also with "|ANYONECANPAY"; empty for all.
// Throws std::runtime_error when it or a register is not as it should be.
void ApplySignCommand(CMutableTransaction& tx, const CJsonRegisters& registers, const std::string& hashType);
