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
#include <vector>

// A message as a peer sent it. Nobody has looked at its header or its checksum yet.
struct CReceivedMessage
{
    CMessageHeader hdr;
    CDataStream vPayload;
    int64_t nReceivedMicros; // when its last byte came
    uint64_t nNumber;        // among those of the peer
};

// Cuts what a peer sends into messages, and keeps them for whoever handles them. One thread appends, another takes.
//
// Blocks and payments ("tx", "ix", "spendproof") are what a peer sends because we have asked for it. They can be taken
// before everything else that waits, blocks first.
class CReceivedMessages
{
public:
    // No message may announce more.
    static constexpr uint32_t MAX_PAYLOAD = 0x200000;

    enum class Outcome
    {
        Incomplete,
        Completed, // at least one message is new
        Oversized, // a header announces too much: the connection is to end
    };
    // Takes memory as bytes arrive, not as headers promise them.
    Outcome Append(std::span<const unsigned char> bytes);

    // The oldest complete message. Or the oldest block, and without one the oldest payment.
    std::optional<CReceivedMessage> Take(int nStreamVersion, bool fAnswersOnly = false);
    bool HasMessage(bool fAnswersOnly = false) const;
    // The payload of the oldest block that came after the message with this number, which becomes its own. The block
    // waits on. Empty when there is none.
    std::vector<unsigned char> CopyBlockAfter(uint64_t& nNumber) const;
    // When the oldest of them came, and now without one: whatever came before was taken.
    int64_t TakenUntilMicros() const;
    // A block waits, or has begun to arrive.
    bool HasBlockOrPart() const;

    // More than `nLimit` bytes wait behind the first message, counted as they lie in memory, or more than 1 MB of other
    // messages than blocks: the peer is not read from until some were taken. What was taken counts with the latter
    // until NoteStillKept says otherwise.
    bool IsFull(size_t nLimit) const;
    void NoteStillKept(size_t nBytes); // of all other messages than blocks that were taken until now
    // Nothing waits, not even the beginning of a message.
    bool IsEmpty() const;

private:
    size_t AppendToHeader(std::span<const unsigned char> bytes) REQUIRES(cs_vRecvMsg);
    size_t AppendToPayload(std::span<const unsigned char> bytes) REQUIRES(cs_vRecvMsg);

    // Apart, so that nobody has to look for a block among many others.
    enum Kind : uint8_t
    {
        BLOCKS,
        PAYMENTS,
        OTHERS,
        KINDS
    };
    static Kind KindOf(const CReceivedMessage& message);
    // Of the message that comes first, if there is any.
    Kind FirstKind(bool fAnswersOnly = false) const REQUIRES(cs_vRecvMsg);

    mutable CRecursiveMutex cs_vRecvMsg;
    std::array<std::deque<CReceivedMessage>, KINDS> queues GUARDED_BY(cs_vRecvMsg);
    uint64_t nCompleted GUARDED_BY(cs_vRecvMsg) = 0;
    size_t nMemoryWaiting GUARDED_BY(cs_vRecvMsg) = 0; // of the complete messages
    size_t nMemoryWithoutBlocks GUARDED_BY(cs_vRecvMsg) = 0;
    size_t nMemoryStillKept GUARDED_BY(cs_vRecvMsg) = 0;

    // The message that arrives.
    std::array<unsigned char, CMessageHeader::SIZE> headerBytes GUARDED_BY(cs_vRecvMsg);
    size_t nHeaderBytesRead GUARDED_BY(cs_vRecvMsg) = 0;
    std::optional<CReceivedMessage> incoming GUARDED_BY(cs_vRecvMsg); // once its header is complete
};
