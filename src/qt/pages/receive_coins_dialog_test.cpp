/*
 * Drives the receiving page through its widgets as a user would, on top of the models that
 * CTestModels provides. The tests type and click, call Settle() before they read what the models
 * have stored, and then compare the request table, the opened dialogs and the saved pictures.
 * Answers to modal windows are registered with WhenAsked() ahead of the click that opens them,
 * because that click does not return before the window is closed. Widgets are found by their
 * object names, so renaming one in a form breaks the tests that use it.
 */
#include "qt/dialogs/address_book_page.h"
#include "qt/kit/payment_link.h"
#include "qt/models/address_table_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/recent_requests_table_model.h"
#include "qt/pages/amount_field.h"
#include "qt/pages/receive_coins_dialog.h"
#include "qt/pages/receive_request_dialog.h"
#include "support/full_disk.h"
#include "support/modal_windows.h"
#include "wallet/key_pool.h"

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QFileDialog>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QProcess>
#include <QPushButton>
#include <QTableView>
#include <QTemporaryDir>
#include <QTest>
#include <QTextEdit>
#include <gtest/gtest.h>

#include <utility>

namespace {

struct ReceivePage : testing::Test, CTestModels
{
    ReceivePage() { Show(); }

    // Apart from the constructor, so that a test can build a second page after a restart.
    void Show()
    {
        page = std::make_unique<ReceiveCoinsDialog>();
        page->setModel(model.get());
        page->show();
        // Typed keys go to the window and on to its focused widget, so the window has to be active
        // first.
        EXPECT_TRUE(QTest::qWaitForWindowActive(page.get()));
    }
    // The name must belong to a widget of that type within the page, as the pointer is followed
    // untested.
    template<typename Widget>
    Widget& Get(const char* name) const
    {
        return *page->findChild<Widget*>(name);
    }
    void Type(const char* name, const QString& text) const
    {
        Get<QWidget>(name).setFocus();
        // Only characters of Latin-1 can be typed this way.
        for (const QChar c : text)
            QTest::keyClick(page->windowHandle(), c.toLatin1());
    }
    void Press(const char* name) const { Get<QPushButton>(name).click(); }
    // The newest one that is open.
    ReceiveRequestDialog& Shown() const { return *page->findChildren<ReceiveRequestDialog*>().last(); }
    // ShowRequest() makes the page the parent of its dialogs, which is why they are found among
    // its children.
    int CountShown() const { return page->findChildren<ReceiveRequestDialog*>().size(); }

    const RecentRequestsTableModel& Requests() const { return *model->getRecentRequestsTableModel(); }

    std::unique_ptr<ReceiveCoinsDialog> page;
};

// Saves the code of a request under that name.
void SaveCode(const ReceiveRequestDialog& request, const QString& file)
{
    // Has to stand before the click, which opens the file dialog and waits for it.
    WhenAsked<QFileDialog>([file](QFileDialog& dialog) {
        dialog.selectFile(file);
        QTest::keyClick(&dialog, Qt::Key_Return);
    });
    request.findChild<QPushButton*>("btnSaveAs")->click();
}

// What another program reads in a picture.
QString ReadCode(const QString& file)
{
    QProcess reader;
    // Needs zbarimg on the path. With --raw it prints the bare content, and trimmed() takes off
    // the line end.
    reader.start("zbarimg", {"--quiet", "--raw", file});
    EXPECT_TRUE(reader.waitForFinished());
    return QString::fromUtf8(reader.readAllStandardOutput()).trimmed();
}

} // namespace

