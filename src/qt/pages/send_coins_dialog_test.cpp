/*
 * Works the payment page as a person would, with keys and clicks on widgets found by their object
 * names, on wallets made for the tests. A test fills entries, calls Send, which answers the
 * question and returns its text, and then looks at the pool, the friend's balance and the messages
 * collected from the page. Dialogs block the click that opens them, so their answer is set up
 * beforehand with WhenAsked or AnswerBoxes. Arrived confirms what is in the pool, so LastSent and
 * FeeOf are used before it. What the wallet answers later is awaited with Settle or AskAndWait.
 */
#include "foundation/ui_signals.h"
#include "qt/dialogs/address_book_page.h"
#include "qt/kit/look.h"
#include "qt/kit/units.h"
#include "qt/models/address_table_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/amount_field.h"
#include "qt/pages/coin_control_dialog.h"
#include "qt/pages/coin_control_tree.h"
#include "qt/pages/send_coins_dialog.h"
#include "qt/pages/send_coins_entry.h"
#include "qt/pages/summary_labels.h"
#include "script/address.h"
#include "support/modal_windows.h"
#include "support/window_faults.h"
#include "wallet/wallet_ledger.h"

#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QElapsedTimer>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QSlider>
#include <QTableView>
#include <QTest>
#include <QToolButton>
#include <QTranslator>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <paymentrequest.pb.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// The page on a wallet with some money, and a friend with a wallet of his own.
struct SendPage : testing::Test, CTestModels
{
    SendPage() : other(Open("friend.dat"))
    {
        // Three coins of 5 make 15 in all. Many numbers below rest on this: a payment of 14 needs
        // all three coins, and 100 is too much.
        Give({NewAddress(), NewAddress(), NewAddress()}, 5 * UNITS_PER_COIN);
        Grow(6);
        Settle();
        OpenPage();
    }
    void OpenPage()
    {
        // The new page is built before the assignment destroys the old one. Where the old one must
        // store its fees first, the test calls page.reset() before this.
        page = std::make_unique<SendCoinsDialog>();
        // Connected before the model is set, so that nothing the page says from then on is missed.
        // Only the text is kept, without title and style.
        QObject::connect(page.get(), &SendCoinsDialog::message, [this](const QString&, const QString& text, unsigned) {
            messages.push_back(text.toStdString());
        });
        page->setModel(model.get());
        page->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(page.get()));
        AskAndWait([] {}); // the wallet's settings
        QCoreApplication::processEvents();
    }

    static std::string ToText(const CTxDestination& destination) { return CEncodedAddress(destination).ToBase58(); }
    std::string NewFriend() { return ToText(NewAddress(*other)); }

    // ---- What a person does
    template<typename Field>
    Field& Get(const char* name) const
    {
        // A name that the form does not have gives a null pointer here, so a renamed widget
        // crashes the test rather than failing it.
        return *page->findChild<Field*>(name);
    }
    QList<SendCoinsEntry*> Entries() const
    {
        QList<SendCoinsEntry*> shown;
        // A removed entry is hidden at once but remains a child until Qt deletes it, so only the
        // visible ones count.
        for (SendCoinsEntry* entry : page->findChildren<SendCoinsEntry*>())
            if (entry->isVisible())
                shown << entry;
        return shown;
    }
    static void TypeInto(QWidget& field, const std::string& text)
    {
        field.setFocus();
        // Selects the old text, so that the first key replaces it. An empty text presses no key
        // and leaves the field as it was.
        QTest::keyClick(&field, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClicks(&field, QString::fromStdString(text));
    }
    void Type(const char* name, const std::string& text) const { TypeInto(Get<QWidget>(name), text); }
    static void Fill(const SendCoinsEntry& entry, const std::string& strAddress, const char* amount)
    {
        TypeInto(*entry.findChild<QLineEdit*>("payTo"), strAddress);
        // The amount field hands its focus to an inner widget, and the keys must go to that one.
        TypeInto(*entry.findChild<MertuneAmountField*>("payAmount")->focusProxy(), amount);
    }
    // Clicks near the left edge and not in the middle, which in a wide check box or radio button
    // may lie beyond the part that reacts.
    void Click(const char* name) const { QTest::mouseClick(&Get<QWidget>(name), Qt::LeftButton, {}, {15, 10}); }
    // Clicks on "Send" and answers the question, whose text it returns; nothing when there was none.
    std::string Send(QMessageBox::StandardButton answer = QMessageBox::Yes)
    {
        // The last box need not be the question: a refused split also shows a box, and its text is
        // returned then. What the page tells through its signal ends up in `messages` instead.
        const QStringList texts = AnswerBoxes(answer, [this] { Click("sendButton"); });
        return texts.isEmpty() ? "" : texts.last().toStdString();
    }

    // ---- What comes of it
    CAmount Arrived()
    {
        // The balance is all that the friend has got so far, so a second payment of 1 makes it 2.
        Confirm();
        return other->GetBalance();
    }
    // The pool must not be empty here, which is why tests assert its size first.
    CTransaction LastSent() { return Pooled().back(); }
    CAmount FeeOf(const CTransaction& tx) const
    {
        LOCK(wallet->cs_wallet);
        // What goes in less what comes out. If a coin of 5 pays 1.5 and the change is 3.5 less the
        // fee, the difference is that fee. It holds only if the inputs are all ours.
        return wallet->ledger.GetDebit(tx, OWN_SPENDABLE) - tx.GetValueOut();
    }
    void UseCoinControl(bool fUse = true) const
    {
        options->setData(options->index(OptionsModel::CoinControlFeatures), fUse);
    }

    std::shared_ptr<CWallet> other;
    // Destroyed before the base, so the model is still there when the page goes.
    std::unique_ptr<SendCoinsDialog> page;
    std::vector<std::string> messages;
};

} // namespace

