/*
 * Drives the window as a user does, finding its fields and buttons by object name, and checks the
 * texts and states that it shows. The fixture holds one address of the tested wallet and one from
 * a second wallet that plays the other owner. Show replaces the window by a new one, so nothing
 * typed or chosen before survives it. Tests that pay follow one order: MakeAddress, money given to
 * that address, Show(1), MakePayment, and then Sign on the same window, which finds the hex
 * already in its field.
 */
#include "foundation/encodings.h"
#include "qt/dialogs/address_book_page.h"
#include "qt/kit/look.h"
#include "qt/models/models_for_tests.h"
#include "qt/pages/amount_field.h"
#include "qt/pages/coin_control_dialog.h"
#include "qt/tools/multisig_dialog.h"
#include "script/address.h"
#include "support/modal_windows.h"
#include "support/window_faults.h"

#include <QClipboard>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTableView>
#include <QTest>
#include <QTextEdit>
#include <QToolButton>
#include <QTranslator>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// The window of one owner. The other has a wallet of his own, whose keys are typed where he is asked.
struct Multisig : testing::Test, CTestModels
{
    void Show(int nTab)
    {
        // The new window is built before the old one is deleted by the assignment.
        dialog = std::make_unique<MultisigDialog>(*model, nullptr);
        dialog->showTab(nTab);
        // MakePayment sends a key to the widget with the focus, which the window has reliably only
        // when it is active.
        EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
    }

    // From the top.
    template<typename Widget = QLineEdit>
    QList<Widget*> All(const char* name) const
    {
        return dialog->findChildren<Widget*>(name);
    }
    template<typename Widget = QLineEdit>
    Widget& The(const char* name, int n = 0) const
    {
        // n counts from 0, and at least n + 1 widgets must have this name, as `at` does not allow
        // an index beyond the end.
        return *All<Widget>(name).at(n);
    }
    void Click(const char* name, int n = 0) const { The<QAbstractButton>(name, n).click(); }
    // Presses the button, and returns what is told then.
    std::string Order(const char* button, const char* status) const
    {
        // click() returns after the connected slots have run, so the status can be read at once.
        Click(button);
        return The<QTextEdit>(status).toPlainText().toStdString();
    }
    std::string Sign() const { return Order("signButton", "signButtonStatus"); }
    bool CanCommit() const { return The<QPushButton>("commitButton").isEnabled(); }

    static QString ToText(const CTxDestination& address)
    {
        return QString::fromStdString(CEncodedAddress(address).ToBase58());
    }
    // The public key as hex, the form in which an owner passes it to others. The address must hold
    // a CKeyID, otherwise std::get throws.
    static QString KeyText(CWallet& of, const CTxDestination& address)
    {
        CPubKey pubkey;
        EXPECT_TRUE(of.FindPubKey(std::get<CKeyID>(address), pubkey));
        return QString::fromStdString(HexEncode(pubkey));
    }
    // The private key in the text form that is typed into the fields of the sign tab.
    static QString SecretText(const CWallet& of, const CTxDestination& address)
    {
        CKey key;
        EXPECT_TRUE(of.FindKey(std::get<CKeyID>(address), key));
        CEncodedSecret secret;
        secret.SetFromKey(key);
        return QString::fromStdString(secret.ToBase58());
    }

    std::vector<std::string> Labels(const char* name) const
    {
        // Carries out deletions that are still queued, so that frames just removed are not found
        // again.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        std::vector<std::string> labels;
        for (const QLabel* label : All<QLabel>(name))
            labels.push_back(label->text().toStdString());
        return labels;
    }

    // Both must sign. Returns what the window says.
    std::string MakeAddress(const char* label)
    {
        Show(0);
        The<QSpinBox>("enterMSpinbox").setValue(2);
        The("multisigAddressLabel").setText(label);
        // An address is enough for the own key, because this wallet can look up its public key.
        // The other owner's is unknown here and is typed in full.
        The("address", 0).setText(ToText(ours));
        The("address", 1).setText(KeyText(*other, theirs));
        return Order("addMultisigButton", "addMultisigStatus");
    }

