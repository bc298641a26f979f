/*
 * Feeds hand-made byte sequences to a receive queue and checks what comes out, in which order, and
 * when the queue calls itself full. Each test starts with an empty queue and puts messages in
 * through one helper, whose payload sizes double as labels: a message is recognized afterwards by
 * how many bytes it holds. Nothing touches a socket, and a single thread does the appending and
 * the taking.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "net/received_messages.h"

#include <gtest/gtest.h>

namespace {

using Outcome = CReceivedMessages::Outcome;

class ReceivedMessages : public testing::Test
{
protected:
    ReceivedMessages() { SelectNetworkParams(NET_REGTEST); }

    // A header that announces `nSize` bytes, and `nSent` of them.
    static std::vector<unsigned char> Message(uint32_t nSize, size_t nSent, const char* command = "block")
    {
        CDataStream stream(STREAM_NETWORK, 0);
        stream << CMessageHeader(command, nSize);
        std::vector<unsigned char> bytes(stream.begin(), stream.end());
        // The payload is zeros, and no checksum is made for it. With `nSent` below `nSize` the
        // message stays unfinished, and the next bytes appended go on with it.
        bytes.resize(bytes.size() + nSent);
        return bytes;
    }

    static constexpr size_t kLimit = 100'000;
    CReceivedMessages queue;
};

} // namespace

TEST_F(ReceivedMessages, CountWhatTheyTakeInMemory)
{
    // A small message has 25 bytes on the wire, and much more here.
    size_t nMessages = 0;
    for (; !queue.IsFull(kLimit); ++nMessages)
        EXPECT_EQ(queue.Append(Message(1, 1)), Outcome::Completed);
    // The first message is not counted, and the last one crosses the limit. If each costs c bytes,
    // the loop ends after kLimit / c rounded down, plus 2.
    EXPECT_LE(nMessages, kLimit / (sizeof(CReceivedMessage) + 32) + 2) << "no allocation takes less than 32 bytes";
    // One fewer waits behind the first now, which brings the sum back to the limit or below.
    queue.Take(0);
    EXPECT_FALSE(queue.IsFull(kLimit));
    while (queue.Take(0)) {
    }
    EXPECT_TRUE(queue.IsEmpty());
}

TEST_F(ReceivedMessages, ShowTheBlocksThatWait)
{
    // The sizes name the messages: blocks 1, 2 and 4, with an "inv" of 3 bytes between them that
    // the search has to pass over.
    for (const uint32_t nSize : {1, 2, 3, 4})
        queue.Append(Message(nSize, nSize, nSize == 3 ? "inv" : "block"));
    uint64_t nNumber = queue.Take(0)->nNumber;
    EXPECT_EQ(queue.CopyBlockAfter(nNumber).size(), 2);
    // The call before moved `nNumber` on to block 2, so the same call now finds the next one.
    EXPECT_EQ(queue.CopyBlockAfter(nNumber).size(), 4);
    EXPECT_TRUE(queue.CopyBlockAfter(nNumber).empty());
    EXPECT_EQ(queue.Take(0)->vPayload.size(), 2) << "it waits on";
}

TEST_F(ReceivedMessages, KeepTheirOrderWhenAnswersAreTakenFirst)
{
    const auto Take = [this](bool fAnswersOnly = false) {
        const std::optional<CReceivedMessage> message = queue.Take(0, fAnswersOnly);
        return message ? message->hdr.CommandText() + std::to_string(message->vPayload.size()) : "";
    };
    // Each message gets its place in the row as its size, so "block3" is the third to arrive.
    uint32_t nSize = 0;
    for (const char* command : {"ping", "tx", "block", "inv", "ix", "block", "txlvote", "spendproof"}) {
        ++nSize;
        queue.Append(Message(nSize, nSize, command));
    }
    // "tx2" is older and an answer too, but blocks come first.
    EXPECT_EQ(Take(true), "block3") << "nothing holds up a block";
    // Plain takes follow the order of arrival over all kinds, and the block taken early leaves
    // only a gap.
    for (const char* expected : {"ping1", "tx2", "inv4", "ix5", "block6"})
        EXPECT_EQ(Take(), expected);
    // It passes "txlvote7", which is older but does not count as an answer. So nothing is left for
    // the next call of this sort, though a message still waits.
    EXPECT_EQ(Take(true), "spendproof8");
    EXPECT_FALSE(queue.HasMessage(true));
    EXPECT_EQ(Take(true), "");
    EXPECT_EQ(Take(), "txlvote7");
}

TEST_F(ReceivedMessages, TellWhatWaitsHereAndSinceWhen)
{
    // Two looks a millisecond apart agree only if the time belongs to a message. With nothing
    // complete in the queue the answer is the present, which moves on.
    const auto HoldsTimeStill = [this] {
        const int64_t nBefore = queue.TakenUntilMicros();
        SleepMillis(1);
        return queue.TakenUntilMicros() == nBefore;
    };
    EXPECT_FALSE(HoldsTimeStill());
    queue.Append(Message(0, 0, "ping"));
    EXPECT_TRUE(HoldsTimeStill());
    EXPECT_FALSE(queue.HasBlockOrPart());
    queue.Append(Message(2, 1, "block"));
    EXPECT_TRUE(queue.HasBlockOrPart());
    queue.Take(0);
    // Half a block is here, but an incomplete message does not hold the time.
    EXPECT_FALSE(HoldsTimeStill());
    // The second of the two announced bytes completes the block.
    queue.Append(std::vector<unsigned char>(1));
    EXPECT_TRUE(HoldsTimeStill());
    EXPECT_TRUE(queue.HasBlockOrPart());
}

TEST_F(ReceivedMessages, CountOnlyWhatWaitsBehindTheFirst)
{
    const std::vector<unsigned char> message = Message(500'000, 500'000);
    const auto bytes = std::span(message);
    // These 400,000 bytes include the header. They exceed kLimit four times over, yet nothing
    // stands before them.
    EXPECT_EQ(queue.Append(bytes.first(400'000)), Outcome::Incomplete);
    EXPECT_FALSE(queue.IsFull(kLimit)) << "nobody could ever take the message";
    EXPECT_FALSE(queue.IsEmpty());
    EXPECT_FALSE(queue.HasMessage());
    EXPECT_EQ(queue.Append(bytes.subspan(400'000)), Outcome::Completed);
    EXPECT_FALSE(queue.IsFull(kLimit));
    // The same beginning now lies behind a complete message, and therefore counts.
    EXPECT_EQ(queue.Append(bytes.first(400'000)), Outcome::Incomplete);
    EXPECT_TRUE(queue.IsFull(kLimit));

    const std::optional<CReceivedMessage> taken = queue.Take(70920);
    ASSERT_TRUE(taken);
    EXPECT_EQ(taken->vPayload.size(), 500'000U);
    EXPECT_EQ(taken->vPayload.GetVersion(), 70920);
    // The unfinished message has become the first again.
    EXPECT_FALSE(queue.IsFull(kLimit));
}

TEST_F(ReceivedMessages, CountWhatIsNotDoneWith)
{
    // More than 1 MB that is no block. Once it is taken the queue is empty, so only the memory
    // still kept can make it full.
    queue.Append(Message(1'100'000, 1'100'000, "inv"));
    EXPECT_TRUE(queue.Take(0));
    EXPECT_TRUE(queue.IsFull(kLimit)) << "somebody is at it";
    queue.NoteStillKept(0);
    EXPECT_FALSE(queue.IsFull(kLimit));
}

TEST_F(ReceivedMessages, EndWithTheHeaderThatAnnouncesTooMuch)
{
    // The largest size allowed is still accepted. One byte more is refused on the header alone,
    // before any payload comes. That needs a second queue, because this one now waits for payload.
    EXPECT_EQ(queue.Append(Message(CReceivedMessages::MAX_PAYLOAD, 0)), Outcome::Incomplete);
    CReceivedMessages other;
    EXPECT_EQ(other.Append(Message(CReceivedMessages::MAX_PAYLOAD + 1, 0)), Outcome::Oversized);
    EXPECT_FALSE(other.HasMessage());
}
