/*
 * Keeps a copy of the wallet's state for the windows and passes their orders to the worker. A
 * timer calls Poll; when the feed has news, the worker gathers it, and TakeNews hands it to the
 * table models, replaces the copy and signals what differs. Orders go through AskAndWait, which
 * returns with the answer, or through WriteSoon, which does not wait. The copy is written in two
 * places, TakeNews and ChangeEncryption, and the getters read it without asking the wallet.
 */
#include "qt/models/wallet_model.h"

#include "commands/context.h"
#include "commands/node_wallet.h"
#include "foundation/log.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "masternode/sporks.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"
#include "qt/models/recent_requests_table_model.h"
#include "qt/models/transaction_table_model.h"
#include "qt/models/wallet_model_transaction.h"
#include "qt/requests/payment_request.h"
#include "qt/requests/request_checks.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_ledger.h"

#include <QElapsedTimer>
#include <QFile>
#include <QScopedValueRollback>
#include <QSet>

#include <algorithm>
#include <stdexcept>

namespace {

// The bounds of the pause between two polls: at most five a second, and about one a second when
// gathering takes long.
constexpr qint64 kMinPollMillis = 200;
constexpr qint64 kMaxPollMillis = 1'000;

// One flag per thread: it is set on the worker while a wallet is being encrypted, and a notice
// given in another thread finds its own flag still false.
thread_local bool fTakesNotices = false;

// Empty when he sent none.
PaymentRequestPlus ReadRequest(const SendCoinsRecipient& recipient)
{
    PaymentRequestPlus request;
    if (!recipient.paymentRequest.empty())
        request.parse(QByteArray::fromStdString(recipient.paymentRequest));
    return request;
}

// Turns what the page holds into plain values before the worker gets it. Without coinControl the
// order keeps its default control, and with no recipients it keeps the default type and fQuickTX.
CPaymentOrder OrderOf(const QList<SendCoinsRecipient>& recipients, const CCoinSelectionControl* coinControl)
{
    CPaymentOrder order;
    for (const SendCoinsRecipient& recipient : recipients)
        order.payees.push_back({recipient.address.toStdString(), recipient.amount, recipient.label.toStdString(),
                                recipient.message.toStdString(), recipient.paymentRequest,
                                ReadRequest(recipient).getPayTo()});
    if (coinControl)
        order.control = *coinControl;
    if (!recipients.empty()) { // the first one decides for all
        // The number is cast as it stands, so the values behind inputType must match those of
        // OutputSelectionType.
        order.type = static_cast<OutputSelectionType>(recipients[0].inputType);
        order.fQuickTX = recipients[0].useQuickTX;
    }
    return order;
}

std::shared_ptr<CPreparedPayment> NewPayment(CWallet& wallet)
{
    // The last owner may let go in the windows' thread, so the deleter does not destroy the
    // payment itself. It moves it into a question for the worker that does nothing but own it. The
    // context is qApp and not a model, because a payment may outlive the model that made it.
    const auto dieOnTheWorker = [](CPreparedPayment* payment) {
        Ask(qApp, [owned = std::unique_ptr<CPreparedPayment>(payment)] {}, [] {});
    };
    return {new CPreparedPayment(wallet), dieOnTheWorker};
}

QByteArray NetworkFormOf(const CTransaction& tx)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << tx;
    // This constructor of QByteArray copies the bytes, so the result does not depend on the
    // stream, which ends here.
    return {reinterpret_cast<const char*>(stream.data()), static_cast<int>(stream.size())};
}

} // namespace

