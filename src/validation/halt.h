#pragma once

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <string>

class CValidationState;
class leveldb_error;

// The one way in which failures of the disk and of databases stop the node: the message goes to the log and the
// warnings, the user is told (in general words when `strUserMessage` is empty), and the shut-down is requested. Always
// false, so that whoever fails returns it.
bool HaltNode(const std::string& strMessage, const std::string& strUserMessage = "");

// The same, and `state` holds the error.
bool HaltNode(CValidationState& state, const std::string& strMessage);

// The same after a failure to write into this folder. When its disk is full, the user is told to make room: the log,
// which lies there as well, could not say it.
bool HaltForFailedWrite(CValidationState& state, const std::string& strMessage, const boost::filesystem::path& folder);

// The same for a database that has failed.
bool HaltNode(CValidationState& state, const std::string& strMessage, const leveldb_error& error);

// What the user is told of that failure: the text, and how to build a damaged database anew. On a full disk that would
// not help.
std::string WithAdvice(const std::string& strText, const leveldb_error& error);

// Whether the disk of this folder has room for so many bytes, and some more to be on the safe side. Halts the node when
// it has not.
bool HasEnoughDiskSpace(const boost::filesystem::path& folder, uint64_t nAdditionalBytes = 0);
