/*
 * Builds the page with the list of transactions: filters above a sorted table, a menu for its
 * rows, the sum of the selected amounts and the export to a CSV file. The constructor makes the
 * widgets; setModel then brings the wallet, connects the filters, restores their saved choices and
 * fills the table. A filter widget changes a condition of proxyModel, which stands between the
 * wallet's table and the view. Rows in view are therefore sorted and filtered, and RowAt leads
 * from them back to the wallet's records. A changed selection starts sumTimer, which ends in
 * computeSum and the signal trxAmount.
 */
#include "qt/pages/transaction_view.h"

#include "foundation/files.h"
#include "foundation/ui_signals.h"
#include "qt/dialogs/edit_address_dialog.h"
#include "qt/kit/csv_writer.h"
#include "qt/kit/desktop.h"
#include "qt/kit/file_dialogs.h"
#include "qt/kit/tables.h"
#include "qt/kit/units.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"
#include "qt/models/transaction_desc.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/date_period.h"
#include "qt/pages/transaction_desc_dialog.h"
#include "qt/requests/request_checks.h"

#include <QComboBox>
#include <QDateTimeEdit>
#include <QDesktopServices>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QRegularExpressionValidator>
#include <QScrollBar>
#include <QSettings>
#include <QTableView>
#include <QUrl>

#include <string>
#include <utility>
#include <vector>

namespace {

using Table = TransactionTableModel;
using Filter = TransactionFilterProxy;

// In pixels. The widths of the filters are also reckoned with it, so that they stand above their
// columns.
constexpr int kIconColumnWidth = 23;
// Under these two keys QSettings keeps the place of the chosen entry in its box, not its meaning.
const QString kDateKey = "transactionDate";
const QString kTypeKey = "transactionType";

// What goes into a file. It has copies of the rows, as the list may change meanwhile, and only of what it needs: people
// wait for that.
struct CExport
{
    // exportClicked fills this by position, so both must change together. Three strings in a row
    // would still compile in a wrong order and end up under the wrong titles.
    struct CRow
    {
        bool fCounts;
        bool fWatchOnly;
        int64_t nTime;
        QString type;
        QString label;
        QString address;
        CAmount nAmount;
        uint256 txid;
    };
    // The default value lets exportClicked name only the two members below, which it must do in
    // the order they have here.
    std::vector<CRow> rows = {};
    int unit;
    bool fWatchOnly; // with a column for that

    std::string BuildText() const
    {
        // The titles borrow the tr of TransactionView, because this struct is no QObject. Their
        // order must be that of the fields in the loop.
        QStringList titles{TransactionView::tr("Confirmed"), TransactionView::tr("Date"),
                           TransactionView::tr("Type"),      TransactionView::tr("Label"),
                           TransactionView::tr("Address"),   MertuneUnits::getAmountColumnTitle(unit),
                           TransactionView::tr("ID")};
        // Goes with the insert at the same place in the loop: if only one of them were done, each
        // value after the first would stand under the wrong title.
        if (fWatchOnly)
            titles.insert(1, TransactionView::tr("Watch-only"));
        std::string text = BuildCsvLine(titles);
        for (const CRow& row : rows) {
            // Unlike the titles, these true and false are not translated. The date is local time
            // in ISO form.
            QStringList fields{row.fCounts ? "true" : "false",
                               QDateTime::fromSecsSinceEpoch(row.nTime).toString(Qt::ISODate),
                               row.type,
                               row.label,
                               row.address,
                               MertuneUnits::format(unit, row.nAmount, false, MertuneUnits::separatorNever),
                               QString::fromStdString(row.txid.ToHex())};
            if (fWatchOnly)
                fields.insert(1, row.fWatchOnly ? "1" : "0");
            text += BuildCsvLine(fields);
        }
        return text;
    }
};

// Returns the widget with its own type, so that the constructor can make, name and store it in one
// expression.
template<typename Widget>
Widget* Named(const char* pszName, Widget* widget)
{
    widget->setObjectName(pszName);
    return widget;
}

} // namespace

// ---- What is on the page

