/*
 * Leads a connection to Tor's control port through a chain of commands, where the handler of each
 * reply sends the next: PROTOCOLINFO, for a cookie AUTHCHALLENGE, then AUTHENTICATE and ADD_ONION.
 * The address that comes out goes to the local addresses, and the key to a file, so that the
 * address outlives a restart. A refused step is logged and ends the chain until the connection is
 * lost and made again; a timer takes care of the latter. The functions at the end run one
 * controller on a thread of its own and must be called in the order start, interrupt, stop.
 */
#include "net/tor_controller.h"

#include "foundation/data_directory.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "foundation/threads.h"
#include "hashing/hmac.h"
#include "net/settings.h"
#include "sockets/host_names.h"
#include "sockets/proxies.h"

#include <boost/thread/thread.hpp>
#include <event2/event.h>
#include <event2/thread.h>

#include <algorithm>
#include <set>
#include <sstream>
#include <utility>

namespace {

constexpr double kFirstReconnectSeconds = 1;
constexpr double kMaxReconnectSeconds = 3600;
constexpr int kOk = 250;
constexpr int kUnknownCommand = 510;

// Keys of the HMAC, one for each direction, so that the proof of one side cannot be sent back as
// that of the other.
constexpr std::string_view kServerKey = "Tor safe cookie authentication server-to-controller hash";
constexpr std::string_view kClientKey = "Tor safe cookie authentication controller-to-server hash";

boost::filesystem::path PrivateKeyPath()
{
    return GetDataDirectory() / "onion_private_key";
}

// As Tor writes keys: one word, which can neither end a command nor add to it.
bool IsKeyText(const std::string& text)
{
    // Leaves out blanks, line ends and other control characters. Bytes from 0x80 on fail as well,
    // whether char is signed or not. An empty text is no key either.
    return !text.empty() && std::all_of(text.begin(), text.end(), [](char c) { return c > ' ' && c < 0x7f; });
}

std::string Quoted(const std::string& text)
{
    // A line end becomes a backslash and a letter, so the result stays on one line and the command
    // cannot end early.
    std::string quoted = "\"";
    for (const char c : text) {
        if (c == '\\' || c == '"')
            quoted += '\\';
        if (c == '\r' || c == '\n')
            quoted += c == '\r' ? "\\r" : "\\n";
        else
            quoted += c;
    }
    return quoted + '"';
}

void LogLines(const TorControlReply& reply)
{
    // The private key must not get into the log.
    for (const std::string& line : reply.vLines)
        if (!line.starts_with("PrivateKey="))
            LogFormat("    %s\n", SanitizeText(line));
}

} // namespace

TorController::TorController(event_base* base, std::string targetIn, CLocalAddresses& localIn)
    : target(std::move(targetIn)), local(localIn), connection(base)
{
    const auto onTimer = [](evutil_socket_t, short, void* self) {
        auto& controller = *static_cast<TorController*>(self);
        if (!controller.Connect())
            LogFormat("tor: Re-initiating connection to Tor control port %s failed\n", controller.target);
    };
    // Descriptor -1 and no flags make a plain timer, which runs only after event_add. It must
    // exist before Connect, since a try that fails at once already sets it.
    reconnectTimer.reset(event_new(base, -1, 0, onTimer, this));
    if (!reconnectTimer)
        LogFormat("tor: Failed to create event for reconnection: out of memory?\n");
    if (!Connect())
        LogFormat("tor: Initiating connection to Tor control port %s failed\n", target);

    // Connect has only begun the attempt. Its callbacks come when the event loop runs, after this
    // constructor, so the key is there before OnAuthenticated needs it.
    if (ReadWholeFile(PrivateKeyPath(), strPrivateKey))
        LogFormatCategory("tor", "tor: Reading cached private key from %s\n", PrivateKeyPath());
}

TorController::~TorController()
{
    // The connection is destroyed without calling OnDisconnected, so the address has to be
    // withdrawn here.
    RemoveService();
}

void TorController::EventDeleter::operator()(event* timer) const
{
    // Also takes a timer that is still waiting out of the event base.
    event_free(timer);
}

bool TorController::Connect()
{
    const bool fUnderWay = connection.OpenConnection(target, [this] { OnConnected(); }, [this] { OnDisconnected(); });
    // OpenConnection calls nobody when it returns false. This call makes such a failure take the
    // same way as a connection that is lost later, including the next try.
    if (!fUnderWay)
        OnDisconnected();
    return fUnderWay;
}

