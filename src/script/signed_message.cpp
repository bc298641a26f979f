/*
 * Signs texts with a key from the key store and checks such signatures against a key's ID. Both
 * directions go through the same digest, which puts a fixed line before the text. Changing that
 * line would invalidate every signature made so far, since verification would then recover other
 * keys.
 */
#include "script/signed_message.h"

#include "foundation/encodings.h"
#include "foundation/version.h"
#include "hashing/hashing_stream.h"
#include "script/key.h"
#include "script/pubkey.h"

#include <vector>

uint256 SignedMessageDigest(const std::string& strMessage)
{
    static const std::string strMessageMagic = "ZelqNor Signed Message:\n";
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    hasher << strMessageMagic << strMessage;
    return hasher.GetHash();
}

SignedMessageResult SignMessageText(const CKeyStore& keystore, const CKeyID& id, const std::string& strMessage,
                                    std::string& strSignatureOut)
{
    CKey key;
    if (!keystore.FindKey(id, key))
        return SignedMessageResult::NoPrivateKey;
    std::vector<unsigned char> signature;
    if (!key.SignRecoverable(SignedMessageDigest(strMessage), signature))
        return SignedMessageResult::SigningFailed;
    strSignatureOut = EncodeBase64Text(signature);
    return SignedMessageResult::Good;
}

SignedMessageResult VerifyMessageText(const CKeyID& id, const std::string& strSignature, const std::string& strMessage)
{
    bool fMalformed = false;
    const std::vector<unsigned char> signature = DecodeBase64Text(strSignature.c_str(), &fMalformed);
    if (fMalformed)
        return SignedMessageResult::Malformed;
    CPubKey signer;
    // No public key is given: it is recovered from the signature and the digest. A changed text
    // can still yield some key, so only the comparison of IDs below proves who signed.
    if (!signer.RecoverFromCompact(SignedMessageDigest(strMessage), signature))
        return SignedMessageResult::NoSigner;
    return signer.GetID() == id ? SignedMessageResult::Good : SignedMessageResult::OtherSigner;
}
