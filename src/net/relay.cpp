#include "net/relay.h"

#include "foundation/clock.h"

#include <algorithm>

namespace {

constexpr int64_t kRelaySeconds = 15 * 60;
constexpr int64_t kLongestWaitMicros = 600'000'000;
constexpr int64_t kSecond = 1'000'000;
constexpr int64_t kLongestPaymentWaitMicros = 5 * kSecond; // the first of them has passed, see below

// When the next peer may be asked for a payment that the last of so many was asked for at this time.
int64_t NextPaymentRequest(int64_t nLast, int nPeers)
{
    return nPeers == 1 ? nLast + 2 * kSecond : nLast + kSecond / nPeers; // the first time is a second early
}

} // namespace

void CRelayCache::Add(const CInv& inv, CDataStream bytes)
{
    auto shared = std::make_shared<const CDataStream>(std::move(bytes));
    const int64_t nNow = GetTime();

    LOCK(cs_mapRelay);
    while (!relayExpiry.empty() && relayExpiry.front().first < nNow) {
        mapRelay.erase(relayExpiry.front().second);
        relayExpiry.pop_front();
    }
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
    nLastRequestTime = std::max(nLastRequestTime + 1, nNow);
    const auto [nLast, nPeers] = FindRequest(inv);
    int64_t nRequestTime = nLastRequestTime;
    if (nPeers > 0 && IsUrgent(inv))
        nRequestTime =
            std::max(nRequestTime, std::min(NextPaymentRequest(nLast, nPeers), nNow + kLongestPaymentWaitMicros));
    else if (nPeers > 0)
        nRequestTime = std::max(nRequestTime, std::min(nLast + RETRY_MICROS, nNow + kLongestWaitMicros));
    Set(inv, {nRequestTime, nPeers + 1});
    return nRequestTime;
}

CRequestTimes::CRequest CRequestTimes::FindRequest(const CInv& inv) const
{
    LOCK(cs_alreadyAskedFor);
    const auto found = alreadyAskedFor.find(inv);
    return found == alreadyAskedFor.end() ? CRequest() : found->second;
}

void CRequestTimes::Set(const CInv& inv, const CRequest& request)
{
    Erase(inv);
    alreadyAskedFor.emplace(inv, request);
    byTime.emplace(request.nTime, inv);
    if (alreadyAskedFor.size() == MAX_SIZE)
        Erase(CInv(byTime.begin()->second));
}

void CRequestTimes::Erase(const CInv& inv)
{
    LOCK(cs_alreadyAskedFor);
    const auto found = alreadyAskedFor.find(inv);
    if (found == alreadyAskedFor.end())
        return;
    byTime.erase({found->second.nTime, inv});
    alreadyAskedFor.erase(found);
}

size_t CRequestTimes::size() const
{
    LOCK(cs_alreadyAskedFor);
    return alreadyAskedFor.size();
}