TransactionView::TransactionView(QWidget* parent)
    : QWidget(parent),
      proxyModel(new TransactionFilterProxy(this)),
      transactionTable(Named("transactionTable", new QTableView(this))),
      watchOnlyFilterBox(Named("watchOnlyFilterBox", new QComboBox(this))),
      dateFilterBox(Named("dateFilterBox", new QComboBox(this))),
      typeFilterBox(Named("typeFilterBox", new QComboBox(this))),
      searchEdit(Named("searchEdit", new QLineEdit(this))),
      minAmountEdit(Named("minAmountEdit", new QLineEdit(this))),
      rangeFrame(Named("rangeFrame", new QFrame(this))),
      rangeFromEdit(Named("rangeFromEdit", new QDateTimeEdit(this))),
      rangeToEdit(Named("rangeToEdit", new QDateTimeEdit(this))),
      contextMenu(new QMenu(this))
{
    auto* const filters = new QHBoxLayout;
    filters->setSpacing(0);
    AddFilters(*filters);
    createRangeFrame();

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(filters);
    layout->addWidget(rangeFrame);
    layout->addWidget(transactionTable);
    // The pairs form a chain, each starting with the widget that ended the one before. A new
    // filter has to be put into the chain at both sides, or the Tab key will visit it out of turn.
    for (const auto& [before, after] :
         std::initializer_list<std::pair<QWidget*, QWidget*>>{{watchOnlyFilterBox, dateFilterBox},
                                                              {dateFilterBox, typeFilterBox},
                                                              {typeFilterBox, searchEdit},
                                                              {searchEdit, minAmountEdit},
                                                              {minAmountEdit, rangeFromEdit},
                                                              {rangeFromEdit, rangeToEdit},
                                                              {rangeToEdit, transactionTable}})
        setTabOrder(before, after);

    // Always there, so that the columns keep their place however many rows pass the filters;
    // AddFilters leaves a gap of the same width at the end of its row.
    transactionTable->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    transactionTable->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // Tab moves on to the next widget instead of walking through the cells.
    transactionTable->setTabKeyNavigation(false);
    // With this policy the table sends customContextMenuRequested, to which FillMenu connects the
    // menu.
    transactionTable->setContextMenuPolicy(Qt::CustomContextMenu);
    transactionTable->installEventFilter(this);
    connect(transactionTable, &QTableView::doubleClicked, this, &TransactionView::doubleClicked);
    FillMenu();
}

void TransactionView::AddFilters(QBoxLayout& row)
{
    // Each entry carries its filter value as data, and setModel reads that back when the user
    // chooses one.
    watchOnlyFilterBox->addItem("", Filter::WatchOnlyFilter_All);
    watchOnlyFilterBox->addItem(QIcon(":/icons/eye_plus"), "", Filter::WatchOnlyFilter_Yes);
    watchOnlyFilterBox->addItem(QIcon(":/icons/eye_minus"), "", Filter::WatchOnlyFilter_No);

    // The place in this list is what gets saved. A new entry anywhere but at the end would give
    // saved choices another meaning. The same holds for the types below.
    const std::initializer_list<std::pair<QString, DatePeriod>> periods{
        {tr("All"), DatePeriod::All},
        {tr("Today"), DatePeriod::Today},
        {tr("This week"), DatePeriod::ThisWeek},
        {tr("This month"), DatePeriod::ThisMonth},
        {tr("Last month"), DatePeriod::LastMonth},
        {tr("This year"), DatePeriod::ThisYear},
        {tr("Range..."), DatePeriod::Range},
    };
    for (const auto& [text, period] : periods)
        dateFilterBox->addItem(text, static_cast<int>(period));

    using R = TransactionRecord;
    // A mask has one bit for each type let through. "Sent to" joins bits 3 and 4, 0x08 | 0x10 =
    // 0x18; "Most Common" lets types 0 to 13 pass.
    const std::initializer_list<std::pair<QString, quint32>> types{
        {tr("All"), Filter::ALL_TYPES},
        {tr("Most Common"), Filter::COMMON_TYPES},
        {tr("Received with"), Filter::TypeBit(R::ReceivedWithAddress) | Filter::TypeBit(R::ReceivedFromOther)},
        {tr("Sent to"), Filter::TypeBit(R::SentToAddress) | Filter::TypeBit(R::SentToOther)},
        {tr("To yourself"), Filter::TypeBit(R::PaymentToSelf)},
        {tr("Mined"), Filter::TypeBit(R::Mined)},
        {tr("Minted"), Filter::TypeBit(R::Minted)},
        {tr("Masternode Reward"), Filter::TypeBit(R::MasternodeReward)},
        {tr("Other"), Filter::TypeBit(R::Other)},
    };
    for (const auto& [text, nMask] : types)
        typeFilterBox->addItem(text, nMask);

    searchEdit->setPlaceholderText(tr("Enter address or label to search"));
    minAmountEdit->setPlaceholderText(tr("Min amount"));
    // At most 20 digits, then perhaps a point or comma with up to 8 more. "12,5" and ".5" can be
    // typed, a ninth decimal cannot. changedAmount relies on this when it replaces the comma.
    minAmountEdit->setValidator(
        new QRegularExpressionValidator(QRegularExpression(R"(\d{0,20}([.,]\d{0,8})?)"), minAmountEdit));

    // Above the columns of the table.
    QSizePolicy policy = watchOnlyFilterBox->sizePolicy();
    // The box is hidden while there is nothing watch-only. It must still take up room then, or the
    // other filters would slide to the left of their columns.
    policy.setRetainSizeWhenHidden(true);
    watchOnlyFilterBox->setSizePolicy(policy);
    // SetUpTable gives the columns for date and type the widths of these two boxes, so both widths
    // have to be fixed before it runs.
    dateFilterBox->setFixedWidth(GUIUtil::DateColumnWidth(this));
    typeFilterBox->setFixedWidth(typeFilterBox->sizeHint().width());
    minAmountEdit->setFixedWidth(fontMetrics().horizontalAdvance(minAmountEdit->placeholderText()) + kIconColumnWidth);
    for (QWidget* filter :
         std::initializer_list<QWidget*>{watchOnlyFilterBox, dateFilterBox, typeFilterBox, searchEdit, minAmountEdit})
        row.addWidget(filter);
    row.addSpacing(transactionTable->verticalScrollBar()->sizeHint().width());
}

