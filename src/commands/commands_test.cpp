/*
 * Runs the node's commands inside a test process and compares their answers, mostly as whole JSON
 * text, so the order of fields and the form of numbers are checked as well. Tests on the plain
 * fixture build what they need themselves: an empty chain, a few branches, or a wallet with fixed
 * keys. The payment tests start from a chain of 120 blocks and share its key with the wallet, then
 * take a transaction from unsigned hex through signing to sending. Errors come back as text such
 * as "error -13: locked", not as exceptions.
 */
#include "chaindata/chain_params.h"
#include "commands/json_forms.h"
#include "commands/node_for_tests.h"
#include "foundation/clock.h"
#include "foundation/encodings.h"
#include "rpc/host.h"
#include "script/address.h"
#include "script/keystore.h"
#include "script/signed_message.h"
#include "script/standard.h"
#include "support/block_maker.h"
#include "support/record_hex.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <future>

// What the end-to-end tests cannot reach: a wallet's part in the node's commands, and rare states of the chain.

using testing::HasSubstr;

namespace {

// Each byte of the secret is n, so a number names the same key in every run. Zero would not be a
// valid secp256k1 secret. Without fCompressed the public key takes 65 bytes in place of 33, which
// the size test below relies on.
CKey MakeKey(unsigned char n, bool fCompressed = true)
{
    const std::vector<unsigned char> secret(CKey::SECRET_SIZE, n);
    CKey key;
    key.AssignSecret(secret, fCompressed);
    return key;
}

std::string AddressOf(const CTxDestination& destination)
{
    return CEncodedAddress(destination).ToBase58();
}

std::string HexOfKey(const CKey& key)
{
    return HexEncode(key.DerivePubKey());
}

// Answers from members that a test fills in. The node gets the wallet by reference, so a change
// such as fLocked = true also counts for commands run later.
struct CTestWallet : CWalletHost
{
    const CKeyStore* GetKeyStore() const override { return &keystore; }
    void RequireUnlocked() const override
    {
        if (fLocked)
            throw BuildRpcErrorObject(RPCErrorCode::WalletLocked, "locked");
    }
    // getinfo shows amounts in whole coins of 100,000,000 units, so 150'000'000 here appears as
    // 1.50000000.
    std::optional<CWalletSummary> GetSummary() const override { return {{61000, 150'000'000, 1'500'000'000, 7, 0}}; }
    std::optional<std::string> GetLabel(const CTxDestination& destination) const override
    {
        return destination == labelled ? std::optional<std::string>("rent") : std::nullopt;
    }

    CBasicKeyStore keystore;
    CTxDestination labelled;
    bool fLocked = false;
};

class Commands : public testing::Test
{
protected:
    Commands()
    {
        // The network comes first, because the skipped proof-of-work check is then set on the
        // selected parameters. Test bodies and members of derived fixtures are built after this,
        // so their nodes already see both.
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
    }
    // The mock time belongs to the process, so one left behind would reach the next test.
    ~Commands() override { SetMockTime(0); }

private:
    const CLockingTestHost host;
};

TEST_F(Commands, AnswerWhileThereIsNoBlock)
{
    const CCommandTestNode node;
    const std::string strNoBlock = "error -1: The chain has no block yet";
    // The genesis block has height 0, which leaves -1 for a chain without blocks.
    EXPECT_EQ(node.Run("getblockcount"), "-1");
    EXPECT_EQ(node.Run("getdifficulty"), "1");
    EXPECT_EQ(node.Run("getchaintips"), "[]");
    EXPECT_EQ(node.Run("gettxoutsetinfo"), "{}");
    EXPECT_EQ(node.Run("getinfo"), R"({"status":"Blockchain information not yet available"})");
    EXPECT_EQ(node.Run("getbestblockhash"), strNoBlock);
    EXPECT_EQ(node.Run("getblockchaininfo"), strNoBlock);
    EXPECT_EQ(node.Run("gettxout", R"(["00", 0])"), strNoBlock);
}

// Programs ask for the tip all the time, also while the wallet is busy for seconds.
TEST_F(Commands, TellOfTheTipWhileOthersHoldTheLocks)
{
    CCommandTestNode node;
    node.Load();
    for (const char* method : {"getblockcount", "getbestblockhash", "getdifficulty"}) {
        // Must be declared before the lock. At the end of the loop body the lock is released
        // first, and only then does the future wait for its thread. The other way round, a command
        // that needs cs_main would hang the test instead of failing it.
        std::future<std::string> answer;
        LOCK(cs_main);
        // A thread of its own is needed: a deferred call would not start by itself, and wait_for
        // would never report it as ready.
        answer = std::async(std::launch::async, [&] { return node.Run(method); });
        EXPECT_EQ(answer.wait_for(std::chrono::seconds(20)), std::future_status::ready) << method;
    }
}

TEST_F(Commands, MeasureDifficultyByTheEasiestTarget)
{
    CBlockIndex index;
    const auto difficulty = [&](uint32_t nBits) {
        index.nBits = nBits;
        return BlockDifficulty(&index);
    };
    // The top byte of nBits is the length of the target in bytes. One less (0x1c) makes the target
    // 256 times smaller and the difficulty 256; one more (0x1e) gives 1/256 = 0.00390625.
    EXPECT_EQ(difficulty(0x1d00ffff), 1.0);
    EXPECT_EQ(difficulty(0x1c00ffff), 256.0);
    EXPECT_EQ(difficulty(0x1e00ffff), 0.00390625);
}

TEST_F(Commands, TellHowFarEachBranchWasChecked)
{
    CCommandTestNode node;
    node.Load();
    CTestBlockMaker maker;
    // Adds blocks on top of hashPrev and returns the hash of the last one, from which the next
    // branch can start.
    const auto add = [&](const uint256& hashPrev, size_t nBlocks) {
        uint256 hash;
        for (const auto& pblock : maker.MakeChain(hashPrev, nBlocks)) {
            CValidationState state;
            EXPECT_TRUE(node.chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock)) << state.GetRejectReason();
            hash = pblock->GetHash();
        }
        return hash;
    };
    const uint256 hashFork = add(Params().HashGenesisBlock(), 5);
    const uint256 hashOld = add(hashFork, 2); // was the best chain once
    // Another seed keeps the maker from repeating the blocks it has already made on hashFork.
    maker.nSeed = 1;
    const uint256 hashTip = add(hashFork, 3);
    maker.nSeed = 2;
    // At height 6 this block never beats the tip at 8, so it is not connected and stays at
    // valid-headers. hashOld was connected while it led at height 7, hence valid-fork.
    const uint256 hashNeverTried = add(hashFork, 1);

    const auto tip = [](int nHeight, const uint256& hash, int nBranch, const char* status) {
        return FormatString(R"({"height":%d,"hash":"%s","branchlen":%d,"status":"%s"})", nHeight, hash.ToHex(), nBranch,
                            status);
    };
    // The highest tip comes first. The branch length counts from the fork at height 5: 7 - 5 = 2
    // and 6 - 5 = 1, and it is 0 for the active chain.
    EXPECT_EQ(node.Run("getchaintips"), "[" + tip(8, hashTip, 0, "active") + "," + tip(7, hashOld, 2, "valid-fork") +
                                            "," + tip(6, hashNeverTried, 1, "valid-headers") + "]");
}

// Masternodes may want to be paid with this block, or others have been locked out of its coins.
TEST_F(Commands, TellMinersOfABlockThatHasToWait)
{
    struct CNotNow : CChainHooks
    {
        bool IsBlockPayeeValid(const CBlock&, const CBlockIndex&) const override { return false; }
    } hooks;
    CCommandTestNode node(CCommandTestNode::noWallet, hooks);
    node.Load();
    const auto pblock = CTestBlockMaker().Make(Params().HashGenesisBlock());
    // The clock follows the block, so that its time is not judged by the real date.
    SetMockTime(pblock->nTime);
    const std::string hex = "\"" + HexOf(*pblock) + "\"";
    EXPECT_EQ(node.Run("getblocktemplate", R"([{"mode":"proposal","data":)" + hex + "}]"), "\"bad-cb-payee\"");
    // The payee is no final verdict on the block, so submitblock does not call it invalid. The
    // second call shows that the node remembers the block and is still undecided.
    EXPECT_EQ(node.Run("submitblock", "[" + hex + "]"), "\"inconclusive\"");
    EXPECT_EQ(node.Run("submitblock", "[" + hex + "]"), "\"duplicate-inconclusive\"");
}

TEST_F(Commands, SayWhatTheWalletKnowsOfAnAddress)
{
    CTestWallet wallet;
    const CKey own = MakeKey(1), other = MakeKey(2), watched = MakeKey(3);
    const CTxDestination ownId = own.DerivePubKey().GetID(), watchedId = watched.DerivePubKey().GetID();
    wallet.keystore.AddKey(own);
    wallet.keystore.AddWatchScript(BuildScriptForDestination(watchedId));
    wallet.labelled = ownId;
    // One key and one required signature: the wallet can sign for this script alone, so its
    // address counts as its own.
    const CPubKey shared[] = {own.DerivePubKey()};
    const CScript redeemScript = BuildMultisigScript(1, shared);
    wallet.keystore.AddCScript(redeemScript);
    CCommandTestNode node(wallet);
    node.Load();

    // Checks the beginning that all valid addresses share and cuts it off, so that the
    // expectations below show only what the wallet adds.
    const auto validate = [&](const CTxDestination& destination) {
        const std::string address = AddressOf(destination);
        std::string answer = node.Run("validateaddress", "[\"" + address + "\"]");
        const std::string begin = R"({"isvalid":true,"address":")" + address + "\",";
        EXPECT_EQ(answer.substr(0, begin.size()), begin);
        return answer.erase(0, begin.size());
    };
    EXPECT_EQ(validate(ownId), R"("ismine":true,"iswatchonly":false,"isscript":false,"pubkey":")" + HexOfKey(own) +
                                   R"(","iscompressed":true,"account":"rent"})");
    EXPECT_EQ(validate(other.DerivePubKey().GetID()), R"("ismine":false})");
    EXPECT_EQ(validate(watchedId), R"("ismine":false,"iswatchonly":true,"isscript":false})");
    EXPECT_EQ(validate(CScriptID(redeemScript)),
              R"("ismine":true,"iswatchonly":false,"isscript":true,"script":"multisig","hex":")" +
                  HexEncode(redeemScript) + R"(","addresses":[")" + AddressOf(ownId) + R"("],"sigsrequired":1})");
    EXPECT_THAT(node.Run("getinfo"), HasSubstr(R"("walletversion":61000,"balance":1.50000000,)"));
    EXPECT_THAT(node.Run("getinfo"),
                HasSubstr(R"("keypoololdest":1500000000,"keypoolsize":7,"unlocked_until":0,"paytxfee":0.00000000,)"));
}

