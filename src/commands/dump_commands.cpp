/*
 * Writes the private keys of the wallet to a text file and reads them back. dumpwallet builds the
 * whole text in memory, a line for each key with its secret, time and role, and then writes it at
 * once. importwallet parses such lines, stores the keys that are new and rescans the chain from
 * about the time of the oldest one. Both need cs_main and the wallet's lock held by the caller,
 * and an unlocked wallet. An import is not undone when it fails halfway: the keys stored so far
 * stay.
 */
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/key_import.h"
#include "commands/node_wallet.h"
#include "commands/wallet_dump.h"
#include "commands/wallet_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/translate.h"
#include "foundation/version.h"
#include "rpc/json_rpc.h"
#include "script/address.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/database_environment.h"
#include "wallet/key_pool.h"
#include "wallet/progress.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_ledger.h"

#include <boost/filesystem.hpp>
#include <univalue.h>

#include <algorithm>
#include <fstream>

// The commands that write all keys of the wallet into a text file, and read them back.

namespace {

namespace fs = boost::filesystem;

[[noreturn]] void ThrowCannotOpen()
{
    throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Cannot open wallet dump file");
}

// A line for each key, the oldest first.
void DumpKeys(const CWallet& wallet, SecureString& dump) REQUIRES(wallet.cs_wallet)
{
    // The time comes first in the pair, so a plain sort puts the oldest key first; the id decides
    // between equal times.
    std::vector<std::pair<int64_t, CKeyID>> keys;
    for (const auto& [id, nTime] : wallet.GetKeyCreationTimes())
        keys.emplace_back(nTime, id);
    std::ranges::sort(keys);
    const std::set<CKeyID> poolKeys = wallet.keyPool.GetAllReserveKeyHashes();

    for (const auto& [nTime, id] : keys) {
        const std::string strAddress = CEncodedAddress(id).ToBase58();
        // Leaves a remark and goes on, so one damaged key does not keep the others out of the
        // dump. The import skips the line, as it starts with #.
        if (wallet.IsDamagedKey(id)) {
            dump.append(FormatString("# The key is damaged: addr=%s\n", strAddress));
            continue;
        }
        CKey key;
        // The wallet may have been locked since the command began. RequireUnlocked then throws the
        // fitting error, and the general one below is left for a key that is really missing.
        if (!wallet.FindKey(id, key)) {
            NodeWallet().RequireUnlocked(); // its time may have run out
            throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                      "Private key for address " + strAddress + " is not known");
        }
        CEncodedSecret secret;
        secret.SetFromKey(key);
        const auto entry = wallet.addressBook.GetEntries().find(id);
        // An entry in the address book goes before the pool, and a key in neither is taken for
        // change. The label is encoded because ParseDumpLine splits fields at spaces.
        const std::string strRole = entry != wallet.addressBook.GetEntries().end()
                                        ? "label=" + EncodeDumpText(entry->second.name)
                                        : (poolKeys.contains(id) ? "reserve=1" : "change=1");
        // Appended by itself, not through FormatString, whose result would be one more copy of the
        // secret.
        dump.append(secret.ToSecureBase58());
        dump.append(FormatString(" %s %s # addr=%s\n", FormatDumpTime(nTime), strRole, strAddress));
    }
}

SecureString MakeDump(const CWallet& wallet) REQUIRES(cs_main, wallet.cs_wallet)
{
    // Null while the chain has no block; the lines about the best block are then left out. They
    // are remarks for the reader, and the import ignores them.
    const CBlockIndex* pindexTip = wallet.chain.chainActive.Tip();
    SecureString dump(FormatString("# Wallet dump created by Varnex %s (%s)\n", ClientBuild, ClientBuildDate));
    dump.append(FormatString("# * Created on %s\n", FormatDumpTime(GetTime())));
    if (pindexTip != nullptr) {
        dump.append(FormatString("# * Best block at time of backup was %i (%s),\n", pindexTip->nHeight,
                                 pindexTip->GetBlockHash().ToText()));
        dump.append(FormatString("#   mined on %s\n", FormatDumpTime(pindexTip->nTime)));
    }
    dump.append("\n");
    DumpKeys(wallet, dump);
    dump.append("\n# End of dump\n");
    return dump;
}

