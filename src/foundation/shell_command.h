#pragma once

#include <string>

// Runs one of the user's notification commands through the shell, waits for it, and logs a failure.
void runCommand(const std::string& command);
