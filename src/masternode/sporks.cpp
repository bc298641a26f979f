/*
 * Holds the newest update of each switch in memory, and falls back on a table of built-in values
 * for those that nobody has set. An update comes from a peer, from this node's own key or from the
 * database, and each way ends in Accept, which takes it only when it is younger than the known
 * one. What peers send must pass the signature check before that. New updates from peers and from
 * the own key are then stored and announced by hash. LoadSporksFromDB has to run before Store
 * writes anything, and AddMessages before a peer's update can have blocks judged anew.
 */
#include "masternode/sporks.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "hashing/quark.h"
#include "masternode/message_signer.h"
#include "masternode/spork_store.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"

#include <algorithm>
#include <ranges>

namespace {

// Most switches hold a time, and are on once the clock has passed it. A date in the past thus
// means on, and one far ahead means off.
constexpr int64_t kOn = 978307200;   // 2001
constexpr int64_t kOff = 4070908800; // 2099
// It lies below any present time, so IsSporkEnabled must ask for it by itself, or an unknown
// switch would count as on.
constexpr int64_t kUnknownSpork = -1;

struct CSporkEntry
{
    int nId;
    const char* name;
    int64_t nDefault;
};

// An id that is not in this table is ignored when a peer sends it, and is not looked for in the
// database. ListSporkIds hands the ids out in the order of the rows, so a new row belongs where
// its id fits.
constexpr CSporkEntry kSporks[] = {
    {SPORK_2_QUICKTX, "SPORK_2_QUICKTX", kOn},
    {SPORK_3_QUICKTX_BLOCK_FILTERING, "SPORK_3_QUICKTX_BLOCK_FILTERING", 1424217600}, // 2015
    {SPORK_5_MAX_VALUE, "SPORK_5_MAX_VALUE", 1000},
    {SPORK_7_MASTERNODE_SCANNING, "SPORK_7_MASTERNODE_SCANNING", kOn},
    {SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, "SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT", kOff},
    {SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT, "SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT", kOff},
    {SPORK_10_MASTERNODE_PAY_UPDATED_NODES, "SPORK_10_MASTERNODE_PAY_UPDATED_NODES", kOff},
    {SPORK_11_RESET_BUDGET, "SPORK_11_RESET_BUDGET", 0},
    {SPORK_12_RECONSIDER_BLOCKS, "SPORK_12_RECONSIDER_BLOCKS", 0},
    {SPORK_13_ENABLE_SUPERBLOCKS, "SPORK_13_ENABLE_SUPERBLOCKS", kOff},
    {SPORK_14_NEW_PROTOCOL_ENFORCEMENT, "SPORK_14_NEW_PROTOCOL_ENFORCEMENT", kOff},
};

const CSporkEntry* FindSpork(int nSporkId)
{
    const auto entry = std::ranges::find(kSporks, nSporkId, &CSporkEntry::nId);
    return entry == std::end(kSporks) ? nullptr : &*entry;
}

CPubKey NetworkSporkKey()
{
    return CPubKey(ParseHexBytes(Params().GetSporkPublicKey()));
}

// The signed text runs id, value and time together. Only with a time of ten digits can nobody part them otherwise, and
// make a value of his own from the signature.
bool HasUniqueText(const CSporkUpdate& update)
{
    return update.nSignedAt >= 1'000'000'000 && update.nSignedAt <= 9'999'999'999;
}

} // namespace

std::vector<int> ListSporkIds()
{
    std::vector<int> ids;
    std::ranges::transform(kSporks, std::back_inserter(ids), &CSporkEntry::nId);
    return ids;
}

std::string SporkNameFromId(int nSporkId)
{
    const CSporkEntry* entry = FindSpork(nSporkId);
    return entry ? entry->name : "Unknown";
}

int SporkIdFromName(const std::string& strName)
{
    const auto entry = std::ranges::find_if(kSporks, [&](const CSporkEntry& spork) { return spork.name == strName; });
    return entry == std::end(kSporks) ? -1 : entry->nId;
}

uint256 CSporkUpdate::GetHash() const
{
    // Peers name an update by this hash, so the fields, their order and their widths must be the
    // same on all nodes. As the signature is left out, two signatures of the same content share
    // one hash.
    CDataStream bytes(STREAM_HASH, PROTOCOL_VERSION);
    bytes << nSporkId << nValue << nSignedAt;
    return QuarkPowHash(bytes.data(), bytes.data() + bytes.size());
}

std::string CSporkUpdate::SignedText() const
{
    return IntToString(nSporkId) + Int64ToString(nValue) + Int64ToString(nSignedAt);
}

CSporkManager::CSporkManager(CPeerNetwork& networkIn) : network(networkIn) {}

CSporkManager::~CSporkManager() = default;

