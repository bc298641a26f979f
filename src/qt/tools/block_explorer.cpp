/*
 * Turns what is typed or clicked into a page of the chain, which a worker reads while the window
 * goes on. Searches, links and the first showing go through goTo, back and forward through
 * goToEntry, and both end in openQuery, which gives up the page still being read and asks for the
 * new one. The first portion of a page is shown at once and a timer appends the others. The flag
 * fUnwanted, shared with the worker, marks a page that is no longer wanted.
 */
#include "qt/tools/block_explorer.h"

#include "commands/context.h"
#include "qt/models/client_model.h"
#include "qt/models/worker.h"
#include "qt/tools/explorer_pages.h"
#include "ui_block_explorer.h"
#include "validation/chain_state.h"

#include <QMessageBox>
#include <QTextCursor>
#include <QTextDocument>
#include <QUrl>

#include <utility>

namespace {

const QString kPageStyle = "a, span, pre { font-family: monospace; }"
                           "td, th { padding: 3px; background-color: #fafafa; font-size: 11px; white-space: nowrap; }"
                           "th { text-align: left; }"
                           "td.d0 { font-weight: bold; white-space: normal; }" // ids fold where there is no room
                           "h1, h2, h3 { white-space: nowrap; }"
                           "a { color: #337ab7; text-decoration: none; }";

} // namespace

BlockExplorer::BlockExplorer(const ClientModel& clientModelIn, QWidget* parent)
    : QMainWindow(parent),
      ui(std::make_unique<Ui::BlockExplorer>()),
      clientModel(clientModelIn),
      fUnwanted(std::make_shared<std::atomic<bool>>(false))
{
    ui->setupUi(this);
    ui->content->document()->setDefaultStyleSheet(kPageStyle);
    ui->searchBox->setFocus();
    connect(ui->pushSearch, &QPushButton::clicked, this, &BlockExplorer::onSearch);
    connect(ui->searchBox, &QLineEdit::returnPressed, this, &BlockExplorer::onSearch);
    connect(ui->content, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) { goTo(link.toString()); });
    connect(ui->back, &QPushButton::clicked, this, [this] { goToEntry(historyIndex - 1); });
    connect(ui->forward, &QPushButton::clicked, this, [this] { goToEntry(historyIndex + 1); });
    connect(&growth, &QTimer::timeout, this, &BlockExplorer::ShowNextPortion);
}

// The worker may still be reading. It holds its own share of the flag, so it can look at it after
// the window is gone.
BlockExplorer::~BlockExplorer()
{
    *fUnwanted = true;
}

void BlockExplorer::showEvent(QShowEvent* event)
{
    QMainWindow::showEvent(event);
    // Passes once. A window that is hidden and shown again keeps its page and history.
    if (!std::exchange(neverShown, false))
        return;
    updateNavigation();
    goTo(QString::number(clientModel.getNumBlocks()));
    if (!clientModel.Node().chain.txIndexEnabled)
        // Once this window is on the screen, or the warning may lie behind it.
        QTimer::singleShot(0, this, &BlockExplorer::WarnOfMissingTransactions);
}

void BlockExplorer::WarnOfMissingTransactions()
{
    auto* const warning =
        new QMessageBox(QMessageBox::Warning, "Varnex Core Blockchain Explorer",
                        tr("Not all transactions will be shown. To view all transactions you need to set txindex=1 in "
                           "the configuration file (varnex.conf)."),
                        QMessageBox::Ok, this);
    warning->setAttribute(Qt::WA_DeleteOnClose);
    warning->open();
}

// ---- From page to page

void BlockExplorer::onSearch()
{
    goTo(ui->searchBox->text());
}

// The history changes only once the page is there. With three entries and the second on display
// (index 1), mid(0, 2) drops the third, the new one takes its place and the index becomes 2.
void BlockExplorer::goTo(const QString& query)
{
    openQuery(query, [this, query] {
        ui->searchBox->setText(query);
        history = history.mid(0, historyIndex + 1) << query;
        historyIndex = history.size() - 1;
        updateNavigation();
    });
}

// Moves the index before the page is read, unlike goTo, so that a second quick press counts from
// the new place.
void BlockExplorer::goToEntry(int index)
{
    historyIndex = index;
    ui->searchBox->setText(history[index]);
    updateNavigation();
    openQuery(history[index], [] {});
}

// Keeps the index within the history: goToEntry is reached through these two buttons alone and
// does not check it.
void BlockExplorer::updateNavigation()
{
    ui->back->setEnabled(historyIndex > 0);
    ui->forward->setEnabled(historyIndex + 1 < history.size());
}

// ---- One page

void BlockExplorer::openQuery(const QString& query, std::function<void()> opened)
{
    *fUnwanted = true;
    // A new flag, not the old one reset: the former request must go on seeing true.
    fUnwanted = std::make_shared<std::atomic<bool>>(false);
    Ask(
        this,
        [&chain = clientModel.Node().chain, query, fLeft = fUnwanted] { return explorerPage(chain, query, *fLeft); },
        [this, opened = std::move(opened), fLeft = fUnwanted](const QStringList& page) {
            // Looked at again here, since the page may have been finished just before another was
            // asked for.
            if (*fLeft || page.isEmpty())
                return;
            showHtml(page);
            opened();
        });
}

void BlockExplorer::showHtml(const QStringList& page)
{
    // Replaces what was left of the former page. The list must not be empty, which openQuery has
    // checked.
    portions = page;
    ui->content->setHtml(portions.takeFirst());
    growth.start(0);
}

void BlockExplorer::ShowNextPortion()
{
    if (portions.isEmpty())
        return growth.stop();
    // A cursor of its own, so that the reader's selection and place stay as they are while text is
    // added at the end.
    QTextCursor end(ui->content->document());
    end.movePosition(QTextCursor::End);
    end.insertHtml(portions.takeFirst());
}
