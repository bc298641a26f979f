#include "qt/models/worker.h"

#include "foundation/assertion.h"
#include "foundation/threads.h"
#include "qt/models/focus.h"

#include <QDialog>
#include <QEventLoop>
#include <QLabel>
#include <QProgressDialog>
#include <QTimer>

#include <chrono>

namespace {

constexpr std::chrono::milliseconds kPatience{500};

CWorker* pWorker = nullptr;
int nWaiting = 0;

// Takes all input from the windows that are open now. What the node opens later can still be answered.
class CInputBlocker : public QDialog
{
public:
    CInputBlocker()
    {
        setAttribute(Qt::WA_DontShowOnScreen);
        setWindowModality(Qt::ApplicationModal);
        show();
    }
    void reject() override {} // Escape
};

// A part of the window, so that it covers no other one.
QLabel* ShowPleaseWait(QWidget* window)
{
    auto* label = new QLabel(QObject::tr("Please wait..."), window);
    label->setObjectName("pleaseWait");
    label->setAutoFillBackground(true);
    label->setFrameShape(QFrame::Box);
    label->setMargin(16);
    label->adjustSize();
    label->move(window->rect().center() - label->rect().center());
    label->show();
    return label;
}

} // namespace

CWorker::CWorker()
{
    ASSERT(!pWorker);
    pWorker = this;
    WatchFocus(&focusWatcher);
    thread = boost::thread([this] { RunNamedThread("worker", [this] { Serve(); }); });
}

CWorker::~CWorker()
{
    Stop();
    pWorker = nullptr;
}

void CWorker::Stop()
{
    std::deque<std::unique_ptr<COrder>> dropped;
    {
        LOCK(cs_orders);
        fStop = true;
        dropped.swap(orders);
    }
    condChanged.notify_all();
    if (thread.joinable())
        thread.join();
}

void CWorker::Serve()
{
    LOCK(cs_orders);
    while (true) {
        CAllHolds holds(cs_orders);
        while (orders.empty() && !fStop)
            condChanged.wait(holds);
        if (fStop)
            return;
        std::unique_ptr<COrder> order = std::move(orders.front());
        orders.pop_front();
        WITHOUT_LOCK(cs_orders);
        order->Run();
        order.reset();
    }
}

bool CWorker::IsWaitedFor()
{
    return nWaiting > 0;
}

void CWorker::Enqueue(std::unique_ptr<COrder> order)
{
    ASSERT(pWorker);
    LOCK(pWorker->cs_orders);
    if (pWorker->fStop)
        return;
    pWorker->orders.push_back(std::move(order));
    pWorker->condChanged.notify_all();
}

void CWorker::RunAndPaint(std::unique_ptr<COrder> order)
{
    ++nWaiting;
    WaitForFocus();
    const CInputBlocker blocker;
    QEventLoop loop;
    auto run = [order = std::move(order)]() mutable {
        order->Run();
        order.reset();
    };
    Ask(&loop, std::move(run), [&loop] { loop.quit(); });
    QPointer<QLabel> pleaseWait;
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&pleaseWait] {
        // There is no window for a moment when a dialog has just closed.
        if (qobject_cast<QProgressDialog*>(QApplication::activeModalWidget()))
            delete pleaseWait; // the progress says it better
        else if (QWidget* window = QApplication::activeWindow(); window && !pleaseWait)
            pleaseWait = ShowPleaseWait(window);
    });
    timer.start(kPatience);
    loop.exec();
    QCoreApplication::processEvents(); // clicks that have come, but are not read yet, are lost, too
    delete pleaseWait;
    --nWaiting;
}
