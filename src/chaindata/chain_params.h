#pragma once

#include "chaindata/block.h"
#include "foundation/amount.h"
#include "foundation/base_params.h"
#include "foundation/uint256.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The version bytes in front of what Base58Check texts hold.
enum Base58PrefixKind
{
    PREFIX_PUBKEY_ADDRESS,
    PREFIX_SCRIPT_ADDRESS,
    PREFIX_SECRET_KEY,
    PREFIX_EXT_PUBLIC_KEY,
    PREFIX_EXT_SECRET_KEY,
    PREFIX_EXT_COIN_TYPE,
    PREFIX_KIND_COUNT
};

// A host that knows peers.
struct CDnsSeedEntry
{
    std::string strName;
    std::string strHost;
};

// Blocks that the chain must have, and what is known of it up to the last of them.
struct CCheckpointSet
{
    std::map<int, uint256> mapHashes; // by height; never empty
    int64_t nLastCheckpointTime;
    int64_t nTxBeforeLastCheckpoint; // transactions up to and including the last checkpoint
    double dTxPerDayAfter;           // estimate
};

// Declares a parameter and the accessor that everybody reads it through.
#define CHAIN_PARAMETER(Type, name, Accessor)                                                                          \
public:                                                                                                                \
    const Type& Accessor() const                                                                                       \
    {                                                                                                                  \
        return name;                                                                                                   \
    }                                                                                                                  \
                                                                                                                       \
protected:                                                                                                             \
    Type name = {}

// Everything that makes one network differ from another.
class CChainParams
{
public:
    using MessageStart = std::array<unsigned char, 4>;

    const std::vector<unsigned char>& GetBase58Prefix(Base58PrefixKind kind) const { return vBase58Prefixes[kind]; }

    CHAIN_PARAMETER(NetworkId, nNetworkId, GetNetworkId);
    CHAIN_PARAMETER(std::string, strNetworkName, GetNetworkName);

    // Meeting peers. A message, and a record of a block file, begins with the message start. Fixed seeds are
    // addresses of peers for when nobody else knows any.
    CHAIN_PARAMETER(MessageStart, abMessageStart, GetMessageStart);
    CHAIN_PARAMETER(int, nDefaultListenPort, GetDefaultListenPort);
    CHAIN_PARAMETER(std::vector<CDnsSeedEntry>, vDnsSeeds, GetDnsSeeds);
    CHAIN_PARAMETER(std::vector<std::string>, vFixedSeeds, GetFixedSeeds);
    CHAIN_PARAMETER(bool, fHeadersSyncEnabled, IsHeadersSyncEnabled); // else "headers" messages are ignored

    // The chain's beginning, and what is known of it since.
    CHAIN_PARAMETER(CBlock, genesis, GenesisBlock);
    CHAIN_PARAMETER(uint256, hashGenesisBlock, HashGenesisBlock);
    CHAIN_PARAMETER(CCheckpointSet, checkpoints, GetCheckpointSet);

    // Proof of work up to a last height, proof of stake after it. Times are in seconds.
    CHAIN_PARAMETER(int, nLastPowHeight, GetLastPowHeight);
    CHAIN_PARAMETER(uint256, bnPowLimit, GetPowLimit); // the easiest target
    CHAIN_PARAMETER(int64_t, nRetargetTimespan, GetRetargetTimespan);
    CHAIN_PARAMETER(int64_t, nBlockSpacing, GetBlockSpacing);
    CHAIN_PARAMETER(int, nStakeModifierUpgradeHeight, GetStakeModifierUpgradeHeight);
    CHAIN_PARAMETER(bool, fPowCheckSkipped, IsPowCheckSkipped);

    // Money.
    CHAIN_PARAMETER(CAmount, nMaxMoney, GetMaxMoney);
    CHAIN_PARAMETER(int, nHalvingInterval, GetHalvingInterval);   // blocks
    CHAIN_PARAMETER(int, nCoinbaseMaturity, GetCoinbaseMaturity); // confirmations, for stake rewards too
    CHAIN_PARAMETER(bool, fStandardRequired, IsStandardRequired); // for a place in the memory pool

