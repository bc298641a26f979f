/*
 * Turns a failure into an orderly stop of the node. Each overload of HaltNode ends in the one with
 * two strings, which sets the warning, writes the log, shows the message box and requests the
 * shutdown. Those that take a state then record the error in it as well, so a caller can return
 * the result directly. HasEnoughDiskSpace halts through the same path when room is short, and
 * HaltForFailedWrite builds on that.
 */
#include "validation/halt.h"

#include "chainstate/leveldb_store.h"
#include "chainstate/validation_state.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

#include <boost/filesystem/operations.hpp>

static std::string GeneralWords()
{
    return TranslateText("Error: A fatal internal error occured, see debug.log for details");
}

bool HaltNode(const std::string& strMessage, const std::string& strUserMessage)
{
    SetWarningText(strMessage);
    LogFormat("*** %s\n", strMessage);
    nodeUISignals.ShowMessageBox(strUserMessage.empty() ? GeneralWords() : strUserMessage, "", MSG_ERROR);
    // Set before the request, so that the failure is already on record when the shutdown is asked
    // for.
    fNodeFailed = true;
    RequestShutdown();
    return false;
}

bool HaltNode(CValidationState& state, const std::string& strMessage)
{
    HaltNode(strMessage);
    return state.Error(strMessage);
}

bool HaltForFailedWrite(CValidationState& state, const std::string& strMessage, const boost::filesystem::path& folder)
{
    // When room is short, HasEnoughDiskSpace has already halted the node and told the user why.
    // Only the state is left to fill in then: another HaltNode would show a second box with the
    // general words.
    return HasEnoughDiskSpace(folder) ? HaltNode(state, strMessage) : state.Error(strMessage);
}

bool HaltNode(CValidationState& state, const std::string& strMessage, const leveldb_error& error)
{
    HaltNode(strMessage, WithAdvice(GeneralWords(), error));
    return state.Error(strMessage);
}

std::string WithAdvice(const std::string& strText, const leveldb_error& error)
{
    return error.fDamaged
               ? strText + "\n" + TranslateText("A database is damaged. Start once with -reindex to rebuild it.")
               : strText;
}

bool HasEnoughDiskSpace(const boost::filesystem::path& folder, uint64_t nAdditionalBytes)
{
    constexpr uint64_t nReserve = 52'428'800;
    // When the system cannot tell, there seems to be no limit, and writing will show it.
    boost::system::error_code ignored;
    // With an error code this overload does not throw. On failure it sets the sizes to the largest
    // value, which passes the comparison below.
    const uint64_t nAvailable = boost::filesystem::space(folder, ignored).available;
    // The reserve is compared first because the unsigned subtraction would wrap below it. Adding
    // the two amounts instead could overflow for a huge request. With 60,000,000 bytes available,
    // up to 7,571,200 additional bytes pass.
    if (nAvailable >= nReserve && nAvailable - nReserve >= nAdditionalBytes)
        return true;
    return HaltNode(
        "Disk space is low! Make room in " + folder.string(),
        FormatString(RuntimeFormat(TranslateText("Error: Disk space is low! Make room in %s")), folder.string()));
}
