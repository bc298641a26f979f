/*
 * Runs a WalletModel and its address, transaction and request tables against a wallet on a test
 * chain, and checks what a user would read, what the wallet has stored and which signals came. The
 * cases share a fixture that holds the tables by reference and collects the messages meant for the
 * user. A typical case changes the wallet or a table, calls Settle and then reads the result.
 * Settle has to come in between, as the model follows the wallet with a delay. Two cases about
 * payment requests build theirs with the free function Request.
 */
#include "foundation/encodings.h"
#include "foundation/ui_signals.h"
#include "qt/models/address_table_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/recent_requests_table_model.h"
#include "qt/models/transaction_table_model.h"
#include "qt/models/wallet_model.h"
#include "qt/models/wallet_model_transaction.h"
#include "script/address.h"
#include "script/script_text.h"
#include "support/full_disk.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_ledger.h"

#include <QAbstractItemModelTester>
#include <QElapsedTimer>
#include <QTest>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <paymentrequest.pb.h>

#include <set>
#include <utility>

namespace {

using testing::ElementsAre;
using StatusCode = WalletModel::StatusCode;
using Encryption = WalletModel::EncryptionStatus;

// CTestModels is a base, so `model` exists before the references below are bound to its tables.
// References cannot be bound anew, so a case that calls Restart asks the model for its tables
// again.
struct WalletModels : testing::Test, CTestModels
{
    WalletModels()
        : addresses(*model->getAddressTableModel()),
          transactions(*model->getTransactionTableModel()),
          requests(*model->getRecentRequestsTableModel())
    {
        // Each tester is a child of the table it watches and is deleted with it. It checks the
        // table at every change and logs a broken rule of Qt's models as a warning. The list names
        // its type because the three pointers have different ones.
        for (QAbstractItemModel* table :
             std::initializer_list<QAbstractItemModel*>{&addresses, &transactions, &requests})
            new QAbstractItemModelTester(table, QAbstractItemModelTester::FailureReportingMode::Warning, table);
        // Stands in for the message box. Without a context object the lambda runs directly in the
        // thread that emits the signal.
        QObject::connect(model.get(), &WalletModel::message,
                         [this](const QString&, const QString& text, unsigned) { messagesShown.push_back(text); });
    }

    // Label, message and payment request keep their defaults, as if only an address and an amount
    // had been typed.
    static SendCoinsRecipient Recipient(const QString& address, CAmount nAmount)
    {
        SendCoinsRecipient recipient;
        recipient.address = address;
        recipient.amount = nAmount;
        return recipient;
    }
    static QString Shown(const QAbstractItemModel& table, int row, int column)
    {
        return table.index(row, column).data().toString();
    }
    // The transaction dies on return, so a try that succeeds gives back what it reserved and does
    // not disturb the next one.
    StatusCode Prepare(const QList<SendCoinsRecipient>& recipients)
    {
        WalletModelTransaction transaction(recipients);
        return model->prepareTransaction(transaction).status;
    }

    // The payment request cases build the shop's script from the same num160(7), so this address
    // and the shop are one destination.
    const QString strOther = QString::fromStdString(CEncodedAddress(CKeyID(num160(7))).ToBase58());
    AddressTableModel& addresses;
    TransactionTableModel& transactions;
    RecentRequestsTableModel& requests;
    std::vector<QString> messagesShown;
};

} // namespace