// Members are set up in the order of their declaration: transactionTableModel needs
// addressTableModel and optionsModel, which come before it. The models that get *this are built
// before feed and state exist, so their constructors must not use either.
WalletModel::WalletModel(CCommandContext& nodeIn, OptionsModel* optionsModelIn, QObject* parent)
    : QObject(parent),
      node(nodeIn),
      wallet(nodeIn.wallet.GetNodeWallet()->wallet),
      optionsModel(optionsModelIn),
      addressTableModel(new AddressTableModel(*this)),
      transactionTableModel(new TransactionTableModel(*addressTableModel, *optionsModel, this)),
      recentRequestsTableModel(new RecentRequestsTableModel(*this)),
      feed(std::make_shared<CWalletFeed>(wallet))
{
    // A negative threshold becomes 0 before the cast: -1 would otherwise turn into
    // 18446744073709551615.
    connect(optionsModel, &OptionsModel::stakeSplitThresholdChanged, this, [this](int nThreshold) {
        WriteSoon([nThreshold](CWallet& changed) {
            return changed.SetStakeSplitThreshold(static_cast<uint64_t>(std::max(0, nThreshold)));
        });
    });
    connect(&pollTimer, &QTimer::timeout, this, &WalletModel::Poll);
    pollTimer.start(int{kMinPollMillis});
    Poll();
}

WalletModel::~WalletModel() = default;

// ---- What the wallet tells

void WalletModel::Poll()
{
    // Progress is fetched even while a question is out, so it moves on during a long Gather.
    // fAsked only holds back a second question.
    for (const CWorkProgress& progress : feed->TakeProgress())
        Q_EMIT showProgress(QString::fromStdString(progress.strTitle), progress.nPercent);
    if (!fAsked && feed->HasNews())
        AskForNews();
}

void WalletModel::AskForNews()
{
    fAsked = true;
    // Measures from question to answer, the wait for the worker included. 50 ms make the next
    // interval 500 ms; 5 ms would make 50 and are raised to 200, and 300 ms would make 3,000 and
    // are cut to 1,000.
    QElapsedTimer timer;
    timer.start();
    // The question holds its own share of the feed, so the feed lasts until the worker is done
    // with it, even if the model goes first.
    Ask(
        this, [shared = feed] { return shared->Gather(); },
        [this, timer](const CWalletUpdate& update) {
            // Cleared before TakeNews, whose signals may lead to another Poll. Such a Poll may ask
            // again by itself, which is why fAsked is looked at once more before the rest is asked
            // for.
            fAsked = false;
            // The chain stands still meanwhile: it should not do so for more than a tenth of the time.
            pollTimer.setInterval(static_cast<int>(std::clamp(timer.elapsed() * 10, kMinPollMillis, kMaxPollMillis)));
            TakeNews(update);
            if (update.fMore && !fAsked)
                AskForNews();
        });
}

void WalletModel::TakeNews(const CWalletUpdate& update)
{
    // The address book goes first, because the transaction table is built on the address table:
    // labels refreshed before this would still be the old ones. Removed addresses count as
    // relabelled, too.
    addressTableModel->Update(update.addresses, update.removedAddresses);
    QSet<QString> relabelled;
    for (const AddressBookRow& row : update.addresses)
        relabelled.insert(QString::fromStdString(row.address));
    for (const std::string& strAddress : update.removedAddresses)
        relabelled.insert(QString::fromStdString(strAddress));
    if (!relabelled.empty())
        transactionTableModel->UpdateLabels(relabelled);
    transactionTableModel->Update(update);
    optionsModel->TakeStakeSplitThreshold(update.state.nStakeSplitThreshold);

    // The whole copy is replaced before the first signal, so a slot that calls a getter finds the
    // new state, whichever signal it listens to.
    const CWalletState before = std::exchange(state, update.state);
    if (before.encryption != state.encryption)
        Q_EMIT encryptionStatusChanged(state.encryption);
    if (before.balances != state.balances)
        Q_EMIT balanceChanged(state.balances);
    if (before.fHaveWatchOnly != state.fHaveWatchOnly)
        Q_EMIT notifyWatchonlyChanged(state.fHaveWatchOnly);
    if (before.fHaveMultiSig != state.fHaveMultiSig)
        Q_EMIT notifyMultiSigChanged(state.fHaveMultiSig);
    Q_EMIT updated();
}

bool WalletModel::validateAddress(const QString& address)
{
    return CEncodedAddress(address.toStdString()).IsValid();
}

