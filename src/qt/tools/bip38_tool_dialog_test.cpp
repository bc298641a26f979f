/*
 * Works the dialog through its own fields and buttons, over a wallet from CTestModels, and reads
 * the outcome off the same widgets. An order is a press of a button and then a look at the status
 * label of that tab: for encrypting and decrypting an empty label means success, while an import
 * also reports success in words. What the fields hold is then compared with what the wallet and
 * the BIP38 functions say without the dialog.
 */
#include "qt/dialogs/address_book_page.h"
#include "qt/kit/look.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/bip38_tool_dialog.h"
#include "script/address.h"
#include "support/modal_windows.h"
#include "support/window_faults.h"
#include "wallet/address_book.h"
#include "wallet/bip38.h"

#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QTest>
#include <QTranslator>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace {

// The dialog is a member and the models are a base, so the dialog is destroyed first, as its
// reference to the model requires.
struct Bip38Tool : testing::Test, CTestModels
{
    void Show(int nTab)
    {
        tool = std::make_unique<Bip38ToolDialog>(*model, nullptr);
        // Tab 0 encrypts and tab 1 decrypts and imports.
        tool->findChild<QTabWidget*>()->setCurrentIndex(nTab);
        tool->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(tool.get()));
    }
    // The name must be one from the form: the pointer found is dereferenced unchecked, here and in
    // Click and Order.
    QLineEdit& Field(const char* name) const { return *tool->findChild<QLineEdit*>(name); }
    void Click(const char* name) const { tool->findChild<QAbstractButton*>(name)->click(); }
    // Presses the button, and returns what is told then.
    std::string Order(const char* button, const char* status) const
    {
        Click(button);
        return tool->findChild<QLabel*>(status)->text().toStdString();
    }
    std::string Encrypt() const { return Order("encryptKeyButton_ENC", "statusLabel_ENC"); }
    std::string Decrypt() const { return Order("decryptKeyButton_DEC", "statusLabel_DEC"); }
    std::string Import() const { return Order("importAddressButton_DEC", "statusLabel_DEC"); }

    static QString ToText(const CTxDestination& address)
    {
        return QString::fromStdString(CEncodedAddress(address).ToBase58());
    }

    std::unique_ptr<Bip38ToolDialog> tool;
};

} // namespace

TEST_F(Bip38Tool, EncryptsKeysOfTheWallet)
{
    const CTxDestination address = NewAddress();
    wallet->SetAddressBookEntry(address, "Savings", "receive");
    const std::shared_ptr<CWallet> other = Open("friend.dat");
    const CTxDestination foreign = NewAddress(*other);
    ASSERT_TRUE(model->setWalletEncrypted("wallet"));
    Settle();
    Show(0);

    const QString script = ToText(CScriptID(num160()));
    // Nobody answers requireUnlock yet, so the last case, where address and passphrase are both
    // good, gets as far as the locked wallet and ends there. The others fail earlier: a blank in
    // the passphrase, an address that lost its last character and so its checksum, and a
    // well-formed address that stands for a script.
    const struct
    {
        QString address, passphrase;
        std::string strExpected;
    } refused[] = {
        {ToText(address), "two words",
         "The entered passphrase is invalid.   is not valid Allowed: 0-9,a-z,A-Z,\"@!#$%&'()*+,-./:;<=>?`{|}~^_[]\\"},
        {ToText(address).chopped(1), "x", "The entered address is invalid. Please check the address and try again."},
        {script, "x", "The entered address does not refer to a key. Please check the address and try again."},
        {ToText(address), "x", "Wallet unlock was cancelled."},
    };
    for (const auto& test : refused) {
        Field("addressIn_ENC").setText(test.address);
        Field("passphraseIn_ENC").setText(test.passphrase);
        EXPECT_EQ(Encrypt(), test.strExpected);
    }

    // From here on a request to unlock succeeds. The dialog is the context of the connection,
    // which therefore ends with it.
    QObject::connect(model.get(), &WalletModel::requireUnlock, tool.get(),
                     [this](PassphraseContext) { EXPECT_TRUE(model->unlockWallet("wallet", false)); });
    // This key lies in friend.dat, so unlocking helps nothing and the lookup in the wallet fails.
    Field("addressIn_ENC").setText(ToText(foreign));
    EXPECT_EQ(Encrypt(), "Private key for the entered address is not available.");
    EXPECT_EQ(Field("encryptedKeyOut_ENC").text(), "");

    // Has to be in place before the click that opens the book. The row is looked up by its label,
    // so the order of the entries does not matter.
    WhenAsked<AddressBookPage>([](AddressBookPage& book) {
        auto& table = *book.findChild<QTableView*>();
        for (int row = 0; row < table.model()->rowCount(); ++row)
            if (table.model()->index(row, 0).data() == "Savings")
                table.selectRow(row);
        book.accept();
    });
    Click("addressBookButton_ENC");
    EXPECT_EQ(Field("addressIn_ENC").text(), ToText(address));
    // The loop above left "x" here. The new passphrase is typed to whatever has the focus, so the
    // decryption below works only if picking an address has moved the focus to the passphrase
    // field.
    Field("passphraseIn_ENC").clear();
    QTest::keyClicks(tool->focusWidget(), "~Pass^1");
    EXPECT_EQ(Encrypt(), "");
    CKey key;
    ASSERT_TRUE(Bip38DecryptKey(Field("encryptedKeyOut_ENC").text().toStdString(), "~Pass^1", key));
    EXPECT_EQ(CTxDestination(key.DerivePubKey().GetID()), address);

    // Passphrase and unlocking are as good as before, so the foreign address alone makes this
    // fail, and the result of the earlier success must go from the output field.
    Field("addressIn_ENC").setText(ToText(foreign));
    EXPECT_NE(Encrypt(), "");
    EXPECT_EQ(Field("encryptedKeyOut_ENC").text(), "") << "the key of one address beside another, on paper for years";
}

