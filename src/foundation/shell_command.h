#pragma once

#include <string>

// Runs one of the user's notification commands through the shell, waits for it, and logs a failure.
void runCommand(const std::string& command);

// The same on a thread of its own, with `value` in the place of every "%s". What a stranger may have written is
// sanitised and quoted first. Nothing happens without a command.
void RunNotification(std::string command, const std::string& value);
