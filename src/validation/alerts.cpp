/*
 * Takes a signed warning from the bytes a peer sent to the notice the user sees. AcceptAlert has
 * the signature checked over those bytes, and the alert's fields are filled from them only after
 * that. Insert then drops what the new alert cancels and what has expired, and turns the new one
 * away when a stored alert cancels it. The map changes under its lock, while the signals and the
 * user's command come after the lock is released. Whether an alert is in effect is asked of the
 * clock at each call, so an answer can change while the map stays the same.
 */
#include "validation/alerts.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/log.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "hashing/double_sha256.h"
#include "script/pubkey.h"
#include "validation/alert_notify.h"

#include <limits>

CAlertMap networkAlerts;

bool CAlertPayload::IsActive() const
{
    // The end is excluded: with an nExpiration of 1000 the alert is in effect at 999 and no longer
    // at 1000.
    return GetNetworkAdjustedTime() < nExpiration;
}

bool CAlertPayload::CancelsAlert(const CAlertPayload& other) const
{
    // With an nCancel of 5 and a setCancel of {8}, ids 3, 5 and 8 are cancelled and 6 is not.
    return IsActive() && (other.nID <= nCancel || setCancel.contains(other.nID));
}

bool CAlertPayload::AppliesToVersion(int nProtocolVersion, const std::string& strSubVer) const
{
    // A user agent must match an entry in full, not just its beginning.
    return IsActive() && nMinVer <= nProtocolVersion && nProtocolVersion <= nMaxVer &&
           (setSubVer.empty() || setSubVer.contains(strSubVer));
}

bool CAlertPayload::AppliesToMe() const
{
    return AppliesToVersion(PROTOCOL_VERSION, FormatUserAgent(ClientName, ClientVersionNumber, {}));
}

std::string CAlertPayload::ToString() const
{
    std::string strCancel, strSubVer;
    for (const int32_t nCancelled : setCancel)
        strCancel += FormatString("%d ", nCancelled);
    for (const std::string& str : setSubVer)
        strSubVer += "\"" + str + "\" ";
    return FormatString("CAlert(\n"
                        "    nVersion     = %d\n"
                        "    nRelayUntil  = %d\n"
                        "    nExpiration  = %d\n"
                        "    nID          = %d\n"
                        "    nCancel      = %d\n"
                        "    setCancel    = %s\n"
                        "    nMinVer      = %d\n"
                        "    nMaxVer      = %d\n"
                        "    setSubVer    = %s\n"
                        "    nPriority    = %d\n"
                        "    strComment   = \"%s\"\n"
                        "    strStatusBar = \"%s\"\n"
                        ")\n",
                        nVersion, nRelayUntil, nExpiration, nID, nCancel, strCancel, nMinVer, nMaxVer, strSubVer,
                        nPriority, strComment, strStatusBar);
}

uint256 CAlert::GetPayloadHash() const
{
    // Taken over the bytes as received, not over the fields, so it is at once what the signature
    // covers and a key that is the same for every copy of a payload.
    return DoubleSha256(vchPayload);
}

bool CAlert::CheckSignature()
{
    if (!CPubKey(Params().GetAlertPublicKey()).VerifySig(GetPayloadHash(), vchSignature))
        return ReportError("CAlert::CheckSignature() : verify signature failed");
    // The cast selects the payload's own field list. Without it the reader would expect the two
    // byte vectors of CAlert.
    CByteReader(vchPayload, STREAM_NETWORK, PROTOCOL_VERSION) >> static_cast<CAlertPayload&>(*this);
    return true;
}

// Whoever has stolen the key can send any alert but one that cancels this: it has the highest id, and only this text.
static bool IsProperKeyWarning(const CAlertPayload& alert)
{
    // Cancelling up to 2147483646 covers every other id but not this warning's own, 2147483647.
    constexpr int32_t nHighest = std::numeric_limits<int32_t>::max();
    return alert.nExpiration == nHighest && alert.nCancel == nHighest - 1 && alert.nMinVer == 0 &&
           alert.nMaxVer == nHighest && alert.setSubVer.empty() && alert.nPriority == nHighest &&
           alert.strStatusBar == "URGENT: Alert key compromised, upgrade required";
}

bool CAlertMap::AcceptAlert(CAlert& alert)
{
    // The signature check has to come first: until it has read the payload nExpiration is 0, and
    // the alert would look expired.
    if (!alert.CheckSignature() || !alert.IsActive())
        return false;
    if (alert.nID == std::numeric_limits<int32_t>::max() && !IsProperKeyWarning(alert))
        return false;

    const uint256 hash = alert.GetPayloadHash();
    std::vector<uint256> vRemoved;
    bool fNew = false;
    const bool fAccepted = Insert(alert, hash, vRemoved, fNew);
    // Removals are reported even when the new alert is refused, since Insert may have dropped
    // expired ones before it found a reason to refuse.
    for (const uint256& hashRemoved : vRemoved)
        nodeUISignals.AlertChanged(hashRemoved, CT_DELETED);
    if (!fAccepted)
        return false;

    const bool fAppliesToMe = alert.AppliesToMe();
    if (fNew && fAppliesToMe) { // once, however many peers send it
        nodeUISignals.AlertChanged(hash, CT_NEW);
        RunAlertNotify(alert.strStatusBar);
    }
    LogFormatCategory("alert", "accepted alert %d, AppliesToMe()=%d\n", alert.nID, fAppliesToMe);
    return true;
}

bool CAlertMap::Insert(const CAlert& alert, const uint256& hash, std::vector<uint256>& vRemoved, bool& fNew)
{
    LOCK(cs_mapAlerts);
    // The predicate also records each hash it lets go, so the caller can report exactly what was
    // erased. Erasing comes before the search for a canceller: an alert that cancels its own
    // canceller gets in.
    std::erase_if(mapAlerts, [&](const auto& item) {
        const auto& [hashStored, stored] = item;
        if (alert.CancelsAlert(stored))
            LogFormatCategory("alert", "cancelling alert %d\n", stored.nID);
        else if (!stored.IsActive())
            LogFormatCategory("alert", "expiring alert %d\n", stored.nID);
        else
            return false;
        vRemoved.push_back(hashStored);
        return true;
    });
    for (const auto& [hashStored, stored] : mapAlerts) {
        if (stored.CancelsAlert(alert)) {
            LogFormatCategory("alert", "alert already cancelled by %d\n", stored.nID);
            return false;
        }
    }
    // A payload already stored is left as it is and gives false here, yet the alert still counts
    // as accepted.
    fNew = mapAlerts.emplace(hash, alert).second;
    return true;
}

CAlert CAlertMap::FindByHash(const uint256& hashPayload) const
{
    LOCK(cs_mapAlerts);
    const auto it = mapAlerts.find(hashPayload);
    // A copy is returned, as a reference into the map could be used after the lock is gone.
    return it == mapAlerts.end() ? CAlert() : it->second;
}

std::vector<CAlert> CAlertMap::ListAlerts() const
{
    LOCK(cs_mapAlerts);
    std::vector<CAlert> vAlerts;
    for (const auto& [hash, alert] : mapAlerts)
        vAlerts.push_back(alert);
    return vAlerts;
}
