/*
 * Publishes chain events over ZeroMQ. Creation turns the options into publishers and binds their
 * sockets; publishers with the same address get the same socket. An event then goes through
 * Publish, which walks the list under cs_publishers, sends for those of that event and erases
 * those that fail. Block and transaction bytes are prepared before, and only if a raw publisher is
 * there to use them.
 */
#include "zmq/notification_interface.h"

#include "chaindata/block.h"
#include "chainstate/block_index.h"
#include "foundation/data_stream.h"
#include "foundation/log.h"
#include "foundation/version.h"

#include <zmq.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>

namespace {

// Returns false so that a caller can log and fail in one statement. It reads errno, so it has to
// run before another call changes it.
bool ReportZmqError(const char* text)
{
    LogFormat("zmq: Error: %s, errno=%s\n", text, zmq_strerror(errno));
    return false;
}

template<typename Record>
CDataStream BytesOf(const Record& record)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << record;
    return stream;
}

} // namespace

// CreateFromOptions walks this table from the top, so its order is also the order of sending: for
// one event the hash goes out before the raw bytes.
const CZMQNotificationInterface::CKind CZMQNotificationInterface::kKinds[] = {
    {"pubhashblock", "hashblock", Event::Tip, false},
    {"pubhashtx", "hashtx", Event::Transaction, false},
    {"pubhashtxlock", "hashtxlock", Event::TransactionLock, false},
    {"pubrawblock", "rawblock", Event::Tip, true},
    {"pubrawtx", "rawtx", Event::Transaction, true},
    {"pubrawtxlock", "rawtxlock", Event::TransactionLock, true},
};

struct CZMQNotificationInterface::CPublisher
{
    const CKind* pKind;
    std::string address;
    std::shared_ptr<void> socket = nullptr; // closes with its last publisher
    uint32_t nSendSequence = 0;

    bool SendTopicMessage(std::span<const unsigned char> body)
    {
        // The shifts fix the byte order whatever the machine's is: 258 goes out as 2, 1, 0, 0.
        const std::array<unsigned char, 4> sequence{
            static_cast<unsigned char>(nSendSequence), static_cast<unsigned char>(nSendSequence >> 8),
            static_cast<unsigned char>(nSendSequence >> 16), static_cast<unsigned char>(nSendSequence >> 24)};
        if (zmq_send(socket.get(), pKind->topic, std::strlen(pKind->topic), ZMQ_SNDMORE) < 0 ||
            zmq_send(socket.get(), body.data(), body.size(), ZMQ_SNDMORE) < 0 ||
            zmq_send(socket.get(), sequence.data(), sequence.size(), 0) < 0)
            return ReportZmqError("Unable to send ZMQ msg");
        // Counts only messages whose three frames were all accepted, and wraps to 0 after
        // 4294967295.
        ++nSendSequence;
        return true;
    }
};

// Defined here, where CPublisher is complete, as the vector of publishers needs.
CZMQNotificationInterface::CZMQNotificationInterface() = default;

std::string CZMQNotificationInterface::OptionOf(const CKind& kind)
{
    return std::string("-zmq") + kind.name;
}

CZMQNotificationInterface::~CZMQNotificationInterface()
{
    LogFormatCategory("zmq", "zmq: Shutdown notification interface\n");
}

std::shared_ptr<CZMQNotificationInterface>
CZMQNotificationInterface::CreateFromOptions(const std::map<std::string, std::string>& args, BlockReader ReadBlock)
{
    std::shared_ptr<CZMQNotificationInterface> notifier(new CZMQNotificationInterface);
    notifier->ReadBlock = std::move(ReadBlock);
    LOCK(notifier->cs_publishers);
    for (const CKind& kind : kKinds)
        if (const auto found = args.find(OptionOf(kind)); found != args.end())
            notifier->publishers.push_back({&kind, found->second});
    // Without publishers no context is made. On failure the lock is released before the notifier
    // that owns it is destroyed, as locals go in reverse order.
    return !notifier->publishers.empty() && notifier->Initialize() ? notifier : nullptr;
}

bool CZMQNotificationInterface::IsWanted(const std::map<std::string, std::string>& args)
{
    return std::ranges::any_of(kKinds, [&](const CKind& kind) { return args.contains(OptionOf(kind)); });
}

