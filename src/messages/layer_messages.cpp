/*
 * Keeps message handlers by command and object kinds by inventory type in two maps, which the
 * layers fill once and later lookups read through pointers into the map nodes.
 */
#include "messages/layer_messages.h"

#include "foundation/assertion.h"
#include "net/peer_network.h"

#include <utility>

namespace {

template<typename Map>
const typename Map::mapped_type* FindIn(const Map& map, const typename Map::key_type& key)
{
    const auto it = map.find(key);
    return it == map.end() ? nullptr : &it->second;
}

} // namespace

void CLayerMessages::AddMessage(const std::string& strCommand, MessageHandler Handle)
{
    // When the command is there already, emplace leaves the first handler in place and reports
    // false.
    const bool fNew = messages.emplace(strCommand, std::move(Handle)).second;
    ASSERT(fNew);
}

void CLayerMessages::AddObjectKind(int nInventoryType, CObjectKind kind)
{
    const bool fNew = objectKinds.emplace(nInventoryType, std::move(kind)).second;
    ASSERT(fNew);
}

const CLayerMessages::MessageHandler* CLayerMessages::FindMessage(const std::string& strCommand) const
{
    return FindIn(messages, strCommand);
}

const CLayerMessages::CObjectKind* CLayerMessages::FindObjectKind(int nInventoryType) const
{
    return FindIn(objectKinds, nInventoryType);
}

void NoteArrival(CNode& sender, const CInv& inv)
{
    sender.MarkInventoryKnown(inv);
    // The request times belong to the network, not to the sender, so this entry goes for all peers
    // at once.
    sender.network.requestTimes.Erase(inv);
}
