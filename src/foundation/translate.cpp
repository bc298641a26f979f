#include "foundation/translate.h"

#include <utility>

namespace {

std::function<std::string(const char*)>& Translator()
{
    static auto& translator = *new std::function<std::string(const char*)>; // outlives whoever reports at exit
    return translator;
}

} // namespace

std::string TranslateText(const char* text)
{
    return Translator() ? Translator()(text) : text;
}

void SetTranslator(std::function<std::string(const char*)> translator)
{
    Translator() = std::move(translator);
}