void TransactionView::createRangeFrame()
{
    rangeFrame->setFrameShape(QFrame::StyledPanel);
    auto* const layout = new QHBoxLayout(rangeFrame);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addSpacing(kIconColumnWidth);
    layout->addWidget(new QLabel(tr("Range:")));
    layout->addWidget(rangeFromEdit);
    layout->addWidget(new QLabel(tr("to")));
    layout->addWidget(rangeToEdit);
    layout->addStretch();
    rangeFrame->hide();

    // The dates are set before the signals are connected, so these first values do not touch the
    // filter. It gets them when "Range..." is chosen.
    rangeFromEdit->setDate(QDate::currentDate().addDays(-7));
    rangeToEdit->setDate(QDate::currentDate());
    for (QDateTimeEdit* day : {rangeFromEdit, rangeToEdit}) {
        day->setDisplayFormat("dd/MM/yy");
        day->setCalendarPopup(true);
        day->setMinimumWidth(100);
        connect(day, &QDateTimeEdit::dateChanged, this, &TransactionView::dateRangeChanged);
    }
}

void TransactionView::FillMenu()
{
    const std::initializer_list<std::pair<QString, Table::RoleIndex>> copies{
        {tr("Copy address"), Table::AddressRole},
        {tr("Copy label"), Table::LabelRole},
        {tr("Copy amount"), Table::FormattedAmountRole},
        {tr("Copy transaction ID"), Table::TxIDRole},
    };
    // The lambda runs long after this loop, so it holds its own copy of the role.
    for (const auto& [text, role] : copies)
        contextMenu->addAction(text, this, [this, role = role] { GUIUtil::copyEntryData(transactionTable, 0, role); });
    contextMenu->addAction(tr("Edit label"), this, &TransactionView::editLabel);
    contextMenu->addAction(tr("Show transaction details"), this, &TransactionView::showDetails);
    // The menu opens only over a row, as its actions work on the selected one. The place is given
    // in coordinates of the viewport, not of the whole table with its header, so the viewport has
    // to translate it.
    connect(transactionTable, &QTableView::customContextMenuRequested, this, [this](const QPoint& place) {
        if (transactionTable->indexAt(place).isValid())
            contextMenu->popup(transactionTable->viewport()->mapToGlobal(place));
    });
}

// Websites that tell of transactions, as the user has them in the options.
void TransactionView::AddExplorers()
{
    const QStringList urls = walletModel->getOptionsModel()->getThirdPartyTxUrls().split('|', Qt::SkipEmptyParts);
    for (const QString& part : urls) {
        const QString url = part.trimmed();
        // The host is the text of the menu entry. A part from which none can be read, such as one
        // without a scheme, gets no entry.
        const QString host = QUrl(url, QUrl::StrictMode).host();
        if (host.isEmpty())
            continue;
        if (part == urls.first())
            contextMenu->addSeparator();
        contextMenu->addAction(host, this, [this, url] { openThirdPartyTxUrl(url); });
    }
}

