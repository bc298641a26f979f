#pragma once

#include <string>
#include <string_view>
#include <vector>

// What a person types into the console, without the window.

// Appends the words of `line`, one per parameter, with the command first. Blanks part them. Quotes hold blanks
// together, also in the middle of a word, and an empty pair is a word. A backslash takes the next character as it is;
// in double quotes it does so for a quote and a backslash only, and in single quotes it is a character like others.
// False when a quote or a backslash lacks its other half.
bool splitConsoleCommand(std::vector<std::string>& words, std::string_view line);

// The line as the console may show and keep it: "walletpassphrase (...)", when it holds a passphrase or a private key.
std::string HideConsoleSecrets(const std::string& strLine);
