/*
 * Opens the coin dialog on a test wallet and works it as a user would, through headers, buttons,
 * keys and menus. The results are read from the rows, the labels, the chosen coins and the wallet
 * itself. OpenDialog() replaces the dialog, so rows have to be fetched anew after it, while
 * settings and locks carry over. Row numbers follow the sorting, which starts with the largest
 * amount, so Row(0) is the coin or address worth most until a header is clicked.
 */
#include "qt/kit/look.h"
#include "qt/models/models_for_tests.h"
#include "qt/pages/coin_control_dialog.h"
#include "qt/pages/coin_control_tree.h"
#include "qt/pages/summary_labels.h"
#include "script/address.h"
#include "support/modal_windows.h"
#include "support/window_faults.h"
#include "wallet/wallet_ledger.h"

#include <QAction>
#include <QClipboard>
#include <QDir>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTranslator>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <tuple>

namespace {

using testing::ElementsAre;
using Tree = CoinControlTreeWidget;

// The dialog on a wallet with three coins, of which two came to an address that has a label.
struct CoinControl : testing::Test, CTestModels
{
    CoinControl() : shop(NewAddress())
    {
        EXPECT_TRUE(wallet->SetAddressBookEntry(shop, "Shop", "receive"));
        // The coins come in the order 3, 1, 2, so that sorting by date and by amount give
        // different results.
        Give({shop}, 3 * UNITS_PER_COIN);
        Give({shop}, UNITS_PER_COIN);
        const CTxDestination unnamed = NewAddress();
        EXPECT_TRUE(wallet->SetAddressBookEntry(unnamed, "", "receive"));
        Give({unnamed}, 2 * UNITS_PER_COIN);
        Settle();
    }
    void OpenDialog(bool fMultisig = false, const std::vector<CWalletCoin>& chosen = {})
    {
        dialog.reset(); // which keeps its settings
        dialog = std::make_unique<CoinControlDialog>(nullptr, fMultisig);
        dialog->setModel(model.get(), {}, chosen);
        dialog->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
        tree = dialog->findChild<Tree*>();
    }
    template<typename Button = QPushButton>
    void Click(const char* name) const
    {
        dialog->findChild<Button*>(name)->click();
    }
    void ClickHeader(Tree::Column column) const
    {
        const QHeaderView& header = *tree->header();
        // 20 pixels into the section, away from its border, where a press would drag the width
        // instead.
        QTest::mouseClick(header.viewport(), Qt::LeftButton, {},
                          {header.sectionViewportPosition(column) + 20, header.height() / 2});
    }
    // The entry with this text, in the menu of a row.
    void ClickMenu(QTreeWidgetItem& row, const char* text) const
    {
        // The menu runs its own event loop inside the signal sent below, so that line returns only
        // when the menu is closed. The timer therefore has to be running before, and it looks
        // again and again until the menu is there.
        auto* const timer = new QTimer(tree);
        QObject::connect(timer, &QTimer::timeout, timer, [timer, text] {
            auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
            if (!menu)
                return;
            delete timer;
            const QList<QAction*> actions = menu->actions();
            // Triggering an entry that is disabled does nothing, which the tests use to show that
            // a lock is refused.
            const auto action = std::ranges::find(actions, text, &QAction::text);
            ASSERT_NE(action, actions.end()) << text;
            (*action)->trigger();
            menu->close();
        });
        timer->start(1);
        // The dialog looks up the row at this point, so the row has to be visible in the tree.
        Q_EMIT tree->customContextMenuRequested(tree->visualItemRect(&row).center());
    }

    QTreeWidgetItem& Row(int row) const { return *tree->topLevelItem(row); }
    std::vector<std::string> Column(Tree::Column column) const
    {
        std::vector<std::string> texts;
        for (int i = 0; i < tree->topLevelItemCount(); ++i)
            texts.push_back(Row(i).text(column).toStdString());
        return texts;
    }
    // In whole coins; a fraction is cut off by the division.
    CAmount Chosen() const { return CChosenCoins(dialog->getChosen()).nAmount / UNITS_PER_COIN; }
    std::string Figure(const char* name) const { return dialog->findChild<QLabel*>(name)->text().toStdString(); }

    const CTxDestination shop;
    std::unique_ptr<CoinControlDialog> dialog;
    Tree* tree = nullptr;
};

} // namespace

