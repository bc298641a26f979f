/*
 * Feeds made-up wallet updates to the transaction table and checks what it then holds and
 * announces. Random additions, changes and removals are compared, through the sorting proxy, with
 * a plain map after each round; a big update has its notices counted. An id gives both hash and
 * time, so a higher id is a newer transaction.
 */
#include "qt/models/models_for_tests.h"
#include "qt/models/transaction_table_model.h"

#include <QAbstractItemModelTester>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>

namespace {

struct TransactionTable : testing::Test, CTestModels
{
    static CWalletUpdate::CTransactionRows Transaction(uint64_t id, int nRows, CAmount nAmount)
    {
        CWalletUpdate::CTransactionRows transaction{uint256(id), {}, true};
        for (int i = 0; i < nRows; ++i) {
            TransactionRecord& row = transaction.rows.emplace_back();
            row.hash = transaction.hash;
            row.time = static_cast<int64_t>(id);
            row.credit = nAmount;
            row.idx = row.status.sortKey.idx = i;
        }
        return transaction;
    }

    TransactionTableModel table{*model->getAddressTableModel(), *options, nullptr};
};

} // namespace

TEST_F(TransactionTable, FindsItsRowsAgainWhateverComesAndGoes)
{
    const QAbstractItemModelTester tester(&table, QAbstractItemModelTester::FailureReportingMode::Warning);
    TransactionOrder order;
    order.setSourceModel(&table);
    order.sort(TransactionTableModel::Date, Qt::DescendingOrder);
    std::mt19937 random(1);
    std::map<uint64_t, std::pair<int, CAmount>> expected; // rows and amount, by id
    for (int nRound = 0; nRound < 50; ++nRound) {
        CWalletUpdate update;
        std::map<uint64_t, std::pair<int, CAmount>> changes;
        // Zero rows, one draw in four, take a transaction out or name one that the table never
        // had. An id drawn twice keeps the later values, so an update holds it once at most.
        for (size_t n = random() % 20; n > 0; --n)
            changes[random() % 100 + 1] = {random() % 4, nRound};
        for (const auto& [id, rows] : changes) {
            update.transactions.push_back(Transaction(id, rows.first, rows.second));
            expected[id] = rows;
        }
        std::shuffle(update.transactions.begin(), update.transactions.end(), random);
        table.Update(update);

        int row = 0;
        // The newest id comes first, and within it the last row: descending order turns round the
        // rows of equal date as well. An id with 3 rows gives 2, 1, 0.
        for (auto it = expected.rbegin(); it != expected.rend(); ++it)
            for (int i = it->second.first - 1; i >= 0; --i, ++row) {
                ASSERT_LT(row, order.rowCount());
                const TransactionRecord& shown = table.GetRow(order.mapToSource(order.index(row, 0)).row()).record;
                ASSERT_EQ(std::tuple(shown.hash, shown.idx, shown.credit),
                          std::tuple(uint256(it->first), i, it->second.second));
            }
        ASSERT_EQ(row, order.rowCount());
    }
}

TEST_F(TransactionTable, GivesTenNoticesAtMostAndTheNewestLast)
{
    std::vector<int64_t> told;
    QObject::connect(&table, &TransactionTableModel::transactionArrived,
                     [&](int row) { told.push_back(table.GetRow(row).record.time); });
    CWalletUpdate update;
    for (uint64_t id = 30; id > 0; --id) // the newest first
        update.transactions.push_back(Transaction(id, 2, 1));
    table.Update(update);
    // The same again, still marked as arrived, must give no further notice: the count stays at 10,
    // though 30 transactions with 2 rows each came twice.
    table.Update(update);
    ASSERT_EQ(told.size(), 10U);
    EXPECT_TRUE(std::ranges::is_sorted(told));
    EXPECT_EQ(told.back(), 30);
}
