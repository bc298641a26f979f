/*
 * Sets and tests bits in a byte vector, at places that a seeded hash gives for each key. Inserting
 * and looking up share BitOf, so a key that was inserted is found again. Two flags, isFull and
 * isEmpty, answer for filters with all bits or none before any hashing; they are recomputed
 * whenever the bytes are replaced as a whole. Matching a transaction may itself insert outpoints,
 * so the order in which transactions are matched counts.
 */
#include "net/bloom_filter.h"

#include "hashing/murmur3.h"
#include "script/standard.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

std::span<const unsigned char> BytesOf(const COutPoint& outpoint)
{
    // The raw bytes are hashed, so padding or another layout would set bits that the other side
    // does not look for.
    static_assert(sizeof(COutPoint) == 36, "An outpoint lies in memory as it is written.");
    return {reinterpret_cast<const unsigned char*>(&outpoint), sizeof outpoint};
}

} // namespace

CPeerBloomFilter::CPeerBloomFilter(uint32_t nElements, double dFalsePositiveRate, uint32_t nTweakIn, uint8_t nFlagsIn)
    : nTweak(nTweakIn), nFlags(nFlagsIn)
{
    constexpr double ln2 = std::numbers::ln2;
    // For 1000 elements and a rate of 0.0001 this is 19,170 bits, cut to 2396 bytes. The next step
    // divides whole numbers, 19,168 / 1000 = 19, and 19 * ln 2 gives 13 hash functions.
    const double dBits = -1 / (ln2 * ln2) * nElements * std::log(dFalsePositiveRate);
    vData.resize(static_cast<size_t>(std::clamp(dBits, 0.0, 8.0 * MAX_BYTES)) / 8);
    nHashFuncs = static_cast<uint32_t>(std::min<double>(vData.size() * 8 / nElements * ln2, MAX_HASH_FUNCTIONS));
    RecomputeEmptyFull();
}

size_t CPeerBloomFilter::BitOf(uint32_t nHashFunction, std::span<const unsigned char> key) const
{
    // Without bytes this would divide by zero. Callers return on isFull first, which is set for an
    // empty vector.
    return Murmur3Hash(nHashFunction * 0xfba4c795 + nTweak, key) % (vData.size() * 8);
}

void CPeerBloomFilter::InsertKey(std::span<const unsigned char> key)
{
    if (isFull)
        return;
    for (uint32_t i = 0; i < nHashFuncs; ++i) {
        const size_t nBit = BitOf(i, key);
        vData[nBit / 8] |= 1 << nBit % 8;
    }
    // isFull may stay false though the last free bit was just set; lookups then find every bit and
    // still answer true.
    isEmpty = false;
}

void CPeerBloomFilter::InsertOutPoint(const COutPoint& outpoint)
{
    InsertKey(BytesOf(outpoint));
}

bool CPeerBloomFilter::ContainsKey(std::span<const unsigned char> key) const
{
    // Without bytes both flags are true, and full wins.
    if (isFull || isEmpty)
        return isFull;
    for (uint32_t i = 0; i < nHashFuncs; ++i) {
        const size_t nBit = BitOf(i, key);
        if ((vData[nBit / 8] >> nBit % 8 & 1) == 0)
            return false;
    }
    return true;
}

bool CPeerBloomFilter::ContainsOutPoint(const COutPoint& outpoint) const
{
    return ContainsKey(BytesOf(outpoint));
}

void CPeerBloomFilter::Clear()
{
    std::fill(vData.begin(), vData.end(), 0);
    RecomputeEmptyFull();
}

void CPeerBloomFilter::RecomputeEmptyFull()
{
    isFull = std::all_of(vData.begin(), vData.end(), [](unsigned char byte) { return byte == 0xff; });
    isEmpty = std::all_of(vData.begin(), vData.end(), [](unsigned char byte) { return byte == 0; });
}

bool CPeerBloomFilter::MatchesPush(const CScript& script) const
{
    size_t position = 0;
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    while (script.ReadOp(position, opcode, data))
        if (!data.empty() && ContainsKey(data))
            return true;
    return false;
}

bool CPeerBloomFilter::IsUpdatedBy(const CScript& script) const
{
    OutputScriptKind kind;
    ScriptSolutions solutions;
    switch (nFlags & UPDATE_MASK) {
    case UPDATE_ALL:
        return true;
    case UPDATE_PUBKEY_ONLY:
        // `kind` is read only after the template matched. The mode 3 belongs to no case and
        // updates nothing.
        return MatchScriptTemplate(script, kind, solutions) && (kind == OUTPUT_PUBKEY || kind == OUTPUT_MULTISIG);
    default:
        return false;
    }
}

bool CPeerBloomFilter::MatchesTransaction(const CTransaction& tx)
{
    if (isFull || isEmpty)
        return isFull;
    // No early return on a match: each output has to be seen, so that the filter learns those to
    // follow. Inputs teach it nothing and are skipped once something was found.
    bool fFound = ContainsHash(tx.GetHash());
    for (uint32_t i = 0; i < tx.vout.size(); ++i) {
        if (!MatchesPush(tx.vout[i].scriptPubKey))
            continue;
        fFound = true;
        if (IsUpdatedBy(tx.vout[i].scriptPubKey))
            InsertOutPoint(COutPoint(tx.GetHash(), i));
    }
    return fFound || std::any_of(tx.vin.begin(), tx.vin.end(), [this](const CTxIn& input) {
               return ContainsOutPoint(input.prevout) || MatchesPush(input.scriptSig);
           });
}
