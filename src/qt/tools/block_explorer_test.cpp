/*
 * Uses the explorer window as a person would, with keys and mouse, on a test chain of 40 blocks.
 * Pages arrive from a worker and then grow by a timer, so the helpers let things settle after an
 * action, and what takes longer is awaited by a condition. Checks read the plain text of the page,
 * the search box and the state of the two history buttons.
 */
#include "qt/models/client_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/tools/block_explorer.h"
#include "support/modal_windows.h"
#include "support/wait_until.h"

#include <QAbstractTextDocumentLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>
#include <QTextBlock>
#include <QTextBrowser>
#include <gtest/gtest.h>

#include <string>

namespace {

struct ExplorerWindow : testing::Test, CTestModels
{
    void Show()
    {
        client = std::make_unique<ClientModel>(*node, options.get());
        window = std::make_unique<BlockExplorer>(*client, nullptr);
        window->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
        Settle();
    }
    // The window refers to the client model and that to the node, so they go in this order, before
    // CTestModels takes down the node.
    ~ExplorerWindow() override
    {
        window.reset();
        client.reset();
    }

    QTextBrowser& Content() const { return *window->findChild<QTextBrowser*>(); }
    QLineEdit& SearchBox() const { return *window->findChild<QLineEdit*>(); }
    QPushButton& Button(const char* name) const { return *window->findChild<QPushButton*>(name); }
    bool Shows(const QString& text) const { return Content().toPlainText().contains(text); }

    void Search(const QString& text)
    {
        // What is typed then replaces the former query.
        SearchBox().selectAll();
        QTest::keyClicks(&SearchBox(), text);
        QTest::keyClick(&SearchBox(), Qt::Key_Return);
        Settle();
    }
    void Press(const char* name)
    {
        QTest::mouseClick(&Button(name), Qt::LeftButton);
        Settle();
    }
    // With the mouse, on the first character of the link.
    void Follow(const QString& link)
    {
        QTextBrowser& content = Content();
        // Links have no widgets of their own. They are stretches of text whose format carries the
        // target, so the document is searched block by block and fragment by fragment.
        for (QTextBlock block = content.document()->begin(); block.isValid(); block = block.next())
            for (auto it = block.begin(); !it.atEnd(); ++it)
                if (it.fragment().charFormat().anchorHref() == link) {
                    QTextCursor cursor(content.document());
                    cursor.setPosition(it.fragment().position());
                    content.setTextCursor(cursor);
                    // A click reaches only what is inside the viewport.
                    content.ensureCursorVisible();
                    // The cursor stands at the left edge of the character; 3 pixels further the
                    // click lands on the letter.
                    QTest::mouseClick(content.viewport(), Qt::LeftButton, {},
                                      content.cursorRect(cursor).center() + QPoint(3, 0));
                    return Settle();
                }
        FAIL() << "There is no link to " << link.toStdString();
    }

    std::unique_ptr<ClientModel> client;
    std::unique_ptr<BlockExplorer> window;
};

} // namespace

TEST_F(ExplorerWindow, GoesByLinksAndBack)
{
    Show();
    EXPECT_TRUE(Shows("Block 40"));
    EXPECT_EQ(SearchBox().text(), "40");
    EXPECT_FALSE(Button("back").isEnabled() || Button("forward").isEnabled());

    Search("20");
    const uint256 reward = chain->ReadBlock(*chain->chainActive[20])->vtx[0].GetHash();
    Follow(QString::fromStdString(reward.ToHex()));
    EXPECT_TRUE(Shows("Redeemed in"));
    Follow("20");
    EXPECT_TRUE(Shows("Block 20"));
    // The history is now 40, 20, the transaction, 20. Two steps back lead from the last entry to
    // the second, which is block 20 again, and a third to block 40.
    Press("back");
    Press("back");
    EXPECT_TRUE(Shows("Block 20"));
    Press("back");
    EXPECT_TRUE(Shows("Block 40"));
    EXPECT_FALSE(Button("back").isEnabled());
    Press("forward");
    EXPECT_EQ(SearchBox().text(), "20");

    // There is no such page, so the history keeps its four entries with the second on display, and
    // forward stays enabled. The typed text remains in the box.
    Search("nonsense");
    EXPECT_EQ(SearchBox().text(), "nonsense");
    EXPECT_TRUE(Shows("Block 20") && Button("forward").isEnabled()) << "nothing has changed";
    // A page that exists cuts the history after the second entry: 40, 20, 19, with nothing ahead.
    Search("19");
    EXPECT_FALSE(Button("forward").isEnabled()) << "what lay ahead is forgotten";
}

TEST_F(ExplorerWindow, LetsAPageGrowWhileItIsRead)
{
    const CTxDestination address = NewAddress();
    // A thousand payments of one coin make a page too long for one portion, and "1.00000000" marks
    // its rows.
    Give(std::vector(1'000, address), UNITS_PER_COIN);
    Show();
    const auto countRows = [this] { return Content().toPlainText().count("1.00000000"); };
    EXPECT_LT(countRows(), 1'000);
    // Scrolled while rows are still to come: appending them must not move the reader.
    Content().verticalScrollBar()->setValue(100);
    ASSERT_TRUE(WaitUntil([&] { return countRows() >= 1'000; }));
    EXPECT_EQ(Content().verticalScrollBar()->value(), 100);

    Search("41");
    Search("1");
    // Time enough for portions of the abandoned page to turn up, had the timer kept them.
    QTest::qWait(50);
    EXPECT_TRUE(Shows("Block 1"));
    EXPECT_LT(countRows(), 1'000) << "a page that nobody sees stops";
}

TEST_F(ExplorerWindow, WarnsOnceWithoutAnIndex)
{
    // Show() is not used here, because the answer to the warning must be prepared between building
    // the window and showing it.
    chain->txIndexEnabled = false;
    client = std::make_unique<ClientModel>(*node, options.get());
    window = std::make_unique<BlockExplorer>(*client, nullptr);
    QString warning;
    WhenAsked<QMessageBox>([&](QMessageBox& box) {
        warning = box.text();
        box.button(QMessageBox::Ok)->click();
    });
    window->show();
    ASSERT_TRUE(WaitUntil([&] { return !warning.isEmpty(); }));
    EXPECT_TRUE(warning.contains("txindex=1"));

    const auto showAgain = [this] {
        window->hide();
        window->show();
        // The warning is started by a timer of zero length, so the event loop has to run before
        // its absence means anything.
        QTest::qWait(20);
    };
    EXPECT_TRUE(AnswerBoxes(QMessageBox::Ok, showAgain).isEmpty());
}
