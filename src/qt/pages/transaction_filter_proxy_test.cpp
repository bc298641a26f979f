/*
 * Checks the filter's verdict on five fixed rows, with no wallet, table model or view. Each case
 * sets its conditions, asks Accepts about the rows one by one and compares the dates of those let
 * through with the expected list. A row's date is its place in the set, so {1, 5} means the first
 * and the last row.
 */
#include "qt/pages/transaction_filter_proxy.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

using Filter = TransactionFilterProxy;

// Rows that are known by their date.
std::vector<TransactionTableModel::CRow> MakeRows()
{
    using R = TransactionRecord;
    std::vector<TransactionTableModel::CRow> rows;
    // A negative amount goes to debit, any other to credit. The returned record lets a caller
    // change one more field at once; use it before the next add, as the vector may then move its
    // rows.
    const auto add = [&rows](R::Type type, const char* address, const char* label, CAmount nAmount) -> R& {
        R& record = rows.emplace_back(TransactionTableModel::CRow{{}, address, label}).record;
        // The new row is already counted, so the first one gets date 1.
        record.time = static_cast<int64_t>(rows.size());
        record.type = type;
        (nAmount < 0 ? record.debit : record.credit) = nAmount;
        record.status.status = TransactionStatus::Unconfirmed;
        return record;
    };
    add(R::SentToAddress, "XbCdE", "Uncle Joe", -150'000'000);
    add(R::SentToOther, "", "", -1);
    add(R::ReceivedWithAddress, "Xother", "", 50'000'000).involvesWatchOnly = true;
    add(R::PaymentToSelf, "", "", 0).status.status = TransactionStatus::Conflicted;
    add(R::Minted, "Xother", "", 100'000'000).status.status = TransactionStatus::Immature;
    return rows;
}

} // namespace

TEST(TransactionFilter, LeavesWhatMeetsAllConditions)
{
    struct CCase
    {
        const char* what;
        std::function<void(Filter&)> set;
        std::vector<int64_t> expected;
    };
    // In the case of one coin, row 1 has -150'000'000 and still passes, while row 3 with
    // 50'000'000 does not. The mask 0x18 has bits 3 and 4 set, for the two types of sending.
    const std::vector<CCase> cases{
        {"nothing is asked for", [](Filter&) {}, {1, 2, 3, 4, 5}},
        {"the middle of an address", [](Filter& f) { f.setAddressPrefix("BCD"); }, {1}},
        {"the middle of a label", [](Filter& f) { f.setAddressPrefix("lE j"); }, {1}},
        {"nobody's address", [](Filter& f) { f.setAddressPrefix("Jim"); }, {}},
        {"one coin, in or out", [](Filter& f) { f.setMinAmount(100'000'000); }, {1, 5}},
        {"both ends of a range", [](Filter& f) { f.setDateRange(2, 4); }, {2, 3, 4}},
        {"no conflicted ones", [](Filter& f) { f.setShowConflicted(false); }, {1, 2, 3, 5}},
        {"sent", [](Filter& f) { f.setTypeFilter(0x18); }, {1, 2}},
        {"no type", [](Filter& f) { f.setTypeFilter(0); }, {}},
        {"watch-only", [](Filter& f) { f.setWatchOnlyFilter(Filter::WatchOnlyFilter_Yes); }, {3}},
        {"not watch-only", [](Filter& f) { f.setWatchOnlyFilter(Filter::WatchOnlyFilter_No); }, {1, 2, 4, 5}},
        {"two conditions",
         [](Filter& f) {
             // Rows 3 and 5 have this in their address, but only row 5 is of the type asked for
             // next.
             f.setAddressPrefix("other");
             f.setTypeFilter(Filter::TypeBit(TransactionRecord::Minted));
         },
         {5}},
    };
    const std::vector<TransactionTableModel::CRow> rows = MakeRows();
    for (const CCase& test : cases) {
        // A new filter for each case, so that no condition is left from the one before.
        Filter filter;
        test.set(filter);
        std::vector<int64_t> accepted;
        for (const TransactionTableModel::CRow& row : rows)
            if (filter.Accepts(row))
                accepted.push_back(row.record.time);
        EXPECT_EQ(accepted, test.expected) << test.what;
    }
}