// Follows one payment of 5 coins from its arrival to the loss of its block: first the row, its
// signal and the balance, then the label, the confirmations and the reorganisation.
TEST_F(WalletModels, ShowAPaymentThatArrives)
{
    std::vector<int> arrived;
    QObject::connect(&transactions, &TransactionTableModel::transactionArrived,
                     [&](int row) { arrived.push_back(row); });
    int nBalanceChanges = 0;
    QObject::connect(model.get(), &WalletModel::balanceChanged, [&] { ++nBalanceChanges; });
    const CTxDestination address = NewAddress();
    SetMockTime(chain->GetTip()->nTime); // the node is up to date
    Give({address}, 5 * UNITS_PER_COIN);
    Settle();
    ASSERT_EQ(transactions.rowCount(), 1);
    // One signal, carrying the number of the new row. A second entry here would mean that the user
    // is told twice of one payment.
    EXPECT_THAT(arrived, ElementsAre(0));
    EXPECT_EQ(nBalanceChanges, 1);
    EXPECT_EQ(model->getBalances().own.available, 5 * UNITS_PER_COIN);
    const QString strAddress = QString::fromStdString(CEncodedAddress(address).ToBase58());
    EXPECT_EQ(Shown(transactions, 0, TransactionTableModel::Type), "Received with");
    EXPECT_EQ(Shown(transactions, 0, TransactionTableModel::ToAddress), " (" + strAddress + ")");
    EXPECT_EQ(Shown(transactions, 0, TransactionTableModel::Amount), "5.00000000");

    // Its label, once it has one.
    ASSERT_TRUE(wallet->SetAddressBookEntry(address, "100% %1", "receive"));
    Settle();
    // The label takes the place of the bracketed address. Its percent signs must survive: were the
    // label put into a text that is formatted again, "%1" would be replaced.
    EXPECT_EQ(Shown(transactions, 0, TransactionTableModel::ToAddress), "100% %1");
    EXPECT_EQ(addresses.labelForAddress(strAddress), "100% %1");

    const QModelIndex status = transactions.index(0, TransactionTableModel::Status);
    EXPECT_EQ(status.data(Qt::ToolTipRole).toString(),
              "Confirming (1 of 6 recommended confirmations)\nReceived with 100% %1 (" + strAddress + ")");
    // The block with the payment counts as the first confirmation, so 20 more make 21.
    Grow(20);
    Settle();
    EXPECT_TRUE(status.data(Qt::ToolTipRole).toString().startsWith("Confirmed (21 confirmations)"));
    // Takes back all 21 blocks, the one with the payment included. The row stays, but its amount
    // is shown in brackets and no longer counts as available.
    Reorganise(21);
    Settle();
    EXPECT_EQ(status.data(TransactionTableModel::StatusRole), int{TransactionStatus::Unconfirmed});
    EXPECT_EQ(Shown(transactions, 0, TransactionTableModel::Amount), "[5.00000000]");
    EXPECT_EQ(model->getBalances().own.available, 0);
}

