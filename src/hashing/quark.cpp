/*
 * Carries one 64-byte digest through the chain in place. HashInput is the one step that sees the
 * message and its length; the later ones take 64 bytes. Three choices make eight possible paths.
 */
#include "hashing/quark.h"

#include "hashing/blake.h"
#include "hashing/bmw.h"
#include "hashing/groestl.h"
#include "hashing/jh.h"
#include "hashing/keccak.h"
#include "hashing/skein.h"

namespace {

void HashInput(const unsigned char* begin, const unsigned char* end, unsigned char* digest)
{
    if (end - begin == 80) {
        Blake512Hash80(begin, digest);
        return;
    }
    BlakeBigContext ctx;
    Blake512Init(ctx);
    Blake512Update(ctx, begin, static_cast<size_t>(end - begin));
    Blake512Close(ctx, digest);
}

} // namespace

uint256 QuarkPowHash(const unsigned char* begin, const unsigned char* end)
{
    unsigned char digest[64];
    // Input and output are the same array, so a function used here must have read its input before
    // it writes over it.
    const auto next = [&digest](auto& hash) { hash(digest, digest); };
    // One bit of a digest chooses what hashes it.
    const auto choose = [&](auto& hashIfSet, auto& hashIfClear) { next(digest[0] & 8 ? hashIfSet : hashIfClear); };

    HashInput(begin, end, digest);
    next(Bmw512Hash64);
    choose(Groestl512Hash64, Skein512Hash64);
    next(Groestl512Hash64);
    next(Jh512Hash64);
    choose(Blake512Hash64, Bmw512Hash64);
    next(Keccak512Hash64);
    next(Skein512Hash64);
    choose(Keccak512Hash64, Jh512Hash64);
    // The first half of the last digest is the result.
    return uint256({digest, uint256::SIZE});
}
