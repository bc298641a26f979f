/*
 * Fuzz target that reads the same input in turn as a public key, a signature, a private key, plain
 * bytes and Base58 text.
 */
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "script/base58.h"
#include "script/key.h"

#include <algorithm>

// What strangers and users send as keys, signatures and Base58 texts is refused, or comes back as it was.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    const std::span bytes(data, nSize);

    CDataStream in(bytes, STREAM_NETWORK, 0), out(STREAM_NETWORK, 0);
    CPubKey pubkey;
    try {
        in >> pubkey;
    } catch (const std::ios_base::failure&) {
        // A read that ends early must not leave a usable key behind.
        ASSERT(!pubkey.IsValid());
    }
    if (pubkey.IsValid()) {
        out << pubkey;
        // The key is compared with the start of the input only, as more bytes may follow it.
        ASSERT(std::equal(out.begin(), out.end(), bytes.begin()));
    }

    // The results do not matter here; the calls just have to survive such bytes.
    pubkey.VerifySig(uint256(1), bytes);
    CPubKey::HasLowS(bytes);
    if (CPubKey signer; signer.RecoverFromCompact(uint256(1), bytes))
        ASSERT(signer.IsValidPoint());

    CKey key;
    ASSERT(key.SetFromDer(CPrivKey(bytes.begin(), bytes.end()), true) == key.IsValid());

    std::vector<unsigned char> decoded;
    ASSERT(DecodeBase58Text(EncodeBase58Text(bytes), decoded) &&
           std::equal(decoded.begin(), decoded.end(), data, data + nSize));
    const std::string_view text(reinterpret_cast<const char*>(data), nSize);
    // Found within the text, not equal to it, so characters around it that the decoder skips are
    // allowed.
    if (DecodeBase58Text(text, decoded))
        ASSERT(text.find(EncodeBase58Text(decoded)) != text.npos);
    return 0;
}
