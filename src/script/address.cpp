/*
 * Turns destinations and private keys into a prefix with data and back. Writing takes the prefix
 * from the selected network's parameters, and reading compares with them again on each call, so an
 * object filled under one network becomes invalid once another is selected. The getters check
 * validity themselves and answer with an empty result instead of failing.
 */
#include "script/address.h"

#include "chaindata/chain_params.h"
#include "foundation/assertion.h"

bool CEncodedAddress::SetDestination(const CTxDestination& destination)
{
    if (const auto* pKeyID = std::get_if<CKeyID>(&destination))
        SetData(Params().GetBase58Prefix(PREFIX_PUBKEY_ADDRESS), *pKeyID);
    else if (const auto* pScriptID = std::get_if<CScriptID>(&destination))
        SetData(Params().GetBase58Prefix(PREFIX_SCRIPT_ADDRESS), *pScriptID);
    else
        return false;
    return true;
}

bool CEncodedAddress::IsValid() const
{
    return IsValid(Params());
}

bool CEncodedAddress::IsValid(const CChainParams& params) const
{
    return vchData.size() == num160::SIZE && (vchPrefix == params.GetBase58Prefix(PREFIX_PUBKEY_ADDRESS) ||
                                              vchPrefix == params.GetBase58Prefix(PREFIX_SCRIPT_ADDRESS));
}

bool CEncodedAddress::IsScriptAddress() const
{
    return IsValid() && vchPrefix == Params().GetBase58Prefix(PREFIX_SCRIPT_ADDRESS);
}

CTxDestination CEncodedAddress::GetDestination() const
{
    if (!IsValid())
        return CNoDestination();
    // IsValid has made sure that the data has exactly the size of a num160.
    const num160 id{std::span<const unsigned char>(vchData)};
    if (IsScriptAddress())
        return CScriptID(id);
    return CKeyID(id);
}

bool CEncodedAddress::ToKeyID(CKeyID& idOut) const
{
    const CTxDestination destination = GetDestination();
    const auto* pKeyID = std::get_if<CKeyID>(&destination);
    if (pKeyID)
        idOut = *pKeyID;
    return pKeyID;
}

void CEncodedSecret::SetFromKey(const CKey& key)
{
    ASSERT(key.IsValid());
    SetData(Params().GetBase58Prefix(PREFIX_SECRET_KEY), key);
    // The mark makes 33 bytes of the 32 of the secret; without it the key would be read back as
    // uncompressed.
    if (key.IsCompressed())
        vchData.push_back(1);
}

bool CEncodedSecret::SetBase58Text(std::string_view text)
{
    return CBase58Payload::SetBase58Text(text) && IsValid();
}

bool CEncodedSecret::IsValid() const
{
    // The size is compared first, so back() is never called on empty data.
    const bool fCompressed = vchData.size() == CKey::SECRET_SIZE + 1 && vchData.back() == 1;
    return (fCompressed || vchData.size() == CKey::SECRET_SIZE) &&
           vchPrefix == Params().GetBase58Prefix(PREFIX_SECRET_KEY);
}

CKey CEncodedSecret::ToKey() const
{
    CKey key;
    // Here the length alone tells the form: IsValid has already refused a longer secret whose last
    // byte is not 1.
    if (IsValid())
        key.AssignSecret(std::span(vchData).first(CKey::SECRET_SIZE), vchData.size() > CKey::SECRET_SIZE);
    return key;
}
