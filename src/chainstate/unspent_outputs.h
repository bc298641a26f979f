#pragma once

#include "chaindata/transaction.h"
#include "chainstate/compressor.h"
#include "foundation/assertion.h"

#include <bit>
#include <cstdint>
#include <vector>

// An output that was spent, with all that is needed to bring it back.
struct CSpentOutputUndo
{
    CTxOut txout;

    // Of its transaction. Set only when this was its last unspent output: as long as others are left, their record
    // tells.
    bool fFromCoinBase = false;
    bool fFromCoinStake = false;
    int32_t nHeight = 0;
    int32_t nVersion = 0;

    bool operator==(const CSpentOutputUndo&) const = default;

    // The record of the undo files: the height with two flags; the version, when there is a height; the output.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        PutVarInt(stream,
                  static_cast<uint32_t>(nHeight) << 2 | uint32_t{fFromCoinBase} << 1 | uint32_t{fFromCoinStake});
        if (nHeight != 0)
            PutVarInt(stream, nVersion);
        ::Serialize(stream, CCompressedTxOut(txout));
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        const auto nCode = GetVarInt<uint32_t>(stream);
        nHeight = static_cast<int32_t>(nCode >> 2);
        fFromCoinBase = nCode & 2;
        fFromCoinStake = nCode & 1;
        nVersion = nHeight != 0 ? GetVarInt<int32_t>(stream) : 0;
        ::Unserialize(stream, CCompressedTxOut(txout));
    }
};

// What is still unspent of one transaction. Without any output it is "pruned".
class CUnspentOutputs
{
public:
    std::vector<CTxOut> vout; // by index; spent ones are null
    int32_t nHeight = 0;
    int32_t nVersion = 0;
    bool fFromCoinBase = false;
    bool fFromCoinStake = false;

    CUnspentOutputs() = default;
    // All outputs of the transaction, except those that nobody can ever spend.
    CUnspentOutputs(const CTransaction& tx, int32_t nHeightIn);

    // False, with nothing changed, when there is no such unspent output.
    bool SpendOutput(const COutPoint& out, CSpentOutputUndo& undo);
    bool SpendIndex(uint32_t n);

    bool IsAvailable(uint32_t n) const { return n < vout.size() && !vout[n].IsNull(); }
    bool IsPruned() const;

    // What the outputs and their scripts take from the heap.
    size_t HeapBytes() const;

    // Whoever nulls outputs by hand ends with this.
    void DropTrailingNulls();

    // The outputs from the third on have a bit each in a mask. Adds the bytes up to the last that is not zero, and the
    // number of bytes that are not zero.
    void MaskSize(uint32_t& nBytes, uint32_t& nNonzero) const;

    // The record of the coins database: version; a code of two flags, the first two outputs, and how many bytes of the
    // mask are not zero; the mask; the unspent outputs; height. A pruned record has no such form.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        const bool fFirst = IsAvailable(0);
        const bool fSecond = IsAvailable(1);
        uint32_t nMaskBytes = 0, nMaskCode = 0;
        MaskSize(nMaskBytes, nMaskCode);
        ASSERT(fFirst || fSecond || nMaskCode);

        const bool fOneMore = !fFirst && !fSecond; // there must be one then, so it is not counted
        PutVarInt(stream, nVersion);
        PutVarInt(stream, uint32_t{fFromCoinBase} | uint32_t{fFromCoinStake} << 1 | uint32_t{fFirst} << 2 |
                              uint32_t{fSecond} << 3 | (nMaskCode - fOneMore) << 4);
        for (uint32_t i = 0; i < nMaskBytes; ++i)
            ::Serialize(stream, MaskByte(i));
        for (const CTxOut& txout : vout)
            if (!txout.IsNull())
                ::Serialize(stream, CCompressedTxOut(txout));
        PutVarInt(stream, nHeight);
    }

    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        nVersion = GetVarInt<int32_t>(stream);
        const auto nCode = GetVarInt<uint32_t>(stream);
        fFromCoinBase = nCode & 1;
        fFromCoinStake = nCode & 2;
        const uint32_t nFirstTwo = nCode >> 2 & 3;

        std::vector<unsigned char> mask;
        for (uint32_t nNonzero = (nCode >> 4) + (nFirstTwo == 0); nNonzero > 0; nNonzero -= mask.back() != 0)
            ::Unserialize(stream, mask.emplace_back());

        vout.clear();
        vout.resize(mask.empty() ? std::bit_width(nFirstTwo) : 8 * mask.size() - 6 + std::bit_width(mask.back()));
        for (size_t i = 0; i < vout.size(); ++i)
            if ((i < 2 ? nFirstTwo >> i : mask[(i - 2) / 8] >> (i - 2) % 8) & 1)
                ::Unserialize(stream, CCompressedTxOut(vout[i]));
        nHeight = GetVarInt<int32_t>(stream);
        DropTrailingNulls();
    }

    bool operator==(const CUnspentOutputs&) const = default;

private:
    unsigned char MaskByte(size_t i) const;
};
