#include "validation/halt.h"

#include "chainstate/validation_state.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

bool HaltNode(const std::string& strMessage, const std::string& strUserMessage)
{
    SetWarningText(strMessage);
    LogFormat("*** %s\n", strMessage);
    nodeUISignals.ShowMessageBox(strUserMessage.empty()
                                     ? TranslateText("Error: A fatal internal error occured, see debug.log for details")
                                     : strUserMessage,
                                 "", MSG_ERROR);
    RequestShutdown();
    return false;
}

bool HaltNode(CValidationState& state, const std::string& strMessage)
{
    HaltNode(strMessage);
    return state.Error(strMessage);
}
