#pragma once

#include "foundation/locks.h"

#include <QApplication>
#include <QObject>
#include <QPointer>
#include <boost/thread/condition_variable.hpp>
#include <boost/thread/thread.hpp>

#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <type_traits>
#include <utility>

// The windows' thread never waits for the node: it takes neither cs_main nor cs_wallet, and calls nothing that does.
// What needs them is a question for the worker. All but CallInWindows is for the windows' thread.

// The one thread that answers, one question after the other. The application object outlives it, and it outlives the
// models.
class CWorker
{
public:
    class COrder
    {
    public:
        virtual ~COrder() = default;
        virtual void Run() = 0;
    };

    CWorker();
    ~CWorker(); // Stop

    // The question that it works on is answered. The others are dropped, and so are all that come later. Any thread may
    // call it; nobody is in AskAndWait then, nor will be.
    void Stop();

    // True while AskAndWait waits. Who wants to end the program waits for that, with the windows painted.
    static bool IsWaitedFor();

    // The steps of the functions below.
    static void Enqueue(std::unique_ptr<COrder> order);
    static void RunAndPaint(std::unique_ptr<COrder> order);

private:
    void Serve();

    QObject focusWatcher;
    CRecursiveMutex cs_orders;
    std::deque<std::unique_ptr<COrder>> orders GUARDED_BY(cs_orders);
    bool fStop GUARDED_BY(cs_orders) = false;
    boost::condition_variable_any condChanged;
    boost::thread thread;
};

// The windows' thread calls `function` soon, unless `receiver` has gone by then. For all threads: a handler of the
// node's signals may run when what it was made for is being deleted, so it holds such a pointer and no other.
template<typename Receiver, typename Function>
void CallInWindows(QPointer<Receiver> receiver, Function function)
{
    auto callIfThere = [receiver = std::move(receiver), function = std::move(function)]() mutable {
        if (receiver)
            function();
    };
    QMetaObject::invokeMethod(qApp, std::move(callIfThere), Qt::QueuedConnection);
}

template<typename Function>
std::unique_ptr<CWorker::COrder> MakeOrder(Function function)
{
    class CFunctionOrder : public CWorker::COrder
    {
    public:
        explicit CFunctionOrder(Function functionIn) : call(std::move(functionIn)) {}
        void Run() override { call(); }

    private:
        Function call;
    };
    return std::make_unique<CFunctionOrder>(std::move(function));
}

// Returns at once. The worker runs `question`; then `tell` gets the answer in the windows' thread, unless `receiver`
// has gone by then. The question dies on the worker, with all that it holds. It throws nothing.
template<typename Question, typename Tell>
void Ask(QObject* receiver, Question question, Tell tell)
{
    CWorker::Enqueue(MakeOrder(
        [receiver = QPointer<QObject>(receiver), question = std::move(question), tell = std::move(tell)]() mutable {
            if constexpr (std::is_void_v<std::invoke_result_t<Question&>>) {
                question();
                CallInWindows(std::move(receiver), std::move(tell));
            } else
                CallInWindows(std::move(receiver),
                              [answer = question(), tell = std::move(tell)]() mutable { tell(std::move(answer)); });
        }));
}

// For buttons and menus alone. The worker runs `question`, and its answer comes back, or what it throws. Meanwhile the
// windows are painted, and all clicks and keys are lost, or a second click on "Send" would pay twice.
template<typename Question>
std::invoke_result_t<Question&> AskAndWait(Question question)
{
    std::packaged_task<std::invoke_result_t<Question&>()> task(std::move(question));
    auto answer = task.get_future();
    CWorker::RunAndPaint(MakeOrder(std::move(task)));
    return answer.get();
}
