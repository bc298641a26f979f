#pragma once

#include <cstddef>

// What whoever handles a peer's messages remembers of it. The peer owns that, and asks one thing alone.
class CPeerTalk
{
public:
    virtual ~CPeerTalk() = default;
    // How many bytes the lists take that it has sent, and that are gone through before its next message.
    virtual size_t ListsLeft() const = 0;
};