// Each call with a wallet adds connections and menu entries to those already there, so a page
// expects one such call. The order of the steps inside matters too.
void TransactionView::setModel(WalletModel* pModel)
{
    walletModel = pModel;
    if (!walletModel)
        return;
    // The filters come first: then the table is filled once.
    connect(watchOnlyFilterBox, qOverload<int>(&QComboBox::activated), this, [this] {
        proxyModel->setWatchOnlyFilter(static_cast<Filter::WatchOnlyFilter>(watchOnlyFilterBox->currentData().toInt()));
    });
    connect(dateFilterBox, qOverload<int>(&QComboBox::activated), this, &TransactionView::chooseDate);
    connect(typeFilterBox, qOverload<int>(&QComboBox::activated), this, &TransactionView::chooseType);
    connect(searchEdit, &QLineEdit::textChanged, proxyModel, &TransactionFilterProxy::setAddressPrefix);
    connect(minAmountEdit, &QLineEdit::textChanged, this, &TransactionView::changedAmount);
    // The digits typed as a minimum mean another amount in another unit, so they are parsed again.
    // The sum is also written in that unit and has to be sent anew.
    connect(walletModel->getOptionsModel(), &OptionsModel::displayUnitChanged, this, [this] {
        changedAmount();
        sumTimer.start();
    });
    // A setting that is not there yet reads as 0, which is the entry "All" in both boxes.
    const QSettings settings;
    typeFilterBox->setCurrentIndex(settings.value(kTypeKey).toInt());
    dateFilterBox->setCurrentIndex(settings.value(kDateKey).toInt());
    // The boxes send activated only when the user chooses, not for setCurrentIndex, so the
    // restored choices have to be applied by hand.
    chooseType(typeFilterBox->currentIndex());
    chooseDate(dateFilterBox->currentIndex());

    SetUpTable();
    AddExplorers();
    // Must follow SetUpTable: until the table has a model, its header has no sections that could
    // be hidden. The signal tells of later changes only, hence the first call here.
    updateWatchOnlyColumn(walletModel->haveWatchOnly());
    connect(walletModel, &WalletModel::notifyWatchonlyChanged, this, &TransactionView::updateWatchOnlyColumn);
}

void TransactionView::SetUpTable()
{
    // The header gets its sections and the view its selection model from setModel, so the widths
    // and the connection to selectionModel further down have to come after it.
    proxyModel->setSourceModel(walletModel->getTransactionTableModel());
    transactionTable->setModel(proxyModel);
    transactionTable->setAlternatingRowColors(true);
    transactionTable->setSelectionBehavior(QAbstractItemView::SelectRows);
    transactionTable->setSelectionMode(QAbstractItemView::ExtendedSelection);
    transactionTable->setSortingEnabled(true);
    transactionTable->sortByColumn(Table::Date, Qt::DescendingOrder);
    transactionTable->verticalHeader()->hide();
    QHeaderView& header = *transactionTable->horizontalHeader();
    header.setHighlightSections(false);
    header.setMinimumSectionSize(kIconColumnWidth);
    header.setSectionResizeMode(Table::ToAddress, QHeaderView::Stretch); // the others keep their width
    header.resizeSection(Table::Status, kIconColumnWidth);
    header.resizeSection(Table::Watchonly, kIconColumnWidth);
    header.resizeSection(Table::Date, dateFilterBox->width());
    header.resizeSection(Table::Type, typeFilterBox->width());
    header.resizeSection(Table::Amount, GUIUtil::AmountColumnWidth(this));

    // A start while the timer is running begins its time anew, so a burst of changes leads to one
    // sum instead of one for each signal.
    sumTimer.setSingleShot(true);
    connect(&sumTimer, &QTimer::timeout, this, &TransactionView::computeSum);
    connect(transactionTable->selectionModel(), &QItemSelectionModel::selectionChanged, &sumTimer,
            qOverload<>(&QTimer::start));
    // Filters take selected rows away without a word to the selection.
    connect(proxyModel, &QAbstractItemModel::layoutChanged, &sumTimer, qOverload<>(&QTimer::start));
}

