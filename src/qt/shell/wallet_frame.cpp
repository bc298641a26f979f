/*
 * Keeps one view per wallet name in a stack, together with a notice for when there is none. Orders
 * go either to the view in front or to all views, and the signals of the views are passed on to
 * the main window. The map finds views by name, while the stack knows which one is seen.
 */
#include "qt/shell/wallet_frame.h"

#include "qt/shell/wallet_view.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QStackedWidget>

WalletFrame::WalletFrame(QWidget* parent) : QFrame(parent), walletStack(new QStackedWidget)
{
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(walletStack);
    auto* noWallet = new QLabel(tr("No wallet has been loaded."));
    noWallet->setAlignment(Qt::AlignCenter);
    // As the first widget in the stack it is in front until setCurrentWallet() chooses a view.
    walletStack->addWidget(noWallet);
}

bool WalletFrame::addWallet(const QString& name, const ClientModel& clientModel, WalletModel& walletModel)
{
    if (walletViews.contains(name))
        return false;
    auto* view = new WalletView(clientModel, walletModel);
    // A view that comes later must start with the warning as it was last set for the others.
    view->showOutOfSyncWarning(outOfSync);
    walletStack->addWidget(view);
    walletViews[name] = view;
    connect(view, &WalletView::historyWanted, this, &WalletFrame::historyWanted);
    connect(view, &WalletView::message, this, &WalletFrame::message);
    connect(view, &WalletView::encryptionStatusChanged, this, &WalletFrame::encryptionStatusChanged);
    connect(view, &WalletView::showProgress, this, &WalletFrame::showProgress);
    return true;
}

bool WalletFrame::setCurrentWallet(const QString& name)
{
    const auto found = walletViews.find(name);
    if (found == walletViews.end())
        return false;
    walletStack->setCurrentWidget(found->second);
    // The status is sent anew because listeners may still show that of the wallet seen before.
    found->second->updateEncryptionStatus();
    return true;
}

void WalletFrame::removeAllWallets()
{
    for (const auto& [name, view] : walletViews)
        delete view; // it must not outlive the model
    // Until this line the map holds pointers to deleted views, so nothing may look into it in
    // between.
    walletViews.clear();
}

void WalletFrame::showOutOfSyncWarning(bool fShow)
{
    outOfSync = fShow;
    for (const auto& [name, view] : walletViews)
        view->showOutOfSyncWarning(fShow);
}

void WalletFrame::ShowPage(void (WalletView::*page)())
{
    for (const auto& [name, view] : walletViews)
        (view->*page)();
}

bool WalletFrame::handlePaymentRequest(const SendCoinsRecipient& recipient)
{
    // When the notice is in front, the cast gives null, as it is a plain QLabel. The payment is
    // then not taken, and the caller learns it from the result.
    auto* view = qobject_cast<WalletView*>(walletStack->currentWidget());
    if (view)
        view->handlePaymentRequest(recipient);
    return view != nullptr;
}

void WalletFrame::Order(void (WalletView::*order)())
{
    if (auto* view = qobject_cast<WalletView*>(walletStack->currentWidget()))
        (view->*order)();
}
