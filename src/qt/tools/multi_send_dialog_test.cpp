/*
 * Drives the dialog as a user would, by filling its fields and clicking its buttons, and compares
 * the message with what the wallet holds afterwards. The fixture opens a wallet whose address book
 * knows Joe but not Ann. Both addresses come from a second wallet. The tests go through adding and
 * deleting, refused input, a disk that fails, the switches, and labels from the address book.
 */
#include "qt/dialogs/address_book_page.h"
#include "qt/models/address_table_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/multi_send_dialog.h"
#include "script/address.h"
#include "support/failing_disk.h"
#include "support/modal_windows.h"
#include "support/window_faults.h"
#include "wallet/address_book.h"
#include "wallet/multisend.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <QTest>
#include <QToolButton>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

// The addresses depend on the other wallet, and their texts on the addresses, so these members
// must keep their order. The dialog comes last and is therefore destroyed first, before the model
// it refers to.
struct MultiSend : testing::Test, CTestModels
{
    MultiSend()
    {
        wallet->SetAddressBookEntry(joe, "Joe", "send");
        Settle();
        Show();
    }
    // A second call replaces the dialog by a new one, which has to read its check boxes from the
    // wallet.
    void Show()
    {
        dialog = std::make_unique<MultiSendDialog>(*model, nullptr);
        dialog->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
    }

    QLineEdit& Line(const char* name) const { return *dialog->findChild<QLineEdit*>(name); }
    QCheckBox& Box(const char* name) const { return *dialog->findChild<QCheckBox*>(name); }
    QLabel& Message() const { return *dialog->findChild<QLabel*>("message"); }
    // What the user reads after a click.
    std::string Click(const char* button) const
    {
        // The click runs the slot before it returns, so the message can be read at once.
        dialog->findChild<QPushButton*>(button)->click();
        return Message().text().toStdString();
    }
    // The label is set last, because a change of address may fill that field from the book. For
    // Joe without a label, the field turns to "Joe" and is then emptied again.
    std::string Add(const std::string& strAddress, const char* percent, const char* label = "") const
    {
        Line("multiSendAddressEdit").setText(QString::fromStdString(strAddress));
        Line("multiSendPercentEdit").setText(percent);
        Line("labelAddressLabelEdit").setText(label);
        return Click("addButton");
    }
    std::string Delete(const std::string& strAddress) const
    {
        Line("multiSendAddressEdit").setText(QString::fromStdString(strAddress));
        return Click("deleteButton");
    }
    CMultiSend::Entries Entries() const { return wallet->multiSend.GetSettings().vEntries; }
    std::string LabelOf(const CTxDestination& address) const { return wallet->addressBook.GetName(address); }

    const std::shared_ptr<CWallet> other = Open("friend.dat");
    const CTxDestination joe = NewAddress(*other), ann = NewAddress(*other);
    const std::string strJoe = CEncodedAddress(joe).ToBase58(), strAnn = CEncodedAddress(ann).ToBase58();
    std::unique_ptr<MultiSendDialog> dialog;
};

} // namespace

TEST_F(MultiSend, KeepsAListOfAddresses)
{
    EXPECT_EQ(FindFaults(*dialog), QStringList());
    EXPECT_EQ(Add(strJoe, "30"), "MultiSend Vector\n" + strJoe + " - 30%\n");
    EXPECT_EQ(LabelOf(joe), "Joe") << "no label is no new label";
    Add(strAnn, "5", "Ann");
    // The same address for the second time, and with 30, 5 and 65 exactly 100 percent, which is
    // still allowed.
    Add(strJoe, "65");
    Settle();
    EXPECT_EQ(Click("viewButton"), "MultiSend Not Active\nJoe - " + strJoe + " - 30%\nAnn - " + strAnn +
                                       " - 5%\nJoe - " + strJoe + " - 65%\n");
    EXPECT_EQ(Delete(strJoe), "Removed " + strJoe);
    // The first deletion took both of Joe's entries, so nothing is left to find.
    EXPECT_EQ(Delete(strJoe), "Could not locate address");
    Restart();
    EXPECT_THAT(Entries(), ElementsAre(Pair(strAnn, 5)));
}

