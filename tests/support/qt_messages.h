#pragma once

#include <QString>

#include <string>
#include <utility>

// Warnings are expected while it lives, and stand here in place of failing the test.
class CExpectedWarnings
{
public:
    CExpectedWarnings() : before(qInstallMessageHandler(Take)) {}
    ~CExpectedWarnings() { qInstallMessageHandler(before); }
    CExpectedWarnings(const CExpectedWarnings&) = delete;
    CExpectedWarnings& operator=(const CExpectedWarnings&) = delete;

    // What has come since the last call.
    static std::string Read() { return std::exchange(strRead, {}); }

private:
    static void Take(QtMsgType type, const QMessageLogContext&, const QString& text)
    {
        if (type == QtWarningMsg)
            strRead += text.toStdString() + '\n';
    }

    static inline std::string strRead;
    const QtMessageHandler before;
};
