#include "foundation/encodings.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<unsigned char>;

struct DecodingCase
{
    const char* text;
    std::string expected;
    bool invalid;
};

std::string AsText(const Bytes& bytes)
{
    return std::string(bytes.begin(), bytes.end());
}

} // namespace

TEST(Hex, ReadsWholeBytesUntilTheTextGoesWrong)
{
    const struct
    {
        const char* text;
        Bytes expected;
    } cases[] = {
        {" 12 34ab ", {0x12, 0x34, 0xab}},
        {"1 2", {}},
        {"123", {0x12}},
        {"12zz34", {0x12}},
        {"", {}},
        {"\t\nFf", {0xff}},
        {"123 45", {0x12}},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(ParseHexBytes(text), expected) << text;

    for (const char* text : {"", "abc", "0x12", "12 34"})
        EXPECT_FALSE(IsHexString(text)) << text;
    EXPECT_TRUE(IsHexString("0A0b"));
}

TEST(Hex, WritesEveryByte)
{
    const Bytes bytes = {0x00, 0xff, 0x10};
    EXPECT_EQ(HexEncode(bytes), "00ff10");
    EXPECT_EQ(HexEncode(bytes, true), "00 ff 10");
    EXPECT_EQ(HexEncode(Bytes(), true), "");
}

TEST(Base64, KeepsBytesOfEveryLength)
{
    const std::string texts[][2] = {{"", ""},
                                    {"f", "Zg=="},
                                    {"fo", "Zm8="},
                                    {"foo", "Zm9v"},
                                    {"foob", "Zm9vYg=="},
                                    {"\xff\xef\xbe", "/+++"},
                                    {"fooba", "Zm9vYmE="}};
    for (const auto& [plain, encoded] : texts) {
        EXPECT_EQ(EncodeBase64Text(plain), encoded);
        EXPECT_EQ(DecodeBase64Text(encoded), plain);
        EXPECT_TRUE(EncodeBase64SecureText(SecureString(plain)) == SecureString(encoded));
        EXPECT_TRUE(DecodeBase64SecureText(SecureString(encoded)) == SecureString(plain));
    }
}

TEST(Base64, TellsMalformedTexts)
{
    const DecodingCase cases[] = {
        {"Zh==", "f", true}, {"Zg=", "f", true},         {"Zg==Zm9v", "f", true}, {"Z", "", true},
        {"Zm9", "fo", true}, {"Zm9v!!!!", "foo", false}, {"Zg==\n", "f", false},  {"Zm9vZ-==", "foo", true},
    };
    for (const auto& [text, expected, fExpectedInvalid] : cases) {
        bool fInvalid = !fExpectedInvalid;
        EXPECT_EQ(AsText(DecodeBase64Text(text, &fInvalid)), expected) << text;
        EXPECT_EQ(fInvalid, fExpectedInvalid) << text;
    }
}

TEST(Base64, NeverDecodesHalfASecret)
{
    for (const char* text : {"Zm9vY", "Zh==", "Zm9v!!!!", "Zg==Zm9v", "===="})
        EXPECT_THROW(DecodeBase64SecureText(text), std::runtime_error) << text;
}

TEST(Base32, KeepsBytesOfEveryLength)
{
    const std::string texts[][2] = {{"", ""},
                                    {"f", "my======"},
                                    {"fo", "mzxq===="},
                                    {"foo", "mzxw6==="},
                                    {"foob", "mzxw6yq="},
                                    {"fooba", "mzxw6ytb"},
                                    {"foobar", "mzxw6ytboi======"}};
    for (const auto& [plain, encoded] : texts) {
        EXPECT_EQ(EncodeBase32Text(plain), encoded);
        EXPECT_EQ(DecodeBase32Text(encoded), plain);
    }
}

TEST(Base32, TellsMalformedTexts)
{
    const DecodingCase cases[] = {
        {"MZXW6===", "foo", false}, {"mzxw6==", "foo", true}, {"mz", "f", true},          {"m", "", true},
        {"mzx=====", "f", true},    {"mz======", "f", true},  {"mzxw6yt=", "foob", true}, {"my======my", "f", true},
    };
    for (const auto& [text, expected, fExpectedInvalid] : cases) {
        bool fInvalid = !fExpectedInvalid;
        EXPECT_EQ(AsText(DecodeBase32Text(text, &fInvalid)), expected) << text;
        EXPECT_EQ(fInvalid, fExpectedInvalid) << text;
    }
}
