/*
 * Drives a stack of three caches over a real database with random steps and compares each layer
 * with a plain map. CLayers keeps a State for the database and one for each cache; every operation
 * is applied to the real layers and mirrored in the states. Edits enter at the top cache only and
 * sink one layer per successful flush. Between a cache and what lies below it sits a CFailingView,
 * which can make a flush fail. Check then reads everything back through Show.
 */
#include "chainstate/coins_cache.h"
#include "chainstate/coins_database.h"
#include "chainstate/utxo_stats.h"
#include "foundation/base_params.h"
#include "foundation/random.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <set>

namespace {

// From 0 to nBelow - 1; nBelow must not be 0.
uint32_t Random(uint32_t nBelow)
{
    return FastRandom() % nBelow;
}

constexpr uint32_t kMaxOutputs = 12;

CUnspentOutputs SomeRecord()
{
    CUnspentOutputs coins;
    coins.fFromCoinBase = Random(2) == 0;
    coins.nHeight = 1 + Random(1000);
    coins.nVersion = 1;
    coins.vout.resize(1 + Random(kMaxOutputs));
    // About one output in three stays null, so records have gaps, end in nulls, or now and then
    // hold nothing unspent at all.
    for (CTxOut& txout : coins.vout)
        if (Random(3) > 0)
            txout = CTxOut(Random(1'000'000), CScript(std::vector<unsigned char>(Random(40), 7)));
    return coins;
}

// Refuses to take changes while it fails, in one way or another.
class CFailingView : public CCoinsViewBacked
{
public:
    using CCoinsViewBacked::CCoinsViewBacked;

    bool CommitEntries(CCoinsEntryMap& mapEntries, const uint256& hashBlock) override
    {
        // Both failures come before the view below is called, so the entries must still be
        // complete for another try.
        if (fFail && Random(2) == 0)
            throw leveldb_error("Database I/O error");
        return !fFail && CCoinsViewBacked::CommitEntries(mapEntries, hashBlock);
    }

    bool fFail = false;
};

// What a view shows, kept in the plainest way.
struct State
{
    std::map<uint256, CUnspentOutputs> coins; // none of them pruned
    uint256 hashBestBlock;

    bool operator==(const State&) const = default;
};

// Few ids, so that the same record is soon edited, flushed and read again in different layers.
constexpr uint32_t kTransactions = 40;

State Show(const CCoinsView& view)
{
    State state;
    state.hashBestBlock = view.GetBestBlock();
    for (uint32_t n = 0; n < kTransactions; ++n) {
        CUnspentOutputs coins;
        // A cache may return a wholly spent record where a database finds none. Both count as
        // unknown, and ContainsCoins must agree.
        const bool fKnown = view.ReadCoins(uint256(n), coins) && !coins.IsPruned();
        EXPECT_EQ(view.ContainsCoins(uint256(n)), fKnown);
        if (fKnown)
            state.coins[uint256(n)] = coins;
    }
    return state;
}

// Three caches over the database, each with its own idea of the state.
class CLayers
{
public:
    explicit CLayers(const boost::filesystem::path& folderIn) : folder(folderIn) { Open(); }

    void EditTop()
    {
        // states[n + 1] is what caches[n] should show, so the last one belongs to the top cache.
        State& state = states[kLayers];
        for (uint32_t nEdits = Random(6); nEdits > 0; --nEdits) {
            const uint256 txid(Random(kTransactions));
            CCoinsViewCache& top = *caches[kLayers - 1];
            const bool fReplace = Random(3) == 0;
            // ReplaceCoins hides the old record, so it is used only where the record is
            // overwritten as a whole. The editor ends with each round of the loop, before the next
            // one is opened.
            CCoinsCacheEditor editor = fReplace && Random(2) == 0 ? top.ReplaceCoins(txid) : top.EditCoins(txid);
            if (fReplace)
                *editor = SomeRecord(); // also over an old one, as when a block is taken back
            else if (Random(2) == 0)
                editor->SpendIndex(Random(kMaxOutputs));
            else
                for (uint32_t n = 0; n < kMaxOutputs; ++n)
                    editor->SpendIndex(n);

            // The editor is still open here, so the copy is trimmed in the way its destructor will
            // trim the record.
            CUnspentOutputs coins = *editor;
            coins.DropTrailingNulls();
            if (coins.IsPruned())
                state.coins.erase(txid);
            else
                state.coins[txid] = coins;
        }
        if (Random(2) == 0) {
            state.hashBestBlock = RandomHash256();
            caches[kLayers - 1]->SetBestBlockHash(state.hashBestBlock);
        }
    }

