#pragma once

#include "foundation/locks.h"
#include "masternode/cache_file.h"
#include "masternode/payment_vote.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct CPayeeVotes
{
    CScript payeeScript;
    int32_t nVotes = 0;

    SERIALIZE_FIELDS(payeeScript, nVotes)
};

// Whom masternodes have voted for at one height, in the order of the first votes.
struct CBlockPayeeTally
{
    int32_t nBlockHeight = 0;
    std::vector<CPayeeVotes> vecPayments;

    void AddPayee(const CScript& payee);
    // The one with most votes, and of equal ones the first. Null when there is none.
    const CPayeeVotes* GetPayee() const;

    SERIALIZE_FIELDS(nBlockHeight, vecPayments)
};

// The votes for payees, and their count at each height. Whoever adds a vote has checked it. Any thread may call; no
// other lock is taken within.
class CPaymentVotes : public CCachedState
{
public:
    // What one masternode may vote for at one height, so that it does not fill the memory of all nodes. With a single
    // one, nodes that hear of different ones first would never count alike.
    static constexpr int MAX_PAYEES_OF_VOTER = 10;

    // False when it is known, or its masternode has no vote left for this height.
    bool Add(const CMasternodePaymentWinner& vote);
    bool CanVote(const COutPoint& voter, int nBlockHeight) const;
    std::optional<CMasternodePaymentWinner> Find(const uint256& hash) const;
    // Their hashes, by height, for these heights and all between them.
    std::vector<uint256> ListVotes(int nFirstHeight, int nLastHeight) const;
    void RemoveBelow(int nBlockHeight);

    // Empty when nobody has voted.
    CBlockPayeeTally GetTally(int nBlockHeight) const;

    // The form of "mnpayments.dat".
    void WriteTo(CDataStream& stream) const override;
    void ReadFrom(CDataStream& stream) override;
    std::string ToString() const override;

private:
    using VoterAtHeight = std::pair<int, COutPoint>;

    mutable CRecursiveMutex cs;
    std::map<uint256, CMasternodePaymentWinner> mapMasternodePayeeVotes GUARDED_BY(cs); // by their hashes
    std::map<int32_t, CBlockPayeeTally> mapMasternodeBlocks GUARDED_BY(cs);             // by height
    std::map<VoterAtHeight, int> mapVotesOfVoters GUARDED_BY(cs);                       // how many there are
};
