#include "chaindata/chain_params.h"
#include "chainstate/block_tree_database.h"
#include "foundation/log.h"
#include "foundation/threads.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <algorithm>
#include <array>
#include <future>

namespace {

struct CLoadedRecord
{
    uint256 hash;
    CStoredBlockIndex stored;
};
using LoadedRecords = std::vector<CLoadedRecord>;

// False when the key is not that of a block.
bool ReadBlockKey(CByteReader key, uint256& hash)
{
    char chKind;
    key >> chKind;
    if (chKind != 'b')
        return false;
    key >> hash;
    return true;
}

// The records of the blocks whose hashes begin with this byte, each with the header that its hash promises.
LoadedRecords ReadShare(const CLevelDBStore& store, unsigned char nFirstByte)
{
    LoadedRecords records;
    uint256 hash;
    CLevelDBIterator it = store.NewIterator();
    for (it.Seek(std::pair('b', nFirstByte)); it.Valid(); it.Next()) {
        if (!ReadBlockKey(it.GetKey(), hash) || *hash.begin() != nFirstByte)
            break;
        CLoadedRecord& record = records.emplace_back();
        record.hash = hash;
        it.GetValue() >> record.stored;
        if (record.stored.GetHash() != hash)
            ThrowStreamFailure("The block header does not have the hash of its record");
    }
    return records;
}

// Reads the records on all processors, in shares of equal size, and hands them to one thread. It gets only a few shares
// ahead of that thread: decoded records take much memory.
class CShareReader
{
public:
    static constexpr size_t kShares = 256;

    explicit CShareReader(const CLevelDBStore& store)
    {
        for (size_t i = 0; i < kShares; ++i)
            tasks[i] = Task([&store, i] { return ReadShare(store, static_cast<unsigned char>(i)); });
    }
    ~CShareReader()
    {
        {
            const boost::lock_guard lock(cs);
            nBegun = kShares;
        }
        changed.notify_all();
        const boost::this_thread::disable_interruption untilAllHaveEnded;
        threads.join_all();
    }

    void Start()
    {
        for (size_t n = 0; n < nThreads; ++n)
            threads.create_thread([this] {
                NameCurrentThread("varnex-loadidx");
                while (Task* pTask = NextTask())
                    (*pTask)();
            });
    }

    // kShares times. Throws what went wrong while the share was read.
    LoadedRecords TakeShare()
    {
        LoadedRecords records = tasks[nTaken].get_future().get();
        {
            const boost::lock_guard lock(cs);
            ++nTaken;
        }
        changed.notify_all();
        return records;
    }

private:
    using Task = std::packaged_task<LoadedRecords()>;

    Task* NextTask()
    {
        boost::unique_lock lock(cs);
        changed.wait(lock, [this] { return nBegun == kShares || nBegun < nTaken + 2 * nThreads; });
        return nBegun == kShares ? nullptr : &tasks[nBegun++];
    }

    std::array<Task, kShares> tasks;
    boost::mutex cs;
    boost::condition_variable changed;
    size_t nBegun = 0;
    size_t nTaken = 0;
    const size_t nThreads = std::max(1U, boost::thread::hardware_concurrency());
    boost::thread_group threads;
};

bool LacksWork(const CBlockIndex& entry, const CBlockIndexLoadSteps& steps)
{
    return !entry.IsStakeBlock() && entry.nHeight <= Params().GetLastPowHeight() &&
           !steps.checkProofOfWork(entry.GetBlockHash(), entry.nBits);
}

// Builds the tree from records in any order. The entry of a parent that is still to come has only its height.
class CTreeBuilder
{
public:
    explicit CTreeBuilder(const CBlockIndexLoadSteps& stepsIn) : steps(stepsIn) {}

    bool Add(const CLoadedRecord& record)
    {
        const CBlockIndex& stored = record.stored.entry;
        const auto [pindex, fNew] = steps.entryFor(record.hash);
        const bool fFitsToChildren = fNew || pindex->nHeight == stored.nHeight;
        nAwaited -= !fNew;

        const uint256* pBlockHash = pindex->pBlockHash;
        *pindex = stored;
        pindex->pBlockHash = pBlockHash;
        // Walks through the tree count on the heights.
        if (!LinkToParent(*pindex, record.stored.hashPrevBlock) || !fFitsToChildren)
            return ReportError("LoadBlockIndex() : wrong height: %s", pindex->ToText());
        if (LacksWork(*pindex, steps))
            return ReportError("LoadBlockIndex() : CheckProofOfWork failed: %s", pindex->ToText());
        return true;
    }

    bool Finish() const
    {
        return nAwaited == 0 || ReportError("LoadBlockIndex() : %u previous blocks not found", nAwaited);
    }

private:
    // False when their heights do not fit.
    bool LinkToParent(CBlockIndex& entry, const uint256& hashPrevBlock)
    {
        if (hashPrevBlock.IsNull())
            return entry.nHeight == 0;
        if (entry.nHeight <= 0)
            return false;
        const auto [pprev, fNew] = steps.entryFor(hashPrevBlock);
        if (fNew)
            pprev->nHeight = entry.nHeight - 1;
        nAwaited += fNew;
        entry.pprev = pprev;
        return pprev->nHeight == entry.nHeight - 1;
    }

    const CBlockIndexLoadSteps& steps;
    size_t nAwaited = 0;
};

} // namespace

bool CBlockIndexDB::HoldsBlocks() const
{
    uint256 hash;
    CLevelDBIterator it = NewIterator();
    it.Seek('b');
    return it.Valid() && ReadBlockKey(it.GetKey(), hash);
}

bool CBlockIndexDB::LoadBlockIndexGuts(const CBlockIndexLoadSteps& steps) const
{
    try {
        CTreeBuilder tree(steps);
        CShareReader reader(*this);
        reader.Start();
        for (size_t i = 0; i < CShareReader::kShares; ++i) {
            for (const CLoadedRecord& record : reader.TakeShare()) {
                boost::this_thread::interruption_point();
                if (!tree.Add(record))
                    return false;
            }
        }
        return tree.Finish();
    } catch (const std::exception& e) {
        return ReportError("%s : Deserialize or I/O error - %s", "LoadBlockIndexGuts", e.what());
    }
}
