#pragma once

#include <map>
#include <string>
#include <vector>

// Reads "varnex.conf" into the option maps; what the command line gave stays as it is. A missing file is created
// first, readable by its owner alone.
//
// Throws std::exception, with a message for the user, when the file cannot be created or read, when a line is not
// key=value (the maps then stay as they were), or when "-datadir", given here or there, does not exist. Before threads
// start.
void ReadConfigFileArgs(std::map<std::string, std::string>& settings,
                        std::map<std::string, std::vector<std::string>>& multiSettings);

// The same for a program that starts, with its own options. Returns what the user must be told when it cannot go on.
std::string ReadOwnConfigFile();

// Some editors put one in front, where it would become part of the first word.
std::string WithoutByteOrderMark(std::string text);
