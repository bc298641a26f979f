/*
 * Drives the main window as a user would, by triggering its actions, clicking and typing, and
 * checks what then shows. The fixture makes a hidden window without models; most tests start with
 * Attach(), which hands over the models and shows the window, and the fixture's destructor takes
 * them away again. Where an action opens a modal dialog, the answer is arranged with WhenAsked
 * before the action is triggered, because the trigger returns only once the dialog has closed.
 * Options in argMap are global state, so a test that sets one erases it at its end.
 */
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/dialogs/address_book_page.h"
#include "qt/dialogs/ask_passphrase_dialog.h"
#include "qt/dialogs/help_message_dialog.h"
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"
#include "qt/kit/units.h"
#include "qt/models/client_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/overview_page.h"
#include "qt/shell/main_window.h"
#include "qt/shell/unit_display_control.h"
#include "qt/shell/wallet_frame.h"
#include "support/modal_windows.h"
#include "support/wait_until.h"
#include "support/window_faults.h"
#include "wallet/wallet_file.h"

#include <QAction>
#include <QDir>
#include <QDragEnterEvent>
#include <QDropEvent>
#include <QFileDialog>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QProgressDialog>
#include <QSignalSpy>
#include <QSystemTrayIcon>
#include <QTabWidget>
#include <QTableView>
#include <QTest>
#include <QTimer>
#include <QToolButton>
#include <QTranslator>
#include <QUrl>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>

namespace {

struct MainWindow : testing::Test, CTestModels
{
    // The window gets no models here, so a test can look at the state before there is a wallet, or
    // build another window first.
    MainWindow()
    {
        LoadLook();
        client = std::make_unique<ClientModel>(*node, options.get());
        window = std::make_unique<MertuneGUI>(*NetworkStyle::forNetwork("main"));
    }
    // Runs after tests that did not call Attach() too, so letting go has to work on a window that
    // was given nothing.
    ~MainWindow() override
    {
        Detach();
        // Closing the window can raise this flag, and it outlives the fixture; left raised, it
        // would reach the next test.
        fShutdownRequested = false;
    }

    // The client model has to come first: addWallet() returns false without one. Waiting for the
    // active window matters to tests that send keys or ask for visible widgets.
    void Attach()
    {
        window->setClientModel(client.get());
        EXPECT_TRUE(window->addWallet(MertuneGUI::DEFAULT_WALLET, model.get()));
        EXPECT_TRUE(window->setCurrentWallet(MertuneGUI::DEFAULT_WALLET));
        window->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
    }
    // As when the program ends.
    void Detach()
    {
        // The window lets go of both models before the client model is destroyed, since it holds
        // only a plain pointer to it. Afterwards `client` is null, so Attach() cannot follow.
        window->hide();
        window->setClientModel(nullptr);
        window->removeAllWallets();
        client.reset();
    }

    // Searches the whole tree below the window. An empty name matches any child of the type, and
    // the result is null when there is none, which some tests rely on.
    template<typename Widget>
    Widget* Find(const QString& name = {}) const
    {
        return window->findChild<Widget*>(name);
    }
    // The text must match exactly, with its "&" and in English, so it works only while no
    // translator is installed. An unknown text throws, which fails the test with that text instead
    // of following a null pointer.
    QAction& Action(const QString& text) const
    {
        for (QAction* action : window->findChildren<QAction*>())
            if (action->text() == text)
                return *action;
        throw std::out_of_range(text.toStdString());
    }

    // Owned here; the window must have let go of it before it is reset.
    std::unique_ptr<ClientModel> client;
    std::unique_ptr<MertuneGUI> window;
};

} // namespace

TEST_F(MainWindow, TakesAWalletOnceAndLetsItGo)
{
    EXPECT_EQ(window->windowTitle(), "Varnex Core - Wallet ");
    EXPECT_FALSE(window->addWallet("one", model.get())) << "the node's model is missing";
    for (const char* text : {"Open &URI...", "&Backup Wallet...", "&MultiSend"})
        EXPECT_FALSE(Action(text).isEnabled()) << text;
    Attach();
    // The same name a second time is refused, and below, a name that was not added cannot be made
    // current.
    EXPECT_FALSE(window->addWallet(MertuneGUI::DEFAULT_WALLET, model.get()));
    EXPECT_FALSE(window->setCurrentWallet("another"));
    for (const char* text : {"Open &URI...", "&Backup Wallet...", "&MultiSend"})
        EXPECT_TRUE(Action(text).isEnabled()) << text;
    EXPECT_TRUE(Find<OverviewPage>()->isVisible());
    window->removeAllWallets();
    // No events are handled since the removal, so a page merely marked with deleteLater() would
    // still be found here.
    EXPECT_EQ(Find<OverviewPage>(), nullptr) << "its model goes next";
    EXPECT_FALSE(Action("&Transactions").isEnabled());
}

