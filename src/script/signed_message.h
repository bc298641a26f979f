#pragma once

#include "foundation/uint256.h"
#include "script/keystore.h"

#include <string>

// What the owner of an address signs to prove that a text comes from him. No transaction has such a digest.
uint256 SignedMessageDigest(const std::string& strMessage);

enum class SignedMessageResult
{
    Good,
    NoPrivateKey,
    SigningFailed,
    Malformed, // the signature is no Base64
    NoSigner,  // no key can have made it for this text
    OtherSigner,
};

// For texts and signatures as people pass them on: the signature is Base64. It is unchanged unless all is good.
SignedMessageResult SignMessageText(const CKeyStore& keystore, const CKeyID& id, const std::string& strMessage,
                                    std::string& strSignatureOut);
SignedMessageResult VerifyMessageText(const CKeyID& id, const std::string& strSignature, const std::string& strMessage);
