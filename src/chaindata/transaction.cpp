/*
 * Hashes, measures and prints transactions and their parts. Hashes are taken over the serialized
 * record. CMutableTransaction computes its hash at each call, whereas CTransaction stores it when
 * built from a mutable one, whose inputs and outputs it takes over. Both print through one
 * function that works on the mutable kind.
 */
#include "chaindata/transaction.h"

#include "foundation/encodings.h"
#include "foundation/format.h"
#include "foundation/version.h"
#include "hashing/hashing_stream.h"

#include <algorithm>
#include <stdexcept>

template<typename T>
static uint256 HashOf(const T& record)
{
    return SerializedHash(record, STREAM_HASH, PROTOCOL_VERSION);
}

uint256 COutPoint::HashKey() const
{
    return HashOf(*this);
}

bool COutPoint::IsStakeMasternodeReward(const CTransaction& tx) const
{
    // The position is compared before vout[n] is read, so n is within range there. With two
    // outputs the last one is vout[1] itself, and the answer is false.
    return tx.IsStakeTx() && n == tx.vout.size() - 1 && tx.vout[1].scriptPubKey != tx.vout[n].scriptPubKey;
}

std::string COutPoint::ToText() const
{
    return FormatString("COutPoint(%s, %u)", hash.ToText(), n);
}

std::string COutPoint::ToShortText() const
{
    return FormatString("%s-%u", hash.ToText(), n);
}

std::string CTxIn::ToText() const
{
    std::string text = "CTxIn(" + prevout.ToText();
    // The script of a coinbase is shown as plain bytes, not read as instructions.
    if (prevout.IsNull())
        text += ", coinbase " + HexEncode(scriptSig);
    else
        text += ", scriptSig=" + scriptSig.ToText().substr(0, 24);
    if (nSequence != FINAL_SEQUENCE)
        text += FormatString(", nSequence=%u", nSequence);
    return text + ")";
}

uint256 CTxOut::GetHash() const
{
    return HashOf(*this);
}

std::string CTxOut::ToText() const
{
    return FormatString("CTxOut(nValue=%d.%08d, scriptPubKey=%s)", nValue / UNITS_PER_COIN, nValue % UNITS_PER_COIN,
                        scriptPubKey.ToText().substr(0, 30));
}

// The hash is not taken along, since the copy may be changed.
CMutableTransaction::CMutableTransaction(const CTransaction& tx)
    : nVersion(tx.nVersion), vin(tx.vin), vout(tx.vout), nLockTime(tx.nLockTime)
{}

uint256 CMutableTransaction::GetHash() const
{
    return HashOf(*this);
}

// What both kinds of transactions say of themselves, after `start`.
static std::string TransactionText(const std::string& start, const CMutableTransaction& tx)
{
    // The caller's `start` has opened the bracket that is closed here.
    std::string text = start + FormatString("ver=%d, vin.size=%u, vout.size=%u, nLockTime=%u)\n", tx.nVersion,
                                            tx.vin.size(), tx.vout.size(), tx.nLockTime);
    for (const CTxIn& txin : tx.vin)
        text += "    " + txin.ToText() + "\n";
    for (const CTxOut& txout : tx.vout)
        text += "    " + txout.ToText() + "\n";
    return text;
}

std::string CMutableTransaction::ToText() const
{
    return TransactionText("CMutableTransaction(", *this);
}

CTransaction::CTransaction(CMutableTransaction&& tx)
    : nVersion(tx.nVersion), vin(std::move(tx.vin)), vout(std::move(tx.vout)), nLockTime(tx.nLockTime)
{
    // Must come after the fields have their values, as the hash covers them.
    RecomputeHash();
}

void CTransaction::RecomputeHash()
{
    // The stored hash does not follow later changes of the fields; it is right again only after
    // another call.
    hash = HashOf(*this);
}

CAmount CTransaction::GetValueOut() const
{
    CAmount nSum = 0;
    for (const CTxOut& txout : vout) {
        // Each output is checked by itself, or a negative one could hide behind a larger positive
        // one in the sum.
        if (txout.nValue < 0)
            throw std::runtime_error("CTransaction::GetValueOut() : value out of range : less than 0");
        if (__builtin_add_overflow(nSum, txout.nValue, &nSum))
            throw std::runtime_error("CTransaction::GetValueOut() : value out of range : wraps the int64_t boundary");
    }
    return nSum;
}

size_t CTransaction::ModifiedSize(size_t nSizeBytes) const
{
    // A size of 0 asks for the size to be worked out here.
    if (nSizeBytes == 0)
        nSizeBytes = SerialSizeOf(*this, STREAM_NETWORK, PROTOCOL_VERSION);
    for (const CTxIn& txin : vin) {
        // An outpoint, a sequence and a length, and a signature with its key.
        const size_t nAllowance = 41 + std::min<size_t>(110, txin.scriptSig.size());
        // Takes off only what leaves something over, so the unsigned size neither wraps nor
        // reaches 0. Of 226 bytes with one script of 107, 226 - 148 = 78 remain; a script of 200
        // counts as 110, so 151 would be taken off.
        if (nSizeBytes > nAllowance)
            nSizeBytes -= nAllowance;
    }
    return nSizeBytes;
}

double CTransaction::PriorityPerSize(double dInputPriority, size_t nSizeBytes) const
{
    const size_t nModifiedSize = ModifiedSize(nSizeBytes);
    // The smaller modified size gives a higher priority, so the allowance for inputs works in
    // favour of transactions that spend many.
    return nModifiedSize == 0 ? 0.0 : dInputPriority / static_cast<double>(nModifiedSize);
}

std::string CTransaction::ToText() const
{
    // The shared function needs the mutable kind, so a full copy is made for the text; the hash is
    // added beforehand, cut to 10 digits.
    return TransactionText("CTransaction(hash=" + hash.ToText().substr(0, 10) + ", ", CMutableTransaction(*this));
}
