#include "script/checked_signatures.h"

#include "foundation/random.h"
#include "hashing/sha256.h"
#include "script/block_signature.h"
#include "script/signature_checker.h"
#include "script/standard.h"

#include <algorithm>

std::optional<CSignatureClaim> GuessSignatureClaim(const CTransaction& tx, uint32_t nIn)
{
    const CScript& script = tx.vin[nIn].scriptSig;
    std::span<const unsigned char> signature, pubkeyBytes;
    ScriptOpcode opcode;
    size_t position = 0;
    if (!script.ReadOp(position, opcode, signature) || signature.empty())
        return {};
    CPubKey pubkey;
    CScript scriptCode;
    if (position == script.size() && tx.IsStakeTx()) {
        pubkey = GetStakeKey(tx);
        scriptCode = tx.vout[1].scriptPubKey;
    } else if (script.ReadOp(position, opcode, pubkeyBytes) && position == script.size()) {
        pubkey = CPubKey(pubkeyBytes);
        scriptCode = BuildScriptForDestination(pubkey.GetID());
    }
    if (!pubkey.IsValid())
        return {};
    return CSignatureClaim{ComputeSigningDigest(scriptCode, tx, nIn, signature.back()), pubkey,
                           signature.first(signature.size() - 1)};
}

CCheckedSignatures::CCheckedSignatures() : hashSalt(RandomHash256()), vNames(kNumbers) {}

CCheckedSignatures& CCheckedSignatures::Shared()
{
    static CCheckedSignatures signatures;
    return signatures;
}

// The digest has one length, and the key's is told: no two claims have the same bytes.
uint256 CCheckedSignatures::NameOf(const CSignatureClaim& claim) const
{
    const auto nKeySize = static_cast<unsigned char>(claim.pubkey.size());
    uint256 name;
    CSha256Hasher()
        .Write(hashSalt.data(), hashSalt.size())
        .Write(claim.digest.data(), claim.digest.size())
        .Write(&nKeySize, 1)
        .Write(claim.pubkey.data(), claim.pubkey.size())
        .Write(claim.signature)
        .Finish(name.data());
    return name;
}

void CCheckedSignatures::Add(const CSignatureClaim& claim)
{
    const uint256 name = NameOf(claim);
    const std::lock_guard lock(locks[name.Low64() % kLocks]);
    Places& places = vNames[name.Low64() % kNumbers];
    std::shift_right(places.begin(), places.end(), 1);
    places.front() = name;
}

bool CCheckedSignatures::Contains(const CSignatureClaim& claim) const
{
    const uint256 name = NameOf(claim);
    const std::lock_guard lock(locks[name.Low64() % kLocks]);
    return std::ranges::count(vNames[name.Low64() % kNumbers], name) > 0;
}
