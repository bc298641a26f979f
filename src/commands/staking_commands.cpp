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

UniValue getstakingstatus(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "getstakingstatus\n"
            "\nReturns an object containing various staking information.\n"
            "\nResult:\n"
            "{\n"
            "  \"validtime\": true|false,          (boolean) if the chain tip is within staking phases\n"
            "  \"haveconnections\": true|false,    (boolean) if network connections are present\n"
            "  \"walletunlocked\": true|false,     (boolean) if the wallet is unlocked\n"
            "  \"mintablecoins\": true|false,      (boolean) if the wallet has mintable coins\n"
            "  \"enoughcoins\": true|false,        (boolean) if available coins are greater than reserve balance\n"
            "  \"mnsync\": true|false,             (boolean) if masternode data is synced\n"
            "  \"staking status\": true|false,     (boolean) if the wallet is staking or not\n"
            "}\n"
            "\nExamples:\n");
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

UniValue reservebalance(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 2)
        ThrowHelp("reservebalance ( reserve amount )\n"
                  "\nShow or set the reserve amount not participating in network protection\n"
                  "If no parameters provided current setting is printed.\n"
                  "\nArguments:\n"
                  "1. reserve     (boolean, optional) is true or false to turn balance reserve on or off.\n"
                  "2. amount      (numeric, optional) is a real and rounded to cent.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"reserve\": true|false,     (boolean) Status of the reserve balance\n"
                  "  \"amount\": x.xxxx       (numeric) Amount reserved\n"
                  "}\n"
                  "\nExamples:\n",
                  "true 5000", "true, 5000");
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

UniValue getstakesplitthreshold(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getstakesplitthreshold\n"
                  "\nReturns the threshold for stake splitting\n"
                  "\nResult:\n"
                  "n      (numeric) Threshold value\n"
                  "\nExamples:\n");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    return static_cast<int>(wallet.nStakeSplitThreshold);
}

UniValue setstakesplitthreshold(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("setstakesplitthreshold value\n"
                  "\nThis will set the output size of your stakes to never be below this number\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. value   (numeric, required) Threshold value between 1 and 999999\n"
                      "\nResult:\n"
                      "{\n"
                      "  \"threshold\": n,    (numeric) Threshold value set\n"
                      "  \"saved\": \"true|false\"    (string) 'true' if successfully saved to the wallet file\n"
                      "}\n"
                      "\nExamples:\n",
                  "5000");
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

UniValue autocombinerewards(const UniValue& params, bool fHelp)
{
    // A threshold goes with true, and with nothing else.
    if (fHelp || params.empty() || params.size() != (params[0].get_bool() ? 2 : 1))
        ThrowHelp(
            "autocombinerewards enable ( threshold )\n"
            "\nWallet will automatically monitor for any coins with value below the threshold amount, and combine "
            "them if they reside with the same VRX address\n"
            "When autocombinerewards runs it will create a transaction, and therefore will be subject to "
            "transaction fees.\n"
            "\nArguments:\n"
            "1. enable          (boolean, required) Enable auto combine (true) or disable (false)\n"
            "2. threshold       (numeric, optional) Threshold amount, in whole coins (required if enable is true)\n"
            "\nExamples:\n",
            "true 500", "true, 500");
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
