#pragma once

#include "foundation/data_stream.h"

#include <boost/filesystem/path.hpp>

#include <string>

// What the masternodes' layer and the budgets keep from one run of the node to the next.
class CCachedState
{
public:
    virtual ~CCachedState() = default;

    virtual void WriteTo(CDataStream& stream) const = 0;
    // Replaces everything, or throws std::ios_base::failure and changes nothing.
    virtual void ReadFrom(CDataStream& stream) = 0;
    virtual std::string ToString() const = 0; // for the log
};

enum class CacheFileResult
{
    Ok,
    Missing,
    ReadFailed,
    ChecksumMismatch,
    MagicMismatch, // it holds something else
    NetworkMismatch,
    FormatInvalid,
};

// The file of such a state: its magic text, the message start of the network, the state, and a checksum.
class CCacheFile
{
public:
    // "mncache.dat", "MasternodeCache", "masternode"
    CCacheFile(std::string strNameIn, std::string strMagicIn, std::string strLogCategoryIn);

    // At the start. A file that is missing or damaged costs nothing but the state.
    CacheFileResult Read(CCachedState& state);
    // At the end, and before that where a loss of power must not cost the state. Does nothing, and returns true, when
    // the file was not read, or holds what only the user can mend: what a run has not loaded, it does not replace.
    bool Write(const CCachedState& state) const;

private:
    const std::string strName;
    const std::string strMagic;
    const std::string strLogCategory;
    bool fMayWrite = false;
};
