/*
 * Fails a write once in a folder without room and once in one with room, and compares what the
 * user is told. A slot on the message box signal catches the text, so the test needs no window.
 */
#include "chainstate/validation_state.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "validation/halt.h"

#include <boost/filesystem/operations.hpp>
#include <boost/signals2/connection.hpp>
#include <gtest/gtest.h>

#include <string>

TEST(Halt, TellsToMakeRoomWhenNothingCanBeWrittenAnyMore)
{
    std::string strTold;
    const boost::signals2::scoped_connection connection =
        nodeUISignals.ShowMessageBox.connect([&](const std::string& strText, const std::string&, uint32_t) {
            strTold = strText;
            return true;
        });
    const auto halt = [](const boost::filesystem::path& folder) {
        CValidationState state;
        EXPECT_FALSE(HaltForFailedWrite(state, "Failed to write block", folder));
        EXPECT_EQ(state.GetRejectReason(), "Failed to write block");
        EXPECT_TRUE(IsShutdownRequested());
        // Both flags are global. Left set, the first shutdown request would satisfy the
        // expectation of the second run.
        fShutdownRequested = fNodeFailed = false;
    };
    halt("/proc"); // never has room
    EXPECT_EQ(strTold, "Error: Disk space is low! Make room in /proc");
    // This needs more than the reserve of 50 MiB free in the temporary folder, else the disk
    // message comes again.
    halt(boost::filesystem::temp_directory_path());
    EXPECT_EQ(strTold, "Error: A fatal internal error occured, see debug.log for details");
    // HaltNode left its message as the global warning text, which later tests would see.
    SetWarningText("");
}
