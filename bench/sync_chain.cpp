/*
 * Makes a chain of test blocks in a file, or verifies the signatures in such a file and prints
 * their number, the elapsed seconds and the processor seconds. Make asks CPayments for the
 * transactions of each block, lets CTestBlockMaker build the block on the hash of the last one and
 * appends it as a record, which ReadBlocks later takes apart in the same order. WriteKeys needs
 * nothing from Make, because MakeKey gives the same key for the same number. Check turns the
 * inputs into claims first and then has its threads verify them.
 */
#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "foundation/files.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "script/address.h"
#include "script/checked_signatures.h"
#include "script/curve.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "support/block_maker.h"

#include <sys/resource.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <random>
#include <string_view>
#include <thread>

// For first_sync.py:
//
//     varnex-sync-chain make BLOCKS FILE KEYS    a chain of the regression-test network with 20 to 60 signed payments
//                                                in each staked block. KEYS becomes the dump of a wallet that a tenth
//                                                of them come from or go to.
//     varnex-sync-chain check FILE THREADS       checks the signatures of the payments, and nothing else

namespace {

constexpr int kKeys = 50'000;
constexpr int kFundedBlocks = 20; // in each of which the maker pays to so many keys:
constexpr int kFundedAtOnce = 1'000;

// The number goes into the first two bytes, the low one first, and the others stay 1: key 300
// begins with 44, 1. Two bytes tell 65,536 keys apart, so kKeys must not exceed that.
CKey MakeKey(int n)
{
    std::vector<unsigned char> secret(CKey::SECRET_SIZE, 1);
    secret[0] = static_cast<unsigned char>(n);
    secret[1] = static_cast<unsigned char>(n >> 8);
    CKey key;
    key.AssignSecret(secret, true);
    return key;
}

// Keeps a list of unspent outputs that its own keys can spend. Fund adds 1,000 entries, and Next
// replaces an entry with the output that spends it, so the list keeps its length from then on.
// Fund has to come first: with an empty list Next would divide by zero.
class CPayments
{
public:
    CPayments()
    {
        for (int n = 0; n < kKeys; ++n) {
            const CKey key = MakeKey(n);
            keystore.AddKey(key);
            scripts.push_back(BuildScriptForDestination(key.DerivePubKey().GetID()));
        }
    }

    // The maker pays to some of the keys.
    CTransaction Fund(const CTestBlockMaker& maker, const uint256& hashTip)
    {
        const auto [prevout, coin] = maker.MatureCoin(hashTip);
        CMutableTransaction tx;
        tx.vin.emplace_back(prevout);
        // The division drops the remainder, which no output gets: of 1,234,567 units each output
        // would get 1,234, and 567 would be left over.
        for (int i = 0; i < kFundedAtOnce; ++i)
            tx.vout.emplace_back(coin.txout.nValue / kFundedAtOnce, AnyScript());
        const CTransaction signedTx = maker.Sign(std::move(tx), coin.txout);
        // Taken from the signed transaction, because the signature is part of what its hash
        // covers, and the hash is what later inputs refer to.
        for (uint32_t n = 0; n < signedTx.vout.size(); ++n)
            coins.emplace_back(COutPoint(signedTx.GetHash(), n), signedTx.vout[n]);
        return signedTx;
    }

    std::vector<CTransaction> Next()
    {
        std::vector<CTransaction> vtx;
        // The remainder is 0 to 40, which makes 20 to 60 payments.
        for (size_t nLeft = 20 + random() % 41; nLeft > 0; --nLeft) {
            // These are references into the list, so the assignments below replace the spent coin
            // with the new one. The same entry may be drawn again in this block. The later payment
            // then spends the earlier one, which stands before it in vtx.
            auto& [prevout, txout] = coins[random() % coins.size()];
            CMutableTransaction tx;
            tx.vin.emplace_back(prevout);
            tx.vout.emplace_back(txout.nValue, AnyScript());
            SignTxInput(keystore, txout.scriptPubKey, tx, 0, SIGHASH_ALL);
            // After signing, which still needs the old script, and before tx is moved away. The
            // new prevout has to wait for the finished transaction, as it needs its hash.
            txout = tx.vout[0];
            vtx.emplace_back(std::move(tx));
            prevout = COutPoint(vtx.back().GetHash(), 0);
        }
        return vtx;
    }

private:
    const CScript& AnyScript() { return scripts[random() % scripts.size()]; }

