#pragma once

#include "foundation/locks.h"
#include "foundation/serialize.h"
#include "messages/layer_messages.h"
#include "script/key.h"
#include "validation/spork_ids.h"

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CPeerNetwork;
class CSporkStore;

// In the order of their ids.
std::vector<int> ListSporkIds();
std::string SporkNameFromId(int nSporkId);       // "Unknown" when there is none
int SporkIdFromName(const std::string& strName); // -1 when there is none

// A switch as the holder of the network's key has set it.
struct CSporkUpdate
{
    int32_t nSporkId = 0;
    int64_t nValue = 0;
    int64_t nSignedAt = 0; // seconds since 1970; of two updates the younger one holds
    std::vector<unsigned char> vchSignature = {};

    SERIALIZE_FIELDS(nSporkId, nValue, nSignedAt, vchSignature)

    uint256 GetHash() const; // not of the signature
    std::string SignedText() const;
};

// Knows how the network's switches stand, and keeps peers and the disk informed. Any thread may call.
class CSporkManager
{
public:
    explicit CSporkManager(CPeerNetwork& network);
    ~CSporkManager();

    // What the network has set, else the built-in value. -1 for an id that there is not.
    int64_t GetSporkValue(int nSporkId) const;
    bool IsSporkEnabled(int nSporkId) const;
    // The oldest protocol version that peers and masternodes may speak now, and that masternodes are paid for.
    int GetMinPeerProtocolVersion() const;
    int GetMinMasternodePaymentsProto() const;

    // Lets this node set switches. False when the text is not the network's key. Call it before others use the
    // switches.
    bool SetPrivKey(const std::string& strSecret);
    // Sets a switch on all nodes. False without the key, and with "-litemode", when they would ask for it in vain.
    bool SignAndRelaySpork(int nSporkId, int64_t nValue);

    // Reads the database in this folder, and stores there what comes later. Throws leveldb_error.
    void LoadSporksFromDB(const boost::filesystem::path& folder);

    // Takes part in the talk of peers. `ReprocessBlocks` judges so many of the newest blocks anew; no lock is held
    // then.
    void AddMessages(CLayerMessages& messages, std::function<void(int nCount)> ReprocessBlocks);

private:
    void HandleSpork(const CSporkUpdate& update, const CLayerMessages::PunishSender& Punish);
    // Only the youngest update of a switch counts.
    bool IsYounger(const CSporkUpdate& update) const;
    bool Accept(const CSporkUpdate& update); // false when it is not
    void Store(int nSporkId);
    std::map<int, CSporkUpdate> LatestSporks() const;
    std::optional<CSporkUpdate> FindByHash(const uint256& hash) const;

    CPeerNetwork& network;
    std::function<void(int nCount)> ReprocessBlocks;
    CKey signerKey; // invalid on most nodes

    mutable CRecursiveMutex cs;
    std::map<int, CSporkUpdate> mapLatestSporks GUARDED_BY(cs);
    std::map<uint256, CSporkUpdate> mapSporkUpdatesByHash GUARDED_BY(cs); // all that were accepted

    CRecursiveMutex cs_store; // comes before cs, and is held while the disk writes
    std::unique_ptr<CSporkStore> store GUARDED_BY(cs_store);
};
