#include "foundation/ui_signals.h"

#include "foundation/translate.h"

static CNodeUISignals& NewSignals()
{
    auto& signals = *new CNodeUISignals;
    SetTranslator([&signals](const char* text) { return signals.TranslateString(text).value_or(text); });
    return signals;
}

CNodeUISignals& nodeUISignals = NewSignals();
