/*
 * Writes the address book to a stream and builds it again from one. The form is a header, the
 * records of the new entries, those of the tried ones, and then for each bucket of the new table
 * the indexes of the entries in it. No slot is written: reading works slots out from the key, and
 * the bucket lists only tell which buckets an entry was in. Reading fills a separate book and
 * swaps it in at the end, so whatever throws before leaves this one as it was.
 */
#include "foundation/log.h"
#include "net/address_manager.h"

#include <algorithm>
#include <unordered_map>

// How the address book is written to "peers.dat" and read again.

namespace {

// With 1024 buckets the file holds 1024 ^ (1 << 30) = 1073742848, and the same XOR on reading
// gives 1024 again.
constexpr unsigned char kFormat = 1;
constexpr unsigned char kKeySize = 32;
// Set in the count of buckets, so that programs from before the format byte refuse the file.
constexpr int32_t kBucketCountMark = 1 << 30;

} // namespace

void CAddressManager::WriteTo(CDataStream& stream) const
{
    LOCK(cs);
    stream << kFormat << kKeySize << nBucketKey << static_cast<int32_t>(nNew) << static_cast<int32_t>(nTried)
           << static_cast<int32_t>(newTable.BucketCount() ^ kBucketCountMark);

    // Samples change the order of vRandom, so the records go out by nId. Otherwise equal books
    // could give different bytes.
    std::vector<const CAddressEntry*> vByAge(vRandom.begin(), vRandom.end());
    std::sort(vByAge.begin(), vByAge.end(),
              [](const CAddressEntry* a, const CAddressEntry* b) { return a->nId < b->nId; });
    // Counts new entries only, in the order of their records. ReadEntries finds them by this
    // number, so both must run in step.
    std::unordered_map<const CAddressEntry*, int32_t> mapFileIndex;
    for (const CAddressEntry* pEntry : vByAge) {
        if (!pEntry->fInTried) {
            mapFileIndex.emplace(pEntry, static_cast<int32_t>(mapFileIndex.size()));
            stream << *pEntry;
        }
    }
    for (const CAddressEntry* pEntry : vByAge)
        if (pEntry->fInTried)
            stream << *pEntry;

    for (uint32_t nFirst = 0; nFirst < newTable.BucketCount() * CAddressTable::BUCKET_SIZE;
         nFirst += CAddressTable::BUCKET_SIZE) {
        std::vector<int32_t> vIndexes;
        for (uint32_t nSlot = nFirst; nSlot < nFirst + CAddressTable::BUCKET_SIZE; ++nSlot)
            if (const CAddressEntry* const pEntry = newTable.At(nSlot))
                vIndexes.push_back(mapFileIndex.at(pEntry));
        stream << static_cast<int32_t>(vIndexes.size());
        for (const int32_t nIndex : vIndexes)
            stream << nIndex;
    }
}

void CAddressManager::ReadFrom(CDataStream& stream)
{
    // Parsing happens without holding cs, which other threads may want. Nobody else knows `fresh`,
    // so taking its lock first cannot deadlock. It is destroyed last, and so the old entries are
    // freed after cs is released.
    CAddressManager fresh;
    LOCK(fresh.cs);
    fresh.ReadEntries(stream);
    LOCK(cs);
    Swap(fresh);
}

void CAddressManager::Swap(CAddressManager& other)
{
    // Swapping a std::map leaves its elements where they are, so the pointers in vRandom and in
    // both tables stay valid.
    std::swap(nBucketKey, other.nBucketKey);
    std::swap(mapEntries, other.mapEntries);
    std::swap(vRandom, other.vRandom);
    std::swap(newTable, other.newTable);
    std::swap(triedTable, other.triedTable);
    std::swap(nNew, other.nNew);
    std::swap(nTried, other.nTried);
    std::swap(nNextId, other.nNextId);
}

void CAddressManager::ReadEntries(CDataStream& stream)
{
    unsigned char nFormat;
    unsigned char nKeySize;
    stream >> nFormat >> nKeySize;
    if (nKeySize != kKeySize)
        ThrowStreamFailure("Incorrect keysize in addrman deserialization");
    int32_t nNewEntries;
    int32_t nTriedEntries;
    int32_t nBuckets;
    stream >> nBucketKey >> nNewEntries >> nTriedEntries >> nBuckets;
    if (nFormat != 0)
        nBuckets ^= kBucketCountMark;
    // Checked before the loops, so that a wrong count cannot make the book grow beyond its tables.
    if (nNewEntries < 0 || static_cast<uint32_t>(nNewEntries) > newTable.SlotCount() || nTriedEntries < 0 ||
        static_cast<uint32_t>(nTriedEntries) > triedTable.SlotCount())
        ThrowStreamFailure("Incorrect counts in addrman deserialization");
    // Else the places of the new entries are worked out anew.
    const bool fPlacesKnown = nFormat == kFormat && static_cast<uint32_t>(nBuckets) == newTable.BucketCount();

    // Whoever is in a slot stays there: the earlier record wins.
    const auto putIfFree = [this](CAddressEntry& entry, uint32_t nSlot) {
        cs.AssertHeld();
        if (!newTable.At(nSlot) && entry.vNewSlots.size() < MAX_NEW_SLOTS)
            PutIntoNewSlot(entry, nSlot);
    };

    // Repeated addresses also get a place here, or the later indexes would be off by one.
    std::vector<CAddressEntry*> vNewEntries; // by their place in the file
    for (int32_t i = 0; i < nNewEntries; ++i) {
        CAddressEntry record;
        stream >> record;
        CAddressEntry& entry = FindOrCreate(record).first;
        vNewEntries.push_back(&entry);
        if (!fPlacesKnown)
            putIfFree(entry, NewSlot(entry, entry.addrSource));
    }

    int nLostTried = 0;
    for (int32_t i = 0; i < nTriedEntries; ++i) {
        CAddressEntry record;
        stream >> record;
        const uint32_t nSlot = TriedSlot(record);
        // The record has been read by now, so skipping it leaves the stream at the next one.
        if (triedTable.At(nSlot) || mapEntries.contains(record)) {
            ++nLostTried;
            continue;
        }
        CAddressEntry& entry = FindOrCreate(record).first;
        triedTable.Put(nSlot, entry);
        entry.fInTried = true;
        ++nTried;
    }

    // The indexes are read even when they are of no use, to get past them. A count of buckets that
    // is too large ends with the stream running out.
    for (int32_t nBucket = 0; nBucket < nBuckets; ++nBucket) {
        int32_t nCount;
        for (stream >> nCount; nCount > 0; --nCount) {
            int32_t nIndex;
            stream >> nIndex;
            if (fPlacesKnown && nIndex >= 0 && nIndex < nNewEntries)
                putIfFree(*vNewEntries[nIndex], NewSlotInBucket(*vNewEntries[nIndex], nBucket));
        }
    }

    int nLostNew = 0;
    // An entry that is not tried must have a slot. If the second of three has none, the third
    // moves to its place, and that one was already looked at.
    for (size_t i = vRandom.size(); i-- > 0;) { // backwards, since the last one takes the place of a deleted one
        if (!vRandom[i]->fInTried && vRandom[i]->vNewSlots.empty()) {
            DeleteEntry(*vRandom[i]);
            ++nLostNew;
        }
    }
    if (nLostNew + nLostTried > 0)
        LogFormatCategory("addrman", "addrman lost %i new and %i tried addresses due to collisions\n", nLostNew,
                          nLostTried);
}