TEST_F(MultiSend, RefusesWhatItCannotPay)
{
    EXPECT_EQ(Add("abc", "5"), "The entered address: abc is invalid.\nPlease check the address and try again.");
    // All but "0" and "-5" fail to parse as an int and count as 0.
    for (const char* percent : {"", "0", "-5", "abc", "1.5", "99999999999"})
        EXPECT_EQ(Add(strJoe, percent), "Please Enter 1 - 100 for percent.") << percent;
    Add(strJoe, "40");
    // 40 and 61 make 101, just over the limit. The other is the largest int, and the sum with it
    // must not wrap round to a negative number.
    for (const char* percent : {"61", "2147483647"})
        EXPECT_THAT(Add(strAnn, percent), HasSubstr("is over 100%")) << percent;
    EXPECT_EQ(Message().property("status"), "error");
    EXPECT_THAT(Entries(), ElementsAre(Pair(strJoe, 40)));
}

TEST_F(MultiSend, TellsWhenNothingIsSaved)
{
    Add(strJoe, "40");
    {
        // Writing fails until the end of this block. The checks after it look at what the wallet
        // still holds.
        const CFailingDisk disk;
        EXPECT_THAT(Add(strAnn, "5", "Ann"), HasSubstr("Nothing has changed."));
        EXPECT_THAT(Delete(strJoe), HasSubstr("Nothing has changed."));
    }
    EXPECT_THAT(Entries(), ElementsAre(Pair(strJoe, 40)));
    // Ann was given a label too, but labelling comes after saving and must not have happened.
    EXPECT_FALSE(wallet->addressBook.GetEntries().contains(ann));
}

TEST_F(MultiSend, IsSwitchedForEachKindOfReward)
{
    EXPECT_EQ(Click("activateButton"), "Unable to activate MultiSend, check MultiSend vector");
    Add(strJoe, "40");
    EXPECT_EQ(Click("activateButton"), "Need to select to send on stake and/or masternode rewards");
    Box("multiSendStakeCheckBox").click();
    EXPECT_EQ(Click("activateButton"), "MultiSend activated");
    EXPECT_THAT(Click("viewButton"), HasSubstr("MultiSend Active for Stakes\n"));
    // A new dialog shows that the choice is kept by the wallet and not just by the old window.
    Show();
    EXPECT_TRUE(Box("multiSendStakeCheckBox").isChecked());
    EXPECT_FALSE(Box("multiSendMasternodeCheckBox").isChecked());
    EXPECT_EQ(Click("disableButton"), "MultiSend deactivated");
    // Switching off leaves the tick, which the last part of this test relies on.
    EXPECT_TRUE(Box("multiSendStakeCheckBox").isChecked());
    EXPECT_FALSE(wallet->multiSend.GetSettings().IsOn());

    // Goes straight to the wallet, because the dialog would refuse this text. With an entry in the
    // list and the box still ticked, the check of the first address is the one that stops it.
    ASSERT_TRUE(wallet->multiSend.ReplaceEntries({{"of another network", 5}}));
    EXPECT_EQ(Click("activateButton"), "First Address Not Valid");
    EXPECT_FALSE(wallet->multiSend.GetSettings().IsOn());
}

TEST_F(MultiSend, TakesAddressesFromTheBookWithTheirLabels)
{
    // Prepared before the click, since the address book is modal and the click does not return
    // until it closes.
    WhenAsked<AddressBookPage>([](AddressBookPage& book) {
        book.findChild<QTableView*>()->selectRow(0);
        book.accept();
    });
    dialog->findChild<QToolButton*>("addressBookButton")->click();
    EXPECT_EQ(Line("multiSendAddressEdit").text().toStdString(), strJoe);
    EXPECT_EQ(Line("labelAddressLabelEdit").text(), "Joe");
    // Ann is not in the book, and the field still shows the label that came with Joe's address, so
    // it has to be cleared.
    Line("multiSendAddressEdit").setText(QString::fromStdString(strAnn));
    EXPECT_EQ(Line("labelAddressLabelEdit").text(), "") << "Ann is not Joe";
}
