/*
 * Tests the way of a message from a thread of the node to a box or a notice and back. Tell raises
 * the signal on a second thread, while the test's own thread runs the event loop and presses the
 * buttons; the future then holds what the node would get. The request to shut down is global, so
 * the fixture takes it back after each test.
 */
#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/shell/message_box.h"
#include "qt/shell/node_messages.h"
#include "support/wait_until.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <string>
#include <utility>

namespace {

constexpr uint32_t kQuestion = MSG_ERROR | MSG_BUTTON_ABORT;

QList<QMessageBox*> OpenBoxes()
{
    QList<QMessageBox*> boxes;
    // The boxes have no parent, so they are among the top-level windows. Closed ones that wait for
    // their deletion are left out.
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* box = qobject_cast<QMessageBox*>(window); box && box->isVisible())
            boxes << box;
    return boxes;
}

struct Messages : testing::Test
{
    Messages() { ShowBoxesToTests(); }
    ~Messages() override { fShutdownRequested = false; }

    // As a thread of the node does.
    std::future<bool> Tell(const std::string& strText, uint32_t nStyle)
    {
        // It needs a real thread: on the one of the windows a modal message returns false without
        // waiting. The future's destructor waits for the thread, so none outlives its test.
        return std::async(std::launch::async, [=] { return nodeUISignals.ShowMessageBox(strText, "", nStyle); });
    }
    // Once it is open.
    void Press(QMessageBox::StandardButton button)
    {
        // A failure here leaves Press only, not the test, but it keeps first() from being called
        // on an empty list.
        ASSERT_TRUE(WaitUntil([] { return !OpenBoxes().isEmpty(); }));
        OpenBoxes().first()->button(button)->click();
    }
    static bool IsWaiting(const std::future<bool>& answer)
    {
        // This runs the event loop, without which the posted call of Show would not be made and no
        // box would open.
        QTest::qWait(50);
        return answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    }

    NodeMessages messages;
};

} // namespace

TEST_F(Messages, BringTheAnswerToAQuestion)
{
    for (const auto& [button, fConfirmed] : {std::pair(QMessageBox::Ok, true), std::pair(QMessageBox::Abort, false)}) {
        std::future<bool> answer = Tell("Do you want to rebuild the block database now?", kQuestion);
        EXPECT_TRUE(IsWaiting(answer));
        Press(button);
        EXPECT_EQ(answer.get(), fConfirmed);
    }
}

TEST_F(Messages, HoldNobodyUpWhenTheNodeIsToStop)
{
    std::future<bool> question = Tell("Do you want to rebuild the block database now?", kQuestion);
    std::future<bool> error = Tell("Disk space is low!", MSG_ERROR);
    EXPECT_TRUE(IsWaiting(question) && IsWaiting(error));
    RequestShutdown();
    // Nobody presses a button. Each thread sees the request at its next look, within about 100 ms,
    // and gets false.
    EXPECT_FALSE(question.get() || error.get());
    EXPECT_TRUE(messages.HasUnreadErrors()) << "they stay on the screen";
}

TEST_F(Messages, TellOnceWhatFailsAgainAndAgain)
{
    std::future<bool> first = Tell("Disk space is low!", MSG_ERROR);
    // This also opens the first box, so that the second message finds its text on the screen.
    EXPECT_TRUE(IsWaiting(first));
    std::future<bool> second = Tell("Disk space is low!", MSG_ERROR);
    // The second is answered without a press, as if it had been read.
    EXPECT_TRUE(WaitUntil([&] { return !IsWaiting(second); }));
    EXPECT_EQ(OpenBoxes().size(), 1);
    Press(QMessageBox::Ok);
    EXPECT_TRUE(first.get());
    EXPECT_FALSE(messages.HasUnreadErrors());

    RequestShutdown();
    // The thread stops waiting because of the request, perhaps before Show has run. Only the qWait
    // below surely gives Show its turn, and there the text last read keeps the box away.
    Tell("Disk space is low!", MSG_ERROR).get();
    QTest::qWait(20);
    EXPECT_TRUE(OpenBoxes().isEmpty()) << "the end fails for the same reason";
}

TEST_F(Messages, AreNoticesWhenNobodyWaits)
{
    const QSignalSpy notices(&messages, &NodeMessages::notice);
    // The style is not modal, so false comes back at once, and the notice may still be on its way.
    EXPECT_FALSE(Tell("Your clock is wrong", MSG_ICON_WARNING).get());
    EXPECT_TRUE(WaitUntil([&] { return notices.size() == 1; }));
    EXPECT_EQ(notices.first().at(1), "Your clock is wrong");
    EXPECT_TRUE(OpenBoxes().isEmpty());
}

TEST(MessageBox, HasTheTitleOfItsKind)
{
    EXPECT_EQ(BoxTitle("", MSG_ERROR), "Varnex Core - Error");
    EXPECT_EQ(BoxTitle("", MSG_WARNING), "Varnex Core - Warning");
    EXPECT_EQ(BoxTitle("", MSG_INFORMATION), "Varnex Core - Information");
    EXPECT_EQ(BoxTitle("", MSG_ICON_ERROR), "Varnex Core");
    EXPECT_EQ(BoxTitle("Send", MSG_ERROR), "Varnex Core - Send");
}
