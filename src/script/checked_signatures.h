#pragma once

#include "chaindata/transaction.h"
#include "script/pubkey.h"

#include <array>
#include <cstddef>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

// A signature with all that it is checked against.
struct CSignatureClaim
{
    uint256 digest;
    CPubKey pubkey;
    std::span<const unsigned char> signature; // without its hash type

    bool Verify() const { return pubkey.VerifySig(digest, signature); }
};

// What the input claims if it spends a plain payment, which it seems to do when it brings a signature and a key: no
// coin is needed to tell. A coinstake may bring the signature alone, and mostly shows the key where its reward goes. It
// may be something else all the same. The claim points into the transaction.
std::optional<CSignatureClaim> GuessSignatureClaim(const CTransaction& tx, uint32_t nIn);

// Valid signatures of blocks that wait for their turn. New ones push out old ones, and nothing is lost by that but
// time. Many threads write and read at once, without waiting for each other.
class CCheckedSignatures
{
public:
    CCheckedSignatures();

    // Those of the process, which the scripts of blocks rely on.
    static CCheckedSignatures& Shared();

    // The claim was verified.
    void Add(const CSignatureClaim& claim);
    bool Contains(const CSignatureClaim& claim) const;

private:
    // With a single place for each number, two of a hundred were pushed out before somebody had asked for them.
    using Places = std::array<uint256, 4>; // the newest first
    static constexpr size_t kNumbers = 1 << 14;
    static constexpr size_t kLocks = 1 << 8;

    uint256 NameOf(const CSignatureClaim& claim) const;

    // Else somebody could make a false signature that has the name of a valid one, or have a certain one pushed out.
    const uint256 hashSalt;
    mutable std::array<std::mutex, kLocks> locks; // each for the numbers that end like its own
    std::vector<Places> vNames;
};
