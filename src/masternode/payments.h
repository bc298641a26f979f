#pragma once

#include "masternode/masternode_entry.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

class CMasternodeBudgets;
class CMasternodeChain;
class CMasternodeMan;
class CSporkManager;

// The masternodes that wait for a payment.
struct CMasternodeQueue
{
    size_t nWaiting = 0;
    std::optional<CMasternode> next;
};

// Whom blocks are to pay. Nobody votes for payees yet, so no masternode counts as paid. Any thread may call; only the
// list's lock is taken, for a moment.
class CMasternodePayments
{
public:
    CMasternodePayments(const CMasternodeChain& chain, const CMasternodeMan& list, const CMasternodeBudgets& budgets,
                        const CSporkManager& sporks);

    // For the block at this height.
    CMasternodeQueue GetNextMasternodeInQueueForPayment(int nBlockHeight) const;

    // Seconds since 1970, 0 for never.
    int64_t GetLastPaymentTime(const CMasternode& mn) const;
    // After a month without a payment it no longer counts how long that is: a number of the masternode's own does.
    int64_t GetSecondsSincePayment(const CMasternode& mn) const;

    // What people see of a height: the proposals that its block may pay. "Unknown" without any.
    std::string GetRequiredPaymentsString(int nBlockHeight) const;

private:
    const CMasternodeChain& chain;
    const CMasternodeMan& list;
    const CMasternodeBudgets& budgets;
    const CSporkManager& sporks;
};
