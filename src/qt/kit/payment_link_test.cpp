/*
 * Writes payment links and reads them back, and checks how a recipient is stored. Parse expects a
 * link to be accepted, while refused links are tried directly, with a recipient filled beforehand
 * to show that it stays as it was. The last test covers the stored form, where byte counts and
 * unstored fields matter.
 */
#include "foundation/data_stream.h"
#include "qt/kit/payment_link.h"
#include "qt/kit/recipient.h"

#include <QUrl>
#include <gtest/gtest.h>

#include <ios>

namespace {

SendCoinsRecipient Parse(const char* link)
{
    SendCoinsRecipient recipient;
    EXPECT_TRUE(GUIUtil::parseMertuneURI(QString(link), &recipient)) << link;
    return recipient;
}

} // namespace

TEST(PaymentLink, HasOnlyWhatIsAskedFor)
{
    SendCoinsRecipient recipient;
    recipient.address = "A";
    EXPECT_EQ(GUIUtil::formatMertuneURI(recipient), "varnex:A");
    recipient.message = "Lunch?";
    EXPECT_EQ(GUIUtil::formatMertuneURI(recipient), "varnex:A?message=Lunch%3F");
    // 1234.5 coins of 100'000'000 units. The link gives it with eight decimals and no separator
    // between thousands.
    recipient.amount = 123'450'000'000;
    recipient.label = "Joe Doe & Co";
    EXPECT_EQ(GUIUtil::formatMertuneURI(recipient),
              "varnex:A?amount=1234.50000000&label=Joe%20Doe%20%26%20Co&message=Lunch%3F");
}

TEST(PaymentLink, BringsEveryTextBackUnchanged)
{
    // Characters that mean something in a link. "50%25" would come back as "50%" if it were
    // decoded twice, and "&" or "#" would cut the text short if they were not encoded.
    for (const char* text :
         {"100% a+b", "50%25", "a=b&c=d#e", "\"quoted\" <b>", "Käse für 3 €", "%1 \\ /", "two\nlines"}) {
        SendCoinsRecipient recipient;
        recipient.address = "EQSo6TRFKLFgaYDLJCNbs3ysfV5xcfcJsQ";
        recipient.label = recipient.message = QString::fromUtf8(text);
        const SendCoinsRecipient read = Parse(qPrintable(GUIUtil::formatMertuneURI(recipient)));
        EXPECT_EQ(read.address, recipient.address);
        EXPECT_EQ(read.label, recipient.label);
        EXPECT_EQ(read.message, recipient.message);
    }
}

TEST(PaymentLink, IsReadAsOthersWriteIt)
{
    // After "//" the "A" would be read as a host and turn into "a". Of two amounts the later one
    // counts, an empty one leaves the earlier in place, and unknown names without "req-" are
    // skipped.
    for (const char* link :
         {"varnex:A?amount=1", "varnex://A?amount=1", "VARNEX:A?amount=1", "Varnex://A/?amount=1.0",
          "varnex:A?req-amount=1", "varnex:A?unknown=x&amount=2&amount=1", "varnex:A?amount=1&amount="}) {
        EXPECT_EQ(Parse(link).address, "A") << link;
        EXPECT_EQ(Parse(link).amount, 100'000'000) << link;
    }
    EXPECT_EQ(Parse("varnex:A?req-label=X").label, "X");
    EXPECT_EQ(Parse("varnex:A?label=B&label=C").label, "C");
    EXPECT_EQ(Parse("varnex:A?amount=").amount, 0);
    EXPECT_FALSE(Parse("varnex:A?label=\uffff").label.contains(QChar(0xffff)))
        << "no character, which nobody can pass on";
}

TEST(PaymentLink, ChangesNothingWhenItIsRefused)
{
    SendCoinsRecipient recipient;
    recipient.address = "before";
    // In the last link the label is read before the unknown requirement is met, so the parser has
    // to fill a recipient of its own and copy it out at the end.
    for (const char* link : {"other:A", "A", "", "varnex:A?amount=1.123456789", "varnex:A?amount=1,5",
                             "varnex:A?label=B&req-somethingnew=1"}) {
        EXPECT_FALSE(GUIUtil::parseMertuneURI(QString(link), &recipient)) << link;
        EXPECT_EQ(recipient.address, "before") << link;
    }
}

TEST(Recipient, IsStoredWithAllItsTexts)
{
    SendCoinsRecipient recipient;
    recipient.address = "A";
    recipient.label = QString::fromUtf8("Käse");
    recipient.amount = 5;
    // The length is given because the text would otherwise end at its zero byte.
    recipient.paymentRequest = std::string("\0\xff", 2);
    recipient.authenticatedMerchant = "shop";
    CDataStream stream(STREAM_DISK, 1);
    stream << recipient;
    // Version 4, "A" 1+1, "Käse" 1+5 as UTF-8, amount 8, empty message 1, request 1+2, "shop" 1+4.
    // The input type takes no bytes, so reading leaves the 7 below alone.
    EXPECT_EQ(stream.size(), 4 + 2 + 6 + 8 + 1 + 3 + 5);

    SendCoinsRecipient read;
    read.inputType = 7;
    stream >> read;
    EXPECT_EQ(read.label, recipient.label);
    EXPECT_EQ(read.amount, 5);
    EXPECT_EQ(read.paymentRequest, recipient.paymentRequest);
    EXPECT_EQ(read.authenticatedMerchant, "shop");
    EXPECT_EQ(read.inputType, 7);
    EXPECT_THROW(stream >> read, std::ios_base::failure);
}
