/*
 * Runs questions on a worker thread and checks that their answers come back on the thread that
 * asked. Ask() returns at once and delivers the answer later through the event loop; AskAndWait()
 * holds its caller but keeps events running, so timers still fire during it. Many tests hold the
 * worker with a CGate, look at the windows from a timer meanwhile, and then open the gate. While
 * AskAndWait() waits for a gate, something else has to open it, a timer, a signal or another
 * thread, for the lines after the call are not reached before.
 */
#include "qt/models/worker.h"
#include "support/wait_until.h"

#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QWindow>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

// The worker answers when the test lets it.
class CGate
{
public:
    // A test that returns early does not leave the worker waiting: the gate is a local of the test
    // and goes before the fixture's worker does.
    ~CGate() { Open(); }
    void Open()
    {
        // Opening twice is normal, by the test and then by the destructor, but a second
        // set_value() would throw.
        if (!std::exchange(fOpen, true))
            promise.set_value();
    }
    auto Wait()
    {
        // The question takes its own copy of the shared future, so it can be copied itself and
        // does not refer to the gate.
        return [future = future] { future.wait(); };
    }

private:
    std::promise<void> promise;
    // Declared after the promise, from which it is initialised.
    std::shared_future<void> future = promise.get_future();
    bool fOpen = false;
};

void Click(QWidget& widget)
{
    // On the window, as the platform does it. A click on the widget would also reach a blocked one.
    QWidget& window = *widget.window();
    // The window has a handle only once it has been shown, so show it before calling this.
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, widget.mapTo(&window, widget.rect().center()));
}

struct Worker : testing::Test
{
    // Declared before the worker and so destroyed after it.
    QObject receiver;
    CWorker worker;
};

} // namespace

TEST_F(Worker, AnswersInOrderToTheWindowsThread)
{
    std::vector<int> answers;
    const auto windowsThread = std::this_thread::get_id();
    std::thread::id workerThread;
    CGate gate;
    // This question returns nothing, so its answer takes no argument. The 0 marks its place before
    // 1, 2 and 3.
    Ask(&receiver, gate.Wait(), [&] { answers.push_back(0); });
    for (int i = 1; i < 4; ++i)
        Ask(
            &receiver,
            [&workerThread, i] {
                workerThread = std::this_thread::get_id();
                // A unique_ptr cannot be copied, so this compiles only as long as answers are
                // moved all the way.
                return std::make_unique<int>(i);
            },
            [&](std::unique_ptr<int> answer) {
                EXPECT_EQ(std::this_thread::get_id(), windowsThread);
                answers.push_back(*answer);
            });
    // Events run for 20 ms here, so an answer that came too early would be seen.
    QTest::qWait(20);
    EXPECT_TRUE(answers.empty()) << "the worker still waits, and the windows do not";
    gate.Open();
    EXPECT_TRUE(WaitUntil([&] { return answers.size() == 4; }));
    EXPECT_THAT(answers, testing::ElementsAre(0, 1, 2, 3));
    EXPECT_NE(workerThread, windowsThread);
}

TEST_F(Worker, TellsNobodyWhoHasGone)
{
    auto gone = std::make_unique<QObject>();
    CGate gate;
    Ask(gone.get(), gate.Wait(), [] { FAIL() << "a deleted object was told"; });
    // The receiver goes while its question is still held, so the answer is due only after it is
    // gone.
    gone.reset();
    gate.Open();
    // Questions are worked off in order. When this one is answered, the held one is finished, and
    // a wrong answer would have had its chance to run.
    AskAndWait([] {});
}

TEST_F(Worker, PaintsWhileSomebodyWaitsButLosesClicks)
{
    QWidget window;
    QPushButton button("Send", &window);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    int nClicks = 0;
    CGate gate;
    // The wait happens inside the click handler, so the Click() below returns only after the
    // answer. A click that got through meanwhile would enter the handler again and make nClicks 2.
    QObject::connect(&button, &QPushButton::clicked, [&] {
        ++nClicks;
        EXPECT_EQ(AskAndWait([wait = gate.Wait()] {
                      wait();
                      return std::string("paid");
                  }),
                  "paid");
    });
    // Fires while the handler waits. Both the click and the key have to get lost, and it is too
    // early for the label.
    QTimer::singleShot(50ms, [&] {
        EXPECT_TRUE(CWorker::IsWaitedFor());
        Click(button);
        QTest::keyClick(window.windowHandle(), Qt::Key_Space);
        EXPECT_EQ(window.findChild<QLabel*>("pleaseWait"), nullptr) << "what is over soon shows nothing";
    });
    // By now the wait is long enough for the label. Opening the gate here is what ends it.
    QTimer::singleShot(700ms, [&] {
        const auto* label = window.findChild<QLabel*>("pleaseWait");
        EXPECT_TRUE(label && label->isVisible());
        gate.Open();
    });
    Click(button);
    EXPECT_EQ(nClicks, 1);
    EXPECT_FALSE(CWorker::IsWaitedFor());

    // The gate is open already, so this second question is answered without delay.
    Click(button);
    EXPECT_EQ(nClicks, 2) << "the window takes clicks again";
    QTest::qWait(0);
    EXPECT_EQ(window.findChild<QLabel*>("pleaseWait"), nullptr);
}