TEST_F(Commands, TakeAddressesOfTheWalletForSharedOnes)
{
    CTestWallet wallet;
    const CKey own = MakeKey(1), other = MakeKey(2);
    wallet.keystore.AddKey(own);
    const CCommandTestNode node(wallet);
    const auto create = [&](const std::string& key) { return node.Run("createmultisig", "[1,[\"" + key + "\"]]"); };
    const std::string ownAddress = AddressOf(own.DerivePubKey().GetID());
    const std::string otherAddress = AddressOf(other.DerivePubKey().GetID());
    const std::string scriptAddress = AddressOf(CScriptID());
    // An address holds just a hash of the key. The wallet has to supply the public key itself, and
    // then the script is the same as from the hex.
    EXPECT_EQ(create(ownAddress), create(HexOfKey(own)));
    EXPECT_EQ(create(otherAddress), "error -1: no full public key for address " + otherAddress);
    EXPECT_EQ(create(scriptAddress), "error -1: " + scriptAddress + " does not refer to a key");

    std::string keys;
    // Each uncompressed key takes 65 bytes and one for its length: 16 * 66 = 1056. Three opcodes
    // make it 1059, above the 520 bytes that a script may push at once.
    for (int i = 0; i < 16; ++i)
        keys += (i ? ",\"" : "\"") + HexOfKey(MakeKey(1, false)) + "\"";
    EXPECT_EQ(node.Run("createmultisig", "[1,[" + keys + "]]"),
              "error -1: redeemScript exceeds size limit: 1059 > 520");
}