TEST_F(CoinControl, ListsCoinsInTheOrderThatTheUserWants)
{
    OpenDialog();
    EXPECT_THAT(Column(Tree::COL_AMOUNT), ElementsAre("3.00000000", "2.00000000", "1.00000000"));
    EXPECT_THAT(Column(Tree::COL_LABEL), ElementsAre("Shop", "(no label)", "Shop"));
    ClickHeader(Tree::COL_DATE);
    // The first click on the date puts the newest first, the reverse of the order in which the
    // coins came.
    EXPECT_THAT(Column(Tree::COL_AMOUNT), ElementsAre("2.00000000", "1.00000000", "3.00000000"));
    // A click on the column of ticks must not change the sorting. If it did, the next click on the
    // date would start with the newest again instead of turning the order round.
    ClickHeader(Tree::COL_CHECK);
    ClickHeader(Tree::COL_DATE);
    EXPECT_THAT(Column(Tree::COL_AMOUNT), ElementsAre("3.00000000", "1.00000000", "2.00000000"));
    // A new dialog has to come up with the column and direction of the last one.
    OpenDialog();
    EXPECT_THAT(Column(Tree::COL_AMOUNT), ElementsAre("3.00000000", "1.00000000", "2.00000000"));
    // Labels are not among the columns that start from the largest, so the first click sorts them
    // upwards.
    ClickHeader(Tree::COL_LABEL);
    EXPECT_THAT(Column(Tree::COL_LABEL), ElementsAre("(no label)", "Shop", "Shop"));
}

TEST_F(CoinControl, ShowsWhereChangeCameFrom)
{
    CAmount nFee = 0;
    std::string strReason;
    // With the fee, 3 + 2 is not enough for a payment of 5, so all three coins are spent and the
    // change is the only one left.
    ASSERT_TRUE(Pay(5 * UNITS_PER_COIN, nFee, strReason)) << strReason;
    Confirm();
    OpenDialog();
    Click<QRadioButton>("radioTreeMode");
    ASSERT_EQ(tree->topLevelItemCount(), 1);
    EXPECT_EQ(Row(0).text(Tree::COL_CHECK), "(1)");
    EXPECT_EQ(Row(0).child(0)->text(Tree::COL_LABEL), "(change)");
    EXPECT_TRUE(Row(0).child(0)->toolTip(Tree::COL_LABEL).startsWith("change from "));
}

TEST_F(CoinControl, TicksAllCoinsOfAnAddress)
{
    OpenDialog();
    Click<QRadioButton>("radioTreeMode");
    ASSERT_EQ(tree->topLevelItemCount(), 2);
    // The address with the label has coins of 3 and 1. Its sum of 4 puts it before the other
    // address with 2.
    EXPECT_EQ(Row(0).text(Tree::COL_CHECK), "(2)");
    EXPECT_EQ(Row(0).text(Tree::COL_AMOUNT), "4.00000000");
    // A coin at the same address as its parent row leaves the column empty.
    EXPECT_EQ(Row(0).child(0)->text(Tree::COL_ADDRESS), "");
    ClickMenu(Row(0), "Copy address");
    EXPECT_EQ(QApplication::clipboard()->text().toStdString(), CEncodedAddress(shop).ToBase58());

    tree->setFocus();
    // The current column is not the one with the ticks, yet the space key has to tick the row.
    tree->setCurrentItem(&Row(0), Tree::COL_LABEL);
    QTest::keyClick(tree, Qt::Key_Space);
    EXPECT_EQ(Chosen(), 4);
    // The second child is the coin of 1, so 3 of the 4 remain and the address is ticked in part.
    Row(0).child(1)->setCheckState(Tree::COL_CHECK, Qt::Unchecked);
    EXPECT_EQ(Chosen(), 3);
    EXPECT_EQ(Row(0).checkState(Tree::COL_CHECK), Qt::PartiallyChecked);
    EXPECT_EQ(Figure("labelCoinControlAmount"), "3.00000000 tVRX");

    // The list of ticked coins is a value of its own that lasts through the call, although
    // OpenDialog() first deletes the dialog it came from.
    OpenDialog(false, dialog->getChosen());
    EXPECT_TRUE(Row(0).isExpanded()) << "the mode stays, and what is ticked can be seen";
    // Set up before the click, because the message box holds the click until somebody answers. In
    // tree mode the button explains itself and locks nothing.
    WhenAsked<QMessageBox>([](QMessageBox& box) { box.accept(); });
    Click("pushButtonToggleLock");
    EXPECT_EQ(Figure("labelLocked"), "");
    // Some coins are ticked, so the first click clears them and the second ticks all 6.
    Click("pushButtonSelectAll");
    EXPECT_EQ(Chosen(), 0);
    Click("pushButtonSelectAll");
    EXPECT_EQ(Chosen(), 6);
}

TEST_F(CoinControl, SpendsNoLockedCoin)
{
    OpenDialog();
    Click("pushButtonSelectAll");
    // Row 0 is the coin of 3. Locking it also takes away its tick, so 3 of the 6 remain chosen, in
    // two coins.
    ClickMenu(Row(0), "Lock unspent");
    EXPECT_EQ(Chosen(), 3);
    EXPECT_EQ(Figure("labelCoinControlQuantity"), "2");
    EXPECT_EQ(Figure("labelLocked"), "(1 locked)");
    EXPECT_TRUE(Row(0).isDisabled());
    Settle();
    EXPECT_EQ(model->getBalances().own.locked, 3 * UNITS_PER_COIN);
    EXPECT_EQ(model->getBalances().own.available, 3 * UNITS_PER_COIN);
    // Even a tick that is set by program does not make a locked coin count.
    Row(0).setCheckState(Tree::COL_CHECK, Qt::Checked);
    EXPECT_EQ(Chosen(), 3);

    // All locks turn round: the coin of 3 becomes free, while those of 2 and 1 are locked and lose
    // their ticks.
    Click("pushButtonToggleLock");
    EXPECT_EQ(Figure("labelLocked"), "(2 locked)");
    EXPECT_EQ(Chosen(), 0);
    Click("pushButtonSelectAll");
    EXPECT_EQ(Chosen(), 3);
    // Row 1 is the coin of 2. After this only the coin of 1 is still locked.
    ClickMenu(Row(1), "Unlock unspent");
    EXPECT_FALSE(Row(1).isDisabled());
    EXPECT_EQ(wallet->ledger.ListLockedCoins().size(), 1U);
}

