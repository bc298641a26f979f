#pragma once

#include "foundation/data_directory.h"
#include "foundation/locks.h"
#include "foundation/serialize.h"
#include "sockets/network_subnet.h"

#include <cstdint>
#include <map>
#include <utility>

enum class BanReason : uint8_t
{
    Unknown,
    NodeMisbehaving,
    ManuallyAdded,
};
const char* BanReasonText(BanReason reason); // "node misbehaving"

struct CBanRecord
{
    int32_t nVersion = 1;
    int64_t nCreateTime = 0; // seconds since 1970, as the next
    int64_t nBanUntil = 0;
    BanReason banReason = BanReason::Unknown;

    bool operator==(const CBanRecord&) const = default;
    SERIALIZE_FIELDS(nVersion, nCreateTime, nBanUntil, banReason)
};

using BanMap = std::map<CNetworkSubnet, CBanRecord>;

// "banlist.dat" keeps the bans between two runs.
class CBanListFile
{
public:
    explicit CBanListFile(boost::filesystem::path pathIn = GetDataDirectory() / "banlist.dat") : path(std::move(pathIn))
    {}

    // False, and logged, on failure. Reading then changes nothing, and writing leaves the file as it was.
    bool Read(BanMap& map) const;
    bool Write(const BanMap& map) const;

private:
    boost::filesystem::path path;
};

inline constexpr int DEFAULT_BAN_SECONDS = 86'400;

// From where nobody may connect to us, and until when. Any thread may use it; its lock is a leaf.
class CBanList
{
public:
    // Beyond that, each new ban of a misbehaving peer ends the one that has the least time left. The user's own stay.
    static constexpr size_t MAX_BANS = 50000;

    // For so many seconds, or with `fAbsolute` until that time; 0 stands for "-bantime". A ban that lasts longer stays.
    void BanSubnet(const CNetworkSubnet& subnet, BanReason reason, int64_t nBanTime = 0, bool fAbsolute = false);
    void BanAddress(const CNetworkAddress& address, BanReason reason, int64_t nBanTime = 0, bool fAbsolute = false)
    {
        BanSubnet(CNetworkSubnet(address), reason, nBanTime, fAbsolute);
    }
    // False when there was no such ban.
    bool UnbanSubnet(const CNetworkSubnet& subnet);
    bool UnbanAddress(const CNetworkAddress& address) { return UnbanSubnet(CNetworkSubnet(address)); }
    void ClearBanList();

    // By any ban.
    bool IsAddressBanned(const CNetworkAddress& address) const;
    // As a whole, by a ban of exactly this subnet.
    bool IsSubnetBanned(const CNetworkSubnet& subnet) const;

    BanMap CopyBanMap() const;
    void SetBanMap(BanMap map);
    // Removes the bans that are over.
    void SweepBans();

    // Whether something changed since it was saved or loaded.
    bool IsBanListDirty() const;
    void LoadBanList(const CBanListFile& file = CBanListFile());
    bool SaveBanList(const CBanListFile& file = CBanListFile());

private:
    void MakeRoom() REQUIRES(cs_setBanned);

    CRecursiveMutex cs_save; // taken before the other: savers take turns, so that the last state is written last
    mutable CRecursiveMutex cs_setBanned;
    BanMap banMap GUARDED_BY(cs_setBanned);
    bool fDirty GUARDED_BY(cs_setBanned) = false;
};