void TorController::OnConnected()
{
    // The short wait comes back as soon as a connection stands, even when Tor then refuses to
    // authenticate us.
    dReconnectSeconds = kFirstReconnectSeconds;
    if (!connection.SendCommand("PROTOCOLINFO 1", [this](const TorControlReply& reply) { OnProtocolInfo(reply); }))
        LogFormat("tor: Error sending initial protocolinfo command\n");
}

void TorController::OnDisconnected()
{
    RemoveService();
    LogFormatCategory("tor", "tor: Not connected to Tor control port %s, trying to reconnect\n", target);
    if (reconnectTimer) {
        // A timeval wants less than a million microseconds: 2.25 seconds are 2,250,000, split into
        // 2 and 250,000.
        const auto nMicros = static_cast<int64_t>(dReconnectSeconds * 1'000'000);
        const timeval delay{nMicros / 1'000'000, nMicros % 1'000'000};
        event_add(reconnectTimer.get(), &delay);
    }
    // Raised after its use, so the waits are 1, 1.5, 2.25 seconds and so on, up to an hour.
    dReconnectSeconds = std::min(dReconnectSeconds * 1.5, kMaxReconnectSeconds);
}

void TorController::RemoveService()
{
    // Leaves `service` empty, so a second call, as from the destructor after a lost connection,
    // does nothing.
    if (const auto removed = std::exchange(service, {}))
        local.RemoveLocal(*removed);
}

void TorController::OnProtocolInfo(const TorControlReply& reply)
{
    if (reply.nCode != kOk) {
        LogFormat("tor: Requesting protocol info failed\n");
        return;
    }
    std::set<std::string> methods;
    std::string strCookieFile;
    for (const std::string& line : reply.vLines) {
        // "AUTH METHODS=NULL,SAFECOOKIE" gives the word "AUTH" and a mapping with one entry, whose
        // value is split at the commas below.
        const auto [word, rest] = SplitReplyLine(line);
        std::map<std::string, std::string> mapping = ParseReplyMapping(rest);
        if (word == "AUTH") {
            if (mapping.contains("METHODS")) {
                // A later AUTH line replaces the methods of an earlier one instead of adding to
                // them.
                methods.clear();
                std::istringstream list(mapping["METHODS"]);
                for (std::string method; std::getline(list, method, ',');)
                    methods.insert(method);
            }
            if (mapping.contains("COOKIEFILE"))
                strCookieFile = mapping["COOKIEFILE"];
        } else if (word == "VERSION" && mapping.contains("Tor")) {
            LogFormatCategory("tor", "tor: Connected to Tor version %s\n", SanitizeText(mapping["Tor"]));
        }
    }
    for (const std::string& method : methods)
        LogFormatCategory("tor", "tor: Supported authentication method: %s\n", SanitizeText(method));

    // Capturing `this` is enough: the handlers belong to `connection`, a member, and go with it.
    const auto authenticate = [this](const std::string& command) {
        connection.SendCommand(command, [this](const TorControlReply& answer) { OnAuthenticated(answer); });
    };
    // With a password nothing else is tried, not even when Tor would let us in without one.
    // Otherwise NULL comes before SAFECOOKIE. Plain COOKIE is not used, since it would send the
    // cookie itself.
    const std::string strPassword = GetArgString("-torpassword", "");
    if (!strPassword.empty()) {
        if (methods.contains("HASHEDPASSWORD")) {
            LogFormatCategory("tor", "tor: Using HASHEDPASSWORD authentication\n");
            authenticate("AUTHENTICATE " + Quoted(strPassword));
        } else {
            LogFormat("tor: Password provided with -torpassword, but HASHEDPASSWORD authentication is not available\n");
        }
    } else if (methods.contains("NULL")) {
        LogFormatCategory("tor", "tor: Using NULL authentication\n");
        authenticate("AUTHENTICATE");
    } else if (methods.contains("SAFECOOKIE")) {
        AuthenticateWithCookie(strCookieFile);
    } else if (methods.contains("HASHEDPASSWORD")) {
        LogFormat("tor: The only supported authentication mechanism left is password, but no password provided with "
                  "-torpassword\n");
    } else {
        LogFormat("tor: No supported authentication method\n");
    }
}

