#pragma once

#include "foundation/data_stream.h"
#include "foundation/uint256.h"

#include <functional>
#include <map>
#include <string>

class CNode;
struct CInv;

// What the layers above the chain say to peers: masternodes, budgets. Each layer adds its messages and the kinds of its
// objects before the network starts. Two for the same command or kind are a programming error, as is a command of the
// chain's own.
class CLayerMessages
{
public:
    // The sender has broken a rule.
    using PunishSender = std::function<void(int nPenalty)>;
    // Called on the thread "msghand", without locks. An exception for a payload that ends early may pass on.
    using MessageHandler = std::function<void(CNode& sender, CDataStream& payload, const PunishSender& Punish)>;
    void AddMessage(const std::string& strCommand, MessageHandler Handle);

    // Objects that peers announce and ask for by their hash.
    struct CObjectKind
    {
        // A known object is not asked for. Called with cs_main held.
        std::function<bool(const uint256& hash)> IsKnown;
        // Sends the object. False when there is none. Called without locks.
        std::function<bool(CNode& peer, const uint256& hash)> Serve;
        // Everybody who announces such an object is asked at once, not one after the other. Else somebody who knows
        // what name it will have could announce it first, send nothing, and delay it by minutes.
        bool fAskAll = false;
    };
    void AddObjectKind(int nInventoryType, CObjectKind kind);

    // Null when no layer has it.
    const MessageHandler* FindMessage(const std::string& strCommand) const;
    const CObjectKind* FindObjectKind(int nInventoryType) const;

private:
    std::map<std::string, MessageHandler> messages;
    std::map<int, CObjectKind> objectKinds;
};

// An object has come: nobody needs to be asked for it any more, and its sender needs not hear of it.
void NoteArrival(CNode& sender, const CInv& inv);
