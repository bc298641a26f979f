#pragma once

#include "foundation/locks.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

// A warning to all users, signed with the network's alert key, which peers pass on to each other.

// What the key signs.
struct CAlertPayload
{
    int32_t nVersion = 1;
    int64_t nRelayUntil = 0; // till then also peers get it whom it does not concern; seconds since 1970
    int64_t nExpiration = 0; // it is in effect before
    int32_t nID = 0;
    int32_t nCancel = 0;         // cancels the alerts up to this id
    std::set<int32_t> setCancel; // and these
    int32_t nMinVer = 0;         // whom it concerns: protocol versions, both ends included
    int32_t nMaxVer = 0;
    std::set<std::string> setSubVer; // and user agents; all when empty
    int32_t nPriority = 0;
    std::string strComment;
    std::string strStatusBar; // what the user is shown
    std::string strReservedText;

    SERIALIZE_FIELDS(nVersion, nRelayUntil, nExpiration, nID, nCancel, setCancel, nMinVer, nMaxVer, setSubVer,
                     nPriority, LimitedString(strComment, 65536), LimitedString(strStatusBar, 256),
                     LimitedString(strReservedText, 256))

    bool IsActive() const;
    // These are false for an alert that is not in effect.
    bool CancelsAlert(const CAlertPayload& other) const;
    bool AppliesToVersion(int nProtocolVersion, const std::string& strSubVer) const;
    bool AppliesToMe() const;

    std::string ToString() const;
};

// As peers send it: the payload's bytes with their signature. CheckSignature reads the payload.
struct CAlert : CAlertPayload
{
    std::vector<unsigned char> vchPayload;
    std::vector<unsigned char> vchSignature;

    SERIALIZE_FIELDS(vchPayload, vchSignature)

    bool IsEmpty() const { return nExpiration == 0; }
    uint256 GetPayloadHash() const;
    // False when the network's alert key has not signed it. Throws std::ios_base::failure when the payload is
    // malformed.
    bool CheckSignature();
};

// The alerts of this run. Has its own lock, a leaf: the user interface and the user's command hear of changes outside.
class CAlertMap
{
public:
    // Checks an alert, and keeps it when it is in effect. False for any other; throws as CheckSignature does.
    bool AcceptAlert(CAlert& alert);

    // An empty alert when there is none.
    CAlert FindByHash(const uint256& hashPayload) const;
    // In the order of their hashes. Some may have expired since.
    std::vector<CAlert> ListAlerts() const;

private:
    bool Insert(const CAlert& alert, const uint256& hash, std::vector<uint256>& vRemoved, bool& fNew);

    mutable CRecursiveMutex cs_mapAlerts;
    std::map<uint256, CAlert> mapAlerts GUARDED_BY(cs_mapAlerts); // by the hash of their payload
};

extern CAlertMap networkAlerts;
