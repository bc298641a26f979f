/*
 * Runs the Qt models and windows over a large wallet and reports the longest time the interface
 * was busy without a break, beside the usual time of a round. CTimedApplication measures each
 * event that it delivers and keeps the maximum in a static member, which a benchmark sets to 0
 * after its preparations and reports at the end. Large() builds one set of models at first use,
 * and the benchmarks share it, so payments and labels that one adds are still there for those
 * after it.
 */
#include "large_wallet.h"
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"
#include "qt/models/client_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/transaction_filter_proxy.h"
#include "qt/shell/main_window.h"
#include "qt/shell/wallet_view.h"
#include "script/address.h"
#include "script/hash160.h"
#include "wallet/wallet_ledger.h"

#include <QApplication>
#include <QScrollBar>
#include <QTableView>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <future>
#include <memory>

// How long the windows stand still with 100,000 payments and two sorted lists of them. No event may take longer than
// 100 ms: "longest event, ms".

namespace {

using Clock = std::chrono::steady_clock;

double MillisSince(Clock::time_point start)
{
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

class CTimedApplication : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject* receiver, QEvent* event) override
    {
        const auto start = Clock::now();
        // An event that delivers others while it is handled counts with all of their time, since
        // the window stands still for the whole of it.
        const bool fDone = QApplication::notify(receiver, event);
        dLongestMillis = std::max(dLongestMillis, MillisSince(start));
        return fDone;
    }

    static inline double dLongestMillis = 0;
};

struct CFullWallet : CLargeWallet
{
    CFullWallet()
    {
        // Before Grow, so that the wallet hears of the blocks it adds.
        signals.Register(wallet);
        wallet->RescanFromBlock(pindexStart, true);
        Grow(10);
    }
};

struct CLargeModels : CModelsOn<CFullWallet>
{
    CLargeModels() { WaitFor(wallet->ledger.GetTransactions().size()); }

    void Show()
    {
        // Each view has a sorted list of its own over the one table, so every change of the table
        // has to be sorted in twice.
        for (size_t i = 0; i < views.size(); ++i) {
            orders[i].setSourceModel(model->getTransactionTableModel());
            orders[i].sort(TransactionTableModel::Date, Qt::DescendingOrder);
            views[i].setModel(&orders[i]);
            views[i].show();
        }
    }
    void WaitFor(size_t nRows) const
    {
        // The rows arrive through events, so the loop has to handle these, and it sleeps while
        // there are none. More rows than asked for are enough too, but if fewer ever come it does
        // not return.
        while (static_cast<size_t>(model->getTransactionTableModel()->rowCount()) < nRows)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    std::array<TransactionFilterProxy, 2> orders;
    std::array<QTableView, 2> views;
};

// A pointer and not a static object, because widgets may exist only while there is an application.
// Large() fills it after main has made the application, and main empties it before that goes.
std::unique_ptr<CLargeModels> pLarge;

CLargeModels& Large()
{
    if (!pLarge)
        pLarge = std::make_unique<CLargeModels>();
    return *pLarge;
}

void ReportLongestEvent(benchmark::State& state)
{
    state.counters["longest event, ms"] = CTimedApplication::dLongestMillis;
}

void WindowsShowTheWholeWallet(benchmark::State& state)
{
    CLargeModels& large = Large();
    for (auto _ : state) {
        state.PauseTiming();
        // Stopping is not timed. The clock runs from Start until the table has a row for every
        // transaction of the ledger.
        large.Stop();
        CTimedApplication::dLongestMillis = 0;
        state.ResumeTiming();
        large.Start();
        large.Show();
        large.WaitFor(large.wallet->ledger.GetTransactions().size());
    }
    ReportLongestEvent(state);
}
BENCHMARK(WindowsShowTheWholeWallet)->Unit(benchmark::kMillisecond)->Iterations(1);

// With a payment in it, and 200 others that are not six blocks deep.
void WindowsSeeANewBlock(benchmark::State& state)
{
    CLargeModels& large = Large();
    // The list holds the same new address 200 times. These payments are settled before the figure
    // is set to 0, so their own arrival does not count.
    large.Give(std::vector<CTxDestination>(200, large.NewAddress()), UNITS_PER_COIN);
    large.Settle();
    CTimedApplication::dLongestMillis = 0;
    for (auto _ : state) {
        state.PauseTiming();
        large.Receive(UNITS_PER_COIN);
        // Counted before Poll, so that waiting for one row more means waiting for the new payment.
        const auto nRows = static_cast<size_t>(large.model->getTransactionTableModel()->rowCount());
        state.ResumeTiming();
        large.model->Poll();
        large.WaitFor(nRows + 1);
    }
    ReportLongestEvent(state);
}
BENCHMARK(WindowsSeeANewBlock)->Unit(benchmark::kMillisecond)->Iterations(5);

// One that every 50th payment went to.
void WindowsSeeANewLabel(benchmark::State& state)
{
    CLargeModels& large = Large();
    const TransactionTableModel& table = *large.model->getTransactionTableModel();
    const QString address = table.GetRow(table.rowCount() / 2).address;
    CTimedApplication::dLongestMillis = 0;
    int n = 0;
    for (auto _ : state) {
        // The label is a new number in each round, "0" to "4", so that there is a change to show
        // each time.
        large.wallet->SetAddressBookEntry(CEncodedAddress(address.toStdString()).GetDestination(), std::to_string(n++),
                                          "");
        large.Settle();
    }
    ReportLongestEvent(state);
}
BENCHMARK(WindowsSeeANewLabel)->Unit(benchmark::kMillisecond)->Iterations(5);

void WindowsShowAnotherUnit(benchmark::State& state)
{
    int unit = 0;
    // Alternates between 1 and 0, so each round sets another unit than the one before.
    for (auto _ : state)
        Large().options->setDisplayUnit(++unit % 2);
}
BENCHMARK(WindowsShowAnotherUnit)->Unit(benchmark::kMillisecond);

// 100,000 payments to as many addresses.
struct CManyPayees
{
    CManyPayees()
    {
        CWalletUpdate update;
        for (uint64_t n = 1; n <= 100'000; ++n) {
            TransactionRecord row;
            row.hash = uint256(n);
            row.type = TransactionRecord::SentToAddress;
            // Hashing the number gives each row an address of its own without making 100,000 keys.
            const num160 id = Hash160({reinterpret_cast<const unsigned char*>(&n), sizeof(n)});
            row.address = CEncodedAddress(CKeyID(id)).ToBase58();
            update.transactions.push_back({row.hash, {row}});
        }
        table.Update(update);
        list.setSourceModel(&table);
        list.sort(TransactionTableModel::Date, Qt::DescendingOrder);
        view.setModel(&list);
        view.show();
    }

