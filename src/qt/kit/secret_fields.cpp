#include "qt/kit/secret_fields.h"

#include <QLineEdit>

#include <algorithm>

SecureString GUIUtil::ReadSecret(const QLineEdit& field)
{
    QByteArray utf8 = field.text().toUtf8();
    const size_t nSize = static_cast<size_t>(utf8.size());
    SecureString strSecret(std::string_view(utf8.constData(), nSize));
    CleanseMemory(utf8.data(), nSize);
    return strSecret;
}

void GUIUtil::WipeSecret(QLineEdit& field)
{
    {
        // It shares the field's memory. A new text in the field would leave the old one there.
        const QString text = field.text();
        std::fill_n(const_cast<QChar*>(text.constData()), text.size(), QChar(' '));
    }
    field.clear();
}
