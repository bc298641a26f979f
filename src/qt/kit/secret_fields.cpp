#include "qt/kit/secret_fields.h"

#include <QLineEdit>

#include <algorithm>

namespace {

// Also for all who share the text's memory.
void Overwrite(const QString& text)
{
    std::fill_n(const_cast<QChar*>(text.constData()), text.size(), QChar(' '));
}

} // namespace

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
    // A new text in the field would leave the old one in memory, and what was drawn of it.
    Overwrite(field.text());
    Overwrite(field.displayText());
    field.setText({}); // nothing is left to undo
}
