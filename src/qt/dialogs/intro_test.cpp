/*
 * Plays the first start of the program and the ones after it, answering the dialog through its own
 * widgets. WhenAsked has to come before the call that opens a window, since that call does not
 * return until the window is closed. The outcome is read from the return value, the "-datadir"
 * option, the stored setting and the folders on the disk. Option and setting outlive a test, so
 * the fixture removes them.
 */
#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "qt/dialogs/intro.h"
#include "support/modal_windows.h"
#include "support/temporary_directory.h"
#include "support/wait_until.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QSettings>
#include <gtest/gtest.h>

namespace {

struct FirstStart : testing::Test
{
    ~FirstStart() override
    {
        QSettings().remove("strDataDir");
        argMap.erase("-datadir");
    }

    // Whether OK can be pressed once the dialog has said something of the path.
    static bool Take(Intro& intro, const boost::filesystem::path& path)
    {
        auto* const message = intro.findChild<QLabel*>("errorMessage");
        intro.findChild<QRadioButton*>("dataDirCustom")->click();
        intro.findChild<QLineEdit*>("dataDirectory")->setText(QString::fromStdString(path.string()));
        // Emptied so that the wait below ends with what is said of this path and not of the one
        // before.
        message->clear();
        // Holds only if the path differs from the one in the field, because an unchanged text
        // gives no signal.
        EXPECT_FALSE(Ok(intro)->isEnabled());
        EXPECT_TRUE(WaitUntil([message] { return !message->text().isEmpty(); }));
        return Ok(intro)->isEnabled();
    }
    static QAbstractButton* Ok(const Intro& intro)
    {
        return intro.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
    }

    const CTemporaryDirectory directory;
};

} // namespace

TEST_F(FirstStart, AsksForTheFolderAndTheNextOneDoesNot)
{
    const std::string strChosen = (directory / "wallet").string();
    WhenAsked<Intro>([&](Intro& intro) {
        EXPECT_TRUE(Take(intro, strChosen));
        Ok(intro)->click();
    });
    EXPECT_TRUE(Intro::chooseDataDirectory());
    EXPECT_EQ(GetArgString("-datadir", ""), strChosen);
    EXPECT_TRUE(boost::filesystem::is_directory(strChosen));

    // As after a restart: the option is gone and the setting remains. No answer is prepared, since
    // no dialog may open.
    argMap.erase("-datadir");
    EXPECT_TRUE(Intro::chooseDataDirectory());
    EXPECT_EQ(GetArgString("-datadir", ""), strChosen);
}

TEST_F(FirstStart, TakesNoPathThatCannotHoldTheData)
{
    ASSERT_TRUE(WriteWholeFile(directory / "file", ""));
    WhenAsked<Intro>([&](Intro& intro) {
        // A file, a path below that file, and a relative path: the first is reported as NoFolder,
        // the other two as Unusable.
        for (const auto& path : {directory / "file", directory / "file/below", boost::filesystem::path("relative")})
            EXPECT_FALSE(Take(intro, path)) << path;
        EXPECT_TRUE(Take(intro, directory.path()));
        EXPECT_TRUE(Take(intro, directory / "two/levels"));
        WhenAsked<QMessageBox>([&](QMessageBox& box) { // only one level is created
            EXPECT_TRUE(box.text().contains("two/levels"));
            // Prepared while the error box is still open, because the dialog comes back as soon as
            // the box is closed. Rejecting it then ends the loop.
            WhenAsked<Intro>([](Intro& again) { again.reject(); });
            box.accept();
        });
        Ok(intro)->click();
    });
    EXPECT_FALSE(Intro::chooseDataDirectory());
    EXPECT_FALSE(HasArg("-datadir") || QSettings().contains("strDataDir"));
    EXPECT_FALSE(boost::filesystem::exists(GetDefaultDataDirectory())); // nothing was written before the choice
}

TEST_F(FirstStart, LeavesTheDefaultUnsaid)
{
    WhenAsked<Intro>([](Intro& intro) {
        EXPECT_TRUE(intro.findChild<QRadioButton*>("dataDirDefault")->isChecked());
        // The check that began when the default path was filled in has to finish first.
        EXPECT_TRUE(WaitUntil([&intro] { return Ok(intro)->isEnabled(); }));
        Ok(intro)->click();
    });
    EXPECT_TRUE(Intro::chooseDataDirectory());
    EXPECT_FALSE(HasArg("-datadir"));
    // Left behind, it would keep the dialog from opening in another test that counts on a first
    // start.
    boost::filesystem::remove(GetDefaultDataDirectory());
}

TEST_F(FirstStart, AsksNobodyWhoSaysWhere)
{
    SetArg("-datadir", "/somewhere");
    EXPECT_TRUE(Intro::chooseDataDirectory());
    EXPECT_FALSE(QSettings().contains("strDataDir"));
}
