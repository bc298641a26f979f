#include "qt/kit/payment_link.h"

#include "qt/kit/recipient.h"
#include "qt/kit/units.h"

#include <QPair>
#include <QStringList>
#include <QUrl>
#include <QUrlQuery>

namespace {

const QString kScheme = "varnex";

// What follows a name like "label" or "req-label". False when it is not understood but has to be.
bool ReadParameter(QString name, const QString& value, SendCoinsRecipient& recipient)
{
    const bool fRequired = name.startsWith("req-");
    if (fRequired)
        name.remove(0, 4);
    if (name == "label")
        recipient.label = value;
    else if (name == "message")
        recipient.message = value;
    else if (name == "amount")
        return value.isEmpty() || MertuneUnits::parse(MertuneUnits::VRX, value, &recipient.amount);
    else
        return !fRequired;
    return true;
}

QString EncodeParameter(const QString& name, const QString& value)
{
    return name + '=' + QString::fromLatin1(QUrl::toPercentEncoding(value));
}

} // namespace

QString GUIUtil::formatMertuneURI(const SendCoinsRecipient& recipient)
{
    QStringList parameters;
    if (recipient.amount != 0)
        parameters << "amount=" + MertuneUnits::format(MertuneUnits::VRX, recipient.amount, false,
                                                       MertuneUnits::separatorNever);
    if (!recipient.label.isEmpty())
        parameters << EncodeParameter("label", recipient.label);
    if (!recipient.message.isEmpty())
        parameters << EncodeParameter("message", recipient.message);
    return kScheme + ':' + recipient.address + (parameters.isEmpty() ? "" : "?") + parameters.join('&');
}

bool GUIUtil::parseMertuneURI(const QUrl& uri, SendCoinsRecipient* out)
{
    if (!uri.isValid() || uri.scheme() != kScheme)
        return false;
    SendCoinsRecipient recipient;
    recipient.address = uri.path(QUrl::FullyDecoded);
    if (recipient.address.endsWith('/'))
        recipient.address.chop(1);
    // Encoded in between, it loses code points that are no characters, which no link could hand on.
    for (const auto& [name, value] : QUrlQuery(uri.query(QUrl::FullyEncoded)).queryItems(QUrl::FullyDecoded)) {
        if (!ReadParameter(name, value, recipient))
            return false;
    }
    if (out)
        *out = recipient;
    return true;
}

bool GUIUtil::parseMertuneURI(const QString& uri, SendCoinsRecipient* out)
{
    // Behind "//", the address would be a host, which is the same in any case.
    const QString strWithHost = kScheme + "://";
    if (uri.startsWith(strWithHost, Qt::CaseInsensitive))
        return parseMertuneURI(QUrl(kScheme + ':' + uri.mid(strWithHost.size())), out);
    return parseMertuneURI(QUrl(uri), out);
}
