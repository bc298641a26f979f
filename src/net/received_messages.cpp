#include "net/received_messages.h"

#include "foundation/clock.h"

#include <algorithm>

namespace {

// What a header alone can make us reserve. After that the buffer grows with what has arrived.
constexpr size_t kFirstReserve = 256 * 1024;

// Many peers that only ask could fill the memory before we come to answer them. Small messages lose nothing by waiting
// on the way.
constexpr size_t kMaxOthers = 1'000'000;

size_t MemoryOf(const CReceivedMessage& message)
{
    return sizeof(CReceivedMessage) + message.vPayload.capacity();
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
        if (incoming->vPayload.size() == incoming->hdr.nMessageSize) {
            incoming->nReceivedMicros = GetTimeUs();
            nMemoryWaiting += MemoryOf(*incoming);
            incoming->nNumber = nCompleted++;
            const bool fBlock = incoming->hdr.CommandText() == "block";
            nMemoryOfOthers += fBlock ? 0 : MemoryOf(*incoming);
            (fBlock ? vBlocks : vOthers).push_back(std::move(*incoming));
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
    if (payload.empty())
        payload.reserve(std::min(nAnnounced, kFirstReserve));
    payload.write(bytes.data(), n);
    return n;
}

std::optional<CReceivedMessage> CReceivedMessages::Take(int nStreamVersion, bool fBlocksOnly)
{
    LOCK(cs_vRecvMsg);
    if (!HasMessage(fBlocksOnly))
        return {};
    std::deque<CReceivedMessage>& queue = fBlocksOnly || IsBlockFirst() ? vBlocks : vOthers;
    std::optional<CReceivedMessage> message(std::move(queue.front()));
    queue.pop_front();
    nMemoryWaiting -= MemoryOf(*message);
    nMemoryOfOthers -= &queue == &vOthers ? MemoryOf(*message) : 0;
    message->vPayload.SetStreamVersion(nStreamVersion);
    return message;
}

bool CReceivedMessages::IsBlockFirst() const
{
    return vOthers.empty() || (!vBlocks.empty() && vBlocks.front().nNumber < vOthers.front().nNumber);
}

bool CReceivedMessages::HasMessage(bool fBlocksOnly) const
{
    LOCK(cs_vRecvMsg);
    return !vBlocks.empty() || (!fBlocksOnly && !vOthers.empty());
}

std::vector<unsigned char> CReceivedMessages::CopyBlockAfter(uint64_t& nNumber) const
{
    LOCK(cs_vRecvMsg);
    const auto found = std::ranges::upper_bound(vBlocks, nNumber, {}, &CReceivedMessage::nNumber);
    if (found == vBlocks.end())
        return {};
    nNumber = found->nNumber;
    return {found->vPayload.begin(), found->vPayload.end()};
}

int64_t CReceivedMessages::TakenUntilMicros() const
{
    LOCK(cs_vRecvMsg);
    int64_t nTime = GetTimeUs();
    for (const auto* queue : {&vBlocks, &vOthers})
        if (!queue->empty())
            nTime = std::min(nTime, queue->front().nReceivedMicros);
    return nTime;
}

bool CReceivedMessages::HasBlockOrPart() const
{
    LOCK(cs_vRecvMsg);
    return !vBlocks.empty() || (incoming && incoming->hdr.CommandText() == "block");
}

bool CReceivedMessages::IsFull(size_t nLimit) const
{
    LOCK(cs_vRecvMsg);
    if (!HasMessage())
        return false;
    const size_t nFirst = MemoryOf((IsBlockFirst() ? vBlocks : vOthers).front());
    const size_t nArriving = incoming ? MemoryOf(*incoming) : 0;
    return nMemoryWaiting - nFirst + nArriving > nLimit || nMemoryOfOthers > kMaxOthers;
}

bool CReceivedMessages::IsEmpty() const
{
    LOCK(cs_vRecvMsg);
    return !HasMessage() && !incoming && nHeaderBytesRead == 0;
}
