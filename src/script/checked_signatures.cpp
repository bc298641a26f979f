/*
 * Remembers claims by name: a salted SHA-256 of what the claim says. The name's low 64 bits choose
 * both a small group of places and the lock that guards it, so threads working on different groups
 * seldom wait for each other. Also here are the check of an input's script and the guess at which
 * script an input spends, made from the input alone.
 */
#include "script/checked_signatures.h"

#include "foundation/random.h"
#include "hashing/sha256.h"
#include "script/block_signature.h"
#include "script/interpreter.h"
#include "script/signature_checker.h"
#include "script/standard.h"

#include <algorithm>

bool CInputClaim::Verify() const
{
    return VerifyInputScript(tx.vin[nIn].scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS,
                             TransactionSignatureChecker(tx, nIn));
}

CScript GuessSpentScript(const CTransaction& tx, uint32_t nIn)
{
    const CScript& script = tx.vin[nIn].scriptSig;
    std::span<const unsigned char> signature, pubkeyBytes;
    ScriptOpcode opcode;
    size_t position = 0;
    // An empty script as the result means that there is no guess.
    if (!script.ReadOp(position, opcode, signature) || signature.empty())
        return {};
    // A lone signature says that the spent output showed its key. In a coinstake the guess is that
    // the second output pays to the same script; elsewhere nothing tells the key.
    if (position == script.size())
        return tx.IsStakeTx() && GetStakeKey(tx).IsValid() ? tx.vout[1].scriptPubKey : CScript();
    // A signature and then a key, with nothing behind them, is how an output to the hash of a key
    // is spent.
    if (!script.ReadOp(position, opcode, pubkeyBytes) || position != script.size())
        return {};
    const CPubKey pubkey(pubkeyBytes);
    return pubkey.IsValid() ? BuildScriptForDestination(pubkey.GetID()) : CScript();
}

CCheckedSignatures::CCheckedSignatures() : hashSalt(RandomHash256()), vNames(kNumbers) {}

CCheckedSignatures& CCheckedSignatures::Shared()
{
    // Made at the first call; the language lets just one thread do it while others wait.
    static CCheckedSignatures signatures;
    return signatures;
}

// Each number has one length, and the key's is told: no two claims have the same bytes. The first byte tells their
// kind.
uint256 CCheckedSignatures::NameOf(const CSignatureClaim& claim) const
{
    const std::array<unsigned char, 2> begin{0, static_cast<unsigned char>(claim.pubkey.size())};
    uint256 name;
    CSha256Hasher()
        .Write(hashSalt.data(), hashSalt.size())
        .Write(begin)
        .Write(claim.digest.data(), claim.digest.size())
        .Write(claim.pubkey.data(), claim.pubkey.size())
        .Write(claim.signature)
        .Finish(name.data());
    return name;
}

uint256 CCheckedSignatures::NameOf(const CInputClaim& claim) const
{
    const unsigned char begin = 1;
    const uint256& txid = claim.tx.GetHash();
    uint256 name;
    CSha256Hasher()
        .Write(hashSalt.data(), hashSalt.size())
        .Write(&begin, 1)
        .Write(txid.data(), txid.size())
        .Write(reinterpret_cast<const unsigned char*>(&claim.nIn), sizeof claim.nIn)
        .Write(claim.scriptPubKey)
        .Finish(name.data());
    return name;
}

void CCheckedSignatures::AddName(const uint256& name)
{
    // One group must always fall under one lock, which needs kNumbers to be a multiple of kLocks.
    // With 16 groups and 4 locks, 5 and 21 share group 5 and lock 1.
    const std::lock_guard lock(locks[name.Low64() % kLocks]);
    Places& places = vNames[name.Low64() % kNumbers];
    // The newest name goes in front and the oldest of the group drops out. A name added twice
    // takes two places.
    std::shift_right(places.begin(), places.end(), 1);
    places.front() = name;
}

bool CCheckedSignatures::ContainsName(const uint256& name) const
{
    const std::lock_guard lock(locks[name.Low64() % kLocks]);
    return std::ranges::count(vNames[name.Low64() % kNumbers], name) > 0;
}