// We prove that we can read Tor's cookie file, and have Tor prove the same, without telling what it holds.
void TorController::AuthenticateWithCookie(const std::string& strCookieFile)
{
    const std::string strShownFile = SanitizeText(strCookieFile);
    LogFormatCategory("tor", "tor: Using SAFECOOKIE authentication, reading cookie authentication from %s\n",
                      strShownFile);
    // An ordinary open of a pipe waits for a writer. That would hold up the event loop, and
    // StopTorController with it, which joins this thread.
    const FileHandle file(platform::OpenWithoutWaiting(strCookieFile)); // whoever listens there may name anything
    if (!file) {
        LogFormat("tor: Authentication cookie %s could not be opened (check permissions)\n", strShownFile);
        return;
    }
    CookieProof proof;
    auto& cookie = proof.cookie;
    // Reads 32 bytes and then tries one more: a file of 31 fails at the first test and one of 33
    // at the second.
    if (std::fread(cookie.data(), 1, cookie.size(), file.get()) != cookie.size() || std::fgetc(file.get()) != EOF) {
        LogFormat("tor: Authentication cookie %s is not exactly %i bytes, as Tor writes it\n", strShownFile,
                  cookie.size());
        return;
    }
    // New for each attempt, so that an answer recorded earlier does not fit. In the command it
    // takes 64 hex digits.
    GetRandBytes(proof.clientNonce);
    // The proof is copied into the handler, because this function has returned long before the
    // reply comes.
    connection.SendCommand("AUTHCHALLENGE SAFECOOKIE " + HexEncode(proof.clientNonce),
                           [this, proof](const TorControlReply& reply) { OnAuthChallenge(reply, proof); });
}

void TorController::OnAuthChallenge(const TorControlReply& reply, const CookieProof& proof)
{
    if (reply.nCode != kOk) {
        LogFormat("tor: SAFECOOKIE authentication challenge failed\n");
        return;
    }
    LogFormatCategory("tor", "tor: SAFECOOKIE authentication challenge successful\n");
    // There is a first line: ReadLine adds one before it hands over any reply.
    const auto [word, rest] = SplitReplyLine(reply.vLines.front());
    if (word != "AUTHCHALLENGE") {
        LogFormat("tor: Invalid reply to AUTHCHALLENGE\n");
        return;
    }
    std::map<std::string, std::string> mapping = ParseReplyMapping(rest);
    if (mapping.empty()) {
        LogFormat("tor: Error parsing AUTHCHALLENGE parameters: %s\n", SanitizeText(rest));
        return;
    }
    // A name that is missing is added here with an empty text, which is why the mapping is not
    // const.
    const std::vector<unsigned char> serverHash = ParseHexBytes(mapping["SERVERHASH"]);
    const std::vector<unsigned char> serverNonce = ParseHexBytes(mapping["SERVERNONCE"]);
    LogFormatCategory("tor", "tor: AUTHCHALLENGE ServerHash %s ServerNonce %s\n", HexEncode(serverHash),
                      HexEncode(serverNonce));
    if (serverNonce.size() != proof.clientNonce.size()) {
        LogFormat("tor: ServerNonce is not 32 bytes, as required by spec\n");
        return;
    }
    // HMAC-SHA256 over the cookie, our nonce and Tor's nonce. Tor computes the same, so the order
    // is part of the protocol; only the key tells the two proofs apart.
    const auto codeWith = [&](std::string_view key) {
        std::vector<unsigned char> code(CHmacSha256Hasher::OUTPUT_SIZE);
        CHmacSha256Hasher(reinterpret_cast<const unsigned char*>(key.data()), key.size())
            .Write(proof.cookie)
            .Write(proof.clientNonce)
            .Write(serverNonce)
            .Finish(code.data());
        return code;
    };
    // Tor's proof is checked before ours is sent, so whoever listens there without knowing the
    // cookie gets nothing computed from it but this refusal.
    if (const std::vector<unsigned char> expected = codeWith(kServerKey); serverHash != expected) {
        LogFormat("tor: ServerHash %s does not match expected ServerHash %s\n", HexEncode(serverHash),
                  HexEncode(expected));
        return;
    }
    connection.SendCommand("AUTHENTICATE " + HexEncode(codeWith(kClientKey)),
                           [this](const TorControlReply& answer) { OnAuthenticated(answer); });
}

