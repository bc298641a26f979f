#pragma once

#include <QLabel>
#include <QString>

// How an order went, in the colours of the style sheet: `szStatus` is "ok", "error" or "".
void ShowStatus(QLabel& label, const char* szStatus, const QString& text);
