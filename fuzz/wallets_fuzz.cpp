/*
 * Damages a wallet file as the input decides and then starts a wallet from it. A world, built
 * once, keeps two sound files, one from before encryption and one from after it. Each start writes
 * one of them to a folder of its own, may change records, may overwrite bytes in pages, has the
 * file prepared and loaded, and runs a list of commands on a wallet that loads. Records are
 * changed before pages, since the page step also notes the bytes that must survive. What the
 * checks demand depends on what was damaged.
 */
#include "commands/wallet_for_tests.h"
#include "decisions.h"
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/settings.h"
#include "script/standard.h"
#include "support/block_maker.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_file.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <exception>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

// A node starts with a wallet from a disk that damages what it stores, or from somebody else: records and pages are
// changed. Whatever the file says, the node loads it and answers, or tells what is wrong and leaves the file as it is.
// No key gets lost for what the file only says of itself.

namespace fs = boost::filesystem;

namespace {

const std::string kFile = "wallet.dat";
constexpr size_t kPageSize = 4096;
constexpr const char* kPassphrase = "secret";

std::string ReadFile(const fs::path& path)
{
    std::string bytes;
    ASSERT(ReadWholeFile(path, bytes));
    return bytes;
}

struct CSoundFile
{
    std::string bytes;
    std::vector<std::pair<std::string, std::string>> records;
    std::set<CKeyID> keys;
};

// The same wallet with plain keys, and with encrypted ones. It owns the money of a short chain.
struct CWorld : CWalletTestNode
{
    CWorld()
    {
        fLogToDebugFile = false;
        GetModifiableParams().SetPowCheckSkipped(true);
        SetMockTime(Params().GenesisBlock().nTime + 30'000);
        // The maker's key goes into the wallet, so the coins of the blocks made next belong to it
        // once the rescan has found them.
        std::set<CKeyID> ids;
        maker.Keys().ListKeyIds(ids);
        CKey key;
        ASSERT(maker.Keys().FindKey(*ids.begin(), key) && wallet.AddKey(key));
        for (const auto& pblock : maker.MakeChain(Params().HashGenesisBlock(), 40)) {
            CValidationState state;
            ASSERT(node.chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock));
        }
        wallet.RescanFromBlock(node.chain.chainActive.Genesis(), true);

        const std::vector<CPubKey> owners{key.DerivePubKey(), wallet.GenerateNewKey()};
        const CScript shared = BuildMultisigScript(2, owners);
        ASSERT(wallet.AddCScript(shared) && wallet.AddMultiSigScript(shared) &&
               wallet.AddWatchScript(CScript() << OP_1));
        Run("getnewaddress", R"(["shop"])");
        Run("getaccountaddress", R"(["rent"])");
        Run("move", R"(["shop", "rent", 2, 1, "a note"])");
        Run("setstakesplitthreshold", "[500]");
        Run("autocombinerewards", "[true, 30]");
        Keep();
        ASSERT(wallet.EncryptWallet(kPassphrase));
        Keep();
        // The world's own wallet leaves the node here, so that Use can put a loaded one in its
        // place.
        host.opened.reset();
    }

    std::string Run(const std::string& strCommand, const std::string& strParams) const
    {
        try {
            return node.Run(strCommand, strParams);
        } catch (const std::exception& e) {
            return e.what(); // as the server answers
        }
    }

    void Keep()
    {
        // Flushed first, because the file is read directly from the disk and would lack what the
        // environment still holds.
        environment.Flush(true);
        CSoundFile& file = files.emplace_back();
        file.bytes = ReadFile(environment.directory / kFile);
        wallet.ListKeyIds(file.keys);
        CDB db(environment, kFile);
        CDBCursor cursor = db.OpenCursor();
        for (CRecordStream key, value; cursor.Next(key, value) == CursorResult::Record;)
            file.records.emplace_back(key.str(), value.str());
    }

    CTestBlockMaker maker;
    std::vector<CSoundFile> files;
};

class CStart : CFuzzDecisions
{
public:
    CStart(CWorld& worldIn, std::span<const unsigned char> bytesIn) : CFuzzDecisions(bytesIn), world(worldIn) {}

