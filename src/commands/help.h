#pragma once

#include <string>
#include <string_view>

// How a command tells its help: it throws the text, which begins with the command's name, and behind it the command as
// an example, on the command line and sent by curl. Each takes its arguments in its own form.
[[noreturn]] void ThrowHelp(std::string_view text, const std::string& strCliArgs, const std::string& strRpcArgs);
[[noreturn]] void ThrowHelp(std::string_view text, const std::string& strArgs = "");

// For the help of commands that take passphrases or private keys.
std::string SecretsHelpNote();
