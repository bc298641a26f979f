#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <compare>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

class CWallet;
class CWalletTx;

// How a transaction stood at some tip.
struct TransactionStatus
{
    enum Status : int32_t
    {
        Confirmed, // also a reward that can be spent
        OpenUntilDate,
        OpenUntilBlock,
        Offline, // nobody has asked for it yet
        Unconfirmed,
        Confirming,
        Conflicted,
        Immature,
        ImmatureUnrelayed, // nobody has asked for its block yet
        NotAccepted,       // a reward whose block the chain has left
    };

    // The order of the list: by block, rewards of miners last in it, then by time of arrival.
    struct SortKey
    {
        int32_t nHeight = std::numeric_limits<int32_t>::max(); // when no block is known
        bool fCoinbase = false;
        uint32_t nReceivedTime = 0;
        int32_t idx = 0;

        friend auto operator<=>(const SortKey&, const SortKey&) = default;
        std::string ToText() const; // which sorts alike
    };

    bool countsForBalance = false;
    SortKey sortKey;
    int32_t maturesIn = 0; // blocks until a reward can be spent
    Status status = Offline;
    int64_t depth = 0;         // confirmations, with those of an instant lock; below 0 when it has no chance any more
    int64_t openFor = 0;       // the time until which it is open, or the number of blocks
    int32_t curNumBlocks = -1; // the height of that tip
    // New blocks add confirmations and change nothing else. When the chain leaves its block, or takes it back, the
    // wallet tells.
    bool fSettled = false;

    // Confirmations once the chain has grown to this height.
    int64_t GetDepthAt(int32_t nHeight) const { return fSettled && depth > 0 ? depth + nHeight - curNumBlocks : depth; }

    friend bool operator==(const TransactionStatus&, const TransactionStatus&) = default;
};

// A row of the list of transactions. One transaction can have several: one for each output that pays us, or that we
// pay. Texts are UTF-8. Whoever makes one from a wallet holds cs_main and cs_wallet.
struct TransactionRecord
{
    enum Type : int32_t
    {
        Other,
        Mined,
        Minted, // by staking our own coin
        SentToAddress,
        SentToOther,
        ReceivedWithAddress,
        MasternodeReward,
        ReceivedFromOther,
        PaymentToSelf,
    };
    static constexpr int RecommendedNumConfirmations = 6;

    uint256 hash;
    int64_t time = 0; // seconds since 1970
    Type type = Other;
    std::string address;
    CAmount debit = 0; // zero or less. The fee is on the first output that we pay
    CAmount credit = 0;
    int32_t idx = 0;      // among the rows of its transaction
    int32_t nOutput = -1; // of the transaction; -1 when the row is about all of it
    TransactionStatus status;
    bool involvesWatchOnly = false;

    std::string getTxID() const { return hash.ToHex(); }
    CAmount GetAmount() const { return credit + debit; }
    bool IsReward() const { return type == Mined || type == Minted || type == MasternodeReward; }
    bool operator==(const TransactionRecord&) const = default;

    // All rows of a transaction as they are now. None when it is not to be shown.
    static std::vector<TransactionRecord> ListRows(const CWalletTx& wtx);

    // A miner's reward counts once its block is in the chain.
    static bool showTransaction(const CWalletTx& wtx);
    // The rows, without their status.
    static std::vector<TransactionRecord> decomposeTransaction(const CWalletTx& wtx);
    void updateStatus(const CWalletTx& wtx);
};
