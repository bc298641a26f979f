#pragma once

#include "chaindata/transaction.h"
#include "foundation/clock.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"
#include "foundation/version.h"
#include "script/pubkey.h"
#include "sockets/network_endpoint.h"

#include <cstdint>
#include <string>
#include <vector>

class CKey;
class CLocalAddresses;
class CPeerNetwork;

// A voter signs no more than the outpoint of its input. With anything else in it, whoever passes a vote on could hang
// megabytes on it, which all nodes would store: votes need a bare one.
bool IsBareInput(const CTxIn& vin);

// What masternodes tell the network. The records check what they can tell by themselves; the list (masternode_list.h)
// compares them with what is known. Where a check has `nMisbehaviour`, it is what the sender of a refused record earns.

// "mnp": signed by the key of a masternode, which lives as long as it sends them.
class CMasternodePing
{
public:
    CTxIn vin;         // the collateral
    uint256 blockHash; // of a block that was 12 below the tip
    int64_t sigTime = 0;
    std::vector<unsigned char> vchSig;

    CMasternodePing() = default;
    CMasternodePing(const CTxIn& vinIn, const uint256& blockHashIn) : vin(vinIn), blockHash(blockHashIn) {}

    // The name under which peers ask for it: neither the block nor the signature is part of it.
    uint256 GetHash() const;

    // At the time of now. False, with a line in the log, when the keys are no pair.
    bool Sign(const CKey& key, const CPubKey& pubkey);
    bool VerifySignature(const CPubKey& pubkey) const;
    // By an hour.
    bool IsFromFuture() const;
    bool IsFromPast() const;

    void RelayPing(CPeerNetwork& network) const;

    SERIALIZE_FIELDS(vin, blockHash, sigTime, vchSig)

private:
    std::string SignedText() const;
};

// "mnb": the owner of a collateral names the node that serves for it. Signed by the key of the collateral's address.
class CMasternodeBroadcast
{
public:
    CTxIn vin; // the collateral
    CNetworkEndpoint addr;
    CPubKey pubKeyCollateralAddress;
    CPubKey pubKeyMasternode;
    std::vector<unsigned char> vchSig;
    int64_t sigTime = 0;
    int32_t nProtocolVersion = PROTOCOL_VERSION;
    CMasternodePing latestPing;
    int64_t nLastQueueCount = 0; // handed on as it came

    CMasternodeBroadcast() = default;
    CMasternodeBroadcast(const CNetworkEndpoint& addrIn, const CTxIn& vinIn, const CPubKey& pubKeyCollateralAddressIn,
                         const CPubKey& pubKeyMasternodeIn)
        : vin(vinIn),
          addr(addrIn),
          pubKeyCollateralAddress(pubKeyCollateralAddressIn),
          pubKeyMasternode(pubKeyMasternodeIn)
    {}

    // The name under which peers ask for it: only the time and the collateral's key are part of it.
    uint256 GetHash() const;

    // At the time `nTime`: announcements of one key need a second each, or peers take them for the same. False, with a
    // line in the log, when the key is not the collateral's.
    bool Sign(const CKey& keyCollateralAddress, int64_t nTime = GetNetworkAdjustedTime());
    // All that can be said without knowing the list or the chain: times, keys, signatures, the port.
    bool CheckAlone(int& nMisbehaviour) const;

    // The script of the collateral's address, which also gets the payments.
    CScript GetPayee() const;
    // Whether strangers, and we, can reach the address. On the regression-test network any will do.
    bool HasValidServiceAddress(const CLocalAddresses& localAddresses) const;
    // Unless the address is private or local, and so of no use to others.
    void RelayAnnouncement(CPeerNetwork& network) const;
    bool HasAddressForOthers() const;

    SERIALIZE_FIELDS(vin, addr, pubKeyCollateralAddress, pubKeyMasternode, vchSig, sigTime, nProtocolVersion,
                     latestPing, nLastQueueCount)

private:
    std::string SignedText() const;
};

// On the main network masternodes listen on port 5003, and on the others on any other one. False with a reason for the
// user: peers drop such announcements without a word.
bool CheckServicePort(const CNetworkEndpoint& addr, std::string& strError);
