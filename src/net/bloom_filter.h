#pragma once

#include "chaindata/transaction.h"
#include "foundation/serialize.h"

#include <cstdint>
#include <span>
#include <vector>

// What a light client wants to hear of, as a Bloom filter (BIP37): it finds everything that was inserted, and a few
// other things. It has no lock; whoever matches transactions also writes.
class CPeerBloomFilter
{
public:
    static constexpr size_t MAX_BYTES = 36000;
    static constexpr uint32_t MAX_HASH_FUNCTIONS = 50;

    // Which outputs that match are inserted, so that whoever spends them matches too.
    enum UpdateMode : uint8_t
    {
        UPDATE_NONE = 0,
        UPDATE_ALL = 1,
        UPDATE_PUBKEY_ONLY = 2, // payments to public keys and to several of them
        UPDATE_MASK = 3,
    };

    // Matches everything.
    CPeerBloomFilter() = default;
    // Empty, with room for `nElements`, at least one; then one in 1 / `dFalsePositiveRate` others matches too.
    CPeerBloomFilter(uint32_t nElements, double dFalsePositiveRate, uint32_t nTweakIn, uint8_t nFlagsIn);

    void InsertKey(std::span<const unsigned char> key);
    void InsertHash(const uint256& hash) { InsertKey({hash.data(), hash.size()}); }
    void InsertOutPoint(const COutPoint& outpoint);
    bool ContainsKey(std::span<const unsigned char> key) const;
    bool ContainsHash(const uint256& hash) const { return ContainsKey({hash.data(), hash.size()}); }
    bool ContainsOutPoint(const COutPoint& outpoint) const;
    void Clear();

    // Whether the transaction, one of its outputs or what it spends was inserted.
    bool MatchesTransaction(const CTransaction& tx);

    // For filters that were read from a stranger.
    bool IsWithinSizeLimits() const { return vData.size() <= MAX_BYTES && nHashFuncs <= MAX_HASH_FUNCTIONS; }

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        SerializeMany(stream, vData, nHashFuncs, nTweak, nFlags);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        UnserializeMany(stream, vData, nHashFuncs, nTweak, nFlags);
        RecomputeEmptyFull();
    }

private:
    void RecomputeEmptyFull();
    size_t BitOf(uint32_t nHashFunction, std::span<const unsigned char> key) const;
    // Whether the script pushes something that was inserted.
    bool MatchesPush(const CScript& script) const;
    bool IsUpdatedBy(const CScript& script) const;

    std::vector<unsigned char> vData;
    bool isFull = true;   // every bit is set: everything matches. Also without bits.
    bool isEmpty = false; // no bit is set: nothing matches
    uint32_t nHashFuncs = 0;
    uint32_t nTweak = 0;
    uint8_t nFlags = UPDATE_NONE;
};
