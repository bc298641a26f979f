#pragma once

#include "chaindata/transaction.h"
#include "programs/raw_tx/json_registers.h"

#include <string>

// What the commands of one run work on.
struct CRawTxSession
{
    CMutableTransaction tx;
    CJsonRegisters registers;
};

// Applies one command of the form NAME=VALUE, where "=" may be missing before an empty value. Throws std::runtime_error
// when there is no such command or its value is wrong.
void ApplyTxCommand(CRawTxSession& session, const std::string& command);

// The part of the help text that lists the commands.
std::string DescribeTxCommands();
