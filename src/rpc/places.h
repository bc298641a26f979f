#pragma once

// How many commands of the server run at a time ("-rpcthreads"). Connections are not bounded by it.

// While it lives, this thread has one of the places. Making it waits until one is free, which is an interruption point.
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

// For a command that begins to wait for something to happen, as a long poll does: others may run in its place from now
// on. Does nothing for a command that the server did not start.
void LeaveRpcPlace();
