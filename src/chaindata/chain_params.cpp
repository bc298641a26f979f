/*
 * Builds the parameters of four networks and hands out those of the selected one. Main sets the
 * full list; test derives from main and regression test from test, so a constructor runs after its
 * base's and overwrites what differs. The unit-test network instead copies main's values into an
 * object that can be modified. Each first block is rebuilt from a short description and checked
 * against its known hash. ParamsFor creates a network's object at first use, SelectNetworkParams
 * points the shared pointer at it, and Params reads through that pointer, so selection has to come
 * first.
 */
#include "chaindata/chain_params.h"

#include "chaindata/script_number.h"
#include "foundation/assertion.h"
#include "foundation/encodings.h"

#include <string_view>

namespace {

// What the people who launch a network choose. `varnex-genesis --help` tells how.

// The private halves of the main network's keys exist nowhere: whoever launches that network puts in keys of their own.
constexpr const char* kMainAlertKey = "046cb3c84199abbd7f98e7c1a1a9769783d57d73073db906c3aec737ac7afd4c40ca0726b4320c5a"
                                      "d8f2817441185d648d7f441490c92a00778394266733b23578";
// Handed on as hex text, whereas the alert key is parsed into bytes.
constexpr const char* kMainSporkKey = "048edc348a7c5f28cbcb5140beb2bc244bd0dc27504a120301160f8a3f4ad9dc26d91132f70d6d92"
                                      "ff6c7041254cb7bd9451872f9307f96277cb7231f432d60e37";
constexpr const char* kMainCollateralCheckAddress = "ENH8N6hpMvQuMypaN9MtcaogwVwkfbuw22";

// Everybody knows the private halves of the test networks' keys: they stand in tests/support/test_keys.h.
constexpr const char* kTestAlertKey = "04130e16fdb851595a7b0fad8e2183779768e113205c5022a10d18a861cbef353d2ff0925eeb3833"
                                      "ed471590679b901a3be510c01661f3733c0f5171e33535859f";
// The unit-test network takes this key as well, in place of the main one it copies.
constexpr const char* kTestSporkKey = "04b13be946ab8bb4974808c0df164fabd2df2c65633ea7c9daa5a11386e5c2a4f60c0ebe455e1748"
                                      "b49abe27927d1a4fc07e012539c65726f685e6e0604d01fcc8";
constexpr const char* kTestCollateralCheckAddress = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf";

// What differs between the first blocks; version, previous hash and coinbase are the same for all.
// The table below is indexed by NetworkId, so its rows must keep the order of those ids.
struct CGenesisDescription
{
    uint32_t nTime;
    uint32_t nBits;
    uint32_t nNonce;
    // Not an input of MakeGenesisBlock: SetGenesis compares the result with it.
    const char* hash;
};

// Of the main, the test and the regression-test network, as varnex-genesis prints them.
constexpr CGenesisDescription kGenesisBlocks[] = {
    {1539036453, 0x1e0ffff0, 385535, "0x000000316a2adb2fff8799117eeb5d3f23ce9c6c916936504797ac5005f08151"},
    {1539036553, 0x1e0ffff0, 3242797, "0x00000684c47df21c468a3567e0c3d12935a7ce308c720669ad5acfb8797c6004"},
    {1539036653, 0x207fffff, 1, "0x4bd0d88b58b4d0905e2c896e307515c0e5f00a9fb8f5a340fd140d7710c05b38"},
};

// The only transaction of every network's first block. It pays nothing: its message is what counts.
CTransaction MakeGenesisCoinbase()
{
    // Changing a byte of this transaction changes its id, thereby the merkle root and the hash of
    // each network's first block. Their nonces must then be searched anew and the table replaced.
    constexpr std::string_view message = "Varnex Moeda destinada para pagamentos digitais";
    CMutableTransaction tx;
    tx.vin.resize(1);
    // Both numbers are pushed as little-endian data: 04 ffff001d, then 01 04. The message follows
    // with its length of 47 bytes, 2f.
    tx.vin[0].scriptSig << CScriptNumber(0x1d00ffff) << CScriptNumber(4)
                        << std::span(reinterpret_cast<const unsigned char*>(message.data()), message.size());
    // The test key is used on the main network too. Replacing the main alert key therefore leaves
    // the first blocks alone, while replacing the test key changes all of them.
    tx.vout.emplace_back(0, CScript() << ParseHexBytes(kTestAlertKey) << OP_CHECKSIG);
    return CTransaction(std::move(tx));
}

// The base of the test networks and the source of the unit-test values: a value changed here
// reaches each network that does not set its own.
class CMainParams : public CChainParams
{
public:
    CMainParams()
    {
        // Must precede SetGenesis, which picks the description by this id.
        nNetworkId = NET_MAIN;
        strNetworkName = "main";
        abMessageStart = {0x54, 0xdc, 0x12, 0xae};
        nDefaultListenPort = 5003;
        // Addresses for documentation, which lead nowhere.
        vDnsSeeds = {{"seed1.varnex.example", "192.0.2.1"},
                     {"seed1.varnex.example", "192.0.2.2"},
                     {"seed2.varnex.example", "192.0.2.3"},
                     {"seed2.varnex.example", "192.0.2.4"}};

        // Must precede the use of `genesis.nTime` for the start of masternode payments below.
        SetGenesis();
        checkpoints.dTxPerDayAfter = 2000;

        nLastPowHeight = 200;
        // All bits but the highest: 7fff...ff.
        bnPowLimit = ~uint256() >> 1;
        nRetargetTimespan = 60;
        nBlockSpacing = 120;
        nStakeModifierUpgradeHeight = 1;

        nMaxMoney = 19'402'526 * UNITS_PER_COIN;
        // At 120 seconds a block this is 126,000,000 seconds, about four years.
        nHalvingInterval = 1'050'000;
        nCoinbaseMaturity = 10;
        fStandardRequired = true;

        // Of the newest 1000 blocks, 750 with the new version make its rules binding and 950 shut
        // out older versions. The three numbers belong together: a majority above the window could
        // not be reached.
        nUpgradeCheckWindow = 1000;
        nUpgradeEnforceMajority = 750;
        nOutdatedRejectMajority = 950;
        nMaxReorgDepth = 100;

        fMiningNeedsPeers = true;

        vchAlertPublicKey = ParseHexBytes(kMainAlertKey);
        strSporkPublicKey = kMainSporkKey;
        strCollateralCheckAddress = kMainCollateralCheckAddress;
        nMasternodeCountAllowance = 20;
        // One day after the first block: 1,539,036,453 + 86,400 = 1,539,122,853.
        nMasternodePaymentsStartTime = genesis.nTime + 86400;
        nProposalFeeConfirmations = 6;
        nPoolMaxTransactions = 3;

        vBase58Prefixes[PREFIX_PUBKEY_ADDRESS] = {33};
        vBase58Prefixes[PREFIX_SCRIPT_ADDRESS] = {6};
        vBase58Prefixes[PREFIX_SECRET_KEY] = {46};
        vBase58Prefixes[PREFIX_EXT_PUBLIC_KEY] = {0x04, 0x88, 0xb2, 0x1e};
        vBase58Prefixes[PREFIX_EXT_SECRET_KEY] = {0x04, 0x88, 0xad, 0xe4};
        vBase58Prefixes[PREFIX_EXT_COIN_TYPE] = {0x80, 0x00, 0x00, 0xde};
    }

protected:
    // Of the network named by nNetworkId. Until a chain has grown, its first block is the only checkpoint.
    void SetGenesis()
    {
        // Runs again in each derived constructor, since the base's call used the base's id. A
        // regression-test object goes through it three times and keeps the last result.
        genesis = MakeGenesisBlock(nNetworkId);
        hashGenesisBlock = genesis.GetHash();
        // Catches a change to the coinbase, the serialization or the hashing as soon as the
        // parameters are built.
        ASSERT(hashGenesisBlock == uint256(kGenesisBlocks[nNetworkId].hash));
        // The work must be real. Bits 0x1e0ffff0 mean a target of 0x00000ffff0 followed by zeros,
        // and main's hash, 0x00000031..., lies below it.
        ASSERT(hashGenesisBlock <= uint256().FromCompact(genesis.nBits));
        // Replaces the whole map, so a derived network does not keep its base's first block as a
        // checkpoint. The transaction estimate is left to the caller.
        checkpoints.mapHashes = {{0, hashGenesisBlock}};
        checkpoints.nLastCheckpointTime = genesis.nTime;
    }
};

// Each of the following changes what differs from its base.

class CTestNetParams : public CMainParams
{
public:
    CTestNetParams()
    {
        nNetworkId = NET_TESTNET;
        strNetworkName = "test";
        abMessageStart = {0x33, 0x8a, 0xe5, 0xa8};
        nDefaultListenPort = 15003;
        // Without this the four seeds of the main network would be inherited.
        vDnsSeeds.clear();

        SetGenesis();
        checkpoints.dTxPerDayAfter = 250;

        nCoinbaseMaturity = 15;
        fStandardRequired = false;

        nUpgradeCheckWindow = 100;
        nUpgradeEnforceMajority = 51;
        nOutdatedRejectMajority = 75;

        vchAlertPublicKey = ParseHexBytes(kTestAlertKey);
        strSporkPublicKey = kTestSporkKey;
        strCollateralCheckAddress = kTestCollateralCheckAddress;
        nMasternodeCountAllowance = 4;
        // Computed again because the inherited value counts from main's first block.
        nMasternodePaymentsStartTime = genesis.nTime + 86400;
        nProposalFeeConfirmations = 3;
        nPoolMaxTransactions = 2;

        fReportTestnetField = true;

        vBase58Prefixes[PREFIX_PUBKEY_ADDRESS] = {193};
        vBase58Prefixes[PREFIX_SCRIPT_ADDRESS] = {12};
        vBase58Prefixes[PREFIX_SECRET_KEY] = {108};
        vBase58Prefixes[PREFIX_EXT_PUBLIC_KEY] = {0x04, 0x35, 0x87, 0xcf};
        vBase58Prefixes[PREFIX_EXT_SECRET_KEY] = {0x04, 0x35, 0x83, 0x94};
        vBase58Prefixes[PREFIX_EXT_COIN_TYPE] = {0x80, 0x00, 0x00, 0x01};
    }
};

// Built on the test network, so it shares that network's keys, address prefixes, maturity and
// empty seed list.
class CRegTestParams : public CTestNetParams
{
public:
    CRegTestParams()
    {
        nNetworkId = NET_REGTEST;
        strNetworkName = "regtest";
        abMessageStart = {0x20, 0xee, 0x32, 0xbc};
        nDefaultListenPort = 25003;

        SetGenesis();
        checkpoints.dTxPerDayAfter = 100;

        // The start of masternode payments is not set again: it stays a day after the test
        // network's first block, not this one's.
        nRetargetTimespan = 86400;
        nHalvingInterval = 150;

        // Back to main's numbers, since the base has lowered them.
        nUpgradeCheckWindow = 1000;
        nUpgradeEnforceMajority = 750;
        nOutdatedRejectMajority = 950;

        nDefaultMinerThreads = 1;
        fMiningNeedsPeers = false;
        fMinDifficultyAllowed = true;
        fBlocksOnDemand = true;

        fConsistencyChecksDefault = true;
        fReportTestnetField = false;
    }
};

// Derives from CModifiableParams to have its setters, and so cannot inherit main's values; it
// copies them.
class CUnitTestParams : public CModifiableParams
{
public:
    CUnitTestParams()
    {
        // Overwrites every parameter, so it must come before the changes below. The first block
        // and its checkpoint stay main's, and SetGenesis is not needed.
        static_cast<CChainParams&>(*this) = CMainParams();
        nNetworkId = NET_UNITTEST;
        strSporkPublicKey = kTestSporkKey;
        strNetworkName = "unittest";
        nDefaultListenPort = 55478;
        vDnsSeeds.clear();

        fMiningNeedsPeers = false;
        fBlocksOnDemand = true;
        fConsistencyChecksDefault = true;
    }
};

// The one object behind both ParamsFor and GetModifiableParams, which is why a setter's change
// shows in Params() at once. It lives as long as the program, so changes last until they are
// undone.
CUnitTestParams& UnitTestParams()
{
    static CUnitTestParams params;
    return params;
}

// Null until a network is selected. It points at a static object that ParamsFor owns, and no lock
// guards it.
const CChainParams* pCurrentParams = nullptr;

} // namespace

