#pragma once

#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/locks.h"
#include "net/peer_address.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <utility>
#include <vector>

// What the address book knows of an address.
struct CAddressEntry : CPeerAddress
{
    CNetworkAddress addrSource; // who told us first
    int64_t nLastGood = 0;      // when we were last connected; 0: never
    int32_t nAttempts = 0;      // since then

    // Its place in the book.
    int64_t nId = 0;                 // rises with age
    size_t nRandomIndex = 0;         // in vRandom
    std::vector<uint32_t> vNewSlots; // in the new table: up to 8, and at least one unless it is tried
    bool fInTried = false;

    CAddressEntry() = default;
    CAddressEntry(const CPeerAddress& address, const CNetworkAddress& source);

    // Another address may take its place.
    bool IsUseless(int64_t nNow) const;
    // Of being taken when it is drawn: 1, and less when connecting to it failed, or was tried just now.
    double SelectionChance(int64_t nNow) const;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        CPeerAddress::Serialize(stream);
        SerializeMany(stream, addrSource, nLastGood, nAttempts);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        CPeerAddress::Unserialize(stream);
        UnserializeMany(stream, addrSource, nLastGood, nAttempts);
        // Whatever a file holds, calculations with them stay within their types.
        nLastGood = std::clamp<int64_t>(nLastGood, 0, UINT32_MAX);
        nAttempts = std::clamp<int32_t>(nAttempts, 0, 1000000);
    }
};

// A table of the address book: buckets of 64 slots, each with one address or none.
class CAddressTable
{
public:
    static constexpr uint32_t BUCKET_SIZE = 64;

    explicit CAddressTable(uint32_t nBuckets) : vSlots(nBuckets * BUCKET_SIZE) {}

    uint32_t SlotCount() const { return static_cast<uint32_t>(vSlots.size()); }
    uint32_t BucketCount() const { return SlotCount() / BUCKET_SIZE; }
    // Null when the slot is empty.
    CAddressEntry* At(uint32_t nSlot) const { return vSlots[nSlot].pEntry; }
    void Put(uint32_t nSlot, CAddressEntry& entry); // into an empty slot
    void Clear(uint32_t nSlot);
    // From any occupied slot, with the same chance for each.
    CAddressEntry& Draw() const;

private:
    struct Slot
    {
        CAddressEntry* pEntry = nullptr;
        uint32_t nOccupiedIndex = 0; // in vOccupied
    };
    std::vector<Slot> vSlots;
    std::vector<uint32_t> vOccupied; // the numbers of all occupied slots, in any order
};

// The address book: where other nodes may be reached. Any thread may use it; its lock is a leaf.
//
// Addresses that we only heard of stand in the new table, those that we were connected to in the tried one. A secret
// key decides on their slots, together with the groups of the address and of its source. So nobody can fill more than a
// small part of the book, whatever he sends, nor aim at an address of somebody else.
class CAddressManager
{
public:
    static constexpr int64_t HEARSAY_PENALTY = 2 * 60 * 60; // for an address that we only heard of

    CAddressManager();
    ~CAddressManager();
    CAddressManager(const CAddressManager&) = delete;
    CAddressManager& operator=(const CAddressManager&) = delete;

    // True when the address was unknown. It counts as last seen `nTimePenalty` seconds earlier than it says.
    bool AddAddress(const CPeerAddress& address, const CNetworkAddress& source, int64_t nTimePenalty = 0);
    bool AddAddresses(const std::vector<CPeerAddress>& addresses, const CNetworkAddress& source,
                      int64_t nTimePenalty = 0);

    // What became of connections. Addresses that are not in the book, or with another port, change nothing.
    void MarkAttempt(const CNetworkEndpoint& endpoint, int64_t nTime = GetNetworkAdjustedTime());
    void MarkGood(const CNetworkEndpoint& endpoint,
                  int64_t nTime = GetNetworkAdjustedTime()); // it is what it should be
    void MarkConnected(const CNetworkEndpoint& endpoint);    // it was there until now

    // The next address to try. Not valid when there is none.
    CPeerAddress SelectForConnection() const;
    // What a peer hears that asks for addresses: at most 23 in a hundred of all, and 2500.
    std::vector<CPeerAddress> SampleForGetAddr();

    size_t size() const;

    // The form of "peers.dat". Reading replaces everything, or throws std::ios_base::failure and changes nothing.
    void WriteTo(CDataStream& stream) const;
    void ReadFrom(CDataStream& stream);

private:
    static constexpr size_t MAX_NEW_SLOTS = 8; // of one entry

    bool AddLocked(const CPeerAddress& address, const CNetworkAddress& source, int64_t nTimePenalty) REQUIRES(cs);
    // Null unless address and port match.
    CAddressEntry* Find(const CNetworkEndpoint& endpoint) REQUIRES(cs);
    // An entry, and whether it is new and still has to get a slot.
    std::pair<CAddressEntry&, bool> FindOrCreate(const CAddressEntry& record) REQUIRES(cs);
    void DeleteEntry(CAddressEntry& entry) REQUIRES(cs);
    void SwapRandom(size_t i, size_t j) REQUIRES(cs);

    uint32_t NewSlot(const CAddressEntry& entry, const CNetworkAddress& source) const REQUIRES(cs);
    uint32_t NewSlotInBucket(const CAddressEntry& entry, uint32_t nBucket) const REQUIRES(cs);
    uint32_t TriedSlot(const CAddressEntry& entry) const REQUIRES(cs);
    void PutIntoNewSlot(CAddressEntry& entry, uint32_t nSlot) REQUIRES(cs); // whoever was there leaves
    void ClearNewSlot(uint32_t nSlot) REQUIRES(cs);
    void MoveToTried(CAddressEntry& entry) REQUIRES(cs);

    void ReadEntries(CDataStream& stream) REQUIRES(cs);
    void Swap(CAddressManager& other) REQUIRES(cs, other.cs);

    mutable CRecursiveMutex cs;
    uint256 nBucketKey GUARDED_BY(cs);
    std::map<CNetworkAddress, CAddressEntry> mapEntries GUARDED_BY(cs); // the port is no part of the key
    std::vector<CAddressEntry*> vRandom GUARDED_BY(cs);                 // all of them, in the order of earlier samples
    CAddressTable newTable GUARDED_BY(cs);
    CAddressTable triedTable GUARDED_BY(cs);
    size_t nNew GUARDED_BY(cs) = 0;   // entries in the new table
    size_t nTried GUARDED_BY(cs) = 0; // and in the tried one
    int64_t nNextId GUARDED_BY(cs) = 0;
};
