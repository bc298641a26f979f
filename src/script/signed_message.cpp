#include "script/signed_message.h"

#include "foundation/version.h"
#include "hashing/hashing_stream.h"

uint256 SignedMessageDigest(const std::string& strMessage)
{
    static const std::string strMessageMagic = "ZelqNor Signed Message:\n";
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    hasher << strMessageMagic << strMessage;
    return hasher.GetHash();
}
