/*
 * Checks votes from signing to storage: the exact text that is signed, counting and its limit, and
 * the file that other programs share. The helpers build votes from small numbers, so that two
 * calls with equal arguments give votes with the same hash. No masternode list is involved, as
 * CPaymentVotes itself checks neither voter nor signature.
 */
#include "chaindata/chain_params.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "masternode/message_signer.h"
#include "masternode/payment_votes.h"
#include "script/standard.h"
#include "support/data_directory.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <ios>

namespace {

CScript Payee(unsigned char nNumber)
{
    // A key hash of twenty equal bytes: 1 gives the 0101...01 that the signed text below contains.
    return BuildScriptForDestination(CKeyID(num160(std::vector<unsigned char>(20, nNumber))));
}

CMasternodePaymentWinner Vote(uint32_t nVoter, int nHeight, unsigned char nPayee)
{
    CMasternodePaymentWinner vote;
    // The output index is 1, hence the "-1" after the hash in the signed text.
    vote.vin = CTxIn(uint256(nVoter), 1);
    vote.nBlockHeight = nHeight;
    vote.payee = Payee(nPayee);
    return vote;
}

} // namespace

TEST(PaymentVote, IsSignedAsAllNodesDo)
{
    CKey key;
    key.AssignSecret(uint256(7), false);
    CMasternodePaymentWinner vote = Vote(7, 1234, 1);
    // A key without a secret cannot sign.
    EXPECT_FALSE(vote.Sign(CKey()));
    ASSERT_TRUE(vote.Sign(key));
    const std::string strText = "0000000000000000000000000000000000000000000000000000000000000007-1"
                                "1234"
                                "OP_DUP OP_HASH160 0101010101010101010101010101010101010101 OP_EQUALVERIFY OP_CHECKSIG";
    EXPECT_TRUE(VerifyMessage(key.DerivePubKey(), vote.vchSig, strText));
    EXPECT_TRUE(vote.VerifySignature(key.DerivePubKey()));
    // The payee is part of the signed text, so the old signature no longer fits.
    vote.payee = Payee(2);
    EXPECT_FALSE(vote.VerifySignature(key.DerivePubKey()));
}

TEST(PaymentVotes, CountForTheirHeight)
{
    CPaymentVotes votes;
    EXPECT_EQ(votes.GetTally(100).GetPayee(), nullptr);
    EXPECT_TRUE(votes.Add(Vote(1, 100, 1)));
    EXPECT_TRUE(votes.Add(Vote(2, 100, 2)));
    CMasternodePaymentWinner again = Vote(1, 100, 1);
    again.vchSig = {1};
    EXPECT_FALSE(votes.Add(again)) << "the signature is no part of it";
    EXPECT_TRUE(votes.Add(Vote(3, 101, 2)));
    EXPECT_EQ(votes.GetTally(100).GetPayee()->payeeScript, Payee(1)) << "of equal ones the first";
    // Until now payees 1 and 2 had one vote each at height 100. This second one for payee 2 breaks
    // the tie.
    EXPECT_TRUE(votes.Add(Vote(3, 100, 2)));
    EXPECT_EQ(votes.GetTally(100).GetPayee()->payeeScript, Payee(2));
    EXPECT_EQ(votes.GetTally(100).GetPayee()->nVotes, 2);

    EXPECT_EQ(votes.ListVotes(100, 101).back(), Vote(3, 101, 2).GetHash());
    EXPECT_THAT(votes.ListVotes(101, 200), testing::ElementsAre(Vote(3, 101, 2).GetHash()));
    // The vote that came first stays: the signature of the refused copy has not replaced its empty
    // one.
    EXPECT_TRUE(votes.Find(again.GetHash())->vchSig.empty());
    votes.RemoveBelow(101);
    EXPECT_FALSE(votes.Find(again.GetHash()));
    EXPECT_TRUE(votes.GetTally(100).vecPayments.empty());
    EXPECT_EQ(votes.ToString(), "Votes: 1, Blocks: 1");
}

TEST(PaymentVotes, AreTenOfOneMasternodeAtMost)
{
    CPaymentVotes votes;
    // The voter names eleven payees for one height and the last is refused. The limit belongs to
    // voter and height together, so the same voter at 101 and another voter at 100 can still vote.
    for (unsigned char n = 1; n <= 11; ++n)
        EXPECT_EQ(votes.Add(Vote(1, 100, n)), n <= 10) << int{n};
    EXPECT_TRUE(votes.Add(Vote(1, 101, 1)));
    EXPECT_TRUE(votes.Add(Vote(2, 100, 11)));
}

// The checksum comes from tests/support/masternodes.py: other programs read and write this file, too.
TEST(PaymentVotes, KeepTheirFileAsAllNodesDo)
{
    SelectNetworkParams(NET_TESTNET);
    const CTestDataDirectory folder;
    CPaymentVotes votes;
    CCacheFile file("mnpayments.dat", "MasternodePayments", "masternode");
    EXPECT_EQ(file.Read(votes), CacheFileResult::Missing);
    for (const unsigned char nPayee : {1, 2}) {
        CMasternodePaymentWinner vote = Vote(7, 1234, nPayee);
        // Fixed bytes in place of a real signature keep the file, and so its checksum, the same in
        // each run. Add does not look at them.
        const std::string strSignature = "voted";
        vote.vchSig.assign(strSignature.begin(), strSignature.end());
        EXPECT_TRUE(votes.Add(vote));
    }
    ASSERT_TRUE(file.Write(votes));
    std::string bytes;
    ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / "mnpayments.dat", bytes));
    CDataStream checksum(STREAM_DISK, 0);
    // The checksum is the last 32 bytes of the file.
    checksum.write(bytes.data() + bytes.size() - 32, 32);
    EXPECT_EQ(HexEncode(checksum), "921ce72fadd9c4f74f13e9dcf6b91042fc6b51960ee34242fa3da3743ea74851");

    CPaymentVotes read;
    ASSERT_EQ(file.Read(read), CacheFileResult::Ok);
    EXPECT_EQ(read.Find(Vote(7, 1234, 1).GetHash()), votes.Find(Vote(7, 1234, 1).GetHash()));
    EXPECT_EQ(read.GetTally(1234).GetPayee()->payeeScript, Payee(1));
    // Two votes came from the file, so payees 3 to 10 fill the ten and payee 11 is one too many.
    // This shows that ReadFrom has rebuilt the counts for each voter.
    for (unsigned char nPayee = 3; nPayee <= 11; ++nPayee)
        EXPECT_EQ(read.Add(Vote(7, 1234, nPayee)), nPayee <= 10) << "the old votes count, too";

    CDataStream damaged(STREAM_DISK, 0);
    votes.WriteTo(damaged);
    // The tallies are written last, and their last field is a little-endian vote count. Its
    // highest byte becomes 0x7f, which turns 1 into 0x7f000001.
    damaged.data()[damaged.size() - 1] = 0x7f; // two thousand million votes for one payee
    EXPECT_THROW(read.ReadFrom(damaged), std::ios_base::failure);
    // The failed read has changed nothing: the ten votes from above are still there.
    EXPECT_EQ(read.ToString(), "Votes: 10, Blocks: 1");
}