const CCommandHelp kDumpWalletHelp{
    .usage = R"(dumpwallet "filename")",
    .purpose = "Writes all private keys of your wallet into a text file, without any protection: whoever reads it can "
               "spend all that you have. importwallet puts them into another wallet. For a backup, use backupwallet: "
               "that also copies your payments, and the copy still asks for your passphrase.",
    .fNeedsUnlocked = true,
    .arguments = {{"filename", "string, required", "with its whole path; a file that is there is replaced"}},
    .examples = {{R"("/safe/place/keys.txt")"}},
};

UniValue dumpwallet(const UniValue& params, bool fHelp)
{
    kDumpWalletHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    NodeWallet().RequireUnlocked();
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const fs::path path = params[0].get_str();
    boost::system::error_code ignored;
    // Compares the files themselves, not their names, so a link to the wallet file is refused,
    // too. A path that does not exist yet only sets the error code and counts as different.
    if (fs::equivalent(path, wallet.pEnvironment->PathOf(wallet.strWalletFile), ignored))
        ThrowCannotOpen();
    // The dump is complete before WriteSecretsTo is called. If a key cannot be read, MakeDump
    // throws and a file already there is left as it was.
    if (!WriteSecretsTo(path, MakeDump(wallet)))
        ThrowCannotOpen();
    return {};
}

// What a line of a dump says of a key.
struct DumpedKey
{
    CKey key; // invalid for any other line
    int64_t nTime = 1;
    std::optional<std::string> label; // none for change, and for keys of the pool
};

DumpedKey ParseDumpLine(std::string_view line)
{
    DumpedKey result;
    if (line.empty() || line[0] == '#')
        return result;
    // A secret alone is not enough: without a space after it, the line counts as one without a
    // key.
    const size_t nSecretEnd = line.find(' ');
    if (nSecretEnd == std::string_view::npos)
        return result;
    CEncodedSecret secret;
    if (!secret.SetBase58Text(line.substr(0, nSecretEnd)))
        return result;
    result.key = secret.ToKey();

    std::string_view rest = line.substr(nSecretEnd + 1);
    // Cuts off the text up to the next space, and the space with it. From "a b" it returns "a" and
    // leaves "b"; std::min keeps the last field, which no space follows, from removing more than
    // is left.
    const auto NextField = [&rest] {
        const std::string_view field = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(rest.size(), field.size() + 1));
        return field;
    };
    // Times below 1 are raised to 1, which later makes the rescan reach back as far as it can.
    result.nTime = std::max<int64_t>(1, ParseDumpTime(std::string(NextField())));
    // An empty label differs from none: a key without a role field still gets an entry in the
    // address book.
    result.label = "";
    // Stops at the remark with the address, so that it is not read as fields. Unknown fields are
    // passed over.
    while (!rest.empty() && !rest.starts_with('#')) {
        const std::string_view field = NextField();
        if (field == "change=1" || field == "reserve=1")
            result.label.reset();
        else if (field.starts_with("label="))
            result.label = DecodeDumpText(field.substr(6));
    }
    return result;
}

enum class ImportResult
{
    Ok,
    NoDump, // lines without a key among them
    Incomplete,
};

// Throws the error object before the first key when none can be stored. `nBegin` becomes the time of the oldest new
// one, if it is earlier.
ImportResult ImportDump(CWallet& wallet, std::istream& file, double dSize, int64_t& nBegin)
{
    wallet.cs_wallet.AssertHeld();
    const CWalletProgress progress(wallet, TranslateText("Importing..."));
    ExpectRescan(wallet);
    CWalletWriter::CSharedHandle handle(wallet.writer);
    bool fGood = true, fHasText = false, fHasKey = false;
    double dRead = 0;
    // The line holds secrets, so its memory comes from SecureAllocator like that of the dump.
    for (std::basic_string<char, std::char_traits<char>, SecureAllocator<char>> line; std::getline(file, line);) {
        // The extra one is the line break that getline drops; without it the progress would fall
        // short of the file's size.
        dRead += static_cast<double>(line.size() + 1);
        progress.Show(dRead / dSize);
        const DumpedKey dumped = ParseDumpLine(line);
        // Tells a wrong file from an empty dump: "hello" has text but no key and gives NoDump,
        // while a file of nothing but remarks and blank lines is Ok.
        fHasText |= !line.starts_with('#') && line.find_first_not_of(" \t\r") != line.npos;
        fHasKey |= dumped.key.IsValid();
        if (!dumped.key.IsValid())
            continue;
        const CKeyID id = dumped.key.DerivePubKey().GetID();
        const std::string strAddress = CEncodedAddress(id).ToBase58();
        // A key that the wallet has keeps its own time and label, and does not lengthen the
        // rescan.
        if (wallet.ContainsKey(id)) {
            LogFormat("Skipping import of %s (key already present)\n", strAddress);
            continue;
        }
        LogFormat("Importing %s...\n", strAddress);
        try {
            ImportKey(wallet, dumped.key, dumped.nTime);
            // Comes after ImportKey, so a key that could not be stored does not move the start of
            // the rescan.
            nBegin = std::min(nBegin, dumped.nTime);
            if (dumped.label)
                SetLabel(wallet, id, *dumped.label);
        } catch (const UniValue&) {
            // One refused key does not end the import; the rest are still tried, and the result
            // becomes Incomplete.
            fGood = false;
        }
    }
    // Close stands first so that it runs in any case, as its result says whether the writing
    // worked. Of the stream only bad() matters: reaching the end of the file also sets the fail
    // bit.
    if (!handle.Close() || !fGood || file.bad())
        return ImportResult::Incomplete;
    return fHasText && !fHasKey ? ImportResult::NoDump : ImportResult::Ok;
}