bool WalletModel::isDust(const QString& address, CAmount amount) const
{
    // The output is built as a payment would have it, since the limit for dust depends on the
    // output's size and not on the amount alone.
    const CTxDestination destination = CEncodedAddress(address.toStdString()).GetDestination();
    return getRelayPolicy().IsDust(CTxOut(amount, BuildScriptForDestination(destination)));
}

const CTxMemPool& WalletModel::getMemPool() const
{
    return node.chain.mempool;
}

const CRelayPolicy& WalletModel::getRelayPolicy() const
{
    return node.chain.settings.relayPolicy;
}

// ---- Passphrases

// The copy is right as soon as the order is carried out.
template<typename Change>
bool WalletModel::ChangeEncryption(Change change)
{
    CNodeWallet& nodeWallet = *node.wallet.GetNodeWallet();
    // The change and the look at its outcome are one question, so no other order of the worker
    // comes between them.
    const auto [fDone, encryption] = AskAndWait([&] {
        const bool fChanged = change(nodeWallet);
        return std::pair(fChanged, GetEncryption(wallet));
    });
    // The signal depends on the copy and not on fDone: a failed change still reports a state that
    // differs from the last known one. As the copy is right already, the next TakeNews does not
    // signal the same change again.
    if (std::exchange(state.encryption, encryption) != encryption)
        Q_EMIT encryptionStatusChanged(encryption);
    return fDone;
}

std::optional<QStringList> WalletModel::setWalletEncrypted(const SecureString& strPassphrase)
{
    QStringList warnings;
    const bool fDone = ChangeEncryption([&](CNodeWallet& nodeWallet) {
        // Set inside the question, because the flag belongs to the thread that runs it. The
        // rollback resets it on each way out, exceptions included.
        const QScopedValueRollback taking(fTakesNotices, true);
        const auto take = [&warnings](const std::string& strText, const std::string&, uint32_t) {
            if (fTakesNotices)
                warnings << QString::fromStdString(strText);
            return false;
        };
        // In front: the last answer counts.
        const boost::signals2::scoped_connection connection =
            nodeUISignals.ShowMessageBox.connect(take, boost::signals2::at_front);
        return nodeWallet.wallet.EncryptWallet(strPassphrase);
    });
    // An empty list means encrypted without a warning; nullopt means that it failed, and the
    // warnings are then dropped.
    return fDone ? std::optional(warnings) : std::nullopt;
}

bool WalletModel::TakesNotices()
{
    return fTakesNotices;
}

bool WalletModel::lockWallet()
{
    // The answer is whether the wallet is locked afterwards, not whether Lock was called.
    return ChangeEncryption([](CNodeWallet& nodeWallet) {
        nodeWallet.Lock();
        return nodeWallet.wallet.IsLocked();
    });
}

bool WalletModel::unlockWallet(const SecureString& strPassphrase, bool fStakingOnly)
{
    return ChangeEncryption([&](CNodeWallet& nodeWallet) {
        // Only a wrong passphrase counts as failure; each other result is reported as success.
        return nodeWallet.Unlock(strPassphrase, fStakingOnly, 0) != CNodeWallet::UnlockResult::WrongPassphrase;
    });
}

bool WalletModel::changePassphrase(const SecureString& strOld, const SecureString& strNew)
{
    QString strWarning;
    const bool fChanged = ChangeEncryption([&](CNodeWallet& nodeWallet) {
        try {
            return nodeWallet.ChangePassphrase(strOld, strNew);
        } catch (const std::runtime_error& error) { // it is changed, but who knows for how long
            // Caught on the worker and kept as text, so that the message is shown after the wait,
            // by the thread that gave the order. The change still counts as done.
            strWarning = QString::fromStdString(error.what());
            return true;
        }
    });
    if (!strWarning.isEmpty())
        ShowError(tr("Wallet"), strWarning);
    return fChanged;
}