    // Fills in a payment of 1 coin from there to the other, and returns what the window says.
    std::string MakePayment()
    {
        // Has to be set up before the click, which does not return until the coin dialog is
        // closed.
        WhenAsked<CoinControlDialog>([](CoinControlDialog& coins) {
            coins.findChild<QPushButton*>("pushButtonSelectAll")->click();
            coins.accept();
        });
        Click("pushButtonCoinControl");
        The("destinationAddress").setText(ToText(theirs));
        The<MertuneAmountField>("destinationAmount").setValue(UNITS_PER_COIN);
        // Return is pressed inside a field rather than on the button, which also checks that the
        // create button is the default of this tab.
        The<MertuneAmountField>("destinationAmount").setFocus();
        QTest::keyClick(dialog->focusWidget(), Qt::Key_Return);
        return The<QTextEdit>("createButtonStatus").toPlainText().toStdString();
    }

    // The order of these members matters: the second wallet must be open before an address is
    // taken from it, and the window, declared last, is destroyed first, while the model it refers
    // to still lives.
    const std::shared_ptr<CWallet> other = Open("friend.dat");
    const CTxDestination ours = NewAddress(), theirs = NewAddress(*other);
    std::unique_ptr<MultisigDialog> dialog;
};

} // namespace

TEST_F(Multisig, NumbersWhatTheUserAddsAndRemoves)
{
    Show(0);
    EXPECT_THAT(Labels("addressLabel"), ElementsAre("Address / Key 1:", "Address / Key 2:"));
    // The window starts with 2 rows, and 13 more make the full 15; the next click is refused.
    for (int i = 0; i < 13; ++i)
        EXPECT_EQ(Order("addAddressButton", "addMultisigStatus"), "");
    EXPECT_EQ(Order("addAddressButton", "addMultisigStatus"), "Maximum possible addresses reached. (15)");
    The("address", 1).setText("second");
    // Deletes the first row, so 14 are left, and what was typed in the second row is now found in
    // the first.
    QTest::mouseClick(&The<QToolButton>("addressDeleteButton"), Qt::LeftButton);
    EXPECT_EQ(Labels("addressLabel").back(), "Address / Key 14:");
    EXPECT_EQ(The("address").text(), "second");
    Click("addAddressButton");
    EXPECT_EQ(Labels("addressLabel").back(), "Address / Key 15:");

    Show(1);
    const QWidget& inputs = The<QWidget>("txInputsScrollArea");
    EXPECT_FALSE(inputs.isVisible());
    Click("addInputButton");
    EXPECT_THAT(Labels("txInputIdLabel"), ElementsAre("1. Tx Hash: "));
    EXPECT_TRUE(inputs.isVisible());
    Click("inputDeleteButton");
    EXPECT_FALSE(inputs.isVisible());
    // A new window has one destination. The second is added and a row deleted, and the one that is
    // left must be number 1.
    Click("addDestinationButton");
    Click("destinationDeleteButton");
    EXPECT_THAT(Labels("destinationAddressLabel"), ElementsAre("1. Address: "));
    // No destination is left now and no input was added, so the fields raise no objection and the
    // answer comes from the wallet.
    Click("destinationDeleteButton");
    EXPECT_EQ(Order("createButton", "createButtonStatus"), "Coins unavailable (unconfirmed/spent)");
}

