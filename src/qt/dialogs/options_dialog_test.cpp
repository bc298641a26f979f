/*
 * Drives the real dialog with clicks and keys, and compares what the model and QSettings hold
 * afterwards with what was entered. The fixture opens a dialog on a model that lives as long as
 * the test, so a test can call Open() again to see what a new dialog loads. Settings, arguments
 * and the shutdown flag are shared by the whole process, and the fixture's destructor resets them
 * for the next test.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "qt/dialogs/options_dialog.h"
#include "qt/models/options_model.h"
#include "support/modal_windows.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QSettings>
#include <QSignalSpy>
#include <QSpinBox>
#include <QTabWidget>
#include <QTest>
#include <boost/filesystem/operations.hpp>
#include <gtest/gtest.h>

namespace {

struct Options : testing::Test
{
    Options()
    {
        SelectNetworkParams(NET_MAIN);
        Open();
    }
    ~Options() override
    {
        QSettings().clear();
        argMap.clear();
        fShutdownRequested = false;
    }

    void Open(bool fWallet = true)
    {
        // Replaces an earlier dialog, so what a test sees afterwards was loaded from the model and
        // is not left over in the widgets.
        dialog = std::make_unique<OptionsDialog>(nullptr, fWallet);
        dialog->setModel(&model);
        dialog->show();
        // Focus changes and keys sent to the window need it to be active.
        EXPECT_TRUE(QTest::qWaitForWindowActive(dialog.get()));
    }
    template<typename Field>
    Field& Get(const char* name) const
    {
        // The name must be that of a child of this type, as the pointer is used unchecked.
        return *dialog->findChild<Field*>(name);
    }
    void Type(const char* name, const char* text) const
    {
        auto& field = Get<QLineEdit>(name);
        field.setFocus();
        // With everything selected, the first key replaces the old text.
        field.selectAll();
        QTest::keyClicks(&field, text);
    }
    // Goes to the window and not to a widget, so Enter takes the way of a real key: to the field
    // with the focus, and from there to the dialog.
    void PressEnter() const { QTest::keyClick(dialog->windowHandle(), Qt::Key_Return); }
    QString Status() const { return Get<QLabel>("statusLabel").text(); }
    QVariant Stored(int row) const { return model.index(row).data(Qt::EditRole); }

    // Declared before the dialog, so it is destroyed after it; the dialog does not own the model.
    OptionsModel model{false};
    std::unique_ptr<OptionsDialog> dialog;
};

} // namespace

TEST_F(Options, AreStoredWithOkAndOnlyThen)
{
    Get<QCheckBox>("minimizeToTray").click();
    Get<QSpinBox>("databaseCache").setValue(300);
    Get<QPushButton>("cancelButton").click();
    EXPECT_FALSE(dialog->isVisible());
    EXPECT_FALSE(Stored(OptionsModel::MinimizeToTray).toBool());

    // The same changes once more, now with OK, so the only difference from the first round is the
    // button.
    Open();
    Get<QCheckBox>("minimizeToTray").click();
    Get<QSpinBox>("databaseCache").setValue(300);
    Get<QComboBox>("digits").setCurrentText("5");
    Get<QComboBox>("unit").setCurrentText("mVRX");
    Get<QPushButton>("okButton").click();
    EXPECT_TRUE(Stored(OptionsModel::MinimizeToTray).toBool());
    EXPECT_EQ(Stored(OptionsModel::DatabaseCache), 300);
    EXPECT_EQ(Stored(OptionsModel::Digits), "5");
    EXPECT_EQ(Stored(OptionsModel::DisplayUnit), 1);
    EXPECT_EQ(Stored(OptionsModel::Language), "");

    Open();
    // The stored changes include some that need a restart, and the new dialog learns of that from
    // the model.
    EXPECT_EQ(Status(), "Client restart required to activate changes.");
    EXPECT_EQ(Get<QComboBox>("unit").currentText(), "mVRX");
}

TEST_F(Options, AreStoredAlsoWhenTheDesktopTakesNoStartAtLogin)
{
    const std::string strEntries = QDir::homePath().toStdString() + "/.config/autostart";
    // A plain file where the folder should be makes create_directories() fail, so no start entry
    // can be written.
    ASSERT_TRUE(WriteWholeFile(strEntries, "no folder"));
    Get<QCheckBox>("mertuneAtStartup").click();
    Get<QCheckBox>("minimizeOnClose").click();
    PressEnter();
    EXPECT_TRUE(dialog->isVisible());
    EXPECT_EQ(Status(), "The start at login could not be changed.");
    // The refused start at login does not hold back the other change.
    EXPECT_TRUE(Stored(OptionsModel::MinimizeOnClose).toBool());
    // The file lies in the home folder, which the fixture does not tidy. Left there, it would
    // block later tests that write a start entry.
    boost::filesystem::remove(strEntries);
}

TEST_F(Options, HaveNoProxyThatTheNodeCannotUse)
{
    // A field can take the focus, and later lose it, only on the tab that is shown.
    Get<QTabWidget>("tabWidget").setCurrentIndex(2);
    EXPECT_FALSE(Get<QLineEdit>("proxyIp").isEnabled());
    Get<QCheckBox>("connectSocks").click();
    // Among them are a name that would need a lookup, an address with a port, and one with a
    // number beyond 255.
    for (const char* address : {"localhost", "127.0.0.1:9050", "1.2.3.256", "", "0.0.0.0"}) {
        Type("proxyIp", address);
        PressEnter(); // without leaving the field
        EXPECT_TRUE(dialog->isVisible()) << address;
        EXPECT_TRUE(Status().startsWith("The supplied proxy")) << address;
        EXPECT_FALSE(Get<QPushButton>("okButton").isEnabled()) << address;
    }
    Type("proxyIp", "::1");
    // No focus change is needed here: OK was locked, so each typed character was checked.
    EXPECT_TRUE(Get<QPushButton>("okButton").isEnabled());
    EXPECT_EQ(Status(), "");
    Type("proxyPort", "0");
    // OK is enabled while the 0 is typed, so nothing is said yet. Moving the focus away brings the
    // check.
    Get<QLineEdit>("proxyIp").setFocus();
    EXPECT_EQ(Status(), "The supplied proxy port is invalid.");
    // OK is locked again, so the check runs with each key, and the first 9 is already a port in
    // range.
    Type("proxyPort", "9150");
    PressEnter();
    EXPECT_FALSE(dialog->isVisible());
    // An IPv6 address is stored in brackets, which keep its colons apart from the one before the
    // port.
    EXPECT_EQ(QSettings().value("addrProxy"), "[::1]:9150");
}

TEST_F(Options, CanBeStoredAgainOnceABadProxyIsNotUsed)
{
    Get<QCheckBox>("connectSocks").click();
    Type("proxyIp", "nowhere");
    PressEnter();
    EXPECT_TRUE(dialog->isVisible());
    // Unchecking the box unlocks OK, although "nowhere" still stands in the disabled field.
    Get<QCheckBox>("connectSocks").click();
    PressEnter();
    EXPECT_FALSE(dialog->isVisible());
    EXPECT_EQ(QSettings().value("addrProxy"), "127.0.0.1:9050");
}

// The wallet may be busy when its window opens, and so tell its threshold later than the dialog does.
TEST_F(Options, LeaveTheWalletAsItIsWhereNobodyHasChangedThem)
{
    const QSignalSpy changes(&model, &OptionsModel::stakeSplitThresholdChanged);
    Get<QComboBox>("digits").setCurrentText("5");
    // Arrives while the dialog is open. The mapper must refresh the threshold's field without
    // setting back the digits just chosen.
    model.TakeStakeSplitThreshold(2000);
    EXPECT_EQ(Get<QComboBox>("digits").currentText(), "5");
    PressEnter();
    // OK submits the threshold with all other fields, but as the value is the same, the model must
    // not announce a change.
    EXPECT_EQ(changes.size(), 0);
    EXPECT_EQ(Stored(OptionsModel::StakeSplitThreshold), 2000);
    EXPECT_EQ(Stored(OptionsModel::Digits), "5");
}

TEST_F(Options, TellWhenTheyWaitForTheNextStart)
{
    // This option takes effect without a restart, so it is not connected to the warning.
    Get<QCheckBox>("minimizeOnClose").click();
    EXPECT_EQ(Status(), "");
    Get<QCheckBox>("allowIncoming").click();
    EXPECT_EQ(Status(), "This change would require a client restart.");
}

TEST_F(Options, OfTheWalletAreMissingWithoutOne)
{
    EXPECT_EQ(Get<QTabWidget>("tabWidget").count(), 5);
    Open(false);
    EXPECT_EQ(Get<QTabWidget>("tabWidget").count(), 4);
    // Storing must still work when fields of the removed tab are mapped.
    PressEnter();
    EXPECT_FALSE(dialog->isVisible());
}

TEST_F(Options, AreResetAfterAQuestion)
{
    // Set up before the click, because the click returns only when the question has been answered.
    // Return presses the default button, which is Cancel.
    WhenAsked<QMessageBox>([](QMessageBox& question) { QTest::keyClick(&question, Qt::Key_Return); });
    Get<QPushButton>("resetButton").click();
    EXPECT_FALSE(model.IsReset() || IsShutdownRequested());
    WhenAsked<QMessageBox>([](QMessageBox& question) { question.button(QMessageBox::Yes)->click(); });
    Get<QPushButton>("resetButton").click();
    EXPECT_TRUE(model.IsReset() && IsShutdownRequested());
}
