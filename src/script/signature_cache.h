#pragma once

#include "script/signature_checker.h"

#include <cstddef>
#include <set>
#include <shared_mutex>
#include <vector>

// Signatures that have verified, so that what was checked when a transaction arrived is not checked again when its
// block does. Has its own lock; readers do not wait for each other.
class CSignatureCache
{
public:
    struct Entry
    {
        uint256 digest;
        std::vector<unsigned char> signature;
        CPubKey pubkey;

        auto operator<=>(const Entry&) const = default;
    };

    // The cache of the process, of which all checkers share the content.
    static CSignatureCache& Shared();

    bool Contains(const Entry& entry) const;

    // Random entries make room until there are no more than `nMaximum`; then the new one comes on top.
    void Add(Entry entry, size_t nMaximum);

private:
    mutable std::shared_mutex cs_signatures;
    std::set<Entry> entries;
};

inline constexpr int DEFAULT_MAX_SIGNATURES = 50'000;

// Looks into the shared cache first, and with `fStore` remembers there what it finds valid: at most "-maxsigcachesize"
// signatures and one.
class CachingTransactionSignatureChecker : public TransactionSignatureChecker
{
public:
    CachingTransactionSignatureChecker(const CTransaction& txIn, uint32_t nInIn, bool fStoreIn)
        : TransactionSignatureChecker(txIn, nInIn), fStore(fStoreIn)
    {}
    CachingTransactionSignatureChecker(const CTransaction&& temporary, uint32_t nInIn, bool fStoreIn) = delete;

protected:
    bool VerifyDigestSignature(std::span<const unsigned char> signature, const CPubKey& pubkey,
                               const uint256& digest) const override;

private:
    const bool fStore;
};
