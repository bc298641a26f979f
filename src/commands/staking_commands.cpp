/*
 * Reports why the wallet's coins do or don't stake, and changes the settings that govern it: the
 * reserve, the size at which staking coins are split, and the joining of small coins. The handlers
 * check their parameters before they change a setting, then pass the value to the wallet or its
 * host, which own it. Where a setting can be read back or may fail to be saved, the answer or an
 * error says so. Some handlers count on locks that their caller already holds, and the flags in
 * the command table have to agree with that.
 */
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

// The member names are the very keys that getstakingstatus writes, down to the space in "staking
// status". Scripts look them up by these names, so a change has to be made in both places, and it
// breaks such callers.
const CCommandHelp kGetStakingStatusHelp{
    .usage = "getstakingstatus",
    .purpose =
        "Tells whether your coins stake, that is, make blocks and earn for you. If they don't, what is false tells "
        "why.",
    .result =
        {{.kind = "object",
          .members = {{"validtime", "boolean", "the chain has more than its first block"},
                      {"haveconnections", "boolean", "the node has a peer"},
                      {"walletunlocked", "boolean", "your wallet is open, at least for staking"},
                      {"mintablecoins", "boolean", "some coins have rested for an hour, and are not reserved"},
                      {"enoughcoins", "boolean", "you have as much as you reserve (reservebalance)"},
                      {"mnsync", "boolean",
                       "the node has asked its peers about masternodes, which takes half a minute after its start; "
                       "with -litemode it never does"},
                      {"staking status", "boolean",
                       "your coins stake; if this alone is false, see staking=0 in varnex.conf"}}}},
};

// Works out the conditions one by one, without stopping at the first that fails, so that a user
// sees all obstacles at once.
UniValue getstakingstatus(const UniValue& params, bool fHelp)
{
    kGetStakingStatusHelp.Check(params, fHelp);
    // The tip of the active chain is read below, so the caller must hold cs_main. The table entry
    // therefore goes without RPC_THREAD_SAFE.
    cs_main.AssertHeld();
    const CNodeWallet& wallet = NodeWallet();
    const CBlockIndex* pindexTip = Node().chain.chainActive.Tip();
    UniValue object(UniValue::VOBJ);
    // With only the first block, the tip's time equals the genesis time, and the strict comparison
    // gives false. An empty chain has no tip and gives false before the pointer is used.
    object.pushKV("validtime", pindexTip != nullptr && pindexTip->nTime > Params().GenesisBlock().nTime);
    object.pushKV("haveconnections", !Node().network.Peers().empty());
    object.pushKV("walletunlocked", !wallet.wallet.IsLocked());
    object.pushKV("mintablecoins", wallet.GetStakingWallet()->MintableCoins());
    // Equality is enough: a balance of 5000 against a reserve of 5000 gives true. With nothing
    // reserved, even an empty wallet passes, so this alone doesn't say that there are coins to
    // stake.
    object.pushKV("enoughcoins", wallet.wallet.GetBalance() >= wallet.GetReserveBalance());
    object.pushKV("mnsync", Node().miner.IsSyncFinished());
    // The miner's own answer, not a conclusion from the values above. It can be false while all of
    // them are true, which is the case the help explains with staking=0.
    object.pushKV("staking status", Node().miner.IsStakingActive());
    return object;
}

const CCommandHelp kReserveBalanceHelp{
    .usage = "reservebalance ( reserve amount )",
    .purpose =
        "Keeps an amount out of staking, so that you can pay with it at any time. That holds until the node stops; "
        "the option -reservebalance does it for good, and overrules this command. Without parameters, it only tells "
        "what is reserved.",
    .arguments = {{"reserve", "boolean, optional", "false to let all coins stake"},
                  {"amount", "numeric, optional", "VRX, needed with true, and not allowed with false"}},
    .result = {{.kind = "object",
                .members = {{"reserve", "boolean", "whether anything is reserved"}, {"amount", "numeric", "VRX"}}}},
    .examples = {{"true, 5000"}},
};

// Sets the reserve if there are parameters, then reports it in either case, so a call without
// parameters changes nothing.
UniValue reservebalance(const UniValue& params, bool fHelp)
{
    kReserveBalanceHelp.Check(params, fHelp);
    constexpr CAmount kCent = UNITS_PER_COIN / 100;
    CWalletHost& wallet = Node().wallet;
    if (!params.empty()) {
        const bool fReserve = params[0].get_bool();
        // Both contradictory forms, true without an amount and false with one, are refused before
        // the reserve is touched.
        if (fReserve && params.size() == 1)
            throw std::runtime_error("must provide amount to reserve balance.\n");
        if (!fReserve && params.size() > 1)
            throw std::runtime_error("cannot specify amount to turn off reserve.\n");
        // The integer division drops what is below a hundredth of a coin: 12.349 VRX becomes
        // 12.34. An amount under 0.01 comes to 0, which is the same as turning the reserve off.
        wallet.SetReserveBalance(fReserve ? AmountFromJsonValue(params[1]) / kCent * kCent : 0);
    }
    // Read back instead of echoing the parameter, so the caller sees the rounded amount and, where
    // the option -reservebalance overrules the command, what really holds.
    const CAmount nReserved = wallet.GetReserveBalance();
    UniValue object(UniValue::VOBJ);
    object.pushKV("reserve", nReserved > 0);
    object.pushKV("amount", AmountToJsonValue(nReserved));
    return object;
}

