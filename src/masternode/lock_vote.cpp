/*
 * Signs and checks votes for locks; the signed text covers transaction and height alone, so the
 * voter's key must be looked up by its collateral.
 */
#include "masternode/lock_vote.h"

#include "masternode/message_signer.h"

uint256 CConsensusVote::GetHash() const
{
    return vinVoter.prevout.hash + uint256(vinVoter.prevout.n) + txHash;
}

std::string CConsensusVote::SignedText() const
{
    return txHash.ToText() + std::to_string(nBlockHeight);
}

bool CConsensusVote::Sign(const CKey& keyMasternode)
{
    return SignMessage(SignedText(), keyMasternode, vchSig);
}

bool CConsensusVote::SignatureValid(const CPubKey& pubKeyMasternode) const
{
    return VerifyMessage(pubKeyMasternode, vchSig, SignedText());
}