    void Run()
    {
        ASSERT(WriteWholeFile(folder / kFile, sound.bytes));
        const bool fRecordsChanged = Number(2) != 0;
        if (fRecordsChanged)
            ChangeRecords();
        const bool fPagesChanged = ChangePages();

        // Declared before the wallet, which is given a pointer to it and so has to be destroyed
        // first.
        CWalletDBEnvironment environment(folder.path());
        std::string strWarning, strError;
        const bool fPrepared = PrepareWalletFile(environment, kFile, strWarning, strError);
        ASSERT(fPrepared == strError.empty());
        ASSERT(IsGivenFileThere());
        if (!fPrepared) {
            // Changed records alone are no reason to refuse a file, and neither are bytes in pages
            // 0 and 2; a refusal needs damage in some other page.
            ASSERT(fPagesChanged);
            return;
        }
        CWallet wallet(world.node.chain, world.hooks, &environment, kFile);
        wallet.settings.nKeyPoolSize = 5;
        bool fFirstRun;
        const WalletLoadResult result = wallet.LoadWallet(fFirstRun);
        // fPagesChanged is also false when bytes of pages 0 or 2 were overwritten, so even then no
        // key may be lost. The loaded wallet may have more keys than the sound file, never fewer.
        if (!fRecordsChanged && !fPagesChanged) {
            std::set<CKeyID> keys;
            wallet.ListKeyIds(keys);
            ASSERT(result == WalletLoadResult::Ok && std::ranges::includes(keys, sound.keys));
        }
        if (result == WalletLoadResult::Ok || result == WalletLoadResult::NoncriticalError)
            Use(wallet);
    }

private:
    void ChangeRecords()
    {
        auto records = sound.records;
        for (size_t nLeft = 1 + Number(3); nLeft > 0; --nLeft) {
            auto& [key, value] = records[Number(records.size())];
            Change(Number(4) == 0 ? key : value);
        }
        const auto bytesOf = [](const std::string& text) {
            return std::span(reinterpret_cast<const unsigned char*>(text.data()), text.size());
        };
        // Writing the records into a replacement file keeps the database itself well formed, so
        // the damage is in the records alone. The environment is gone at the end of this method,
        // before ChangePages reads the file.
        CWalletDBEnvironment environment(folder.path());
        ASSERT(environment.MakeReplacement(kFile, [&](const CWalletDBEnvironment::AddRecord& add) {
            return std::ranges::all_of(
                records, [&](const auto& record) { return add(bytesOf(record.first), bytesOf(record.second)); });
        }) && environment.InstallReplacement(kFile));
    }
    void Change(std::string& bytes)
    {
        // The place can be the end itself: in ten bytes, a 21 gives 21 % 11 = 10. Cutting there
        // changes nothing, inserting appends, and overwriting is left out. An empty text gives
        // place 0 and does not divide by zero.
        const size_t nPlace = Number(256) % (bytes.size() + 1);
        switch (Number(4)) {
        case 0:
            bytes.resize(nPlace);
            break;
        case 1: {
            const auto piece = Piece();
            bytes.insert(nPlace, reinterpret_cast<const char*>(piece.data()), piece.size());
            break;
        }
        default:
            if (nPlace < bytes.size())
                bytes[nPlace] = static_cast<char>(Number(256));
        }
    }

    // True when that can cost records: not when only the pages suffer that describe the file.
    bool ChangePages()
    {
        // Read after the records were changed, so this is the file that the node is given and that
        // IsGivenFileThere looks for.
        given = ReadFile(folder / kFile);
        const size_t nPages = given.size() / kPageSize;
        bool fRecordsSuffer = false;
        for (size_t nLeft = Number(4); nLeft > 0; --nLeft) {
            // Half of the choices go to page 0 or 2, the rest to a page of any number. Three in
            // four stay in a page's first 96 bytes; the others reach up to 15 * 256 + 255 = 4095,
            // its last byte. The file needs at least three whole pages.
            const size_t nPage = Number(2) != 0 ? 2 * Number(2) : Number(nPages);
            const size_t nPlace = Number(4) != 0 ? Number(96) : Number(16) * 256 + Number(256);
            given[nPage * kPageSize + nPlace] = static_cast<char>(Number(256));
            fRecordsSuffer |= nPage != 0 && nPage != 2;
        }
        ASSERT(WriteWholeFile(folder / kFile, given));
        return fRecordsSuffer;
    }

    // Under its own name or another one. Only the places in the log may differ, with which each page begins.
    bool IsGivenFileThere() const
    {
        return std::any_of(fs::directory_iterator(folder.path()), fs::directory_iterator(), [this](const auto& entry) {
            if (!fs::is_regular_file(entry) || fs::file_size(entry) != given.size())
                return false;
            const std::string bytes = ReadFile(entry);
            // In the second page, bytes 4096 to 4103 may differ, and from 4104 on each must match.
            for (size_t i = 0; i < bytes.size(); ++i)
                if (bytes[i] != given[i] && i % kPageSize >= 8)
                    return false;
            return true;
        });
    }

    void Use(CWallet& wallet)
    {
        static const std::vector<std::pair<std::string, std::string>> kCommands{
            {"getwalletinfo", "[]"},
            {"getbalance", "[]"},
            {"getbalance", R"(["shop"])"},
            {"listaccounts", "[]"},
            {"listtransactions", R"(["*", 100])"},
            {"listsinceblock", "[]"},
            {"listunspent", "[0]"},
            {"listreceivedbyaddress", "[0, true, true]"},
            {"listreceivedbyaccount", "[0, true]"},
            {"listaddressgroupings", "[]"},
            {"getaddressesbyaccount", R"(["rent"])"},
            {"getnewaddress", "[]"},
            {"getaccountaddress", R"(["rent"])"},
            {"move", R"(["shop", "rent", 1])"},
            {"keypoolrefill", "[7]"},
            {"getstakingstatus", "[]"},
            {"multisend", R"(["print"])"},
            {"autocombinerewards", "[false]"},
            {"dumpwallet", "[\"" + (folder / "dump").string() + "\"]"},
            {"backupwallet", "[\"" + (folder / "backup").string() + "\"]"},
        };
        world.host.opened = std::make_unique<CNodeWallet>(wallet);
        if (Number(4) == 0)
            wallet.RescanFromBlock(world.node.chain.chainActive.Genesis(), true);
        if (wallet.IsEncrypted() && Number(8) == 1)
            wallet.UnlockWithPassphrase(kPassphrase);
        for (const auto& [strCommand, strParams] : kCommands)
            world.Run(strCommand, strParams);
        // The node must let go of the wallet before Run destroys it.
        world.host.opened.reset();
    }

    CWorld& world;
    const CTemporaryDirectory folder;
    // Takes the first decision of the input, as soon as the base class has its bytes and world is
    // set; both come earlier in the order of construction.
    const CSoundFile& sound = OneOf(world.files);
    std::string given;
};

} // namespace

// The library forgets some pages of damaged files. And the checker does not see how the world holds its long scripts.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libdb_cxx\nleak:CWorld\n";
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    static CWorld world;
    CStart(world, {data, nSize}).Run();
    return 0;
}
