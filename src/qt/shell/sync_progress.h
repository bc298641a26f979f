#pragma once

#include "qt/models/client_model.h"

#include <QCoreApplication>
#include <QString>

// How far a node has come, in words and as a bar.
struct SyncProgress
{
    Q_DECLARE_TR_FUNCTIONS(SyncProgress)

public:
    // What the client model tells.
    struct Node
    {
        ClientModel::BlockSourceKind blockSource = ClientModel::BlockSourceKind::None;
        int nBlocks = 0;
        qint64 nSecondsBehind = 0; // below zero when the clock here is slow
        double dVerified = 0;      // from 0 to 1
        bool fChainSynced = false;
        int nSyncAsset = 0; // a MasternodeAsset
        int nSyncAttempt = 0;
    };
    explicit SyncProgress(const Node& node);

    bool fFinished; // nothing is left to do, and no bar is needed
    QString label;  // what it is doing
    QString barFormat;
    int nBarMaximum = 0; // without a bar
    int nBarValue = 0;
    QString toolTip; // rich text
};
