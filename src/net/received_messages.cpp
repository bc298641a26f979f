/*
 * Cuts a peer's byte stream into messages and keeps them in queues for blocks, payments and the
 * rest. Append fills a header, then its payload, and queues the finished message with a running
 * number; Take uses these numbers to hand out the oldest, or takes blocks before payments when
 * just answers are wanted. Both keep the memory counters in step under cs_vRecvMsg, and IsFull
 * judges by them whether more should be read.
 */
#include "net/received_messages.h"

#include "foundation/clock.h"

#include <algorithm>

namespace {

// What a header alone can make us reserve. After that the buffer grows with what has arrived.
constexpr size_t kFirstReserve = 256 * 1024;

// Many peers that only ask could fill the memory before we come to answer them. Small messages lose nothing by waiting
// on the way.
constexpr size_t kMaxWithoutBlocks = 1'000'000;

// Append adds this and Take subtracts it, so it must give the same value both times. Nothing may
// change the payload's capacity in between.
size_t MemoryOf(const CReceivedMessage& message)
{
    constexpr size_t kAllocator = 32; // what a payload takes besides, and all that one of some bytes takes
    return sizeof(CReceivedMessage) + message.vPayload.capacity() + kAllocator;
}

} // namespace

CReceivedMessages::Outcome CReceivedMessages::Append(std::span<const unsigned char> bytes)
{
    LOCK(cs_vRecvMsg);
    auto outcome = Outcome::Incomplete;
    while (!bytes.empty()) {
        bytes = bytes.subspan(incoming ? AppendToPayload(bytes) : AppendToHeader(bytes));
        if (!incoming)
            continue;
        if (incoming->hdr.nMessageSize > MAX_PAYLOAD)
            return Outcome::Oversized;
        // Checked right after the header too, so a message without payload is complete at once.
        if (incoming->vPayload.size() == incoming->hdr.nMessageSize) {
            incoming->nReceivedMicros = GetTimeUs();
            nMemoryWaiting += MemoryOf(*incoming);
            incoming->nNumber = nCompleted++;
            const Kind kind = KindOf(*incoming);
            nMemoryWithoutBlocks += kind == BLOCKS ? 0 : MemoryOf(*incoming);
            queues[kind].push_back(std::move(*incoming));
            incoming.reset();
            outcome = Outcome::Completed;
        }
    }
    return outcome;
}

size_t CReceivedMessages::AppendToHeader(std::span<const unsigned char> bytes)
{
    const size_t n = std::min(bytes.size(), headerBytes.size() - nHeaderBytesRead);
    std::copy_n(bytes.begin(), n, headerBytes.begin() + nHeaderBytesRead);
    nHeaderBytesRead += n;
    if (nHeaderBytesRead == headerBytes.size()) {
        nHeaderBytesRead = 0;
        incoming.emplace(CReceivedMessage{{}, CDataStream(STREAM_NETWORK, 0), 0, 0});
        CByteReader(headerBytes, STREAM_NETWORK, 0) >> incoming->hdr;
    }
    return n;
}

size_t CReceivedMessages::AppendToPayload(std::span<const unsigned char> bytes)
{
    CDataStream& payload = incoming->vPayload;
    const size_t nAnnounced = incoming->hdr.nMessageSize;
    const size_t n = std::min(bytes.size(), nAnnounced - payload.size());
    // With 1'000'000 bytes announced and arriving in small pieces, this reserves 262'144, then
    // 524'288, then 1'000'000.
    if (payload.size() + n > payload.capacity()) // what a buffer takes that grows by itself is up to twice as much
        payload.reserve(std::min(nAnnounced, std::max(kFirstReserve, 2 * payload.capacity())));
    payload.write(bytes.data(), n);
    return n;
}

