#include "rpc/places.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <utility>

static boost::mutex mutexPlaces;
static boost::condition_variable placeFreed;
static int nFreePlaces = 0;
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
