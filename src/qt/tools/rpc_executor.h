#pragma once

#include "qt/tools/console_output.h"

#include <QObject>
#include <QString>

#include <set>
#include <string>

// Runs what a person types into the console, as a command of this program.
class RPCExecutor : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // Returns at once. Commands run one after the other.
    void request(const QString& command);

Q_SIGNALS:
    // One for each request that holds a word.
    void reply(ConsoleOutput::Category category, QString text);

private:
    void Run(const std::string& strLine);
    // Commands that show private keys or end the program run only when they are asked for again.
    bool needsKeyWarning(const std::string& strName);

    std::set<std::string> setWarned; // of these commands
};
