/*
 * Derives the state of a masternode from the times of its announcement and its newest ping, and
 * converts an entry to and from its stored form. No state is kept apart from the mark for spent
 * collateral: GetState works it out at each call, and the other judgements build on it. ReadFrom
 * therefore takes just that mark from the stored state and checks the times before they enter any
 * calculation.
 */
#include "masternode/masternode_entry.h"

#include <limits>

namespace {

constexpr int64_t kEnabledAfter = 10 * 60;
constexpr int64_t kExpiresAfter = 2 * 60 * 60;
constexpr int64_t kRemovedAfter = 130 * 60;

} // namespace

MasternodeState CMasternode::GetState(int64_t nNow) const
{
    if (fCollateralSpent)
        return MASTERNODE_COLLATERAL_SPENT;
    // The longer silence is tested first. Silent for 7199 seconds is not yet expired, 7200 is
    // expired, and from 7800 the entry is to be removed.
    const int64_t nSilent = nNow - latestPing.sigTime;
    if (nSilent >= kRemovedAfter)
        return MASTERNODE_REMOVE;
    if (nSilent >= kExpiresAfter)
        return MASTERNODE_EXPIRED;
    return latestPing.sigTime - sigTime < kEnabledAfter ? MASTERNODE_PRE_ENABLED : MASTERNODE_ENABLED;
}

bool CMasternode::IsAboutToBeEnabled(int64_t nNow, int64_t nSeconds) const
{
    constexpr int64_t kLongestPause = 15 * 60; // between the pings of a masternode that runs
    // A ping signed now would enable it if ten minutes had passed. With nSeconds = 15 this holds
    // from 585 seconds after the announcement.
    if (GetState(nNow) == MASTERNODE_PRE_ENABLED)
        return nNow - sigTime >= kEnabledAfter - nSeconds;
    // The last ping may be the one that enabled it if it was signed less than 600 + 900 = 1500
    // seconds after the announcement.
    return IsEnabled(nNow) && latestPing.sigTime - sigTime < kEnabledAfter + kLongestPause &&
           nNow - latestPing.sigTime <= nSeconds;
}

std::string CMasternode::GetStatusText() const
{
    switch (GetState()) {
    case MASTERNODE_PRE_ENABLED:
        return "PRE_ENABLED";
    case MASTERNODE_ENABLED:
        return "ENABLED";
    case MASTERNODE_EXPIRED:
        return "EXPIRED";
    case MASTERNODE_REMOVE:
        return "REMOVE";
    case MASTERNODE_COLLATERAL_SPENT:
        break;
    }
    return "UNKNOWN";
}

int CMasternode::GetCollateralAge(int nTipHeight) const
{
    // The next block is the reference: collateral in the tip itself has the age 1.
    return nCollateralHeight == 0 ? 0 : nTipHeight + 1 - nCollateralHeight;
}

// The file tells the collateral's age at some height, and has room for what nobody uses any more.
void CMasternode::WriteTo(CDataStream& stream) const
{
    constexpr int32_t nAge = 1;
    constexpr bool fSkipCollateralTest = false;
    constexpr bool fFreeTxAllowed = true;
    constexpr int32_t nScanningErrors = 0;
    constexpr int32_t nLastScanningErrorHeight = 0;
    // The order and types must match those in ReadFrom. Age 1 at the collateral's own height
    // brings that height back: 500 + 1 - 1 = 500.
    SerializeMany(stream, vin, addr, pubKeyCollateralAddress, pubKeyMasternode, vchSig, sigTime, nProtocolVersion,
                  GetState(), latestPing, nCollateralHeight == 0 ? 0 : nAge, nCollateralHeight, fSkipCollateralTest,
                  fFreeTxAllowed, nLastQueueCount, nScanningErrors, nLastScanningErrorHeight);
}

void CMasternode::ReadFrom(CDataStream& stream)
{
    MasternodeState state;
    int32_t nAge, nAgeHeight, nScanningErrors, nLastScanningErrorHeight;
    bool fSkipCollateralTest, fFreeTxAllowed;
    UnserializeMany(stream, vin, addr, pubKeyCollateralAddress, pubKeyMasternode, vchSig, sigTime, nProtocolVersion,
                    state, latestPing, nAge, nAgeHeight, fSkipCollateralTest, fFreeTxAllowed, nLastQueueCount,
                    nScanningErrors, nLastScanningErrorHeight);

    // So that calculations stay within their types.
    constexpr int64_t kLastTime = std::numeric_limits<uint32_t>::max();
    for (const int64_t nTime : {sigTime, latestPing.sigTime})
        if (nTime < 0 || nTime > kLastTime)
            ThrowStreamFailure("CMasternode : time out of range");
    // An age of 5 at height 3 would put the collateral at height -1.
    if (nAge < 0 || nAgeHeight < nAge - 1)
        ThrowStreamFailure("CMasternode : collateral age out of range");

    fCollateralSpent = state == MASTERNODE_COLLATERAL_SPENT;
    nCollateralHeight = nAge == 0 ? 0 : nAgeHeight + 1 - nAge;
}
