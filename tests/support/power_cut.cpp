#include "support/power_cut.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <fstream>
#include <map>
#include <mutex>
#include <random>
#include <string>

// What the disk has lies in a folder of its own, so that it outlives the process. Files and folders go by their
// numbers:
//
//   7.now      a link to file 7, wherever it is, or the list of what lies in folder 7
//   7.synced   the same as of the last sync: a copy of the file, or that list

namespace fs = std::filesystem;

namespace {

constexpr size_t kPageSize = 4096;

std::mutex cs_disk;

// Where this process remembers its syncs; empty when it does not.
fs::path& DiskInUse()
{
    static auto& disk = *new fs::path; // outlives whoever syncs at exit
    return disk;
}

// By their numbers. No other folder gets the number of one that is open.
std::map<std::string, int>& OpenFolders()
{
    static auto& folders = *new std::map<std::string, int>;
    return folders;
}

fs::path DiskOf(const fs::path& folder)
{
    return folder.string() + ".disk";
}

std::string NumberOf(const fs::path& path)
{
    struct stat info;
    return stat(path.c_str(), &info) == 0 ? std::to_string(info.st_ino) : std::string();
}

// In one step, as the process may be killed meanwhile.
template<typename Write>
void Replace(const fs::path& path, const Write& write)
{
    const fs::path unfinished = path.string() + ".unfinished";
    write(unfinished);
    fs::rename(unfinished, path);
}

// Leaves out the holes: block files are large, and all but empty.
void CopyFile(const fs::path& from, const fs::path& to)
{
    const int source = open(from.c_str(), O_RDONLY | O_CLOEXEC);
    const int copy = open(to.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    off_t nEnd = 0;
    for (off_t nFrom; (nFrom = lseek(source, nEnd, SEEK_DATA)) >= 0;) {
        nEnd = lseek(source, nFrom, SEEK_HOLE);
        for (off_t nTo = nFrom; nFrom < nEnd;)
            if (copy_file_range(source, &nFrom, copy, &nTo, static_cast<size_t>(nEnd - nFrom), 0) <= 0)
                break;
    }
    if (ftruncate(copy, lseek(source, 0, SEEK_END)) != 0)
        std::abort();
    close(source);
    close(copy);
}

// Its number, which no other file gets as long as the link is there. Empty for a file that has lost its name, and for
// what is no file.
std::string LinkFile(const fs::path& path, const fs::path& disk)
{
    const int descriptor = open(path.c_str(), O_PATH | O_CLOEXEC); // another file may get the name meanwhile
    const std::string strFile = "/proc/self/fd/" + std::to_string(descriptor);
    std::string strNumber = NumberOf(strFile);
    const fs::path link = disk / (strNumber + ".now");
    if (!fs::is_regular_file(strFile) ||
        (linkat(AT_FDCWD, strFile.c_str(), AT_FDCWD, link.c_str(), AT_SYMLINK_FOLLOW) != 0 && errno != EEXIST))
        strNumber.clear();
    close(descriptor);
    return strNumber;
}

void SyncFile(const fs::path& path, const fs::path& disk)
{
    if (const std::string strNumber = LinkFile(path, disk); !strNumber.empty())
        Replace(disk / (strNumber + ".synced"), [&path](const fs::path& copy) { CopyFile(path, copy); });
}

void ListFolder(const fs::path& path, const fs::path& disk, const char* pszState)
{
    if (const auto [opened, fNew] = OpenFolders().emplace(NumberOf(path), -1); fNew)
        opened->second = open(path.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    Replace(disk / (NumberOf(path) + pszState), [&](const fs::path& list) {
        std::ofstream lines(list);
        for (const fs::path& entry : fs::directory_iterator(path)) {
            const bool fFolder = fs::is_directory(entry);
            const std::string strNumber = fFolder ? NumberOf(entry) : LinkFile(entry, disk);
            if (!strNumber.empty())
                lines << fFolder << ' ' << strNumber << ' ' << entry.filename() << '\n';
        }
    });
}

void CloseFolders()
{
    for (const auto& [strNumber, descriptor] : OpenFolders())
        close(descriptor);
    OpenFolders().clear();
}

void ListAll(const fs::path& folder, const fs::path& disk, const char* pszState)
{
    ListFolder(folder, disk, pszState);
    for (const fs::path& path : fs::recursive_directory_iterator(folder))
        if (fs::is_directory(path))
            ListFolder(path, disk, pszState);
}

void SyncAll(const fs::path& folder, const fs::path& disk)
{
    ListAll(folder, disk, ".synced");
    for (const fs::path& path : fs::recursive_directory_iterator(folder))
        if (fs::is_regular_file(path))
            SyncFile(path, disk);
}

// What the power cut leaves.
class CRemains
{
public:
    explicit CRemains(const fs::path& diskIn) : disk(diskIn) {}

    void RestoreFolder(const std::string& strNumber, const fs::path& target)
    {
        fs::create_directory(target);
        std::ifstream lines(disk / (strNumber + (OneOf(2) ? ".now" : ".synced")));
        bool fFolder;
        std::string strEntry;
        for (fs::path name; lines >> fFolder >> strEntry >> name;)
            if (fFolder)
                RestoreFolder(strEntry, target / name);
            else
                RestoreFile(strEntry, target / name);
    }

private:
    bool OneOf(unsigned n) { return random() % n == 0; }

    static std::string Read(const fs::path& path)
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    void RestoreFile(const std::string& strNumber, const fs::path& target)
    {
        const fs::path now = disk / (strNumber + ".now"), synced = disk / (strNumber + ".synced");
        // Often all is lost, or nothing.
        if (OneOf(3))
            return CopyFile(now, target);
        std::string content = Read(synced);
        if (OneOf(2)) {
            const std::string written = Read(now);
            if (OneOf(2))
                content.resize(written.size());
            for (size_t n = 0; n < std::min(content.size(), written.size()); n += kPageSize)
                if (OneOf(2))
                    content.replace(n, kPageSize, written, n, std::min(kPageSize, content.size() - n));
        }
        std::ofstream(target, std::ios::binary) << content;
    }

    const fs::path disk;
    std::minstd_rand random{std::random_device()()};
};

} // namespace

CPowerCut::CPowerCut(const fs::path& folderIn) : folder(folderIn)
{
    PlanPowerCut(folder.c_str());
    RememberSyncsIn(folder);
}

CPowerCut::~CPowerCut()
{
    const std::lock_guard lock(cs_disk);
    fs::remove_all(DiskInUse());
    DiskInUse().clear();
    CloseFolders();
}

void CPowerCut::Strike() const
{
    StrikePowerCut(folder.c_str());
}

void PlanPowerCut(const char* pszFolder)
{
    const fs::path disk = DiskOf(pszFolder);
    fs::remove_all(disk);
    fs::create_directory(disk);
    SyncAll(pszFolder, disk);
}

void StrikePowerCut(const char* pszFolder)
{
    const fs::path folder = pszFolder, disk = DiskOf(folder), remains = disk / "remains";
    ListAll(folder, disk, ".now");
    CRemains(disk).RestoreFolder(NumberOf(folder), remains);
    for (const fs::path& path : fs::directory_iterator(folder))
        fs::remove_all(path);
    for (const fs::path& path : fs::directory_iterator(remains))
        fs::rename(path, folder / path.filename());
    CloseFolders();
}

void RememberSyncsIn(const fs::path& folder)
{
    const std::lock_guard lock(cs_disk);
    DiskInUse() = DiskOf(folder);
}

bool RememberSynced(int descriptor)
{
    const std::lock_guard lock(cs_disk);
    const fs::path& disk = DiskInUse();
    if (disk.empty())
        return false;
    const fs::path path = "/proc/self/fd/" + std::to_string(descriptor);
    if (fs::is_directory(path))
        ListFolder(path, disk, ".synced");
    else
        SyncFile(path, disk);
    return true;
}
