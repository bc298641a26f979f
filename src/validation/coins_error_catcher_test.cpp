/*
 * Lets a view fail with a chosen database status and checks what the user is told before the
 * process dies. Each EXPECT_DEATH runs its statement in a child process and matches what that
 * writes to stderr.
 */
#include "chainstate/leveldb_store.h"
#include "chainstate/unspent_outputs.h"
#include "foundation/ui_signals.h"
#include "validation/coins_error_catcher.h"

#include <gtest/gtest.h>

#include <cstdio>

namespace {

struct CFailingView : CCoinsView
{
    explicit CFailingView(const leveldb::Status& statusIn) : status(statusIn) {}
    bool ReadCoins(const uint256& /*txid*/, CUnspentOutputs& /*coins*/) const override
    {
        // Has to throw for a failed status; the false below would look like a missing coin.
        HandleLevelDBStatus(status);
        return false;
    }
    const leveldb::Status status;
};

bool PrintMessage(const std::string& strMessage, const std::string& /*strCaption*/, uint32_t /*nStyle*/)
{
    // The brackets mark where the message ends, so a match also shows that nothing follows.
    std::fprintf(stderr, "<%s>", strMessage.c_str());
    return false;
}

// The process ends with what the user is told.
void ReadCoinsFrom(CFailingView view)
{
    nodeUISignals.ShowMessageBox.connect(PrintMessage);
    CUnspentOutputs coins;
    CCoinsViewErrorCatcher(&view).ReadCoins(uint256(1), coins);
}

TEST(CoinsErrorCatcherDeathTest, NamesTheWayOutOnlyOfDamage)
{
    EXPECT_DEATH(ReadCoinsFrom(CFailingView(leveldb::Status::Corruption("table"))),
                 "<Error reading from database, shutting down.\nA database is damaged. Start once with -reindex to "
                 "rebuild it.>");
    // The bracket right after the sentence proves that an I/O error brings no advice to rebuild.
    EXPECT_DEATH(ReadCoinsFrom(CFailingView(leveldb::Status::IOError("disk"))),
                 "<Error reading from database, shutting down.>");
}

} // namespace