void TransactionView::updateWatchOnlyColumn(bool fHaveWatchOnly)
{
    watchOnlyFilterBox->setVisible(fHaveWatchOnly);
    // While shown, the box covers two icon columns, status and watch-only, 2 * 23 = 46 pixels.
    // While hidden, it keeps the place of the status column alone, 23 pixels.
    watchOnlyFilterBox->setFixedWidth(fHaveWatchOnly ? 2 * kIconColumnWidth : kIconColumnWidth);
    transactionTable->setColumnHidden(Table::Watchonly, !fHaveWatchOnly);
}

// ---- Filters

void TransactionView::chooseDate(int idx)
{
    // Called with the place of an entry, by the box or by setModel. The chosen period becomes two
    // times for the filter.
    const auto period = static_cast<DatePeriod>(dateFilterBox->itemData(idx).toInt());
    rangeFrame->setVisible(period == DatePeriod::Range);
    // Leaves before the choice is saved, so a range is not remembered: the next start brings back
    // the period that was chosen before it.
    if (period == DatePeriod::Range)
        return dateRangeChanged();
    const auto [nFrom, nTo] = TimesOfPeriod(period, QDate::currentDate());
    proxyModel->setDateRange(nFrom, nTo);
    QSettings().setValue(kDateKey, idx);
}

void TransactionView::dateRangeChanged()
{
    // Runs for a change of either day and always hands over both, as the filter takes its two ends
    // together.
    const auto [nFrom, nTo] = TimesOfDays(rangeFromEdit->date(), rangeToEdit->date());
    proxyModel->setDateRange(nFrom, nTo);
}

void TransactionView::chooseType(int idx)
{
    proxyModel->setTypeFilter(typeFilterBox->itemData(idx).toUInt());
    QSettings().setValue(kTypeKey, idx);
}

void TransactionView::changedAmount()
{
    // Starts at 0, a minimum that refuses no row, since the filter compares it with amounts
    // without their sign.
    CAmount nMinimum = 0;
    MertuneUnits::parse(walletModel->getOptionsModel()->getDisplayUnit(), minAmountEdit->text().replace(',', '.'),
                        &nMinimum);
    proxyModel->setMinAmount(nMinimum);
}

// ---- Rows

const Table::CRow& TransactionView::RowAt(const QModelIndex& shown) const
{
    // A row number in the view is not one in the wallet's table, because the proxy sorts and
    // leaves rows out. The result refers to the row inside the table model, so it should not be
    // kept while the list may change.
    return walletModel->getTransactionTableModel()->GetRow(proxyModel->mapToSource(shown).row());
}

const Table::CRow* TransactionView::SelectedRow() const
{
    // Without a wallet the table has no selection model yet, so that is checked first. The result
    // is null if nothing is selected; of several rows the first that the selection names is taken.
    const QModelIndexList rows = walletModel ? transactionTable->selectionModel()->selectedRows() : QModelIndexList();
    return rows.isEmpty() ? nullptr : &RowAt(rows.first());
}

void TransactionView::computeSum()
{
    CAmount nSum = 0;
    // The selection comes as ranges of rows in the view: 2 to 4 and 7 to 7 make four rows. Amounts
    // keep their sign, so 5 received and 2 sent give 3. With nothing selected the sum is 0 and is
    // sent as well.
    for (const QItemSelectionRange& range : transactionTable->selectionModel()->selection())
        for (int row = range.top(); row <= range.bottom(); ++row)
            nSum += RowAt(proxyModel->index(row, 0)).record.GetAmount();
    const QString text = MertuneUnits::formatWithUnit(walletModel->getOptionsModel()->getDisplayUnit(), nSum, true,
                                                      MertuneUnits::separatorNever);
    // A negative sum comes with HTML around it, so the receiver has to show rich text.
    Q_EMIT trxAmount(nSum < 0 ? "<span style='color:red;'>" + text + "</span>" : text);
}

void TransactionView::focusTransaction(const QModelIndex& index)
{
    // The caller's index belongs to the wallet's table. If the filters hide that row, the mapped
    // index is invalid and there is nothing to scroll to.
    const QModelIndex shown = proxyModel->mapFromSource(index);
    // The view itself would look whether the Ctrl key is down.
    transactionTable->selectionModel()->setCurrentIndex(shown, QItemSelectionModel::ClearAndSelect |
                                                                   QItemSelectionModel::Rows);
    transactionTable->scrollTo(shown);
    transactionTable->setFocus();
}

