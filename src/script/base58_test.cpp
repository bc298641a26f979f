/*
 * Checks the plain number conversion with known pairs, then white space, foreign characters,
 * length limits, the checksum and the order of payloads. Failing calls start from a value set
 * beforehand, which shows whether the output is kept, as DecodeBase58Text does, or cleared, as a
 * payload does.
 */
#include "foundation/encodings.h"
#include "script/base58.h"

#include <gtest/gtest.h>

using Bytes = std::vector<unsigned char>;

TEST(Base58, WritesAndReadsNumbersWithTheirLeadingZeros)
{
    const struct
    {
        const char* hex;
        const char* text;
    } cases[] = {
        {"", ""},
        {"00", "1"},
        {"39", "z"},
        {"3a", "21"},
        {"000001", "112"},
        {"ff", "5Q"},
        {"00070e151c232a31383f464d545b626970777e858c939aa1a8afb6bdc4cbd2d9e0e7eef5fc",
         "147DDyBqjbKQnD37oxwFSKs9GDPvc9z7zrjzUBCcVih9YXQHgF"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(EncodeBase58Text(ParseHexBytes(test.hex)), test.text);
        // Filled beforehand, to show that a success replaces the old content and does not append
        // to it.
        Bytes decoded{1, 2, 3};
        EXPECT_TRUE(DecodeBase58Text(test.text, decoded)) << test.text;
        EXPECT_EQ(HexEncode(decoded), test.hex) << test.text;
        EXPECT_EQ(DecodeBase58ToHex(test.text), test.hex);
    }
}

TEST(Base58, AllowsWhiteSpaceOnlyAroundTheText)
{
    Bytes decoded;
    EXPECT_TRUE(DecodeBase58Text(" \t\n\v\f\r1 \t\n\v\f\r", decoded));
    EXPECT_EQ(decoded, Bytes{0});
    EXPECT_TRUE(DecodeBase58Text("  ", decoded));
    EXPECT_TRUE(decoded.empty());
    // The four characters that the alphabet leaves out, a space inside, a sign, bytes above 0x7f,
    // which would be negative as a signed index, and a zero byte, for which the string needs its
    // length given.
    for (const std::string& text :
         {std::string("1 1"), std::string("0"), std::string("O"), std::string("I"), std::string("l"), std::string("a-"),
          std::string("\xc3\xa9"), std::string("a\0", 2)}) {
        decoded = {7};
        EXPECT_FALSE(DecodeBase58Text(text, decoded)) << text;
        EXPECT_EQ(decoded, Bytes{7});
        EXPECT_EQ(DecodeBase58ToHex(text), "");
    }
}

// The work is quadratic: a text of a megabyte in place of an address would keep the processor busy for minutes.
TEST(Base58, GivesUpOnAbsurdLengthsAtOnce)
{
    const std::string strAbsurd(1'000'000, 'z');
    Bytes decoded;
    // The limit is passed here because this function has none by default; the two calls below
    // bring their own.
    EXPECT_FALSE(DecodeBase58Text(strAbsurd, decoded, 100));
    EXPECT_EQ(DecodeBase58ToHex(strAbsurd), "");
    EXPECT_FALSE(CBase58Payload<Bytes>().SetBase58Text(strAbsurd));
}

TEST(Base58, RefusesAPayloadThatWasMistyped)
{
    const std::string strValid = "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTN";
    CBase58Payload<Bytes> payload;
    ASSERT_TRUE(payload.SetBase58Text(strValid));
    EXPECT_EQ(payload.ToBase58(), strValid);

    // The first three change or drop a character and the fourth ends in a character outside the
    // alphabet. "" and "111" give fewer than the four bytes of a checksum. The last has a true
    // checksum but no byte left for the prefix.
    for (const char* text : {"EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTM", "FJEuMT4hEECdDyCSnhFWpQwV3tJcQmStTN",
                             "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStT", "EJEuMT4hEECdDyCSnhFWpQwV3tJcQmStT0", "", "111",
                             "3QJmnh" /* a checksum of nothing */}) {
        ASSERT_TRUE(payload.SetBase58Text(strValid));
        EXPECT_FALSE(payload.SetBase58Text(text)) << text;
        EXPECT_EQ(payload, CBase58Payload<Bytes>()) << "something of the old payload was kept";
    }
}

TEST(Base58, OrdersPayloadsByPrefixThenData)
{
    const auto Payload = [](const Bytes& prefix, const Bytes& data) {
        CBase58Payload<Bytes> payload;
        payload.SetData(prefix, data);
        return payload;
    };
    // {9} before {9, 0} shows that the shorter comes first, 0x80 after 9 that bytes are unsigned,
    // and {1, 0} after {1} that the prefix decides before any data.
    const CBase58Payload<Bytes> ascending[] = {
        Payload({}, {9}),     Payload({1}, {9}),   Payload({1}, {9, 0}),
        Payload({1}, {0x80}), Payload({1, 0}, {}), Payload({0x80}, {}),
    };
    for (size_t i = 0; i < std::size(ascending); ++i)
        for (size_t j = 0; j < std::size(ascending); ++j)
            EXPECT_EQ(ascending[i].Compare(ascending[j]), i < j ? -1 : i > j) << i << ' ' << j;
}
