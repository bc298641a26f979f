#pragma once

#include <QString>

class QUrl;
struct SendCoinsRecipient;

// Links that ask for a payment: "varnex:ADDRESS?amount=1.50000000&label=Joe%20Doe&message=...". Amounts are in whole
// coins.
namespace GUIUtil {

QString formatMertuneURI(const SendCoinsRecipient& recipient);

// False, with `out` unchanged, when this is no such link, its amount cannot be read, or it requires ("req-...") what
// nobody here knows. Whether the address is one is for the caller to check.
bool parseMertuneURI(const QUrl& uri, SendCoinsRecipient* out);
// Also takes "varnex://ADDRESS".
bool parseMertuneURI(const QString& uri, SendCoinsRecipient* out);

} // namespace GUIUtil
