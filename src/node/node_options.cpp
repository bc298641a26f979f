#include "node/node_options.h"

#include "chaindata/chain_params.h"
#include "foundation/amount.h"
#include "foundation/options.h"
#include "foundation/text.h"
#include "foundation/translate.h"
#include "mining/choose_transactions.h"
#include "net/ban_list.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "net/tor_controller.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/reports.h"
#include "rpc/server.h"
#include "rpc/tls.h"
#include "script/signature_cache.h"
#include "script/standard.h"
#include "sockets/outbound_socket.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <iterator>
#include <stdexcept>
#include <utility>

namespace {

using enum OptionGroup;

bool CheckMinRelayFee(const std::string& strValue)
{
    CAmount nFee = 0;
    return (ParseAmount(strValue, nFee) && nFee > 0) ||
           ReportInvalidOption("Invalid amount for -minrelaytxfee=<amount>: '%s'", strValue);
}

bool CheckListenPort(const std::string&)
{
    try {
        GetConfiguredListenPort();
        return true;
    } catch (const std::runtime_error& error) {
        return ReportInitError(error.what());
    }
}

// Options that earlier versions had. Whoever gives one relies on what it did, unless that did not matter.
bool RefuseOption(const char* text)
{
    return ReportInitError(TranslateText(text));
}

const std::vector<CNodeOption>& ObsoleteOptions()
{
    static const std::vector<CNodeOption> options{
        {.syntax = "-debugnet",
         .Check =
             [](const std::string&) {
                 return !GetArgFlag("-debugnet", false) ||
                        ReportInitWarning(
                            TranslateText("Warning: Unsupported argument -debugnet ignored, use -debug=net."));
             }},
        {.syntax = "-socks",
         .Check =
             [](const std::string&) {
                 return RefuseOption("Error: Unsupported argument -socks found. Setting SOCKS version isn't possible "
                                     "anymore, only SOCKS5 proxies are supported.");
             }},
        {.syntax = "-tor",
         .Check =
             [](const std::string&) {
                 return !GetArgFlag("-tor", false) ||
                        RefuseOption("Error: Unsupported argument -tor found, use -onion.");
             }},
        {.syntax = "-checklevel",
         .Check = [](const std::string&) { return RefuseOption("Error: Unsupported argument -checklevel found."); }},
        {.syntax = "-benchmark",
         .Check =
             [](const std::string&) {
                 return !GetArgFlag("-benchmark", false) ||
                        ReportInitWarning(
                            TranslateText("Warning: Unsupported argument -benchmark ignored, use -debug=bench."));
             }},
    };
    return options;
}

std::vector<CNodeOption> GeneralOptions()
{
    const CChainParams& main = ParamsFor(NET_MAIN);
    return {
        {General, "-?", "This help message"},
        {General, "-version", "Print version and exit"},
        {
            General,
            "-alertnotify=<cmd>",
            "Execute command when a relevant alert is received or we see a really long fork (%s in cmd is replaced by "
            "message)",
        },
        {General, "-alerts", "Receive and display P2P network alerts (default: %u)", {CMessageSettings().fAlerts}},
        {General, "-blocknotify=<cmd>",
         "Execute command when the best block changes (%s in cmd is replaced by block hash)"},
        {General, "-blocksizenotify=<cmd>",
         "Execute command when the best block changes and its size is over (%s in cmd is replaced by block hash, %d "
         "with the block size)"},
        {General,
         "-checkblocks=<n>",
         "How many blocks to check at startup (default: %u, 0 = all)",
         {DEFAULT_CHECK_BLOCKS}},
        {General, "-conf=<file>", "Specify configuration file (default: %s)", {"varnex.conf"}},
        {General, "-datadir=<dir>", "Specify data directory"},
        {General,
         "-dbcache=<n>",
         "Set database cache size in megabytes (%d to %d, default: %d)",
         {MIN_DATABASE_CACHE_MB, MAX_DATABASE_CACHE_MB, DEFAULT_DATABASE_CACHE_MB}},
        {General, "-loadblock=<file>", "Imports blocks from external blk000??.dat file on startup"},
        {General, "-maxreorg=<n>", "Set the Maximum reorg depth (default: %u)", {main.GetMaxReorgDepth()}},
        {General,
         "-maxorphantx=<n>",
         "Keep at most <n> unconnectable transactions in memory (default: %u)",
         {CMessageSettings().nMaxOrphanTransactions}},
        {General,
         "-par=<n>",
         "Set the number of script verification threads (%u to %d, 0 = auto, <0 = leave that many cores free, default: "
         "%d)",
         {-static_cast<int>(boost::thread::hardware_concurrency()), MAX_SCRIPT_THREADS, DEFAULT_SCRIPT_THREADS}},
        {General, "-reindex", "Rebuild block chain index from current blk000??.dat files on startup"},
        {General, "-resync", "Delete blockchain folders and resync from scratch on startup"},
        {General,
         "-txindex",
         "Maintain a full transaction index, used by the getrawtransaction rpc call (default: %u)",
         {CChainSettings().fTxIndex}},
    };
}

std::vector<CNodeOption> ConnectionOptions()
{
    const CNetworkOptions network;
    return {
        {Connection, "-addnode=<ip>", "Add a node to connect to and attempt to keep the connection open"},
        {Connection,
         "-banscore=<n>",
         "Threshold for disconnecting misbehaving peers (default: %u)",
         {CMessageSettings().nBanScore}},
        {Connection,
         "-bantime=<n>",
         "Number of seconds to keep misbehaving peers from reconnecting (default: %u)",
         {DEFAULT_BAN_SECONDS}},
        {Connection, "-bind=<addr>",
         "Bind to given address and always listen on it. Use [host]:port notation for IPv6"},
        {Connection, "-connect=<ip>", "Connect only to the specified node(s)"},
        {Connection, "-discover", "Discover own IP address (default: 1 when listening and no -externalip)"},
        {Connection, "-dns", "Allow DNS lookups for -addnode, -seednode and -connect (default: 1)"},
        {Connection, "-dnsseed",
         "Query for peer addresses via DNS lookup, if low on addresses (default: 1 unless -connect)"},
        {Connection, "-externalip=<ip>", "Specify your own public address"},
        {Connection,
         "-forcednsseed",
         "Always query for peer addresses via DNS lookup (default: %u)",
         {network.fForceDnsSeed}},
        {Connection, "-listen", "Accept connections from outside (default: 1 if no -proxy or -connect)"},
        {Connection, "-listenonion", "Automatically create Tor hidden service (default: %d)", {DEFAULT_LISTEN_ONION}},
        {Connection,
         "-maxconnections=<n>",
         "Maintain at most <n> connections to peers (default: %u)",
         {network.maxConnections}},
        {Connection,
         "-maxreceivebuffer=<n>",
         "Maximum per-connection receive buffer, <n>*1000 bytes (default: %u)",
         {network.nMaxReceiveBufferBytes / 1000}},
        {Connection,
         "-maxsendbuffer=<n>",
         "Maximum per-connection send buffer, <n>*1000 bytes (default: %u)",
         {network.nMaxSendBufferBytes / 1000}},
        {Connection,
         "-onion=<ip:port>",
         "Use separate SOCKS5 proxy to reach peers via Tor hidden services (default: %s)",
         {"-proxy"}},
        {Connection, "-onlynet=<net>", "Only connect to nodes in network <net> (ipv4, ipv6 or onion)"},
        {Connection,
         "-permitbaremultisig",
         "Relay non-P2SH multisig (default: %u)",
         {CRelayPolicy().fPermitBareMultisig}},
        {Connection,
         "-peerbloomfilters",
         "Support filtering of blocks and transaction with bloom filters (default: %u)",
         {DEFAULT_PEER_BLOOM_FILTERS}},
        {.group = Connection,
         .syntax = "-port=<port>",
         .message = "Listen for connections on <port> (default: %u or testnet: %u)",
         .values = {ParamsFor(NET_MAIN).GetDefaultListenPort(), ParamsFor(NET_TESTNET).GetDefaultListenPort()},
         .Check = CheckListenPort},
        {Connection, "-proxy=<ip:port>", "Connect through SOCKS5 proxy"},
        {Connection,
         "-proxyrandomize",
         "Randomize credentials for every proxy connection. This enables Tor stream isolation (default: %u)",
         {DEFAULT_PROXY_RANDOMIZE}},
        {Connection, "-seednode=<ip>", "Connect to a node to retrieve peer addresses, and disconnect"},
        {Connection,
         "-timeout=<n>",
         "Specify connection timeout in milliseconds (minimum: 1, default: %d)",
         {DEFAULT_CONNECT_TIMEOUT_MS}},
        {Connection,
         "-torcontrol=<ip>:<port>",
         "Tor control port to use if onion listening enabled (default: %s)",
         {DEFAULT_TOR_CONTROL}},
        {Connection, "-torpassword=<pass>", "Tor control port password (default: empty)"},
        {Connection, "-upnp", "Use UPnP to map the listening port (default: %u)", {network.fMapPort}},
        {Connection, "-whitebind=<addr>",
         "Bind to given address and whitelist peers connecting to it. Use [host]:port notation for IPv6"},
        {Connection, "-whitelist=<netmask>",
         "Whitelist peers connecting from the given netmask or IP address. Can be specified multiple times. "
         "Whitelisted "
         "peers cannot be DoS banned and their transactions are always relayed, even if they are already in the "
         "mempool, useful e.g. for a gateway"},
    };
}

std::vector<CNodeOption> ZmqOptions()
{
    return {
        {ZeroMQ, "-zmqpubhashblock=<address>", "Enable publish hash block in <address>"},
        {ZeroMQ, "-zmqpubhashtx=<address>", "Enable publish hash transaction in <address>"},
        {ZeroMQ, "-zmqpubhashtxlock=<address>", "Enable publish hash transaction (locked via QuickTX) in <address>"},
        {ZeroMQ, "-zmqpubrawblock=<address>", "Enable publish raw block in <address>"},
        {ZeroMQ, "-zmqpubrawtx=<address>", "Enable publish raw transaction in <address>"},
        {ZeroMQ, "-zmqpubrawtxlock=<address>", "Enable publish raw transaction (locked via QuickTX) in <address>"},
    };
}

std::vector<CNodeOption> DebuggingOptions()
{
    const bool fCheckByDefault = ParamsFor(NET_MAIN).GetConsistencyChecksDefault();
    constexpr bool kDebug = true;
    return {
        {Debugging,
         "-checkblockindex",
         "Do a full consistency check for mapBlockIndex, setBlockIndexCandidates, chainActive and mapBlocksUnlinked "
         "occasionally. Also sets -checkmempool (default: %u)",
         {fCheckByDefault},
         kDebug},
        {Debugging, "-checkmempool=<n>", "Run checks every <n> transactions (default: %u)", {fCheckByDefault}, kDebug},
        {Debugging,
         "-checkpoints",
         "Only accept block chain matching built-in checkpoints (default: %u)",
         {CChainSettings().fUseCheckpoints},
         kDebug},
        {Debugging,
         "-disablesafemode",
         "Disable safemode, override a real safe mode event (default: %u)",
         {false},
         kDebug},
        {Debugging, "-testsafemode", "Force safe mode (default: %u)", {CChainSettings().fTestSafeMode}, kDebug},
        {Debugging, "-dropmessagestest=<n>", "Randomly drop 1 of every <n> network messages", {}, kDebug},
        {Debugging, "-fuzzmessagestest=<n>", "Randomly fuzz 1 of every <n> network messages", {}, kDebug},
        {Debugging,
         "-maxreorg",
         "Use a custom max chain reorganization depth (default: %u)",
         {ParamsFor(NET_MAIN).GetMaxReorgDepth()},
         kDebug},
        {Debugging,
         "-stopafterblockimport",
         "Stop running after importing blocks from disk (default: %u)",
         {false},
         kDebug},
        {Debugging,
         "-debug=<category>",
         "Output debugging information (default: %u, supplying <category> is optional). If <category> is not supplied, "
         "output all debugging information.<category> can be: %s.",
         {false, "addrman, alert, bench, coindb, db, lock, rand, rpc, selectcoins, tor, mempool, net, proxy, varnex, "
                 "(quicktx, masternode, mnpayments, mnbudget, mncommunityvote)"}},
        {Debugging, "-nodebug", "Turn off debugging messages, same as -debug=0", {}, kDebug},
        {Debugging, "-help-debug", "Show all debugging options (usage: --help -help-debug)"},
        {Debugging, "-logips", "Include IP addresses in debug output (default: %u)", {false}},
        {Debugging, "-logtimestamps", "Prepend debug output with timestamp (default: %u)", {true}},
        {Debugging,
         "-limitfreerelay=<n>",
         "Continuously rate-limit free transactions to <n>*1000 bytes per minute (default:%u)",
         {CRelayPolicy().nFreeRelayLimit},
         kDebug},
        {Debugging,
         "-relaypriority",
         "Require high priority for relaying free or low-fee transactions (default:%u)",
         {CRelayPolicy().fRelayPriority},
         kDebug},
        {Debugging,
         "-maxsigcachesize=<n>",
         "Limit size of signature cache to <n> entries (default: %u)",
         {DEFAULT_MAX_SIGNATURES},
         kDebug},
        {.group = Debugging,
         .syntax = "-minrelaytxfee=<amt>",
         .message = "Fees (in VRX/Kb) smaller than this are considered zero fee for relaying (default: %s)",
         .values = {FormatAmount(CRelayPolicy().minRelayFeeRate.FeeFor(1000))},
         .Check = CheckMinRelayFee},
        {Debugging,
         "-printpriority",
         "Log transaction priority and fee per kB when mining blocks (default: %u)",
         {false},
         kDebug},
        {Debugging,
         "-printtoconsole",
         "Send trace/debug info to console instead of debug.log file (default: %u)",
         {false}},
        {Debugging,
         "-regtest",
         "Enter regression test mode, which uses a special chain in which blocks can be solved instantly. This is "
         "intended for regression testing tools and app development. In this mode -genproclimit controls how many "
         "blocks are generated immediately.",
         {},
         kDebug},
        {Debugging, "-shrinkdebugfile", "Shrink debug.log file on client startup (default: 1 when no -debug)"},
        {Debugging, "-testnet", "Use the test network"},
        {Debugging,
         "-litemode=<n>",
         "Disable all Varnex specific functionality (Masternodes, QuickTX, Budgeting, Community Votes) (0-1, default: "
         "%u)",
         {false}},
    };
}

std::vector<CNodeOption> RelayOptions()
{
    return {
        {Relay, "-datacarrier", "Relay and mine data carrier transactions (default: %u)", {true}},
        {Relay,
         "-datacarriersize",
         "Maximum size of data in data carrier transactions we relay and mine (default: %u)",
         {DEFAULT_DATA_CARRIER_BYTES}},
    };
}

std::vector<CNodeOption> BlockCreationOptions()
{
    return {
        {BlockCreation, "-blockminsize=<n>", "Set minimum block size in bytes (default: %u)", {DEFAULT_BLOCK_MIN_SIZE}},
        {BlockCreation, "-blockmaxsize=<n>", "Set maximum block size in bytes (default: %d)", {DEFAULT_BLOCK_MAX_SIZE}},
        {BlockCreation,
         "-blockprioritysize=<n>",
         "Set maximum size of high-priority/low-fee transactions in bytes (default: %d)",
         {DEFAULT_BLOCK_PRIORITY_SIZE}},
    };
}

std::vector<CNodeOption> RpcOptions()
{
    return {
        {RpcServer, "-server", "Accept command line and JSON-RPC commands"},
        {RpcServer, "-rest", "Accept public REST requests (default: %u)", {DEFAULT_REST}},
        {RpcServer, "-rpcbind=<addr>",
         "Bind to given address to listen for JSON-RPC connections. Use [host]:port notation for IPv6. This option can "
         "be specified multiple times (default: this computer alone, or all interfaces with -rpcallowip)"},
        {RpcServer, "-rpccookiefile=<loc>", "Location of the auth cookie (default: data dir)"},
        {RpcServer, "-rpcuser=<user>", "Username for JSON-RPC connections"},
        {RpcServer, "-rpcpassword=<pw>", "Password for JSON-RPC connections"},
        {RpcServer,
         "-rpcport=<port>",
         "Listen for JSON-RPC connections on <port> (default: %u or testnet: %u)",
         {BaseParamsFor(NET_MAIN).nRpcPort, BaseParamsFor(NET_TESTNET).nRpcPort}},
        {RpcServer, "-rpcallowip=<ip>",
         "Allow JSON-RPC connections from specified source. Valid for <ip> are a single IP (e.g. 1.2.3.4), a "
         "network/netmask (e.g. 1.2.3.4/255.255.255.0) or a network/CIDR (e.g. 1.2.3.4/24). This option can be "
         "specified multiple times"},
        {RpcServer,
         "-rpcthreads=<n>",
         "Set the number of threads to service RPC calls (default: %d)",
         {DEFAULT_RPC_THREADS}},
        {RpcServer,
         "-rpckeepalive",
         "RPC support for HTTP persistent connections (default: %d)",
         {DEFAULT_RPC_KEEPALIVE}},

        {RpcTls, "-rpcssl", "Use OpenSSL (https) for JSON-RPC connections"},
        {RpcTls,
         "-rpcsslcertificatechainfile=<file.cert>",
         "Server certificate file (default: %s)",
         {DEFAULT_RPC_SSL_CERTIFICATE_FILE}},
        {RpcTls, "-rpcsslprivatekeyfile=<file.pem>", "Server private key (default: %s)", {DEFAULT_RPC_SSL_KEY_FILE}},
        {RpcTls, "-rpcsslciphers=<ciphers>", "Acceptable ciphers (default: %s)", {DEFAULT_RPC_SSL_CIPHERS}},
    };
}

constexpr const char* kGroupTitles[] = {
    "Options:",
    "Connection options:",
    "Wallet options:",
    "ZeroMQ notification options:",
    "Debugging/Testing options:",
    "Staking options:",
    "Masternode options:",
    "QuickTX options:",
    "Node relay options:",
    "Block creation options:",
    "RPC server options:",
    "RPC SSL options: (see the Mertune Wiki for SSL setup instructions)",
    "UI Options:",
};

std::string FormatMessage(const CNodeOption& option)
{
    const std::string message = TranslateText(option.message.c_str());
    if (option.values.empty())
        return message;
    const std::vector<textformat::Argument> arguments(option.values.begin(), option.values.end());
    return textformat::FormatArguments(message.c_str(), arguments);
}

} // namespace

std::vector<CNodeOption> ListNodeOptions(const CNodeContext& node)
{
    std::vector<CNodeOption> options = ObsoleteOptions();
    const auto Add = [&options](std::vector<CNodeOption> more) {
        std::ranges::move(more, std::back_inserter(options));
    };
    for (const auto& Group : {GeneralOptions, ConnectionOptions, ZmqOptions, DebuggingOptions, RelayOptions,
                              BlockCreationOptions, RpcOptions})
        Add(Group());
    for (const auto& layer : node.layers)
        Add(layer->Options());
    return options;
}

std::string BuildOptionsHelpText(const CNodeContext& node)
{
    const bool fDebug = GetArgFlag("-help-debug", false);
    const std::vector<CNodeOption> options = ListNodeOptions(node);
    std::string text;
    for (size_t i = 0; i < std::size(kGroupTitles); ++i) {
        std::string group;
        for (const CNodeOption& option : options)
            if (option.group == static_cast<OptionGroup>(i) && !option.message.empty() && (fDebug || !option.fDebug))
                group += FormatHelpOption(option.syntax, FormatMessage(option));
        if (!group.empty())
            text += FormatHelpGroup(TranslateText(kGroupTitles[i])) + group;
    }
    return text;
}
