/*
 * Pins down the bytes that go over the wire and the limits of what is accepted. Whole messages,
 * headers, inventory names and peer addresses are each compared with fixed expectations, so a
 * change of layout shows up here. The fixture selects the main network first, because headers copy
 * their start bytes from the selected parameters.
 */
#include "chaindata/chain_params.h"
#include "foundation/version.h"
#include "net/message.h"
#include "net/peer_address.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

class Messages : public testing::Test
{
protected:
    Messages() { SelectNetworkParams(NET_MAIN); }
};

TEST_F(Messages, HaveAHeaderThatOthersCanRead)
{
    CMessageWriter writer("ping", PROTOCOL_VERSION);
    ::Serialize(writer, uint64_t{0x0102030405060708});
    const std::vector<unsigned char> message = std::move(writer).Finish();
    const auto& start = Params().GetMessageStart();
    // The size field holds 8, lowest byte first, for the one 64-bit value. It does not count the
    // header.
    EXPECT_EQ(HexEncode(message), HexEncode(start) + "70696e670000000000000000"
                                                     "08000000"
                                                     "3b5a7513"
                                                     "0807060504030201");
    // The checksum of nothing, which every "verack" has.
    EXPECT_EQ(MessageChecksum({}), 0xe2e0f65dU);
}

TEST_F(Messages, AreRefusedForTheirHeader)
{
    using namespace std::string_view_literals;
    const auto IsValid = [](std::string_view command, uint32_t nSize) {
        return CMessageHeader(command, nSize).IsValid();
    };
    // A default header still has the size 0xffffffff, which is above MAX_SIZE.
    EXPECT_FALSE(CMessageHeader().IsValid());
    for (const auto command : {""sv, "tx"sv, "twelve chars"sv, "cut after twelve"sv, " ~"sv})
        EXPECT_TRUE(IsValid(command, 0)) << command;
    // The sv suffix keeps embedded zeros: the first command has three characters, where a plain C
    // string would end after the "a".
    for (const auto command : {"a\0b"sv, "\0\0\0\0\0\0\0\0\0\0\0x"sv, "\x7f"sv, "\x1f"sv, "\xc3\xa4"sv})
        EXPECT_FALSE(IsValid(command, 0)) << command;
    // The limit itself is allowed; one byte more is not.
    EXPECT_TRUE(IsValid("block", 0x02000000));
    EXPECT_FALSE(IsValid("block", 0x02000001));
    EXPECT_EQ(CMessageHeader("twelve chars", 0).CommandText(), "twelve chars");

    CMessageHeader foreign("tx", 0);
    // One flipped bit in the start bytes is enough to make the header foreign.
    foreign.pchStart[3] ^= 1;
    EXPECT_FALSE(foreign.IsValid());
}

TEST_F(Messages, NameObjects)
{
    const uint256 hash("12");
    // The rows sit at the edges of the ranges: 15 is the last type with a name and 18 the last
    // known one. 19 is unknown yet still counts as masternode layer, since that check has no upper
    // bound.
    const struct
    {
        int32_t nType;
        const char* name;
        bool fKnown, fMasternodeLayer;
    } cases[] = {
        {-1, "UNKNOWN", false, false},    {0, "UNKNOWN", false, false}, {1, "tx", true, false},
        {5, "tx lock vote", true, false}, {6, "spork", true, true},     {15, "mn ping", true, true},
        {16, "UNKNOWN", true, true},      {18, "UNKNOWN", true, true},  {19, "UNKNOWN", false, true},
    };
    for (const auto& [nType, name, fKnown, fMasternodeLayer] : cases) {
        const CInv inv(nType, hash);
        EXPECT_EQ(inv.ToString(), name + std::string(" ") + hash.ToText());
        EXPECT_EQ(inv.HasKnownType(), fKnown) << nType;
        EXPECT_EQ(inv.IsMasternodeLayerType(), fMasternodeLayer) << nType;
    }
    EXPECT_EQ(CInv("mn ping", hash), CInv(15, hash));
    EXPECT_EQ(CInv("ERROR", hash).type, 0);
    // First by type, then by hash as a number.
    EXPECT_LT(CInv(-1, hash), CInv(0, uint256()));
    // The lower type comes first although its hash is the larger one.
    EXPECT_LT(CInv(7, uint256(2)), CInv(8, uint256(1)));
    // As numbers 0xff is 255 and 0x0100 is 256; compared as text, the order would be the other way
    // round.
    EXPECT_LT(CInv(7, uint256("ff")), CInv(7, uint256("0100")));
}

TEST_F(Messages, GiveAddressesATimeOnlyAfterTheHandshake)
{
    const CPeerAddress address(CNetworkEndpoint("1.2.3.4:258"), 5);
    // An IPv4 address takes the 16 bytes of an IPv6 one, with ffff before its own four. Port 258
    // is 0x0102 and goes high byte first.
    const std::string strEndpoint = "00000000000000000000ffff010203040102";
    const auto Hex = [&](int nType, int nVersion) {
        CDataStream stream(nType, nVersion);
        stream << address;
        const std::string hex = HexEncode(stream.begin(), stream.end());
        CPeerAddress copy;
        stream >> copy;
        EXPECT_EQ(copy, address);
        EXPECT_EQ(copy.nServices, 5U);
        EXPECT_TRUE(stream.empty());
        return hex;
    };
    EXPECT_EQ(Hex(STREAM_NETWORK, 209), "0500000000000000" + strEndpoint);
    EXPECT_EQ(Hex(STREAM_NETWORK, PROTOCOL_VERSION), "00e1f505"
                                                     "0500000000000000" +
                                                         strEndpoint);
    // The same version as above, but data to be hashed leaves out the time.
    EXPECT_EQ(Hex(STREAM_HASH, PROTOCOL_VERSION), "0500000000000000" + strEndpoint);
    // On disk the version itself comes first: 258 becomes 02010000, lowest byte first.
    EXPECT_EQ(Hex(STREAM_DISK, 258), "02010000"
                                     "00e1f505"
                                     "0500000000000000" +
                                         strEndpoint);
}