TEST_F(MainWindow, OffersTheWalletsToolsInTheTray)
{
    Attach();
    const QList<QAction*> offered = Find<QSystemTrayIcon>()->contextMenu()->actions();
    // Compares pointers, not texts: the tray has to offer the window's own actions, so that their
    // enabled state is shared.
    for (const char* text : {"&Show / Hide", "&Send", "&Verify message...", "&BIP38 tool", "&Debug console", "E&xit"})
        EXPECT_TRUE(offered.contains(&Action(text))) << text;
}

TEST_F(MainWindow, ShowsMoreOfATransactionOfTheOverview)
{
    Attach();
    // Three different amounts give three rows. The middle one is used below, so that a selection
    // that simply falls on the first or last row does not pass.
    for (const int nAmount : {1, 2, 3})
        Give({NewAddress()}, nAmount * UNITS_PER_COIN);
    Settle();
    const QAbstractItemModel& rows = *model->getTransactionTableModel();
    ASSERT_EQ(rows.rowCount(), 3);
    // Stands for a click on the overview; the index belongs to the wallet's transaction model, not
    // to the table's view.
    Q_EMIT Find<OverviewPage>()->transactionClicked(rows.index(1, 0));
    EXPECT_TRUE(Action("&Transactions").isChecked());
    const auto& table = *Find<QTableView>("transactionTable");
    EXPECT_TRUE(table.isVisible());
    const QModelIndexList selected = table.selectionModel()->selectedRows();
    ASSERT_EQ(selected.size(), 1);
    // Compares transaction ids, not row numbers, because the view may order its rows differently
    // from the model.
    EXPECT_EQ(selected[0].data(TransactionTableModel::TxIDRole),
              rows.index(1, 0).data(TransactionTableModel::TxIDRole));
    // The sum may arrive after the selection, so it is waited for.
    EXPECT_TRUE(WaitUntil([this] { return !Find<QLabel>("transactionSum")->text().isEmpty(); }));
}

