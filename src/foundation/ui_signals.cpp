#include "foundation/ui_signals.h"

#include "foundation/translate.h"

CNodeUISignals nodeUISignals;

namespace {

// Declared after the signals, so that it lets go of them before they are destroyed.
const struct TranslationBySignal
{
    TranslationBySignal()
    {
        SetTranslator([](const char* text) { return nodeUISignals.TranslateString(text).value_or(text); });
    }
    ~TranslationBySignal() { SetTranslator({}); }
} translationBySignal;

} // namespace
