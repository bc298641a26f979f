#pragma once

#include "chaindata/script.h"
#include "foundation/amount.h"
#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

class CTransaction;

// Names an output: the transaction that has it, and its place there.
struct COutPoint
{
    static constexpr uint32_t NULL_INDEX = 0xffffffff;

    uint256 hash;
    uint32_t n = NULL_INDEX;

    COutPoint() = default;
    COutPoint(const uint256& hashIn, uint32_t nIn) : hash(hashIn), n(nIn) {}

    bool IsNull() const { return n == NULL_INDEX && hash.IsNull(); }
    // The double SHA-256 of its bytes.
    uint256 HashKey() const;
    // Whether this output of `tx` is the masternode's part of a stake reward.
    bool IsStakeMasternodeReward(const CTransaction& tx) const;

    std::string ToText() const;
    std::string ToShortText() const;

    auto operator<=>(const COutPoint&) const = default;
    SERIALIZE_FIELDS(hash, n)
};

struct CTxIn
{
    static constexpr uint32_t FINAL_SEQUENCE = 0xffffffff;

    COutPoint prevout;
    uint32_t nSequence = FINAL_SEQUENCE; // behind the script in its bytes; here it puts the script's pointer in line
    CScript scriptSig;

    CTxIn() = default;
    explicit CTxIn(const COutPoint& prevoutIn, CScript scriptSigIn = {}, uint32_t nSequenceIn = FINAL_SEQUENCE)
        : prevout(prevoutIn), nSequence(nSequenceIn), scriptSig(std::move(scriptSigIn))
    {}
    CTxIn(const uint256& txidPrev, uint32_t n, CScript scriptSigIn = {}, uint32_t nSequenceIn = FINAL_SEQUENCE)
        : CTxIn(COutPoint(txidPrev, n), std::move(scriptSigIn), nSequenceIn)
    {}

    std::string ToText() const;

    bool operator==(const CTxIn&) const = default;
    SERIALIZE_FIELDS(prevout, scriptSig, nSequence)
};

// An output, or the null form that marks a spent one.
struct CTxOut
{
    CAmount nValue = -1;
    CScript scriptPubKey;

    CTxOut() = default;
    CTxOut(CAmount nValueIn, CScript scriptPubKeyIn) : nValue(nValueIn), scriptPubKey(std::move(scriptPubKeyIn)) {}

    bool IsNull() const { return nValue == -1; }
    void SetNull() { *this = CTxOut(); }
    // The first output of a coinstake.
    bool IsEmpty() const { return nValue == 0 && scriptPubKey.empty(); }
    uint256 GetHash() const;
    std::string ToText() const;

    bool operator==(const CTxOut&) const = default;
    SERIALIZE_FIELDS(nValue, scriptPubKey)
};

// A transaction under construction.
struct CMutableTransaction
{
    int32_t nVersion = 1;
    std::vector<CTxIn> vin;
    std::vector<CTxOut> vout;
    uint32_t nLockTime = 0;

    CMutableTransaction() = default;
    explicit CMutableTransaction(const CTransaction& tx);

    // Computed at every call.
    uint256 GetHash() const;
    std::string ToText() const;

    SERIALIZE_FIELDS(nVersion, vin, vout, nLockTime)
};

// A field of a CTransaction. It reads as the constant number or list that it holds; only the transaction writes it.
template<typename T>
class CTxField
{
public:
    operator const T&() const { return value; }

    auto begin() const
        requires(!std::integral<T>)
    {
        return value.begin();
    }
    auto end() const
        requires(!std::integral<T>)
    {
        return value.end();
    }
    size_t size() const { return value.size(); }
    bool empty() const { return value.empty(); }
    const auto& operator[](size_t i) const { return value[i]; }
    const auto& front() const { return value.front(); }
    const auto& back() const { return value.back(); }

    bool operator==(const CTxField&) const = default;
    bool operator==(const T& other) const { return value == other; }

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        ::Serialize(stream, value);
    }

private:
    friend CTransaction;

    explicit CTxField(T valueIn) : value(std::move(valueIn)) {}
    CTxField(const CTxField&) = default;
    CTxField(CTxField&&) = default;
    CTxField& operator=(const CTxField&) = default;
    CTxField& operator=(CTxField&&) = default;

    T value;
};

// A finished transaction, which knows its id. It is edited as a CMutableTransaction and replaced as a whole: fields
// that changed in place would leave the id behind. One that was neither built nor read has the id zero.
class CTransaction
{
public:
    CTxField<int32_t> nVersion{1};
    CTxField<std::vector<CTxIn>> vin{{}};
    CTxField<std::vector<CTxOut>> vout{{}};
    CTxField<uint32_t> nLockTime{0};

    CTransaction() = default;
    explicit CTransaction(const CMutableTransaction& tx) : CTransaction(CMutableTransaction(tx)) {}
    explicit CTransaction(CMutableTransaction&& tx);

    // The id: the double SHA-256 of the bytes below.
    const uint256& GetHash() const { return hash; }

    bool IsCoinbaseTx() const { return vin.size() == 1 && vin[0].prevout.IsNull(); }
    // The transaction that stakes a coin for a block.
    bool IsStakeTx() const { return !vin.empty() && !vin[0].prevout.IsNull() && vout.size() >= 2 && vout[0].IsEmpty(); }

    // Throws std::runtime_error when a value is negative or the sum leaves 64 bits.
    CAmount GetValueOut() const;

    // The size that counts for priority: without what an input needs to be signed, so that nobody pays for
    // spending old outputs. `nSizeBytes` is the serialised size, or 0 to have it measured.
    size_t ModifiedSize(size_t nSizeBytes = 0) const;
    double PriorityPerSize(double dInputPriority, size_t nSizeBytes = 0) const;

    std::string ToText() const;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        SerializeMany(stream, nVersion, vin, vout, nLockTime);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        UnserializeMany(stream, nVersion.value, vin.value, vout.value, nLockTime.value);
        RecomputeHash();
    }

private:
    void RecomputeHash();

    uint256 hash;
};
