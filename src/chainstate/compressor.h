#pragma once

#include "chaindata/transaction.h"
#include "foundation/serialize.h"

#include <array>
#include <cstdint>
#include <span>

// The compact form of outputs in the coins database and in undo files. What is stored lives for years: the bytes
// never change.

// Amounts mostly end in zeros. Up to nine of them become one digit.
uint64_t PackAmount(uint64_t n);
uint64_t UnpackAmount(uint64_t x);

// The usual scripts shrink to a number below `kSpecialScripts` and a hash or the x of a key. Any other script follows
// its length, which begins to count at `kSpecialScripts`.
inline constexpr uint32_t kSpecialScripts = 6;

struct CPackedScript
{
    std::array<unsigned char, 33> bytes;
    size_t nSize = 0; // 0 when the script is none of the usual ones
};
CPackedScript PackScript(const CScript& script);

// How many bytes follow the number of a usual script.
constexpr size_t SpecialSize(uint32_t nSpecial)
{
    return nSpecial < 2 ? 20 : nSpecial < kSpecialScripts ? 32 : 0;
}
// False, with the script unchanged, when the bytes are no x of a key.
bool UnpackScript(uint32_t nSpecial, std::span<const unsigned char> bytes, CScript& script);

// Wraps an output where it is written or read: stream << CCompressedTxOut(txout).
template<typename TxOut>
class CCompressedTxOut
{
public:
    explicit CCompressedTxOut(TxOut& txoutIn) : txout(txoutIn) {}

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        PutVarInt(stream, PackAmount(static_cast<uint64_t>(txout.nValue)));
        const CScript& script = txout.scriptPubKey;
        if (const CPackedScript packed = PackScript(script); packed.nSize > 0) {
            stream.write(packed.bytes.data(), packed.nSize);
            return;
        }
        PutVarInt(stream, static_cast<uint32_t>(script.size() + kSpecialScripts));
        if (!script.empty())
            stream.write(script.data(), script.size());
    }

    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        txout.nValue = static_cast<CAmount>(UnpackAmount(GetVarInt<uint64_t>(stream)));
        txout.scriptPubKey.clear();
        const auto nSize = GetVarInt<uint32_t>(stream);
        if (nSize >= kSpecialScripts) {
            serialize_detail::ReadBytes(stream, txout.scriptPubKey, nSize - kSpecialScripts);
            return;
        }
        std::array<unsigned char, 32> bytes;
        stream.read(bytes.data(), SpecialSize(nSize));
        if (!UnpackScript(nSize, bytes, txout.scriptPubKey))
            ThrowStreamFailure("a packed script holds no public key");
    }

private:
    TxOut& txout;
};