    void ReadAhead()
    {
        const size_t nLayer = Random(kLayers);
        const uint256 txid(Random(kTransactions));
        CUnspentOutputs coins;
        // Reads past the cache from the view right below it, as AddUnchanged demands. If the cache
        // holds the record already, perhaps changed, the call must leave it alone.
        if (failingViews[nLayer]->ReadCoins(txid, coins))
            caches[nLayer]->AddUnchanged(txid, coins);
    }

    void Flush()
    {
        const size_t nLayer = Random(kLayers);
        CCoinsViewCache& cache = *caches[nLayer];
        const size_t nEntries = cache.CacheEntryCount();
        failingViews[nLayer]->fFail = Random(3) == 0;
        // Stays false when Flush throws, so both kinds of failure meet the same expectations
        // below.
        bool fFlushed = false;
        try {
            fFlushed = cache.Flush();
        } catch (const leveldb_error&) {
        }
        EXPECT_EQ(fFlushed, !failingViews[nLayer]->fFail);
        EXPECT_EQ(cache.CacheEntryCount(), fFlushed ? 0 : nEntries);
        // The layer below now shows what this cache shows. Layers above see no difference, so
        // their states stay.
        if (fFlushed)
            states[nLayer] = states[nLayer + 1];
    }

    // What a cache holds is lost with it.
    void DropCachesFrom(size_t nLayer)
    {
        // From the top down, because each cache points to the view under it.
        for (size_t n = kLayers; n-- > nLayer;)
            caches[n].reset();
        for (size_t n = nLayer; n < kLayers; ++n) {
            CCoinsView* pBelow = n == 0 ? static_cast<CCoinsView*>(pDatabase.get()) : caches[n - 1].get();
            failingViews[n] = std::make_unique<CFailingView>(pBelow);
            caches[n] = std::make_unique<CCoinsViewCache>(failingViews[n].get());
            // Goes upwards, so that states[nLayer] spreads to all layers above: with nLayer 1,
            // states[2] and then states[3] become states[1].
            states[n + 1] = states[n];
        }
    }

    void Open()
    {
        for (size_t n = kLayers; n-- > 0;)
            caches[n].reset();
        // make_unique runs before the old pointer is released. Without this reset the folder would
        // be opened twice, which LevelDB refuses.
        pDatabase.reset();
        pDatabase = std::make_unique<CCoinsViewDB>(folder, 1 << 20);
        DropCachesFrom(0);
    }

    void Check()
    {
        EXPECT_EQ(Show(*pDatabase), states[0]);
        for (size_t n = 0; n < kLayers; ++n)
            EXPECT_EQ(Show(*caches[n]), states[n + 1]) << "cache " << n;
        // The statistics come from the database even when asked of the top cache. They count each
        // stored record, so they reveal wholly spent ones, which Show leaves out.
        CUtxoSetStats stats;
        EXPECT_TRUE(caches[kLayers - 1]->GetStats(stats));
        EXPECT_EQ(stats.nTxCount, states[0].coins.size()) << "spent records are left in the database";
    }

    static constexpr size_t kLayers = 3;

private:
    const boost::filesystem::path folder;
    std::unique_ptr<CCoinsViewDB> pDatabase;
    std::unique_ptr<CFailingView> failingViews[kLayers]; // each below the cache of its number
    std::unique_ptr<CCoinsViewCache> caches[kLayers];
    State states[kLayers + 1]; // the database's first
};

} // namespace

TEST(CoinsCache, LayersAgreeWithAPlainMapWhateverHappens)
{
    SelectBaseParams(NET_MAIN);
    const CTestDataDirectory directory;
    CLayers layers(directory.path());
    // Stops at the first failure, while the traced step still points to the operation that led to
    // it.
    for (int nStep = 0; nStep < 3000 && !HasFailure(); ++nStep) {
        SCOPED_TRACE(nStep);
        // Of 100 steps about 50 edit, 10 read ahead, 30 flush, 9 drop caches and 1 reopens the
        // database.
        const uint32_t nWhat = Random(100);
        if (nWhat < 50)
            layers.EditTop();
        else if (nWhat < 60)
            layers.ReadAhead();
        else if (nWhat < 90)
            layers.Flush();
        else if (nWhat < 99)
            layers.DropCachesFrom(Random(CLayers::kLayers));
        else
            layers.Open();
        // Reading leaves entries behind, so do not always look.
        if (Random(4) == 0)
            layers.Check();
    }
}