TEST_F(Commands, KnowWhoSignedAMessage)
{
    const CCommandTestNode node;
    const CKey key = MakeKey(1);
    std::vector<unsigned char> signature;
    // The public key can be recovered from such a signature, so verifymessage needs only the
    // address. Another text leads to another key, and the answer is false rather than an error.
    ASSERT_TRUE(key.SignRecoverable(SignedMessageDigest("I owe you"), signature));
    const auto verify = [&](const CKey& signer, const std::string& text) {
        return node.Run("verifymessage", "[\"" + AddressOf(signer.DerivePubKey().GetID()) + "\",\"" +
                                             EncodeBase64Text(signature) + "\",\"" + text + "\"]");
    };
    EXPECT_EQ(verify(key, "I owe you"), "true");
    EXPECT_EQ(verify(key, "You owe me"), "false");
    EXPECT_EQ(verify(MakeKey(2), "I owe you"), "false");
}

// A chain whose coins belong to the wallet.
class Payments : public Commands
{
protected:
    // Records each request for a lock, so that a test can tell whether one was made and for which
    // transaction.
    struct CHooks : CChainHooks
    {
        void RequestInstantLock(const CTransaction& tx) override { vLocked.push_back(tx.GetHash()); }
        std::vector<uint256> vLocked;
    };

