/*
 * Builds and checks the header in front of a message, and turns inventory types into names and
 * back. CMessageWriter first writes a header with size and checksum 0, callers stream the payload
 * behind it, and Finish patches both numbers in place once the payload is complete. Headers take
 * their start bytes from the selected network, so the network must be selected before a header is
 * made.
 */
#include "net/message.h"

#include "chaindata/chain_params.h"
#include "foundation/log.h"
#include "hashing/double_sha256.h"

#include <algorithm>
#include <cstring>

CMessageHeader::CMessageHeader() : pchStart(Params().GetMessageStart()) {}

CMessageHeader::CMessageHeader(std::string_view command, uint32_t nMessageSizeIn) : CMessageHeader()
{
    // Copies at most 12 characters and no terminator. The array was zeroed beforehand, so a
    // shorter name is already padded.
    command.copy(pchCommandName.data(), pchCommandName.size());
    nMessageSize = nMessageSizeIn;
}

std::string CMessageHeader::CommandText() const
{
    return {pchCommandName.begin(), std::find(pchCommandName.begin(), pchCommandName.end(), '\0')};
}

bool CMessageHeader::IsValid() const
{
    if (pchStart != Params().GetMessageStart())
        return false;

    const auto IsPrintable = [](char c) { return c >= ' ' && c <= '~'; };
    // Nothing but zeros may follow the first zero, so a name cannot carry hidden bytes behind its
    // visible end.
    const auto endOfName = std::find(pchCommandName.begin(), pchCommandName.end(), '\0');
    if (!std::all_of(pchCommandName.begin(), endOfName, IsPrintable) ||
        std::any_of(endOfName, pchCommandName.end(), [](char c) { return c != '\0'; }))
        return false;

    if (nMessageSize > MAX_SIZE) {
        LogLimited("CMessageHeader::IsValid() : (%s, %u bytes) nMessageSize > MAX_SIZE\n", CommandText(), nMessageSize);
        return false;
    }
    return true;
}

uint32_t MessageChecksum(std::span<const unsigned char> payload)
{
    const uint256 hash = DoubleSha256(payload);
    uint32_t nChecksum;
    // Takes the first four bytes of the hash as they lie in memory.
    std::memcpy(&nChecksum, hash.data(), sizeof nChecksum);
    return nChecksum;
}

CMessageWriter::CMessageWriter(std::string_view command, int nVersion) : nStreamVersion(nVersion)
{
    ::Serialize(*this, CMessageHeader(command, 0));
}

std::vector<unsigned char> CMessageWriter::Finish() &&
{
    // Relies on the header that the constructor wrote: without those SIZE bytes, subspan would
    // start past the end.
    const std::span<const unsigned char> payload = std::span(vMessage).subspan(CMessageHeader::SIZE);
    const auto nSize = static_cast<uint32_t>(payload.size());
    const uint32_t nChecksum = MessageChecksum(payload);
    std::memcpy(vMessage.data() + CMessageHeader::MESSAGE_SIZE_OFFSET, &nSize, sizeof nSize);
    std::memcpy(vMessage.data() + CMessageHeader::CHECKSUM_OFFSET, &nChecksum, sizeof nChecksum);
    return std::move(vMessage);
}

namespace {

// By type. The first is the name of no type.
constexpr std::array<std::string_view, 16> kInventoryNames{
    "ERROR",
    "tx",
    "block",
    "filtered block",
    "tx lock request",
    "tx lock vote",
    "spork",
    "mn winner",
    "mn scan error",
    "mn budget vote",
    "mn budget proposal",
    "mn budget finalized",
    "mn budget finalized vote",
    "mn quorum",
    "mn announce",
    "mn ping",
};

} // namespace

CInv::CInv(std::string_view typeName, const uint256& hashIn) : hash(hashIn)
{
    // The search skips "ERROR", but the index still counts from it, which makes "tx" 1.
    const auto name = std::find(kInventoryNames.begin() + 1, kInventoryNames.end(), typeName);
    if (name != kInventoryNames.end())
        type = static_cast<int32_t>(name - kInventoryNames.begin());
    else
        LogFormatCategory("net", "CInv::CInv(string, uint256) : unknown type '%s'\n", typeName);
}

std::string CInv::GetCommand() const
{
    // The type may be any number, so the range is checked before it becomes an index. Types 16 to
    // 18 are known but have no entry in the array.
    if (type >= MSG_TX && type <= MSG_MASTERNODE_PING)
        return std::string(kInventoryNames[static_cast<size_t>(type)]);
    LogFormatCategory("net", "CInv::GetCommand() : type=%d unknown type\n", type);
    return "UNKNOWN";
}

std::string CInv::ToString() const
{
    return GetCommand() + " " + hash.ToText();
}