bool WalletModel::requestUnlock(PassphraseContext context)
{
    // Who may only stake must not sign: the whole passphrase is asked for.
    ChangeEncryption([](CNodeWallet& nodeWallet) {
        // Even when there is nothing to lock, the call brings the copy up to date, so the test
        // below does not rely on the last poll.
        if (nodeWallet.wallet.IsOpenForStakingOnly())
            nodeWallet.Lock();
        return true;
    });
    if (getEncryptionStatus() == EncryptionStatus::Locked)
        Q_EMIT requireUnlock(context);
    // Read right after the signal, so the user's answer must already have passed through
    // unlockWallet, which updates the copy. A wallet that was neither locked nor open for staking
    // only gets here without a question and yields true.
    return getEncryptionStatus() != EncryptionStatus::Locked && !isStakingOnlyUnlocked();
}

bool WalletModel::backupWallet(const QString& filename)
{
    return AskWallet([strPath = QFile::encodeName(filename).toStdString()](const CWallet& saved) {
        std::string strReason;
        return BackupWalletFile(saved, strPath, strReason) || ReportError("The backup failed: %s", strReason);
    });
}

// ---- Paying

// Payment requests stay on the page for as long as the user likes.
bool WalletModel::IsTooLate(const WalletModelTransaction& transaction)
{
    // The first expired request ends the search, so the user sees one message however many are too
    // late.
    for (const SendCoinsRecipient& recipient : transaction.recipients)
        if (const std::optional<CRequestRefusal> refusal = CheckExpiry(ReadRequest(recipient))) {
            ShowError(refusal->title, refusal->text);
            return true;
        }
    return false;
}

WalletModel::SendCoinsReturn WalletModel::prepareTransaction(WalletModelTransaction& transaction,
                                                             const CCoinSelectionControl* coinControl)
{
    if (IsTooLate(transaction))
        return {StatusCode::PaymentRequestExpired};
    const CPaymentOrder order = OrderOf(transaction.recipients, coinControl);
    // Each attempt gets a fresh payment, and this model's hold on an earlier one ends here. The
    // worker fills it through a reference, which works because AskAndWait does not return before
    // the worker is done.
    transaction.payment = NewPayment(wallet);
    const CPaymentResult result = AskAndWait([&] {
        const int64_t nLimit = node.masternodes ? node.masternodes->sporks.GetSporkValue(SPORK_5_MAX_VALUE) : 0;
        return PreparePayment(wallet, order, nLimit, *transaction.payment);
    });
    // A negative limit means that the limit was not the trouble. From 0 upwards its number goes
    // into the text in place of strReason, while the status stays as the worker gave it.
    if (result.nQuickTXLimit >= 0)
        return {result.status, tr("QuickTX doesn't support sending values that high yet. Transactions are currently "
                                  "limited to %1 VRX.")
                                   .arg(result.nQuickTXLimit)};
    return {result.status, QString::fromStdString(result.strReason)};
}

WalletModel::SendCoinsReturn WalletModel::sendCoins(WalletModelTransaction& transaction)
{
    if (IsTooLate(transaction))
        return {StatusCode::PaymentRequestExpired};
    // No coin control is needed, as the coins were settled when the payment was prepared.
    // prepareTransaction must have run before, since the payment is dereferenced here.
    const CPaymentOrder order = OrderOf(transaction.recipients, nullptr);
    const CPaymentResult result = AskAndWait([&] { return SendPayment(wallet, order, *transaction.payment); });
    if (result.status != StatusCode::OK)
        return {result.status, QString::fromStdString(result.strReason)};
    const QByteArray bytes = NetworkFormOf(transaction.payment->tx);
    for (const SendCoinsRecipient& recipient : transaction.recipients)
        Q_EMIT coinsSent(recipient, bytes);
    Poll(); // the payment is in the list at once
    return {};
}

CAmount WalletModel::getBalance(const CCoinSelectionControl& coinControl)
{
    return AskWallet([&](const CWallet& asked) { return GetSpendableBalance(asked, &coinControl); });
}

// ---- Coins

