#pragma once

#include <climits>

// As long as it lives, the disk takes what is written, but cannot promise to keep it: the next syncs of this program
// fail, whoever asks for them.
class CFailingDisk
{
public:
    explicit CFailingDisk(int nSyncs = INT_MAX);
    ~CFailingDisk();
    CFailingDisk(const CFailingDisk&) = delete;
    CFailingDisk& operator=(const CFailingDisk&) = delete;
};
