#pragma once

#include <functional>
#include <string>

// The text in the user's language, or as it is when nobody translates.
std::string TranslateText(const char* text);

// Set by whoever translates, before other threads start. An empty function removes it.
void SetTranslator(std::function<std::string(const char*)> translator);
