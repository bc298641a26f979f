/*
 * Turns secrets into key pairs, and signs and verifies texts through signatures from which the
 * signer's key can be recovered.
 */
#include "masternode/message_signer.h"

#include "script/address.h"
#include "script/signed_message.h"

bool KeysFromSecret(const std::string& strSecret, CKey& key, CPubKey& pubkey)
{
    CEncodedSecret secret;
    if (!secret.SetBase58Text(strSecret))
        return false;
    const CKey decoded = secret.ToKey();
    if (!decoded.IsValid())
        return false;
    key = decoded;
    pubkey = key.DerivePubKey();
    return true;
}

bool SignMessage(const std::string& strText, const CKey& key, std::vector<unsigned char>& vchSig)
{
    return key.SignRecoverable(SignedMessageDigest(strText), vchSig);
}

bool VerifyMessage(const CPubKey& pubkey, std::span<const unsigned char> vchSig, const std::string& strText)
{
    CPubKey signer;
    // A signature over another text may still yield a key, so the comparison decides. Recovery has
    // to succeed first, or an empty signer would equal an empty pubkey.
    return signer.RecoverFromCompact(SignedMessageDigest(strText), vchSig) && signer == pubkey;
}
