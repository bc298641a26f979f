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

UniValue getinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "getinfo\n"
            "\nReturns an object containing various state info.\n"
            "\nResult:\n"
            "{\n"
            "  \"version\": xxxxx,           (numeric) the server version\n"
            "  \"protocolversion\": xxxxx,   (numeric) the protocol version\n"
            "  \"walletversion\": xxxxx,     (numeric) the wallet version\n"
            "  \"balance\": xxxxxxx,         (numeric) the total vrx balance of the wallet\n"
            "  \"blocks\": xxxxxx,           (numeric) the current number of blocks processed in the server\n"
            "  \"timeoffset\": xxxxx,        (numeric) the time offset\n"
            "  \"connections\": xxxxx,       (numeric) the number of connections\n"
            "  \"proxy\": \"host:port\",     (string, optional) the proxy used by the server\n"
            "  \"difficulty\": xxxxxx,       (numeric) the current difficulty\n"
            "  \"testnet\": true|false,      (boolean) if the server is using testnet or not\n"
            "  \"moneysupply\" : \"supply\"       (numeric) The money supply when this block was added to the "
            "blockchain\n"
            "  \"keypoololdest\": xxxxxx,    (numeric) the timestamp (seconds since GMT epoch) of the oldest "
            "pre-generated key in the key pool\n"
            "  \"keypoolsize\": xxxx,        (numeric) how many new keys are pre-generated\n"
            "  \"unlocked_until\": ttt,      (numeric) the timestamp in seconds since epoch (midnight Jan 1 1970 GMT) "
            "that the wallet is unlocked for transfers, or 0 if the wallet is locked\n"
            "  \"paytxfee\": x.xxxx,         (numeric) the transaction fee set in vrx/kb\n"
            "  \"relayfee\": x.xxxx,         (numeric) minimum relay fee for non-free transactions in vrx/kb\n"
            "  \"staking status\": true|false,  (boolean) if the wallet is staking or not\n"
            "  \"errors\": \"...\"           (string) any error messages\n"
            "}\n"
            "\nExamples:\n");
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

UniValue setmocktime(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        throw std::runtime_error("setmocktime timestamp\n"
                                 "\nSet the local time to given timestamp (-regtest only)\n"
                                 "\nArguments:\n"
                                 "1. timestamp  (integer, required) Unix seconds-since-epoch timestamp\n"
                                 "   Pass 0 to go back to using the system time.");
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
