/*
 * Keeps two counts under one mutex: places for commands, which a thread waits for, and places for
 * long requests, which are had at once or not at all. A flag of each thread remembers whether it
 * holds a command place, so that the place is given back once, be it early by LeaveRpcPlace or at
 * last by the destructor.
 */
#include "rpc/places.h"

#include "rpc/connections.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <utility>

static boost::mutex mutexPlaces;
static boost::condition_variable placeFreed;
// Until SetRpcPlaces has run there is none, and it wakes nobody who waits already.
static int nFreePlaces = 0;
static size_t nFreeLongPlaces = CRPCConnections::MAX_CONNECTIONS / 2;
static thread_local bool fHasPlace = false;

void SetRpcPlaces(int nPlaces)
{
    const boost::lock_guard lock(mutexPlaces);
    nFreePlaces = nPlaces;
}

CRPCPlace::CRPCPlace()
{
    boost::unique_lock lock(mutexPlaces);
    while (nFreePlaces <= 0)
        placeFreed.wait(lock);
    --nFreePlaces;
    fHasPlace = true;
}

CRPCPlace::~CRPCPlace()
{
    LeaveRpcPlace();
}

void LeaveRpcPlace()
{
    if (!std::exchange(fHasPlace, false))
        return;
    const boost::lock_guard lock(mutexPlaces);
    ++nFreePlaces;
    placeFreed.notify_one();
}

static bool TakeLongPlace()
{
    const boost::lock_guard lock(mutexPlaces);
    if (nFreeLongPlaces == 0)
        return false;
    --nFreeLongPlaces;
    return true;
}

CRPCLongPlace::CRPCLongPlace() : fTaken(TakeLongPlace())
{
    if (fTaken)
        LeaveRpcPlace();
}

CRPCLongPlace::~CRPCLongPlace()
{
    if (!fTaken)
        return;
    const boost::lock_guard lock(mutexPlaces);
    // Needs no notification, as nobody waits for these.
    ++nFreeLongPlaces;
}
