/*
 * Drives a TransactionView on a real wallet with a small history, by typing, choosing and
 * selecting as a person would, and compares the rows, sums, dialogs and files that come out. The
 * fixture makes the payments first and then the page, whose last sum and last message it catches
 * through signals. Dialogs are answered by handlers that are set up before the call that opens
 * them. The sum is worked out from the event loop, so a test lets pending events run between a
 * change of the selection and a look at the sum.
 */
#include "foundation/files.h"
#include "foundation/ui_signals.h"
#include "qt/dialogs/edit_address_dialog.h"
#include "qt/kit/desktop.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/wallet_model_transaction.h"
#include "qt/pages/date_period.h"
#include "qt/pages/transaction_desc_dialog.h"
#include "qt/pages/transaction_view.h"
#include "qt/requests/root_certificates.h"
#include "script/address.h"
#include "support/full_disk.h"
#include "support/merchants.h"
#include "support/modal_windows.h"

#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QFileDialog>
#include <QLineEdit>
#include <QTableView>
#include <QTemporaryDir>
#include <QTest>
#include <QTextEdit>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using Table = TransactionTableModel;

// Uncle Joe has paid 5, Uncle Jim 3, and 1 went to somebody.
struct HistoryPage : testing::Test, CTestModels
{
    // The checks in here are EXPECT and not ASSERT, because ASSERT returns from the function,
    // which a constructor does not allow.
    HistoryPage()
    {
        for (const auto& [label, nAmount] : {std::pair("Uncle Joe", 5), {"Uncle Jim", 3}}) {
            const CTxDestination address = NewAddress();
            wallet->SetAddressBookEntry(address, label, "receive");
            Give({address}, nAmount * UNITS_PER_COIN);
        }
        CAmount nFee;
        std::string strReason;
        EXPECT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason;
        Settle();
        Show();
    }