// Follows one request from the form to the picture files. The label holds markup characters, to
// prove that they reach the address book and the dialog as typed.
TEST_F(ReceivePage, AsksWithACodeThatOtherProgramsRead)
{
    Type("reqLabel", "Joe & <b>Jim</b>");
    Type("reqAmount", "2");
    Type("reqMessage", "for lunch");
    // Return in the form has to make a request just as the button does.
    QTest::keyClick(page->windowHandle(), Qt::Key_Return);
    ASSERT_EQ(CountShown(), 1);
    EXPECT_EQ(Get<QLineEdit>("reqLabel").text(), "");
    EXPECT_EQ(Get<MertuneAmountField>("reqAmount").value(), 0);
    // The form is emptied at once, but the table is read only after the models have settled.
    Settle();
    ASSERT_EQ(Requests().rowCount(), 1);
    const SendCoinsRecipient request = Requests().entry(0).recipient;
    EXPECT_EQ(request.amount, 2 * UNITS_PER_COIN);
    EXPECT_EQ(model->getAddressTableModel()->labelForAddress(request.address), "Joe & <b>Jim</b>");

    const QString uri = GUIUtil::formatMertuneURI(request);
    const QString text = Shown().findChild<QTextEdit*>("outUri")->toPlainText();
    EXPECT_TRUE(text.contains("URI: " + uri + "\nAddress: " + request.address + "\nAmount: 2.00000000"))
        << text.toStdString();
    EXPECT_TRUE(text.contains("\nLabel: Joe & <b>Jim</b>\nMessage: for lunch"));
    Shown().findChild<QPushButton*>("btnCopyURI")->click();
    EXPECT_EQ(QApplication::clipboard()->text(), uri);

    const QTemporaryDir folder;
    // "code" comes out as code.png, "code.bmp" as a bitmap, and "code.unknown" keeps its name but
    // holds a PNG, the fallback of WriteImage().
    for (const char* name : {"code", "code.bmp", "code.unknown"}) {
        SaveCode(Shown(), folder.filePath(name));
        const QString file = folder.filePath(QString(name) == "code" ? "code.png" : name);
        EXPECT_EQ(ReadCode(file), uri) << name;
        // The exported size counts here, not the 300 pixels shown in the dialog.
        EXPECT_EQ(QImage(file).size(), QSize(256, 256)) << name;
    }
}

TEST_F(ReceivePage, ShowsWholeAmountsInASmallWindow)
{
    page->resize(780, 500);
    // Lets the resize reach the page, whose resizeEvent() fits the message column to the new
    // width.
    QCoreApplication::processEvents();
    const auto& view = Get<QTableView>("recentRequestsView");
    EXPECT_LE(view.horizontalHeader()->length(), view.viewport()->width());
}