int64_t CSporkManager::GetSporkValue(int nSporkId) const
{
    {
        LOCK(cs);
        const auto latest = mapLatestSporks.find(nSporkId);
        if (latest != mapLatestSporks.end())
            return latest->second.nValue;
    }
    if (const CSporkEntry* entry = FindSpork(nSporkId))
        return entry->nDefault;
    LogFormat("%s : Unknown Spork %d\n", "GetSporkValue", nSporkId);
    return kUnknownSpork;
}

bool CSporkManager::IsSporkEnabled(int nSporkId) const
{
    // The comparison is strict: a switch with the value 1800000000 is still off in that second and
    // on in the next. A value of 0 is on at once.
    const int64_t nValue = GetSporkValue(nSporkId);
    return nValue != kUnknownSpork && nValue < GetTime();
}

int CSporkManager::GetMinPeerProtocolVersion() const
{
    // The "::" reaches the free function, which the member of the same name would hide.
    return ::GetMinPeerProtocolVersion(IsSporkEnabled(SPORK_14_NEW_PROTOCOL_ENFORCEMENT));
}

int CSporkManager::GetMinMasternodePaymentsProto() const
{
    // While the switch for updated nodes is off, masternodes are paid by the lower limit, even if
    // peers must already speak the higher one. With both switches on, the two limits are the same.
    return IsSporkEnabled(SPORK_10_MASTERNODE_PAY_UPDATED_NODES) ? GetMinPeerProtocolVersion()
                                                                 : ::GetMinPeerProtocolVersion(false);
}

bool CSporkManager::SetPrivKey(const std::string& strSecret)
{
    CKey given;
    CPubKey pubkey;
    if (!KeysFromSecret(strSecret, given, pubkey))
        return false;
    // The text may stand for either form of the key, but peers take signatures of the network's own form alone.
    CKey key;
    key.AssignSecret(given, NetworkSporkKey().IsCompressed());
    if (key.DerivePubKey() != NetworkSporkKey())
        return false;
    // Set only after the match, so a wrong text leaves the key as it was. No lock guards it, which
    // is why it has to be set before other threads use the switches.
    signerKey = key;
    LogFormat("CSporkManager::SetPrivKey - Successfully initialized as spork signer\n");
    return true;
}

bool CSporkManager::SignAndRelaySpork(int nSporkId, int64_t nValue)
{
    CSporkUpdate update{.nSporkId = nSporkId, .nValue = nValue, .nSignedAt = GetTime()};
    {
        // Nobody takes a second update of the same second.
        LOCK(cs);
        // When the last update was signed at 1800000000 and the clock still shows that second,
        // this one gets 1800000001. The same holds when the clock lags behind the last update.
        const auto latest = mapLatestSporks.find(nSporkId);
        if (latest != mapLatestSporks.end())
            update.nSignedAt = std::max(update.nSignedAt, latest->second.nSignedAt + 1);
    }
    // Accept comes last, as it alone changes anything. The lock was released after the time was
    // chosen, so an update from a peer may have come in between. Accept compares again, and the
    // call fails if that one is not older.
    if (fLiteMode || !HasUniqueText(update) || !SignMessage(update.SignedText(), signerKey, update.vchSignature) ||
        !Accept(update))
        return false;
    Store(nSporkId);
    network.RelayInventoryToPeers(CInv(MSG_SPORK, update.GetHash()));
    return true;
}

void CSporkManager::LoadSporksFromDB(const boost::filesystem::path& folder)
{
    LOCK(cs_store);
    store.reset(); // the database opens once at a time
    // If this throws, there is no store, and Store does nothing from then on.
    store = std::make_unique<CSporkStore>(folder);
    for (const int nSporkId : ListSporkIds()) {
        const std::string strName = SporkNameFromId(nSporkId);
        CSporkUpdate update;
        // A record that names another switch than its key is skipped, since Accept would file it
        // under the id inside.
        if (!store->ReadSpork(nSporkId, update) || update.nSporkId != nSporkId) {
            LogFormat("%s : no previous value for %s found in database\n", "LoadSporksFromDB", strName);
            continue;
        }
        // Neither stored nor announced, since it comes from the disk. An update in memory that is
        // as young or younger stays.
        Accept(update);
        // Values up to here are logged as bare numbers, such as 1000. Larger ones are taken for
        // times and get their date as well.
        constexpr int64_t kLargestCount = 1'000'000;
        LogFormat("%s : loaded spork %s with value %d%s\n", "LoadSporksFromDB", strName, update.nValue,
                  update.nValue > kLargestCount ? " : " + FormatDateTime("%a %b %e %H:%M:%S %Y", update.nValue) : "");
    }
}

