#pragma once

#include <QDateTime>
#include <QString>

#include <cstdint>
#include <string>

// Texts that several windows show in the same way.
namespace GUIUtil {

// For labels that show rich text. Blanks stay as many as they are. With `multiLine`, so do line breaks. Characters that
// turn the direction of what stands behind them, which may be an address, are left out.
QString HtmlEscape(const QString& text, bool multiLine = false);
QString HtmlEscape(const std::string& text, bool multiLine = false);

// The beginning of a text that strangers have written, which may be of any length: what a message box has room for.
QString ShortText(const QString& text, int maxLength = 1'500);

// The date as it is written where the user lives, and the time: "07.02.19 19:51".
QString dateTimeStr(const QDateTime& dateTime);
QString dateTimeStr(qint64 nSeconds);

// "1 d 2 h 5 s": without the parts that are zero.
QString formatDurationStr(int nSeconds);
// What a peer offers, by the lowest eight bits of its services: "NETWORK & BLOOM".
QString formatServicesStr(uint64_t nServices);
// "45 ms"; "N/A" for 0, when nothing was measured yet.
QString formatPingTime(double dSeconds);

} // namespace GUIUtil