    // The list reads from the table and the view from the list. Members are destroyed from bottom
    // to top, so neither loses its source while it still exists.
    TransactionTableModel table{*Large().model->getAddressTableModel(), *Large().options, nullptr};
    TransactionFilterProxy list;
    QTableView view;
};

// For work that a benchmark calls directly. It does not pass through notify, so the application
// would not measure it.
template<typename Act>
void TakeLongest(Act act)
{
    const auto start = Clock::now();
    act();
    CTimedApplication::dLongestMillis = std::max(CTimedApplication::dLongestMillis, MillisSince(start));
}

// Most have the first letter somewhere, and one has all.
void WindowsSearchWithOneMoreLetter(benchmark::State& state)
{
    CManyPayees payees;
    const QString text = payees.table.GetRow(500).address.mid(5, 5);
    int nLetters = 0;
    CTimedApplication::dLongestMillis = 0;
    // Lengths 0 to 5 take turns: no filter, then one letter more each time, and after five letters
    // the filter is empty again.
    for (auto _ : state)
        TakeLongest([&] { payees.list.setAddressPrefix(text.left(nLetters++ % 6)); });
    ReportLongestEvent(state);
}
BENCHMARK(WindowsSearchWithOneMoreLetter)->Unit(benchmark::kMillisecond);

void WindowsSortByAnotherColumn(benchmark::State& state)
{
    CManyPayees payees;
    int nColumn = 0;
    CTimedApplication::dLongestMillis = 0;
    for (auto _ : state)
        TakeLongest([&] { payees.list.sort(nColumn++ % TransactionTableModel::ColumnCount); });
    ReportLongestEvent(state);
}
// As many rounds as there are columns, so each column is sorted by once.
BENCHMARK(WindowsSortByAnotherColumn)->Unit(benchmark::kMillisecond)->Iterations(TransactionTableModel::ColumnCount);

// People scroll in the main window while blocks come as fast as the node takes them.
void WindowsScrollWhileBlocksCome(benchmark::State& state)
{
    CLargeModels& large = Large();
    large.wallet->AddWatchScript(large.maker.Script()); // each block has a new row
    LoadLook();
    ClientModel client(*large.node, large.options.get());
    MertuneGUI window(*NetworkStyle::forNetwork("main"));
    window.setClientModel(&client);
    window.addWallet(MertuneGUI::DEFAULT_WALLET, large.model.get());
    window.setCurrentWallet(MertuneGUI::DEFAULT_WALLET);
    window.findChild<WalletView*>()->gotoHistoryPage();
    window.show();
    QCoreApplication::processEvents();
    QScrollBar& bar = *window.findChild<QTableView*>("transactionTable")->verticalScrollBar();

    CTimedApplication::dLongestMillis = 0;
    for (auto _ : state) {
        // The blocks are added in another thread, while this one, which owns the widgets, goes on
        // scrolling and handling events. A round ends when the future is ready.
        const auto blocks = std::async(std::launch::async, [&large] { large.Grow(300); });
        while (blocks.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
            // Jumps ahead by 997 and starts again near the top: with a maximum of 100,000, 99,500
            // is followed by 497. The table must have more rows than fit in the view, since a
            // maximum of 0 cannot divide.
            bar.setValue((bar.value() + 997) % bar.maximum());
            QCoreApplication::processEvents();
        }
    }
    ReportLongestEvent(state);
    // The window lets go of both models while they still exist. The wallet model belongs to
    // Large() and lives on.
    window.setClientModel(nullptr);
    window.removeAllWallets();
}
BENCHMARK(WindowsScrollWhileBlocksCome)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace

int main(int argc, char* argv[])
{
    // Must be set before the application is made, which reads it. The 0 keeps a value that is
    // already in the environment, so the windows can also be shown on a real screen.
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    // Takes its own options out of argv, so that Qt gets only the rest.
    benchmark::Initialize(&argc, argv);
    const CTimedApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    pLarge.reset(); // before the application
}