TEST_F(MainWindow, GivesANoticeOfEachPayment)
{
    Attach();
    QSignalSpy notices(Find<WalletFrame>(), &WalletFrame::message);
    SetMockTime(chain->GetTip()->nTime); // the node is up to date
    const CTxDestination address = NewAddress();
    // The label holds place markers on purpose. If it were put into the text before a later arg()
    // call, "%1" would be replaced; it must come through as it is.
    wallet->SetAddressBookEntry(address, "100% %1 %2", "receive");
    Give({address}, 20'000 * UNITS_PER_COIN);
    EXPECT_TRUE(WaitUntil([&] { return notices.size() == 1; }));
    EXPECT_EQ(notices.at(0).at(0), "Incoming transaction");
    const QString text = notices.at(0).at(1).toString();
    // 20'000 coins appear with a thin space between the thousands and eight decimals.
    EXPECT_TRUE(text.contains("Amount: +20\u2009000.00000000 tVRX\nType: Received with\nAddress: 100% %1 %2"))
        << qPrintable(text);

    Grow(1);
    CAmount nFee;
    std::string strReason;
    ASSERT_TRUE(Pay(5 * UNITS_PER_COIN, nFee, strReason)) << strReason;
    EXPECT_TRUE(WaitUntil([&] { return notices.size() == 2; }));
    EXPECT_EQ(notices.at(1).at(0), "Sent transaction");

    // That no notice comes cannot be waited for like an arrival, so pending work is settled first
    // and the count must still be 2.
    argMap["-disablesystemnotifications"] = "1";
    Receive(UNITS_PER_COIN);
    Settle();
    Settle();
    EXPECT_EQ(notices.size(), 2);
    argMap.erase("-disablesystemnotifications");
}

TEST_F(MainWindow, SavesABackupOrTellsThatItCouldNot)
{
    Attach();
    const QSignalSpy told(Find<WalletFrame>(), &WalletFrame::message);
    // Types a path into the file dialog and accepts it with Return. Holding `strFile` by reference
    // is enough, as the dialog is answered before trigger() returns.
    const auto BackUpTo = [&](const std::string& strFile) {
        WhenAsked<QFileDialog>([&](QFileDialog& dialog) {
            dialog.findChild<QLineEdit*>()->setText(QString::fromStdString(strFile));
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        Action("&Backup Wallet...").trigger();
    };
    const auto target = path() / "saved.dat";
    // The path is given without an ending, and the file must appear as "saved.dat".
    BackUpTo((path() / "saved").string());
    EXPECT_TRUE(exists(target));
    EXPECT_EQ(told.at(0).at(0), "Backup Successful");
    EXPECT_TRUE(told.at(0).at(1).toString().contains("saved.dat"));

    // Linux lets nobody create files in /proc, not even root, so the copy fails whatever rights
    // the test has.
    BackUpTo("/proc/saved");
    ASSERT_EQ(told.size(), 2);
    EXPECT_EQ(told.at(1).at(0), "Backup Failed");
    // The box is still open after trigger() has returned, so an error message must not block its
    // caller.
    const auto* const box = Find<QMessageBox>();
    ASSERT_TRUE(box && box->isVisible());
    EXPECT_EQ(box->icon(), QMessageBox::Critical);
}

TEST_F(MainWindow, IsBlockedByOneDialogWhileWorkGoesOn)
{
    Attach();
    // Progress that did not begin with 0 opens no dialog.
    nodeUISignals.ProgressChanged("Verifying blocks...", 50);
    QTest::qWait(0);
    EXPECT_EQ(Find<QProgressDialog>(), nullptr);
    // The second 0 comes while a dialog is open and must not open another.
    for (const int nPercent : {0, 30, 0, 60})
        nodeUISignals.ProgressChanged("Verifying blocks...", nPercent);
    QTest::qWait(0);
    EXPECT_EQ(window->findChildren<QProgressDialog*>().size(), 1);
    EXPECT_EQ(QApplication::activeModalWidget(), Find<QProgressDialog>());
    // The second 100 finds the work already ended and must do no harm.
    nodeUISignals.ProgressChanged("", 100);
    nodeUISignals.ProgressChanged("", 100);
    QTest::qWait(0);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
}

TEST_F(MainWindow, TellsWhetherTheChainIsInStep)
{
    Attach();
    // Puts the clock 30 days, or 2,592,000 seconds, past the newest block, so the chain counts as
    // behind.
    SetMockTime(chain->GetTip()->nTime + 30 * 24 * 3'600);
    EXPECT_TRUE(Find<QLabel>("labelTransactionsStatus")->isVisible());
    // With the clock back at the tip, a new block makes the window look at its state again.
    SetMockTime(chain->GetTip()->nTime);
    Grow(1);
    EXPECT_TRUE(WaitUntil([this] { return !Find<QLabel>("labelTransactionsStatus")->isVisible(); }));
    EXPECT_FALSE(Find<QWidget>("progressBarLabel")->isVisible());
    EXPECT_TRUE(Find<QLabel>("labelBlocksIcon")->toolTip().contains("Up to date"));
}

TEST_F(MainWindow, AsksForThePassphraseWhenItIsNeeded)
{
    Attach();
    // Gives one character for each of the four actions: the letter after "&" if it is visible and
    // enabled, otherwise "-". A locked wallet gives "-CU-": change and unlock are offered, encrypt
    // and lock are not.
    const auto offers = [this] {
        std::string strOffers;
        for (const char* text : {"&Encrypt Wallet...", "&Change Passphrase...", "&Unlock Wallet...", "&Lock Wallet"})
            strOffers += Action(text).isVisible() && Action(text).isEnabled() ? text[1] : '-';
        return strOffers;
    };
    const auto type = [](const char* passphrase) {
        WhenAsked<AskPassphraseDialog>([passphrase](AskPassphraseDialog& dialog) {
            QTest::keyClicks(dialog.findChild<QLineEdit*>("passEdit1"), passphrase);
            dialog.accept();
        });
    };
    auto& icon = *Find<QToolButton>("labelEncryptionIcon");
    EXPECT_EQ(offers(), "E---");
    EXPECT_FALSE(icon.isVisible());
    // Triggering a checkable action flips its mark, so after a refusal the mark has to be taken
    // back.
    WhenAsked<AskPassphraseDialog>([](AskPassphraseDialog& dialog) { dialog.reject(); });
    Action("&Encrypt Wallet...").trigger();
    EXPECT_FALSE(Action("&Encrypt Wallet...").isChecked());

    NewAddress(); // there must be a key
    ASSERT_TRUE(model->setWalletEncrypted("word"));
    EXPECT_EQ(offers(), "-CU-");
    EXPECT_TRUE(Action("&Encrypt Wallet...").isChecked());
    type("word");
    Action("&Unlock Wallet...").trigger();
    // Unlocking from the menu is for staking only, so unlocking stays on offer beside locking:
    // "-CUL".
    EXPECT_TRUE(icon.toolTip().contains("for staking only"));
    EXPECT_EQ(offers(), "-CUL");
    Action("&Lock Wallet").trigger();
    EXPECT_EQ(model->getEncryptionStatus(), WalletModel::EncryptionStatus::Locked);
    // The icon unlocks a locked wallet fully, which leaves "-C-L". The second click locks it again
    // and needs no passphrase.
    type("word");
    icon.click();
    EXPECT_EQ(offers(), "-C-L");
    icon.click();
    EXPECT_EQ(offers(), "-CU-");

    type("word"); // for a payment
    EXPECT_TRUE(model->requestUnlock(PassphraseContext::SendCoins));
    // Locked again so that the next request has to ask; when the user declines, it returns false.
    model->lockWallet();
    WhenAsked<AskPassphraseDialog>([](AskPassphraseDialog& dialog) { dialog.reject(); });
    EXPECT_FALSE(model->requestUnlock(PassphraseContext::SendCoins));
}

TEST_F(MainWindow, OffersAnotherUnitWithAClick)
{
    Attach();
    auto* const control = Find<UnitDisplayStatusBarControl>();
    const QImage before = control->grab().toImage();
    QTest::mouseClick(control, Qt::LeftButton);
    // The click has returned while the menu is open, so the menu must not run an event loop of its
    // own.
    auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->actions().size(), 3);
    // Entry 1 is the second of the three units; the picture of the control must change with it.
    QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(menu->actions().at(1)).center());
    EXPECT_EQ(options->getDisplayUnit(), MertuneUnits::mVRX);
    EXPECT_NE(control->grab().toImage(), before);
}

TEST_F(MainWindow, CanBeReadInAllLanguages)
{
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        // Made after the translator is installed, because tr() looks texts up when it is called.
        // The old window is destroyed only once the new one exists, so for a moment there are two.
        window = std::make_unique<MertuneGUI>(*NetworkStyle::forNetwork("main"));
        Attach();
        for (const int nKey : {Qt::Key_1, Qt::Key_2, Qt::Key_3, Qt::Key_4}) {
            QTest::keyClick(window.get(), Qt::Key(nKey), Qt::AltModifier);
            QCoreApplication::processEvents();
            // Joining the faults into one string makes a failure print them. Qt's codes for the
            // digit keys equal their characters, so Key_1 prints as "1".
            EXPECT_EQ(FindFaults(*window).join('\n').toStdString(), "")
                << language.toStdString() << ": Alt+" << char(nKey);
        }
    }
}

TEST_F(MainWindow, ShowsTheToolsItselfWithoutAWallet)
{
    // Set before a window is built: `walletEnabled` is const, so the window made by the fixture
    // cannot take it up.
    argMap["-disablewallet"] = "1";
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        window = std::make_unique<MertuneGUI>(*NetworkStyle::forNetwork("main"));
        window->setClientModel(client.get());
        window->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
        EXPECT_FALSE(Find<WalletFrame>()->isVisible());
        auto& tabs = *Find<QTabWidget>("tabWidget");
        for (int i = 0; i < tabs.count(); ++i) {
            tabs.setCurrentIndex(i);
            QCoreApplication::processEvents();
            EXPECT_EQ(FindFaults(*window).join('\n').toStdString(), "") << language.toStdString() << ": tab " << i;
        }
        // Escape must not hide the tools here, as they stand in the window itself in place of the
        // wallet's pages.
        QTest::keyClick(&tabs, Qt::Key_Escape);
        EXPECT_TRUE(tabs.isVisible());
        window->setClientModel(nullptr);
    }
    argMap.erase("-disablewallet");
}

