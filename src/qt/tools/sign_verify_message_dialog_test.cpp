/*
 * Drives the dialog for signing and verifying as a user would, with clicks and typed keys, and
 * reads the answers from its labels. The fixture gives the dialog a model with a wallet, opens it
 * on the signing tab and waits until its window is active. Sign and Verify press the button of
 * their tab and return the text that the user then sees. The tests follow a signature into the
 * verifying code, and check that neither signatures nor answers outlast what they were made for.
 */
#include "qt/models/models_for_tests.h"
#include "qt/tools/sign_verify_message_dialog.h"
#include "script/address.h"
#include "script/signed_message.h"
#include "support/window_faults.h"

#include <QApplication>
#include <QClipboard>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTest>
#include <QToolButton>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <initializer_list>
#include <string>
#include <utility>
#include <variant>

namespace {

using testing::HasSubstr;

// The dialog is declared last, so it goes first, before the model of the base class to which it
// holds a plain pointer.
struct Signatures : testing::Test, CTestModels
{
    Signatures()
    {
        dialog.setModel(model.get());
        dialog.showTab_SM();
        // Typed keys and focus work only in an active window, so the tests must not start before
        // this.
        EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
    }

    // The fields are found by their object names in the form. An unknown name gives a null
    // pointer, which is dereferenced here, so a renamed field needs its new name in the tests as
    // well.
    QLineEdit& Line(const char* name) const { return *dialog.findChild<QLineEdit*>(name); }
    QPlainTextEdit& Message(const char* name) const { return *dialog.findChild<QPlainTextEdit*>(name); }
    // What the user reads after a click.
    std::string Click(const char* button, const char* status) const
    {
        dialog.findChild<QPushButton*>(button)->click();
        return dialog.findChild<QLabel*>(status)->text().toStdString();
    }
    std::string Sign() const { return Click("signMessageButton_SM", "statusLabel_SM"); }
    std::string Verify() const { return Click("verifyMessageButton_VM", "statusLabel_VM"); }

    const CTxDestination own = NewAddress();
    const QString address = QString::fromStdString(CEncodedAddress(own).ToBase58());
    // A valid address that stands for a script, so no key can be had from it.
    const QString scriptAddress = QString::fromStdString(CEncodedAddress(CScriptID(CScript())).ToBase58());
    SignVerifyMessageDialog dialog{nullptr};
};

} // namespace

TEST_F(Signatures, AreWhatCommandsCheck)
{
    EXPECT_EQ(FindFaults(dialog), QStringList());
    // Typing goes to whichever field has the focus, which also shows that showTab_SM put it on the
    // address.
    QTest::keyClicks(dialog.focusWidget(), address);
    // Has a line break, a no-break space and a character beyond ASCII. Qt's toPlainText turns the
    // no-break space into a plain one, so that is what gets signed.
    Message("messageIn_SM").setPlainText(QString::fromUtf8("I owe you\n1\u00a0€"));
    EXPECT_EQ(Sign(), "<nobr>Message signed.</nobr>");
    const std::string strSignature = Line("signatureOut_SM").text().toStdString();
    EXPECT_EQ(VerifyMessageText(std::get<CKeyID>(own), strSignature, "I owe you\n1 €"), SignedMessageResult::Good);

    // One click has to do two things through the event filter: select the whole signature and
    // clear the answer.
    QTest::mouseClick(&Line("signatureOut_SM"), Qt::LeftButton);
    EXPECT_EQ(Line("signatureOut_SM").selectedText().toStdString(), strSignature);
    EXPECT_EQ(dialog.findChild<QLabel*>("statusLabel_SM")->text(), "");
    dialog.findChild<QToolButton*>("copySignatureButton_SM")->click();
    EXPECT_EQ(QApplication::clipboard()->text().toStdString(), strSignature);
}

TEST_F(Signatures, DoNotStayAfterAFailure)
{
    const QString foreign = QString::fromStdString(CEncodedAddress(NewAddress(*Open("friend.dat"))).ToBase58());
    for (const auto& [typed, answer] : std::initializer_list<std::pair<QString, const char*>>{
             {"abc", "The entered address is invalid. Please check the address and try again."},
             {scriptAddress, "The entered address does not refer to a key. Please check the address and try again."},
             {foreign, "Private key for the entered address is not available."}}) {
        // Every round first makes a good signature, so there is something that the failure after
        // it must remove.
        Line("addressIn_SM").setText(address);
        EXPECT_THAT(Sign(), HasSubstr("Message signed."));
        Line("addressIn_SM").setText(typed);
        EXPECT_EQ(Sign(), answer);
        EXPECT_EQ(Line("signatureOut_SM").text(), "");
    }
}

