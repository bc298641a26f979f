/*
 * Runs the notifier against a real ZeroMQ subscriber over an ipc socket in a temporary directory.
 * The fixture holds the regtest genesis block, which serves as the tip and as the source of the
 * transaction, and its notifiers put all their options on one address. Tests that receive messages
 * first call WaitForSubscriber, since a subscription takes effect only some time after connecting,
 * and then check what arrives.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/encodings.h"
#include "support/record_hex.h"
#include "support/temporary_directory.h"
#include "zmq/notification_interface.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <zmq.h>

namespace {

using testing::ElementsAre;

struct CMessage
{
    std::string topic;
    std::string body; // as hex
    uint32_t nCount = 0;
};

class CSubscriber
{
public:
    explicit CSubscriber(const std::string& address) : context(zmq_ctx_new()), socket(zmq_socket(context, ZMQ_SUB))
    {
        // A prefix of length 0 matches every topic; without a subscription a SUB socket delivers
        // nothing.
        EXPECT_EQ(zmq_setsockopt(socket, ZMQ_SUBSCRIBE, "", 0), 0);
        EXPECT_EQ(zmq_connect(socket, address.c_str()), 0);
    }
    ~CSubscriber()
    {
        // The socket goes first: zmq_ctx_term blocks while one is open.
        zmq_close(socket);
        zmq_ctx_term(context);
    }

    // False when none comes within so many milliseconds.
    bool Receive(CMessage& message, int nTimeoutMs)
    {
        zmq_setsockopt(socket, ZMQ_RCVTIMEO, &nTimeoutMs, sizeof nTimeoutMs);
        std::vector<std::string> frames;
        // ZeroMQ delivers a multipart message whole, so the timeout can strike only at the first
        // frame. `message` is then left as it was, on which WaitForSubscriber relies.
        for (int fMore = 1; fMore;) {
            zmq_msg_t frame;
            zmq_msg_init(&frame);
            if (zmq_msg_recv(&frame, socket, 0) < 0)
                return false;
            frames.emplace_back(static_cast<const char*>(zmq_msg_data(&frame)), zmq_msg_size(&frame));
            fMore = zmq_msg_more(&frame);
            zmq_msg_close(&frame);
        }
        EXPECT_EQ(frames.size(), 3u);
        message.topic = frames[0];
        const auto* const pBody = reinterpret_cast<const unsigned char*>(frames[1].data());
        message.body = HexEncode(pBody, pBody + frames[1].size());
        EXPECT_EQ(frames[2].size(), 4u);
        // Undoes the byte order of SendTopicMessage: 2, 1, 0, 0 gives 2 + 256 = 258.
        message.nCount = 0;
        for (size_t i = 0; i < 4; ++i)
            message.nCount |= uint32_t{static_cast<unsigned char>(frames[2][i])} << 8 * i;
        return true;
    }
    CMessage Receive()
    {
        CMessage message;
        EXPECT_TRUE(Receive(message, 30'000));
        return message;
    }

private:
    // Declared before the socket, whose initializer needs it.
    void* const context;
    void* const socket;
};

class ZmqNotifications : public testing::Test
{
protected:
    ZmqNotifications()
    {
        SelectNetworkParams(NET_REGTEST);
        block = Params().GenesisBlock();
        pindex = blockIndex.Insert(block.GetHash(), CBlockIndex(block)).first;
    }

    std::shared_ptr<CZMQNotificationInterface> Create(std::initializer_list<const char*> options)
    {
        std::map<std::string, std::string> args;
        for (const char* option : options)
            args[option] = address;
        return CZMQNotificationInterface::CreateFromOptions(args, [this](const CBlockIndex& index) {
            EXPECT_EQ(&index, pindex);
            // Looked up at each call, so a test can make the block unreadable after the notifier
            // exists.
            return fReadable ? std::make_shared<const CBlock>(block) : nullptr;
        });
    }

    // What is published before the subscriber has arrived is lost. Returns with nothing left to receive.
    void WaitForSubscriber(CZMQNotificationInterface& notifier, CSubscriber& subscriber)
    {
        CMessage message;
        do
            notifier.TransactionSynced(block.vtx[0], nullptr);
        while (!subscriber.Receive(message, 10));
        // Drains the queue. The last message received holds the highest count: if that is 6, the
        // next one will have 7.
        while (subscriber.Receive(message, 100))
            ;
        nBefore = message.nCount + 1;
    }

    CTemporaryDirectory directory;
    const std::string address = "ipc://" + (directory.path() / "socket").string();
    CBlock block;
    BlockHashMap blockIndex;
    const CBlockIndex* pindex;
    bool fReadable = true;
    uint32_t nBefore = 0; // messages about transactions, of each kind
};

// The kinds share one socket, so their messages come in one sequence, in the order of kKinds and
// not of the options. Only the counts of hashtx and rawtx start at nBefore, because waiting
// published nothing else: with nBefore = 7, hashtx has 7 and 8, hashtxlock 0 and 1.
TEST_F(ZmqNotifications, HaveATopicABodyAndACount)
{
    const auto notifier =
        Create({"-zmqpubrawtx", "-zmqpubhashtx", "-zmqpubrawblock", "-zmqpubhashblock", "-zmqpubhashtxlock"});
    ASSERT_TRUE(notifier);
    CSubscriber subscriber(address);
    WaitForSubscriber(*notifier, subscriber);

    const CTransaction& tx = block.vtx[0];
    for (uint32_t i = 0; i < 2; ++i) {
        notifier->TransactionSynced(tx, &block);
        notifier->TransactionLocked(tx);
        notifier->TipUpdated(pindex);
        const CMessage expected[] = {
            {"hashtx", tx.GetHash().ToText(), nBefore + i},
            {"rawtx", HexOf(tx), nBefore + i},
            {"hashtxlock", tx.GetHash().ToText(), i},
            {"hashblock", block.GetHash().ToText(), i},
            {"rawblock", HexOf(block), i},
        };
        for (const CMessage& message : expected) {
            const CMessage received = subscriber.Receive();
            EXPECT_EQ(received.topic, message.topic);
            EXPECT_EQ(received.body, message.body);
            EXPECT_EQ(received.nCount, message.nCount) << message.topic;
        }
    }
}

TEST_F(ZmqNotifications, GoOnWithoutThePublisherThatFailed)
{
    const auto notifier = Create({"-zmqpubhashtx", "-zmqpubrawblock", "-zmqpubhashblock"});
    ASSERT_TRUE(notifier);
    CSubscriber subscriber(address);
    WaitForSubscriber(*notifier, subscriber);
    // The raw publisher is dropped at the first tip, while the hash is sent. The second tip can be
    // read again but brings only a hash, so two hashblock messages come in a row.
    fReadable = false;
    notifier->TipUpdated(pindex);
    fReadable = true;
    notifier->TipUpdated(pindex);
    notifier->TransactionSynced(block.vtx[0], nullptr);
    EXPECT_EQ(subscriber.Receive().topic, "hashblock");
    EXPECT_EQ(subscriber.Receive().topic, "hashblock");
    EXPECT_EQ(subscriber.Receive().topic, "hashtx");
}

TEST_F(ZmqNotifications, NeverWaitForASlowSubscriber)
{
    const auto notifier = Create({"-zmqpubhashtx"});
    ASSERT_TRUE(notifier);
    CSubscriber subscriber(address);
    WaitForSubscriber(*notifier, subscriber);
    constexpr uint32_t kMore = 50'000; // than the queues hold
    // Nobody receives during this loop. A PUB socket drops messages for a subscriber whose queue
    // is full, so the loop ends and fewer than kMore arrive.
    for (uint32_t i = 0; i < kMore; ++i)
        notifier->TransactionSynced(block.vtx[0], nullptr);
    uint32_t nReceived = 0;
    for (CMessage message; subscriber.Receive(message, 100);)
        ++nReceived;
    EXPECT_GT(nReceived, 0u);
    EXPECT_LT(nReceived, kMore);
}

TEST_F(ZmqNotifications, NeedAnAddressThatIsFree)
{
    EXPECT_FALSE(Create({}));
    const auto notifier = Create({"-zmqpubhashtx"});
    ASSERT_TRUE(notifier);
    // kKinds puts hashblock before hashtx, so the first address is already bound when "nowhere",
    // which is no ZeroMQ endpoint, fails.
    const std::map<std::string, std::string> args{{"-zmqpubhashblock", address + "2"}, {"-zmqpubhashtx", "nowhere"}};
    EXPECT_TRUE(CZMQNotificationInterface::IsWanted(args));
    // An empty reader will do, as it is called only for raw blocks.
    EXPECT_FALSE(CZMQNotificationInterface::CreateFromOptions(args, {}));
    // Ending the failed notifier's context waited until its socket was closed, so the address can
    // be bound again at once.
    EXPECT_TRUE(CZMQNotificationInterface::CreateFromOptions({{"-zmqpubhashblock", address + "2"}}, {}))
        << "the one that failed has kept its first address";
}

} // namespace
