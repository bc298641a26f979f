#pragma once

#include <QLabel>
#include <QString>
#include <QTextEdit>

// How an order went, in the colours of the style sheet: `szStatus` is "ok", "error" or "".
void ShowStatus(QLabel& label, const char* szStatus, const QString& text);
// For long ones. What looks like HTML stands there as it is.
void ShowStatus(QTextEdit& box, const char* szStatus, const QString& text);