// With a lock taken in the windows' thread, this test would never end.
TEST_F(MainWindow, ServesPeopleWhileOthersHoldTheLocks)
{
    Attach();
    // Kept in an optional so that the locks can be released in the middle of the test.
    std::optional<CHeldLocks> rescan(*wallet);
    for (const char* text : {"&Options...", "&About Varnex Core", "&Encrypt Wallet..."}) {
        WhenAsked<QDialog>([](QDialog& dialog) { dialog.reject(); });
        Action(text).trigger();
    }
    for (const char* text :
         {"&Send", "&Receive", "&Transactions", "&Overview", "&Command-line options", "&Sending addresses..."})
        Action(text).trigger();
    // These two did not block their actions and are still open; deleting them also removes them
    // from the window's children.
    delete Find<HelpMessageDialog>();
    delete Find<AddressBookPage>();
    options->setDisplayUnit(1);
    window->resize(900, 600);
    QTest::qWait(1'100); // all timers have had their turn

    // A backup has to wait for them.
    WhenAsked<QFileDialog>([this](QFileDialog& dialog) {
        dialog.findChild<QLineEdit*>()->setText(QString::fromStdString((path() / "saved.dat").string()));
        QTest::keyClick(&dialog, Qt::Key_Return);
    });
    QTimer watch;
    // Runs while trigger() below is still waiting, which works only if the wait keeps handling
    // events. The locks are released once the notice is visible, and nothing else in the test
    // releases them, so an empty `rescan` proves that it was shown.
    QObject::connect(&watch, &QTimer::timeout, [&] {
        window->activateWindow(); // as window managers do when a dialog closes
        if (const auto* const notice = Find<QLabel>("pleaseWait"); notice && notice->isVisible())
            rescan.reset();
    });
    watch.start(10);
    Action("&Backup Wallet...").trigger();
    EXPECT_FALSE(rescan) << "people were told to wait";
    EXPECT_TRUE(exists(path() / "saved.dat"));
}

TEST_F(MainWindow, TakesLinksAndFilesThatAreDroppedOnIt)
{
    Attach();
    // The events keep only a pointer to this object, so it has to outlive them.
    QMimeData links;
    links.setUrls({QUrl("varnex:A?label=100%25 wool"), QUrl::fromLocalFile("/a b")});
    const QSignalSpy received(window.get(), &MertuneGUI::receivedURI);
    QDragEnterEvent enter({}, Qt::CopyAction, &links, Qt::LeftButton, {});
    QCoreApplication::sendEvent(window.get(), &enter);
    EXPECT_TRUE(enter.isAccepted());
    QDropEvent drop({}, Qt::CopyAction, &links, Qt::LeftButton, {});
    QCoreApplication::sendEvent(window.get(), &drop);
    ASSERT_EQ(received.size(), 2);
    // Links are passed on fully encoded: the space becomes "%20" and "%25" stays, so that decoding
    // once gives "100% wool". A file comes as a URL in the same form.
    EXPECT_EQ(received[0][0], "varnex:A?label=100%25%20wool");
    EXPECT_EQ(received[1][0], "file:///a%20b");
}

TEST_F(MainWindow, FillsInAPayment)
{
    SendCoinsRecipient recipient;
    recipient.label = "shop";
    // Without a wallet the user gets a message box, and the call returns while it is open.
    window->handlePaymentRequest(recipient);
    ASSERT_TRUE(Find<QMessageBox>());
    EXPECT_EQ(Find<QMessageBox>()->text(), "No wallet has been loaded.");
    Find<QMessageBox>()->close();
    Attach();
    // The field is hidden until a payment request fills it in.
    EXPECT_FALSE(Find<QLineEdit>("addAsLabel")->isVisible());
    window->handlePaymentRequest(recipient);
    EXPECT_TRUE(Find<QLineEdit>("addAsLabel")->isVisible());
    EXPECT_EQ(Find<QLineEdit>("addAsLabel")->text(), "shop");
}

TEST_F(MainWindow, EndsTheProgramWhereNoTrayKeepsIt)
{
    Attach();
    // Both options ask to keep the program running out of sight. The test counts on a platform
    // without a system tray, where the window must stay reachable and closing it must end the
    // program.
    options->setData(options->index(OptionsModel::MinimizeOnClose), true);
    options->setData(options->index(OptionsModel::MinimizeToTray), true);
    window->showMinimized();
    QTest::qWait(10);
    EXPECT_FALSE(window->isHidden()) << "nobody would find it again";
    window->close();
    EXPECT_TRUE(IsShutdownRequested());
}
