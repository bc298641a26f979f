#pragma once

#include <boost/filesystem/path.hpp>

#include <string>

// What clients prove themselves with to the server: "user:password".

// That of "-rpcuser" and "-rpcpassword". "" without a password: then the cookie serves.
std::string ConfiguredCredentials();

// The cookie lets in whoever can read a file of the server's owner: "-rpccookiefile", or ".cookie" in the network's
// data directory. It is new with every start.
boost::filesystem::path GetAuthCookiePath();

// False, with a line in the log, when the file cannot be written.
bool WriteAuthCookie(std::string& cookie);
// False when there is no file that can be read.
bool ReadAuthCookie(std::string& cookie);
void DeleteAuthCookie();