TEST_F(Multisig, MakesAnAddressFromKeysAndTheBook)
{
    wallet->SetAddressBookEntry(ours, "Ours", "receive");
    Settle();
    Show(0);
    WhenAsked<AddressBookPage>([](AddressBookPage& book) {
        auto& table = *book.findChild<QTableView*>();
        for (int row = 0; row < table.model()->rowCount(); ++row)
            if (table.model()->index(row, 0).data() == "Ours")
                table.selectRow(row);
        book.accept();
    });
    Click("addressBookButton");
    EXPECT_EQ(The("address").text(), ToText(ours));
    // Text from the user must show up in the status with its tags intact; had it been taken for
    // rich text, toPlainText would return it without them.
    QApplication::clipboard()->setText("<b>bold</b>");
    Click("addressPasteButton", 1);
    EXPECT_THAT(Order("addMultisigButton", "addMultisigStatus"), HasSubstr("<b>bold</b>"));

    EXPECT_THAT(MakeAddress("Together"), StartsWith("Multisignature address "));
    // The first two lines are the message, and everything from the third on is the redeem.
    const QString redeem = The<QTextEdit>("addMultisigStatus").toPlainText().section('\n', 2);
    EXPECT_EQ(redeem, QString("2 %1 %2 2 OP_CHECKMULTISIG").arg(KeyText(*wallet, ours), KeyText(*other, theirs)));
    Show(0);
    EXPECT_EQ(Order("importAddressButton", "addMultisigStatus"), "Import box empty!");
    The("importRedeem").setText(redeem);
    EXPECT_THAT(Order("importAddressButton", "addMultisigStatus"), HasSubstr(redeem.toStdString()));
}

TEST_F(Multisig, TakesTheProgressAwayWithTheEndOfItsSearch)
{
    std::vector<int> percents;
    QObject::connect(model.get(), &WalletModel::showProgress, [&](const QString&, int n) { percents.push_back(n); });
    // On the report of 0 the searching thread is held until the model has polled on its own
    // thread, so the start of the progress is sure to be shown. The blocking call would hang if
    // the signal came on the thread of the model itself.
    const boost::signals2::scoped_connection seen = wallet->ShowProgress.connect([this](const std::string&, int n) {
        if (n == 0)
            QMetaObject::invokeMethod(model.get(), [this] { model->Poll(); }, Qt::BlockingQueuedConnection);
    });
    Show(0);
    The("importRedeem")
        .setText(QString("1 %1 %2 2 OP_CHECKMULTISIG").arg(KeyText(*wallet, ours), KeyText(*other, theirs)));
    Click("importAddressButton");
    // Guards the next line, as back() must not be called on an empty vector.
    ASSERT_FALSE(percents.empty());
    // Checked right after the click, with no further wait: the Poll in AddAddress must already
    // have delivered the end.
    EXPECT_EQ(percents.back(), 100);
}

TEST_F(Multisig, CommitsOnlyWhatBothHaveSigned)
{
    MakeAddress("Together");
    // The message begins "Multisignature address X has", so the word with index 2 is the address.
    const QString address = The<QTextEdit>("addMultisigStatus").toPlainText().section(' ', 2, 2);
    Give({CEncodedAddress(address.toStdString()).GetDestination()}, 10 * UNITS_PER_COIN);
    Settle();

    Show(1);
    EXPECT_THAT(MakePayment(), StartsWith("Transaction has successfully created with a fee of 0.00"));
    EXPECT_EQ(The<QLabel>("labelQuantity_int").text(), "1");
    EXPECT_EQ(The<QLabel>("labelAmount_int").text(), "10.00");
    const QString unsignedHex = The("transactionHex").text();
    // The payment made before stays in the hex field, but its message must go, or it would seem to
    // belong to the new address.
    The("destinationAddress").setText("lost");
    EXPECT_EQ(Order("createButton", "createButtonStatus"), "") << "nothing has been made for this address";

    // No key is typed, so the wallet signs with its own, which is one of the two signatures
    // needed.
    EXPECT_THAT(Sign(), HasSubstr("To " + ToText(theirs).toStdString() + ": 1.00000000 tVRX\n"));
    const QString half = The<QTextEdit>("signButtonStatus").toPlainText().section("Tx Hex: ", 1);
    EXPECT_FALSE(CanCommit());
    The("transactionHex").setText(half);
    // The row is left blank at first, and a blank row is treated as a wrong key, not skipped.
    Click("addPrivKeyButton");
    EXPECT_EQ(Sign(), "Invalid private key");
    The("key").setText(SecretText(*other, theirs));
    EXPECT_THAT(Sign(), HasSubstr("Complete: true!"));
    EXPECT_TRUE(CanCommit());

    The("transactionHex").setText(unsignedHex);
    EXPECT_FALSE(CanCommit()) << "the finished payment is not the one that the user sees";
    // The other owner's key is still typed in, and it alone signs: had the wallet added its own,
    // the payment would be complete here.
    EXPECT_THAT(Sign(), HasSubstr("Complete: false."));
    EXPECT_FALSE(CanCommit());
    // The half that this wallet signed and the typed key together complete the payment again.
    The("transactionHex").setText(half);
    Sign();
    EXPECT_THAT(Order("commitButton", "signButtonStatus"), StartsWith("Transaction has been successfully published"));
    EXPECT_FALSE(CanCommit());
    // The coin chosen for the payment is spent, so the choice is empty after publishing.
    EXPECT_EQ(The<QLabel>("labelQuantity_int").text(), "0");
    Confirm();
    EXPECT_EQ(other->GetBalance(), UNITS_PER_COIN);
}

