/*
 * Spares a signature check when the same digest, signature and key have verified before in this
 * process. The checker asks the shared cache first, verifies on a miss without holding the lock,
 * and stores successes only. Failures are checked again each time.
 */
#include "script/signature_cache.h"

#include "foundation/options.h"
#include "foundation/random.h"

#include <mutex>

CSignatureCache& CSignatureCache::Shared()
{
    static CSignatureCache cache;
    return cache;
}

bool CSignatureCache::Contains(const Entry& entry) const
{
    const std::shared_lock lock(cs_signatures);
    return entries.contains(entry);
}

void CSignatureCache::Add(Entry entry, size_t nMaximum)
{
    const std::unique_lock lock(cs_signatures);
    while (entries.size() > nMaximum) {
        // Chance decides, so that nobody can have a certain signature forgotten.
        const auto victim = entries.lower_bound({RandomHash256(), {}, {}});
        // The search from a random digest may end behind the last entry; it then wraps round to
        // the first. The set is not empty here, since its size exceeds nMaximum.
        entries.erase(victim == entries.end() ? entries.begin() : victim);
    }
    entries.insert(std::move(entry));
}

bool CachingTransactionSignatureChecker::VerifyDigestSignature(std::span<const unsigned char> signature,
                                                               const CPubKey& pubkey, const uint256& digest) const
{
    CSignatureCache& cache = CSignatureCache::Shared();
    CSignatureCache::Entry entry{digest, {signature.begin(), signature.end()}, pubkey};
    if (cache.Contains(entry))
        return true;
    if (!TransactionSignatureChecker::VerifyDigestSignature(signature, pubkey, digest))
        return false;
    if (!fStore)
        return true;
    // A limit of zero or less stops the storing, but not the lookup above.
    if (const int64_t nMaximum = GetArgInt64("-maxsigcachesize", DEFAULT_MAX_SIGNATURES); nMaximum > 0)
        cache.Add(std::move(entry), static_cast<size_t>(nMaximum));
    return true;
}