TEST_F(ReceivePage, TellsWhenAPictureCannotBeSaved)
{
    Press("receiveButton");
    const QTemporaryDir folder;
    const QString file = folder.filePath("code.png");
    bool fTold = false;
    WhenAsked<QMessageBox>([&fTold](QMessageBox& box) {
        fTold = true;
        box.accept();
    });
    {
        // The disk is full only within this block, while the picture is being written.
        const CFullDisk disk(100);
        SaveCode(Shown(), file);
    }
    EXPECT_TRUE(fTold);
    // A failed save must not leave a broken picture behind.
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(ReceivePage, HasNoCodeForWhatIsTooLong)
{
    const QString address = "XbXbXbXbXbXbXbXbXbXbXbXbXbXbXbXbXb";
    // What the link leaves for the message when its total is 255. An "m" needs no escaping, so
    // each adds exactly one character, and one more than this makes 256.
    const int nLongest = 255 - QString("varnex:" + address + "?message=").size();
    for (int nLength : {nLongest, nLongest + 1}) {
        SendCoinsRecipient request;
        request.address = address;
        request.message = QString(nLength, 'm');
        const ReceiveRequestDialog dialog(request, *options, nullptr);
        const auto& code = *dialog.findChild<QLabel*>("lblQRCode");
        EXPECT_EQ(code.text().startsWith("Resulting URI too long"), nLength > nLongest);
        // The label holds either a picture or a text, so the warning and the missing picture go
        // together.
        EXPECT_EQ(code.pixmap(Qt::ReturnByValue).isNull(), nLength > nLongest);
        EXPECT_EQ(dialog.findChild<QPushButton*>("btnSaveAs")->isEnabled(), nLength == nLongest);
    }
}

TEST_F(ReceivePage, MayAskForTheSameAddressAgain)
{
    const AddressTableModel& addresses = *model->getAddressTableModel();
    const QString address = model->getAddressTableModel()->addRow(AddressTableModel::ReceiveTag, "Rent", {});
    Settle();
    for (const char* label : {"", "October"}) {
        Type("reqLabel", label);
        // A finished request unticks the box through clear(), so each round ticks it again.
        Get<QCheckBox>("reuseAddress").click();
        // First the book is dismissed: no request may come of it, and the typed label has to stay.
        WhenAsked<AddressBookPage>([](AddressBookPage& book) { book.reject(); });
        Press("receiveButton");
        EXPECT_EQ(Get<QLineEdit>("reqLabel").text(), label);

        WhenAsked<AddressBookPage>([](AddressBookPage& book) {
            book.findChild<QTableView*>()->selectRow(0);
            book.accept();
        });
        Press("receiveButton");
        Settle();
        ASSERT_GT(Requests().rowCount(), 0);
        EXPECT_EQ(Requests().entry(0).recipient.address, address);
        EXPECT_EQ(Requests().entry(0).recipient.label, *label ? label : "Rent");
        // Asking under another label must not rename the address in the book.
        EXPECT_EQ(addresses.labelForAddress(address), "Rent");
    }
    EXPECT_EQ(Requests().rowCount(), 2);
}

TEST_F(ReceivePage, ShowsItsRequestsAgainAfterARestart)
{
    for (const char* label : {"one", "two", "three"}) {
        Type("reqLabel", label);
        Press("receiveButton");
    }
    Settle();
    // The page has to go before the models it points to. Show() then builds a new one on what the
    // restart has loaded.
    page.reset();
    Restart();
    Show();
    ASSERT_EQ(Requests().rowCount(), 3);
    EXPECT_FALSE(Get<QPushButton>("showRequestButton").isEnabled());
    QTableView& view = Get<QTableView>("recentRequestsView");
    // The list is sorted by date with the newest on top, so row 0 is "three".
    view.selectRow(0);
    Press("showRequestButton");
    EXPECT_EQ(Shown().windowTitle(), "Request payment to three");

    // A range from column 0 to column 4, because selectedRows() passes over rows that are selected
    // only in part. It covers "three" and "two", so "one" is left.
    view.selectionModel()->select({Requests().index(0, 0), Requests().index(1, 4)},
                                  QItemSelectionModel::ClearAndSelect);
    Press("removeRequestButton");
    ASSERT_EQ(Requests().rowCount(), 1);
    EXPECT_EQ(Requests().entry(0).recipient.label, "one");
}

TEST_F(ReceivePage, RemovesWhatIsSelectedInAnyOrder)
{
    for (const auto& [label, message] : {std::pair("a", "1"), {"c", "2"}, {"b", "3"}}) {
        Type("reqLabel", label);
        Type("reqMessage", message);
        Press("receiveButton");
    }
    Settle();
    QTableView& view = Get<QTableView>("recentRequestsView");
    view.sortByColumn(RecentRequestsTableModel::Label, Qt::AscendingOrder);
    // By label the order is a, b, c, so this selects "a" and "b".
    view.selectionModel()->select({Requests().index(0, 0), Requests().index(1, 4)},
                                  QItemSelectionModel::ClearAndSelect);
    // By message the order is a, c, b: the selected rows are now 0 and 2. Removing two rows in a
    // block from row 0 would take "c" and leave "b".
    view.sortByColumn(RecentRequestsTableModel::Message, Qt::AscendingOrder); // "c" is between them now
    Press("removeRequestButton");
    ASSERT_EQ(Requests().rowCount(), 1);
    EXPECT_EQ(Requests().entry(0).recipient.label, "c");
}

TEST_F(ReceivePage, AsksForNothingWithoutAnAddress)
{
    NewAddress(); // without a key there is nothing to encrypt
    ASSERT_TRUE(model->setWalletEncrypted("secret"));
    {
        LOCK(wallet->cs_wallet);
        CPubKey pubkey;
        wallet->LockWallet();
        // Locked and with no spare key left, the wallet can give no address unless it is unlocked.
        while (wallet->keyPool.DrawKeyFromPool(pubkey))
            continue;
    }
    Settle();
    Type("reqLabel", "Joe");
    QString told;
    WhenAsked<QMessageBox>([&told](QMessageBox& box) {
        told = box.text();
        box.accept();
    });
    Press("receiveButton"); // nobody types the passphrase
    EXPECT_EQ(told, "Could not unlock wallet.");
    EXPECT_EQ(CountShown(), 0);
    // The refused request leaves the form filled, opens no dialog and adds no row.
    EXPECT_EQ(Get<QLineEdit>("reqLabel").text(), "Joe");
    Settle();
    EXPECT_EQ(Requests().rowCount(), 0);
}