TEST_F(Bip38Tool, TakesInAKeyWithItsMoneyAndKeepsItsLabel)
{
    const std::shared_ptr<CWallet> other = Open("friend.dat");
    const CTxDestination address = NewAddress(*other);
    // The coins are paid while the key is still unknown to the wallet under test. The balance can
    // rise by 7 coins later only if the import also finds payments of the past.
    Give({address}, 7 * UNITS_PER_COIN);
    wallet->SetAddressBookEntry(address, "Paper", "send");
    CKey key;
    ASSERT_TRUE(other->FindKey(std::get<CKeyID>(address), key));
    const CAmount nBefore = wallet->GetBalance();

    Show(1);
    // Nothing has been decrypted yet, so there is no key to take in.
    EXPECT_EQ(Import(), "Data Not Valid. Please try again.");
    // Encrypted without the dialog, so the letters beyond ASCII must come out of the passphrase
    // field in a form that matches. A spelling without them has to fail.
    Field("encryptedKeyIn_DEC").setText(QString::fromStdString(Bip38EncryptKey(key, "Grüße")));
    Field("passphraseIn_DEC").setText("Grusse");
    EXPECT_EQ(Decrypt(), "Failed to decrypt. Please check the key and passphrase and try again.");
    EXPECT_EQ(Field("decryptedKeyOut_DEC").text(), "");
    Field("passphraseIn_DEC").setText("Grüße");
    EXPECT_EQ(Decrypt(), "");
    EXPECT_EQ(Field("addressOut_DEC").text(), ToText(address));
    CEncodedSecret secret;
    ASSERT_TRUE(secret.SetBase58Text(Field("decryptedKeyOut_DEC").text().toStdString()));
    EXPECT_EQ(secret.ToKey().SecretAsNumber(), key.SecretAsNumber());

    // An import needs the address on display to belong to the decrypted key. Another address of
    // the same friend is refused, and putting the right one back is enough to go on, without a
    // second decryption.
    Field("addressOut_DEC").setText(ToText(NewAddress(*other)));
    EXPECT_EQ(Import(), "Data Not Valid. Please try again.");
    Field("addressOut_DEC").setText(ToText(address));
    EXPECT_EQ(Import(), "Successfully Added Private Key To Wallet");
    EXPECT_EQ(wallet->GetBalance(), nBefore + 7 * UNITS_PER_COIN);
    // The label survives, while the purpose changes from "send" to "receive", because the wallet
    // now owns the address.
    EXPECT_EQ(wallet->addressBook.GetName(address), "Paper");
    EXPECT_EQ(wallet->addressBook.GetEntries().at(address).purpose, "receive") << "it was somebody else's";
    EXPECT_EQ(Import(), "Key Already Held By Wallet");
}

TEST_F(Bip38Tool, LeavesNoSecretsBehind)
{
    Show(1);
    // A QString shares its buffer with its copies until one of them is changed through the normal
    // interface. These copies therefore look into the very memory of the fields and show whether
    // it was overwritten in place; a field that merely let go of its text would leave them intact.
    std::vector<QString> secrets; // in the memory of the fields
    for (const char* name : {"passphraseIn_ENC", "passphraseIn_DEC", "decryptedKeyOut_DEC"}) {
        Field(name).setText(QString("secret of %1").arg(name));
        secrets.push_back(Field(name).text());
        secrets.push_back(Field(name).displayText());
    }
    Click("clearButton_DEC");
    // A cleared line edit can normally bring its text back by undo, so the history must be gone
    // too.
    Field("decryptedKeyOut_DEC").undo();
    EXPECT_EQ(Field("decryptedKeyOut_DEC").text(), "");
    tool.reset();
    // Blanks count as wiped, hence the trimming: overwriting keeps the length of a shared buffer.
    for (const QString& secret : secrets)
        EXPECT_EQ(secret.trimmed().toStdString(), "");
}

TEST_F(Bip38Tool, CanBeReadInAllLanguages)
{
    LoadLook();
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        // Installed before the dialog is built, so that its texts are made in this language. The
        // translator removes itself from the application when it is destroyed at the end of the
        // round.
        QCoreApplication::installTranslator(&translator);
        for (const int nTab : {0, 1}) {
            Show(nTab);
            // A tab is not among the characters that the passphrase message allows.
            Field("passphraseIn_ENC").setText("\t");
            (nTab == 0 ? Encrypt() : Decrypt()); // the longest texts
            // Lets the layout adapt to the new status text before the window is examined.
            QCoreApplication::processEvents();
            EXPECT_EQ(FindFaults(*tool).join('\n').toStdString(), "") << language.toStdString() << ": tab " << nTab;
        }
    }
}
