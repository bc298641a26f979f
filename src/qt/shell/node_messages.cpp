/*
 * Brings a message from the thread that raises it to the thread of the windows and, for a modal
 * style, the answer back. The signal's handler calls Tell, which posts either a notice or a call
 * of Show, and for the latter waits on a CAnswer that both sides hold. Show opens the box without
 * blocking, and the box's finished signal gives the answer. Show and that handler change the list
 * of boxes and the last text read in the windows' thread, so these have no lock.
 */
#include "qt/shell/node_messages.h"

#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "qt/shell/message_box.h"

#include <QMessageBox>
#include <QThread>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// Some errors are followed by an abort, which takes the box away.
constexpr auto kTimeToRead = 10s;

// The node's thread and the box share it.
class CAnswer
{
public:
    void Give(bool fConfirmed)
    {
        const std::lock_guard lock(guard);
        answer = fConfirmed;
        given.notify_all();
    }

    // False when it does not come in time, or the node is to stop.
    bool WaitUntil(Clock::time_point end)
    {
        std::unique_lock lock(guard);
        // Only Give notifies, and a request to shut down does not, so the wait wakes every 100 ms
        // to look for one.
        while (!answer && !IsShutdownRequested() && Clock::now() < end)
            given.wait_for(lock, 100ms);
        return answer.value_or(false);
    }

private:
    std::mutex guard;
    std::condition_variable given; // not boost's: no interruption may pass through the node's own code here
    std::optional<bool> answer;
};

bool IsQuestion(unsigned int nStyle)
{
    // A button besides OK makes a question, as in MSG_ERROR | MSG_BUTTON_ABORT. With OK alone
    // there is only something to read.
    return nStyle & MSG_BUTTON_MASK & ~uint32_t{MSG_BUTTON_OK};
}

} // namespace

NodeMessages::NodeMessages()
{
    // The handler holds a QPointer and not the bare object, since a thread of the node may be in
    // it while the object goes.
    connection = nodeUISignals.ShowMessageBox.connect(
        [messages = QPointer<NodeMessages>(this)](const std::string& strMessage, const std::string& strCaption,
                                                  uint32_t nStyle) {
            // BoxTitle compares the whole style, so MSG_SECURE left in it would cost an error its
            // usual title.
            return Tell(messages, strMessage, strCaption, nStyle & ~uint32_t{MSG_SECURE});
        });
}

NodeMessages::~NodeMessages()
{
    for (const auto& box : boxes)
        delete box;
}

bool NodeMessages::HasUnreadErrors() const
{
    // A closed box may still exist until the event loop deletes it, so being visible is what
    // counts as unread.
    return std::ranges::any_of(
        boxes, [](const auto& box) { return box && box->isVisible() && box->icon() == QMessageBox::Critical; });
}

bool NodeMessages::Tell(const QPointer<NodeMessages>& messages, const std::string& strMessage,
                        const std::string& strCaption, unsigned int nStyle)
{
    const QString title = QString::fromStdString(strCaption);
    const QString text = QString::fromStdString(strMessage);
    if (!(nStyle & MSG_MODAL)) {
        if (!WalletModel::TakesNotices())
            CallInWindows(messages, [=] { Q_EMIT messages->notice(title, text, nStyle); });
        return false;
    }
    if (!CanShowBoxes())
        return false;
    // The wait can end while the box is still open. The box then gives its late answer to an
    // object that it keeps alive itself.
    const auto answer = std::make_shared<CAnswer>();
    CallInWindows(messages, [=] { messages->Show(title, text, nStyle, [=](bool fOk) { answer->Give(fOk); }); });
    if (QThread::currentThread() == qApp->thread())
        return false; // it has to show the box
    return answer->WaitUntil(IsQuestion(nStyle) ? Clock::time_point::max() : Clock::now() + kTimeToRead);
}

void NodeMessages::Show(const QString& title, const QString& message, unsigned int nStyle,
                        std::function<void(bool)> answer)
{
    // This comes before the search, which uses each pointer unchecked. It also forgets closed
    // boxes, so that before a shut-down the same error can be told again.
    std::erase_if(boxes, [](const auto& box) { return !box || !box->isVisible(); }); // those delete themselves
    // What fails again and again is told once.
    const bool fTold = std::ranges::any_of(boxes, [&](const auto& box) { return box->text() == message; }) ||
                       (IsShutdownRequested() && message == strLastRead);
    // A repeated error counts as read at once, and its thread goes on. A question is asked again,
    // as somebody needs its answer.
    if (fTold && !IsQuestion(nStyle))
        return answer(true);
    auto* box = NewMessageBox(title, message, nStyle);
    box->setAttribute(Qt::WA_DeleteOnClose);
    // Together with show() instead of exec(), this blocks the other windows but returns at once,
    // so further messages can still arrive.
    box->setWindowModality(Qt::ApplicationModal);
    connect(box, &QDialog::finished, this, [this, message, answer = std::move(answer)](int nButton) {
        strLastRead = message;
        answer(nButton == QMessageBox::Ok);
    });
    boxes.emplace_back(box);
    box->show();
}
