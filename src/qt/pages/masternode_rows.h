#pragma once

#include <QString>
#include <QStringList>

#include <cstdint>
#include <vector>

class QTableWidget;
struct CMasternodeContext;

// A masternode in a table.
struct CMasternodeRow
{
    QString key;       // by which it is known again
    QStringList cells; // address, protocol, status, active, last seen, the collateral's address; before them maybe more
    int64_t nActive = 0; // seconds
};

// Both are for the worker.

// The masternodes of "masternode.conf", by their aliases, which stand in the first column. Those that the network does
// not know are "MISSING".
std::vector<CMasternodeRow> ListOwnMasternodes(const CMasternodeContext& masternodes);
// All that have this text in their row, with a blank between two cells.
std::vector<CMasternodeRow> ListAllMasternodes(const CMasternodeContext& masternodes, const QString& filter);

// In the place of what the table shows. Rows that stay keep their selection, and the reader his place.
void ShowMasternodes(QTableWidget& table, const std::vector<CMasternodeRow>& rows);
