#include "hashing/scrypt.h"

#include "foundation/assertion.h"
#include "foundation/secure_memory.h"
#include "hashing/byte_order.h"
#include "hashing/pbkdf2.h"

#include <algorithm>
#include <new>
#include <vector>

namespace {

typedef uint32_t Row __attribute__((vector_size(16)));

// 64 bytes, as a matrix of 4 by 4 words whose diagonals lie in the rows: so each step of the mixing function
// works on four words at once.
struct Block
{
    Row a, b, c, d;
};

constexpr size_t kBlockSize = sizeof(Block);
constexpr unsigned char kWordOrder[16] = {0, 5, 10, 15, 4, 9, 14, 3, 8, 13, 2, 7, 12, 1, 6, 11};

using Blocks = std::vector<Block, CleansingAllocator<Block>>;

void LoadBlock(Block& block, const unsigned char* p)
{
    uint32_t words[16];
    for (size_t i = 0; i < 16; ++i)
        words[i] = LoadWord<uint32_t, std::endian::little>(p + 4 * kWordOrder[i]);
    std::memcpy(&block, words, kBlockSize);
}

void StoreBlock(unsigned char* p, const Block& block)
{
    uint32_t words[16];
    std::memcpy(words, &block, kBlockSize);
    for (size_t i = 0; i < 16; ++i)
        StoreWord<std::endian::little>(p + 4 * kWordOrder[i], words[i]);
}

Block operator^(const Block& x, const Block& y)
{
    return {x.a ^ y.a, x.b ^ y.b, x.c ^ y.c, x.d ^ y.d};
}

Row RotateLeft(Row x, int n)
{
    return x << n | x >> (32 - n);
}

void QuarterRounds(Row& a, Row& b, Row& c, Row& d)
{
    b ^= RotateLeft(a + d, 7);
    c ^= RotateLeft(b + a, 9);
    d ^= RotateLeft(c + b, 13);
    a ^= RotateLeft(d + c, 18);
}

// The Salsa20 core with 8 rounds.
Block Salsa208(const Block& in)
{
    Block x = in;
    for (int i = 0; i < 4; ++i) {
        QuarterRounds(x.a, x.b, x.c, x.d); // the columns
        x.b = __builtin_shufflevector(x.b, x.b, 3, 0, 1, 2);
        x.c = __builtin_shufflevector(x.c, x.c, 2, 3, 0, 1);
        x.d = __builtin_shufflevector(x.d, x.d, 1, 2, 3, 0);
        QuarterRounds(x.a, x.d, x.c, x.b); // the rows
        x.b = __builtin_shufflevector(x.b, x.b, 1, 2, 3, 0);
        x.c = __builtin_shufflevector(x.c, x.c, 2, 3, 0, 1);
        x.d = __builtin_shufflevector(x.d, x.d, 3, 0, 1, 2);
    }
    return {x.a + in.a, x.b + in.b, x.c + in.c, x.d + in.d};
}

// Mixes the 2 * r blocks that `read` gives into `out`: the even ones to its first half, the odd ones to its second.
template<typename Read>
void MixBlocks(Block* out, size_t r, Read read)
{
    Block x = read(2 * r - 1);
    for (size_t i = 0; i < r; ++i) {
        out[i] = x = Salsa208(x ^ read(2 * i));
        out[r + i] = x = Salsa208(x ^ read(2 * i + 1));
    }
}

// Fills the table with a chain of mixings of `x`, then goes on mixing, with entries that the data itself picks.
void MixThroughMemory(Block* x, Block* y, Blocks& table, uint32_t N, size_t r)
{
    const size_t nWidth = 2 * r;
    std::copy_n(x, nWidth, table.begin());
    for (size_t i = 1; i <= N; ++i) {
        const Block* last = &table[(i - 1) * nWidth];
        MixBlocks(i < N ? &table[i * nWidth] : x, r, [last](size_t k) { return last[k]; });
    }
    for (size_t i = 0; i < N; ++i) {
        const Block* picked = &table[(x[nWidth - 1].a[0] & (N - 1)) * nWidth];
        MixBlocks(y, r, [x, picked](size_t k) { return x[k] ^ picked[k]; });
        std::swap(x, y); // N is even: the result ends where it began
    }
}

} // namespace

void ScryptDeriveKey(std::span<const unsigned char> password, std::span<const unsigned char> salt,
                     std::span<unsigned char> out, uint32_t N, uint32_t r, uint32_t p)
{
    ASSERT(N > 1 && (N & (N - 1)) == 0);
    ASSERT(r > 0 && p > 0 && uint64_t{r} * p < 1 << 30);
    const size_t nWidth = 2 * size_t{r};
    if (nWidth * N > PTRDIFF_MAX / kBlockSize)
        throw std::bad_alloc();
    Blocks table(nWidth * N);
    Blocks working(2 * nWidth);
    std::vector<unsigned char, CleansingAllocator<unsigned char>> seed(nWidth * kBlockSize * p);

    Pbkdf2HmacSha256(password, salt, 1, seed);
    for (size_t at = 0; at < seed.size(); at += nWidth * kBlockSize) {
        for (size_t i = 0; i < nWidth; ++i)
            LoadBlock(working[i], &seed[at + i * kBlockSize]);
        MixThroughMemory(&working[0], &working[nWidth], table, N, r);
        for (size_t i = 0; i < nWidth; ++i)
            StoreBlock(&seed[at + i * kBlockSize], working[i]);
    }
    Pbkdf2HmacSha256(password, seed, 1, out);
}
