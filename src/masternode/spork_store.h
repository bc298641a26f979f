#pragma once

#include <boost/filesystem/path.hpp>

#include <memory>

class CLevelDBStore;
struct CSporkUpdate;

// The database "sporks": the newest update of each switch, so that a node knows them before it has peers.
class CSporkStore
{
public:
    // In this folder. A damaged one is built anew, since peers know all that was in it. Throws leveldb_error when it
    // cannot be opened.
    explicit CSporkStore(const boost::filesystem::path& folder);
    ~CSporkStore();

    // False when the disk fails; the log says why.
    bool WriteSpork(const CSporkUpdate& update);
    // False when there is none that can be read.
    bool ReadSpork(int nSporkId, CSporkUpdate& update) const;

private:
    std::unique_ptr<CLevelDBStore> db;
};
