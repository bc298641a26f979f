/*
 * Owns the two contexts of libsecp256k1 and hands them to the code that computes with keys.
 * Start-up and shut-down set and clear the global pointers without a lock, so no other thread may
 * use keys meanwhile. The two getters fall back on a spare when a pointer is null, which lets
 * static objects use keys outside that period.
 */
#include "script/curve.h"

#include "foundation/assertion.h"
#include "foundation/random.h"
#include "foundation/secure_memory.h"

secp256k1_context* secp256k1_context_sign = nullptr;
secp256k1_context* secp256k1_context_verify = nullptr;

namespace {

// A plain int without a lock, hence the rule that handles come and go on one thread.
int nVerifyHandles = 0;

secp256k1_context* NewSigningContext()
{
    secp256k1_context* const context = secp256k1_context_create(SECP256K1_CONTEXT_SIGN);
    ASSERT(context);
    // Random blinding hides from an observer of power and time what is computed with a secret.
    SecureBytes seed(32);
    GetRandBytes(seed);
    const bool fBlinded = secp256k1_context_randomize(context, seed.data());
    ASSERT(fBlinded);
    return context;
}

} // namespace

void CreateSigningContext()
{
    // A second context would overwrite the pointer to the first, which could then never be
    // released.
    ASSERT(!secp256k1_context_sign);
    secp256k1_context_sign = NewSigningContext();
}

void ReleaseSigningContext()
{
    // The pointer is cleared before the context is destroyed, so that a later SigningContext()
    // returns the spare and not freed memory. A null pointer, after an earlier release, is fine.
    secp256k1_context* const context = secp256k1_context_sign;
    secp256k1_context_sign = nullptr;
    if (context)
        secp256k1_context_destroy(context);
}

CSecpVerifyHandle::CSecpVerifyHandle()
{
    // Only the step from 0 to 1 creates the context, and only the one from 1 to 0 destroys it;
    // handles that overlap share it.
    if (nVerifyHandles == 0) {
        ASSERT(!secp256k1_context_verify);
        secp256k1_context_verify = secp256k1_context_create(SECP256K1_CONTEXT_VERIFY);
        ASSERT(secp256k1_context_verify);
    }
    ++nVerifyHandles;
}

CSecpVerifyHandle::~CSecpVerifyHandle()
{
    if (--nVerifyHandles == 0) {
        ASSERT(secp256k1_context_verify);
        secp256k1_context_destroy(secp256k1_context_verify);
        secp256k1_context_verify = nullptr;
    }
}

const secp256k1_context* SigningContext()
{
    // The spare is made at the first call that needs it; C++ initialises a local static once, even
    // when threads race for it.
    if (secp256k1_context_sign)
        return secp256k1_context_sign;
    // Never destroyed: static objects may still sign when everything else is gone.
    static const secp256k1_context* const spare = NewSigningContext();
    return spare;
}

const secp256k1_context* VerificationContext()
{
    // The library's static context needs no set-up and suffices for verifying, parsing and
    // serializing, but not for signing.
    return secp256k1_context_verify ? secp256k1_context_verify : secp256k1_context_static;
}

CPubKey PubKeyOfPoint(const secp256k1_pubkey& point, bool fCompressed)
{
    std::array<unsigned char, CPubKey::PUBLIC_KEY_SIZE> bytes;
    // Goes in as the room in the buffer and comes out as the bytes written: 33 compressed, 65
    // uncompressed.
    size_t nLength = bytes.size();
    secp256k1_ec_pubkey_serialize(VerificationContext(), bytes.data(), &nLength, &point,
                                  fCompressed ? SECP256K1_EC_COMPRESSED : SECP256K1_EC_UNCOMPRESSED);
    return CPubKey(std::span(bytes.data(), nLength));
}