// A label with markup and a "%1" goes through the whole way: it must be escaped in the question,
// must not be taken for a marker, and must reach the address book unchanged.
TEST_F(SendPage, PaysWhatItSays)
{
    const std::string strFriend = NewFriend();
    Fill(*Entries()[0], strFriend, "1.5");
    TypeInto(*Entries()[0]->findChild<QLineEdit*>("addAsLabel"), "100% <Joe> %1");

    // After Cancel nothing is in the pool and the entry keeps its text, so the next Send needs no
    // typing.
    EXPECT_THAT(Send(QMessageBox::Cancel), HasSubstr("1.50000000 tVRX"));
    EXPECT_TRUE(Pooled().empty());
    EXPECT_FALSE(Entries()[0]->isClear());

    const std::string strQuestion = Send();
    EXPECT_THAT(strQuestion, HasSubstr("100%&nbsp;&lt;Joe&gt;&nbsp;%1"));
    EXPECT_THAT(strQuestion, HasSubstr(strFriend));
    ASSERT_EQ(Pooled().size(), 1U);
    // Taken before Arrived empties the pool, and compared with the fee and the total that the
    // question named.
    const CAmount nFee = FeeOf(LastSent());
    const auto inQuestion = [](CAmount amount) {
        return HasSubstr(MertuneUnits::formatHtmlWithUnit(MertuneUnits::VRX, amount).toStdString());
    };
    EXPECT_THAT(strQuestion, inQuestion(nFee));
    EXPECT_THAT(strQuestion, inQuestion(150'000'000 + nFee));
    EXPECT_EQ(Arrived(), 150'000'000);
    EXPECT_THAT(messages, ElementsAre());

    ASSERT_EQ(Entries().size(), 1);
    EXPECT_TRUE(Entries()[0]->isClear());
    // The address book of the model learns of the new label only after this.
    Settle();
    EXPECT_EQ(model->getAddressTableModel()->labelForAddress(QString::fromStdString(strFriend)), "100% <Joe> %1");
}

TEST_F(SendPage, PaysTwelveAtOnce)
{
    for (int i = 0; i < 12; ++i) {
        // The page opens with one entry, so the first round needs no click.
        if (i > 0)
            Click("addButton");
        Fill(*Entries().back(), NewFriend(), "0.1");
    }
    Click("addButton");
    // The thirteenth entry asks for 4 and is removed again. If it were still paid, 5.2 would
    // arrive and not 12 times 0.1, which is 120'000'000.
    Fill(*Entries().back(), NewFriend(), "4");
    Entries().back()->findChild<QToolButton*>("deleteButton")->click();
    ASSERT_EQ(Entries().size(), 12);
    const std::string strQuestion = Send();
    EXPECT_THAT(strQuestion, HasSubstr("(10 of 12 entries displayed)"));
    EXPECT_EQ(Arrived(), 120'000'000) << "who was removed is not paid";
    EXPECT_EQ(Entries().size(), 1);
}

