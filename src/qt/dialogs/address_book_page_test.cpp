#include "qt/dialogs/address_book_page.h"
#include "qt/dialogs/edit_address_dialog.h"
#include "qt/models/address_table_model.h"
#include "qt/models/models_for_tests.h"
#include "script/address.h"
#include "support/modal_windows.h"

#include <QClipboard>
#include <QFile>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <QTest>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct AddressBook : testing::Test, CTestModels
{
    AddressBook() : other(Open("friend.dat"))
    {
        adam = AddEntry(NewAddress(*other), "adam", "send");
        AddEntry(NewAddress(*other), "Zoe", "send");
        rent = AddEntry(NewAddress(), "Rent", "receive");
        Settle();
    }
    QString AddEntry(const CTxDestination& address, const char* label, const char* purpose)
    {
        wallet->SetAddressBookEntry(address, label, purpose);
        return ToText(address);
    }
    static QString ToText(const CTxDestination& address)
    {
        return QString::fromStdString(CEncodedAddress(address).ToBase58());
    }

    void Show(AddressBookPage::Mode mode, AddressBookPage::Tab tab)
    {
        page = std::make_unique<AddressBookPage>(mode, tab, nullptr);
        page->setModel(model->getAddressTableModel());
        page->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(page.get()));
    }
    QTableView& Table() const { return *page->findChild<QTableView*>(); }
    QPushButton& Button(const char* name) const { return *page->findChild<QPushButton*>(name); }
    std::vector<std::string> Labels() const
    {
        std::vector<std::string> labels;
        for (int row = 0; row < Table().model()->rowCount(); ++row)
            labels.push_back(Table().model()->index(row, 0).data().toString().toStdString());
        return labels;
    }
    std::string SelectedLabel() const
    {
        const QModelIndexList rows = Table().selectionModel()->selectedRows();
        return rows.isEmpty() ? "" : rows[0].data().toString().toStdString();
    }

    std::shared_ptr<CWallet> other;
    QString adam, rent;
    std::unique_ptr<AddressBookPage> page;
};

void Type(const QDialog& editor, const char* name, const QString& text)
{
    auto* const field = editor.findChild<QLineEdit*>(name);
    field->selectAll();
    QTest::keyClicks(field, text);
}

// Presses Enter. Returns what the user is told.
std::string Save(EditAddressDialog& editor)
{
    return AnswerBoxes(QMessageBox::Ok, [&] { QTest::keyClick(&editor, Qt::Key_Return); }).join('\n').toStdString();
}

} // namespace

TEST_F(AddressBook, ShowsOneHalf)
{
    Show(AddressBookPage::Manage, AddressBookPage::Sending);
    EXPECT_THAT(Labels(), ElementsAre("adam", "Zoe"));
    EXPECT_FALSE(Button("copyAddress").isEnabled() || Button("deleteAddress").isEnabled());
    Table().selectRow(0);
    Button("copyAddress").click();
    EXPECT_EQ(QApplication::clipboard()->text(), adam);
    Button("deleteAddress").click();
    Settle();
    EXPECT_THAT(Labels(), ElementsAre("Zoe"));

    Show(AddressBookPage::Manage, AddressBookPage::Receiving);
    EXPECT_THAT(Labels(), testing::Contains("Rent"));
    EXPECT_THAT(Labels(), testing::Not(testing::Contains("Zoe")));
    Table().selectRow(0);
    EXPECT_FALSE(Button("deleteAddress").isVisible());
}

