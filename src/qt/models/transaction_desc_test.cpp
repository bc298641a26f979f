/*
 * Checks the rich text that TransactionDesc::toHTML makes of wallet transactions. The fixture
 * grows a chain with a wallet on it, and a test then pays that wallet, lets it pay, or has it own
 * the rewards of the chain. Describe lists the rows of a transaction with
 * TransactionRecord::ListRows, describes one of them and reads the result back as plain text, so
 * how rows are split counts here as much as the wording.
 */
#include "foundation/settings.h"
#include "qt/kit/units.h"
#include "qt/models/transaction_desc.h"
#include "qt/models/transaction_record.h"
#include "script/address.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <QTextDocument>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// Answers the wallet's questions about instant locks from plain fields, so a test can change the
// answers between two descriptions of the same transaction.
struct CVotes : CWalletHooks
{
    bool IsLockFinal(const CTransaction&) const override { return fFinal; }
    int GetLockSignatureCount(const CTransaction&) const override { return nVotes; }
    bool IsLockTimedOut(const CTransaction&) const override { return fTimedOut; }

    // At -1 the text has no word about a lock, as the first case of the lock test shows.
    int nVotes = -1;
    bool fFinal = false;
    bool fTimedOut = false;
};

struct TransactionDetails : testing::Test, CTestDataDirectory, CTestWalletChain
{
    TransactionDetails() : CTestWalletChain(path()) { Grow(40); }
    // One test switches this global on; reset here, it cannot leak into the next test even when an
    // assertion fails.
    ~TransactionDetails() override { fDebugEnabled = false; }

    // As people read it.
    static std::string Describe(const CWallet& of, const uint256& txid, size_t nRow = 0)
    {
        LOCK(cs_main);
        LOCK(of.cs_wallet);
        const TransactionRecord row = TransactionRecord::ListRows(*of.ledger.GetWalletTx(txid)).at(nRow);
        QTextDocument document;
        // Knows one signer, and its name has angle brackets, so the text shows whether the name
        // was escaped.
        document.setHtml(TransactionDesc::toHTML(of, row, MertuneUnits::VRX, [](const std::string& strRequest) {
            return QString::fromStdString(strRequest == "signed" ? "<Shop>" : "");
        }));
        return document.toPlainText().toStdString();
    }
    std::string Describe(const uint256& txid, size_t nRow = 0) const { return Describe(*wallet, txid, nRow); }
    uint256 NewestTxid() const
    {
        LOCK(wallet->cs_wallet);
        return wallet->history.GetItems().rbegin()->second.first->GetHash();
    }
    // Sends it with these notes.
    uint256 Send(const CWallet::Recipients& recipients, const Attributes& attributes)
    {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*wallet);
        CAmount nFee;
        std::string strReason;
        EXPECT_TRUE(wallet->CreateTransaction(recipients, wtx, changeKey, nFee, strReason)) << strReason;
        wtx.mapAttributes = attributes;
        // The unknown request comes first: it must not keep the signed one from naming the
        // merchant.
        wtx.vecOrderNotes = {{"Message", "for\nlunch"}, {"PaymentRequest", "forged"}, {"PaymentRequest", "signed"}};
        EXPECT_TRUE(wallet->CommitTransaction(wtx, changeKey, strReason)) << strReason;
        return wtx.GetHash();
    }
    static std::string TextOf(const CTxDestination& destination) { return CEncodedAddress(destination).ToBase58(); }

    const CTxDestination other = CKeyID(num160(7));
};

} // namespace

// The wallet keeps it, as it has taken the coins of a payment to us.
TEST_F(TransactionDetails, AreNotShownOfAPaymentAmongStrangers)
{
    const uint256 hashFork = Tip();
    Give({NewAddress()}, 3 * UNITS_PER_COIN);
    const uint256 txidLost = NewestTxid();
    const COutPoint spent = chain->ReadBlock(*chain->chainActive.Tip())->vtx.back().vin[0].prevout;
    ++maker.nSeed;
    // Spends the same output as the payment to us, in a block beside the payment's, so one chain
    // cannot hold both.
    const auto replaced = maker.Make(hashFork, {maker.Pay(spent, maker.CoinsAt(hashFork).at(spent).txout)});
    Add(replaced);
    // With a second block the new branch outgrows the one with the payment, two against one, and
    // the chain moves over.
    Add(maker.Make(replaced->GetHash()));
    ASSERT_NE(NewestTxid(), txidLost);
    LOCK(cs_main);
    LOCK(wallet->cs_wallet);
    EXPECT_EQ(TransactionRecord::ListRows(*wallet->ledger.GetWalletTx(txidLost)).size(), 1U);
    EXPECT_EQ(TransactionRecord::ListRows(*wallet->ledger.GetWalletTx(NewestTxid())).size(), 0U);
}

TEST_F(TransactionDetails, TellWhichOutputPaidWhichAddress)
{
    const CTxDestination address = NewAddress(), second = NewAddress();
    // Were the label not escaped, the tags would vanish from the plain text.
    wallet->SetAddressBookEntry(address, "<b>Rent</b> & more", "receive");
    wallet->SetAddressBookEntry(second, "", "receive");
    Give({address, second}, 5 * UNITS_PER_COIN);
    // Credit and net amount are of the whole transaction, 5 + 5 = 10 coins, while address and
    // output index are of the row.
    EXPECT_THAT(
        Describe(NewestTxid(), 0),
        AllOf(HasSubstr("Status: 1/unconfirmed\n"),
              HasSubstr("\nFrom: unknown\nTo: " + TextOf(address) + " (own address, label: <b>Rent</b> & more)\n"),
              HasSubstr("Credit: 10.00000000"), HasSubstr("Net amount: +10.00000000"),
              HasSubstr("Transaction ID: " + NewestTxid().ToHex() + "\nOutput index: 1"), Not(HasSubstr("Debug"))));
    EXPECT_THAT(Describe(NewestTxid(), 1),
                AllOf(HasSubstr("\nTo: " + TextOf(second) + " (own address)\n"), HasSubstr("Output index: 2")));
}

