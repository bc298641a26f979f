#pragma once

#include <filesystem>

// Lets a folder live through a power cut. As long as this object lives, the disk is sure to keep only what this process
// and its children sync. Of a file that was written since, any pages may be lost. New, renamed and removed files are as
// they were until their folder is synced.
//
// Killing a process loses nothing of that, as the system still writes it. So tests kill the process, then call Strike.
// The real programs get the same from the library varnex-test-power-cut, which tests/support/power_cut.py preloads.
class CPowerCut
{
public:
    // What lies in the folder now is on the disk.
    explicit CPowerCut(const std::filesystem::path& folder);
    ~CPowerCut();
    CPowerCut(const CPowerCut&) = delete;
    CPowerCut& operator=(const CPowerCut&) = delete;

    // Leaves in the folder what the disk has kept. Nobody writes there any more.
    void Strike() const;

private:
    const std::filesystem::path folder;
};

// For a folder in which another program works: the same in steps. That program remembers its syncs.
extern "C" void PlanPowerCut(const char* pszFolder);
void RememberSyncsIn(const std::filesystem::path& folder);
extern "C" void StrikePowerCut(const char* pszFolder);

// Called for each sync. False when no power cut is planned: then it must be a real one.
bool RememberSynced(int descriptor);