TEST_F(Multisig, AsksForThePassphraseAlsoWhileTheWalletStakes)
{
    MakeAddress("");
    const QString address = The<QTextEdit>("addMultisigStatus").toPlainText().section(' ', 2, 2);
    Give({CEncodedAddress(address.toStdString()).GetDestination()}, 10 * UNITS_PER_COIN);
    ASSERT_TRUE(model->setWalletEncrypted("wallet"));
    // With true the wallet is open for staking only, which must not be enough to sign.
    ASSERT_TRUE(model->unlockWallet("wallet", true));
    Settle();
    Show(1);
    MakePayment();
    // Nothing answers requireUnlock yet, so the wallet stays as it was and the signing fails.
    EXPECT_EQ(Sign(), "Error: Your wallet is locked. Please enter the wallet passphrase first.");
    QObject::connect(model.get(), &WalletModel::requireUnlock, dialog.get(),
                     [this](PassphraseContext) { EXPECT_TRUE(model->unlockWallet("wallet", false)); });
    // Unlocked fully, the wallet signs; the payment still lacks the signature of the other owner.
    EXPECT_THAT(Sign(), HasSubstr("Complete: false."));
}

TEST_F(Multisig, LeavesNoKeysBehind)
{
    Show(2);
    std::vector<QString> secrets; // in the memory of the fields
    for (const int n : {0, 1}) {
        Click("addPrivKeyButton");
        The("key", n).setText(QString("secret %1").arg(n));
        // A copied QString shares its characters with the original until one of them is changed
        // the usual way. The copies therefore look into the buffers of the fields, and show it
        // when these are overwritten in place.
        secrets.push_back(The("key", n).text());
    }
    Click("keyDeleteButton");
    // Blank after trimming, though the copy was never touched: the characters themselves were
    // wiped. The first key goes with its row, the second with the window.
    EXPECT_EQ(secrets[0].trimmed(), "");
    dialog.reset();
    EXPECT_EQ(secrets[1].trimmed(), "");
}

TEST_F(Multisig, CanBeReadInAllLanguages)
{
    LoadLook();
    for (const QString& language : QDir(":/translations").entryList()) {
        // Lives for one round of the loop; its destructor takes it out of the application before
        // the next language is installed.
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        for (const int nTab : {0, 1, 2}) {
            Show(nTab);
            // click() works on buttons of hidden tabs too, so each window gets an extra row in all
            // four lists, whichever tab is seen.
            for (const char* button :
                 {"addAddressButton", "addInputButton", "addDestinationButton", "addPrivKeyButton"})
                Click(button);
            QStringList faults;
            // The frames have their places after some rounds.
            EXPECT_TRUE(QTest::qWaitFor([&] { return (faults = FindFaults(*dialog)).empty(); }, 1'000))
                << language.toStdString() << ", tab " << nTab << ": " << faults.join('\n').toStdString();
        }
    }
}

TEST_F(Multisig, TakesTheLongestPaymentThatNodesPassOn)
{
    Show(2);
    // Two hex digits stand for one byte, so 99,999 bytes make 199,998 characters. A QLineEdit cuts
    // its text at 32,767 unless maxLength is raised, and the hex would lose its end without
    // notice.
    const QString hex(2 * 99'999, 'f');
    The("transactionHex").setText(hex);
    EXPECT_EQ(The("transactionHex").text().size(), hex.size());
}