CBlock MakeGenesisBlock(NetworkId network)
{
    // Nothing checks the index: the table has rows for main, test and regression test, and the
    // unit-test network has none.
    const CGenesisDescription& description = kGenesisBlocks[network];
    CBlock genesis;
    genesis.vtx.push_back(MakeGenesisCoinbase());
    genesis.nVersion = 1;
    // Needs the coinbase in place. With a single transaction the root is that transaction's id.
    genesis.hashMerkleRoot = genesis.FillMerkleCache();
    genesis.nTime = description.nTime;
    genesis.nBits = description.nBits;
    genesis.nNonce = description.nNonce;
    return genesis;
}

const CChainParams& Params()
{
    ASSERT(pCurrentParams);
    return *pCurrentParams;
}

const CChainParams& ParamsFor(NetworkId network)
{
    // Each object is built at the first request for its network. The language makes threads that
    // arrive during the construction wait for it.
    switch (network) {
    case NET_MAIN: {
        static const CMainParams params;
        return params;
    }
    case NET_TESTNET: {
        static const CTestNetParams params;
        return params;
    }
    case NET_REGTEST: {
        static const CRegTestParams params;
        return params;
    }
    case NET_UNITTEST:
        return UnitTestParams();
    default:
        // NET_ID_COUNT ends here. The text is part of the condition so that the assertion's
        // message shows it.
        ASSERT(false && "Unimplemented network");
    }
}

CModifiableParams& GetModifiableParams()
{
    ASSERT(pCurrentParams);
    // Compares addresses, so a test that forgot to select the unit-test network stops here and
    // does not change values that Params() would not show.
    ASSERT(pCurrentParams == &UnitTestParams());
    return UnitTestParams();
}

void SelectNetworkParams(NetworkId network)
{
    // Base and chain parameters must name the same network, so they are switched together.
    SelectBaseParams(network);
    pCurrentParams = &ParamsFor(network);
}

bool SelectNetworkFromArgs()
{
    const NetworkId network = NetworkIdFromArgs();
    // NET_ID_COUNT stands for contradicting options. Returning here keeps an earlier selection in
    // force.
    if (network == NET_ID_COUNT)
        return false;
    SelectNetworkParams(network);
    return true;
}
