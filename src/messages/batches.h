#pragma once

#include "net/peer.h"

#include <cstddef>
#include <vector>

// Collects items for messages of one kind, and sends each message as soon as it is full.
template<typename Item>
class CBatches
{
public:
    CBatches(CNode& peerIn, const char* pszCommandIn) : peer(peerIn), pszCommand(pszCommandIn) {}

    void Add(const Item& item)
    {
        vItems.push_back(item);
        if (vItems.size() == kMaxItems)
            Send();
    }
    void Send()
    {
        if (!vItems.empty())
            peer.PushMessage(pszCommand, vItems);
        vItems.clear();
    }

private:
    static constexpr size_t kMaxItems = 1000; // in one message

    CNode& peer;
    const char* pszCommand;
    std::vector<Item> vItems;
};
