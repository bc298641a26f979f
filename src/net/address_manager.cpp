/*
 * Remembers peer addresses in two tables of hashed slots, one for addresses heard of and one for
 * those marked as good. mapEntries holds the entries; the tables and vRandom only point to them,
 * so an entry must not move while it lives. Added addresses take slots in the new table, MarkGood
 * moves an entry to the tried table, and an entry that loses its place there goes back. Once a
 * call is over, an entry is either tried or has at least one new slot.
 */
#include "net/address_manager.h"

#include "foundation/assertion.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/secure_memory.h"
#include "hashing/hashing_stream.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr uint32_t kNewBuckets = 1024;
constexpr uint32_t kTriedBuckets = 256;
// However many addresses a group of sources sends, they reach at most 64 of the 1024 buckets. In
// the tried table a group of addresses reaches 8 of 256.
constexpr uint64_t kNewBucketsPerSource = 64; // groups of sources
constexpr uint64_t kTriedBucketsPerGroup = 8;

constexpr size_t kSamplePercent = 23;
constexpr size_t kMaxSample = 2500;

constexpr int64_t kMinute = 60;
constexpr int64_t kHour = 60 * kMinute;
constexpr int64_t kDay = 24 * kHour;

// A number that only who knows the key can foresee.
template<typename... Values>
uint64_t KeyedHash(const uint256& key, const Values&... values)
{
    CHashingStream stream(STREAM_HASH, 0);
    stream << key;
    (stream << ... << values);
    return stream.GetHash().Low64();
}

// An entry has one fixed place in a bucket and competes for it with whatever stands there. Slots
// are numbered across all buckets: with 64 to a bucket, bucket 3 would have 192 to 255.
uint32_t SlotInBucket(const uint256& key, char cTable, uint32_t nBucket, const CAddressEntry& entry)
{
    const uint64_t nHash = KeyedHash(key, cTable, static_cast<int32_t>(nBucket), entry.GetKeyBytes());
    return nBucket * CAddressTable::BUCKET_SIZE + static_cast<uint32_t>(nHash % CAddressTable::BUCKET_SIZE);
}

} // namespace

CAddressEntry::CAddressEntry(const CPeerAddress& address, const CNetworkAddress& source)
    : CPeerAddress(address), addrSource(source)
{
    nLastTry = 0;
}

// The order matters: a try within the last minute protects an entry whatever else speaks against
// it. Among those seen lately, one never good goes after 3 attempts; one last good 8 days ago
// stays with 9 and goes with 10.
bool CAddressEntry::IsUseless(int64_t nNow) const
{
    if (nLastTry != 0 && nLastTry >= nNow - kMinute)
        return false; // its result is still to come
    if (nTime > nNow + 10 * kMinute)
        return true; // seen in the future
    if (nTime == 0 || nNow - nTime > 30 * kDay)
        return true;
    if (nLastGood == 0 && nAttempts >= 3)
        return true;
    return nNow - nLastGood > 7 * kDay && nAttempts >= 10;
}

// Each attempt since the last success takes a third off: 0.66 after one, about 0.29 after three.
// From eight on it stays near 0.036, so that no address is shut out for good.
double CAddressEntry::SelectionChance(int64_t nNow) const
{
    const double dRecentlyTried = nNow - nLastTry < 10 * kMinute ? 0.01 : 1;
    return dRecentlyTried * std::pow(0.66, std::min(nAttempts, 8));
}

void CAddressTable::Put(uint32_t nSlot, CAddressEntry& entry)
{
    ASSERT(vSlots[nSlot].pEntry == nullptr);
    vSlots[nSlot] = {&entry, static_cast<uint32_t>(vOccupied.size())};
    vOccupied.push_back(nSlot);
}

// Fills the gap in vOccupied with its last element, so that nothing else moves: {5, 9, 7} without
// 5 becomes {7, 9}. The moved slot has to learn its new index.
void CAddressTable::Clear(uint32_t nSlot)
{
    ASSERT(vSlots[nSlot].pEntry != nullptr);
    const uint32_t nIndex = vSlots[nSlot].nOccupiedIndex;
    vOccupied[nIndex] = vOccupied.back();
    vSlots[vOccupied[nIndex]].nOccupiedIndex = nIndex;
    vOccupied.pop_back();
    vSlots[nSlot] = {};
}

CAddressEntry& CAddressTable::Draw() const
{
    return *vSlots[vOccupied[RandomBelow(vOccupied.size())]].pEntry;
}

CAddressManager::CAddressManager() : nBucketKey(RandomHash256()), newTable(kNewBuckets), triedTable(kTriedBuckets) {}

CAddressManager::~CAddressManager()
{
    CleanseMemory(nBucketKey.data(), nBucketKey.size());
}

uint32_t CAddressManager::NewSlot(const CAddressEntry& entry, const CNetworkAddress& source) const
{
    const uint64_t nChoice = KeyedHash(nBucketKey, entry.GetGroupKey(), source.GetGroupKey()) % kNewBucketsPerSource;
    const uint64_t nBucket = KeyedHash(nBucketKey, source.GetGroupKey(), nChoice) % kNewBuckets;
    return NewSlotInBucket(entry, static_cast<uint32_t>(nBucket));
}

