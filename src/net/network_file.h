#pragma once

#include "foundation/data_stream.h"

#include <boost/filesystem/path.hpp>

#include <functional>

// Files that belong to one network: its message start, what they hold, and a checksum of both. All failures throw
// std::runtime_error, with a text for the log.

// Replaces the file in one step: after a failure it is as it was.
void WriteNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& write);

// `read` is only called for a file of this network that is as it was written.
void ReadNetworkFile(const boost::filesystem::path& path, const std::function<void(CDataStream&)>& read);