TEST_F(SendPage, ShowsAllThatIsWrong)
{
    Click("addButton");
    Click("addButton");
    // The first entry is wrong in both fields, the second only in its tiny amount, the third in
    // nothing. All the red marks must come from a single click.
    Fill(*Entries()[0], "nonsense", "");
    Fill(*Entries()[1], NewFriend(), "0.00005");
    Fill(*Entries()[2], NewFriend(), "1");
    const auto isRed = [this](int i, const char* name) {
        auto* field = Entries()[i]->findChild<QWidget*>(name);
        // The colour is on the widget that takes the keys, which for the amount is the focus
        // proxy.
        return (field->focusProxy() ? field->focusProxy() : field)->styleSheet().contains("background");
    };
    EXPECT_EQ(Send(), "");
    EXPECT_TRUE(isRed(0, "payTo") && isRed(0, "payAmount") && isRed(1, "payAmount"));
    EXPECT_FALSE(isRed(1, "payTo") || isRed(2, "payTo") || isRed(2, "payAmount"));
    // Typing something valid takes the red away at once, before the next click on "Send".
    Fill(*Entries()[0], NewFriend(), "1");
    Fill(*Entries()[1], NewFriend(), "1");
    EXPECT_FALSE(isRed(0, "payTo") || isRed(0, "payAmount") || isRed(1, "payAmount"));
    EXPECT_NE(Send(QMessageBox::Cancel), "");
    // Each field is valid by itself, so the page turns to the wallet, which refuses. This gives a
    // message and no question.
    Fill(*Entries()[1], NewFriend(), "100");
    EXPECT_EQ(Send(), "");
    EXPECT_THAT(messages, ElementsAre("The amount exceeds your balance."));
}

TEST_F(SendPage, TellsInOneMessageWhyAPaymentFails)
{
    Fill(*Entries()[0], NewFriend(), "14");
    Click("checkQuickTX");
    EXPECT_EQ(Send(), "");
    // ElementsAre with one matcher also proves that there is no second message for the same
    // failure.
    EXPECT_THAT(messages, ElementsAre(AllOf(HasSubstr("creation failed!"), HasSubstr("limited to 0 VRX"))));

    messages.clear();
    Click("checkQuickTX");
    WhenAsked<QMessageBox>([this](QMessageBox& question) {
        CAmount nFee;
        std::string strReason;
        // Only 15 is there, so either payment of 14 needs all three coins. The one made here takes
        // them while the question is open, and the prepared one can no longer be committed.
        EXPECT_TRUE(Pay(14 * UNITS_PER_COIN, nFee, strReason)) << strReason; // with the same coins
        question.button(QMessageBox::Yes)->click();
    });
    Click("sendButton");
    EXPECT_THAT(messages, ElementsAre("The transaction was rejected!\n\nSome of the coins in your wallet may be spent "
                                      "already, such as if you used a copy of wallet.dat and coins were spent in the "
                                      "copy but not marked as spent here"));
}

TEST_F(SendPage, TakesAnAddressFromTheBook)
{
    wallet->SetAddressBookEntry(NewAddress(*other), "Joe", "send");
    Settle();
    auto* const button = Entries()[0]->findChild<QToolButton*>("addressBookButton");
    // Leaving the book without a choice must change nothing in the entry.
    WhenAsked<AddressBookPage>([](AddressBookPage& book) { book.reject(); });
    button->click();
    EXPECT_TRUE(Entries()[0]->isClear());
    WhenAsked<AddressBookPage>([](AddressBookPage& book) {
        book.findChild<QTableView*>()->selectRow(0);
        book.accept();
    });
    button->click();
    // The keys go to whatever has the focus. That 1.5 arrives shows that it moved to the amount
    // once the address was chosen.
    QTest::keyClicks(page->focusWidget(), "1.5");
    EXPECT_EQ(Entries()[0]->getValue().label, "Joe");
    EXPECT_NE(Send(), "");
    EXPECT_EQ(Arrived(), 150'000'000);
}

// The entry is deleted while its own handler for the button still waits for the book, so that
// handler must not touch the entry once the book has closed.
TEST_F(SendPage, MayBeClearedWhileTheBookCloses)
{
    SendCoinsEntry* const entry = Entries()[0];
    WhenAsked<AddressBookPage>([this, entry](AddressBookPage& book) {
        book.reject();
        Click("clearButton");
        // Forces the deletion that removeEntry only scheduled, inside the event loop of the book.
        // From here on `entry` points to nothing.
        QCoreApplication::sendPostedEvents(entry, QEvent::DeferredDelete);
    });
    entry->findChild<QToolButton*>("addressBookButton")->click();
    EXPECT_EQ(Entries().size(), 1);
}