// Checks that the windows' thread gets its answers from what the model remembers, and that changes
// are accepted at once but reach the wallet later. A call that waited for a lock would hang here,
// as the locks are released only at the end of the inner block.
TEST_F(WalletModels, AnswerWhileOthersHoldTheLocks)
{
    Receive(5 * UNITS_PER_COIN);
    ASSERT_EQ(addresses.addRow(AddressTableModel::SendTag, "Joe", strOther), strOther);
    Settle();
    ASSERT_EQ(addresses.rowCount(), 1);
    {
        const CHeldLocks rescan(*wallet);
        QElapsedTimer timer;
        timer.start();
        EXPECT_EQ(model->getBalances().own.available, 5 * UNITS_PER_COIN);
        EXPECT_EQ(model->getEncryptionStatus(), Encryption::Unencrypted);
        // Asks for the data of every column in all roles up to Qt::UserRole + 14, so that a role
        // that goes to the wallet for its answer is found, too.
        for (const QAbstractItemModel* table :
             {static_cast<QAbstractItemModel*>(&addresses), static_cast<QAbstractItemModel*>(&transactions)})
            for (int nColumn = 0; nColumn < table->columnCount(); ++nColumn)
                for (int nRole = 0; nRole < Qt::UserRole + 15; ++nRole)
                    table->index(0, nColumn).data(nRole);
        // True means only that the change was taken on. The label is still "Joe" at the end of
        // this block and becomes "Jim" after Settle.
        EXPECT_TRUE(addresses.setData(addresses.index(0, AddressTableModel::LabelColumn), "Jim"));
        requests.addNewRequest(Recipient(strOther, 1));
        options->setData(options->index(OptionsModel::StakeSplitThreshold), 7);
        // Runs the event loop, so timers and queued calls get their turn while the locks are held.
        // These 300 ms are part of the 5 seconds allowed below.
        QTest::qWait(300); // the timers go on
        model->Poll();
        EXPECT_LT(timer.elapsed(), 5'000);
        EXPECT_EQ(addresses.labelForAddress(strOther), "Joe");
    }
    Settle();
    EXPECT_EQ(addresses.labelForAddress(strOther), "Jim");
    EXPECT_EQ(requests.rowCount(), 1);
    EXPECT_EQ(wallet->nStakeSplitThreshold, 7U);
    EXPECT_TRUE(messagesShown.empty());
}

// Checks that labels and requests survive a restart, and how requests are numbered. The ids run 1,
// 2, then 8, because a damaged entry already occupies 7.
TEST_F(WalletModels, RememberAddressesAndRequests)
{
    const QString strOwn = addresses.addRow(AddressTableModel::ReceiveTag, "for Jim", {});
    ASSERT_FALSE(strOwn.isEmpty());
    SendCoinsRecipient recipient = Recipient(strOwn, 3 * UNITS_PER_COIN);
    recipient.message = "Grüße";
    requests.addNewRequest(recipient);
    requests.addNewRequest(Recipient(strOwn, 0));
    Settle();
    ASSERT_EQ(requests.rowCount(), 2);
    // The newest request is in row 0, so the second one, with id 2, comes before the first.
    EXPECT_EQ(requests.entry(0).id, 2);
    EXPECT_EQ(Shown(requests, 0, RecentRequestsTableModel::Amount), "(no amount)");

    // One that is damaged neither hides the others nor is written over.
    const CTxDestination own = CEncodedAddress(strOwn.toStdString()).GetDestination();
    {
        // The address book is used under cs_wallet. The block ends before Restart, so that the
        // lock is not held while the models are taken down and built again.
        LOCK(wallet->cs_wallet);
        ASSERT_TRUE(wallet->addressBook.AddDestinationValue(own, "rr7", "damaged"));
    }
    Restart();
    RecentRequestsTableModel& again = *model->getRecentRequestsTableModel();
    ASSERT_EQ(again.rowCount(), 2);
    EXPECT_EQ(Shown(again, 1, RecentRequestsTableModel::Message), "Grüße");
    EXPECT_EQ(model->getAddressTableModel()->labelForAddress(strOwn), "for Jim");
    again.addNewRequest(Recipient(strOwn, 1));
    Settle();
    // The next id is one above the highest key, 7 + 1 = 8, whether or not that entry can be read.
    // Counting from the readable ones would give 3, and a later request would end up on the
    // damaged entry.
    EXPECT_EQ(again.entry(0).id, 8);
    // The rows are now 8, 2 and 1. Two rows from row 2 on would reach past the end, so nothing is
    // removed; two from row 0 on are 8 and 2, which leaves id 1.
    EXPECT_FALSE(again.removeRows(2, 2));
    EXPECT_TRUE(again.removeRows(0, 2));
    EXPECT_EQ(again.entry(0).id, 1);
    Restart();
    EXPECT_EQ(model->getRecentRequestsTableModel()->rowCount(), 1);
    LOCK(wallet->cs_wallet);
    std::string strValue;
    // The damaged entry has outlived two restarts and the removal of its neighbours.
    EXPECT_TRUE(wallet->addressBook.GetDestinationValue(own, "rr7", &strValue));
}

// Goes through what the address table refuses, with the reason that getEditStatus gives
// afterwards, and then what it allows. Own addresses and those of others have different rules:
// only the latter can be changed or removed.
TEST_F(WalletModels, CheckWhatIsTypedIntoTheAddressBook)
{
    const QString strOwn = addresses.addRow(AddressTableModel::ReceiveTag, "mine", {});
    // There was no Settle since strOwn was made, so a search in the rows shown would miss the
    // duplicate.
    EXPECT_EQ(addresses.addRow(AddressTableModel::SendTag, "Joe", strOwn), "") << "before the table shows it";
    EXPECT_EQ(addresses.getEditStatus(), AddressTableModel::EditDuplicateAddress);
    ASSERT_EQ(addresses.addRow(AddressTableModel::SendTag, "Joe", strOther), strOther);
    Settle();
    EXPECT_EQ(addresses.addRow(AddressTableModel::SendTag, "Joe", strOther), "");
    EXPECT_EQ(addresses.getEditStatus(), AddressTableModel::EditDuplicateAddress);
    EXPECT_EQ(addresses.addRow(AddressTableModel::SendTag, "Joe", "nonsense"), "");
    EXPECT_EQ(addresses.getEditStatus(), AddressTableModel::EditInvalidAddress);

    const int nRow = addresses.lookupAddress(strOther);
    // All three keep the label "Joe", so the result depends on the address alone: the same one is
    // no change, an unreadable one is invalid, and one that is already in the book is a duplicate.
    const struct
    {
        QString label, address;
        AddressTableModel::EditResult result;
    } cases[] = {{"Joe", strOther, AddressTableModel::EditNoChange},
                 {"Joe", "nonsense", AddressTableModel::EditInvalidAddress},
                 {"Joe", strOwn, AddressTableModel::EditDuplicateAddress}};
    for (const auto& edit : cases) {
        EXPECT_FALSE(addresses.editRow(nRow, edit.label, edit.address));
        EXPECT_EQ(addresses.getEditStatus(), edit.result) << edit.address.toStdString();
    }
    const QString strNew = QString::fromStdString(CEncodedAddress(CKeyID(num160(8))).ToBase58());
    // A new address for a row moves the entry: the old address is gone from the table and the new
    // one has the label.
    EXPECT_TRUE(addresses.editRow(nRow, "Jim", strNew));
    Settle();
    EXPECT_EQ(addresses.lookupAddress(strOther), -1);
    EXPECT_EQ(addresses.labelForAddress(strNew), "Jim");

    const int nOwnRow = addresses.lookupAddress(strOwn);
    EXPECT_FALSE(addresses.flags(addresses.index(nOwnRow, AddressTableModel::AddressColumn)) & Qt::ItemIsEditable);
    EXPECT_FALSE(addresses.removeRows(nOwnRow, 1)) << "it is needed to see who has paid";
    EXPECT_TRUE(addresses.removeRows(addresses.lookupAddress(strNew), 1));
    Settle();
    EXPECT_EQ(addresses.rowCount(), 1);

    // Must live to the end of the case, as the write happens only during Settle. editRow still
    // returns true; the failure shows as one message, and the old label stays.
    const CFullDisk disk(0);
    EXPECT_TRUE(addresses.editRow(0, "lost", strOwn));
    Settle();
    EXPECT_EQ(messagesShown.size(), 1U) << "the user must hear that nothing was stored";
    EXPECT_EQ(addresses.labelForAddress(strOwn), "mine");
}

// Goes from payments that are refused, each with its own status, to one that is sent. The wallet
// has two coins of 5, so 10 is the balance that the cases below are measured against.
TEST_F(WalletModels, PrepareAndSendPayments)
{
    Give({NewAddress(), NewAddress()}, 5 * UNITS_PER_COIN);
    Grow(6);
    Settle();
    // 11 is more than the balance of 10, while exactly 10 leaves nothing for the fee. The pair of
    // huge amounts would overflow a CAmount if simply added, and a negative sum would look
    // affordable. No recipients at all is no error.
    const struct
    {
        QList<SendCoinsRecipient> recipients;
        StatusCode status;
    } cases[] = {
        {{}, StatusCode::OK},
        {{Recipient("nonsense", 1)}, StatusCode::InvalidAddress},
        {{Recipient(strOther, 0)}, StatusCode::InvalidAmount},
        {{Recipient(strOther, 11 * UNITS_PER_COIN)}, StatusCode::AmountExceedsBalance},
        {{Recipient(strOther, Params().GetMaxMoney()), Recipient(strOther, std::numeric_limits<CAmount>::max())},
         StatusCode::AmountExceedsBalance},
        {{Recipient(strOther, 10 * UNITS_PER_COIN)}, StatusCode::AmountWithFeeExceedsBalance},
        {{Recipient(strOther, UNITS_PER_COIN), Recipient(strOther, UNITS_PER_COIN)}, StatusCode::DuplicateAddress},
    };
    for (const auto& payment : cases)
        EXPECT_EQ(Prepare(payment.recipients), payment.status);
    EXPECT_TRUE(messagesShown.empty());
    // The limit is exact: 5'459 is dust and 5'460 is not.
    EXPECT_TRUE(model->isDust(strOther, 5'459));
    EXPECT_FALSE(model->isDust(strOther, 5'460));

    // Who thinks better of it gives the key for the change back.
    std::set<std::set<CScript>> paid;
    // Prepares the same payment twice without sending it. Both must pay to the same scripts,
    // change included, which makes one set; a change key lost with the first transaction would
    // make two. Sets are compared, so the order of the outputs does not matter.
    for (int i = 0; i < 2; ++i) {
        WalletModelTransaction transaction({Recipient(strOther, UNITS_PER_COIN)});
        ASSERT_EQ(model->prepareTransaction(transaction).status, StatusCode::OK);
        std::set<CScript> scripts;
        for (const CTxOut& txout : transaction.getTransaction()->vout)
            scripts.insert(txout.scriptPubKey);
        paid.insert(scripts);
    }
    EXPECT_EQ(paid.size(), 1U);

    SendCoinsRecipient recipient = Recipient(strOther, 2 * UNITS_PER_COIN);
    recipient.label = "Joe";
    recipient.message = "for the cake";
    std::vector<CTransaction> sent;
    // The signal carries the transaction as bytes. It is read back into a new element of `sent`,
    // so that its hash can be compared with what was relayed and what the wallet holds.
    QObject::connect(model.get(), &WalletModel::coinsSent, [&](const SendCoinsRecipient&, const QByteArray& bytes) {
        CDataStream stream(std::span(reinterpret_cast<const unsigned char*>(bytes.data()), size_t(bytes.size())),
                           STREAM_NETWORK, PROTOCOL_VERSION);
        stream >> sent.emplace_back();
    });
    {
        WalletModelTransaction transaction({recipient});
        ASSERT_EQ(model->prepareTransaction(transaction).status, StatusCode::OK);
        EXPECT_GT(transaction.getTransactionFee(), 0);
        EXPECT_GT(transaction.getTransactionSize(), 100U);
        ASSERT_EQ(model->sendCoins(transaction).status, StatusCode::OK);
        // The same object is sent again on purpose. The refusal must leave no trace: below there
        // is one signal and one relayed hash.
        EXPECT_EQ(model->sendCoins(transaction).status, StatusCode::TransactionCommitFailed) << "paid twice";
    }
    Settle();
    ASSERT_EQ(sent.size(), 1U);
    EXPECT_THAT(walletHooks.relayed, ElementsAre(sent[0].GetHash()));
    EXPECT_EQ(addresses.labelForAddress(strOther), "Joe");
    EXPECT_EQ(Shown(transactions, transactions.rowCount() - 1, TransactionTableModel::ToAddress), "Joe");
    // GetWalletTx returns a pointer into the ledger, so the lock is held while the notes are read.
    LOCK(wallet->cs_wallet);
    EXPECT_THAT(wallet->ledger.GetWalletTx(sent[0].GetHash())->vecOrderNotes,
                ElementsAre(std::pair("Message", "for the cake")));
}

// What nobody has signed, for these scripts.
SendCoinsRecipient Request(const CWallet::Recipients& outputs, int64_t nExpires = 0)
{
    payments::PaymentDetails details;
    details.set_time(1);
    // Zero leaves the field unset, which makes a request that does not expire.
    if (nExpires != 0)
        details.set_expires(static_cast<uint64_t>(nExpires));
    SendCoinsRecipient recipient;
    for (const auto& [script, nAmount] : outputs) {
        payments::Output& output = *details.add_outputs();
        output.set_script(script.data(), script.size());
        // A negative amount wraps around: -20'000 becomes 2^64 - 20'000. The case about refused
        // requests relies on that.
        output.set_amount(static_cast<uint64_t>(nAmount));
        // By default the amount shown is the sum of the outputs. A test that wants the two to
        // differ changes it afterwards.
        recipient.amount += nAmount;
    }
    payments::PaymentRequest request;
    // The details travel as bytes inside the request, so they are serialised first.
    request.set_serialized_payment_details(details.SerializeAsString());
    recipient.paymentRequest = request.SerializeAsString();
    recipient.message = "from the shop";
    recipient.label = "mine";
    return recipient;
}

// Checks that each output of a request is paid with its own script and amount, not merged by
// script, even next to an ordinary payment to the same address.
TEST_F(WalletModels, PayExactlyWhatAPaymentRequestAsksFor)
{
    Receive(10 * UNITS_PER_COIN);
    Settle();
    const CScript shop = BuildScriptForDestination(CKeyID(num160(7)));
    const CScript custom = ParseScriptText("RETURN 0x04 0x00000017"); // an order's number, say
    // Scripts occur twice, and one output has the amount 0. That one is left out of the
    // transaction, while the total is still a valid amount.
    const CWallet::Recipients outputs{{shop, UNITS_PER_COIN}, {custom, 30'000}, {custom, 0}, {shop, 20'000}};
    const SendCoinsRecipient request = Request(outputs);
    // Two typed recipients with one address are refused as duplicates, but here one of the two
    // comes from the request, so both are paid.
    WalletModelTransaction transaction({request, Recipient(strOther, 40'000)});
    ASSERT_EQ(model->prepareTransaction(transaction).status, StatusCode::OK) << "the same address as in the request";
    ASSERT_EQ(model->sendCoins(transaction).status, StatusCode::OK);

    const CWalletTx& wtx = *transaction.getTransaction();
    // A multiset, because the shop's script is paid three times: 1 coin and 20'000 by the request,
    // 40'000 by the typed recipient. With the 30'000 for the custom script and the change that
    // makes five outputs.
    std::multiset<std::pair<std::string, CAmount>> paid;
    for (const CTxOut& txout : wtx.vout)
        if (txout.scriptPubKey == shop || txout.scriptPubKey == custom)
            paid.emplace(HexEncode(txout.scriptPubKey), txout.nValue);
    EXPECT_THAT(paid, testing::UnorderedElementsAre(
                          std::pair(HexEncode(shop), UNITS_PER_COIN), std::pair(HexEncode(custom), CAmount{30'000}),
                          std::pair(HexEncode(shop), CAmount{20'000}), std::pair(HexEncode(shop), CAmount{40'000})));
    EXPECT_EQ(wtx.vout.size(), 5U) << "and the change";
    // The request is stored whole as the one note; its message gets no note of its own.
    EXPECT_THAT(wtx.vecOrderNotes, ElementsAre(std::pair("PaymentRequest", request.paymentRequest)));
    Settle();
    EXPECT_EQ(addresses.labelForAddress(strOther), "") << "the shop's address is not the user's to name";
}

// Covers requests whose amounts do not add up to what the user was shown, and requests that have
// expired.
TEST_F(WalletModels, RefusePaymentRequestsThatAreNotAsTheyLook)
{
    Receive(10 * UNITS_PER_COIN);
    Settle();
    const CScript shop = BuildScriptForDestination(CKeyID(num160(7)));
    EXPECT_EQ(Prepare({Request({{shop, 0}})}), StatusCode::InvalidAmount);
    // The sum is still positive, 1 coin less 20'000, so each output has to be checked and not just
    // the total.
    EXPECT_EQ(Prepare({Request({{shop, UNITS_PER_COIN}, {shop, -20'000}})}), StatusCode::InvalidAmount);
    // One unit too few or too many is enough for a refusal, so what the user agrees to is what the
    // request asks for.
    for (const CAmount nShown : {UNITS_PER_COIN - 1, UNITS_PER_COIN + 1}) {
        SendCoinsRecipient request = Request({{shop, UNITS_PER_COIN}});
        request.amount = nShown;
        EXPECT_EQ(Prepare({request}), StatusCode::InvalidAmount);
    }

    const int64_t nNow = GetTime();
    WalletModelTransaction transaction({Request({{shop, UNITS_PER_COIN}}, nNow)});
    // Stops the clock at the second of expiry. The request is still good at nNow and expired at
    // nNow + 1.
    SetMockTime(nNow);
    EXPECT_EQ(model->prepareTransaction(transaction).status, StatusCode::OK);
    EXPECT_THAT(messagesShown, ElementsAre());
    SetMockTime(nNow + 1);
    // Sending checks the time again, although preparing succeeded. Both refusals below tell the
    // user, hence two messages.
    EXPECT_EQ(model->sendCoins(transaction).status, StatusCode::PaymentRequestExpired) << "the question stayed open";
    EXPECT_EQ(model->prepareTransaction(transaction).status, StatusCode::PaymentRequestExpired);
    EXPECT_THAT(messagesShown, ElementsAre("Payment request has expired.", "Payment request has expired."));
}

// Both entries made here have the right name, but one is not the wallet's own and the other has
// another purpose. Neither may be used, so a new address is made, stored as "refund" and found
// again by the next call with that name.
TEST_F(WalletModels, TakeRefundsOnlyAtTheirOwnAddresses)
{
    const std::string strShop = "Refund from Shop";
    ASSERT_TRUE(wallet->SetAddressBookEntry(CKeyID(num160(7)), strShop, "refund")) << "a link can have planted it";
    ASSERT_TRUE(wallet->SetAddressBookEntry(NewAddress(), strShop, "receive")) << "whose payments are something else";
    const CScript script = GetRefundScript(*wallet, strShop);
    CTxDestination destination;
    ASSERT_TRUE(ExtractScriptDestination(script, destination));
    EXPECT_EQ(IsMine(*wallet, destination), OWN_SPENDABLE);
    EXPECT_EQ(wallet->addressBook.GetName(destination), strShop);
    EXPECT_EQ(wallet->addressBook.GetEntries().at(destination).purpose, "refund");
    EXPECT_EQ(GetRefundScript(*wallet, strShop), script);
    EXPECT_NE(GetRefundScript(*wallet, "Refund from another"), script);
}

// Calls PreparePayment directly to try several limits, then goes through the model, where the
// limit comes from the masternodes.
TEST_F(WalletModels, LockNoMoreAtOnceThanTheNetworkDoes)
{
    Receive(5 * UNITS_PER_COIN);
    Grow(6);
    CPaymentOrder order;
    order.payees = {{strOther.toStdString(), 2 * UNITS_PER_COIN}};
    order.fQuickTX = true;
    // 2 coins are paid out of one coin of 5. A limit of 1 is below the payment; 2 covers the
    // payment but not the change of nearly 3; 5 covers both.
    const struct
    {
        int64_t nLimit;
        StatusCode status;
    } cases[] = {{1, StatusCode::TransactionCreationFailed},
                 {2, StatusCode::TransactionCreationFailed}, // the change counts
                 {5, StatusCode::OK}};
    for (const auto& payment : cases) {
        CPreparedPayment prepared(*wallet);
        const CPaymentResult result = PreparePayment(*wallet, order, payment.nLimit, prepared);
        EXPECT_EQ(result.status, payment.status);
        // The limit is reported only if it was the reason for the refusal; otherwise the field is
        // -1.
        EXPECT_EQ(result.nQuickTXLimit, payment.status == StatusCode::OK ? -1 : payment.nLimit);
    }

    SendCoinsRecipient recipient = Recipient(strOther, 2 * UNITS_PER_COIN);
    recipient.useQuickTX = true;
    WalletModelTransaction transaction({recipient});
    const WalletModel::SendCoinsReturn refused = model->prepareTransaction(transaction);
    EXPECT_EQ(refused.status, StatusCode::TransactionCreationFailed);
    EXPECT_TRUE(refused.reason.contains("limited to 0 VRX")) << "there are no masternodes here";
}

// Walks through locking, unlocking and a change of passphrase, and compares all changes of status
// told on the way. No two neighbours in that list are alike, so a failed try is not announced as a
// change.
TEST_F(WalletModels, KnowWhatIsLocked)
{
    {
        LOCK(wallet->cs_wallet);
        ASSERT_TRUE(wallet->keyPool.TopUpKeyPool());
    }
    std::vector<Encryption> told;
    QObject::connect(model.get(), &WalletModel::encryptionStatusChanged,
                     [&](Encryption status) { told.push_back(status); });
    EXPECT_TRUE(model->requestUnlock(PassphraseContext::UnlockFull)) << "nothing is locked yet";
    ASSERT_TRUE(model->setWalletEncrypted("right"));
    EXPECT_FALSE(model->unlockWallet("wrong", false));
    EXPECT_TRUE(model->unlockWallet("right", true));
    EXPECT_TRUE(model->isStakingOnlyUnlocked());
    // An unlock for staking does not allow payments, and it has a status of its own, so it can be
    // told from other failures.
    EXPECT_EQ(Prepare({Recipient(strOther, 1)}), StatusCode::StakingOnlyUnlocked);

    // Nobody answers; then somebody does.
    EXPECT_FALSE(model->requestUnlock(PassphraseContext::SendCoins));
    // requestUnlock sends the signal and waits for its handlers, so its result says whether one of
    // them has unlocked the wallet. Going from staking only to fully unlocked passes through
    // Locked.
    QObject::connect(model.get(), &WalletModel::requireUnlock, [&](PassphraseContext context) {
        EXPECT_EQ(context, PassphraseContext::SendCoins);
        model->unlockWallet("right", false);
    });
    EXPECT_TRUE(model->requestUnlock(PassphraseContext::SendCoins));
    EXPECT_FALSE(model->changePassphrase("wrong", "new"));
    EXPECT_TRUE(model->changePassphrase("right", "new"));
    EXPECT_TRUE(model->unlockWallet("new", false));
    EXPECT_TRUE(model->lockWallet());
    EXPECT_THAT(told, ElementsAre(Encryption::Locked, Encryption::UnlockedForStakingOnly, Encryption::Locked,
                                  Encryption::Unlocked, Encryption::Locked, Encryption::Unlocked, Encryption::Locked));

    // From elsewhere, as by a command.
    ASSERT_TRUE(wallet->UnlockWithPassphrase("new"));
    // The wallet was unlocked without the model, which learns of it only now.
    Settle();
    EXPECT_EQ(model->getEncryptionStatus(), Encryption::Unlocked);
}

// Pays 1 coin out of 5, so the wallet is left with one coin, the change of 4 less the fee. It is
// listed under the address that first received the money, while strAddress names the one that
// holds it.
TEST_F(WalletModels, ListCoinsByWhereTheyCameFrom)
{
    const CTxDestination address = NewAddress();
    ASSERT_TRUE(wallet->SetAddressBookEntry(address, "", "receive"));
    Give({address}, 5 * UNITS_PER_COIN);
    CAmount nFee = 0;
    std::string strReason;
    ASSERT_TRUE(Pay(UNITS_PER_COIN, nFee, strReason)) << strReason;
    Confirm();
    const auto coins = model->listCoins();
    ASSERT_EQ(coins.size(), 1U);
    EXPECT_EQ(coins.begin()->first.toStdString(), CEncodedAddress(address).ToBase58()) << "the change came from there";
    ASSERT_EQ(coins.begin()->second.size(), 1U);
    const CWalletCoin coin = coins.begin()->second[0];
    EXPECT_EQ(coin.nAmount, 4 * UNITS_PER_COIN - nFee);
    EXPECT_NE(coin.strAddress, CEncodedAddress(address).ToBase58());
    // The second outpoint is unknown to the wallet and is left out without an error.
    EXPECT_THAT(model->getOutputs({coin.out, COutPoint(uint256(1), 0)}), ElementsAre(coin));

    CCoinSelectionControl control;
    // With chosen outputs the balance counts these alone. Once the coin is locked that is 0,
    // though listCoins still has it.
    control.setChosenOutputs = {coin.out};
    EXPECT_EQ(model->getBalance(control), coin.nAmount);
    model->lockCoin(coin.out);
    EXPECT_THAT(model->listLockedOutpoints(), ElementsAre(coin.out));
    EXPECT_EQ(model->getBalance(control), 0);
    EXPECT_EQ(model->listCoins(), coins) << "a locked coin can be unlocked there";
    // An empty question serves as a barrier: the worker answers in order, so what was queued
    // earlier is done, and its answers have arrived, when this returns.
    AskAndWait([] {});
    EXPECT_EQ(model->getBalances().own.locked, coin.nAmount);
    EXPECT_TRUE(model->unlockCoin(coin.out));
    EXPECT_FALSE(model->isCoinLocked(coin.out));
    EXPECT_FALSE(model->isSpent(coin.out));
}

// Opens the backup as a second wallet and scans the chain with it, since a copy that was written
// but cannot be used would be worthless. A path that cannot be written gives false.
TEST_F(WalletModels, MakeBackupsThatOpen)
{
    Receive(5 * UNITS_PER_COIN);
    EXPECT_TRUE(model->backupWallet(QString::fromStdString((path() / "copy.dat").string())));
    const std::shared_ptr<CWallet> copy = Open("copy.dat");
    copy->AddWatchScript(CScript() << OP_1); // so that no block is too old
    copy->RescanFromBlock(chain->chainActive.Genesis(), true);
    EXPECT_EQ(copy->GetBalance(), 5 * UNITS_PER_COIN);
    EXPECT_FALSE(model->backupWallet("/nowhere/copy.dat"));
}