// As a search for the payments to a new key does, a little later.
TEST_F(Worker, LetsAProgressSpeakForItself)
{
    QWidget window;
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto isTold = [] {
        return std::ranges::any_of(QApplication::allWidgets(),
                                   [](const QWidget* widget) { return widget->objectName() == "pleaseWait"; });
    };
    CGate gate;
    // Fires as soon as the wait runs events, so the progress dialog comes up in the middle of it.
    QTimer::singleShot(0, [&] {
        EXPECT_TRUE(WaitUntil(isTold));
        QProgressDialog progress("Rescanning...", "", 0, 100, &window);
        progress.setWindowModality(Qt::ApplicationModal);
        progress.show();
        EXPECT_TRUE(WaitUntil([&] { return !isTold(); }));
        // Goes on for a while, so that a label that was only hidden for a moment would come back
        // and be seen.
        QTest::qWait(600);
        EXPECT_FALSE(isTold());
        gate.Open();
    });
    AskAndWait(gate.Wait());
}

// As after the question whether to pay. A window that is blocked does not take the focus.
TEST_F(Worker, LetsTheFocusComeBackFromADialog)
{
    const auto waitForFocus = [](const QWidget& window) {
        EXPECT_TRUE(WaitUntil([&] { return QGuiApplication::focusWindow() == window.windowHandle(); }));
    };
    QWidget window;
    window.show();
    waitForFocus(window);
    const auto closeDialog = [&] {
        QDialog dialog(&window);
        dialog.show();
        waitForFocus(dialog);
    };
    closeDialog();
    window.activateWindow(); // as window managers do: there is one
    waitForFocus(window);
    // This time nobody activates the window at once, so the wait below begins while it is without
    // the focus.
    closeDialog();
    QTimer::singleShot(50ms, &window, [&window] {
        // If something modal blocked the window now, activating it would not give it the focus.
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        window.activateWindow();
    });
    // The question itself takes no time. The timer can fire within this call only if the call
    // holds on until the focus is back, which the next line checks.
    AskAndWait([] {});
    EXPECT_EQ(QGuiApplication::focusWindow(), window.windowHandle());
}

TEST_F(Worker, LeavesLaterBoxesOpenForAnswers)
{
    QMessageBox box(QMessageBox::Question, "Varnex Core", "Rebuild now?", QMessageBox::Ok);
    CGate gate;
    // The box's own answer opens the gate, so the wait would not end if the click on the button
    // were lost.
    QObject::connect(&box, &QMessageBox::finished, [&] { gate.Open(); });
    QTimer::singleShot(0, [&] {
        box.open();
        Click(*box.button(QMessageBox::Ok));
    });
    AskAndWait(gate.Wait());
    EXPECT_EQ(box.result(), QMessageBox::Ok);
}

TEST_F(Worker, HandsBackWhatAQuestionThrows)
{
    // The exception is thrown on the worker's thread and has to come out of AskAndWait() on this
    // one. The return type makes it a question with a result.
    EXPECT_THROW(AskAndWait([]() -> int { throw std::runtime_error("no such wallet"); }), std::runtime_error);
}

TEST_F(Worker, AnswersEvenWhenTheProgramQuits)
{
    CGate gate;
    int nAnswer = 0;
    QTimer::singleShot(0, [&] {
        // Queued before the wait begins, so quit() comes while the question is still held.
        QTimer::singleShot(0, [] { QCoreApplication::quit(); });
        // A thread of its own opens the gate, which therefore does not depend on an event loop
        // that is told to quit.
        std::thread([&gate] {
            std::this_thread::sleep_for(50ms);
            gate.Open();
        }).detach();
        nAnswer = AskAndWait([wait = gate.Wait()] {
            wait();
            return 5;
        });
        // Ends the exec() below even if the first quit() was used up during the wait.
        QCoreApplication::quit();
    });
    QCoreApplication::exec();
    EXPECT_EQ(nAnswer, 5);
}

TEST_F(Worker, FinishesOneQuestionAndDropsTheOthersAtTheEnd)
{
    std::atomic<int> nAnswered = 0;
    const auto held = std::make_shared<int>();
    // Fulfilled once the first question runs, so that Stop() meets one that has begun and one that
    // still waits.
    std::promise<void> begun;
    Ask(
        &receiver,
        [&] {
            begun.set_value();
            std::this_thread::sleep_for(50ms);
            ++nAnswered;
        },
        [] {});
    const auto dropped = [&nAnswered, held] { ++nAnswered; };
    Ask(&receiver, dropped, [] {});
    // Without this, Stop() might come before the first question has begun and drop it too.
    begun.get_future().wait();
    worker.Stop();
    // A question that comes after Stop() is dropped like the one that was waiting.
    Ask(&receiver, dropped, [] {});
    EXPECT_EQ(nAnswered, 1);
    // One owner is `held`, the other the copy inside `dropped`. A third would be a question that
    // is still stored somewhere.
    EXPECT_EQ(held.use_count(), 2) << "a dropped question lives on";
}
