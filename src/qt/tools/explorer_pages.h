#pragma once

#include <QString>
#include <QStringList>

#include <atomic>

class CChainState;

// The page for a height of the chain, the hash of a block, the id of a transaction, or an address, tried in this order.
// Every link on it is such a text again.
//
// It is rich text in portions, each whole by itself, so that a window can show one after the other. Empty when the text
// names nothing. Reads the disk, maybe thousands of times, and takes cs_main for moments: this is for the worker. Once
// `fUnwanted`, it comes to its end soon, with whatever page.
QStringList explorerPage(const CChainState& chain, const QString& query, const std::atomic<bool>& fUnwanted);
