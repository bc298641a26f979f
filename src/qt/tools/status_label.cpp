#include "qt/tools/status_label.h"

#include <QStyle>
#include <QVariant>

static void SetColor(QWidget& widget, const char* szStatus)
{
    widget.setProperty("status", szStatus);
    widget.style()->unpolish(&widget); // or the colour stays as it was
    widget.style()->polish(&widget);
}

void ShowStatus(QLabel& label, const char* szStatus, const QString& text)
{
    SetColor(label, szStatus);
    label.setText(text);
}

void ShowStatus(QTextEdit& box, const char* szStatus, const QString& text)
{
    SetColor(box, szStatus);
    // A large transaction is one word, whose end Qt would look for again with each of its lines.
    constexpr int kLongText = 10'000;
    box.setWordWrapMode(text.size() > kLongText ? QTextOption::WrapAnywhere
                                                : QTextOption::WrapAtWordBoundaryOrAnywhere);
    box.setPlainText(text);
}
