/*
 * Opens the dialogs in each language that the program carries and collects what FindFaults reports
 * of them. One function covers the dialogs that need a wallet, another the rest, and both return a
 * list that should be empty. A dialog takes its texts while it is being built, so the translator
 * has to be installed before these functions run, and they build new dialogs each time.
 */
#include "qt/dialogs/address_book_page.h"
#include "qt/dialogs/ask_passphrase_dialog.h"
#include "qt/dialogs/edit_address_dialog.h"
#include "qt/dialogs/help_message_dialog.h"
#include "qt/dialogs/intro.h"
#include "qt/dialogs/options_dialog.h"
#include "qt/kit/look.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/options_model.h"
#include "support/modal_windows.h"
#include "support/wait_until.h"
#include "support/window_faults.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QLineEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTest>
#include <QTranslator>
#include <gtest/gtest.h>

namespace {

QStringList ShowAndFindFaults(QWidget& window)
{
    window.show();
    // Lets pending layout and show events run, so that the window is looked at in its final form.
    QCoreApplication::processEvents();
    return FindFaults(window);
}

QStringList FindFaultsOfWalletDialogs(WalletModel& model)
{
    QStringList faults;
    for (const auto mode : {AskPassphraseDialog::Encrypt, AskPassphraseDialog::UnlockForStaking,
                            AskPassphraseDialog::Unlock, AskPassphraseDialog::ChangePassphrase}) {
        // This context makes the staking box visible in the mode that can offer it, so its text is
        // looked at too.
        AskPassphraseDialog passphrase(mode, nullptr, model, PassphraseContext::UnlockFromMenu);
        QTest::keyClick(passphrase.findChild<QLineEdit*>("passEdit2"), Qt::Key_CapsLock); // shows the warning
        faults << ShowAndFindFaults(passphrase);
    }
    for (const auto mode : {AddressBookPage::Choose, AddressBookPage::Manage})
        for (const auto tab : {AddressBookPage::Sending, AddressBookPage::Receiving}) {
            AddressBookPage book(mode, tab, nullptr);
            // The page gets the wallet's own address table, so it is looked at with a model in
            // place, as in use.
            book.setModel(model.getAddressTableModel());
            faults << ShowAndFindFaults(book);
        }
    EditAddressDialog editor(EditAddressDialog::NewSending, nullptr);
    return faults << ShowAndFindFaults(editor);
}

QStringList FindFaultsOfDialogs()
{
    QStringList faults;
    for (const bool fAbout : {true, false}) {
        HelpMessageDialog help(nullptr, fAbout);
        faults << ShowAndFindFaults(help);
    }

    OptionsModel model(true);
    OptionsDialog options(nullptr, true);
    options.setModel(&model);
    options.findChild<QCheckBox*>("connectSocks")->click(); // shows all that there is
    auto* const tabs = options.findChild<QTabWidget*>("tabWidget");
    // A tab widget shows one page at a time, so each page is brought to the front and looked at by
    // itself.
    for (int i = 0; i < tabs->count(); ++i) {
        tabs->setCurrentIndex(i);
        faults << ShowAndFindFaults(options);
    }

    // The constructor of Intro is private, so the dialog can be reached only through
    // chooseDataDirectory, and the look at it has to happen while that call waits.
    WhenAsked<Intro>([&faults](Intro& intro) {
        const auto* const ok = intro.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
        EXPECT_TRUE(WaitUntil([ok] { return ok->isEnabled(); })); // it has looked at the folder
        faults << ShowAndFindFaults(intro);
        // Cancelling makes no folder and stores no setting, so the dialog opens again for the next
        // language.
        intro.reject();
    });
    // Opens the dialog as long as "-datadir" is not set and the default folder does not exist.
    Intro::chooseDataDirectory();
    return faults;
}

} // namespace

TEST(Dialogs, CanBeReadInAllLanguages)
{
    const CTestModels wallet;
    LoadLook();
    const QStringList languages = QDir(":/translations").entryList();
    // With no translations found, the loop would check nothing and the test would still pass.
    EXPECT_GE(languages.size(), 4);
    for (const QString& language : languages) {
        // Lives for one round. Its destructor takes it out of the application again, so languages
        // do not mix.
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        // Compared as one text, so that a failure prints the faults themselves, along with the
        // language.
        EXPECT_EQ(FindFaultsOfWalletDialogs(*wallet.model).join('\n').toStdString(), "") << language.toStdString();
        EXPECT_EQ(FindFaultsOfDialogs().join('\n').toStdString(), "") << language.toStdString();
    }
}
