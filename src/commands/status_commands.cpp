#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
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
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"version", "numeric", ""},
                            {"protocolversion", "numeric", ""},
                            {"walletversion", "numeric, optional", ""},
                            {"balance", "numeric, optional", ""},
                            {"blocks", "numeric", ""},
                            {"timeoffset", "numeric", ""},
                            {"connections", "numeric", ""},
                            {"proxy", "string", ""},
                            {"difficulty", "numeric", ""},
                            {"testnet", "boolean", ""},
                            {"moneysupply", "numeric", ""},
                            {"keypoololdest", "numeric, optional", ""},
                            {"keypoolsize", "numeric, optional", ""},
                            {"unlocked_until", "numeric, optional", ""},
                            {"paytxfee", "numeric", ""},
                            {"relayfee", "numeric", ""},
                            {"staking status", "string", ""},
                            {"errors", "string", ""}}}},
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
    .purpose = "",
    .arguments = {{"timestamp", "numeric, required", ""}},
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