TEST_F(AddressBook, TakesNewEntriesAndSelectsThem)
{
    Show(AddressBookPage::Manage, AddressBookPage::Sending);
    WhenAsked<EditAddressDialog>([this](EditAddressDialog& editor) {
        Type(editor, "labelEdit", "Bob");
        Type(editor, "addressEdit", "abc");
        EXPECT_EQ(Save(editor), "The entered address \"abc\" is not a valid VRX address.");
        Type(editor, "addressEdit", adam);
        EXPECT_EQ(Save(editor), "The entered address \"" + adam.toStdString() + "\" is already in the address book.");
        EXPECT_TRUE(editor.isVisible());
        Type(editor, "addressEdit", ToText(NewAddress(*other)));
        EXPECT_EQ(Save(editor), "");
    });
    Button("newAddress").click();
    Settle();
    EXPECT_THAT(Labels(), ElementsAre("adam", "Bob", "Zoe"));
    EXPECT_EQ(SelectedLabel(), "Bob");
    AddEntry(NewAddress(*other), "Carl", "send");
    Settle();
    EXPECT_EQ(SelectedLabel(), "Bob");

    Show(AddressBookPage::Choose, AddressBookPage::Receiving);
    WhenAsked<EditAddressDialog>([](EditAddressDialog& editor) {
        EXPECT_FALSE(editor.findChild<QLineEdit*>("addressEdit")->isEnabled());
        QTest::keyClicks(editor.focusWidget(), "Work");
        EXPECT_EQ(Save(editor), "");
    });
    Button("newAddress").click();
    Settle();
    EXPECT_EQ(SelectedLabel(), "Work");
    page->accept();
    EXPECT_TRUE(model->isMine(page->getReturnValue()));
}

TEST_F(AddressBook, ChangesLabelAndAddressTogetherOrNothing)
{
    AddressTableModel& book = *model->getAddressTableModel();
    const QString moved = ToText(NewAddress(*other));
    EditAddressDialog editor(EditAddressDialog::EditSending, nullptr);
    editor.setModel(&book);
    editor.loadRow(book.lookupAddress(adam));
    editor.show();
    Type(editor, "labelEdit", "Adam's shop");
    Type(editor, "addressEdit", rent);
    EXPECT_NE(Save(editor), "");
    EXPECT_TRUE(editor.isVisible());
    Settle();
    EXPECT_EQ(book.labelForAddress(adam), "adam");

    Type(editor, "addressEdit", moved);
    AddEntry(NewAddress(*other), "one more", "send"); // rows move
    Settle();
    EXPECT_EQ(Save(editor), "");
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(editor.getAddress(), moved);
    Settle();
    EXPECT_EQ(book.labelForAddress(moved), "Adam's shop");
    EXPECT_EQ(book.lookupAddress(adam), -1);

    editor.show();
    EXPECT_EQ(Save(editor), "") << "no change is fine";
    EXPECT_FALSE(editor.isVisible());
}

TEST_F(AddressBook, LetsTheUserChoose)
{
    Show(AddressBookPage::Choose, AddressBookPage::Sending);
    EXPECT_FALSE(Button("exportButton").isVisible());
    QTest::keyClick(&Table(), Qt::Key_Return);
    EXPECT_EQ(page->result(), QDialog::Rejected) << "nothing is chosen";

    page->show();
    Table().selectRow(0);
    QTest::keyClick(&Table(), Qt::Key_Escape);
    EXPECT_EQ(page->result(), QDialog::Rejected);

    page->show();
    const QPoint place = Table().visualRect(Table().model()->index(0, 0)).center();
    QTest::mouseClick(Table().viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(Table().viewport(), Qt::LeftButton, {}, place);
    EXPECT_EQ(page->result(), QDialog::Accepted);
    EXPECT_EQ(page->getReturnValue(), adam);
}

TEST_F(AddressBook, IsExportedAsShown)
{
    Show(AddressBookPage::Manage, AddressBookPage::Sending);
    const QString file = QString::fromStdString((path() / "book.csv").string());
    const auto exportTo = [&](const QString& target) {
        WhenAsked<QFileDialog>([&](QFileDialog& dialog) {
            dialog.findChild<QLineEdit*>()->setText(target);
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
        return AnswerBoxes(QMessageBox::Ok, [this] { Button("exportButton").click(); }).join('\n');
    };
    EXPECT_EQ(exportTo(file), "");
    QFile written(file);
    ASSERT_TRUE(written.open(QFile::ReadOnly));
    const QStringList lines = QString(written.readAll()).trimmed().split('\n');
    ASSERT_EQ(lines.size(), 3);
    EXPECT_EQ(lines[0].trimmed(), "\"Label\",\"Address\"");
    EXPECT_EQ(lines[1].trimmed(), "\"adam\",\"" + adam + '"');
    EXPECT_TRUE(exportTo("/proc/book.csv").contains("error trying to save the address list to /proc/book.csv"));
}
