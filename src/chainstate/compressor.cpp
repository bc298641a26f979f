/*
 * Turns amounts and common scripts into their short stored form and back. A script is compared
 * with fixed frames; on a match only the number of its kind and the hash or x coordinate are kept,
 * and unpacking puts the frame around them again. Numbers 0 and 1 stand for the two hashes, 2 and
 * 3 for compressed keys, 4 and 5 for full keys, where the low bit gives the parity of y.
 */
#include "chainstate/compressor.h"

#include "foundation/assertion.h"
#include "script/pubkey.h"

#include <algorithm>

namespace {

// A usual script: its one variable part, and the bytes around it.
struct ScriptFrame
{
    CScript begin;
    size_t nSize;
    CScript end;
};
const ScriptFrame kPayToKeyHash{{OP_DUP, OP_HASH160, 20}, 20, {OP_EQUALVERIFY, OP_CHECKSIG}};
const ScriptFrame kPayToScriptHash{{OP_HASH160, 20}, 20, {OP_EQUAL}};
const ScriptFrame kPayToCompressedKey{{33}, 33, {OP_CHECKSIG}};
const ScriptFrame kPayToFullKey{{65}, 65, {OP_CHECKSIG}};

// What the script has within the frame; empty when it does not fit.
std::span<const unsigned char> Match(const CScript& script, const ScriptFrame& frame)
{
    // The sizes are compared first, which keeps both comparisons below inside the script.
    if (script.size() != frame.begin.size() + frame.nSize + frame.end.size() ||
        !std::equal(frame.begin.begin(), frame.begin.end(), script.begin()) ||
        !std::equal(frame.end.begin(), frame.end.end(), script.end() - frame.end.size()))
        return {};
    return std::span(script).subspan(frame.begin.size(), frame.nSize);
}

void Fill(CScript& script, const ScriptFrame& frame, std::span<const unsigned char> within)
{
    script.clear();
    script.reserve(frame.begin.size() + frame.nSize + frame.end.size());
    script.insert(script.end(), frame.begin.begin(), frame.begin.end());
    // The reader passes a 32-byte buffer even for a 20-byte hash, so the frame decides how much is
    // taken.
    script.insert(script.end(), within.begin(), within.begin() + frame.nSize);
    script.insert(script.end(), frame.end.begin(), frame.end.end());
}

CPackedScript Packed(unsigned char nSpecial, std::span<const unsigned char> bytes)
{
    CPackedScript packed;
    packed.bytes[0] = nSpecial;
    std::copy(bytes.begin(), bytes.end(), packed.bytes.begin() + 1);
    packed.nSize = 1 + bytes.size();
    return packed;
}

} // namespace

uint64_t PackAmount(uint64_t n)
{
    if (n == 0)
        return 0;
    unsigned nZeros = 0;
    for (; nZeros < 9 && n % 10 == 0; ++nZeros)
        n /= 10;
    // After nine divisions n may still end in 0, so it is stored whole: 10'000'000'000 leaves 10
    // and gives 1 + 9 * 10 + 9 = 100.
    if (nZeros == 9)
        return 1 + (n - 1) * 10 + 9;
    // The last digit is none of the ten: nine values are enough.
    const uint64_t nLastDigit = n % 10;
    // 50 leaves 5 and one zero: 1 + (0 * 9 + 5 - 1) * 10 + 1 = 42.
    return 1 + (n / 10 * 9 + nLastDigit - 1) * 10 + nZeros;
}

uint64_t UnpackAmount(uint64_t x)
{
    if (x == 0)
        return 0;
    --x;
    const unsigned nZeros = x % 10;
    x /= 10;
    // 42 has become one zero and x = 4 here: 0 * 10 + 4 + 1 = 5, hence 50.
    uint64_t n = nZeros == 9 ? x + 1 : x / 9 * 10 + x % 9 + 1;
    for (unsigned i = 0; i < nZeros; ++i)
        n *= 10;
    return n;
}

CPackedScript PackScript(const CScript& script)
{
    if (const auto hash = Match(script, kPayToKeyHash); !hash.empty())
        return Packed(0, hash);
    if (const auto hash = Match(script, kPayToScriptHash); !hash.empty())
        return Packed(1, hash);
    // The first byte becomes the number of the kind, so only 2 and 3 may pass. The x needs no
    // check, as it comes back byte for byte.
    if (const auto key = Match(script, kPayToCompressedKey); !key.empty() && (key[0] == 2 || key[0] == 3))
        return Packed(key[0], key.subspan(1));
    // Of a full key only the parity of y is kept, so it must be on the curve to come back.
    if (const auto key = Match(script, kPayToFullKey); !key.empty() && key[0] == 4 && CPubKey(key).IsValidPoint())
        return Packed(4 | (key[64] & 1), key.subspan(1, 32));
    return {};
}

bool UnpackScript(uint32_t nSpecial, std::span<const unsigned char> bytes, CScript& script)
{
    if (nSpecial >= kSpecialScripts)
        return false;
    if (nSpecial < 2) {
        Fill(script, nSpecial == 0 ? kPayToKeyHash : kPayToScriptHash, bytes);
        return true;
    }
    std::array<unsigned char, CPubKey::COMPRESSED_PUBLIC_KEY_SIZE> compressed;
    // 4 and 5 become 2 and 3, the prefixes from which the full key is worked out.
    compressed[0] = 2 | (nSpecial & 1);
    std::copy_n(bytes.begin(), 32, compressed.begin() + 1);
    if (nSpecial < 4) {
        Fill(script, kPayToCompressedKey, compressed);
        return true;
    }
    CPubKey key(compressed);
    if (!key.ToUncompressed())
        return false;
    ASSERT(key.size() == CPubKey::PUBLIC_KEY_SIZE);
    Fill(script, kPayToFullKey, {key.data(), key.size()});
    return true;
}
