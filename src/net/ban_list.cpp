/*
 * Keeps the banned subnets, each with the time its ban ends, and saves them to a file. Queries
 * compare that time with the clock, so a ban ends by itself, though its record stays until
 * SweepBans, which loading and saving call. cs_setBanned guards the map and fDirty, which tells
 * that the map may differ from the file.
 */
#include "net/ban_list.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "net/network_file.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

const char* BanReasonText(BanReason reason)
{
    switch (reason) {
    case BanReason::NodeMisbehaving:
        return "node misbehaving";
    case BanReason::ManuallyAdded:
        return "manually added";
    default:
        return "unknown";
    }
}

bool CBanListFile::Read(BanMap& map) const
try {
    ReadNetworkFile(path, [&](CDataStream& stream) {
        // Parsed into a map of its own, so that a failure halfway does not leave the caller with
        // some of the bans. Stream failures are std::runtime_error too and end in the handler
        // below.
        BanMap fresh;
        stream >> fresh;
        map = std::move(fresh);
    });
    return true;
} catch (const std::runtime_error& e) {
    return ReportError("Read: %s", e.what());
}

bool CBanListFile::Write(const BanMap& map) const
try {
    WriteNetworkFile(path, [&](CDataStream& stream) { stream << map; });
    return true;
} catch (const std::runtime_error& e) {
    return ReportError("Write: %s", e.what());
}

void CBanList::BanSubnet(const CNetworkSubnet& subnet, BanReason reason, int64_t nBanTime, bool fAbsolute)
{
    const int64_t nNow = GetTime();
    if (nBanTime <= 0) {
        nBanTime = GetArgInt64("-bantime", DEFAULT_BAN_SECONDS);
        fAbsolute = false;
    }
    // An absolute nBanTime is a point in time, otherwise it counts from now. The sum stops at the
    // largest value: with now = 1000 and the largest nBanTime, min gives the largest less 1000,
    // and adding 1000 cannot overflow.
    const int64_t nFrom = fAbsolute ? 0 : nNow;
    const int64_t nBanUntil = nFrom + std::min(nBanTime, std::numeric_limits<int64_t>::max() - nFrom);

    LOCK(cs_setBanned);
    // Bans made by hand are let in beyond MAX_BANS, and a subnet that is already there needs no
    // room.
    if (reason != BanReason::ManuallyAdded && banMap.size() >= MAX_BANS && !banMap.contains(subnet))
        MakeRoom();
    CBanRecord& record = banMap[subnet];
    // A ban is only ever extended. A shorter one leaves the time and the reason as they are.
    if (record.nBanUntil < nBanUntil) {
        record.nCreateTime = nNow;
        record.nBanUntil = nBanUntil;
        record.banReason = reason;
    }
    fDirty = true;
}

// Whoever has many addresses can have all of them banned.
void CBanList::MakeRoom()
{
    // false sorts before true, so automatic bans come first, and among them the one that ends
    // soonest. Needs a map that is not empty, and cs_setBanned held.
    const auto rank = [](const BanMap::value_type& ban) {
        return std::pair(ban.second.banReason == BanReason::ManuallyAdded, ban.second.nBanUntil);
    };
    const auto first =
        std::min_element(banMap.begin(), banMap.end(), [&](const auto& a, const auto& b) { return rank(a) < rank(b); });
    if (first->second.banReason != BanReason::ManuallyAdded)
        banMap.erase(first);
}

bool CBanList::UnbanSubnet(const CNetworkSubnet& subnet)
{
    LOCK(cs_setBanned);
    if (banMap.erase(subnet) == 0)
        return false;
    fDirty = true;
    return true;
}

void CBanList::ClearBanList()
{
    SetBanMap({});
}

bool CBanList::IsAddressBanned(const CNetworkAddress& address) const
{
    const int64_t nNow = GetTime();
    LOCK(cs_setBanned);
    // Subnets may overlap, so finding one that has expired does not settle it: the search goes on.
    return std::any_of(banMap.begin(), banMap.end(), [&](const BanMap::value_type& ban) {
        return nNow < ban.second.nBanUntil && ban.first.Contains(address);
    });
}

bool CBanList::IsSubnetBanned(const CNetworkSubnet& subnet) const
{
    LOCK(cs_setBanned);
    const auto found = banMap.find(subnet);
    return found != banMap.end() && GetTime() < found->second.nBanUntil;
}

BanMap CBanList::CopyBanMap() const
{
    LOCK(cs_setBanned);
    return banMap;
}

void CBanList::SetBanMap(BanMap map)
{
    LOCK(cs_setBanned);
    banMap = std::move(map);
    fDirty = true;
}

void CBanList::SweepBans()
{
    const int64_t nNow = GetTime();
    LOCK(cs_setBanned);
    if (std::erase_if(banMap, [&](const BanMap::value_type& ban) { return ban.second.nBanUntil < nNow; }) > 0)
        fDirty = true;
}

bool CBanList::IsBanListDirty() const
{
    LOCK(cs_setBanned);
    return fDirty;
}

void CBanList::LoadBanList(const CBanListFile& file)
{
    BanMap map;
    if (!file.Read(map))
        LogFormat("Invalid or missing banlist.dat; recreating\n");
    LOCK(cs_setBanned);
    banMap = std::move(map);
    // Before the sweep, which sets it again if it drops expired bans that the file still has.
    // SweepBans takes cs_setBanned once more, so the lock must be recursive.
    fDirty = false;
    SweepBans();
}

bool CBanList::SaveBanList(const CBanListFile& file)
{
    // One save at a time, or an older copy could overwrite a newer one.
    LOCK(cs_save);
    const int64_t nStart = GetTimeMs();
    SweepBans();
    BanMap map;
    {
        // Copied under the lock and written without it, so that queries need not wait for the
        // disk. fDirty is cleared together with the copy: a ban added during the write sets it
        // again and is not forgotten.
        LOCK(cs_setBanned);
        map = banMap;
        fDirty = false;
    }
    if (!file.Write(map)) {
        LOCK(cs_setBanned);
        fDirty = true;
        return false;
    }
    LogFormatCategory("net", "Flushed %d banned node ips/subnets to banlist.dat  %dms\n", map.size(),
                      GetTimeMs() - nStart);
    return true;
}
