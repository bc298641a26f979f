#pragma once

#include <string>

// Hands a warning to the user's "-alertnotify" command, on a thread of its own.
void RunAlertNotify(const std::string& strWarning);
