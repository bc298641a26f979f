#pragma once

#include <QString>
#include <QStringList>

// The arguments for starting the program anew, so that it mends something: those that it was given, without an earlier
// switch of this kind, and without payment links and files, which have had their turn. `left` is what Qt has left of
// them: there, only links and files begin without a dash.
QStringList MakeRestartArguments(QStringList given, const QStringList& left, const QString& repairSwitch);