std::optional<CReceivedMessage> CReceivedMessages::Take(int nStreamVersion, bool fAnswersOnly)
{
    LOCK(cs_vRecvMsg);
    const Kind kind = FirstKind(fAnswersOnly);
    if (queues[kind].empty())
        return {};
    std::optional<CReceivedMessage> message(std::move(queues[kind].front()));
    queues[kind].pop_front();
    nMemoryWaiting -= MemoryOf(*message);
    // What is handed out still counts towards the limit, until NoteStillKept puts the measured
    // size in its place.
    if (kind != BLOCKS) {
        nMemoryWithoutBlocks -= MemoryOf(*message);
        nMemoryStillKept += MemoryOf(*message);
    }
    message->vPayload.SetStreamVersion(nStreamVersion);
    return message;
}

CReceivedMessages::Kind CReceivedMessages::KindOf(const CReceivedMessage& message)
{
    const std::string strCommand = message.hdr.CommandText();
    if (strCommand == "block")
        return BLOCKS;
    return strCommand == "tx" || strCommand == "ix" || strCommand == "spendproof" ? PAYMENTS : OTHERS;
}

CReceivedMessages::Kind CReceivedMessages::FirstKind(bool fAnswersOnly) const
{
    if (fAnswersOnly)
        return queues[BLOCKS].empty() ? PAYMENTS : BLOCKS;
    // An empty queue gets the highest number and loses to the others. If all are empty, the first
    // is chosen, so callers must check for emptiness.
    const auto NumberOfFirst = [](const auto& queue) { return queue.empty() ? UINT64_MAX : queue.front().nNumber; };
    return static_cast<Kind>(std::ranges::min_element(queues, {}, NumberOfFirst) - queues.begin());
}

bool CReceivedMessages::HasMessage(bool fAnswersOnly) const
{
    LOCK(cs_vRecvMsg);
    return !queues[FirstKind(fAnswersOnly)].empty();
}

std::vector<unsigned char> CReceivedMessages::CopyBlockAfter(uint64_t& nNumber) const
{
    LOCK(cs_vRecvMsg);
    // Numbers rise within a queue, which the binary search needs. With blocks 3, 7 and 9, asking
    // after 3 finds 7, and the next call goes on from there.
    const auto found = std::ranges::upper_bound(queues[BLOCKS], nNumber, {}, &CReceivedMessage::nNumber);
    if (found == queues[BLOCKS].end())
        return {};
    nNumber = found->nNumber;
    return {found->vPayload.begin(), found->vPayload.end()};
}

int64_t CReceivedMessages::TakenUntilMicros() const
{
    LOCK(cs_vRecvMsg);
    const std::deque<CReceivedMessage>& queue = queues[FirstKind()];
    // With nothing waiting, all that has arrived until now is taken.
    return queue.empty() ? GetTimeUs() : queue.front().nReceivedMicros;
}

bool CReceivedMessages::HasBlockOrPart() const
{
    LOCK(cs_vRecvMsg);
    return !queues[BLOCKS].empty() || (incoming && KindOf(*incoming) == BLOCKS);
}

void CReceivedMessages::NoteStillKept(size_t nBytes)
{
    LOCK(cs_vRecvMsg);
    nMemoryStillKept = nBytes;
}

bool CReceivedMessages::IsFull(size_t nLimit) const
{
    LOCK(cs_vRecvMsg);
    // Holds even with no message waiting, as what is still kept can pass the limit alone.
    if (nMemoryWithoutBlocks + nMemoryStillKept > kMaxWithoutBlocks)
        return true;
    // HasMessage locks cs_vRecvMsg again, so the mutex has to be recursive.
    if (!HasMessage())
        return false;
    // The next message is left out, so a single block larger than nLimit does not count as full:
    // 5000 - 5000 + 0 is not above 1000.
    const size_t nFirst = MemoryOf(queues[FirstKind()].front());
    const size_t nArriving = incoming ? MemoryOf(*incoming) : 0;
    return nMemoryWaiting - nFirst + nArriving > nLimit;
}

bool CReceivedMessages::IsEmpty() const
{
    LOCK(cs_vRecvMsg);
    // A header that has arrived in part counts as well.
    return !HasMessage() && !incoming && nHeaderBytesRead == 0;
}
