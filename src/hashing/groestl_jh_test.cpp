#include "hashing/groestl.h"
#include "hashing/groestl_forms.h"
#include "hashing/jh.h"
#include "hashing/jh_forms.h"
#include "hashing/sweep_for_tests.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <random>

namespace {

using Bytes = std::vector<unsigned char>;
using Digest512 = std::array<unsigned char, 64>;

Bytes RandomBytes(size_t length)
{
    static std::mt19937 random;
    Bytes bytes(length);
    std::ranges::generate(bytes, [] { return static_cast<unsigned char>(random()); });
    return bytes;
}

template<typename Family, typename Form>
void HashWith(const Form& form, const unsigned char* data, size_t length, unsigned char* destination)
{
    typename Family::Context ctx;
    Family::Init(ctx);
    ctx.form = &form;
    Family::Update(ctx, data, length);
    Family::Close(ctx, destination);
}

template<typename Family, typename Form>
void ExpectSweep(std::span<const Form> forms, size_t nDigestSize, const char* expected)
{
    for (const Form& form : forms) {
        if (!form.fUsable)
            continue;
        const auto hash = [&form](auto... arguments) { HashWith<Family>(form, arguments...); };
        EXPECT_EQ(SweepDigest(nDigestSize, hash), expected) << nDigestSize << " bytes, " << form.name;
    }
}

template<typename Family, typename Form>
void ExpectSameDigests(std::span<const Form> forms)
{
    for (size_t length = 0; length <= 400; ++length) {
        const Bytes message = RandomBytes(length);
        Digest512 expected, digest;
        HashWith<Family>(forms.back(), message.data(), length, expected.data());
        for (const Form& form : forms) {
            if (!form.fUsable)
                continue;
            HashWith<Family>(form, message.data(), length, digest.data());
            ASSERT_EQ(digest, expected) << length << " bytes, " << form.name;
        }
    }
}

// One context takes the same message again and again, in pieces of every size.
template<typename Family>
void ExpectSameDigestFromPieces()
{
    const Bytes message = RandomBytes(300);
    typename Family::Context ctx;
    Family::Init(ctx);
    Digest512 whole{}, digest{};
    Family::Update(ctx, message.data(), message.size());
    Family::Close(ctx, whole.data());
    for (size_t nPiece = 1; nPiece < message.size(); ++nPiece) {
        for (size_t nAt = 0; nAt < message.size(); nAt += nPiece)
            Family::Update(ctx, message.data() + nAt, std::min(nPiece, message.size() - nAt));
        Family::Close(ctx, digest.data());
        ASSERT_EQ(digest, whole) << "pieces of " << nPiece;
    }
}

template<typename Family>
void ExpectSameDigestInOneStep(void (&hash64)(const unsigned char*, unsigned char*))
{
    const Bytes message = RandomBytes(64);
    typename Family::Context ctx;
    Family::Init(ctx);
    Digest512 expected, digest;
    Family::Update(ctx, message.data(), message.size());
    Family::Close(ctx, expected.data());
    std::ranges::copy(message, digest.begin());
    hash64(digest.data(), digest.data());
    EXPECT_EQ(digest, expected);
}

} // namespace

TEST(GroestlAndJh, MatchThePublishedFunctionsAtEveryLengthInEveryForm)
{
    ExpectSweep<Groestl<224>>(GroestlForms<8>(), 28, "4cac8982f82bfb45");
    ExpectSweep<Groestl<256>>(GroestlForms<8>(), 32, "c2f5a8c0d8890dcf");
    ExpectSweep<Groestl<384>>(GroestlForms<16>(), 48, "2239309f7f4a1ec3");
    ExpectSweep<Groestl<512>>(GroestlForms<16>(), 64, "be5183b059545aeb");
    ExpectSweep<Jh<224>>(JhForms(), 28, "d6fadb9531178dad");
    ExpectSweep<Jh<256>>(JhForms(), 32, "7432d44fbcb5b914");
    ExpectSweep<Jh<384>>(JhForms(), 48, "40b1b3ea586a000e");
    ExpectSweep<Jh<512>>(JhForms(), 64, "ed6b7f65f17a27cb");
}

TEST(GroestlAndJh, DoNotDependOnTheProcessor)
{
    ExpectSameDigests<Groestl<512>>(GroestlForms<16>());
    ExpectSameDigests<Jh<512>>(JhForms());
}

TEST(GroestlAndJh, DoNotDependOnHowTheMessageArrives)
{
    ExpectSameDigestFromPieces<Groestl<256>>();
    ExpectSameDigestFromPieces<Groestl<512>>();
    ExpectSameDigestFromPieces<Jh<512>>();
    ExpectSameDigestInOneStep<Groestl<512>>(Groestl512Hash64);
    ExpectSameDigestInOneStep<Jh<512>>(Jh512Hash64);
}

// The message is the three bits 101; the rest of `lastByte` must not count.
TEST(GroestlAndJh, PadAfterTheLastBitOfTheMessage)
{
    Digest512 digest;

    GroestlBigContext groestl;
    Groestl512Init(groestl);
    uint64_t h[16];
    std::ranges::copy(groestl.chainValue, h);
    std::array<unsigned char, 128> block{0b1011'0000};
    block.back() = 1; // block in all
    groestl.form->Compress(h, block.data());
    groestl.form->Finish(h);
    Groestl512CloseBits(groestl, 0b1010'1111, 3, digest.data());
    EXPECT_EQ(std::memcmp(digest.data(), h + 8, 64), 0);

    JhContext jh;
    Jh512Init(jh);
    unsigned char value[128];
    std::ranges::copy(jh.chainValue, value);
    std::array<unsigned char, 128> blocks{0b1011'0000};
    blocks.back() = 3; // bits of the message
    jh.form->Compress(value, blocks.data(), 2);
    Jh512CloseBits(jh, 0b1010'1111, 3, digest.data());
    EXPECT_EQ(std::memcmp(digest.data(), value + 64, 64), 0);
}