TEST_F(TransactionDetails, TellWhatAPaymentCostAndWhatWasSaid)
{
    Receive(5 * UNITS_PER_COIN);
    wallet->SetAddressBookEntry(other, "Joe", "send");
    const uint256 txid = Send({{BuildScriptForDestination(other), 2 * UNITS_PER_COIN}}, {{"comment", "a  <i>b</i>"}});
    const std::string strText = Describe(txid);
    EXPECT_THAT(strText, AllOf(HasSubstr("\nTo: Joe " + TextOf(other) + "\nDebit: -2.00000000"),
                               HasSubstr("\nTransaction fee: -0.000"), HasSubstr("\nNet amount: -2.000"),
                               HasSubstr("\nComment:\na  <i>b</i>\n"), HasSubstr("\nMessage:\nfor\nlunch\n"),
                               HasSubstr("\nMerchant: <Shop>")));
    EXPECT_THAT(strText, Not(HasSubstr("Credit")));

    fDebugEnabled = true;
    // The debug part counts the whole input of 5 coins, though 3 less the fee came back as change.
    EXPECT_THAT(Describe(txid), AllOf(HasSubstr("Debug information"), HasSubstr("Debit: -5.00000000"),
                                      HasSubstr("Amount=5.00000000"), HasSubstr("IsMine=true IsWatchOnly=false")));
}

TEST_F(TransactionDetails, OfAPaymentToOneselfShowItsFeeAsTheLoss)
{
    Receive(5 * UNITS_PER_COIN);
    const CTxDestination savings = NewAddress();
    wallet->SetAddressBookEntry(savings, "Savings", "receive"); // else it counts as change
    const std::string strText = Describe(Send({{BuildScriptForDestination(savings), 2 * UNITS_PER_COIN}}, {}));
    // The 2 coins go out and come back, so the fee alone is left as net amount. The row is about
    // all of the transaction, hence no address and no output index.
    EXPECT_THAT(strText, AllOf(HasSubstr("\nTotal debit: -2.00000000"), HasSubstr("\nTotal credit: 2.00000000"),
                               HasSubstr("\nTransaction fee: -0.000"), HasSubstr("\nNet amount: -0.000"),
                               Not(HasSubstr("\nTo: ")), Not(HasSubstr("Output index"))));
}

TEST_F(TransactionDetails, TellHowFarAnInstantLockHasCome)
{
    CVotes votes;
    const auto voted = std::make_shared<CWallet>(*chain, votes);
    // The wallet has to listen before the payment is made, or its ledger would have nothing at
    // begin().
    signals.Register(voted);
    Give({voted->GenerateNewKey().GetID()}, UNITS_PER_COIN);
    const uint256 txid = voted->ledger.GetTransactions().begin()->first;

    struct CCase
    {
        int nVotes;
        bool fFinal;
        bool fTimedOut;
        const char* fresh;
        const char* deep;
    };
    // In the second case the lock is both final and timed out, and final wins. A failed lock is
    // told at one confirmation but no more at six.
    const std::vector<CCase> cases{
        {-1, false, false, "1/unconfirmed\n", "6 confirmations\n"},
        {6, true, true, "1/confirmed (verified via QuickTX)\n", "6 confirmations (verified via QuickTX)\n"},
        {6, false, true, "1/confirmed (QuickTX verification failed)\n", "6 confirmations\n"},
        {5, false, false, "1/confirmed (QuickTX verification in progress - 5 of 10 signatures )\n",
         "6 confirmations (QuickTX verification in progress - 5 of 10 signatures)\n"},
    };
    // The first round runs at one confirmation; Grow(5) then makes 1 + 5 = 6 for the second.
    for (const bool fDeep : {false, true}) {
        for (const CCase& lock : cases) {
            votes.nVotes = lock.nVotes;
            votes.fFinal = lock.fFinal;
            votes.fTimedOut = lock.fTimedOut;
            EXPECT_THAT(Describe(*voted, txid),
                        testing::StartsWith("Status: " + std::string(fDeep ? lock.deep : lock.fresh)));
        }
        Grow(5);
    }
}

TEST_F(TransactionDetails, OfARewardTellWhenItCanBeSpent)
{
    std::set<CKeyID> ids;
    CKey key;
    maker.Keys().ListKeyIds(ids);
    // With a key of the block maker the wallet owns rewards, but those blocks were there before
    // the wallet had the key, hence the rescan from the first block.
    ASSERT_TRUE(maker.Keys().FindKey(*ids.begin(), key) && wallet->AddKey(key));
    wallet->RescanFromBlock(chain->chainActive[0], true);

    const auto describeRewardAt = [this](int nHeight) {
        return Describe(chain->ReadBlock(*chain->chainActive[nHeight])->vtx[0].GetHash());
    };
    EXPECT_THAT(describeRewardAt(1), AllOf(HasSubstr("\nSource: Generated\nCredit: 25"),
                                           HasSubstr("\nGenerated coins must mature 11 blocks")));
    // The newest block has one confirmation of the 11 needed, so 11 - 1 = 10 are missing, and the
    // net amount does not count the reward yet.
    EXPECT_THAT(describeRewardAt(40),
                AllOf(HasSubstr("\nCredit: 25"), HasSubstr(" (matures in 10 more block(s))\nNet amount: 0.0")));
}
