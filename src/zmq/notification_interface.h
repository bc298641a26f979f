#pragma once

#include "foundation/locks.h"
#include "validation/validation_interface.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

class CBlock;

// Tells other programs over ZeroMQ of new tips and transactions. Each option "-zmqpub..." names an address where they
// can subscribe to one kind of message; options may share an address.
//
// A message has three frames: the topic ("hashblock"), the body (a hash in the order in which people read it, or the
// bytes that peers exchange), and how many messages this kind had before, in 4 bytes, the lowest first. Who reads too
// slowly misses some, as the count shows; the chain never waits.
class CZMQNotificationInterface : public CValidationInterface
{
public:
    // Null when the block cannot be read.
    using BlockReader = std::function<std::shared_ptr<const CBlock>(const CBlockIndex&)>;

    // `args` are the options by name. Null when none asks for anything, and when an address cannot be had: the log then
    // says why.
    static std::shared_ptr<CZMQNotificationInterface> CreateFromOptions(const std::map<std::string, std::string>& args,
                                                                        BlockReader ReadBlock);
    // Whether there is an option that asks for something.
    static bool IsWanted(const std::map<std::string, std::string>& args);
    ~CZMQNotificationInterface() override;

    void TipUpdated(const CBlockIndex* pindexNew) override;
    void TransactionSynced(const CTransaction& tx, const CBlock* pblock) override;
    void TransactionLocked(const CTransaction& tx) override;

private:
    enum class Event
    {
        Tip,
        Transaction,
        TransactionLock,
    };
    // What somebody can subscribe to.
    struct CKind
    {
        const char* name; // of the option, without "-zmq"
        const char* topic;
        Event event;
        bool fRaw; // the bytes, not the hash
    };
    static const CKind kKinds[];
    static std::string OptionOf(const CKind& kind);
    struct CPublisher;

    CZMQNotificationInterface();
    bool Initialize() REQUIRES(cs_publishers);
    bool BindSocket(CPublisher& publisher) REQUIRES(cs_publishers);

    bool NeedsBytes(Event event) const;
    // Drops a publisher that fails, and one that needs bytes when there are none.
    void Publish(Event event, const uint256& hash, std::span<const unsigned char> bytes);
    void PublishTransaction(Event event, const CTransaction& tx);

    BlockReader ReadBlock;
    std::shared_ptr<void> context; // of ZeroMQ; it ends after the last socket

    mutable CRecursiveMutex cs_publishers; // a leaf. ZeroMQ wants one message after the other
    std::vector<CPublisher> publishers GUARDED_BY(cs_publishers);
};
