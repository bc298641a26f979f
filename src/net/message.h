#pragma once

#include "foundation/serialize.h"
#include "foundation/uint256.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// What stands in front of every message between two peers.
struct CMessageHeader
{
    static constexpr size_t SIZE = 24;
    static constexpr size_t MESSAGE_SIZE_OFFSET = 16;
    static constexpr size_t CHECKSUM_OFFSET = 20;

    std::array<unsigned char, 4> pchStart; // of the selected network
    std::array<char, 12> pchCommandName{}; // padded with zero bytes; a full one ends without
    uint32_t nMessageSize = 0xffffffff;    // of what follows the header; not valid until somebody sets it
    uint32_t nChecksum = 0;

    CMessageHeader();
    // At most 12 characters of the command count.
    CMessageHeader(std::string_view command, uint32_t nMessageSizeIn);

    std::string CommandText() const;
    // Whether it belongs to our network, names a printable command and announces no more than MAX_SIZE bytes.
    bool IsValid() const;

    SERIALIZE_FIELDS(pchStart, pchCommandName, nMessageSize, nChecksum)
};

// What a header's `nChecksum` is for this payload.
uint32_t MessageChecksum(std::span<const unsigned char> payload);

// A whole message as it goes over the wire, built as a stream: its values are written one after the other.
class CMessageWriter
{
public:
    CMessageWriter(std::string_view command, int nVersion);

    void write(const void* data, size_t n)
    {
        const auto* bytes = static_cast<const unsigned char*>(data);
        vMessage.insert(vMessage.end(), bytes, bytes + n);
    }
    void reserve(size_t nPayload) { vMessage.reserve(CMessageHeader::SIZE + nPayload); }

    // Fills in size and checksum. Ends the message.
    std::vector<unsigned char> Finish() &&;

    // The message so far, header and all: tests damage it here.
    std::vector<unsigned char>& Bytes() { return vMessage; }

    int GetStreamType() const { return STREAM_NETWORK; }
    int GetVersion() const { return nStreamVersion; }

private:
    std::vector<unsigned char> vMessage;
    int nStreamVersion;
};

// Kinds of objects that peers announce to each other and ask for. Numbers above MSG_MN_PING have no name.
enum InventoryType : int32_t
{
    MSG_TX = 1,
    MSG_BLOCK,
    MSG_FILTERED_BLOCK,
    MSG_TXLOCK_REQUEST,
    MSG_TXLOCK_VOTE,
    MSG_SPORK,
    MSG_MASTERNODE_WINNER,
    MSG_MASTERNODE_SCANNING_ERROR,
    MSG_BUDGET_VOTE,
    MSG_BUDGET_PROPOSAL,
    MSG_BUDGET_FINALIZED,
    MSG_BUDGET_FINALIZED_VOTE,
    MSG_MASTERNODE_QUORUM,
    MSG_MASTERNODE_ANNOUNCE,
    MSG_MASTERNODE_PING,
    MSG_COMMUNITY_PROPOSAL,
    MSG_COMMUNITY_VOTE,
    MSG_SPEND_PROOF,
};

// Names an object that somebody has or wants.
struct CInv
{
    int32_t type = 0; // an InventoryType, or whatever number a stranger sent
    uint256 hash;

    CInv() = default;
    CInv(int32_t typeIn, const uint256& hashIn) : type(typeIn), hash(hashIn) {}
    // By the type's name as GetCommand gives it. An unknown name leaves the type 0.
    CInv(std::string_view typeName, const uint256& hashIn);

    bool HasKnownType() const { return type >= MSG_TX && type <= MSG_SPEND_PROOF; }
    // Of no use to peers without a masternode layer.
    bool IsMasternodeLayerType() const { return type > MSG_TXLOCK_VOTE; }

    std::string GetCommand() const; // "UNKNOWN" for a type without a name
    std::string ToString() const;

    // By type, then by hash as a number.
    auto operator<=>(const CInv&) const = default;
    SERIALIZE_FIELDS(type, hash)
};
