#include "wallet/key_records.h"

#include "hashing/double_sha256.h"
#include "wallet/wallet_records.h"

#include <stdexcept>

namespace {

CPubKey TakePubKey(CDataStream& key)
{
    const auto pubkey = Take<CPubKey>(key);
    if (!pubkey.IsValid())
        ThrowDamaged("CPubKey corrupt");
    return pubkey;
}

} // namespace

void ThrowDamaged(const std::string& strWhat)
{
    throw std::runtime_error("Error reading wallet database: " + strWhat);
}

bool IsKeyRecordType(const std::string& strType)
{
    return strType == "key" || strType == "wkey" || strType == "mkey" || strType == "ckey";
}

std::pair<CPubKey, CKey> ReadPlainKey(const std::string& strType, CDataStream& key, CDataStream& value)
{
    const CPubKey pubkey = TakePubKey(key);
    const CPrivKey privkey = strType == "wkey" ? Take<CWalletKeyRecord>(value).vchPrivKey : Take<CPrivKey>(value);

    // A hash of both vouches for the pair; without it, as old files are, the keys are checked, which is slow.
    const uint256 hash = value.empty() ? uint256() : Take<uint256>(value);
    if (!hash.IsNull()) {
        CPrivKey both(pubkey.begin(), pubkey.end());
        both.insert(both.end(), privkey.begin(), privkey.end());
        if (DoubleSha256(both) != hash)
            ThrowDamaged("CPubKey/CPrivKey corrupt");
    }
    CKey secret;
    if (!secret.LoadFromDer(privkey, pubkey, !hash.IsNull()))
        ThrowDamaged("CPrivKey corrupt");
    return {pubkey, secret};
}

std::pair<CPubKey, std::vector<unsigned char>> ReadCryptedKey(CDataStream& key, CDataStream& value)
{
    const CPubKey pubkey = TakePubKey(key);
    return {pubkey, Take<std::vector<unsigned char>>(value)};
}
