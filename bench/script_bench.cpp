/*
 * Times the checking of signatures in scripts, for a payment to one key and for two of three keys,
 * and the computing of a signing digest by itself. The helpers make random keys, a transaction and
 * a signature for it, and Verify() runs the measured loop. Sign() and Verify() both work on input
 * 0 and have to agree on that, because the digest depends on the input.
 */
#include "script/interpreter.h"
#include "script/key.h"
#include "script/signature_checker.h"

#include <benchmark/benchmark.h>

namespace {

std::vector<CKey> RandomKeys(size_t nCount)
{
    std::vector<CKey> keys(nCount);
    for (CKey& key : keys)
        key.GenerateRandom(true);
    return keys;
}

CTransaction Transaction(size_t nInputs)
{
    CMutableTransaction tx;
    // Each input spends a different output: hash 1 with index 0, hash 2 with index 1 and so on.
    for (uint32_t i = 0; i < nInputs; ++i)
        tx.vin.emplace_back(uint256(i + 1), i);
    tx.vout.assign(2, CTxOut(100, CScript(std::vector<unsigned char>(25))));
    return CTransaction(std::move(tx));
}

std::vector<unsigned char> Sign(const CKey& key, const CScript& script, const CTransaction& tx)
{
    std::vector<unsigned char> signature;
    key.SignDer(ComputeSigningDigest(script, tx, 0, SIGHASH_ALL), signature);
    // The script expects the hash type as the last byte behind the DER signature, and it must be
    // the one used for the digest.
    signature.push_back(SIGHASH_ALL);
    return signature;
}

void Verify(benchmark::State& state, const CScript& scriptSig, const CScript& scriptPubKey, const CTransaction& tx)
{
    const TransactionSignatureChecker checker(tx, 0);
    for (auto _ : state)
        if (!VerifyInputScript(scriptSig, scriptPubKey, STANDARD_SCRIPT_CHECKS, checker))
            state.SkipWithError("does not verify");
}

void VerifyKeyHashPayment(benchmark::State& state)
{
    const CKey key = RandomKeys(1)[0];
    const CTransaction tx = Transaction(2);
    CScript scriptPubKey;
    scriptPubKey << OP_DUP << OP_HASH160 << key.DerivePubKey().GetID() << OP_EQUALVERIFY << OP_CHECKSIG;
    CScript scriptSig;
    scriptSig << Sign(key, scriptPubKey, tx) << key.DerivePubKey();
    Verify(state, scriptSig, scriptPubKey, tx);
}
BENCHMARK(VerifyKeyHashPayment)->Name("verify an input: key hash")->Unit(benchmark::kMicrosecond);

// The signatures of the two lower keys: every key has to be tried.
void VerifyTwoOfThree(benchmark::State& state)
{
    const std::vector<CKey> keys = RandomKeys(3);
    const CTransaction tx = Transaction(2);
    CScript scriptPubKey;
    scriptPubKey << OP_2;
    for (const CKey& key : keys)
        scriptPubKey << key.DerivePubKey();
    scriptPubKey << OP_3 << OP_CHECKMULTISIG;
    CScript scriptSig;
    // OP_CHECKMULTISIG takes one element more than it uses, hence OP_0. It starts with the last
    // key: the second signature fails with keys[2] and fits keys[1], then the first fits keys[0],
    // which makes three checks. Signatures have to be in the order of the keys.
    scriptSig << OP_0 << Sign(keys[0], scriptPubKey, tx) << Sign(keys[1], scriptPubKey, tx);
    Verify(state, scriptSig, scriptPubKey, tx);
}
BENCHMARK(VerifyTwoOfThree)->Name("verify an input: 2 of 3 keys")->Unit(benchmark::kMicrosecond);

void ComputeDigestOfManyInputs(benchmark::State& state)
{
    const CTransaction tx = Transaction(100);
    const CScript script(std::vector<unsigned char>(25, OP_NOP));
    // SIGHASH_ALL covers all inputs, so the work for one digest grows with their number, and
    // signing each of the 100 would repeat it 100 times.
    for (auto _ : state)
        benchmark::DoNotOptimize(ComputeSigningDigest(script, tx, 50, SIGHASH_ALL));
}
BENCHMARK(ComputeDigestOfManyInputs)->Name("signing digest of 100 inputs")->Unit(benchmark::kMicrosecond);

} // namespace