    CBasicKeyStore keystore;
    std::vector<CScript> scripts;
    std::vector<std::pair<COutPoint, CTxOut>> coins;
    std::mt19937 random; // the same each time
};

void WriteKeys(const char* pszPath)
{
    std::string text;
    // Every 20th key, which is 2,500 of them or 5%. A payment has a key that pays and a key that
    // receives, so 1 - 0.95 * 0.95, nearly a tenth, touch this wallet.
    for (int n = 0; n < kKeys; n += 20) {
        CEncodedSecret secret;
        secret.SetFromKey(MakeKey(n));
        text += secret.ToBase58() + " 1970-01-01T00:00:01Z change=1\n";
    }
    ASSERT(WriteWholeFile(pszPath, text));
}

void Make(int nBlocks, const char* pszPath)
{
    CTestBlockMaker maker;
    maker.nBranchDepth = 0;
    CPayments payments;
    const FileHandle file(OpenFile(pszPath, "wb"));
    ASSERT(file);
    uint256 hash = Params().HashGenesisBlock();
    for (int nHeight = 1; nHeight <= nBlocks; ++nHeight) {
        std::vector<CTransaction> vtx;
        // If the last mined height were 100, blocks 81 to 100 would each fund 1,000 coins, and
        // payments would start with block 101. Next thus finds 20,000 coins.
        const int nLastMined = Params().GetLastPowHeight();
        if (nHeight > nLastMined)
            vtx = payments.Next();
        else if (nHeight > nLastMined - kFundedBlocks)
            vtx.push_back(payments.Fund(maker, hash));
        const auto pblock = maker.Make(hash, vtx, maker.ChooseSpacing(hash, 60));
        hash = pblock->GetHash();

        CDataStream record(STREAM_DISK, ClientVersionNumber);
        record << Params().GetMessageStart() << static_cast<uint32_t>(SerialSizeOf(*pblock, STREAM_DISK, 0)) << *pblock;
        ASSERT(std::fwrite(record.data(), record.size(), 1, file.get()) == 1);
    }
}

std::vector<CBlock> ReadBlocks(const char* pszPath)
{
    std::string bytes;
    const FileHandle file(OpenFile(pszPath, "rb"));
    ASSERT(file && ReadToEnd(file.get(), bytes));
    CByteReader reader({reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()}, STREAM_DISK,
                       ClientVersionNumber);
    std::vector<CBlock> blocks;
    while (!reader.empty()) {
        CChainParams::MessageStart start;
        uint32_t nSize;
        // emplace_back adds an empty block and returns a reference to it, which the reader then
        // fills in place.
        reader >> start >> nSize >> blocks.emplace_back();
    }
    return blocks;
}

double ProcessorSeconds()
{
    // Counts all threads of the process, in user and in system mode: four threads that are busy
    // for one second give about four.
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const auto seconds = [](const timeval& time) {
        return static_cast<double>(time.tv_sec) + 1e-6 * static_cast<double>(time.tv_usec);
    };
    return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

// Of a plain payment, whose input is a signature with its hash type, and a key.
CSignatureClaim ClaimOf(const CTransaction& tx, uint32_t nIn)
{
    std::span<const unsigned char> signature, pubkey;
    ScriptOpcode opcode;
    size_t position = 0;
    const bool fRead = tx.vin[nIn].scriptSig.ReadOp(position, opcode, signature) &&
                       tx.vin[nIn].scriptSig.ReadOp(position, opcode, pubkey);
    ASSERT(fRead);
    // The last byte of the signature is its hash type. It decides what the digest covers and is
    // cut off before the signature itself is verified, so a push of 71 bytes leaves 70.
    return {ComputeSigningDigest(GuessSpentScript(tx, nIn), tx, nIn, signature.back()), CPubKey(pubkey),
            signature.first(signature.size() - 1)};
}

void Check(const char* pszPath, int nThreads)
{
    constexpr size_t kShare = 100;
    const std::vector<CBlock> blocks = ReadBlocks(pszPath);
    std::vector<CSignatureClaim> claims;
    // Stake transactions and inputs without a script to guess are left out, since ClaimOf expects
    // a signature and a key.
    for (const CBlock& block : blocks)
        for (const CTransaction& tx : block.vtx)
            for (uint32_t n = 0; n < tx.vin.size(); ++n)
                if (!tx.IsStakeTx() && !GuessSpentScript(tx, n).empty())
                    claims.push_back(ClaimOf(tx, n));

    // Both clocks start after the file is read and the digests are computed, so that they cover
    // little more than Verify.
    const double dProcessor = ProcessorSeconds();
    const auto start = std::chrono::steady_clock::now();
    std::atomic<size_t> nNext = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < nThreads; ++i)
        threads.emplace_back([&] {
            // Each thread takes the next 100 claims until the counter passes the end. With 250
            // claims the shares start at 0, 100 and 200, the last one stops at 250, and whoever
            // draws 300 or more is done.
            for (size_t n; (n = nNext.fetch_add(kShare)) < claims.size();)
                for (const size_t nEnd = std::min(n + kShare, claims.size()); n < nEnd; ++n)
                    ASSERT(claims[n].Verify());
        });
    for (std::thread& thread : threads)
        thread.join();
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    std::printf("%zu %.3f %.3f\n", claims.size(), elapsed.count(), ProcessorSeconds() - dProcessor);
}

} // namespace

int main(int argc, char* argv[])
{
    const std::string_view command = argc > 1 ? argv[1] : "";
    SelectNetworkParams(NET_REGTEST);
    // It has a name so that it lives until main returns. A temporary would be gone before either
    // command runs.
    const CSecpVerifyHandle verifying;
    if (command == "make" && argc == 5) {
        Make(ToInt(argv[2]), argv[3]);
        WriteKeys(argv[4]);
        return 0;
    }
    if (command == "check" && argc == 4) {
        Check(argv[2], ToInt(argv[3]));
        return 0;
    }
    std::fputs("Usage: varnex-sync-chain make BLOCKS FILE KEYS | check FILE THREADS\n", stderr);
    return 1;
}