    // Also plays a new start of the program: a second call replaces the page by a fresh one on the
    // same model and options.
    void Show()
    {
        page = std::make_unique<TransactionView>();
        // Both signals are connected before setModel, so that nothing is missed that the page may
        // tell while it takes the model.
        QObject::connect(page.get(), &TransactionView::trxAmount, [this](const QString& text) { sum = text; });
        QObject::connect(page.get(), &TransactionView::message,
                         [this](const QString& title, const QString&, unsigned nStyle) { told = {title, nStyle}; });
        page->setModel(model.get());
        page->resize(900, 400);
        page->show();
        // Keyboard focus exists only in an active window; without this wait the check of hasFocus
        // could fail by chance.
        EXPECT_TRUE(QTest::qWaitForWindowActive(page.get()));
    }
    std::string ReadDetails() const
    {
        std::string strText;
        // The handler has to be in place before showDetails, since strText is read as soon as that
        // returns. If no dialog came, the text would stay empty and the caller's check would fail.
        WhenAsked<TransactionDescDialog>([&strText](TransactionDescDialog& dialog) {
            strText = dialog.findChild<QTextEdit*>()->toPlainText().toStdString();
            QTest::keyClick(&dialog, Qt::Key_Escape);
        });
        page->showDetails();
        return strText;
    }
    template<typename Widget>
    Widget& Get(const char* name) const
    {
        // The name must be the object name of a child of just this type, as the result of
        // findChild is dereferenced at once.
        return *page->findChild<Widget*>(name);
    }
    void Choose(const char* name, int idx) const
    {
        auto& box = Get<QComboBox>(name);
        // Qt emits activated only when a person chooses, not when code sets the index, so the
        // signal is sent by hand.
        box.setCurrentIndex(idx);
        Q_EMIT box.activated(idx);
    }
    void Type(const char* name, const char* text) const
    {
        // Clearing comes first, so the new text replaces the old one. For a moment the page
        // therefore filters by nothing, and all rows that this field had hidden can come back.
        Get<QLineEdit>(name).clear();
        QTest::keyClicks(&Get<QLineEdit>(name), text);
    }
    QTableView& View() const { return Get<QTableView>("transactionTable"); }
    // The labels and amounts, from top to bottom.
    std::vector<std::string> Shown() const
    {
        std::vector<std::string> rows;
        for (int i = 0; i < View().model()->rowCount(); ++i) {
            const QModelIndex index = View().model()->index(i, 0);
            // Two characters of the amount are enough, and leave out the fee: 3.00000000 becomes
            // "3.", and a payment of 1 with its fee becomes "-1" whatever the fee was.
            rows.push_back(
                (index.data(Table::LabelRole).toString() + index.data(Table::FormattedAmountRole).toString().left(2))
                    .toStdString());
        }
        return rows;
    }
    // The file is named without an ending; the page adds ".csv", and under that name it is read
    // back. The result is empty when there is nothing to read.
    std::vector<std::string> Export(const QString& file) const
    {
        WhenAsked<QFileDialog>([file](QFileDialog& dialog) {
            dialog.selectFile(file);
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        page->exportClicked();
        std::string text;
        ReadWholeFile(GUIUtil::qstringToPath(file + ".csv"), text);
        std::vector<std::string> lines;
        // Without SkipEmptyParts the newline at the end of the file would count as one more, empty
        // line.
        for (const QString& line : QString::fromStdString(text).split('\n', Qt::SkipEmptyParts))
            lines.push_back(line.toStdString());
        return lines;
    }

    // Destroyed before the base class CTestModels, so the page goes before the model that it uses
    // but does not own.
    std::unique_ptr<TransactionView> page;
    QString sum;
    // Title and style of the last message; its text is not kept.
    std::pair<QString, unsigned> told;
};

} // namespace

TEST_F(HistoryPage, ShowsWhatPeopleLookFor)
{
    // The latest stands on top, the reverse of the order in which the constructor made them. The
    // payment has no label, so only its amount is seen.
    EXPECT_THAT(Shown(), ElementsAre("-1", "Uncle Jim3.", "Uncle Joe5."));
    // Case does not matter, and the payment without a label drops out.
    Type("searchEdit", "uncle j");
    EXPECT_THAT(Shown(), ElementsAre("Uncle Jim3.", "Uncle Joe5."));
    // A comma serves as the decimal point: the least amount is 3.5, so 3 goes and 5 stays.
    Type("minAmountEdit", "3,5");
    EXPECT_THAT(Shown(), ElementsAre("Uncle Joe5."));
    options->setDisplayUnit(1); // 3.5 thousandths are less
    EXPECT_THAT(Shown().size(), 2U);
    Type("searchEdit", "");
    Type("minAmountEdit", "");
    Choose("typeFilterBox", 3); // sent
    EXPECT_THAT(Shown(), ElementsAre("-1"));
    Choose("typeFilterBox", 0);

    Choose("dateFilterBox", static_cast<int>(DatePeriod::ThisYear));
    EXPECT_EQ(Shown().size(), 1U); // the blocks of the test are old
    Choose("dateFilterBox", static_cast<int>(DatePeriod::Range));
    EXPECT_TRUE(Get<QFrame>("rangeFrame").isVisible());
    // The received coins are dated 2018, so a range that begins in 2010 takes them in again.
    Get<QDateTimeEdit>("rangeFromEdit").setDate(QDate(2010, 1, 1));
    EXPECT_EQ(Shown().size(), 3U);

    Show(); // the next start
    // A range is not remembered from one start to the next: the period chosen before it, ThisYear,
    // comes back.
    EXPECT_EQ(Get<QComboBox>("dateFilterBox").currentIndex(), static_cast<int>(DatePeriod::ThisYear));
    EXPECT_EQ(Shown().size(), 1U);
}

TEST_F(HistoryPage, AddsUpWhatIsSelected)
{
    View().selectRow(1);
    // The page adds up by a timer, so sum is still the old one until the events have run.
    QCoreApplication::processEvents();
    EXPECT_EQ(sum, "+3.00000000 tVRX");
    View().selectAll();
    QCoreApplication::processEvents();
    // 5 + 3 - 1 is 7, and the fee of the payment brings it just below, to 6.99 and something.
    EXPECT_TRUE(sum.startsWith("+6.99")) << sum.toStdString();
    View().selectRow(0);
    QCoreApplication::processEvents();
    // A negative sum comes as rich text in red, a positive one as plain text with a plus sign.
    EXPECT_TRUE(sum.startsWith("<span style='color:red;'>-1.00")) << sum.toStdString();
    View().clearSelection();
    QCoreApplication::processEvents();
    EXPECT_EQ(sum, "0.00000000 tVRX");

    // Only the number, for a sheet.
    View().setCurrentIndex(View().model()->index(1, Table::Amount));
    QTest::keyClick(&View(), Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QApplication::clipboard()->text(), "3.00000000");
}

TEST_F(HistoryPage, AddsUpOnlyWhatIsToBeSeen)
{
    View().selectAll();
    QCoreApplication::processEvents();
    // A row that the filter hides also loses its selection: of three selected rows only Uncle
    // Joe's 5 is left in the sum.
    Type("searchEdit", "uncle joe");
    QCoreApplication::processEvents();
    EXPECT_EQ(sum, "+5.00000000 tVRX");
    EXPECT_EQ(View().selectionModel()->selectedRows().size(), 1);
    // Uncle Jim's row is shown again but was dropped from the selection before, and now Uncle
    // Joe's goes too, so nothing is left to add up.
    Type("searchEdit", "uncle jim");
    QCoreApplication::processEvents();
    EXPECT_EQ(sum, "0.00000000 tVRX");
}

TEST_F(HistoryPage, GoesToATransactionAndTellsAllAboutIt)
{
    const Table& table = *model->getTransactionTableModel();
    int nRow = 0;
    // Counts rows of the table model and not of the sorted view, because focusTransaction takes an
    // index of the former. The loop has no bound and relies on the label being there.
    while (table.GetRow(nRow).label != "Uncle Joe")
        ++nRow;
    page->focusTransaction(table.index(nRow, 0));
    EXPECT_TRUE(View().hasFocus());
    EXPECT_THAT(ReadDetails(), HasSubstr("(own address, label: Uncle Joe)"));
}

TEST_F(HistoryPage, NamesTheShopThatWasPaid)
{
    const CTestIdentity root("Authority"), shop("Shop & Co", &root);
    // The shop's name is shown only if somebody in the store of root certificates vouches for it,
    // so the test's own authority goes in there.
    LoadRootCAs(root.MakeStore());
    const CScript script = maker.Script();
    payments::PaymentDetails details;
    details.set_time(1);
    details.add_outputs()->set_script(script.data(), script.size());
    details.mutable_outputs(0)->set_amount(UNITS_PER_COIN);
    SendCoinsRecipient recipient;
    recipient.amount = UNITS_PER_COIN;
    // The signed request travels with the recipient in serialized form, and from it the details
    // later tell the merchant.
    recipient.paymentRequest = MakeSignedRequest(details, shop, {shop.Certificate()}).SerializeAsString();
    WalletModelTransaction payment({recipient});
    ASSERT_EQ(model->prepareTransaction(payment).status, WalletModel::StatusCode::OK);
    ASSERT_EQ(model->sendCoins(payment).status, WalletModel::StatusCode::OK);
    Settle();
    const Table& table = *model->getTransactionTableModel();
    int nRow = 0;
    // The new payment is found by its hash, as its row is not known beforehand.
    while (table.GetRow(nRow).record.hash != payment.getTransaction()->GetHash())
        ++nRow;
    page->focusTransaction(table.index(nRow, 0));
    EXPECT_THAT(ReadDetails(), HasSubstr("Merchant: Shop & Co"));
}

TEST_F(HistoryPage, GivesAnAddressAnotherLabel)
{
    // Row 0 pays an address that the address book does not have yet, so the editor offers a new
    // entry. Row 1 is Uncle Jim's, whose entry exists and is edited.
    for (const auto& [nRow, title] : {std::pair(0, "New sending address"), {1, "Edit receiving address"}}) {
        View().selectRow(nRow);
        QString shown;
        WhenAsked<EditAddressDialog>([&shown](EditAddressDialog& editor) {
            shown = editor.windowTitle();
            editor.findChild<QLineEdit*>("labelEdit")->setText("Landlord");
            editor.accept();
        });
        page->editLabel();
        EXPECT_EQ(shown, title);
        Settle();
    }
    EXPECT_THAT(Shown(), ElementsAre("Landlord-1", "Landlord3.", "Uncle Joe5."));
}

TEST_F(HistoryPage, ExportsWhatItShows)
{
    const QTemporaryDir folder;
    Type("searchEdit", "cle joe");
    // The search matches in the middle of a label too, and the file follows the filter: one line
    // of headings and one for Uncle Joe.
    const std::vector<std::string> lines = Export(folder.filePath("joe"));
    ASSERT_EQ(lines.size(), 2U);
    EXPECT_EQ(lines[0], R"x("Confirmed","Date","Type","Label","Address","Amount (tVRX)","ID")x");
    EXPECT_THAT(lines[1], MatchesRegex(R"x("true","2018-.*","Received with","Uncle Joe",".*","5.00000000",".*")x"));
    EXPECT_EQ(told, std::pair(QString("Exporting Successful"), unsigned{MSG_INFORMATION}));

    // Lasts to the end of the test, so the export below fails in writing; the page has to say so
    // and leave no content behind.
    const CFullDisk disk(10);
    EXPECT_TRUE(Export(folder.filePath("more")).empty());
    EXPECT_EQ(told, std::pair(QString("Exporting Failed"), unsigned{MSG_ERROR}));
}
