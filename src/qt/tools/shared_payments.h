#pragma once

#include "chaindata/fee_rate.h"
#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "foundation/secure_memory.h"

#include <QString>

#include <string>
#include <vector>

class CWallet;

// A payment from an address that several people share. It goes from one to the next as hex (TxToHex), until enough of
// them have signed it.
struct CSharedPayment
{
    CTransaction tx;
    std::vector<CTxOut> spent; // what its inputs spend, in their order
    bool fComplete = false;    // enough have signed: it can be committed

    CAmount GetFee() const;
    // For people: from whom it takes how much, the fee, and who gets how much. Plain text in lines. A co-owner may have
    // sent whatever suits him, so they read this before they sign or commit. `unit` is one of MertuneUnits.
    QString Describe(int unit) const;
};

// These are for the worker, and take cs_main and cs_wallet. When they cannot do it, they throw std::runtime_error with
// a text for MultisigDialog::tr.

// A new one, which nobody has signed. All coins must belong to one shared address of the wallet. What the outputs and
// the fee leave over goes back there.
CSharedPayment BuildSharedPayment(const CWallet& wallet, const std::vector<COutPoint>& coins,
                                  const std::vector<CTxOut>& outputs, const CFeePerKilobyte& feeRate);

// What a co-owner has sent. It may be complete already.
CSharedPayment ReadSharedPayment(const CWallet& wallet, std::string strHex);

// Adds what the given private keys can sign, or without any those of the wallet, which must be open. The signatures of
// others stay. Nothing is signed unless all inputs spend from shared addresses that the wallet knows.
void SignSharedPayment(const CWallet& wallet, const std::vector<SecureString>& privateKeys, CSharedPayment& payment);

// Sends it, if it is still complete and its coins are there.
void CommitSharedPayment(CWallet& wallet, const CSharedPayment& payment);
