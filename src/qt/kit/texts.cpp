#include "qt/kit/texts.h"

#include <QLocale>
#include <QObject>
#include <QRegularExpression>
#include <QStringList>

QString GUIUtil::HtmlEscape(const QString& text, bool multiLine)
{
    static const QRegularExpression turns("[\\x{202a}-\\x{202e}\\x{2066}-\\x{2069}]");
    QString escaped = text.toHtmlEscaped().remove(turns);
    escaped.replace(' ', "&nbsp;");
    if (multiLine)
        escaped.replace('\n', "<br>\n");
    return escaped;
}

QString GUIUtil::HtmlEscape(const std::string& text, bool multiLine)
{
    return HtmlEscape(QString::fromStdString(text), multiLine);
}

QString GUIUtil::ShortText(const QString& text, int maxLength)
{
    constexpr int kMaxLines = 25;
    if (text.size() > maxLength && text[maxLength].isLowSurrogate())
        --maxLength; // half a character is none
    const QString beginning = text.left(maxLength).section('\n', 0, kMaxLines - 1);
    return beginning.size() < text.size() ? beginning + "..." : text;
}

QString GUIUtil::dateTimeStr(const QDateTime& dateTime)
{
    return QLocale::system().toString(dateTime.date(), QLocale::ShortFormat) + ' ' + dateTime.toString("hh:mm");
}

QString GUIUtil::dateTimeStr(qint64 nSeconds)
{
    return dateTimeStr(QDateTime::fromSecsSinceEpoch(nSeconds));
}

QString GUIUtil::formatDurationStr(int nSeconds)
{
    const int nDays = nSeconds / 86400;
    const int nHours = nSeconds % 86400 / 3600;
    const int nMinutes = nSeconds % 3600 / 60;
    QStringList parts;
    if (nDays != 0)
        parts << QObject::tr("%1 d").arg(nDays);
    if (nHours != 0)
        parts << QObject::tr("%1 h").arg(nHours);
    if (nMinutes != 0)
        parts << QObject::tr("%1 m").arg(nMinutes);
    if (nSeconds % 60 != 0 || parts.isEmpty())
        parts << QObject::tr("%1 s").arg(nSeconds % 60);
    return parts.join(' ');
}

QString GUIUtil::formatServicesStr(uint64_t nServices)
{
    QStringList names;
    for (unsigned nBit = 1; nBit < 256; nBit <<= 1) {
        if (!(nServices & nBit))
            continue;
        switch (nBit) {
        case 1:
            names << QObject::tr("NETWORK");
            break;
        case 4:
        case 16:
            names << QObject::tr("BLOOM");
            break;
        default:
            names << QString("%1[%2]").arg(QObject::tr("UNKNOWN")).arg(nBit);
        }
    }
    return names.isEmpty() ? QObject::tr("None") : names.join(" & ");
}

QString GUIUtil::formatPingTime(double dSeconds)
{
    return dSeconds == 0 ? QObject::tr("N/A") : QObject::tr("%1 ms").arg(static_cast<int>(dSeconds * 1000));
}
