#include "foundation/assertion.h"
#include "qt/kit/payment_link.h"
#include "qt/kit/recipient.h"

#include <QString>
#include <QUrl>

#include <algorithm>

// A payment link, as any web page can have one, is read or refused. What is read can be written and read again.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    const auto text = QString::fromUtf8(reinterpret_cast<const char*>(data), static_cast<int>(nSize));
    for (const char* begin : {"", "varnex:", "varnex:A?amount=", "varnex:A?label="}) {
        const QString link = begin + text;
        SendCoinsRecipient recipient;
        const auto isPlain = [](QChar c) { return c.isLetterOrNumber() && c.unicode() < 128; };
        if (!GUIUtil::parseMertuneURI(link, &recipient) || !std::ranges::all_of(recipient.address, isPlain))
            continue;
        SendCoinsRecipient again;
        ASSERT(GUIUtil::parseMertuneURI(GUIUtil::formatMertuneURI(recipient), &again));
        ASSERT(again.address == recipient.address);
        ASSERT(again.amount == recipient.amount);
        ASSERT(again.label == recipient.label);
        ASSERT(again.message == recipient.message);
    }
    return 0;
}
