#include "chaindata/block.h"
#include "foundation/assertion.h"
#include "foundation/encodings.h"
#include "script/hex_forms.h"
#include "script/script_text.h"

#include <algorithm>
#include <stdexcept>

// Texts of scripts, transactions and blocks, as users and programs hand them in, are read or refused. Every script has
// a text that gives it back.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    const CScript script(std::span(data, nSize));
    ASSERT(ParseScriptText(FormatScriptText(script)) == script);

    const std::string text(data, data + nSize);
    try {
        ParseScriptText(text);
    } catch (const std::runtime_error&) {
    }

    for (const std::string& hex : {text, HexEncode(script)}) {
        CTransaction tx;
        if (TxFromHex(tx, hex))
            ASSERT(hex.size() >= TxToHex(tx).size());
        CBlock block;
        BlockFromHex(block, hex);
    }
    return 0;
}
