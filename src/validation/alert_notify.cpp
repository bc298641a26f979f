#include "validation/alert_notify.h"

#include "foundation/options.h"
#include "foundation/shell_command.h"
#include "foundation/text.h"

void RunAlertNotify(const std::string& strWarning)
{
    // The text may come from the network. Without apostrophes nothing in it ends the quotes.
    RunNotification(GetArgString("-alertnotify", ""), "'" + SanitizeText(strWarning) + "'");
}
