#pragma once

#include "chaindata/transaction.h"
#include "script/pubkey.h"

#include <cstdint>
#include <span>

// What a signature signs: the last byte of its element. Other values of the lower five bits sign as SIGHASH_ALL.
enum SignatureHashType : uint32_t
{
    SIGHASH_ALL = 1,             // all outputs
    SIGHASH_NONE = 2,            // no output
    SIGHASH_SINGLE = 3,          // the output at the place of the input
    SIGHASH_ANYONECANPAY = 0x80, // with one of the above: no other input
};

// What a signature for input `nIn` signs. `scriptCode` is the script that asks for it. All of `nHashType` is signed,
// not only the bits that mean something.
//
// Without such an input, or without the output of SIGHASH_SINGLE, the digest is the number one. The chain accepts
// signatures of it, which then sign any transaction: never make one.
uint256 ComputeSigningDigest(const CScript& scriptCode, const CTransaction& tx, uint32_t nIn, uint32_t nHashType);

// Whom the interpreter asks about signatures. This one accepts none.
class BaseSignatureChecker
{
public:
    // `signature` ends with its hash type; both elements may be anything.
    virtual bool CheckScriptSignature(std::span<const unsigned char> signature, std::span<const unsigned char> pubkey,
                                      const CScript& scriptCode) const;
    virtual ~BaseSignatureChecker() = default;
};

// Accepts the signatures of one input of a transaction, which must outlive the checker.
class TransactionSignatureChecker : public BaseSignatureChecker
{
public:
    TransactionSignatureChecker(const CTransaction& txIn, uint32_t nInIn) : tx(txIn), nIn(nInIn) {}
    TransactionSignatureChecker(const CTransaction&& temporary, uint32_t nInIn) = delete;

    bool CheckScriptSignature(std::span<const unsigned char> signature, std::span<const unsigned char> pubkey,
                              const CScript& scriptCode) const override;

protected:
    // `signature` comes without its hash type.
    virtual bool VerifyDigestSignature(std::span<const unsigned char> signature, const CPubKey& pubkey,
                                       const uint256& digest) const;

private:
    const CTransaction& tx;
    const uint32_t nIn;
};

// The same for a transaction under construction, as it stands now.
class MutableTransactionSignatureChecker : public TransactionSignatureChecker
{
public:
    MutableTransactionSignatureChecker(const CMutableTransaction& txIn, uint32_t nInIn)
        : TransactionSignatureChecker(txCopy, nInIn), txCopy(txIn)
    {}
    MutableTransactionSignatureChecker(const MutableTransactionSignatureChecker&) = delete;

private:
    const CTransaction txCopy;
};
