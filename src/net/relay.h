#pragma once

#include "foundation/data_stream.h"
#include "foundation/locks.h"
#include "net/message.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <set>
#include <utility>

// Objects that we announced in the last 15 minutes, as they go over the wire: peers that ask for one get it from here.
class CRelayCache
{
public:
    void Add(const CInv& inv, CDataStream bytes);
    // Null when it is not there. CNode::PushMessage sends the bytes as they stand.
    std::shared_ptr<const CDataStream> Find(const CInv& inv) const;

private:
    mutable CRecursiveMutex cs_mapRelay;
    std::map<CInv, std::shared_ptr<const CDataStream>> mapRelay GUARDED_BY(cs_mapRelay);
    std::deque<std::pair<int64_t, CInv>> relayExpiry GUARDED_BY(cs_mapRelay); // by time in seconds
};

// When objects were asked for last, over all peers: each is asked for again after two minutes at the earliest, since
// the answer may be on its way. But nobody who has it waits longer than ten minutes, or many liars could keep it from
// us. The oldest of 50,000 requests are forgotten.
//
// A payment cannot wait so long: masternodes that know nothing of it could lock its coins for another one. Each further
// peer is asked one to three seconds after the first, by chance, and two seconds from now at the latest when that is
// long ago. So few send it twice when all are slow, and liars, however many, do not choose when the others are asked.
class CRequestTimes
{
public:
    static constexpr size_t MAX_SIZE = 50'000;
    static constexpr int64_t RETRY_MICROS = 120'000'000;

    // Whether it is a payment, or the proof that its coins are spent. The next peer is asked within seconds.
    static bool IsUrgent(const CInv& inv) { return inv.type == MSG_TX || inv.type == MSG_SPEND_PROOF; }
    // The time at which the object may be asked for, and notes it. Times are in microseconds.
    int64_t Schedule(const CInv& inv);
    // The time chosen last, and of a payment the first one. 0 without one.
    int64_t LastOf(const CInv& inv) const;
    // The object has come.
    void Erase(const CInv& inv);
    size_t size() const;

private:
    void Set(const CInv& inv, int64_t nTime) REQUIRES(cs_alreadyAskedFor);

    mutable CRecursiveMutex cs_alreadyAskedFor;
    std::map<CInv, int64_t> alreadyAskedFor GUARDED_BY(cs_alreadyAskedFor);
    std::set<std::pair<int64_t, CInv>> byTime GUARDED_BY(cs_alreadyAskedFor); // the same
    int64_t nLastRequestTime GUARDED_BY(cs_alreadyAskedFor) = 0;
};
