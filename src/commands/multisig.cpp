/*
 * Turns a list of key texts and a number of signatures into a multisignature redeem script, or
 * throws with a message for the user. The counts are checked first, then each text is resolved to
 * a public key and tested, and last the finished script is measured.
 */
#include "commands/multisig.h"

#include "foundation/encodings.h"
#include "foundation/format.h"
#include "script/address.h"
#include "script/interpreter.h"
#include "script/keystore.h"
#include "script/signature_format.h"
#include "script/standard.h"

#include <univalue.h>

#include <stdexcept>
#include <vector>

namespace {

constexpr size_t kMaxKeys = 16;

// A valid address is settled here or throws; it is not tried as hex afterwards. Without a key
// store the text is read as hex only. Text that is neither gives an empty key, which the caller's
// IsValidPoint test turns into an error.
CPubKey FindPubKey(const std::string& text, const CKeyStore* pKeystore)
{
    if (const CEncodedAddress address(text); pKeystore && address.IsValid()) {
        CKeyID id;
        if (!address.ToKeyID(id))
            throw std::runtime_error(text + " does not refer to a key");
        CPubKey pubkey;
        if (!pKeystore->FindPubKey(id, pubkey))
            throw std::runtime_error("no full public key for address " + text);
        return pubkey;
    }
    return IsHexString(text) ? CPubKey(ParseHexBytes(text)) : CPubKey();
}

} // namespace

CScript BuildMultisigRedeemScript(int nRequired, const UniValue& keys, const CKeyStore* pKeystore)
{
    // Must come before the cast below: that would turn -1 into a huge unsigned number, and 0 would
    // even pass the comparison.
    if (nRequired < 1)
        throw std::runtime_error("a multisignature address must require at least one key to redeem");
    if (keys.size() < static_cast<size_t>(nRequired))
        throw std::runtime_error(FormatString("not enough keys supplied (got %u keys, but need at least %d to redeem)",
                                              keys.size(), nRequired));
    if (keys.size() > kMaxKeys)
        throw std::runtime_error(
            "Number of addresses involved in the multisignature address creation > 16\nReduce the number");
    std::vector<CPubKey> pubkeys;
    for (const UniValue& key : keys.getValues()) {
        const std::string& text = key.get_str();
        pubkeys.push_back(FindPubKey(text, pKeystore));
        // Nodes do not pass on what keys of the hybrid form have signed: money could hardly leave such an address.
        if (!pubkeys.back().IsValidPoint() || !CheckPubKeyFormat(pubkeys.back(), STANDARD_SCRIPT_CHECKS, nullptr))
            throw std::runtime_error(" Invalid public key: " + text);
    }
    CScript script = BuildMultisigScript(nRequired, pubkeys);
    // Whoever spends must push the whole script as one stack element. Fifteen compressed keys need
    // 3 + 15 * 34 = 513 bytes; uncompressed ones take 66 each, so far fewer fit.
    if (script.size() > MAX_SCRIPT_ELEMENT_SIZE)
        throw std::runtime_error(
            FormatString("redeemScript exceeds size limit: %d > %d", script.size(), MAX_SCRIPT_ELEMENT_SIZE));
    return script;
}
