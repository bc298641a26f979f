/*
 * Works the dialog through its own widgets: typed text first, where only a link that parses may
 * close it, then a chosen file, whose name has to survive the way into a link and back.
 */
#include "foundation/files.h"
#include "qt/tools/open_uri_dialog.h"
#include "support/modal_windows.h"
#include "support/temporary_directory.h"
#include "support/window_faults.h"

#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QUrl>
#include <QUrlQuery>
#include <gtest/gtest.h>

TEST(OpenURIDialog, ClosesWithALinkAlone)
{
    OpenURIDialog dialog(nullptr);
    dialog.show();
    EXPECT_EQ(FindFaults(dialog), QStringList());
    auto& field = *dialog.findChild<QLineEdit*>("uriEdit");
    // Nothing at all, a text without the scheme, another scheme, and a "req-" parameter that the
    // parser does not know.
    for (const char* text : {"", "EQSo6TRFKLFgaYDLJCNbs3ysfV5xcfcJsQ", "https://shop.example", "varnex:A?req-more=1"}) {
        field.setText(text);
        dialog.accept();
        EXPECT_TRUE(dialog.isVisible()) << text;
        EXPECT_NE(field.styleSheet(), "") << "the field is not red: " << text;
    }
    field.setText(" varnex:A?amount=1 ");
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.getURI(), "varnex:A?amount=1");
}

TEST(OpenURIDialog, MakesALinkToAFile)
{
    const CTemporaryDirectory directory;
    // The blanks and the percent sign in this name come back changed if one of the two encodings
    // is left out.
    ASSERT_TRUE(WriteWholeFile(directory / "100% of a shop", "request"));
    const QString file = QString::fromStdString((directory / "100% of a shop").string());
    OpenURIDialog dialog(nullptr);
    auto& button = *dialog.findChild<QPushButton*>("selectFileButton");
    // Set up before the click, because click() returns only after the chooser has closed.
    WhenAsked<QFileDialog>([&](QFileDialog& chooser) {
        chooser.findChild<QLineEdit*>("fileNameEdit")->setText(file);
        QTest::keyClick(&chooser, Qt::Key_Return);
    });
    button.click();
    const QString link = dialog.getURI();
    EXPECT_TRUE(link.startsWith("varnex:?r=file%3A%2F%2F%2F")) << qPrintable(link);
    const QUrl target(QUrlQuery(QUrl(link)).queryItemValue("r", QUrl::FullyDecoded), QUrl::StrictMode);
    EXPECT_EQ(target.toLocalFile(), file);

    // Cancelling has to leave the earlier link in the field.
    WhenAsked<QFileDialog>([](QFileDialog& chooser) { chooser.reject(); });
    button.click();
    EXPECT_EQ(dialog.getURI(), link);
}
