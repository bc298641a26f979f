/*
 * Drives the passphrase dialog as a user would, by typing and by clicking OK, against the wallet
 * and model that the fixture inherits. A test opens the dialog in one mode, fills the numbered
 * fields and presses OK while the message boxes are answered for it. What counts afterwards is the
 * text of those boxes, whether the dialog is still visible, and the state of the wallet.
 * Encrypting also asks the program to end, which is a state outside the fixture that has to be put
 * back.
 */
#include "foundation/shutdown.h"
#include "qt/dialogs/ask_passphrase_dialog.h"
#include "qt/models/models_for_tests.h"
#include "support/modal_windows.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <gtest/gtest.h>

namespace {

struct Passphrase : testing::Test, CTestModels
{
    Passphrase() { NewAddress(); } // there must be a key
    // A successful encryption sets this flag for the whole process, so it is cleared lest the next
    // test start with a shutdown under way.
    ~Passphrase() override { fShutdownRequested = false; }

    void Open(AskPassphraseDialog::Mode mode, PassphraseContext context = PassphraseContext::ToggleLock)
    {
        // Takes the place of a dialog opened before, so a loop can open one after another.
        dialog = std::make_unique<AskPassphraseDialog>(mode, nullptr, *model, context);
        dialog->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
    }
    // Field 1 takes the present passphrase, 2 the new one and 3 the new one again. Encrypting
    // hides field 1.
    QLineEdit& Field(int n) const { return *dialog->findChild<QLineEdit*>(QString("passEdit%1").arg(n)); }
    void Type(int n, const char* text) const
    {
        // What is typed replaces the selection. Without this, correcting "news" to "new" would
        // give "newsnew".
        Field(n).selectAll();
        QTest::keyClicks(&Field(n), text);
    }
    QPushButton& Ok() const { return *dialog->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok); }
    // Gives the same answer to the boxes that the click brings up and returns their texts, a line
    // break between them. An empty result means that no box came, and a comparison with one whole
    // message also shows that no second box did.
    std::string PressOk(QMessageBox::StandardButton answer = QMessageBox::Yes) const
    {
        return AnswerBoxes(answer, [this] { Ok().click(); }).join('\n').toStdString();
    }

    std::unique_ptr<AskPassphraseDialog> dialog;
};

constexpr const char* kWrong = "The passphrase entered for the wallet decryption was incorrect.";

} // namespace

TEST_F(Passphrase, EncryptsTheWalletAndEndsTheProgram)
{
    Open(AskPassphraseDialog::Encrypt);
    EXPECT_FALSE(Field(1).isVisible());
    Type(2, "Gruss");
    EXPECT_FALSE(Ok().isEnabled());
    Type(3, "Grass");
    // A single press brings both texts: the warning, which is answered with Yes, and then the
    // refusal of two passphrases that differ.
    const std::string strRefused = PressOk();
    EXPECT_NE(strRefused.find("LOSE ALL"), std::string::npos);
    EXPECT_NE(strRefused.find("do not match"), std::string::npos);
    EXPECT_TRUE(dialog->isVisible());

    // Letters beyond ASCII must reach the wallet unchanged. The last line of the test proves it by
    // unlocking with the same word past the dialog.
    Field(2).setText("Grüße");
    Field(3).setText("Grüße");
    PressOk(QMessageBox::Cancel);
    EXPECT_FALSE(dialog->isVisible());
    EXPECT_FALSE(wallet->IsEncrypted());

    // The same dialog again. Its fields still hold the passphrase after the cancelled attempt, so
    // OK works at once.
    dialog->show();
    const std::string strDone = PressOk();
    EXPECT_NE(strDone.find("will close now"), std::string::npos);
    EXPECT_NE(strDone.find("still hold its keys in the clear. Delete them"), std::string::npos) << strDone;
    EXPECT_TRUE(IsShutdownRequested());
    EXPECT_EQ(model->getEncryptionStatus(), WalletModel::EncryptionStatus::Locked);
    EXPECT_TRUE(model->unlockWallet("Grüße", false));
}

TEST_F(Passphrase, TellsWhenTheWalletCannotBeEncrypted)
{
    // Encrypted behind the dialog's back, so its own attempt has to fail. It must then close
    // without ending the program.
    ASSERT_TRUE(wallet->EncryptWallet("by a command"));
    Open(AskPassphraseDialog::Encrypt);
    Type(2, "x");
    Type(3, "x");
    EXPECT_NE(PressOk().find("was not encrypted"), std::string::npos);
    EXPECT_FALSE(dialog->isVisible() || IsShutdownRequested());
}

