/*
 * Fuzz target that drives a CChainState with steps picked by the input bytes. One store serves the
 * whole process: a trunk on disk, two branches above it and payments that conflict between them.
 * Each input copies the folder, opens its own chain on the copy and then mixes blocks, payments,
 * spoiled copies and restarts. A good block must be accepted exactly when its parent is known, and
 * at the end all good blocks are given once more before the tip's work is judged.
 */
#include "chaindata/chain_params.h"
#include "decisions.h"
#include "foundation/clock.h"
#include "foundation/random.h"
#include "foundation/shutdown.h"
#include "foundation/version.h"
#include "script/block_signature.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <boost/filesystem/operations.hpp>

#include <memory>
#include <span>

// A real chain gets valid blocks and transactions in any order, and spoiled copies of them whose merkle root and
// signatures are right again, so that they come far. Whatever it gets, the valid blocks must stay welcome, and the best
// of their branches must win.

namespace fs = boost::filesystem;

namespace {

constexpr int kTrunk = 30; // blocks that every input finds
constexpr uint32_t kSpacing = 300;

// The time of mining ends early, so that a short chain has staked blocks.
void SelectShortNetwork()
{
    // The derived struct can name a field that outsiders cannot. The pointer to member still
    // belongs to CModifiableParams, so it works on the object that GetModifiableParams returns.
    // With kTrunk at 30 the last mined height is 27.
    struct CAccess : CModifiableParams
    {
        static auto LastPowHeight() { return &CAccess::nLastPowHeight; }
    };
    SelectNetworkParams(NET_UNITTEST);
    GetModifiableParams().SetPowCheckSkipped(true);
    GetModifiableParams().*CAccess::LastPowHeight() = kTrunk - 3;
}

struct CGoodBlock
{
    std::shared_ptr<const CBlock> pblock;
    CTxOut staked; // what its coinstake spends
};

// Two staked branches of a chain, which pay with some of the same coins. The chain below them lies in a folder, ready
// to be copied.
struct CStore
{
    CStore()
    {
        const auto vTrunk = maker.MakeChain(Params().HashGenesisBlock(), kTrunk, kSpacing);
        const uint256 hashFork = vTrunk.back()->GetHash();
        // Each coin gives three transactions: at 3k one that pays with it, at 3k + 1 one that
        // spends output 0 of that, and at 3k + 2 a rival that spends the same coin. So 0 and 2
        // exclude each other, and 1 cannot stand where 2 is in the chain.
        for (const size_t nSkip : {3, 5, 7}) {
            const auto [prevout, coin] = maker.MatureCoin(hashFork, nSkip);
            vTransactions.push_back(maker.Pay(prevout, coin.txout, 10'000, 2));
            vTransactions.push_back(maker.Pay({vTransactions.back().GetHash(), 0}, vTransactions.back().vout[0]));
            vTransactions.push_back(maker.Pay(prevout, coin.txout, 20'000));
        }
        // This branch has four blocks and the next one five, so the last entry of vBlocks ends the
        // longer branch. Both confirm 3 and 4, but 0 and 1 here stand against 2 there, so a switch
        // has to undo some spends and repeat others.
        AddBranch(hashFork, {{vTransactions[0], vTransactions[1]}, {}, {vTransactions[3]}, {vTransactions[4]}});
        maker.nSeed = 1;
        AddBranch(hashFork, {{vTransactions[2]}, {vTransactions[3], vTransactions[4]}, {vTransactions[8]}, {}, {}});
        // The clock stands 100'000 seconds, or 333 spacings, past the last block, so that no block
        // of the store lies in the future.
        SetMockTime(vBlocks.back().pblock->nTime + 100'000);

        CValidationSignals signals;
        CChainHooks hooks;
        CChainState chain({.directory = folder.path()}, signals, hooks);
        ASSERT(chain.LoadBlockIndexDB() && chain.LoadBlockIndex());
        CValidationState state;
        for (const auto& pblock : vTrunk)
            ASSERT(chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock));
        ASSERT(chain.FlushChainStateToDisk(state, FlushMode::Always));
        // Shorter files make the copy for each input cheaper. The size must stay above what the
        // trunk really fills, so a longer trunk may need a larger one.
        fs::resize_file(folder / "blocks/blk00000.dat", 200'000); // the rest was only reserved
        fs::resize_file(folder / "blocks/rev00000.dat", 200'000);
    }

    // Each block becomes the parent of the next. The staked output is looked up among the coins at
    // the parent, before hash moves on, because the block itself spends it. Blocks here must have
    // a coinstake at vtx[1], so a branch has to start above the mined heights.
    void AddBranch(uint256 hash, const std::vector<std::vector<CTransaction>>& branch)
    {
        for (const auto& vtx : branch) {
            const auto pblock = maker.Make(hash, vtx, kSpacing);
            vBlocks.push_back({pblock, maker.CoinsAt(hash).at(pblock->vtx[1].vin[0].prevout).txout});
            hash = pblock->GetHash();
        }
    }

    CTemporaryDirectory folder;
    CTestBlockMaker maker;
    std::vector<CGoodBlock> vBlocks;
    std::vector<CTransaction> vTransactions;
};

const CStore& Store()
{
    // Built by the first call and kept for the process. The network must be selected before the
    // CStore is made, as its constructor reads Params().
    static const std::unique_ptr<const CStore> store = [] {
        SelectShortNetwork();
        return std::make_unique<CStore>();
    }();
    return *store;
}

class CChainUnderTest : CFuzzDecisions
{
public:
    explicit CChainUnderTest(std::span<const unsigned char> bytesIn) : CFuzzDecisions(bytesIn)
    {
        // The iterator yields a folder before its contents, so the target folder exists by the
        // time a file is copied into it.
        for (const auto& entry : fs::recursive_directory_iterator(Store().folder.path())) {
            const fs::path to = folder.path() / fs::relative(entry.path(), Store().folder.path());
            if (fs::is_directory(entry.path()))
                fs::create_directory(to);
            else
                fs::copy_file(entry.path(), to);
        }
        Open();
    }

    void Run()
    {
        while (!IsOver())
            Step();

        // The store lists parents before children, so after this loop all nine blocks are known
        // and the lookup of the last one finds it.
        for (const CGoodBlock& good : Store().vBlocks)
            GiveGood(good);
        const CBlockIndex* pindexBest = chain->mapBlockIndex.Find(Store().vBlocks.back().pblock->GetHash());
        // More work than the best good block has is allowed, since a spoiled copy may still be
        // valid and lengthen a branch.
        ASSERT(chain->chainActive.Tip()->nChainWork >= pindexBest->nChainWork);
        ASSERT(chain->VerifyDB(4, chain->GetChainHeight() - kTrunk));
    }

private:
    void Open()
    {
        chain = std::make_unique<CChainState>(settings, signals, hooks);
        ASSERT(chain->LoadBlockIndexDB() && chain->LoadBlockIndex());
        CValidationState state;
        ASSERT(chain->ActivateBestChain(state));
    }

    void Step()
    {
        switch (Number(8)) {
        case 0: {
            // Counts down from 3, so later requests for a restart use up a byte and do nothing.
            if (nRestartsLeft-- <= 0)
                return;
            CValidationState state;
            if (Number(2) != 0)
                ASSERT(chain->FlushChainStateToDisk(state, FlushMode::Always));
            // The old chain has to go before Open, whose assignment builds the new one first;
            // otherwise both would use the same folder at once.
            chain.reset();
            return Open();
        }
        case 1:
            return GiveTransaction(OneOf(Store().vTransactions));
        case 2:
            return GiveTransaction(Spoiled(OneOf(Store().vTransactions)));
        case 3:
        case 4:
            return GiveGood(OneOf(Store().vBlocks));
        default:
            return GiveSpoiled(OneOf(Store().vBlocks));
        }
    }

    // A refusal is a normal answer, as the payment may conflict with another or lack its coin.
    // Only an error in the state fails the run.
    void GiveTransaction(const CTransaction& tx)
    {
        LOCK(cs_main);
        CValidationState state;
        chain->AcceptToMemoryPool(state, tx, {});
        ASSERT(!state.IsError());
    }

    bool Give(const std::shared_ptr<const CBlock>& pblock)
    {
        CValidationState state;
        const bool fAccepted = chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
        ASSERT(!state.IsError() && !IsShutdownRequested());
        return fAccepted;
    }
    // This holds for repeats too: a good block that the chain already has must be accepted again.
    void GiveGood(const CGoodBlock& good)
    {
        const bool fParentKnown = chain->mapBlockIndex.Find(good.pblock->hashPrevBlock) != nullptr;
        ASSERT(Give(good.pblock) == fParentKnown);
    }
    // Repairs go from the inside out: the coinstake is signed first because the merkle root covers
    // it, then the root is set because the block signature covers the header. Each repair is
    // sometimes left out, and all are once the bytes are used up, as Number then gives 0. The
    // verdict is ignored, because the copy may still be valid, for instance when its time moved by
    // 0.
    void GiveSpoiled(const CGoodBlock& good)
    {
        const auto pblock = std::make_shared<CBlock>(*good.pblock);
        for (size_t nChanges = 1 + Number(3); nChanges > 0; --nChanges)
            Spoil(*pblock);
        const CKeyStore& keys = Store().maker.Keys();
        if (Number(4) != 0 && pblock->IsStakeBlock()) {
            CMutableTransaction stake(pblock->vtx[1]);
            SignTxInput(keys, good.staked.scriptPubKey, stake, 0, SIGHASH_ALL);
            pblock->vtx[1] = CTransaction(std::move(stake));
        }
        if (Number(8) != 0)
            pblock->hashMerkleRoot = pblock->FillMerkleCache();
        if (Number(8) != 0)
            SignWithStakeKey(*pblock, keys);
        Give(pblock);
    }

    void Spoil(CBlock& block)
    {
        auto& vtx = block.vtx;
        // One past the last transaction is a possible place: an insertion appends there, and the
        // cases that need a transaction do nothing. That also covers a block whose transactions
        // have all been erased.
        const size_t nPlace = Number(vtx.size() + 1);
        const auto place = vtx.begin() + static_cast<ptrdiff_t>(nPlace);
        switch (Number(8)) {
        case 0:
            // Moves the time by -128 to 127 seconds. Unsigned arithmetic wraps, so a byte of 28
            // takes 100 seconds away.
            block.nTime += static_cast<uint32_t>(Number(256)) - 128;
            return;
        case 1:
            reinterpret_cast<unsigned char*>(static_cast<CBlockHead*>(&block))[Number(sizeof(CBlockHead))] ^=
                1 + Number(255);
            return;
        case 2:
            block.hashPrevBlock = OneOf(Store().vBlocks).pblock->GetHash();
            return;
        case 3:
            vtx.insert(place, OneOf(Store().vTransactions));
            return;
        case 4:
            if (place != vtx.end())
                vtx.erase(place);
            return;
        case 5:
            if (place != vtx.end())
                vtx.push_back(CTransaction(*place));
            return;
        default:
            if (place != vtx.end())
                *place = Spoiled(*place);
        }
    }

    // With a byte changed, a number often, if it can still be read.
    CTransaction Spoiled(const CTransaction& tx)
    {
        CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
        stream << tx;
        // Two bytes reach places up to 65'535: 1 and 44 make 300, which is byte 100 of a 200-byte
        // stream. The mask is 1 to 255, never 0, so the byte does change.
        const size_t nPlace = Number(256) * 256 + Number(256);
        stream.data()[nPlace % stream.size()] ^= static_cast<unsigned char>(1 + Number(255));
        try {
            CTransaction spoiled;
            stream >> spoiled;
            return spoiled;
        } catch (const std::ios_base::failure&) {
            return tx;
        }
    }

    // The order matters: chain is declared after the folder, settings, signals and hooks, so it is
    // destroyed before them.
    CTemporaryDirectory folder;
    CChainSettings settings{.directory = folder.path(), .fCheckBlockIndex = true, .fCheckPool = true};
    CValidationSignals signals;
    CChainHooks hooks;
    std::unique_ptr<CChainState> chain;
    int nRestartsLeft = 3; // they take long
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    // The store comes before the seeding, so that the input that happens to build it starts its
    // run from the same random state as later inputs.
    Store();
    SeedFastRandom(true);
    CChainUnderTest({data, nSize}).Run();
    return 0;
}
