/*
 * Follows one splash from its first message to its deletion, with the messages raised on another
 * thread as the node does. Whether a message has arrived is seen by comparing pictures taken
 * before and after it. At the end the wallet's signal must have no listener left, and a late
 * message must find no splash.
 */
#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"
#include "qt/shell/splash_screen.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <QImage>
#include <QPointer>
#include <QTest>
#include <gtest/gtest.h>

#include <functional>
#include <thread>
#include <utility>

namespace {

void OnNodeThread(const std::function<void()>& act)
{
    // The thread has ended before the events are processed, so what it posted is already in the
    // queue.
    std::thread(act).join();
    QCoreApplication::processEvents();
}

} // namespace

TEST(SplashScreen, ShowsWhatTheNodeAndItsWalletDo)
{
    LoadLook();
    QPointer<SplashScreen> splash = new SplashScreen(*NetworkStyle::forNetwork("regtest"));
    EXPECT_EQ(splash->windowTitle(), "Varnex Core [regtest]");
    splash->show();
    const CTestDataDirectory directory;
    const CTestWalletChain node(directory.path());
    CWallet& wallet = *node.wallet;
    QImage last = splash->grab().toImage();
    const auto changesPicture = [&](const std::function<void()>& act) {
        OnNodeThread(act);
        // exchange returns the former picture and stores the new one in `last`, which the
        // comparison reads by reference afterwards. So each picture is compared with the one just
        // before it.
        return std::exchange(last, splash->grab().toImage()) != last;
    };
    EXPECT_TRUE(changesPicture([] { nodeUISignals.ShowInitMessage("Loading wallet..."); }));
    EXPECT_TRUE(changesPicture([] { nodeUISignals.ProgressChanged("Verifying blocks...", 57); }));
    // Only this connects the splash to the wallet's own signal, which the next line uses.
    nodeUISignals.WalletLoaded(&wallet);
    EXPECT_TRUE(changesPicture([&] { wallet.ShowProgress("Rescanning...", 3); }));

    splash->close();
    EXPECT_TRUE(IsShutdownRequested() && splash->isVisible()) << "the node stops first";
    fShutdownRequested = false;

    splash->slotFinish(nullptr);
    // No event loop runs here to carry out deleteLater(), so the deletion is sent by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(splash);
    EXPECT_TRUE(wallet.ShowProgress.empty()) << "the wallet tells a splash that has gone";
    OnNodeThread([&] { nodeUISignals.ShowInitMessage("Done loading"); });
}
