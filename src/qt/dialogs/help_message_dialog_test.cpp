/*
 * Reads both forms of the help window as the user sees them: the licence from its label, and an
 * option from the cells of the table that the HTML was parsed into.
 */
#include "foundation/version.h"
#include "qt/dialogs/help_message_dialog.h"

#include <QLabel>
#include <QTextBrowser>
#include <QTextTable>
#include <gtest/gtest.h>

TEST(About, TellsVersionAndLicense)
{
    const HelpMessageDialog dialog(nullptr, true);
    const QString text = dialog.findChild<QLabel*>("aboutMessage")->text();
    EXPECT_TRUE(text.contains(QString::fromStdString(FormatClientVersion()) + " (64-bit)"));
    EXPECT_TRUE(text.contains("NO WARRANTY"));
}

TEST(CommandLineHelp, HasARowForEachOption)
{
    const HelpMessageDialog dialog(nullptr, false);
    const QTextDocument& document = *dialog.findChild<QTextBrowser*>()->document();
    // Finding the angle brackets also shows that they were escaped on the way into the HTML.
    const QTextCursor found = document.find("-alertnotify=<cmd>");
    // There is no table if the text was not found or stands outside of one, and the next lines
    // would then follow a null pointer.
    ASSERT_TRUE(found.currentTable());
    const QTextTableCell name = found.currentTable()->cellAt(found);
    const QTextTableCell meaning = found.currentTable()->cellAt(name.row(), 1);
    EXPECT_EQ(name.column(), 0);
    EXPECT_EQ(
        meaning.firstCursorPosition().block().text().trimmed().toStdString(),
        "Execute command when a relevant alert is received or we see a really long fork (%s in cmd is replaced by "
        "message)");
    // This option belongs to the windows alone, so their part of the help is there too.
    EXPECT_FALSE(document.find("-choosedatadir").isNull());
}
