#pragma once

#include "chaindata/transaction.h"
#include "script/pubkey.h"

#include <array>
#include <cstddef>
#include <mutex>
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

// An input with the script that it spends. The transaction's id stands for everything else that decides: what signs the
// input and what it signs.
struct CInputClaim
{
    const CTransaction& tx;
    uint32_t nIn;
    const CScript& scriptPubKey;

    // By all of STANDARD_SCRIPT_CHECKS, so that it may spend the script by fewer of them, too.
    bool Verify() const;
};

// The script that the input spends if it is a plain payment, which it seems to be when it brings a signature and a key:
// no coin is needed to tell. A coinstake may bring the signature alone, and mostly spends the same script that its
// reward goes to. It may be something else all the same. Empty when nothing can be guessed; else one signature decides.
CScript GuessSpentScript(const CTransaction& tx, uint32_t nIn);

// What has turned out to be valid in blocks that wait for their turn. New claims push out old ones, and nothing is lost
// by that but time. Many threads write and read at once, without waiting for each other.
class CCheckedSignatures
{
public:
    CCheckedSignatures();

    // Those of the process, which the checks of blocks rely on.
    static CCheckedSignatures& Shared();

    // The claim was verified.
    template<typename Claim>
    void Add(const Claim& claim)
    {
        AddName(NameOf(claim));
    }
    template<typename Claim>
    bool Contains(const Claim& claim) const
    {
        return ContainsName(NameOf(claim));
    }

private:
    // With a single place for each number, two of a hundred were pushed out before somebody had asked for them.
    using Places = std::array<uint256, 4>; // the newest first
    static constexpr size_t kNumbers = 1 << 14;
    static constexpr size_t kLocks = 1 << 8;

    uint256 NameOf(const CSignatureClaim& claim) const;
    uint256 NameOf(const CInputClaim& claim) const;
    void AddName(const uint256& name);
    bool ContainsName(const uint256& name) const;

    // Else somebody could make a false signature that has the name of a valid one, or have a certain one pushed out.
    const uint256 hashSalt;
    mutable std::array<std::mutex, kLocks> locks; // each for the numbers that end like its own
    std::vector<Places> vNames;
};