uint32_t CAddressManager::NewSlotInBucket(const CAddressEntry& entry, uint32_t nBucket) const
{
    return SlotInBucket(nBucketKey, 'N', nBucket, entry);
}

uint32_t CAddressManager::TriedSlot(const CAddressEntry& entry) const
{
    const uint64_t nChoice = KeyedHash(nBucketKey, entry.GetKeyBytes()) % kTriedBucketsPerGroup;
    const uint64_t nBucket = KeyedHash(nBucketKey, entry.GetGroupKey(), nChoice) % kTriedBuckets;
    return SlotInBucket(nBucketKey, 'K', static_cast<uint32_t>(nBucket), entry);
}

CAddressEntry* CAddressManager::Find(const CNetworkEndpoint& endpoint)
{
    // The map knows an address without its port, so an entry with another port has to be refused
    // here.
    const auto found = mapEntries.find(endpoint);
    return found != mapEntries.end() && found->second.GetPort() == endpoint.GetPort() ? &found->second : nullptr;
}

std::pair<CAddressEntry&, bool> CAddressManager::FindOrCreate(const CAddressEntry& record)
{
    const auto [position, fCreated] = mapEntries.try_emplace(record, record);
    CAddressEntry& entry = position->second;
    if (fCreated) {
        entry.nId = nNextId++;
        entry.nRandomIndex = vRandom.size();
        vRandom.push_back(&entry);
    }
    return {entry, fCreated};
}

void CAddressManager::DeleteEntry(CAddressEntry& entry)
{
    ASSERT(!entry.fInTried && entry.vNewSlots.empty());
    SwapRandom(entry.nRandomIndex, vRandom.size() - 1);
    vRandom.pop_back();
    mapEntries.erase(CNetworkAddress(entry)); // a copy, since the entry ends here
}

void CAddressManager::SwapRandom(size_t i, size_t j)
{
    std::swap(vRandom[i], vRandom[j]);
    vRandom[i]->nRandomIndex = i;
    vRandom[j]->nRandomIndex = j;
}

void CAddressManager::PutIntoNewSlot(CAddressEntry& entry, uint32_t nSlot)
{
    // This may delete the entry that holds the slot, so callers must not pass a slot that the
    // entry itself holds.
    ClearNewSlot(nSlot);
    newTable.Put(nSlot, entry);
    // Has to precede the push: nNew counts entries, not slots, so only the first slot adds one.
    nNew += entry.vNewSlots.empty();
    entry.vNewSlots.push_back(nSlot);
}

void CAddressManager::ClearNewSlot(uint32_t nSlot)
{
    CAddressEntry* const pEntry = newTable.At(nSlot);
    if (!pEntry)
        return;
    newTable.Clear(nSlot);
    std::erase(pEntry->vNewSlots, nSlot);
    if (pEntry->vNewSlots.empty()) {
        --nNew;
        DeleteEntry(*pEntry);
    }
}

bool CAddressManager::AddLocked(const CPeerAddress& address, const CNetworkAddress& source, int64_t nTimePenalty)
{
    if (!address.IsPubliclyRoutable())
        return false;
    const int64_t nNow = GetNetworkAdjustedTime();
    const auto [entry, fCreated] = FindOrCreate(CAddressEntry(address, source));
    const auto nPenalizedTime = static_cast<uint32_t>(std::max<int64_t>(0, address.nTime - nTimePenalty));
    if (fCreated) {
        entry.nTime = nPenalizedTime;
    } else {
        // An address that is online is refreshed every hour, others once a day.
        const int64_t nInterval = nNow - address.nTime < kDay ? kHour : kDay;
        // If the address was seen just now and the penalty is 2 hours, the known time must be more
        // than 3 hours old.
        if (address.nTime != 0 && (entry.nTime == 0 || entry.nTime < address.nTime - nInterval - nTimePenalty))
            entry.nTime = nPenalizedTime;
        entry.nServices |= address.nServices;

        const bool fNews = address.nTime != 0 && (entry.nTime == 0 || address.nTime > entry.nTime);
        const size_t nSlots = entry.vNewSlots.size();
        // A tried entry takes no new slot, as it must not stand in both tables. Otherwise the
        // chance for a second slot is 1 in 2, for a fourth 1 in 8.
        if (!fNews || entry.fInTried || nSlots == MAX_NEW_SLOTS)
            return false;
        // Each further slot is twice as hard to get.
        if (RandomBelow(uint64_t{1} << nSlots) != 0)
            return false;
    }

    const uint32_t nSlot = NewSlot(entry, source);
    const CAddressEntry* const pHolder = newTable.At(nSlot);
    if (pHolder == &entry)
        return fCreated;
    // A holder gives way if it is useless, or if it has other slots while the newcomer has none. A
    // fresh entry without a slot is deleted, since it would stand in neither table.
    if (!pHolder || pHolder->IsUseless(nNow) || (pHolder->vNewSlots.size() > 1 && entry.vNewSlots.empty()))
        PutIntoNewSlot(entry, nSlot);
    else if (fCreated)
        DeleteEntry(entry);
    return fCreated;
}

