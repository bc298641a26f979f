/*
 * Drives the overview page with a test wallet and reads back what its labels and its list show.
 * The fixture joins a chain and wallet with a page that is really on the screen, and turns the
 * labels into plain text for comparing. Tests change coins or options, call Settle where the
 * wallet has to catch up, and then look at the page.
 */
#include "qt/kit/look.h"
#include "qt/kit/units.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/overview_page.h"
#include "qt/pages/recent_transactions_view.h"
#include "support/window_faults.h"

#include <QDir>
#include <QLabel>
#include <QTest>
#include <QTextDocumentFragment>
#include <QTranslator>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>
#include <string>
#include <vector>

namespace {

using testing::ElementsAre;

// The page of somebody who mines with his wallet.
struct Overview : testing::Test, CTestModels
{
    Overview()
    {
        page.setWalletModel(model.get());
        page.resize(1'000, 620);
        page.show();
        // A label counts as visible only when its window is shown too, so Shown() would give
        // nothing but "-" without this.
        EXPECT_TRUE(QTest::qWaitForWindowExposed(&page));
    }
    void OwnTheMinersCoins()
    {
        // Takes the first of the maker's keys and puts it into the wallet. The blocks were mined
        // before the wallet knew the key, so it has to scan again from the first one.
        std::set<CKeyID> ids;
        maker.Keys().ListKeyIds(ids);
        CKey key;
        ASSERT_TRUE(maker.Keys().FindKey(*ids.begin(), key) && wallet->AddKey(key));
        wallet->RescanFromBlock(chain->chainActive.Genesis(), true);
        Settle();
    }

    // What stands in the column, from available down to total; "-" where nothing is shown.
    std::vector<std::string> Shown(const QString& column = "label") const
    {
        std::vector<std::string> amounts;
        for (const char* row : {"Available", "Pending", "Immature", "Locked", "Total"}) {
            const auto* label = page.findChild<QLabel*>(column + row);
            // The amounts are set as HTML, so they are turned into plain text before comparing.
            amounts.push_back(
                label->isVisible() ? QTextDocumentFragment::fromHtml(label->text()).toPlainText().toStdString() : "-");
        }
        return amounts;
    }
    void HideZeros(bool fHide) const { options->setData(options->index(OptionsModel::HideZeroBalances), fHide); }
    RecentTransactionsView& List() const { return *page.findChild<RecentTransactionsView*>(); }

    OverviewPage page;
};

} // namespace

TEST_F(Overview, CountsEachCoinInOneRow)
{
    HideZeros(false);
    EXPECT_THAT(Shown(), ElementsAre("0.00 tVRX", "0.00 tVRX", "0.00 tVRX", "0.00 tVRX", "0.00 tVRX"));
    // Two coins of different size, so that later one can be locked and the other spent.
    Receive(5 * UNITS_PER_COIN);
    Receive(2 * UNITS_PER_COIN);
    Settle();
    EXPECT_THAT(Shown(), ElementsAre("7.00 tVRX", "0.00 tVRX", "0.00 tVRX", "0.00 tVRX", "7.00 tVRX"));
    HideZeros(true);
    // Everything can be spent, so even the available row goes and the total alone remains.
    EXPECT_THAT(Shown(), ElementsAre("-", "-", "-", "-", "7.00 tVRX"));

    // Which coin comes first is not settled, so the next lines find out whether the 5 or the 2 was
    // locked and expect the other as available.
    model->lockCoin(model->listCoins().begin()->second[0].out);
    Settle();
    const bool fLarge = model->getBalances().own.locked == 5 * UNITS_PER_COIN;
    EXPECT_THAT(Shown(), ElementsAre(fLarge ? "2.00 tVRX" : "5.00 tVRX", "-", "-", fLarge ? "5.00 tVRX" : "2.00 tVRX",
                                     "7.00 tVRX"));
    options->setDisplayUnit(MertuneUnits::mVRX);
    // The same 7 coins in thousandths; locking one has not changed the total.
    EXPECT_EQ(Shown().back(), "7000.00 mtVRX");

    CAmount nFee = 0;
    std::string strReason;
    // Only the unlocked coin can pay, and it is spent whole. Of 7 coins 1 is paid, so 6 less the
    // fee and the locked coin come back as change: with 5 locked, that is 1 less the fee.
    ASSERT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason;
    Settle();
    const CBalance& balance = model->getBalances().own;
    EXPECT_EQ(balance.available, 0);
    EXPECT_EQ(balance.pending, 6 * UNITS_PER_COIN - nFee - balance.locked) << "the change";
    // The fee makes this an uneven amount, so the expected text is formatted from the balance
    // instead of written out.
    EXPECT_EQ(Shown()[1],
              MertuneUnits::floorWithUnit(MertuneUnits::mVRX, balance.pending, false, MertuneUnits::separatorNever)
                  .toStdString());
}

TEST_F(Overview, ShowsRewardsThatCannotBeSpentYet)
{
    Grow(160);
    ASSERT_EQ(chain->GetChainHeight(), 200);
    OwnTheMinersCoins();
    // At 25000 a block, the total is 200 rewards and the immature row holds 10 of them, which
    // leaves 190 to spend.
    EXPECT_THAT(Shown(), ElementsAre("4750000.00 tVRX", "-", "250000.00 tVRX", "-", "5000000.00 tVRX"));
    // The wallet has far more transactions than this; the row limit cuts the list.
    EXPECT_EQ(List().model()->rowCount(), 9);
}

TEST_F(Overview, ShowsWatchedCoinsInAColumnOfTheirOwn)
{
    // Before anything is watched, even the total has no watched amount beside it.
    EXPECT_EQ(Shown("labelWatch").back(), "-");
    // The script alone lets the wallet see the miner's coins but not spend them, unlike the key
    // that OwnTheMinersCoins adds. The scan finds the blocks already mined.
    wallet->AddWatchScript(maker.Script());
    wallet->RescanFromBlock(chain->chainActive.Genesis(), true);
    Receive(UNITS_PER_COIN);
    Settle();
    // The payment stays in the user's own column, apart from the miner's coins.
    EXPECT_THAT(Shown()[0], "1.00 tVRX");
    const std::vector<std::string> watched = Shown("labelWatch");
    EXPECT_EQ(watched[0], MertuneUnits::floorWithUnit(0, model->getBalances().watchOnly.available, false,
                                                      MertuneUnits::separatorNever)
                              .toStdString());
    // Index 2 is the immature row: rewards that are only watched are enough to show it.
    EXPECT_NE(watched[2], "-");
    EXPECT_GT(model->getBalances().watchOnly.immature, 0);
}

TEST_F(Overview, ListsWhatHasHappenedLast)
{
    // Ten payments for nine rows: the newest, of 10, comes first, the one of 2 last, and the one
    // of 1 falls out.
    for (int i = 1; i <= 10; ++i)
        Receive(i * UNITS_PER_COIN);
    Settle();
    const QAbstractItemModel& newest = *List().model();
    ASSERT_EQ(newest.rowCount(), 9);
    const auto amountAt = [&newest](int row) {
        return newest.index(row, TransactionTableModel::ToAddress).data(TransactionTableModel::AmountRole).toLongLong();
    };
    EXPECT_EQ(amountAt(0), 10 * UNITS_PER_COIN);
    EXPECT_EQ(amountAt(8), 2 * UNITS_PER_COIN);

    QModelIndex clicked;
    QObject::connect(&page, &OverviewPage::transactionClicked, [&](const QModelIndex& index) { clicked = index; });
    const QRect row = List().visualRect(newest.index(1, TransactionTableModel::ToAddress));
    QTest::mouseClick(List().viewport(), Qt::LeftButton, {}, row.center());
    // The index must come from the wallet's model and not from the list's proxy, or whoever
    // receives it would look up the wrong row.
    ASSERT_EQ(clicked.model(), model->getTransactionTableModel());
    // The second row from the top holds the payment of 9.
    EXPECT_EQ(clicked.data(TransactionTableModel::AmountRole).toLongLong(), 9 * UNITS_PER_COIN);

    for (const int nHeight : {400, 500, 620, 700}) {
        page.resize(1'000, nHeight);
        QCoreApplication::processEvents();
        // Measured anew at each window height, since the view's height must stay a whole multiple
        // of it.
        const int nRow = List().visualRect(newest.index(0, TransactionTableModel::ToAddress)).height();
        EXPECT_EQ(List().viewport()->height() % nRow, 0) << "a row is cut off";
    }
}

TEST_F(Overview, ShowsTheDateBesideTheAmount)
{
    // A long sample with eight decimals, so that narrower rows fit as well.
    const QString row = "28 Sep 2028 20:28 [+25000.00000000 tVRX]";
    for (const int nSize : {9, 14}) {
        QFont font = page.font();
        font.setPointSize(nSize);
        List().setFont(font);
        // The tightest case: the page at its smallest, measured again after the font has changed,
        // because the hint depends on it.
        page.resize(page.minimumSizeHint());
        QCoreApplication::processEvents();
        // The text needs its own width and 48 pixels more.
        EXPECT_GE(List().viewport()->width(), 48 + List().fontMetrics().horizontalAdvance(row)) << nSize;
    }
}

TEST_F(Overview, CanBeReadInAllLanguages)
{
    LoadLook();
    // Watched coins, rewards and rows with zeros are all switched on, so that as many labels as
    // possible are visible and get checked.
    wallet->AddWatchScript(maker.Script());
    OwnTheMinersCoins();
    HideZeros(false);
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        QCoreApplication::installTranslator(&translator);
        // A new page for each language, because its texts are looked up while it is built; the
        // fixture's page was made before the translator was installed.
        OverviewPage translated;
        translated.setWalletModel(model.get());
        translated.resize(1'000, 620);
        translated.show();
        QCoreApplication::processEvents();
        EXPECT_EQ(FindFaults(translated).join('\n').toStdString(), "") << language.toStdString();
    }
}
