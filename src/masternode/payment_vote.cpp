/*
 * Gives a payment vote its name and its signature. Both rest on the same three things, the voter's
 * outpoint, the height and the payee, so a change to one of them alters the name and voids the
 * signature.
 */
#include "masternode/payment_vote.h"

#include "foundation/version.h"
#include "hashing/hashing_stream.h"
#include "masternode/message_signer.h"
#include "script/address.h"
#include "script/standard.h"

std::string PayeeToText(const CScript& payee)
{
    CTxDestination destination;
    return ExtractScriptDestination(payee, destination) ? CEncodedAddress(destination).ToBase58() : "";
}

uint256 CMasternodePaymentWinner::GetHash() const
{
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    // Only the outpoint of vin counts: whatever else the input carries leaves the name as it is.
    hasher << payee << nBlockHeight << vin.prevout;
    return hasher.GetHash();
}

std::string CMasternodePaymentWinner::SignedText() const
{
    return vin.prevout.ToShortText() + std::to_string(nBlockHeight) + payee.ToText();
}

bool CMasternodePaymentWinner::Sign(const CKey& keyMasternode)
{
    return SignMessage(SignedText(), keyMasternode, vchSig);
}

bool CMasternodePaymentWinner::VerifySignature(const CPubKey& pubKeyMasternode) const
{
    return VerifyMessage(pubKeyMasternode, vchSig, SignedText());
}