void CAddressManager::MoveToTried(CAddressEntry& entry)
{
    // Clears the slots directly, because ClearNewSlot would delete the entry with its last one.
    // This has to precede the eviction below: the evicted entry may land in one of these very
    // slots.
    for (const uint32_t nSlot : std::exchange(entry.vNewSlots, {}))
        newTable.Clear(nSlot);
    --nNew;

    const uint32_t nSlot = TriedSlot(entry);
    if (CAddressEntry* const pEvicted = triedTable.At(nSlot)) {
        triedTable.Clear(nSlot);
        pEvicted->fInTried = false;
        --nTried;
        PutIntoNewSlot(*pEvicted, NewSlot(*pEvicted, pEvicted->addrSource));
    }
    triedTable.Put(nSlot, entry);
    entry.fInTried = true;
    ++nTried;
}

bool CAddressManager::AddAddress(const CPeerAddress& address, const CNetworkAddress& source, int64_t nTimePenalty)
{
    LOCK(cs);
    const bool fNew = AddLocked(address, source, nTimePenalty);
    if (fNew)
        LogFormatCategory("addrman", "Added %s from %s: %i tried, %i new\n", address.ToString(), source.ToString(),
                          nTried, nNew);
    return fNew;
}

bool CAddressManager::AddAddresses(const std::vector<CPeerAddress>& addresses, const CNetworkAddress& source,
                                   int64_t nTimePenalty)
{
    LOCK(cs);
    int nAdded = 0;
    for (const CPeerAddress& address : addresses)
        nAdded += AddLocked(address, source, nTimePenalty);
    if (nAdded > 0)
        LogFormatCategory("addrman", "Added %i addresses from %s: %i tried, %i new\n", nAdded, source.ToString(),
                          nTried, nNew);
    return nAdded > 0;
}

void CAddressManager::MarkAttempt(const CNetworkEndpoint& endpoint, int64_t nTime)
{
    LOCK(cs);
    if (CAddressEntry* const pEntry = Find(endpoint)) {
        pEntry->nLastTry = nTime;
        ++pEntry->nAttempts;
    }
}

void CAddressManager::MarkGood(const CNetworkEndpoint& endpoint, int64_t nTime)
{
    LOCK(cs);
    CAddressEntry* const pEntry = Find(endpoint);
    if (!pEntry)
        return;
    pEntry->nLastGood = pEntry->nLastTry = nTime;
    pEntry->nAttempts = 0;
    if (pEntry->fInTried)
        return;
    LogFormatCategory("addrman", "Moving %s to tried\n", endpoint.ToString());
    MoveToTried(*pEntry);
}

void CAddressManager::MarkConnected(const CNetworkEndpoint& endpoint)
{
    const int64_t nNow = GetNetworkAdjustedTime();
    LOCK(cs);
    CAddressEntry* const pEntry = Find(endpoint);
    if (pEntry && nNow - pEntry->nTime > 20 * kMinute)
        pEntry->nTime = static_cast<uint32_t>(nNow);
}

CPeerAddress CAddressManager::SelectForConnection() const
{
    LOCK(cs);
    if (vRandom.empty())
        return {};
    // Even odds if both tables have entries. Since vRandom is not empty, at least one has, and
    // Draw is not called on an empty table.
    const bool fNewTable = nTried == 0 || (nNew != 0 && RandomBelow(2) != 0);
    const CAddressTable& table = fNewTable ? newTable : triedTable;
    const int64_t nNow = GetNetworkAdjustedTime();
    // Each refusal makes the next address more welcome, so that one is found soon.
    for (double dFactor = 1;; dFactor *= 1.2) {
        // The lowest chance is about 0.01 * 0.036 = 0.00036. After 44 refusals the factor is above
        // 3,000 and the product above 1, so the 45th draw is accepted at the latest.
        const CAddressEntry& entry = table.Draw();
        constexpr uint64_t nScale = 1 << 30;
        if (static_cast<double>(RandomBelow(nScale)) < dFactor * entry.SelectionChance(nNow) * nScale)
            return entry;
    }
}

std::vector<CPeerAddress> CAddressManager::SampleForGetAddr()
{
    LOCK(cs);
    // Rounded down: 4 entries give none, 100 give 23, and from 10,870 on the cap of 2500 holds.
    const size_t nLimit = std::min(vRandom.size() * kSamplePercent / 100, kMaxSample);
    const int64_t nNow = GetNetworkAdjustedTime();
    std::vector<CPeerAddress> sample;
    for (size_t i = 0; i < vRandom.size() && sample.size() < nLimit; ++i) {
        // Shuffles only as far as needed: place i takes a random entry from i to the end, so none
        // comes twice. Useless ones are left out, and the sample may end below the limit.
        SwapRandom(i, i + RandomBelow(vRandom.size() - i));
        if (!vRandom[i]->IsUseless(nNow))
            sample.push_back(*vRandom[i]);
    }
    return sample;
}

size_t CAddressManager::size() const
{
    LOCK(cs);
    return vRandom.size();
}
