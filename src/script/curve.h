#pragma once

#include "script/pubkey.h"

#include <secp256k1.h>

// The library that computes on the curve. Start-up creates a context for signing and one for verifying, shut-down
// releases them; in between all threads share them. Keys work before and after as well, with a spare context.

// Null until start-up has created it.
extern secp256k1_context* secp256k1_context_sign;
extern secp256k1_context* secp256k1_context_verify;

// Once each, while no other thread uses keys.
void CreateSigningContext();
void ReleaseSigningContext();

// The verification context exists while somebody holds a handle. Handles come and go on one thread.
class CSecpVerifyHandle
{
public:
    CSecpVerifyHandle();
    ~CSecpVerifyHandle();
    CSecpVerifyHandle(const CSecpVerifyHandle&) = delete;
    CSecpVerifyHandle& operator=(const CSecpVerifyHandle&) = delete;
};

// For calls that take a secret, and for all others. Never null.
const secp256k1_context* SigningContext();
const secp256k1_context* VerificationContext();

CPubKey PubKeyOfPoint(const secp256k1_pubkey& point, bool fCompressed);
