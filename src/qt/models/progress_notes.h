#pragma once

#include <mutex>
#include <string>
#include <vector>

struct CWorkProgress
{
    std::string strTitle;
    int nPercent;
};

// Brings the progress of long work from the node's threads to the windows. However often it changes, they hear of the
// last state alone, and of each beginning (0) and end (100). Work that has begun and ended since they looked last is
// left out: short work that comes again and again would keep them busy with dialogs that nobody can read.
class CProgressNotes
{
public:
    // True for the first note since the last Take.
    bool Add(const std::string& strTitle, int nPercent);
    std::vector<CWorkProgress> Take();

private:
    std::mutex mutex;
    std::vector<CWorkProgress> waiting;
    bool fNoted = false;
};
