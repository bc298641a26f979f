/*
 * Starts and stops the node on threads of its own, and sees to it that the node has stopped before
 * the program ends, be it through shutdown(), the destructor or exit(). All three lead to Stop,
 * whose order matters: first the start ends, then the worker, and only then is the node shut down.
 */
#include "qt/shell/node_thread.h"

#include "foundation/shutdown.h"
#include "node/shut_down.h"
#include "node/start_up.h"
#include "qt/models/windows_layer.h"
#include "qt/requests/root_certificates.h"

#include <QtDebug>

#include <cstdlib>
#include <memory>
#include <utility>

static MertuneCore* pRunning = nullptr;

MertuneCore::MertuneCore(CMasternodeConfigList masternodes)
{
    // exit() does not run the destructors of objects on the stack, and its handlers take no
    // argument, so FinishAtExit finds the object here.
    pRunning = this;
    getCertStore(); // exit() ends first what came last, and the worker uses the certificates
    std::atexit(FinishAtExit);
    node.masternodeConfig = std::move(masternodes);
    node.layers.push_back(std::make_unique<CWindowsLayer>());
}

MertuneCore::~MertuneCore()
{
    Finish();
    pRunning = nullptr;
}

void MertuneCore::FinishAtExit()
{
    if (pRunning)
        pRunning->Finish();
}

void MertuneCore::Finish()
{
    // After shutdown() that thread does the work, so this waits for it and does not stop the node
    // twice.
    if (stopping.joinable())
        stopping.join();
    else
        Stop();
}

void MertuneCore::initialize()
{
    starting = boost::thread([this] { Q_EMIT initializeResult(StartNode(node)); });
}

void MertuneCore::shutdown()
{
    stopping = boost::thread([this] {
        qDebug("shutdown : Running Shutdown in thread");
        Stop();
        qDebug("shutdown : Shutdown finished");
        Q_EMIT shutdownResult();
    });
}

void MertuneCore::Stop()
{
    RequestShutdown(); // long work ends by it
    if (starting.joinable()) {
        starting.interrupt();
        starting.join();
    }
    worker.Stop(); // its questions use the wallet, which the shut-down frees
    Shutdown(node);
}
