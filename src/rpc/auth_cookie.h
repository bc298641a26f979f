#pragma once

#include <boost/filesystem/path.hpp>

#include <string>

// Without a configured password, the server lets in whoever can read a file of its owner: "-rpccookiefile", or
// ".cookie" in the network's data directory. It holds "user:password" and is new with every start.

boost::filesystem::path GetAuthCookiePath();

// False, with a line in the log, when the file cannot be written.
bool WriteAuthCookie(std::string& cookie);
// False when there is no file that can be read.
bool ReadAuthCookie(std::string& cookie);
void DeleteAuthCookie();
