/*
 * Keeps serialized objects for peers that ask for them, and chooses when an object may be
 * requested from the next peer. The cache drops old entries only while adding new ones. The
 * request times live in two containers, one by object and one by time, which change together under
 * one recursive lock, so that methods holding it can call each other.
 */
#include "net/relay.h"

#include "foundation/clock.h"
#include "foundation/random.h"

#include <algorithm>

namespace {

constexpr int64_t kRelaySeconds = 15 * 60;
constexpr int64_t kLongestWaitMicros = 600'000'000;
constexpr int64_t kSecond = 1'000'000;

} // namespace

void CRelayCache::Add(const CInv& inv, CDataStream bytes)
{
    auto shared = std::make_shared<const CDataStream>(std::move(bytes));
    const int64_t nNow = GetTime();

    LOCK(cs_mapRelay);
    // Every entry lives equally long, so the front expires first. One added at second 0 survives
    // an Add at 900 and goes at 901.
    while (!relayExpiry.empty() && relayExpiry.front().first < nNow) {
        mapRelay.erase(relayExpiry.front().second);
        relayExpiry.pop_front();
    }
    // Adding a known object again neither replaces its bytes nor prolongs its stay.
    if (mapRelay.emplace(inv, std::move(shared)).second)
        relayExpiry.emplace_back(nNow + kRelaySeconds, inv);
}

std::shared_ptr<const CDataStream> CRelayCache::Find(const CInv& inv) const
{
    LOCK(cs_mapRelay);
    const auto found = mapRelay.find(inv);
    return found == mapRelay.end() ? nullptr : found->second;
}

int64_t CRequestTimes::Schedule(const CInv& inv)
{
    // A second early, so that what nobody was asked for is due at once.
    const int64_t nNow = GetTimeUs() - kSecond;

    LOCK(cs_alreadyAskedFor);
    // Grows with each call, so objects scheduled within the same microsecond still get different
    // times, in order.
    nLastRequestTime = std::max(nLastRequestTime + 1, nNow);
    const int64_t nLast = LastOf(inv);
    // Returns without Set, so later calls still count from the first request. If that was at T,
    // `nLast` is T - 1 s, and the result lies from T + 1 s to T + 3 s.
    if (nLast != 0 && IsUrgent(inv))
        return std::max(nLast + kSecond, nNow) + kSecond + static_cast<int64_t>(RandomBelow(2 * kSecond));
    const int64_t nRequestTime = std::max(nLastRequestTime, std::min(nLast + RETRY_MICROS, nNow + kLongestWaitMicros));
    Set(inv, nRequestTime);
    return nRequestTime;
}

int64_t CRequestTimes::LastOf(const CInv& inv) const
{
    LOCK(cs_alreadyAskedFor);
    const auto found = alreadyAskedFor.find(inv);
    return found == alreadyAskedFor.end() ? 0 : found->second;
}

void CRequestTimes::Set(const CInv& inv, int64_t nTime)
{
    // emplace would leave an existing entry as it is.
    Erase(inv);
    alreadyAskedFor.emplace(inv, nTime);
    byTime.emplace(nTime, inv);
    // Reaching the limit drops the earliest time, so at most 49,999 remain. The key is copied
    // because Erase destroys the element it comes from.
    if (alreadyAskedFor.size() == MAX_SIZE)
        Erase(CInv(byTime.begin()->second));
}

void CRequestTimes::Erase(const CInv& inv)
{
    LOCK(cs_alreadyAskedFor);
    const auto found = alreadyAskedFor.find(inv);
    if (found == alreadyAskedFor.end())
        return;
    byTime.erase({found->second, inv});
    alreadyAskedFor.erase(found);
}

size_t CRequestTimes::size() const
{
    LOCK(cs_alreadyAskedFor);
    return alreadyAskedFor.size();
}
