#include "chainstate/leveldb_log.h"

#include "foundation/byte_order.h"
#include "foundation/log.h"
#include "foundation/platform.h"

#include <boost/crc.hpp>

#include <algorithm>
#include <bit>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace {

// A log consists of blocks, and these of fragments: a masked checksum of all that follows, the length of the data, the
// type, and the data. A record takes several fragments when it does not fit into what is left of a block.
constexpr size_t kBlockSize = 32'768;
constexpr size_t kHeaderSize = 7;

enum FragmentType : char
{
    FRAGMENT_WHOLE = 1,
    FRAGMENT_FIRST = 2,
    FRAGMENT_MIDDLE = 3,
    FRAGMENT_LAST = 4,
};

uint32_t MaskedChecksum(std::string_view bytes)
{
    boost::crc_optimal<32, 0x1edc6f41, 0xffffffff, 0xffffffff, true, true> crc;
    crc.process_bytes(bytes.data(), bytes.size());
    return std::rotr(crc.checksum(), 15) + 0xa282ead8;
}

// The fragment at the start of `bytes`, empty when it is damaged.
std::string_view WholeFragment(std::string_view bytes)
{
    if (bytes.size() < kHeaderSize)
        return {};
    const auto* pHeader = reinterpret_cast<const unsigned char*>(bytes.data());
    const size_t nSize = kHeaderSize + (pHeader[4] | pHeader[5] << 8);
    if (nSize > bytes.size() || MaskedChecksum(bytes.substr(6, nSize - 6)) != ReadLittleEndian<uint32_t>(pHeader))
        return {};
    return bytes.substr(0, nSize);
}

// How far the whole records reach from the start of the log. Without end when it cannot be read: that is no matter of
// power cuts, and LevelDB shall see it.
uint64_t LengthOfWholeRecords(leveldb::SequentialFile& log)
{
    uint64_t nLength = 0;
    bool fInRecord = false;
    std::vector<char> buffer(kBlockSize);
    leveldb::Slice block;
    for (uint64_t nBlockStart = 0;; nBlockStart += kBlockSize) {
        if (!log.Read(kBlockSize, &block, buffer.data()).ok())
            return UINT64_MAX;
        std::string_view left(block.data(), block.size());
        while (left.size() >= kHeaderSize) {
            const std::string_view fragment = WholeFragment(left);
            if (fragment.empty())
                return nLength;
            const char chType = fragment[6];
            if (fInRecord != (chType == FRAGMENT_MIDDLE || chType == FRAGMENT_LAST))
                return nLength;
            left.remove_prefix(fragment.size());
            fInRecord = chType == FRAGMENT_FIRST || chType == FRAGMENT_MIDDLE;
            if (!fInRecord)
                nLength = nBlockStart + block.size() - left.size();
        }
        if (block.size() < kBlockSize)
            return nLength;
    }
}

// The first bytes of a file.
class CFileStart : public leveldb::SequentialFile
{
public:
    CFileStart(std::unique_ptr<leveldb::SequentialFile> pFileIn, uint64_t nLength)
        : pFile(std::move(pFileIn)), nLeft(nLength)
    {}

    leveldb::Status Read(size_t n, leveldb::Slice* pResult, char* pScratch) override
    {
        const leveldb::Status status = pFile->Read(std::min<uint64_t>(n, nLeft), pResult, pScratch);
        nLeft -= pResult->size();
        return status;
    }
    leveldb::Status Skip(uint64_t n) override
    {
        n = std::min(n, nLeft);
        nLeft -= n;
        return pFile->Skip(n);
    }

private:
    std::unique_ptr<leveldb::SequentialFile> pFile;
    uint64_t nLeft;
};

bool IsLog(std::string_view path)
{
    return path.ends_with(".log");
}

} // namespace

leveldb::Status CSafeLogEnv::NewWritableFile(const std::string& strPath, leveldb::WritableFile** ppFile)
{
    if (!IsLog(strPath))
        return EnvWrapper::NewWritableFile(strPath, ppFile);
    leveldb::Status status = SyncLog();
    if (status.ok())
        status = EnvWrapper::NewWritableFile(strPath, ppFile);
    if (status.ok())
        strLog = strPath;
    // In memory, there is no such folder.
    platform::SyncDirectory(strPath.substr(0, strPath.rfind('/')));
    return status;
}

leveldb::Status CSafeLogEnv::SyncLog()
{
    if (strLog.empty())
        return {};
    leveldb::WritableFile* pOpened = nullptr;
    const leveldb::Status status = NewAppendableFile(strLog, &pOpened);
    const std::unique_ptr<leveldb::WritableFile> pFile(pOpened);
    return status.ok() ? pFile->Sync() : status;
}

leveldb::Status CSafeLogEnv::NewSequentialFile(const std::string& strPath, leveldb::SequentialFile** ppFile)
{
    const leveldb::Status status = EnvWrapper::NewSequentialFile(strPath, ppFile);
    if (!status.ok() || !IsNewestLog(strPath))
        return status;

    const uint64_t nLength = LengthOfWholeRecords(**ppFile);
    delete std::exchange(*ppFile, nullptr);
    uint64_t nFileSize = 0;
    if (GetFileSize(strPath, &nFileSize).ok() && nFileSize > nLength)
        LogFormat("LevelDB: %s was not written to its end. Its last %u bytes do not count\n", strPath,
                  nFileSize - nLength);
    leveldb::SequentialFile* pOpened = nullptr;
    const leveldb::Status reopened = EnvWrapper::NewSequentialFile(strPath, &pOpened);
    if (reopened.ok())
        *ppFile = new CFileStart(std::unique_ptr<leveldb::SequentialFile>(pOpened), nLength);
    return reopened;
}

bool CSafeLogEnv::IsNewestLog(const std::string& strPath)
{
    const size_t nSlash = strPath.find_last_of('/');
    std::vector<std::string> names;
    if (!IsLog(strPath) || !GetChildren(strPath.substr(0, nSlash), &names).ok())
        return false;
    // The names are numbers, with zeros before the short ones.
    const auto IsOlder = [](const std::string& a, const std::string& b) {
        return std::pair(a.size(), a) < std::pair(b.size(), b);
    };
    const std::string strName = strPath.substr(nSlash + 1);
    return std::none_of(names.begin(), names.end(),
                        [&](const std::string& strOther) { return IsLog(strOther) && IsOlder(strName, strOther); });
}
