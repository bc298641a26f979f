/*
 * Passes the three reads on to the backing view through one wrapper, which turns a leveldb_error
 * into a message, a log line and the end of the process. Other results, including false for a
 * missing coin, go through unchanged.
 */
#include "validation/coins_error_catcher.h"

#include "chainstate/leveldb_store.h"
#include "foundation/log.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "validation/halt.h"

#include <cstdlib>

namespace {

template<typename Read>
auto ReadOrEnd(const Read& read)
{
    try {
        return read();
    } catch (const leveldb_error& error) {
        nodeUISignals.ShowMessageBox(WithAdvice(TranslateText("Error reading from database, shutting down."), error),
                                     "", MSG_ERROR);
        LogFormat("Error reading from database: %s\n", error.what());
        // Does not return, so no caller sees a result, and runs no destructors that could still
        // write something.
        std::abort();
    }
}

} // namespace

bool CCoinsViewErrorCatcher::ReadCoins(const uint256& txid, CUnspentOutputs& coins) const
{
    return ReadOrEnd([&] { return pBackingView->ReadCoins(txid, coins); });
}

bool CCoinsViewErrorCatcher::ContainsCoins(const uint256& txid) const
{
    return ReadOrEnd([&] { return pBackingView->ContainsCoins(txid); });
}

uint256 CCoinsViewErrorCatcher::GetBestBlock() const
{
    return ReadOrEnd([&] { return pBackingView->GetBestBlock(); });
}
