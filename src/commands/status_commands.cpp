#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
#include "commands/json_forms.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "mining/miner.h"
#include "net/peer_network.h"
#include "rpc/parameters.h"
#include "sockets/proxies.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <stdexcept>

// The commands that tell or steer the state of the node.

namespace {

const CCommandHelp kInfoHelp{
    .usage = "getinfo",
    .purpose = "Sums up how your wallet, this node and the network are.",
    .result = {{.kind = "object",
                .members = {kVersionHelp,
                            kProtocolVersionHelp,
                            {"walletversion", "numeric, optional", "missing without a wallet, like all that it holds"},
                            {"balance", "numeric, optional", "VRX: see getbalance"},
                            kBlocksHelp,
                            kTimeOffsetHelp,
                            kConnectionsHelp,
                            {"proxy", "string", "its address and port, empty without one"},
                            kDifficultyHelp,
                            kTestnetHelp,
                            {"moneysupply", "numeric", "VRX, all that there are"},
                            {"keypoololdest", "numeric, optional", "Unix time of the oldest key that is ready"},
                            {"keypoolsize", "numeric, optional", "keys that are ready: see keypoolrefill"},
                            {"unlocked_until", "numeric, optional",
                             "Unix time at which it locks itself: see getwalletinfo"},
                            {"paytxfee", "numeric", "VRX per 1000 bytes that you pay; 0 if the wallet may choose"},
                            kRelayFeeHelp,
                            {"staking status", "string",
                             R"("Staking Active" or "Staking Not Active": getstakingstatus tells why)"},
                            kErrorsHelp}}},
};

UniValue getinfo(const UniValue& params, bool fHelp)
{
    kInfoHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    const CChainState& chain = Node().chain;
    const CBlockIndex* pindexTip = chain.chainActive.Tip();
    UniValue object(UniValue::VOBJ);
    if (pindexTip == nullptr) {
        object.pushKV("status", "Blockchain information not yet available");
        return object;
    }
    CProxySetting setting;
    GetNetworkProxy(NET_IPV4, setting);
    const std::optional<CWalletSummary> wallet = Node().wallet.GetSummary();

    object.pushKV("version", ClientVersionNumber);
    object.pushKV("protocolversion", PROTOCOL_VERSION);
    if (wallet) {
        object.pushKV("walletversion", wallet->nVersion);
        object.pushKV("balance", AmountToJsonValue(wallet->nBalance));
    }
    object.pushKV("blocks", pindexTip->nHeight);
    object.pushKV("timeoffset", GetPeerTimeOffset());
    object.pushKV("connections", uint64_t{Node().network.Peers().size()});
    object.pushKV("proxy", setting.IsUsable() ? setting.proxy.ToStringAddressPort() : "");
    object.pushKV("difficulty", BlockDifficulty(pindexTip));
    object.pushKV("testnet", Params().ReportsTestnetField());
    object.pushKV("moneysupply", AmountToJsonValue(pindexTip->nMoneyTotal));
    if (wallet) {
        object.pushKV("keypoololdest", wallet->nOldestPoolKeyTime);
        object.pushKV("keypoolsize", uint64_t{wallet->nPoolKeys});
        if (wallet->nUnlockedUntil)
            object.pushKV("unlocked_until", *wallet->nUnlockedUntil);
    }
    object.pushKV("paytxfee", AmountToJsonValue(Node().wallet.GetPayFeePerKB()));
    object.pushKV("relayfee", AmountToJsonValue(chain.settings.relayPolicy.minRelayFeeRate.FeeFor(1000)));
    object.pushKV("staking status", Node().miner.IsStakingActive() ? "Staking Active" : "Staking Not Active");
    object.pushKV("errors", chain.GetWarnings("statusbar"));
    return object;
}

const CCommandHelp kMockTimeHelp{
    .usage = "setmocktime timestamp",
    .purpose = "Stops the clock of this node at a time that you choose. Only the regression-test network allows it.",
    .arguments = {{"timestamp", "numeric, required", "Unix time, or 0 for the clock of the system"}},
    .examples = {},
};

UniValue setmocktime(const UniValue& params, bool fHelp)
{
    kMockTimeHelp.Check(params, fHelp);
    if (!Params().MinesBlocksOnDemand())
        throw std::runtime_error("setmocktime for regression testing (-regtest mode) only");
    CheckRpcParamTypes(params, {UniValue::VNUM});
    SetMockTime(params[0].get_int64());
    return {};
}

constexpr CRPCCommandEntry kStatusCommands[] = {
    {"control", "getinfo", getinfo, RPC_OK_SAFE_MODE},
    {"hidden", "setmocktime", setmocktime, RPC_OK_SAFE_MODE},
};

} // namespace

std::span<const CRPCCommandEntry> StatusCommands()
{
    return kStatusCommands;
}
