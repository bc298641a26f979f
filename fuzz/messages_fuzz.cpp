/*
 * Cuts the same input in two ways, feeds both to a CReceivedMessages queue and compares the
 * payloads that come out. The payload lengths are summed with their headers, so a message made of
 * bytes that never came would fail.
 */
#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "net/received_messages.h"

#include <algorithm>

// What a peer sends becomes the same messages however the connection cuts it, and never more bytes than came.
static std::vector<CReceivedMessage> MessagesOf(std::span<const unsigned char> bytes, size_t nPiece)
{
    CReceivedMessages queue;
    while (!bytes.empty()) {
        // nPiece is zero just when the input is empty, and then the loop never starts; with bytes
        // left, a zero would make it run for ever.
        const size_t n = std::min(nPiece, bytes.size());
        if (queue.Append(bytes.first(n)) == CReceivedMessages::Outcome::Oversized)
            break;
        bytes = bytes.subspan(n);
    }
    std::vector<CReceivedMessage> messages;
    while (auto message = queue.Take(0))
        messages.push_back(std::move(*message));
    ASSERT(!queue.IsFull(0));
    return messages;
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    [[maybe_unused]] static const bool fSelected = (SelectNetworkParams(NET_REGTEST), true);
    const auto whole = MessagesOf({data, nSize}, nSize);
    const auto pieces = MessagesOf({data, nSize}, 1 + nSize % 7);
    size_t nTotal = 0;
    ASSERT(whole.size() == pieces.size());
    for (size_t i = 0; i < whole.size(); ++i) {
        ASSERT(whole[i].vPayload.str() == pieces[i].vPayload.str());
        whole[i].hdr.IsValid();
        nTotal += CMessageHeader::SIZE + whole[i].vPayload.size();
    }
    ASSERT(nTotal <= nSize);
    return 0;
}
