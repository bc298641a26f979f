#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "mining/miner.h"
#include "net/peer_network.h"
#include "rpc/parameters.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"

#include <univalue.h>

#include <stdexcept>

// The commands that tell how the wallet's coins stake, and steer it.

namespace {

const CCommandHelp kGetStakingStatusHelp{
    .usage = "getstakingstatus",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"validtime", "boolean", ""},
                            {"haveconnections", "boolean", ""},
                            {"walletunlocked", "boolean", ""},
                            {"mintablecoins", "boolean", ""},
                            {"enoughcoins", "boolean", ""},
                            {"mnsync", "boolean", ""},
                            {"staking status", "boolean", ""}}}},
};

UniValue getstakingstatus(const UniValue& params, bool fHelp)
{
    kGetStakingStatusHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    const CNodeWallet& wallet = NodeWallet();
    const CBlockIndex* pindexTip = Node().chain.chainActive.Tip();
    UniValue object(UniValue::VOBJ);
    object.pushKV("validtime", pindexTip != nullptr && pindexTip->nTime > Params().GenesisBlock().nTime);
    object.pushKV("haveconnections", !Node().network.Peers().empty());
    object.pushKV("walletunlocked", !wallet.wallet.IsLocked());
    object.pushKV("mintablecoins", wallet.GetStakingWallet()->MintableCoins());
    object.pushKV("enoughcoins", wallet.wallet.GetBalance() >= wallet.GetReserveBalance());
    object.pushKV("mnsync", Node().miner.IsSyncFinished());
    object.pushKV("staking status", Node().miner.IsStakingActive());
    return object;
}

const CCommandHelp kReserveBalanceHelp{
    .usage = "reservebalance ( reserve amount )",
    .purpose = "",
    .arguments = {{"reserve", "boolean, optional", ""}, {"amount", "numeric, optional", ""}},
    .result = {{.kind = "object", .members = {{"reserve", "boolean", ""}, {"amount", "numeric", ""}}}},
    .examples = {{"true, 5000"}},
};

UniValue reservebalance(const UniValue& params, bool fHelp)
{
    kReserveBalanceHelp.Check(params, fHelp);
    constexpr CAmount kCent = UNITS_PER_COIN / 100;
    CWalletHost& wallet = Node().wallet;
    if (!params.empty()) {
        const bool fReserve = params[0].get_bool();
        if (fReserve && params.size() == 1)
            throw std::runtime_error("must provide amount to reserve balance.\n");
        if (!fReserve && params.size() > 1)
            throw std::runtime_error("cannot specify amount to turn off reserve.\n");
        wallet.SetReserveBalance(fReserve ? AmountFromJsonValue(params[1]) / kCent * kCent : 0);
    }
    const CAmount nReserved = wallet.GetReserveBalance();
    UniValue object(UniValue::VOBJ);
    object.pushKV("reserve", nReserved > 0);
    object.pushKV("amount", AmountToJsonValue(nReserved));
    return object;
}

const CCommandHelp kGetStakeSplitThresholdHelp{
    .usage = "getstakesplitthreshold",
    .purpose = "",
    .result = {{"n", "numeric", ""}},
};

UniValue getstakesplitthreshold(const UniValue& params, bool fHelp)
{
    kGetStakeSplitThresholdHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return static_cast<int>(wallet.nStakeSplitThreshold);
}

const CCommandHelp kSetStakeSplitThresholdHelp{
    .usage = "setstakesplitthreshold value",
    .purpose = "",
    .fNeedsUnlocked = true,
    .arguments = {{"value", "numeric, required", ""}},
    .result = {{.kind = "object", .members = {{"threshold", "numeric", ""}, {"saved", "string", ""}}}},
    .examples = {{"5000"}},
};

UniValue setstakesplitthreshold(const UniValue& params, bool fHelp)
{
    kSetStakeSplitThresholdHelp.Check(params, fHelp);
    constexpr int kMaxThreshold = 999'999;
    NodeWallet().RequireUnlocked();
    const int nThreshold = params[0].get_int();
    if (nThreshold < 0 || nThreshold > kMaxThreshold)
        throw std::runtime_error("Value out of range, max allowed is 999999");
    const bool fSaved = NodeWallet().wallet.SetStakeSplitThreshold(static_cast<uint64_t>(nThreshold));
    UniValue object(UniValue::VOBJ);
    object.pushKV("threshold", nThreshold);
    object.pushKV("saved", fSaved ? "true" : "false");
    return object;
}

const CCommandHelp kAutoCombineRewardsHelp{
    .usage = "autocombinerewards enable ( threshold )",
    .purpose = "",
    .arguments = {{"enable", "boolean, required", ""}, {"threshold", "numeric, optional", ""}},
    .examples = {{"true, 500"}},
};

UniValue autocombinerewards(const UniValue& params, bool fHelp)
{
    // A threshold goes with true, and with nothing else.
    if (fHelp || params.empty() || params.size() != (params[0].get_bool() ? 2 : 1))
        kAutoCombineRewardsHelp.Throw();
    if (!NodeWallet().wallet.SetAutoCombine(params[0].get_bool(), IntParam(params, 1, 0)))
        throw std::runtime_error("Changed settings in wallet but failed to save to database\n");
    return {};
}

constexpr CRPCCommandEntry kStakingCommands[] = {
    {"mining", "reservebalance", reservebalance, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"wallet", "autocombinerewards", autocombinerewards, RPC_REQ_WALLET},
    {"wallet", "getstakesplitthreshold", getstakesplitthreshold, RPC_REQ_WALLET},
    {"wallet", "getstakingstatus", getstakingstatus, RPC_REQ_WALLET},
    {"wallet", "setstakesplitthreshold", setstakesplitthreshold, RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> StakingCommands()
{
    return kStakingCommands;
}
