/*
 * Runs the save dialog as a user would, typing names into it and answering its questions. Asking
 * for a name blocks until the dialog closes, so the answers are arranged beforehand with
 * WhenAsked. The dialog hands back a name and writes nothing, so the files in the temporary
 * directory stay as the tests made them.
 */
#include "foundation/files.h"
#include "qt/kit/file_dialogs.h"
#include "support/modal_windows.h"
#include "support/temporary_directory.h"

#include <QAbstractButton>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QTest>
#include <gtest/gtest.h>

namespace {

void TypeName(QFileDialog& dialog, const char* name)
{
    // Qt's own dialog gives its line this name; a dialog of the desktop would have no such child.
    auto* const field = dialog.findChild<QLineEdit*>("fileNameEdit");
    dialog.activateWindow(); // without a window manager, nobody else does it
    ASSERT_TRUE(field && QTest::qWaitForWindowActive(&dialog));
    field->setFocus();
    field->selectAll();
    QTest::keyClicks(field, name);
    QTest::keyClick(field, Qt::Key_Enter);
}

struct FileDialogs : testing::Test
{
    QString Save(const char* name)
    {
        WhenAsked<QFileDialog>([name](QFileDialog& dialog) { TypeName(dialog, name); });
        return GUIUtil::getSaveFileName(nullptr, "Backup Wallet", QString::fromStdString(directory.path().string()),
                                        "Wallet Data (*.dat)");
    }
    QString PathOf(const char* name) const { return QString::fromStdString((directory / name).string()); }

    const CTemporaryDirectory directory;
};

} // namespace

TEST_F(FileDialogs, AddTheSuffixOfTheFilter)
{
    EXPECT_EQ(Save("mine"), PathOf("mine.dat"));
    // A name that has a suffix keeps it, even when the filter asks for another.
    EXPECT_EQ(Save("mine.bak"), PathOf("mine.bak"));
}

TEST_F(FileDialogs, AskBeforeAFileIsReplacedAlsoWithoutTypingItsSuffix)
{
    ASSERT_TRUE(WriteWholeFile(directory / "old.dat", "money"));
    WhenAsked<QMessageBox>([](QMessageBox& question) {
        EXPECT_TRUE(question.text().contains("old.dat"));
        // "No" leads back to the file dialog, which is still open, so its next answer has to be
        // arranged before the click. No "new.dat" exists, so that name is taken without a
        // question.
        WhenAsked<QFileDialog>([](QFileDialog& dialog) { TypeName(dialog, "new"); });
        question.button(QMessageBox::No)->click();
    });
    EXPECT_EQ(Save("old"), PathOf("new.dat"));

    WhenAsked<QMessageBox>([](QMessageBox& question) { question.button(QMessageBox::Yes)->click(); });
    EXPECT_EQ(Save("old"), PathOf("old.dat"));
}

TEST_F(FileDialogs, GiveNothingWhenTheyAreCancelled)
{
    WhenAsked<QFileDialog>([](QFileDialog& dialog) { dialog.reject(); });
    EXPECT_EQ(GUIUtil::getSaveFileName(nullptr, "", "", ""), "");
}
