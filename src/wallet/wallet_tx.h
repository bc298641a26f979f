#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "script/destination.h"
#include "wallet/ownership.h"
#include "wallet/wallet_records.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

class CBlock;
class CBlockIndex;
class CChainState;
class CWalletLedger;

// A transaction with its place in the chain. Whoever asks for that holds cs_main.
class CMerkleLinkedTx : public CTransaction
{
public:
    uint256 hashContainingBlock; // zero when it is in no block
    std::vector<uint256> vecMerklePath;
    int32_t nPosInBlock = -1;

    CMerkleLinkedTx() = default;
    explicit CMerkleLinkedTx(const CTransaction& tx) : CTransaction(tx) {}

    // Takes its place from a block that holds it.
    void SetMerkleBranch(const CBlock& block);
    void TakePlaceOf(const CMerkleLinkedTx& other);

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        CTransaction::Serialize(stream);
        SerializeMany(stream, hashContainingBlock, vecMerklePath, nPosInBlock);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        CTransaction::Unserialize(stream);
        UnserializeMany(stream, hashContainingBlock, vecMerklePath, nPosInBlock);
        fPathChecked = false;
    }

private:
    mutable bool fPathChecked = false; // it leads to the block's merkle root
    friend class CWalletTx;
};

// An output of a transaction, as lists of payments show it.
struct COutputEntry
{
    CTxDestination destination; // none when the script names nobody
    CAmount nAmount;
    int nOutput;
};

// A transaction that pays the wallet or spends from it, with what the wallet knows about it. It belongs to one ledger.
// What it says of amounts and depth needs cs_main and cs_wallet.
class CWalletTx : public CMerkleLinkedTx
{
public:
    Attributes mapAttributes;                                       // "comment", "to" and others of those who send
    std::vector<std::pair<std::string, std::string>> vecOrderNotes; // of the payment, as "Message"
    uint32_t fReceivedTimeIsTxTime = 0;
    uint32_t nReceivedTime = 0; // seconds since 1970
    uint32_t nSmartTime = 0;    // when it seems to have happened; 0 when not known
    bool fSentByWallet = false; // for the user, who has named the account
    std::string strFromAccount;
    int64_t nOrderPosition = -1; // in the wallet's history; -1 for none

    CWalletTx() = default;
    explicit CWalletTx(const CTransaction& tx) : CMerkleLinkedTx(tx) {}

    // Keeps what the wallet knows.
    void SetTransaction(const CTransaction& tx) { static_cast<CTransaction&>(*this) = tx; }
    // Also forgets the amounts.
    void BindLedger(const CWalletLedger* pledgerIn);
    const CWalletLedger& Ledger() const { return *pledger; }

    // Blocks on it, with its own. 0 in the pool; -1 when it is in neither, so that it spends nothing. A final
    // instant lock counts as some blocks more.
    int GetChainDepth(bool fQuickTX = true) const;
    // The same by its block alone: 0 unless that is in the active chain, which `pindexOut` tells.
    int GetBlockDepth(const CBlockIndex** pindexOut = nullptr) const;
    // Blocks until a reward can be spent; 0 for everything else.
    int GetBlocksUntilMature() const;
    bool IsInMemoryPool() const;
    // Its money counts as ours: it is in the chain, or our own change.
    bool IsTrusted() const;
    bool IsFinalNow() const;

    // Amounts by ownership. They are kept until ClearCaches.
    CAmount GetDebit(OwnershipFilter filter) const;
    CAmount GetCredit(OwnershipFilter filter) const;
    CAmount GetImmatureCredit() const;
    CAmount GetAvailableCredit() const;
    CAmount GetChange() const;
    void ClearCaches() const;

    // Who was paid, by us or to us. The account that has sent it is the one that the user chose; the one of the coin,
    // for a stake and for what the wallet sends by itself. So who gets his own coin back has no more than before.
    void GetAmounts(std::vector<COutputEntry>& received, std::vector<COutputEntry>& sent, CAmount& nFee,
                    std::string& strSentAccount, OwnershipFilter filter) const;
    void SumAccountAmounts(const std::string& strAccount, CAmount& nReceived, CAmount& nSent, CAmount& nFee,
                           OwnershipFilter filter) const;

    // Whether nobody has paid this output: a stake has given the coin back to its address, or it is the change of a
    // payment from there. Who pays his own address on purpose gets his change elsewhere.
    bool HasComeBack(const CTxOut& txout) const;

    int64_t GetTxTime() const { return nSmartTime ? nSmartTime : nReceivedTime; }
    // How many peers have asked for it; -1 when nobody counts.
    int GetRelayRequestCount() const;
    // Other transactions that spend the same outputs.
    std::set<uint256> GetConflictingTxids() const;

    // The value of a "tx" record. Some fields travel in the attributes. What was read belongs to no ledger yet.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        // Once transactions that it builds upon, and whether it was spent.
        const std::vector<CMerkleLinkedTx> vNone;
        const bool fSpent = false;
        SerializeMany(stream, static_cast<const CMerkleLinkedTx&>(*this), vNone, PackAttributes(), vecOrderNotes,
                      fReceivedTimeIsTxTime, nReceivedTime, fSentByWallet, fSpent);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        *this = CWalletTx();
        std::vector<CMerkleLinkedTx> vIgnored;
        bool fIgnored;
        UnserializeMany(stream, static_cast<CMerkleLinkedTx&>(*this), vIgnored, mapAttributes, vecOrderNotes,
                        fReceivedTimeIsTxTime, nReceivedTime, fSentByWallet, fIgnored);
        UnpackAttributes();
    }

private:
    std::string GetSendingAccount() const;

    Attributes PackAttributes() const;
    void UnpackAttributes();

    const CWalletLedger* pledger = nullptr;
    enum CachedAmount
    {
        CACHE_DEBIT,
        CACHE_CREDIT,
        CACHE_IMMATURE,
        CACHE_WATCH_DEBIT,
        CACHE_WATCH_CREDIT,
        CACHE_CHANGE,
        CACHE_COUNT
    };
    mutable std::array<std::optional<CAmount>, CACHE_COUNT> vCachedAmounts;

    template<typename Compute>
    CAmount Cached(CachedAmount which, const Compute& compute) const;
};