bool CZMQNotificationInterface::Initialize()
{
    LogFormatCategory("zmq", "zmq: Initialize notification interface\n");
    // A shared_ptr calls its deleter even for a null pointer that it was given, hence the test.
    context.reset(zmq_ctx_new(), [](void* p) {
        if (p)
            zmq_ctx_term(p);
    });
    if (!context)
        return ReportZmqError("Unable to initialize context");
    // Stops at the first address that fails; the later ones are not tried.
    return std::ranges::all_of(publishers, [this](CPublisher& publisher) {
        cs_publishers.AssertHeld();
        const bool fBound = BindSocket(publisher);
        LogFormat("  Notifier %s %s (address = %s)\n", publisher.pKind->name, fBound ? "ready" : "failed",
                  publisher.address);
        return fBound;
    });
}

bool CZMQNotificationInterface::BindSocket(CPublisher& publisher)
{
    // The publisher is itself in the list, so the search finds at least that one. If the entry
    // found has no socket, nobody has bound the address yet.
    const auto sharing = std::ranges::find(publishers, publisher.address, &CPublisher::address);
    if (sharing->socket) {
        LogFormatCategory("zmq", "zmq: Reusing socket for address %s\n", publisher.address);
        publisher.socket = sharing->socket;
        return true;
    }

    void* const pSocket = zmq_socket(context.get(), ZMQ_PUB);
    if (!pSocket)
        return ReportZmqError("Failed to create socket");
    // The socket holds the context, which waits for its sockets when it ends.
    const std::shared_ptr<void> socket(pSocket, [context = context, address = publisher.address](void* p) {
        LogFormatCategory("zmq", "Close socket at address %s\n", address);
        const int nLinger = 0; // what was not sent is dropped
        // If messages could linger, zmq_ctx_term might block at shutdown.
        zmq_setsockopt(p, ZMQ_LINGER, &nLinger, sizeof nLinger);
        zmq_close(p);
    });
    // On failure the local owner closes the socket on return, and publisher.socket stays null.
    if (zmq_bind(pSocket, publisher.address.c_str()) != 0)
        return ReportZmqError("Failed to bind address");
    publisher.socket = socket;
    return true;
}

bool CZMQNotificationInterface::NeedsBytes(Event event) const
{
    // The lock is given up before Publish takes it again. Publishers are added only at creation,
    // so a false answer cannot become true in between.
    LOCK(cs_publishers);
    return std::ranges::any_of(publishers, [event](const CPublisher& publisher) {
        return publisher.pKind->event == event && publisher.pKind->fRaw;
    });
}

void CZMQNotificationInterface::Publish(Event event, const uint256& hash, std::span<const unsigned char> bytes)
{
    std::array<unsigned char, uint256::SIZE> hashAsRead;
    std::reverse_copy(hash.begin(), hash.end(), hashAsRead.begin());
    LOCK(cs_publishers);
    // The predicate does the sending, and true means erase. When the last publisher of a socket
    // goes, the socket closes with it.
    std::erase_if(publishers, [&](CPublisher& publisher) {
        const CKind& kind = *publisher.pKind;
        if (kind.event != event)
            return false;
        LogFormatCategory("zmq", "zmq: Publish %s %s\n", kind.topic, hash.ToText());
        if (!kind.fRaw)
            return !publisher.SendTopicMessage(hashAsRead);
        return bytes.empty() || !publisher.SendTopicMessage(bytes);
    });
}

void CZMQNotificationInterface::TipUpdated(const CBlockIndex* pindexNew)
{
    // Reading takes cs_main, with which others come to our lock: so it is done before.
    CDataStream bytes(STREAM_NETWORK, PROTOCOL_VERSION);
    if (NeedsBytes(Event::Tip)) {
        if (const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindexNew))
            bytes << *pblock;
        else
            ReportZmqError("Can't read block from disk");
    }
    // With no bytes the hash publishers still send, since Publish looks at the bytes only for raw
    // kinds.
    Publish(Event::Tip, pindexNew->GetBlockHash(), bytes);
}

void CZMQNotificationInterface::TransactionSynced(const CTransaction& tx, const CBlock*)
{
    PublishTransaction(Event::Transaction, tx);
}

void CZMQNotificationInterface::TransactionLocked(const CTransaction& tx)
{
    PublishTransaction(Event::TransactionLock, tx);
}

void CZMQNotificationInterface::PublishTransaction(Event event, const CTransaction& tx)
{
    Publish(event, tx.GetHash(), NeedsBytes(event) ? BytesOf(tx) : CDataStream(STREAM_NETWORK, PROTOCOL_VERSION));
}
