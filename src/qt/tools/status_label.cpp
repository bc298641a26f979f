#include "qt/tools/status_label.h"

#include <QStyle>
#include <QVariant>

void ShowStatus(QLabel& label, const char* szStatus, const QString& text)
{
    label.setProperty("status", szStatus);
    label.style()->unpolish(&label); // or the colour stays as it was
    label.style()->polish(&label);
    label.setText(text);
}