const CCommandHelp kGetStakeSplitThresholdHelp{
    .usage = "getstakesplitthreshold",
    .purpose =
        "Tells what setstakesplitthreshold has set: coins worth more than twice as much are split when they stake.",
    .result = {{"n", "numeric", "VRX"}},
};

// The threshold is a plain field of the wallet, guarded by cs_wallet. The lock is asserted, not
// taken, so the caller must hold it already.
UniValue getstakesplitthreshold(const UniValue& params, bool fHelp)
{
    kGetStakeSplitThresholdHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // setstakesplitthreshold lets through nothing above 999999, so a value set there fits an int.
    return static_cast<int>(wallet.nStakeSplitThreshold);
}

// With a threshold of 5000, a coin of 10000 stays whole, as it is not more than twice as much,
// while one of 12000 comes back as two of 6000.
const CCommandHelp kSetStakeSplitThresholdHelp{
    .usage = "setstakesplitthreshold value",
    .purpose =
        "Splits large coins when they stake: one of more than twice this value comes back as two halves. Smaller "
        "coins find blocks more evenly, larger ones make your payments shorter.",
    .fNeedsUnlocked = true,
    .arguments = {{"value", "numeric, required, 0-999999", "VRX, without decimals"}},
    .result = {{.kind = "object",
                .members = {{"threshold", "numeric", "VRX"},
                            {"saved", "string", "\"true\", or \"false\" if it holds only until the node stops"}}}},
    .examples = {{"5000"}},
};

UniValue setstakesplitthreshold(const UniValue& params, bool fHelp)
{
    kSetStakeSplitThresholdHelp.Check(params, fHelp);
    // The same limit is written out in the error message and in the help's argument text; all
    // three have to change together.
    constexpr int kMaxThreshold = 999'999;
    // Comes before the value is read, so a locked wallet is reported first, even if the value is
    // out of range, too.
    NodeWallet().RequireUnlocked();
    const int nThreshold = params[0].get_int();
    // Negative values must be stopped before the cast to an unsigned type below, where -1 would
    // turn into 18446744073709551615.
    if (nThreshold < 0 || nThreshold > kMaxThreshold)
        throw std::runtime_error("Value out of range, max allowed is 999999");
    // A failed save is no error here: the new threshold holds until the node stops, and the answer
    // says so. Callers get "saved" as the string "true" or "false", not as a boolean.
    const bool fSaved = NodeWallet().wallet.SetStakeSplitThreshold(static_cast<uint64_t>(nThreshold));
    UniValue object(UniValue::VOBJ);
    object.pushKV("threshold", nThreshold);
    object.pushKV("saved", fSaved ? "true" : "false");
    return object;
}

const CCommandHelp kAutoCombineRewardsHelp{
    .usage = "autocombinerewards enable ( threshold )",
    .purpose =
        "Pays fees by itself from now on, to join small coins such as rewards: as soon as those on an address have "
        "more than the threshold together, your wallet makes one coin of them. It does so only while it is open.",
    .arguments =
        {{"enable", "boolean, required"},
         {"threshold", "numeric, optional",
          "VRX, without decimals; coins above it stay as they are; needed with true, and not allowed with false"}},
    .examples = {{"true, 500"}},
};

// The number of parameters has to fit the first one: true alone and false with 500 both lead to
// the help, while true with 500, or false alone, goes on. The test for no parameters comes first,
// because the next one reads params[0].
UniValue autocombinerewards(const UniValue& params, bool fHelp)
{
    // A threshold goes with true, and with nothing else.
    if (fHelp || params.empty() || params.size() != (params[0].get_bool() ? 2 : 1))
        kAutoCombineRewardsHelp.Throw();
    // With false there is no second parameter, so the threshold passed on is 0. As the message
    // says, a failure to save leaves the new setting in force in memory; the error tells that it
    // isn't stored.
    if (!NodeWallet().wallet.SetAutoCombine(params[0].get_bool(), IntParam(params, 1, 0)))
        throw std::runtime_error("Changed settings in wallet but failed to save to database\n");
    return {};
}

// The handlers marked RPC_REQ_WALLET go through NodeWallet(). reservebalance doesn't: it keeps to
// the wallet host of the node and asserts no lock, hence its other flags.
constexpr CRPCCommandEntry kStakingCommands[] = {
    {"mining", "reservebalance", reservebalance, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"wallet", "autocombinerewards", autocombinerewards, RPC_REQ_WALLET},
    {"wallet", "getstakesplitthreshold", getstakesplitthreshold, RPC_REQ_WALLET},
    {"wallet", "getstakingstatus", getstakingstatus, RPC_REQ_WALLET},
    {"wallet", "setstakesplitthreshold", setstakesplitthreshold, RPC_REQ_WALLET},
};

} // namespace

// Gives out a view of the static table, without copying it.
std::span<const CRPCCommandEntry> StakingCommands()
{
    return kStakingCommands;
}