TEST_F(Signatures, NeedTheWholePassphrase)
{
    ASSERT_TRUE(model->setWalletEncrypted("secret"));
    ASSERT_TRUE(model->unlockWallet("secret", true)); // for staking only
    Line("addressIn_SM").setText(address);
    // Nobody is connected to requireUnlock yet, so the request goes unanswered and counts as
    // cancelled. Being unlocked for staking is not enough to sign.
    EXPECT_EQ(Sign(), "Wallet unlock was cancelled.");
    EXPECT_EQ(Line("signatureOut_SM").text(), "");

    // Stands in for the passphrase dialog. It unlocks the wallet fully while the request is still
    // being made, so the signing that asked for it can go on.
    QObject::connect(model.get(), &WalletModel::requireUnlock, &dialog, [this](PassphraseContext context) {
        EXPECT_EQ(context, PassphraseContext::SignMessage);
        model->unlockWallet("secret", false);
    });
    EXPECT_THAT(Sign(), HasSubstr("Message signed."));
}

TEST_F(Signatures, AreCheckedWithoutAWallet)
{
    Line("addressIn_SM").setText(address);
    Message("messageIn_SM").setPlainText("Hello");
    EXPECT_THAT(Sign(), HasSubstr("Message signed."));
    const QString signature = Line("signatureOut_SM").text();

    // From here on the dialog has no wallet; the signature made above is checked from its texts
    // alone.
    dialog.setModel(nullptr);
    dialog.showTab_VM();
    EXPECT_EQ(FindFaults(dialog), QStringList());
    // The cases cover each kind of answer. With "Hello!" the signature is well formed but belongs
    // to another text, so verification fails without blaming the signature. The last two differ in
    // how far the signature gets: one cannot be decoded, the other can but leads to no signer.
    const struct
    {
        QString address, message, signature;
        const char* answer;
    } cases[] = {
        {address, "Hello", signature, "Message verified."},
        {address, "Hello!", signature, "Message verification failed."},
        {"abc", "Hello", signature, "The entered address is invalid."},
        {scriptAddress, "Hello", signature, "The entered address does not refer to a key."},
        {address, "Hello", "A", "The signature could not be decoded."},
        {address, "Hello", "QUJD", "The signature did not match the message digest."},
    };
    for (const auto& one : cases) {
        Line("addressIn_VM").setText(one.address);
        Message("messageIn_VM").setPlainText(one.message);
        Line("signatureIn_VM").setText(one.signature);
        // Compares a part of the answer, because some come in nobr tags and others with advice
        // after them.
        EXPECT_THAT(Verify(), HasSubstr(one.answer));
    }
    EXPECT_EQ(Click("clearButton_VM", "statusLabel_VM"), "");
    // Joins the three texts, so a single check shows that all of them are empty.
    EXPECT_EQ(Line("addressIn_VM").text() + Message("messageIn_VM").toPlainText() + Line("signatureIn_VM").text(), "");
}

TEST_F(Signatures, AreNotCalledGoodForAnotherText)
{
    Line("addressIn_SM").setText(address);
    Message("messageIn_SM").setPlainText("I owe you 1");
    EXPECT_THAT(Sign(), HasSubstr("Message signed."));
    dialog.showTab_VM();
    Line("addressIn_VM").setText(address);
    Line("signatureIn_VM").setText(Line("signatureOut_SM").text());
    Message("messageIn_VM").setFocus();
    QTest::keyClicks(dialog.focusWidget(), "I owe you 1");
    EXPECT_THAT(Verify(), HasSubstr("Message verified."));
    // The focus does not move, so the event filter has no part in this; the change of the text
    // alone must clear the answer.
    QTest::keyClicks(dialog.focusWidget(), "000"); // in the field where he still is
    EXPECT_EQ(dialog.findChild<QLabel*>("statusLabel_VM")->text(), "");

    Message("messageIn_VM").setPlainText("I owe you 1");
    EXPECT_THAT(Verify(), HasSubstr("Message verified."));
    // Here the text is set by code, without a key or a click, and the old answer must go all the
    // same.
    Line("addressIn_VM").setText(scriptAddress); // from the address book
    EXPECT_EQ(dialog.findChild<QLabel*>("statusLabel_VM")->text(), "");
}
