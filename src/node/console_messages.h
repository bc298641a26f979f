#pragma once

#include <string>

// From now on, whatever the node has to tell its user appears on the console and in the log. Questions are declined.
void ConnectConsoleHandlers();

// A line on standard output, unless the log goes there.
void PrintToUser(const std::string& line);