std::map<QString, std::vector<CWalletCoin>> WalletModel::listCoins()
{
    std::map<QString, std::vector<CWalletCoin>> coins;
    // The answer is a temporary that lives until the loop ends and belongs to nobody else, so its
    // lists can be moved out instead of copied.
    for (auto& [strAddress, list] : AskWallet([](const CWallet& asked) { return ListCoins(asked); }))
        coins.emplace(QString::fromStdString(strAddress), std::move(list));
    return coins;
}

std::vector<CWalletCoin> WalletModel::getOutputs(const std::vector<COutPoint>& outs)
{
    return AskWallet([&](const CWallet& asked) { return FindCoins(asked, outs); });
}

bool WalletModel::isSpent(const COutPoint& out)
{
    return AskWallet([&](const CWallet& asked) {
        LOCK(cs_main);
        LOCK(asked.cs_wallet);
        return asked.ledger.IsSpent(out.hash, out.n);
    });
}

bool WalletModel::isCoinLocked(const COutPoint& out)
{
    return AskWallet([&](const CWallet& asked) {
        LOCK(asked.cs_wallet);
        return asked.ledger.IsLockedCoin(out);
    });
}

void WalletModel::lockCoin(const COutPoint& out)
{
    ChangeLocks({out}, {});
}

bool WalletModel::unlockCoin(const COutPoint& out)
{
    // Tells whether the coin is unlocked afterwards, so a coin that was not locked to begin with
    // also yields true.
    return !ChangeLocks({}, {out}).contains(out);
}

std::set<COutPoint> WalletModel::ChangeLocks(const std::vector<COutPoint>& lock, const std::vector<COutPoint>& unlock)
{
    // The changes and the list are made under one hold of cs_wallet, so the result shows no
    // half-done state. A coin in both arguments is locked first and then unlocked.
    std::set<COutPoint> locked = AskWallet([&](CWallet& changed) {
        LOCK(changed.cs_wallet);
        for (const COutPoint& out : lock)
            changed.LockCoin(out);
        for (const COutPoint& out : unlock)
            changed.UnlockCoin(out);
        return changed.ledger.ListLockedCoins();
    });
    Poll(); // the balances follow at once
    return locked;
}

std::vector<COutPoint> WalletModel::listLockedOutpoints()
{
    return AskWallet([](const CWallet& asked) {
        LOCK(asked.cs_wallet);
        // Copied while the lock is held. The two iterators come from separate calls, so
        // ListLockedCoins has to give out a reference to one and the same set.
        return std::vector<COutPoint>(asked.ledger.ListLockedCoins().begin(), asked.ledger.ListLockedCoins().end());
    });
}

bool WalletModel::isMine(const QString& address)
{
    return AskWallet([strAddress = address.toStdString()](const CWallet& asked) {
        return IsMine(asked, CEncodedAddress(strAddress).GetDestination()) != OWN_NONE;
    });
}

bool WalletModel::getPubKey(const CKeyID& id, CPubKey& pubkey)
{
    return AskWallet([&](const CWallet& asked) { return asked.FindPubKey(id, pubkey); });
}

// ---- Changes

bool WalletModel::WriteNow(const Write& write)
{
    const bool fWritten = AskWallet(write);
    if (!fWritten)
        TellOfFailedWrite();
    return fWritten;
}

void WalletModel::WriteSoon(Write write, std::function<void()> done)
{
    // The question holds the wallet and the write but not the model, so it can run without
    // touching the model. done is called only after the change is stored; otherwise the user is
    // told.
    Ask(
        this, [&changed = wallet, write = std::move(write)] { return write(changed); },
        [this, done = std::move(done)](bool fWritten) {
            if (fWritten)
                done();
            else
                TellOfFailedWrite();
        });
}

void WalletModel::TellOfFailedWrite()
{
    ShowError(tr("Wallet"), tr("The change could not be stored in the wallet: the disk may be full."));
}

void WalletModel::ShowError(const QString& title, const QString& text)
{
    Q_EMIT message(title, text, MSG_ERROR);
}
