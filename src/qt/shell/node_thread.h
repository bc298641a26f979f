#pragma once

#include "masternode/masternode_config.h"
#include "node/node_context.h"
#include "qt/models/worker.h"

#include <QObject>
#include <boost/thread/thread.hpp>

// The node, and the worker that asks it. It starts and stops on threads of its own, as that may take long.
class MertuneCore : public QObject
{
    Q_OBJECT

public:
    explicit MertuneCore(CMasternodeConfigList masternodes);
    // Waits until the node has stopped. So does exit(), which Qt calls when the display has gone.
    ~MertuneCore() override;

    CNodeContext& GetNode() { return node; } // for the models, between a good start and the shut-down

    // Both return at once, and a signal tells when it is done. After the shut-down nobody asks the worker any more; it
    // interrupts a start.
    void initialize();
    void shutdown();

Q_SIGNALS:
    void initializeResult(bool fRuns);
    void shutdownResult();

private:
    static void FinishAtExit();
    void Finish();
    void Stop();

    CNodeContext node;
    CWorker worker;
    boost::thread starting;
    boost::thread stopping;
};
