#include "foundation/translate.h"

#include <utility>

namespace {

std::function<std::string(const char*)>& Translator()
{
    static std::function<std::string(const char*)> translator;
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