bool CSporkManager::Accept(const CSporkUpdate& update)
{
    const uint256 hash = update.GetHash();
    // Comparison and change happen under one lock, so of two threads with the same update only one
    // gets true. IsYounger locks again, which the recursive mutex allows.
    LOCK(cs);
    if (!IsYounger(update))
        return false;
    mapLatestSporks[update.nSporkId] = update;
    // Replaced updates stay here, so a peer that asks for one by an earlier announcement still
    // gets it.
    mapSporkUpdatesByHash[hash] = update;
    return true;
}

bool CSporkManager::IsYounger(const CSporkUpdate& update) const
{
    LOCK(cs);
    const auto latest = mapLatestSporks.find(update.nSporkId);
    return latest == mapLatestSporks.end() || update.nSignedAt > latest->second.nSignedAt;
}

// Two threads may change a switch at once: what is stored last is the newest.
void CSporkManager::Store(int nSporkId)
{
    // The lock spans both the look at the newest update and the write. If one thread accepts an
    // update and another a younger one and stores it first, the slower thread writes the younger
    // one again, not its own.
    LOCK(cs_store);
    if (store)
        store->WriteSpork(LatestSporks().at(nSporkId));
}

std::map<int, CSporkUpdate> CSporkManager::LatestSporks() const
{
    // Callers get a copy, so they can send or write without holding cs.
    LOCK(cs);
    return mapLatestSporks;
}

// The talk of peers.

void CSporkManager::AddMessages(CLayerMessages& messages, std::function<void(int nCount)> ReprocessBlocksIn)
{
    // Set before the handler that leads to it is registered. The handlers keep a pointer to this
    // object, so it must live as long as they can be called.
    ReprocessBlocks = std::move(ReprocessBlocksIn);
    messages.AddMessage("spork", [this](CNode&, CDataStream& payload, const CLayerMessages::PunishSender& Punish) {
        CSporkUpdate update;
        payload >> update;
        HandleSpork(update, Punish);
    });
    // Only what was set is sent, one message for each switch. Built-in values have no signature
    // and are left out.
    messages.AddMessage("getsporks", [this](CNode& sender, CDataStream&, const CLayerMessages::PunishSender&) {
        for (const auto& [nSporkId, update] : LatestSporks())
            sender.PushMessage("spork", update);
    });
    messages.AddObjectKind(MSG_SPORK, {.IsKnown = [this](const uint256& hash) { return FindByHash(hash).has_value(); },
                                       .Serve =
                                           [this](CNode& peer, const uint256& hash) {
                                               const std::optional<CSporkUpdate> update = FindByHash(hash);
                                               if (update)
                                                   peer.PushMessage("spork", *update);
                                               return update.has_value();
                                           }});
}

std::optional<CSporkUpdate> CSporkManager::FindByHash(const uint256& hash) const
{
    LOCK(cs);
    const auto it = mapSporkUpdatesByHash.find(hash);
    return it == mapSporkUpdatesByHash.end() ? std::nullopt : std::optional(it->second);
}

void CSporkManager::HandleSpork(const CSporkUpdate& update, const CLayerMessages::PunishSender& Punish)
{
    // Dropped without a penalty, and before the hash and the signature cost any time.
    if (!FindSpork(update.nSporkId) || !HasUniqueText(update))
        return;
    const uint256 hash = update.GetHash();
    const int nHeight = network.signals.GetHeight();
    // An update that several peers pass on ends here for all but the first, which spares the
    // signature check. Its sender is not punished.
    if (!IsYounger(update)) {
        if (fDebugEnabled)
            LogLimited("%s : seen %s block %d \n", "ProcessSpork", hash.ToText(), nHeight);
        return;
    }
    LogLimited("%s : new %s ID %d Time %d bestHeight %d\n", "ProcessSpork", hash.ToText(), update.nSporkId,
               update.nValue, nHeight);
    if (!VerifyMessage(NetworkSporkKey(), update.vchSignature, update.SignedText())) {
        LogLimited("%s : Invalid Signature\n", "ProcessSpork");
        return Punish(100);
    }
    // Another thread may have accepted the same update, or a younger one, during the signature
    // check. That thread then stores and announces it, and blocks are not judged twice.
    if (!Accept(update))
        return;
    Store(update.nSporkId);
    network.RelayInventoryToPeers(CInv(MSG_SPORK, hash));
    // The switch has 32 bits here.
    const auto nBlocks = static_cast<int32_t>(update.nValue);
    if (update.nSporkId == SPORK_12_RECONSIDER_BLOCKS && nBlocks > 0) {
        LogFormat("Spork::ExecuteSpork -- Reconsider Last %d Blocks\n", nBlocks);
        // Reached by updates from peers alone: neither the database at start nor SignAndRelaySpork
        // has blocks judged anew. The locks of Accept and Store are released by now.
        ReprocessBlocks(nBlocks);
    }
}
