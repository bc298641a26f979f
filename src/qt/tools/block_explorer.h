#pragma once

#include <QMainWindow>
#include <QString>
#include <QStringList>
#include <QTimer>

#include <atomic>
#include <functional>
#include <memory>

class ClientModel;

namespace Ui {
class BlockExplorer;
}

// Shows the node's own chain. Whatever names a block, a transaction or an address leads to its page, whether it was
// typed or is a link on another page.
class BlockExplorer : public QMainWindow
{
    Q_OBJECT

public:
    // The model outlives it.
    BlockExplorer(const ClientModel& clientModelIn, QWidget* parent);
    ~BlockExplorer() override;

protected:
    void showEvent(QShowEvent* event) override; // the first time with the newest block

private:
    void WarnOfMissingTransactions();
    void onSearch();
    // A new entry of the history, unless there is no such page.
    void goTo(const QString& query);
    void goToEntry(int index); // back and forward
    void updateNavigation();

    // Nothing changes when there is no such page, or when another one is wanted before it is read.
    void openQuery(const QString& query, std::function<void()> opened);
    void showHtml(const QStringList& page);
    void ShowNextPortion();

    const std::unique_ptr<Ui::BlockExplorer> ui;
    const ClientModel& clientModel;
    bool neverShown = true;
    int historyIndex = 0; // of the page that is seen
    QStringList history;
    std::shared_ptr<std::atomic<bool>> fUnwanted; // the page that the worker reads; also the worker's
    QStringList portions;                         // of the page that is seen, still to come
    QTimer growth;
};
