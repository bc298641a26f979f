#pragma once

#include <string>

// While the node starts, every request is refused with what start-up is doing. Any thread may call these.

void SetRpcWarmupText(const std::string& text);

// Once, when the node is ready: commands run from now on.
void EndRpcWarmup();

// Whether the node still starts. `pText`, when given, receives what it is doing.
bool GetRpcWarmupState(std::string* pText = nullptr);
