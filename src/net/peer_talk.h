#pragma once

// What whoever handles a peer's messages remembers of it. The peer owns that, and asks one thing alone.
class CPeerTalk
{
public:
    virtual ~CPeerTalk() = default;
    // Whether there is something to do for the peer before its next message.
    virtual bool HasWork() const = 0;
};
