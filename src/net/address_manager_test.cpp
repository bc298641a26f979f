/*
 * Tests the address book alone and together with its file. The clock stands at kNow, so ages and
 * penalties can be checked to the second, while choices stay random and are checked by bounds or
 * by many draws. Whole books are compared by the bytes they write, which cover the key, the
 * entries and their buckets. The tests of the file add a directory of their own and choose a
 * network first, since a file is refused on another one.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "net/address_manager.h"
#include "net/peers_file.h"
#include "support/data_directory.h"
#include "support/full_disk.h"

#include <gtest/gtest.h>

#include <set>

namespace {

constexpr int64_t kNow = 1'600'000'000;

const CNetworkAddress kSource("251.8.9.10");

// The port is 9999 unless the text names one. Seen an hour ago by default, which is recent enough
// to be useful.
CPeerAddress Peer(const std::string& text, int64_t nTime = kNow - 3600)
{
    CPeerAddress address{CNetworkEndpoint(text, 9999)};
    address.nTime = static_cast<uint32_t>(nTime);
    return address;
}

// The n-th of many addresses in different groups.
CPeerAddress NthPeer(int n)
{
    // For n = 20 this is 3.2.0.7. The first two numbers start again after 2250: n = 2250 gives
    // 1.0.1.7.
    return Peer(std::to_string(1 + n % 9) + "." + std::to_string(n / 9 % 250) + "." + std::to_string(n / 2250) + ".7");
}

class AddressManager : public testing::Test
{
protected:
    AddressManager() { SetMockTime(kNow); }
    // The mock time outlives the fixture, so it is taken back for the tests that follow.
    ~AddressManager() { SetMockTime(0); }

    void Fill(int nCount)
    {
        // The sources differ too, or the limit for a single source would keep addresses out.
        for (int i = 0; i < nCount; ++i)
            manager.AddAddress(NthPeer(i), NthPeer(i * 7));
    }

    static std::string Written(const CAddressManager& book)
    {
        CDataStream stream(STREAM_DISK, 1);
        book.WriteTo(stream);
        return stream.str();
    }

    CAddressManager manager;
};

TEST_F(AddressManager, OffersNothingWhenEmpty)
{
    EXPECT_FALSE(manager.SelectForConnection().IsValid());
    EXPECT_TRUE(manager.SampleForGetAddr().empty());
}

TEST_F(AddressManager, TakesEachRoutableAddressOnce)
{
    EXPECT_FALSE(manager.AddAddress(Peer("10.0.0.1"), kSource));
    EXPECT_TRUE(manager.AddAddress(Peer("8.8.8.8"), kSource));
    EXPECT_FALSE(manager.AddAddress(Peer("8.8.8.8"), kSource));
    EXPECT_FALSE(manager.AddAddress(Peer("8.8.8.8:1"), kSource)) << "the port makes no other address";
    EXPECT_EQ(manager.size(), 1U);
    EXPECT_EQ(manager.SelectForConnection(), CNetworkEndpoint("8.8.8.8:9999"));
}

TEST_F(AddressManager, BelievesLaterSightingsLessThePenalty)
{
    const auto timeAfter = [&](int64_t nTime, int64_t nPenalty) {
        manager.AddAddress(Peer("8.8.8.8", nTime), kSource, nPenalty);
        return int64_t{manager.SelectForConnection().nTime};
    };
    // The penalty is taken off first: 100000 + 7200 = 107200 seconds ago.
    EXPECT_EQ(timeAfter(kNow - 100'000, 7200), kNow - 107'200);
    EXPECT_EQ(timeAfter(kNow - 200'000, 0), kNow - 107'200) << "older";
    // This is 17200 seconds newer than what is stored, less than the 86400 of a day. The next one,
    // at 8200 seconds ago, is 99000 newer and counts.
    EXPECT_EQ(timeAfter(kNow - 90'000, 0), kNow - 107'200) << "not a day newer";
    EXPECT_EQ(timeAfter(kNow - 1000, 7200), kNow - 8200);
    // 100 - 7200 is below zero and must not wrap around to a late time in the unsigned nTime.
    EXPECT_EQ(timeAfter(100, 7200), kNow - 8200);
}

TEST_F(AddressManager, RemembersHowConnectionsWent)
{
    Fill(2);
    const CPeerAddress good = NthPeer(0);
    manager.MarkGood(CNetworkEndpoint(good, 1)); // another port
    for (int i = 0; i < 20; ++i)
        manager.MarkAttempt(NthPeer(1));
    manager.MarkGood(good);
    SetMockTime(kNow + 7200);
    manager.MarkConnected(good);

    std::map<CNetworkEndpoint, int> chosen;
    // With half of the draws for each table, 200 draws that all miss one of the two are
    // practically impossible.
    for (int i = 0; i < 200; ++i)
        ++chosen[manager.SelectForConnection()];
    EXPECT_GT(chosen[good], 0);
    EXPECT_GT(chosen[NthPeer(1)], 0) << "half of the choices are new addresses, however bad";

    // Starts with an address that is not valid, so the loop draws at least once. The time it then
    // finds can only come from MarkConnected, as the clock was moved just before.
    CPeerAddress selected;
    while (selected != good)
        selected = manager.SelectForConnection();
    EXPECT_EQ(int64_t{selected.nTime}, kNow + 7200);
}

TEST_F(AddressManager, JudgesEntriesByTheirPast)
{
    // Takes ages in seconds. For the last try and the last success 0 means never, and an age of
    // kNow gives nTime 0.
    const auto isUseless = [](int64_t nAge, int64_t nLastTryAge, int64_t nLastGoodAge, int nAttempts) {
        CAddressEntry entry;
        entry.nTime = static_cast<uint32_t>(kNow - nAge);
        entry.nLastTry = nLastTryAge ? kNow - nLastTryAge : 0;
        entry.nLastGood = nLastGoodAge ? kNow - nLastGoodAge : 0;
        entry.nAttempts = nAttempts;
        return entry.IsUseless(kNow);
    };
    EXPECT_FALSE(isUseless(3600, 0, 0, 0));
    // Would be useless for its nTime of 0, but a try 30 seconds ago protects it.
    EXPECT_FALSE(isUseless(kNow, 30, 0, 10)) << "being tried";
    EXPECT_TRUE(isUseless(kNow, 0, 0, 0)) << "never seen";
    EXPECT_TRUE(isUseless(-601, 0, 0, 0)) << "seen in the future";
    // 30 days are 2592000 seconds, so this is one second more.
    EXPECT_TRUE(isUseless(2592001, 0, 0, 0)) << "not seen for a month";
    EXPECT_FALSE(isUseless(3600, 100, 0, 2));
    EXPECT_TRUE(isUseless(3600, 100, 0, 3)) << "never reached";
    // Exactly 7 days, which still counts as reached within the week. The next line is one second
    // past it.
    EXPECT_FALSE(isUseless(3600, 100, 604800, 10));
    EXPECT_TRUE(isUseless(3600, 100, 604801, 10)) << "not reached for a week";
}

TEST_F(AddressManager, GivesAwayAShareOfWhatIsUseful)
{
    Fill(10);
    // 23 percent of 10 is 2.3, rounded down.
    EXPECT_EQ(manager.SampleForGetAddr().size(), 2U);
    Fill(1000);
    // Three failures without any success make these 900 useless, and the tries are 100 seconds old
    // so that they no longer count as under way. Of the 1000 at most 100 are left to give away.
    for (int i = 0; i < 900; ++i) {
        for (int nTry = 0; nTry < 3; ++nTry)
            manager.MarkAttempt(NthPeer(i), kNow - 100);
    }
    std::set<CNetworkAddress> sample;
    for (const CPeerAddress& address : manager.SampleForGetAddr())
        EXPECT_TRUE(sample.insert(address).second) << "twice";
    EXPECT_GT(sample.size(), 0U);
    EXPECT_LE(sample.size(), 100U) << "the others could never be reached";
}

TEST_F(AddressManager, GivesOneSourceASmallPartOfTheBook)
{
    for (int i = 0; i < 20000; ++i)
        manager.AddAddress(NthPeer(i), kSource);
    // One source reaches at most 64 buckets of 64 slots, 4096 of the 65536 in the 1024 buckets.
    // The lower bound shows that it is not shut out either.
    EXPECT_LE(manager.size(), 64U * 64U);
    EXPECT_GT(manager.size(), 1000U);
}

TEST_F(AddressManager, KeepsItsOrderWhateverHappens)
{
    // Crowds the tried table, so that addresses move back and forth.
    for (int i = 0; i < 30000; ++i) {
        manager.AddAddress(NthPeer(i), NthPeer(i * 31));
        if (i % 2 == 0)
            manager.MarkGood(NthPeer(i));
    }
    CAddressManager copy;
    CDataStream stream(STREAM_DISK, 1);
    manager.WriteTo(stream);
    copy.ReadFrom(stream);
    // Nothing left over means that reading consumed exactly what writing produced. Equal bytes
    // then show that no entry lost its place on the way.
    EXPECT_TRUE(stream.empty());
    EXPECT_EQ(copy.size(), manager.size());
    EXPECT_TRUE(Written(copy) == Written(manager));
}

class PeersFile : public AddressManager
{
protected:
    PeersFile() { SelectNetworkParams(NET_UNITTEST); }

    std::string Bytes()
    {
        std::string bytes;
        EXPECT_TRUE(ReadWholeFile(path, bytes));
        return bytes;
    }
    void SetBytes(const std::string& bytes)
    {
        ASSERT_TRUE(WriteWholeFile(path, {reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()}));
    }

    CTestDataDirectory directory;
    // Built from `directory`, so it has to be declared after it, and `file` after both.
    const boost::filesystem::path path = directory.path() / "peers.dat";
    const CPeersFile file{path};
};

TEST_F(PeersFile, HoldsTheWholeBook)
{
    ASSERT_TRUE(file.Write(manager));
    // An empty book takes 2 + 32 + 3 * 4 = 46 bytes of header and 1024 bucket counts of 4 bytes,
    // 4142 in all. The file adds 36 around it.
    EXPECT_EQ(Bytes().size(), 4178U);
    Fill(100);
    manager.MarkGood(NthPeer(3));
    ASSERT_TRUE(file.Write(manager));
    CAddressManager copy;
    ASSERT_TRUE(file.Read(copy));
    EXPECT_TRUE(Written(copy) == Written(manager));
}

TEST_F(PeersFile, ChangesNothingWhenItCannotBeRead)
{
    Fill(10);
    const std::string strBefore = Written(manager);
    EXPECT_FALSE(file.Read(manager)) << "missing";

    // The good file holds an empty book, so a read that went through by mistake would show as lost
    // entries.
    ASSERT_TRUE(file.Write(CAddressManager()));
    const std::string strGood = Bytes();
    std::string strFlipped = strGood;
    strFlipped[100] ^= 1;
    // Empty, cut short, without its first byte, and with one bit changed.
    for (const std::string& bytes : {std::string(), strGood.substr(0, 31), strGood.substr(1), strFlipped}) {
        SetBytes(bytes);
        EXPECT_FALSE(file.Read(manager)) << bytes.size();
    }
    SetBytes(strGood);
    SelectNetworkParams(NET_TESTNET);
    EXPECT_FALSE(file.Read(manager)) << "of another network";
    SelectNetworkParams(NET_UNITTEST);
    EXPECT_TRUE(Written(manager) == strBefore);
}

TEST_F(PeersFile, SurvivesAFullDisk)
{
    ASSERT_TRUE(file.Write(manager));
    const std::string strBefore = Bytes();
    Fill(100);
    {
        // Enough for the 4178 bytes of an empty book, but not for a hundred entries more.
        const CFullDisk disk(5000);
        EXPECT_FALSE(file.Write(manager));
    }
    EXPECT_TRUE(Bytes() == strBefore);
}

TEST_F(AddressManager, RefusesRecordsThatMakeNoSense)
{
    const auto isRead = [](unsigned char nKeySize, int32_t nNew, int32_t nTried, int32_t nBuckets, int nZeros) {
        CDataStream stream(STREAM_DISK, 1);
        // << binds tighter than ^, so this is nBuckets ^ (1 << 30), as WriteTo does it.
        stream << char{1} << nKeySize << uint256(1) << nNew << nTried << (nBuckets ^ 1 << 30);
        stream.write(std::string(nZeros, 0).data(), nZeros);
        CAddressManager book;
        try {
            book.ReadFrom(stream);
            return true;
        } catch (const std::ios_base::failure&) {
            return false;
        }
    };
    // 1024 empty buckets need 4096 of the zeros. What remains is not an error.
    EXPECT_TRUE(isRead(32, 0, 0, 1024, 5000));
    EXPECT_TRUE(isRead(32, 0, 0, 64, 5000)) << "from a time with fewer buckets";
    EXPECT_FALSE(isRead(31, 0, 0, 1024, 5000));
    EXPECT_FALSE(isRead(32, -1, 0, 1024, 5000));
    EXPECT_FALSE(isRead(32, 0, 0x7fffffff, 1024, 5000));
    EXPECT_FALSE(isRead(32, 0x7fffffff, 0, 1024, 5000));
    EXPECT_FALSE(isRead(32, 1, 0, 1024, 50)) << "cut off";
    // 5000 zeros hold 1250 counts, then the stream runs out.
    EXPECT_FALSE(isRead(32, 0, 0, 0x3fffffff, 5000));
}

} // namespace