void TransactionView::showDetails()
{
    const Table::CRow* const row = SelectedRow();
    if (!row)
        return;
    // Record and unit are copied into the lambda, so it does not depend on the row in the table.
    const auto describe = [record = row->record,
                           unit = walletModel->getOptionsModel()->getDisplayUnit()](const CWallet& wallet) {
        return TransactionDesc::toHTML(wallet, record, unit, MerchantOf);
    };
    // The text is complete before the dialog opens, and exec returns only when the dialog is
    // closed.
    TransactionDescDialog(walletModel->AskWallet(describe), this).exec();
}

void TransactionView::editLabel()
{
    const Table::CRow* const row = SelectedRow();
    if (!row || row->address.isEmpty())
        return;
    AddressTableModel& addresses = *walletModel->getAddressTableModel();
    // -1 means that the address book does not have the address. The editor then starts a new
    // sending entry with the address filled in; otherwise it loads the row found.
    const int nRow = addresses.lookupAddress(row->address);
    const bool fOwn = addresses.index(nRow, 0).data(AddressTableModel::KindRole) == AddressTableModel::ReceiveTag;
    EditAddressDialog editor(nRow == -1 ? EditAddressDialog::NewSending
                             : fOwn     ? EditAddressDialog::EditReceiving
                                        : EditAddressDialog::EditSending,
                             this);
    editor.setModel(&addresses);
    // The selected row is last used here, before exec lets other events run that may change the
    // list.
    if (nRow == -1)
        editor.setAddress(row->address);
    else
        editor.loadRow(nRow);
    editor.exec();
}

// Takes the text by value, because replace changes it and the menu entry needs its pattern again
// next time. Each "%s" becomes the ID of the selected transaction.
void TransactionView::openThirdPartyTxUrl(QString url) const
{
    if (const Table::CRow* const row = SelectedRow())
        QDesktopServices::openUrl(
            QUrl::fromUserInput(url.replace("%s", QString::fromStdString(row->record.getTxID()))));
}

// People add up amounts elsewhere, where a unit or brackets would be in the way.
bool TransactionView::eventFilter(QObject* object, QEvent* event)
{
    const QModelIndex current = transactionTable->currentIndex();
    if (event->type() == QEvent::KeyPress && current.isValid() && current.column() == Table::Amount) {
        const auto* const key = static_cast<const QKeyEvent*>(event);
        // Acts only while the current cell is in the amount column. Returning true keeps the key
        // from the table, whose own copying would otherwise replace this text; other keys and
        // columns go on as usual.
        if (key->key() == Qt::Key_C && key->modifiers() & Qt::ControlModifier) {
            GUIUtil::setClipboard(current.data(Table::FormattedAmountRole).toString());
            return true;
        }
    }
    return QWidget::eventFilter(object, event);
}

// ---- Into a file

void TransactionView::exportClicked()
{
    const QString filename =
        GUIUtil::getSaveFileName(this, tr("Export Transaction History"), {}, tr("Comma separated file (*.csv)"));
    // Covers both a cancelled dialog, which gives an empty name, and a page without a wallet. The
    // wallet is looked at after the dialog, just before it is needed.
    if (filename.isEmpty() || !walletModel)
        return;
    const Table& table = *walletModel->getTransactionTableModel();
    CExport shown{.unit = walletModel->getOptionsModel()->getDisplayUnit(), .fWatchOnly = walletModel->haveWatchOnly()};
    // Counts the rows that pass the filters, so the file has what the list shows, in the same
    // order.
    const int nRows = proxyModel->rowCount();
    shown.rows.reserve(static_cast<size_t>(nRows));
    for (int i = 0; i < nRows; ++i) {
        const auto& [record, address, label] = RowAt(proxyModel->index(i, 0));
        shown.rows.push_back({record.status.countsForBalance, record.involvesWatchOnly, record.time,
                              table.GetTypeText(record.type), label, address, record.GetAmount(), record.hash});
    }
    // Text and file are both made inside AskAndWait; only the copying happens before. The lambda
    // refers to local variables, which is fine as its result is needed here before the function
    // can go on.
    if (AskAndWait([&] { return WriteWholeFile(GUIUtil::qstringToPath(filename), shown.BuildText()); }))
        Q_EMIT message(tr("Exporting Successful"),
                       tr("The transaction history was successfully saved to %1.").arg(filename), MSG_INFORMATION);
    else
        Q_EMIT message(tr("Exporting Failed"),
                       tr("There was an error trying to save the transaction history to %1.").arg(filename), MSG_ERROR);
}
