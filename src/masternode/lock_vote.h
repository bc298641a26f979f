#pragma once

#include "chaindata/transaction.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

class CKey;
class CPubKey;

// The masternodes that can vote about a coin, by their collaterals, the best first.
struct CLockVoters
{
    static constexpr size_t COUNTED = 10; // of them

    std::vector<COutPoint> collaterals = {};
    // Masternodes that vote about coins, also those that are too young for this one. Nobody counts on when the list is
    // full: it is enough to tell few from many.
    size_t nInAll = 0;
    // Those that get their vote in these seconds, or have just got it, and a place among the ten. For other nodes, they
    // may have come earlier or later.
    size_t nComing = 0;
};

// "txlvote": a masternode wants the inputs of a transaction to be locked for it.
class CConsensusVote
{
public:
    uint256 txHash;
    CTxIn vinVoter; // the collateral
    std::vector<unsigned char> vchSig;
    int32_t nBlockHeight = 0; // at which the voter has its rank

    CConsensusVote() = default;
    CConsensusVote(const uint256& txid, const COutPoint& collateral, int nHeight)
        : txHash(txid), vinVoter(collateral), nBlockHeight(nHeight)
    {}

    // The name under which peers ask for it. It is a sum: for whatever vote there is, a voter can invent a transaction
    // with which his own vote has the same name.
    uint256 GetHash() const;

    // False for an invalid key.
    bool Sign(const CKey& keyMasternode);
    bool SignatureValid(const CPubKey& pubKeyMasternode) const;

    bool operator==(const CConsensusVote&) const = default;
    SERIALIZE_FIELDS(txHash, vinVoter, vchSig, nBlockHeight)

private:
    std::string SignedText() const;
};
