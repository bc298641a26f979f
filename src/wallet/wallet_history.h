#pragma once

#include "foundation/ui_signals.h"
#include "foundation/uint256.h"
#include "wallet/wallet_records.h"
#include "wallet/wallet_tx.h"
#include "wallet/wallet_tx_selection.h"

#include <cstdint>
#include <exception>
#include <list>
#include <map>
#include <optional>
#include <utility>
#include <vector>

class CWalletDB;
class CWalletLedger;
class CWalletWriter;
struct CBlockLocator;

// The part of a wallet that knows in what order money has come, gone, and moved between accounts, with what the user
// noted about it. It writes down what the ledger learns. What it fails to write, the next start finds in the chain: the
// file tells up to which block it has everything.
class CWalletHistory
{
public:
    CWalletHistory(CWalletLedger& ledgerIn, CWalletWriter& writerIn) : ledger(ledgerIn), writer(writerIn) {}

    // By position: transactions and moves between accounts. One of the pointers is set.
    using Items = std::multimap<int64_t, std::pair<const CWalletTx*, const CAccountingRecord*>>;
    const Items& GetItems() const { return mapOrderedItems; }
    int64_t NextOrderPosition(CWalletDB* pdb = nullptr);

    const std::list<CAccountingRecord>& GetMoves() const { return listAccountingRecords; }
    // Both sides, or with false none.
    bool RecordMove(CAccountingRecord debit, CAccountingRecord credit);

    // In memory alone, as if it were new, or had never been. The caller holds cs_main.
    CWalletTx& InsertTransaction(CWalletTx wtx);
    void ForgetTransaction(const uint256& txid);
    // What a block has brought is not on the disk yet: WriteGathered. Nothing when another one cannot be written. The
    // caller holds cs_main.
    std::optional<ChangeType> AddTransaction(CWalletTx wtx);
    bool WriteTransaction(const CWalletTx& stored, bool fNew);
    // Gives transactions that the chain has brought back what the user had written to them, and their place. That is
    // not on the disk yet either.
    void RestoreNotes(const std::vector<CWalletTx>& vRemoved);

    // Writes what blocks have brought. With false all of it waits on.
    bool WriteGathered();
    // The same after a block, but not after each one as long as many come.
    void WriteBlock(bool fManyCome);
    // After what was gathered: whatever lies before that block is in the file then.
    bool WriteBestBlock(const CBlockLocator& locator);

    // Something in the chain may be missing here. The next start then begins to look where the stored block tells.
    void FreezeBestBlock();
    bool fBestBlockFrozen = false;
    // Does so when an exception ends what it watches over: the node goes on with the next block.
    class CFailureWatch
    {
    public:
        explicit CFailureWatch(CWalletHistory& historyIn) : history(historyIn) {}
        ~CFailureWatch();
        CFailureWatch(const CFailureWatch&) = delete;
        CFailureWatch& operator=(const CFailureWatch&) = delete;

    private:
        CWalletHistory& history;
        const int nBefore = std::uncaught_exceptions();
    };

private:
    friend class CWalletLoader; // from the file

    uint32_t ComputeSmartTime(const CWalletTx& wtx) const;

    CWalletLedger& ledger;
    CWalletWriter& writer;
    Items mapOrderedItems;
    std::list<CAccountingRecord> listAccountingRecords;
    int64_t nOrderPosNext = 0;
    CWalletTxSelection gathered;    // as blocks have brought them, which the file still lacks
    int64_t nNextGatheredWrite = 0; // when they are written, in microseconds
};
