#pragma once

#include <cstdint>
#include <span>

class CKeyStore;
class CScript;
class CTransaction;
struct CMutableTransaction;

// Writes the signature script of input `nIn`, which spends an output with `scriptPubKey`, anew with the keys and redeem
// scripts of the store. False unless the input may then spend the output. Where others have to sign as well, what could
// be signed stays in the input for MergeSignatureScripts.
//
// `nHashType` is what the signatures sign (SignatureHashType). With SIGHASH_SINGLE, an input without an output at its
// place is never signed.
bool SignTxInput(const CKeyStore& keystore, const CScript& scriptPubKey, CMutableTransaction& tx, uint32_t nIn,
                 uint32_t nHashType);

// The same where `txFrom` has the output that the input spends.
bool SignTxInputFromTx(const CKeyStore& keystore, const CTransaction& txFrom, CMutableTransaction& tx, uint32_t nIn,
                       uint32_t nHashType);

// Joins what two owners signed of input `nIn`: one signature script with the valid signatures of both, in the order in
// which the output asks for them. Either script may be empty, and the order of the two does not matter to signatures.
CScript MergeSignatureScripts(const CScript& scriptPubKey, const CTransaction& tx, uint32_t nIn,
                              const CScript& scriptSig1, const CScript& scriptSig2);

// SignTxInput, joined with what others have signed of the input in their copies of the transaction. False unless the
// input may then spend the output.
bool SignTxInputWithOthers(const CKeyStore& keystore, const CScript& scriptPubKey, CMutableTransaction& tx,
                           uint32_t nIn, uint32_t nHashType, std::span<const CScript> scriptSigsOfOthers);