TEST_F(SendPage, TakesLinksButNotDuringAPayment)
{
    SendCoinsRecipient recipient;
    recipient.address = QString::fromStdString(NewFriend());
    recipient.label = "Joe";
    recipient.message = QString("for the cake ").repeated(1'000);
    recipient.amount = UNITS_PER_COIN;
    // The only entry is blank, so the link fills it. The address set below finds it in use and
    // gets a second entry.
    page->pasteEntry(recipient);
    ASSERT_EQ(Entries().size(), 1);
    EXPECT_EQ(Entries()[0]->getValue().message, recipient.message);
    page->setAddress(QString::fromStdString(NewFriend()));
    EXPECT_EQ(Entries().size(), 2);
    Entries()[1]->findChild<QToolButton*>("deleteButton")->click();

    WhenAsked<QMessageBox>([&](QMessageBox& question) {
        // Arrives while the question is open and must be dropped. The same call adds an entry once
        // the question is closed.
        page->pasteEntry(recipient);
        question.button(QMessageBox::Cancel)->click();
    });
    Click("sendButton");
    EXPECT_EQ(Entries().size(), 1);
    page->pasteEntry(recipient);
    EXPECT_EQ(Entries().size(), 2);
    // Escape empties the page but must not close it, as it would an ordinary dialog.
    QTest::keyClick(page.get(), Qt::Key_Escape);
    EXPECT_EQ(Entries().size(), 1);
    EXPECT_TRUE(page->isVisible());
}

TEST_F(SendPage, ShowsAllThatMattersWhateverALinkSays)
{
    SendCoinsRecipient recipient;
    recipient.address = QString::fromStdString(NewFriend());
    // The label has some 20'000 characters and one that reverses the direction of the text. The
    // question must stay short, without that character, and still show the address.
    recipient.label = "Joe" + QString(QChar(0x202e)) + QString("- ").repeated(10'000); // turns what follows
    recipient.message = QString("line\n").repeated(1'000);
    recipient.amount = UNITS_PER_COIN;
    page->pasteEntry(recipient);
    const std::string strQuestion = Send(QMessageBox::Cancel);
    // The message of a thousand lines is in the entry now, and must not make the page taller.
    EXPECT_LT(page->minimumSizeHint().height(), 500) << "small screens would not show the buttons";
    EXPECT_THAT(strQuestion, HasSubstr("Joe-&nbsp;"));
    EXPECT_THAT(strQuestion, HasSubstr(recipient.address.toStdString()));
    EXPECT_LT(strQuestion.size(), 2'000U);
}

TEST_F(SendPage, ShowsAPaymentRequestAsItIs)
{
    SendCoinsRecipient request;
    request.address = QString::fromStdString(NewFriend());
    request.amount = UNITS_PER_COIN;
    // The request pays the script of the same address that the entry names, so what is shown and
    // what is paid agree.
    const CScript script = BuildScriptForDestination(CEncodedAddress(request.address.toStdString()).GetDestination());
    payments::PaymentDetails details;
    details.set_time(1);
    details.add_outputs()->set_script(script.data(), script.size());
    details.mutable_outputs(0)->set_amount(UNITS_PER_COIN);
    payments::PaymentRequest message;
    message.set_serialized_payment_details(details.SerializeAsString());
    request.paymentRequest = message.SerializeAsString();
    page->pasteEntry(request);
    EXPECT_EQ(Entries()[0]->currentWidget()->objectName(), "SendCoins_InsecurePaymentRequest");
    // Nobody vouches for this request, so the question names the address. With a merchant, below,
    // it names him and leaves the address out.
    EXPECT_THAT(Send(QMessageBox::Cancel), HasSubstr(request.address.toStdString()));
    // Empties the page, so that the second request takes the place of the first.
    page->reject();
    request.authenticatedMerchant = "Shop & Co";
    page->pasteEntry(request);
    EXPECT_EQ(Entries()[0]->currentWidget()->objectName(), "SendCoins_SecurePaymentRequest");
    const std::string strQuestion = Send();
    EXPECT_THAT(strQuestion, HasSubstr("Shop&nbsp;&amp;&nbsp;Co"));
    EXPECT_THAT(strQuestion, Not(HasSubstr(request.address.toStdString())));
    EXPECT_EQ(Arrived(), UNITS_PER_COIN);
}

TEST_F(SendPage, NamesWhoIsPaidAndNobodyElse)
{
    const QString strJoe = QString::fromStdString(NewFriend());
    model->getAddressTableModel()->addRow(AddressTableModel::SendTag, "Joe", strJoe);
    Settle();
    const SendCoinsEntry& entry = *Entries()[0];
    auto& label = *entry.findChild<QLineEdit*>("addAsLabel");
    QApplication::clipboard()->setText(strJoe);
    entry.findChild<QToolButton*>("pasteButton")->click();
    EXPECT_EQ(label.text(), "Joe");
    // The label came from the address book together with Joe's address and must go with it. A
    // label that the user typed himself, like "Jim" below, stays when the address changes.
    TypeInto(*entry.findChild<QLineEdit*>("payTo"), NewFriend());
    EXPECT_EQ(label.text(), "") << "this is not Joe";
    TypeInto(label, "Jim");
    TypeInto(*entry.findChild<QLineEdit*>("payTo"), NewFriend());
    EXPECT_EQ(label.text(), "Jim");
}

TEST_F(SendPage, SendsChangeWhereTheUserWantsIt)
{
    UseCoinControl();
    const CTxDestination change = NewAddress();
    Fill(*Entries()[0], NewFriend(), "1");
    Click("checkBoxCoinControlChange");
    const auto& label = Get<QLabel>("labelCoinControlChangeLabel");
    // Whether the address is ours is found out by the wallet, so the label is read only after its
    // answer has come back.
    const auto typeChange = [&](const std::string& text) {
        Type("lineEditCoinControlChange", text);
        AskAndWait([] {});
        QCoreApplication::processEvents();
        return label.text().toStdString();
    };
    EXPECT_EQ(typeChange("nonsense"), "Warning: Invalid VRX address");
    EXPECT_EQ(typeChange(NewFriend()), "Warning: Unknown change address");
    Send();
    // The address typed for the change belongs to the friend too. Had it been used, more than the
    // 1 would have arrived.
    EXPECT_EQ(Arrived(), UNITS_PER_COIN) << "the friend has got the change";

    Fill(*Entries()[0], NewFriend(), "1");
    UseCoinControl(false);
    UseCoinControl();                                  // the boxes still say the same
    Type("lineEditCoinControlChange", ToText(change)); // and at once, without waiting for what the label says
    Send();
    ASSERT_EQ(Pooled().size(), 1U);
    EXPECT_EQ(std::ranges::count(LastSent().vout, BuildScriptForDestination(change), &CTxOut::scriptPubKey), 1);
    EXPECT_EQ(typeChange(ToText(change)), "(no label)");
}

TEST_F(SendPage, SpendsTheCoinsThatAreTicked)
{
    UseCoinControl();
    const CTxDestination change = NewAddress();
    Click("checkBoxCoinControlChange");
    Type("lineEditCoinControlChange", ToText(change));
    Click("splitBlockCheckBox");
    Type("splitBlockLineEdit", "4");

    std::set<COutPoint> ticked;
    WhenAsked<CoinControlDialog>([&](CoinControlDialog& dialog) {
        auto& coins = *dialog.findChild<CoinControlTreeWidget*>();
        ASSERT_EQ(coins.topLevelItemCount(), 3);
        for (const int row : {0, 2}) {
            const QRect place = coins.visualItemRect(coins.topLevelItem(row));
            // Ten pixels from the left edge is where the box to tick is. Rows 0 and 2 are taken,
            // so that a choice of simply the first coins would be noticed.
            QTest::mouseClick(coins.viewport(), Qt::LeftButton, {}, {place.left() + 10, place.center().y()});
            ticked.insert(CoinControlTreeWidget::CoinOf(*coins.topLevelItem(row))->out);
        }
        // Escape closes the dialog, and the ticks count all the same.
        QTest::keyClick(&dialog, Qt::Key_Escape);
    });
    Click("pushButtonCoinControl");
    EXPECT_LE(page->minimumSizeHint().height(), 630) << "the main window must fit a small screen";
    EXPECT_EQ(Get<QLabel>("labelCoinControlQuantity").text(), "2");
    EXPECT_EQ(Get<QLabel>("labelCoinControlAmount").text(), "10.00000000 tVRX");
    EXPECT_EQ(Get<QLabel>("labelCoinControlBytes").text(), "~540");
    // Two coins of 5 make 10. The fee for 540 bytes at 10'000 per 1000 bytes is 5'400, so
    // 9.99994600 remains, and a quarter of it is 2.49998650.
    EXPECT_EQ(Get<QLabel>("labelBlockSize").text(), "2.49998650 tVRX") << "all that the coins can pay, in four parts";
    Click("splitBlockCheckBox");
    EXPECT_EQ(Get<QLabel>("labelCoinControlBytes").text(), "~438");

    // The coins hold exactly 10, so nothing is left for the fee.
    Fill(*Entries()[0], NewFriend(), "10");
    EXPECT_TRUE(Get<QLabel>("labelCoinControlInsuffFunds").isVisible());
    Fill(*Entries()[0], NewFriend(), "1");
    EXPECT_FALSE(Get<QLabel>("labelCoinControlInsuffFunds").isVisible());
    // For 438 bytes the fee is 4'380, and 10 less 1 less 0.00004380 is 8.99995620.
    EXPECT_EQ(Get<QLabel>("labelCoinControlChange").text(), "~8.99995620 tVRX");
    Send();
    ASSERT_EQ(Pooled().size(), 1U);
    std::set<COutPoint> spent;
    for (const CTxIn& txin : LastSent().vin)
        spent.insert(txin.prevout);
    EXPECT_EQ(spent, ticked);
    EXPECT_EQ(std::ranges::count(LastSent().vout, BuildScriptForDestination(change), &CTxOut::scriptPubKey), 1);
    EXPECT_TRUE(Get<QLabel>("labelCoinControlAutomaticallySelected").isVisible()) << "the next bill is another one";
}

TEST_F(SendPage, ShowsTheWholeRecipientInASmallWindow)
{
    const auto isShown = [this] {
        page->resize(page->minimumSizeHint());
        QCoreApplication::processEvents();
        const auto& amount = *Entries()[0]->findChild<QWidget*>("payAmount");
        // The visible part equals the whole field only if the scroll area cuts nothing off. This
        // is tried at the smallest size of the page: plain, with the fees open, and with coins
        // chosen.
        return amount.visibleRegion().boundingRect() == amount.rect();
    };
    EXPECT_TRUE(isShown());
    Click("buttonChooseFee");
    EXPECT_TRUE(isShown());
    Click("buttonMinimizeFee");
    UseCoinControl();
    WhenAsked<CoinControlDialog>([](CoinControlDialog& dialog) {
        dialog.findChild<QPushButton*>("pushButtonSelectAll")->click();
        dialog.accept();
    });
    Click("pushButtonCoinControl");
    EXPECT_TRUE(isShown());
}

TEST_F(SendPage, ForgetsTickedCoinsThatHaveGone)
{
    UseCoinControl();
    WhenAsked<CoinControlDialog>([](CoinControlDialog& dialog) {
        dialog.findChild<QPushButton*>("pushButtonSelectAll")->click();
        dialog.accept();
    });
    Click("pushButtonCoinControl");
    EXPECT_EQ(Get<QLabel>("labelCoinControlQuantity").text(), "3");
    CAmount nFee = 0;
    std::string strReason;
    // One coin is enough for this payment, so one of the three ticked coins goes. Its change is a
    // new coin that nobody has ticked, hence 2.
    ASSERT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason; // by a command
    Settle();
    EXPECT_EQ(Get<QLabel>("labelCoinControlQuantity").text(), "2");

    WhenAsked<CoinControlDialog>([&](CoinControlDialog& dialog) {
        // The dialog was filled before this payment and may hand back a coin that is spent by now.
        // The page must drop it as well, which leaves 1.
        ASSERT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason; // while the user looks at them
        Settle();
        dialog.accept();
    });
    Click("pushButtonCoinControl");
    AskAndWait([] {});
    QCoreApplication::processEvents();
    EXPECT_EQ(Get<QLabel>("labelCoinControlQuantity").text(), "1");
}

TEST_F(SendPage, SplitsWhatTheUserKeeps)
{
    UseCoinControl();
    const std::string strOwn = ToText(NewAddress());
    Fill(*Entries()[0], strOwn, "2");
    Click("splitBlockCheckBox");
    // The first five are not whole numbers from 1 on. The last one is, but 2 VRX in 100'000 parts
    // gives only 2'000 units for each.
    for (const char* count : {"", "0", "abc", "-3", "2.5", "100000"}) {
        Type("splitBlockLineEdit", "");
        Type("splitBlockLineEdit", count);
        const std::string strWarning = Send();
        EXPECT_TRUE(strWarning.starts_with("The number of outputs") || strWarning.starts_with("Each output"))
            << count << ": " << strWarning;
    }
    Type("splitBlockLineEdit", "4");
    EXPECT_EQ(Get<QLabel>("labelBlockSize").text(), "0.50000000 tVRX");
    options->setDisplayUnit(MertuneUnits::mVRX);
    // The label must follow the unit without any change to the recipient or the split.
    EXPECT_EQ(Get<QLabel>("labelBlockSize").text(), "500.00000 mtVRX");
    EXPECT_THAT(Send(), HasSubstr("split into 4 outputs"));
    ASSERT_EQ(Pooled().size(), 1U);
    EXPECT_EQ(std::ranges::count(LastSent().vout, UNITS_PER_COIN / 2, &CTxOut::nValue), 4);

    // The unit is mVRX now, so 1000 stands for one VRX, as Arrived confirms at the end. Splitting
    // is refused as the address is the friend's, and the box is unticked.
    Fill(*Entries()[0], NewFriend(), "1000");
    EXPECT_THAT(Send(), HasSubstr("outside addresses"));
    EXPECT_FALSE(Get<QCheckBox>("splitBlockCheckBox").isChecked());
    Click("splitBlockCheckBox");
    // The box is ticked again, but without coin control Send passes no choice of coins, so it has
    // no effect.
    UseCoinControl(false); // now nobody sees the box
    EXPECT_THAT(Send(), Not(HasSubstr("split")));
    EXPECT_EQ(Arrived(), UNITS_PER_COIN);
}

TEST_F(SendPage, PaysTheFeeThatTheUserHasSet)
{
    Click("buttonChooseFee");
    Click("radioCustomFee");
    Click("radioCustomAtLeast");
    TypeInto(*Get<MertuneAmountField>("customFee").focusProxy(), "0.00123457");
    Fill(*Entries()[0], NewFriend(), "1");
    // The page must write the user's fee back before it prepares the payment, or this rate would
    // be used.
    wallet->settings.payTxFeeRate = CFeePerKilobyte(77'777); // by a command
    EXPECT_THAT(Send(), HasSubstr("0.00123457 tVRX"));
    ASSERT_EQ(Pooled().size(), 1U);
    EXPECT_EQ(FeeOf(LastSent()), 123'457);

    Click("buttonMinimizeFee");
    EXPECT_EQ(Get<QLabel>("labelFeeMinimized").text(), "0.00123457 tVRX");
    // The old page must be gone before the new one is built, for its destructor stores the fees
    // that the new one reads.
    page.reset();
    OpenPage();
    EXPECT_TRUE(Get<QRadioButton>("radioCustomFee").isChecked());
    EXPECT_EQ(Get<MertuneAmountField>("customFee").value(), 123'457);

    Click("buttonChooseFee");
    Click("checkBoxMinimumFee");
    // At the minimum the field shows 10'000 and is closed to typing.
    EXPECT_EQ(Get<MertuneAmountField>("customFee").value(), 10'000);
    EXPECT_FALSE(Get<QWidget>("customFee").isEnabled());
    Get<QRadioButton>("radioSmartFee").click();
    Get<QSlider>("sliderSmartFee").setValue(24);
    AskAndWait([] {});
    // With the recommended fee chosen, the custom rate must not linger in the wallet. The slider
    // at 24 stands for a target of one block.
    EXPECT_EQ(wallet->settings.payTxFeeRate, CFeePerKilobyte(0));
    EXPECT_EQ(wallet->settings.nConfirmTargetBlocks, 1);
    EXPECT_TRUE(Get<QWidget>("labelSmartFee2").isVisible()) << "nobody knows yet what is usual";
}

TEST_F(SendPage, ClosesTheFeesForQuickTX)
{
    Click("buttonChooseFee");
    EXPECT_TRUE(Get<QWidget>("frameFeeSelection").isVisible());
    Click("radioCustomFee");
    // This high fee must come into play nowhere: QuickTX shows its own 0.01, and the rate in the
    // wallet is 0.
    TypeInto(*Get<MertuneAmountField>("customFee").focusProxy(), "0.5");
    Click("checkQuickTX");
    EXPECT_FALSE(Get<QWidget>("frameFeeSelection").isVisible() || Get<QWidget>("buttonChooseFee").isVisible());
    EXPECT_EQ(Get<QLabel>("labelFeeMinimized").text(), "0.01000000 tVRX");
    AskAndWait([] {});
    EXPECT_EQ(wallet->settings.payTxFeeRate, CFeePerKilobyte(0)) << "nobody sees the other fee";
    page.reset();
    // A global that other tests share, so it is put back at the end. The checks in between do not
    // stop the test, so that line is reached even when one fails.
    fLiteMode = true;
    OpenPage();
    EXPECT_FALSE(Get<QWidget>("checkQuickTX").isVisible());
    EXPECT_TRUE(Get<QWidget>("buttonChooseFee").isVisible());
    fLiteMode = false;
}

TEST_F(SendPage, GoesOnWhileOthersHoldTheLocks)
{
    UseCoinControl();
    const std::string strAddress = NewFriend();
    // Stays until the end of the test, so all the typing and clicking below happens while the
    // locks are held.
    const CHeldLocks rescan(*wallet);
    QElapsedTimer timer;
    timer.start();
    Fill(*Entries()[0], strAddress, "1.5");
    Click("checkBoxCoinControlChange");
    Type("lineEditCoinControlChange", strAddress);
    Click("splitBlockCheckBox");
    Click("checkQuickTX");
    Click("checkQuickTX");
    Click("buttonChooseFee");
    Click("radioCustomFee");
    TypeInto(*Get<MertuneAmountField>("customFee").focusProxy(), "0.001");
    options->setDisplayUnit(MertuneUnits::mVRX);
    Click("addButton");
    Entries()[0]->findChild<QToolButton*>("deleteButton")->click();
    EXPECT_LT(timer.elapsed(), 5'000);
    // The change of unit, too, must reach the fee and the entries without the locks.
    EXPECT_EQ(Get<MertuneAmountField>("customFee").findChild<QComboBox*>()->currentText(), "mtVRX");
    EXPECT_EQ(Entries()[0]->findChild<QComboBox*>()->currentText(), "mtVRX");
}

TEST_F(SendPage, CanBeReadInAllLanguages)
{
    LoadLook();
    // A very large sum, so that the labels of the summary are as wide as they may get.
    const CWalletCoin rich{.nAmount = 4'625'000 * UNITS_PER_COIN};
    UseCoinControl();
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        // A new page for each language, since its texts are set when it is built. The translator
        // must be installed before that, and removes itself at the end of each round.
        OpenPage();
        page->resize(1'000, 768);
        EXPECT_LE(page->minimumSizeHint().height(), 630) << "the main window must fit a small screen";
        Click("buttonChooseFee");
        Click("radioCustomFee");
        Get<QWidget>("widgetCoinControl").show();
        ShowSummary(*page, *model, CChosenCoins(std::vector{rich}), {.amounts = {1}});
        QCoreApplication::processEvents();
        EXPECT_EQ(FindFaults(*page).join('\n').toStdString(), "") << language.toStdString();
        Click("buttonMinimizeFee");
    }
}

TEST_F(SendPage, AsksForThePassphrase)
{
    ASSERT_TRUE(model->setWalletEncrypted("right"));
    std::vector<PassphraseContext> contexts;
    SecureString strPassphrase = "wrong";
    // Answers each request at once with whatever strPassphrase holds at that moment, so a later
    // assignment changes the answer.
    QObject::connect(model.get(), &WalletModel::requireUnlock, [&](PassphraseContext context) {
        contexts.push_back(context);
        model->unlockWallet(strPassphrase, false);
    });
    Fill(*Entries()[0], NewFriend(), "1");
    // The wrong passphrase ends the payment before any question, and the entry keeps what was
    // typed.
    EXPECT_EQ(Send(), "");
    EXPECT_FALSE(Entries()[0]->isClear());
    strPassphrase = "right";
    EXPECT_NE(Send(), "");
    EXPECT_THAT(contexts, ElementsAre(PassphraseContext::SendCoins, PassphraseContext::SendCoins));
    EXPECT_EQ(Arrived(), UNITS_PER_COIN);

    // It is locked again but for staking while the user thinks about the question.
    Fill(*Entries()[0], NewFriend(), "1");
    WhenAsked<QMessageBox>([&](QMessageBox& question) {
        model->lockWallet();
        // With true the wallet opens for staking only. The commit then fails at first, the page
        // asks for a full unlock, gets it from the handler above and commits the same transaction
        // again.
        model->unlockWallet("right", true);
        question.button(QMessageBox::Yes)->click();
    });
    Click("sendButton");
    EXPECT_EQ(contexts.back(), PassphraseContext::UnlockFull);
    // Two in all, one from each payment: the second try must not pay twice.
    EXPECT_EQ(Arrived(), 2 * UNITS_PER_COIN);
    EXPECT_THAT(messages, ElementsAre());
}
