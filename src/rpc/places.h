#pragma once

// How many requests are at work at a time, so that no kind of them keeps the others out.

// While it lives, this thread has one of the places for commands ("-rpcthreads"). Making it waits until one is free,
// which is an interruption point.
class CRPCPlace
{
public:
    CRPCPlace();
    ~CRPCPlace();
    CRPCPlace(const CRPCPlace&) = delete;
    CRPCPlace& operator=(const CRPCPlace&) = delete;
};

// Before the first command runs.
void SetRpcPlaces(int nPlaces);

// For a command that begins to wait: others may run in its place from now on. Does nothing for a command that the
// server did not start.
void LeaveRpcPlace();

// While it lives, this thread has one of the places for requests that may keep their connections for long: REST, which
// needs no password, and commands that wait for something to happen. They are half of the connections.
class CRPCLongPlace
{
public:
    // Never waits. Leaves the place for commands when it succeeds.
    CRPCLongPlace();
    ~CRPCLongPlace();
    CRPCLongPlace(const CRPCLongPlace&) = delete;
    CRPCLongPlace& operator=(const CRPCLongPlace&) = delete;

    // False when all were taken: the request is answered at once.
    explicit operator bool() const { return fTaken; }

private:
    const bool fTaken;
};