const CCommandHelp kImportWalletHelp{
    .usage = R"(importwallet "filename")",
    .purpose =
        "Puts the keys that dumpwallet has written into your wallet. Looking for their payments takes minutes, in "
        "which the node answers hardly anything else. Then back up your wallet, as older backups lack the keys, "
        "and delete the file: whoever reads it can spend your coins.",
    .fNeedsUnlocked = true,
    .arguments = {{"filename", "string, required", "with its whole path"}},
    .examples = {{.args = R"("/safe/place/keys.txt")", .caption = "In the old wallet", .command = "dumpwallet"},
                 {R"("/safe/place/keys.txt")", "In the new one"}},
    .requestCaption = "The same as a request",
};

UniValue importwallet(const UniValue& params, bool fHelp)
{
    kImportWalletHelp.Check(params, fHelp);
    NodeWallet().RequireUnlocked();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const std::string& strPath = params[0].get_str();
    boost::system::error_code ignored;
    std::vector<char, SecureAllocator<char>> buffer(1 << 16); // longer than the stream, which reads keys into it
    std::ifstream file;
    // Has to precede open, as the library may ignore a buffer that is set later.
    file.rdbuf()->pubsetbuf(buffer.data(), static_cast<std::streamsize>(buffer.size()));
    file.open(strPath);
    // Some systems open a directory like a file and fail only on reading, hence the second check.
    if (!file || fs::is_directory(strPath, ignored))
        ThrowCannotOpen();

    cs_main.AssertHeld();
    const CBlockIndexChain& chainActive = wallet.chain.chainActive;
    const CBlockIndex* pindex = chainActive.Tip();
    // Starts at the time of the tip and can only become earlier, so without older keys the rescan
    // stays short.
    int64_t nBegin = pindex ? pindex->nTime : 0;
    // Anything but a regular file, such as a pipe, counts as size 0. It is raised to 1 below,
    // because the progress divides by it.
    const auto nSize = fs::is_regular_file(strPath, ignored) ? fs::file_size(strPath, ignored) : 0;
    const ImportResult result = ImportDump(wallet, file, static_cast<double>(std::max<uintmax_t>(1, nSize)), nBegin);
    // New keys change which coins are the wallet's, so sums worked out before no longer hold.
    wallet.ledger.InvalidateAllTxCaches();

    // Goes back to the first block old enough, or to the genesis block, which has no pprev. If
    // that is height 91 and the tip is 100, the log says 100 - 91 + 1 = 10 blocks.
    while (pindex && pindex->pprev && pindex->nTime > nBegin - KEY_TIME_MARGIN)
        pindex = pindex->pprev;
    if (pindex) {
        LogFormat("Rescanning last %i blocks\n", chainActive.Height() - pindex->nHeight + 1);
        Rescan(wallet, pindex, false);
    }
    // Thrown only after the rescan, because keys stored before the failure remain and their
    // payments have to be found.
    if (result == ImportResult::Incomplete)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding some keys to wallet");
    if (result == ImportResult::NoDump)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter,
                                  "The file has no keys of this network: it is nothing that dumpwallet wrote here");
    return {};
}

// Not marked RPC_THREAD_SAFE, since both functions assert that cs_main and cs_wallet are already
// held when they start.
constexpr CRPCCommandEntry kDumpCommands[] = {
    {"wallet", "dumpwallet", dumpwallet, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "importwallet", importwallet, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> DumpCommands()
{
    return kDumpCommands;
}
