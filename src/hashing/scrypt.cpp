#include "hashing/scrypt.h"

#include "foundation/assertion.h"
#include "foundation/secure_memory.h"
#include "hashing/pbkdf2.h"

#include <algorithm>
#include <bit>
#include <new>
#include <vector>

namespace {

// 64 bytes; on every machine that we run on, the words lie in memory as the function wants them.
struct Block
{
    uint32_t words[16];
};

using Blocks = std::vector<Block, CleansingAllocator<Block>>;

Block operator^(const Block& x, const Block& y)
{
    Block z;
    for (size_t i = 0; i < 16; ++i)
        z.words[i] = x.words[i] ^ y.words[i];
    return z;
}

void QuarterRound(uint32_t& a, uint32_t& b, uint32_t& c, uint32_t& d)
{
    b ^= std::rotl(a + d, 7);
    c ^= std::rotl(b + a, 9);
    d ^= std::rotl(c + b, 13);
    a ^= std::rotl(d + c, 18);
}

// The Salsa20 core with 8 rounds.
Block Salsa208(const Block& in)
{
    Block block = in;
    auto& x = block.words;
    for (int i = 0; i < 4; ++i) {
        QuarterRound(x[0], x[4], x[8], x[12]);
        QuarterRound(x[5], x[9], x[13], x[1]);
        QuarterRound(x[10], x[14], x[2], x[6]);
        QuarterRound(x[15], x[3], x[7], x[11]);
        QuarterRound(x[0], x[1], x[2], x[3]);
        QuarterRound(x[5], x[6], x[7], x[4]);
        QuarterRound(x[10], x[11], x[8], x[9]);
        QuarterRound(x[15], x[12], x[13], x[14]);
    }
    for (size_t i = 0; i < 16; ++i)
        x[i] += in.words[i];
    return block;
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

// Mixes the 2 * r blocks at `x` in place: fills the table with a chain of mixings, then goes on with entries
// that the data itself picks. `y` is room for as many blocks.
void MixThroughMemory(Block* x, Block* y, Blocks& table, uint32_t N, size_t r)
{
    const size_t nWidth = 2 * r;
    std::copy_n(x, nWidth, table.begin());
    for (size_t i = 1; i <= N; ++i) {
        const Block* last = &table[(i - 1) * nWidth];
        MixBlocks(i < N ? &table[i * nWidth] : x, r, [last](size_t k) { return last[k]; });
    }
    for (size_t i = 0; i < N; ++i) {
        const Block* picked = &table[(x[nWidth - 1].words[0] & (N - 1)) * nWidth];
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
    if (nWidth * N > PTRDIFF_MAX / sizeof(Block))
        throw std::bad_alloc();
    Blocks table(nWidth * N);
    Blocks scratch(nWidth);
    Blocks mixed(nWidth * p);
    const std::span mixedBytes(reinterpret_cast<unsigned char*>(mixed.data()), mixed.size() * sizeof(Block));

    Pbkdf2HmacSha256(password, salt, 1, mixedBytes);
    for (size_t i = 0; i < mixed.size(); i += nWidth)
        MixThroughMemory(&mixed[i], scratch.data(), table, N, r);
    Pbkdf2HmacSha256(password, mixedBytes, 1, out);
}