TEST_F(CoinControl, LeavesSharedCoinsToThoseWhoShareThem)
{
    const CTxDestination shared = CScriptID(CScript() << OP_1);
    // The wallet has to know the script, or it would not list the coin as one that is shared.
    ASSERT_TRUE(wallet->AddMultiSigScript(BuildScriptForDestination(shared)));
    // The largest coin, so that it stands in row 0.
    Give({shared}, 7 * UNITS_PER_COIN);
    OpenDialog();
    ASSERT_EQ(Row(0).text(Tree::COL_KIND), "MultiSig");
    // Ticks 3 + 2 + 1 and leaves out the shared 7.
    Click("pushButtonSelectAll");
    EXPECT_EQ(Chosen(), 6);
    // Neither entry may make the coin usable; above all, unlocking must not enable its row.
    ClickMenu(Row(0), "Lock unspent");
    ClickMenu(Row(0), "Unlock unspent");
    EXPECT_TRUE(Row(0).isDisabled()) << "nobody can pay with it alone";
    Click("pushButtonToggleLock");
    // The three coins of the wallet alone; the shared one is not locked along with them.
    EXPECT_EQ(wallet->ledger.ListLockedCoins().size(), 3U);

    // Now the other way round: only the shared coin is listed, and it can be ticked.
    OpenDialog(true);
    ASSERT_EQ(tree->topLevelItemCount(), 1);
    Click("pushButtonSelectAll");
    EXPECT_EQ(Chosen(), 7);
}

TEST_F(CoinControl, IsFastWithTenThousandCoins)
{
    // Ten payments of 1'000 coins each, all to the address that already has two. That gives the
    // 10'002 coins expected at the end.
    for (int i = 0; i < 10; ++i)
        Give(std::vector<CTxDestination>(1'000, shop), UNITS_PER_COIN / 100);
    Settle();
    QElapsedTimer timer;
    const auto expectFast = [&timer](const char* pszWhat) {
        // What the click left for the event loop, such as painting, belongs to the measured time.
        // restart() then begins the next measurement.
        QCoreApplication::processEvents();
        EXPECT_LT(timer.restart(), 5'000) << pszWhat; // a fiftieth of it, when nobody else uses the processors
    };
    timer.start();
    OpenDialog();
    expectFast("open");
    Click("pushButtonSelectAll");
    expectFast("tick all");
    Click("pushButtonToggleLock");
    expectFast("lock all");
    // Unlocked again, as locked coins could not be ticked by the steps that follow.
    Click("pushButtonToggleLock");
    expectFast("unlock all");
    Click<QRadioButton>("radioTreeMode");
    expectFast("by address");
    Row(0).setCheckState(Tree::COL_CHECK, Qt::Checked);
    expectFast("tick an address");
    EXPECT_EQ(dialog->getChosen().size(), 10'002U);
}

TEST_F(CoinControl, CopiesFiguresWithoutTheirUnitAndWordsAsTheyAre)
{
    OpenDialog();
    for (const auto& [name, shown, copied] :
         {std::tuple("labelCoinControlFee", "~0.00002260 tVRX", "0.00002260"),
          {"labelCoinControlBytes", "~226", "226"},
          {"labelCoinControlPriority", "sehr hoch", "sehr hoch"}}) { // in German, it has two words
        auto* const label = dialog->findChild<QLabel*>(name);
        // The text is set by hand, so that what is copied does not depend on the wallet or the
        // language.
        label->setText(shown);
        label->actions().first()->trigger();
        EXPECT_EQ(QApplication::clipboard()->text(), copied);
    }
}

TEST_F(CoinControl, CanBeReadInAllLanguages)
{
    LoadLook();
    // A very large amount, to make the figures in the summary as wide as they may get.
    const CWalletCoin rich{.nAmount = 4'625'000 * UNITS_PER_COIN};
    // With one coin locked, the text about locks is also shown and checked in each language.
    model->lockCoin(model->listCoins().begin()->second[0].out);
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        // After the translator is installed, since the dialog takes its texts when it is built.
        OpenDialog();
        Click("pushButtonSelectAll");
        // Overwrites the summary of the small test coins with the figures of the rich one, which
        // need more room.
        ShowSummary(*dialog, *model, CChosenCoins(std::vector{rich}), {.amounts = {1}});
        QCoreApplication::processEvents();
        EXPECT_EQ(FindFaults(*dialog).join('\n').toStdString(), "") << language.toStdString();
    }
}