void TorController::OnAuthenticated(const TorControlReply& reply)
{
    if (reply.nCode != kOk) {
        LogFormat("tor: Authentication failed\n");
        return;
    }
    LogFormatCategory("tor", "tor: Authentication successful\n");
    // A proxy that the user chose with "-onion" stays as it is.
    if (GetArgString("-onion", "").empty()) {
        // Where there is a control port, Tor also takes connections.
        SetNetworkProxy(NET_ONION, {CNetworkEndpoint("127.0.0.1", 9050)});
        local.SetNetworkLimited(NET_ONION, false);
    }
    // The same place in the command takes either a kept key or the request for a new one. Text
    // that is no key is passed over, and a new service results.
    const std::string strKey = IsKeyText(strPrivateKey) ? strPrivateKey : "NEW:RSA1024";
    // The first port is that of the onion address, the second the one on the loopback that Tor
    // connects to; here both are our listening port.
    const int nPort = GetConfiguredListenPort();
    connection.SendCommand(FormatString("ADD_ONION %s Port=%i,127.0.0.1:%i", strKey, nPort, nPort),
                           [this](const TorControlReply& answer) { OnServiceAdded(answer); });
}

void TorController::OnServiceAdded(const TorControlReply& reply)
{
    if (reply.nCode == kUnknownCommand) {
        LogFormat("tor: Add onion failed with unrecognized command (You probably need to upgrade Tor)\n");
        return;
    }
    if (reply.nCode != kOk) {
        LogFormat("tor: Add onion failed; error code %d\n", reply.nCode);
        LogLines(reply); // a current Tor says here that it makes no such keys any more
        return;
    }
    LogFormatCategory("tor", "tor: ADD_ONION successful\n");
    std::string strServiceId;
    for (const std::string& line : reply.vLines) {
        // The closing "OK" has no '=' and gives an empty mapping. Tor sends PrivateKey only for a
        // new key; without that line the one we sent stays in place.
        const std::map<std::string, std::string> mapping = ParseReplyMapping(line);
        if (const auto found = mapping.find("ServiceID"); found != mapping.end())
            strServiceId = found->second;
        if (const auto found = mapping.find("PrivateKey"); found != mapping.end())
            strPrivateKey = found->second;
    }
    CNetworkEndpoint endpoint;
    // When the name is no valid address, nothing is announced and no key is written.
    if (!ResolveEndpointNumeric(strServiceId + ".onion", endpoint, GetConfiguredListenPort())) {
        LogFormat("tor: Error parsing ADD_ONION parameters:\n");
        LogLines(reply);
        return;
    }
    // Kept so that RemoveService withdraws exactly what is announced below.
    service = endpoint;
    LogFormat("tor: Got service ID %s, advertising service %s\n", strServiceId, endpoint.ToString());
    // A failure here does not stop the service. The key stays in memory for later connections of
    // this controller, but a restart cannot read it.
    if (WriteWholeFile(PrivateKeyPath(), strPrivateKey))
        LogFormatCategory("tor", "tor: Cached service private key to %s\n", PrivateKeyPath());
    else
        LogFormat("tor: Error writing service private key to %s\n", PrivateKeyPath());
    local.AddLocal(endpoint, LOCAL_MANUAL);
}

// Not null means started, and Interrupt and Stop go by it. It is set and reset outside the thread,
// which only reads it.
static event_base* torEventBase = nullptr; // while the controller runs
static boost::thread torThread;

void StartTorController(CLocalAddresses& local)
{
    ASSERT(torEventBase == nullptr);
    // Must come before event_base_new: a base made earlier has no locks, and
    // InterruptTorController calls into it from another thread.
    evthread_use_pthreads();
    torEventBase = event_base_new();
    if (!torEventBase) {
        LogFormat("tor: Unable to create event_base\n");
        return;
    }
    torThread = boost::thread([&local] {
        RunNamedThread("torcontrol", [&local] {
            // Lives on this thread and is destroyed after the loop has ended, while the base still
            // exists.
            const TorController controller(torEventBase, GetArgString("-torcontrol", DEFAULT_TOR_CONTROL), local);
            event_base_dispatch(torEventBase);
        });
    });
}

void InterruptTorController()
{
    if (!torEventBase)
        return;
    LogFormat("tor: Thread interrupt\n");
    // An event of its own: it also ends a loop that has not begun yet.
    event_base_loopexit(torEventBase, nullptr);
}

void StopTorController()
{
    if (!torEventBase)
        return;
    // The join comes first, because the controller frees its socket and timer on the base while
    // its thread ends. The null then allows another start.
    torThread.join();
    event_base_free(std::exchange(torEventBase, nullptr));
}