    // How many of the newest blocks must have a new version before its rules bind new blocks, and before blocks of
    // older versions are refused.
    CHAIN_PARAMETER(int, nUpgradeCheckWindow, GetUpgradeCheckWindow);
    CHAIN_PARAMETER(int, nUpgradeEnforceMajority, GetUpgradeEnforceMajority);
    CHAIN_PARAMETER(int, nOutdatedRejectMajority, GetOutdatedRejectMajority);
    CHAIN_PARAMETER(int, nMaxReorgDepth, GetMaxReorgDepth); // blocks that may still be replaced

    // Mining.
    CHAIN_PARAMETER(int, nDefaultMinerThreads, GetDefaultMinerThreads);
    CHAIN_PARAMETER(bool, fMiningNeedsPeers, MiningNeedsPeers);
    CHAIN_PARAMETER(bool, fMinDifficultyAllowed, IsMinDifficultyAllowed); // a block's target may follow its time
    CHAIN_PARAMETER(bool, fBlocksOnDemand, MinesBlocksOnDemand);

    // Masternodes and what they decide. The keys are public, of 65 bytes; the spork key is hex.
    CHAIN_PARAMETER(std::vector<unsigned char>, vchAlertPublicKey, GetAlertPublicKey);
    CHAIN_PARAMETER(std::string, strSporkPublicKey, GetSporkPublicKey);
    CHAIN_PARAMETER(std::string, strCollateralCheckAddress, GetCollateralCheckAddress);
    CHAIN_PARAMETER(int, nMasternodeCountAllowance, GetMasternodeCountAllowance);
    CHAIN_PARAMETER(int64_t, nMasternodePaymentsStartTime, GetMasternodePaymentsStartTime);
    CHAIN_PARAMETER(int64_t, nProposalFeeConfirmations, GetProposalFeeConfirmations);
    CHAIN_PARAMETER(int, nPoolMaxTransactions, GetPoolMaxTransactions); // of the mixing pool

    CHAIN_PARAMETER(bool, fConsistencyChecksDefault, GetConsistencyChecksDefault); // of the expensive start-up checks
    CHAIN_PARAMETER(bool, fReportTestnetField, ReportsTestnetField);

protected:
    std::array<std::vector<unsigned char>, PREFIX_KIND_COUNT> vBase58Prefixes;
};

#undef CHAIN_PARAMETER

// The parameters of the unit-test network, which a test may change while that network is selected.
class CModifiableParams : public CChainParams
{
public:
    void SetHalvingInterval(int n) { nHalvingInterval = n; }
    void SetUpgradeEnforceMajority(int n) { nUpgradeEnforceMajority = n; }
    void SetOutdatedRejectMajority(int n) { nOutdatedRejectMajority = n; }
    void SetUpgradeCheckWindow(int n) { nUpgradeCheckWindow = n; }
    void SetConsistencyChecksDefault(bool f) { fConsistencyChecksDefault = f; }
    void SetMinDifficultyAllowed(bool f) { fMinDifficultyAllowed = f; }
    void SetPowCheckSkipped(bool f) { fPowCheckSkipped = f; }
};

// The parameters of the selected network. A program selects it once, before it starts threads or asks for anything
// that depends on it.
const CChainParams& Params();
const CChainParams& ParamsFor(NetworkId network);
CModifiableParams& GetModifiableParams();

// Select the base parameters too.
void SelectNetworkParams(NetworkId network);
// False, with nothing selected, when the options contradict each other.
bool SelectNetworkFromArgs();

// The first block of a network as its description makes it, whether its work is done or not: varnex-genesis, which
// does that work, needs it. ParamsFor(network).GenesisBlock() is the finished one.
CBlock MakeGenesisBlock(NetworkId network);
