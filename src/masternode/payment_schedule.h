#pragma once

#include "chaindata/script.h"

#include <cstdint>
#include <map>

class CBlockIndex;
class CMasternode;
class CPaymentVotes;

// Whom the last blocks have paid and the next ones are to pay, as votes and chain stood at one moment: one walk over
// the chain for all masternodes. Whoever had two votes for a block counts as paid.
class CPaymentSchedule
{
public:
    // Without a tip nobody is or was paid. Payments before so many blocks are forgotten.
    CPaymentSchedule(const CPaymentVotes& votes, const CBlockIndex* pindexTip, int nBlocks);

    // For the tip's height or one of the next eight, but for this one.
    bool IsScheduled(const CScript& payee, int nNotBlockHeight) const;

    // Seconds since 1970, 0 for never.
    int64_t GetLastPaymentTime(const CMasternode& mn) const;
    // After a month without a payment it no longer counts how long that is: a number of the masternode's own does.
    int64_t GetSecondsSincePayment(const CMasternode& mn) const;

private:
    std::map<int, CScript> mapNextPayees;     // by height
    std::map<CScript, int64_t> mapBlockTimes; // of the newest block that paid this one
};
