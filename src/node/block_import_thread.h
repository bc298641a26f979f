#pragma once

#include <boost/filesystem/path.hpp>

#include <vector>

class CChainState;

// Hands blocks from the disk to the chain: the node's own files when they are to be indexed anew, then "bootstrap.dat",
// which is renamed afterwards, then the files of "-loadblock".
void RunBlockImportThread(CChainState& chain, const std::vector<boost::filesystem::path>& importFiles);
