/*
 * Turns a typed line into a command, runs it and sends the outcome back as a reply signal. A
 * request splits the line into words, stops at a warning the first time it is due, converts the
 * parameters and hands them to RunOwnRpcCommand. The callback given there formats the result or
 * error and emits it through CallInWindows, while whatever fails before that is emitted straight
 * from the request.
 */
#include "qt/tools/rpc_executor.h"

#include "qt/models/worker.h"
#include "qt/tools/console_words.h"
#include "rpc/json_rpc.h"
#include "rpc/own_commands.h"
#include "rpc/param_conversion.h"

#include <QPointer>

#include <exception>
#include <map>
#include <utility>
#include <vector>

namespace {

// What people should know of a command before it runs.
const std::map<std::string, const char*> kWarnings{
    {"dumpprivkey", "Warning: This command will print your private key! If someone\n"
                    "gains access to this key you will lose all your coins! Hackers/Scammers\n"
                    "are known to use this method. Be careful!"},
    {"dumpwallet", "Warning: This command will dump your private keys! If someone\n"
                   "gains access to these keys you will lose all your coins! Hackers/Scammers\n"
                   "are known to use this method. Be careful!"},
    {"encryptwallet", "Warning: Varnex will close once the wallet is encrypted, and you will need\n"
                      "a new backup then: earlier ones lack its new keys, and hold the old ones in\n"
                      "the clear. Enter the command again to encrypt the wallet."}};

QString FormatError(const UniValue& error)
{
    // getValStr yields the raw text of a number too, so message "Bad" with code -8 becomes "Bad
    // (code -8)".
    return QString::fromStdString(error["message"].getValStr() + " (code " + error["code"].getValStr() + ")");
}

// As clients get it: long lists are written already, and only get their line breaks when they are read again.
QString FormatResult(const UniValue& result)
{
    UniValue read;
    // A string is shown as it is, since writing it out would add quotes and escapes. If the
    // written text cannot be read again, the result itself is formatted.
    const bool fRead = !result.isStr() && read.read(result.write());
    return QString::fromStdString(FormatRpcResult(fRead ? read : result));
}

} // namespace

void RPCExecutor::request(const QString& command)
{
    const std::string strLine = command.toStdString();
    try {
        Run(strLine);
    } catch (const UniValue& error) {
        // UniValue does not derive from std::exception, so the handler below would miss it.
        Q_EMIT reply(ConsoleOutput::Error, FormatError(error));
    } catch (const std::exception& e) {
        QString reason = e.what();
        if (HideConsoleSecrets(strLine) != strLine)
            reason = reason.section(':', 0, 0); // then comes the parameter, maybe a part of a passphrase
        Q_EMIT reply(ConsoleOutput::Error, "Error: " + reason);
    }
}

void RPCExecutor::Run(const std::string& strLine)
{
    std::vector<std::string> words;
    if (!splitConsoleCommand(words, strLine)) {
        Q_EMIT reply(ConsoleOutput::Error, "Parse error: unbalanced ' or \"");
        return;
    }
    if (words.empty())
        return;
    // A copy, because erasing the first word below changes what a reference would point to.
    const std::string strName = words.front();
    // Asked before the parameters are converted: a first dumpprivkey gets its warning even when
    // the rest of the line is wrong.
    if (needsKeyWarning(strName)) {
        Q_EMIT reply(ConsoleOutput::Error, kWarnings.at(strName));
        return;
    }
    words.erase(words.begin());
    // The callback may run after this object is gone; a QPointer is null by then, where a bare
    // this would dangle.
    RunOwnRpcCommand(strName, ConvertRpcParamValues(strName, words),
                     [self = QPointer<RPCExecutor>(this)](const UniValue& result, const UniValue& error) {
                         const auto category = error.isNull() ? ConsoleOutput::Reply : ConsoleOutput::Error;
                         const QString text = error.isNull() ? FormatResult(result) : FormatError(error);
                         CallInWindows(self, [self, category, text] { Q_EMIT self->reply(category, text); });
                     });
}

bool RPCExecutor::needsKeyWarning(const std::string& strName)
{
    // The order matters: insert runs only for names that have a warning, and is true only for a
    // new one. So dumpwallet gives true once and false from then on.
    return kWarnings.contains(strName) && setWarned.insert(strName).second;
}