TEST_F(Passphrase, UnlocksForWhatWasAsked)
{
    ASSERT_TRUE(model->setWalletEncrypted("right"));
    using enum WalletEncryption;
    // The mode and the context together decide whether the staking box is offered and how it is
    // preset. Nobody touches the box here: from the menu the wallet ends up open for staking only,
    // while UnlockFull shows the same box and opens it fully.
    const struct
    {
        AskPassphraseDialog::Mode mode;
        PassphraseContext context;
        bool fOffersStaking;
        WalletEncryption expected;
    } cases[] = {
        {AskPassphraseDialog::UnlockForStaking, PassphraseContext::UnlockFromMenu, true, UnlockedForStakingOnly},
        {AskPassphraseDialog::UnlockForStaking, PassphraseContext::UnlockFull, true, Unlocked},
        {AskPassphraseDialog::UnlockForStaking, PassphraseContext::Bip38Tool, true, Unlocked},
        {AskPassphraseDialog::UnlockForStaking, PassphraseContext::SendCoins, false, Unlocked},
        {AskPassphraseDialog::Unlock, PassphraseContext::ToggleLock, false, Unlocked},
    };
    for (const auto& test : cases) {
        // The round before left the wallet unlocked.
        model->lockWallet();
        Open(test.mode, test.context);
        EXPECT_EQ(dialog->findChild<QCheckBox*>()->isVisible(), test.fOffersStaking);
        EXPECT_FALSE(Ok().isEnabled());
        Type(1, "wrong");
        EXPECT_EQ(PressOk(), kWrong);
        EXPECT_EQ(model->getEncryptionStatus(), Locked);
        // Typed into the same dialog, which has to stay open after a wrong passphrase.
        Type(1, "right");
        EXPECT_EQ(PressOk(), "");
        EXPECT_FALSE(dialog->isVisible());
        EXPECT_EQ(model->getEncryptionStatus(), test.expected);
    }
}

TEST_F(Passphrase, IsChangedByWhoKnowsIt)
{
    ASSERT_TRUE(model->setWalletEncrypted("old"));
    Open(AskPassphraseDialog::ChangePassphrase);
    Type(1, "wrong");
    Type(2, "new");
    EXPECT_FALSE(Ok().isEnabled());
    Type(3, "news");
    // Field 1 is still wrong at this point, yet the mismatch alone is reported: the new
    // passphrases are compared before the old one is tried.
    EXPECT_EQ(PressOk(), "The supplied passphrases do not match.");
    Type(3, "new");
    EXPECT_EQ(PressOk(), kWrong);
    EXPECT_TRUE(dialog->isVisible());
    Type(1, "old");
    EXPECT_EQ(PressOk(), "Wallet passphrase was successfully changed.");
    EXPECT_FALSE(dialog->isVisible());
    EXPECT_TRUE(model->unlockWallet("new", false));
}

TEST_F(Passphrase, IsTypedWithAWarningOfCapsLock)
{
    Open(AskPassphraseDialog::Encrypt);
    const auto isWarned = [this] { return !dialog->findChild<QLabel*>("capsLabel")->text().isEmpty(); };
    // Builds the event by hand so that the letter and the Shift key can contradict each other,
    // which is how Caps Lock shows. A capital without Shift, or a small letter with it, means that
    // it is on.
    const auto press = [this](char c, Qt::KeyboardModifiers modifiers = {}) {
        QKeyEvent event(QEvent::KeyPress, 0, modifiers, QString(c));
        QApplication::sendEvent(&Field(2), &event);
    };
    press('A', Qt::ShiftModifier);
    EXPECT_FALSE(isWarned());
    press('A');
    EXPECT_TRUE(isWarned());
    // A digit looks the same either way, so it leaves the warning as it was.
    press('1');
    EXPECT_TRUE(isWarned());
    press('a');
    EXPECT_FALSE(isWarned());
    press('a', Qt::ShiftModifier);
    EXPECT_TRUE(isWarned());
    // The key itself turns the state round, here from on to off.
    QTest::keyClick(&Field(2), Qt::Key_CapsLock);
    EXPECT_FALSE(isWarned());
}

TEST_F(Passphrase, IsNotLeftInMemory)
{
    Open(AskPassphraseDialog::Encrypt);
    Type(2, "secret");
    const QString text = Field(2).text(); // shares the field's memory
    dialog.reset();
    // Six blanks for the six letters of "secret". They show that the characters were overwritten
    // in place; had the field been given a new string instead, this copy would still read
    // "secret".
    EXPECT_EQ(text, "      ");
}