    Payments()
    {
        node.Load();
        CValidationState state;
        // The chain has to be long enough for MatureCoin to find the coins that the tests spend,
        // up to two of them.
        for (const auto& pblock : maker.MakeChain(Params().HashGenesisBlock(), 120)) {
            EXPECT_TRUE(node.chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock));
            hashTip = pblock->GetHash();
        }
        SetMockTime(maker.Find(hashTip)->nTime);
        std::set<CKeyID> ids;
        maker.Keys().ListKeyIds(ids);
        // The wallet gets a copy of a key that the maker's coins pay to; without it signing could
        // not complete.
        CKey key;
        maker.Keys().FindKey(*ids.begin(), key);
        wallet.keystore.AddKey(key);
    }

    // Spends so many coins to one output.
    CMutableTransaction Unsigned(size_t nInputs)
    {
        CMutableTransaction tx;
        // Starting below zero leaves 100,000 units as the fee: the output is the sum of the inputs
        // less that amount.
        CAmount nValue = -100'000;
        // Coins are taken in order from 0, so Unsigned(1) spends the first coin of Unsigned(2).
        // The test that joins copies depends on it.
        for (size_t i = 0; i < nInputs; ++i) {
            const auto [prevout, coin] = maker.MatureCoin(hashTip, i);
            tx.vin.emplace_back(prevout);
            nValue += coin.txout.nValue;
        }
        tx.vout.push_back({nValue, maker.Script()});
        return tx;
    }
    // The text in more continues the JSON array and so begins with a comma: ",null,[]" turns the
    // parameters into ["hex",null,[]].
    std::string Sign(const std::string& hex, const std::string& more = "")
    {
        return node.Run("signrawtransaction", "[\"" + hex + "\"" + more + "]");
    }

    CTestBlockMaker maker;
    uint256 hashTip;
    CTestWallet wallet;
    CHooks hooks;
    // Declared last, as it refers to wallet and hooks: they are built before it and destroyed
    // after it.
    CCommandTestNode node{wallet, hooks};
};

TEST_F(Payments, AreSignedWithTheKeysOfTheWalletUnlessOthersAreGiven)
{
    const std::string hex = HexOf(Unsigned(2));
    const std::string strSigned = Sign(hex);
    EXPECT_THAT(strSigned, HasSubstr(R"("complete":true)"));
    // An empty list of keys still counts as given, so the wallet is not asked. That is why the
    // same call also works below while the wallet is locked.
    EXPECT_THAT(Sign(hex, ",null,[]"), HasSubstr(R"("complete":false)"));
    wallet.fLocked = true;
    EXPECT_EQ(Sign(hex), "error -13: locked");
    EXPECT_THAT(Sign(hex, ",null,[]"), HasSubstr(R"("complete":false)"));
}

TEST_F(Payments, AreJoinedFromCopiesThatLackInputs)
{
    UniValue whole;
    // Copies to join are passed as one string of hex, one transaction straight after the other.
    whole.read(Sign(HexOf(Unsigned(2))));
    // The first copy decides what is signed; the others only add to it.
    EXPECT_EQ(Sign(whole["hex"].get_str() + HexOf(Unsigned(1)), ",null,[]"), whole.write());
    EXPECT_THAT(Sign(HexOf(Unsigned(2)) + whole["hex"].get_str(), ",null,[]"), HasSubstr(R"("complete":true)"));
}

TEST_F(Payments, AreNotSignedBeyondTheirOutputsBySingle)
{
    UniValue result;
    // SINGLE signs the output with the same index as the input. There are two inputs but one
    // output, so the second input has nothing to sign for and stays empty.
    result.read(Sign(HexOf(Unsigned(2)), ",null,null,\"SINGLE\""));
    EXPECT_FALSE(result["complete"].get_bool());
    const auto tx = FromHex<CTransaction>(result["hex"].get_str());
    EXPECT_FALSE(tx.vin[0].scriptSig.empty());
    EXPECT_TRUE(tx.vin[1].scriptSig.empty());
}

// Peers that refuse the payment would keep its coins locked.
TEST_F(Payments, AreLockedOnlyWhenTheyAreAdmitted)
{
    const CMutableTransaction tx = Unsigned(1);
    // The last parameter asks for the instant lock. The transaction is unsigned, so it is refused
    // before a lock is requested.
    EXPECT_THAT(node.Run("sendrawtransaction", "[\"" + HexOf(tx) + "\",false,true]"), HasSubstr("error"));
    EXPECT_TRUE(hooks.vLocked.empty());

    UniValue result;
    result.read(Sign(HexOf(tx)));
    const std::string txid = node.Run("sendrawtransaction", "[\"" + result["hex"].get_str() + "\",false,true]");
    // Has to stop the test on failure, since the next line reads the first element.
    ASSERT_EQ(hooks.vLocked.size(), 1U) << txid;
    EXPECT_EQ(txid, "\"" + hooks.vLocked[0].ToHex() + "\"");
}

} // namespace
