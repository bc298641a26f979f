/*
 * Keeps the unspent outputs of one transaction by index, with null in the place of those that are
 * gone. Building and spending both end by dropping the nulls at the end, so an empty vector means
 * that nothing is left. The mask functions supply the bits that the serialized record uses.
 */
#include "chainstate/unspent_outputs.h"

#include <algorithm>
#include <utility>

CUnspentOutputs::CUnspentOutputs(const CTransaction& tx, int32_t nHeightIn)
    : vout(tx.vout),
      nHeight(nHeightIn),
      nVersion(tx.nVersion),
      fFromCoinBase(tx.IsCoinbaseTx()),
      fFromCoinStake(tx.IsStakeTx())
{
    // Nulls them instead of erasing, so that the outputs behind keep their indexes.
    for (CTxOut& txout : vout)
        if (!txout.scriptPubKey.empty() && txout.scriptPubKey[0] == OP_RETURN)
            txout.SetNull();
    DropTrailingNulls();
}

bool CUnspentOutputs::SpendOutput(const COutPoint& out, CSpentOutputUndo& undo)
{
    if (!IsAvailable(out.n))
        return false;
    // Also resets the other fields of the undo, which may have been used before.
    undo = {std::exchange(vout[out.n], CTxOut())};
    // Must come before the test for empty, which would otherwise miss the last spending.
    DropTrailingNulls();
    if (vout.empty()) {
        undo.fFromCoinBase = fFromCoinBase;
        undo.fFromCoinStake = fFromCoinStake;
        undo.nHeight = nHeight;
        undo.nVersion = nVersion;
    }
    return true;
}

bool CUnspentOutputs::SpendIndex(uint32_t n)
{
    CSpentOutputUndo unused;
    return SpendOutput(COutPoint(uint256(), n), unused);
}

bool CUnspentOutputs::IsPruned() const
{
    return std::all_of(vout.begin(), vout.end(), [](const CTxOut& txout) { return txout.IsNull(); });
}

size_t CUnspentOutputs::HeapBytes() const
{
    constexpr size_t kOverhead = 16; // of each piece of memory
    size_t nBytes = vout.capacity() > 0 ? vout.capacity() * sizeof(CTxOut) + kOverhead : 0;
    for (const CTxOut& txout : vout)
        if (const size_t nScriptBytes = txout.scriptPubKey.HeapBytes(); nScriptBytes > 0)
            nBytes += nScriptBytes + kOverhead;
    return nBytes;
}

void CUnspentOutputs::DropTrailingNulls()
{
    while (!vout.empty() && vout.back().IsNull())
        vout.pop_back();
    // pop_back keeps the capacity; this asks to give the memory back.
    if (vout.empty())
        vout.shrink_to_fit();
}

void CUnspentOutputs::MaskSize(uint32_t& nBytes, uint32_t& nNonzero) const
{
    uint32_t nLastUsed = 0;
    // An output vector of 21 needs three bytes: 2, 10 and 18 are below 21, 26 is not.
    for (uint32_t i = 0; 2 + 8 * size_t{i} < vout.size(); ++i) {
        if (MaskByte(i) == 0)
            continue;
        nLastUsed = i + 1;
        ++nNonzero;
    }
    nBytes += nLastUsed;
}

unsigned char CUnspentOutputs::MaskByte(size_t i) const
{
    unsigned char byte = 0;
    // Output 20 is bit 2 of byte 2. Indexes past the end give 0.
    for (size_t bit = 0; bit < 8; ++bit)
        byte |= IsAvailable(2 + 8 * i + bit) << bit;
    return byte;
}
