#pragma once

#include "foundation/data_stream.h"
#include "foundation/locks.h"
#include "net/message.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <string_view>

// A message as a peer sent it. Nobody has looked at its header or its checksum yet.
struct CReceivedMessage
{
    CMessageHeader hdr;
    CDataStream vPayload;
    int64_t nReceivedMicros; // when its last byte came
};

// Cuts what a peer sends into messages, and keeps them for whoever handles them. One thread appends, another takes.
class CReceivedMessages
{
public:
    // No message may announce more.
    static constexpr uint32_t MAX_PAYLOAD = 0x200000;

    // `nLimit`: how many bytes may wait before IsFull.
    explicit CReceivedMessages(size_t nLimitIn) : nLimit(nLimitIn) {}

    enum class Outcome
    {
        Incomplete,
        Completed, // at least one message is new
        Oversized, // a header announces too much: the connection is to end
    };
    // Takes memory as bytes arrive, not as headers promise them.
    Outcome Append(std::span<const unsigned char> bytes);

    // The oldest complete message, or the oldest one with this command.
    std::optional<CReceivedMessage> Take(int nStreamVersion, std::string_view command = {});
    bool HasMessage(std::string_view command = {}) const;

    // Enough waits, so the peer is not read from until some was taken. Never while a first message is incomplete.
    bool IsFull() const;
    // Nothing waits, not even the beginning of a message.
    bool IsEmpty() const;

private:
    size_t AppendToHeader(std::span<const unsigned char> bytes);
    size_t AppendToPayload(std::span<const unsigned char> bytes);
    std::deque<CReceivedMessage>::const_iterator Find(std::string_view command) const;

    const size_t nLimit;
    mutable CRecursiveMutex cs_vRecvMsg; // guards everything here
    std::deque<CReceivedMessage> vReceivedMessages;
    size_t nBytesWaiting = 0; // in complete messages, with their records

    // The message that arrives.
    std::array<unsigned char, CMessageHeader::SIZE> headerBytes;
    size_t nHeaderBytesRead = 0;
    std::optional<CReceivedMessage> incoming; // once its header is complete
};
