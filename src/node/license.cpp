#include "node/license.h"

#include "foundation/text.h"
#include "foundation/translate.h"

std::string BuildAboutLicenseText()
{
    constexpr size_t kWidth = 79;
    std::string text;
    for (const char* paragraph : {
             "Copyright (c) 2026 The Varnex developers",
             "Varnex Core is a full node and wallet for Varnex (VRX).",
             "It is free software, distributed under the MIT software license: you may use, copy, change and pass it "
             "on, "
             "as long as the copyright notice stays with it. See the accompanying file LICENSE.",
             "There is NO WARRANTY, to the extent permitted by law. Keep a backup of your wallet.",
             "It encrypts with OpenSSL, and signs transactions with libsecp256k1.",
             "Its databases are LevelDB and Berkeley DB.",
             "It also uses the Boost libraries, libevent, MiniUPnPc, UniValue and ZeroMQ.",
         })
        text += (text.empty() ? "" : "\n\n") + WrapParagraph(TranslateText(paragraph), kWidth, 0);
    return text + "\n";
}
