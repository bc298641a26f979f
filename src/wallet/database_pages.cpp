#include "wallet/database_pages.h"

#include "foundation/byte_order.h"
#include "foundation/files.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstdio>

namespace {

constexpr uint32_t kMagic = 0x53162;
constexpr std::array<uint32_t, 2> kNoLog = {0, 1};

// Unused, and the parts of a tree: inner nodes, leaves, long items and descriptions.
constexpr unsigned char kUnused = 0, kDescription = 9;
constexpr std::array<unsigned char, 5> kOurKinds = {kUnused, 3, 5, 7, kDescription};

// What a page begins with that describes a database. Of the others this is true up to the kind.
struct CPageHead
{
    std::array<uint32_t, 2> vLogPosition; // of the last change
    uint32_t nPage;
    uint32_t nMagic;
    uint32_t nVersion;
    uint32_t nPageSize;
    unsigned char nEncryption;
    unsigned char nKind;
    unsigned char nFlags;
    unsigned char nReserved;
    uint32_t nFirstUnusedPage;
    uint32_t nLastPage;
    std::array<uint32_t, 3> vCounts;
    uint32_t nTreeFlags;
    std::array<unsigned char, 24> fileId;
    uint32_t nMinItems;
    uint32_t nItemSize;
    uint32_t nPadding;
    uint32_t nRoot;

    bool operator==(const CPageHead&) const = default;
};
static_assert(sizeof(CPageHead) == 92 && std::endian::native == std::endian::little);

// The first page describes the file, and the third one the tree with the records.
constexpr std::array<uint64_t, 2> kDescriptions = {0, 2};

// The pages of a file, none when it cannot be opened.
class CPages
{
public:
    CPages(const boost::filesystem::path& path, const char* pszMode) : file(OpenFile(path, pszMode))
    {
        boost::system::error_code error;
        const uintmax_t nFound = boost::filesystem::file_size(path, error);
        if (!file || error)
            return;
        std::setvbuf(file.get(), nullptr, _IONBF, 0); // else it would read each page as a whole
        nFileSize = nFound;
        nPageSize = FindPageSize();
    }

    bool AreWhole() const { return nFileSize > 0 && nFileSize % nPageSize == 0; }
    uint64_t Count() const { return nFileSize / nPageSize; }
    bool Read(uint64_t nPage, CPageHead& head) const { return ReadAt(nPage * nPageSize, head); }
    bool Write(uint64_t nPage, const CPageHead& head) const
    {
        return std::fseek(file.get(), static_cast<long>(nPage * nPageSize), SEEK_SET) == 0 &&
               std::fwrite(&head, sizeof head, 1, file.get()) == 1;
    }

    // As our files describe themselves there, wherever the library relies on it.
    CPageHead OurDescription(uint64_t nPage, CPageHead head) const
    {
        head.nPage = static_cast<uint32_t>(nPage);
        head.nMagic = kMagic;
        head.nVersion = 9;
        head.nPageSize = nPageSize;
        head.nEncryption = 0;
        head.nKind = kDescription;
        head.nFlags = 0;
        head.nTreeFlags = 0x20; // a file of named databases
        head.nMinItems = 2;
        head.nItemSize = 0;
        head.nRoot = head.nPage + 1;
        return head;
    }

private:
    bool ReadAt(uint64_t nOffset, CPageHead& head) const
    {
        return std::fseek(file.get(), static_cast<long>(nOffset), SEEK_SET) == 0 &&
               std::fread(&head, sizeof head, 1, file.get()) == 1;
    }

    // What the first page says, unless more of the next ones have their own numbers with another size.
    uint32_t FindPageSize() const
    {
        constexpr uint32_t kMin = 512, kMax = 65'536, kUsual = 4096;
        const auto countNumbered = [this](uint32_t nSize) {
            int nFound = 0;
            CPageHead head;
            for (uint32_t nPage = 1; nPage <= 3; ++nPage)
                nFound += ReadAt(uint64_t{nPage} * nSize, head) && head.nPage == nPage;
            return nFound;
        };
        CPageHead first;
        uint32_t nBest = ReadAt(0, first) ? first.nPageSize : kUsual;
        if (!std::has_single_bit(nBest) || nBest < kMin || nBest > kMax)
            nBest = kUsual;
        int nMost = countNumbered(nBest);
        for (uint32_t nSize = kMin; nSize <= kMax; nSize *= 2)
            if (const int nFound = countNumbered(nSize); nFound > nMost) {
                nBest = nSize;
                nMost = nFound;
            }
        return nBest;
    }

    const FileHandle file;
    uint64_t nFileSize = 0;
    uint32_t nPageSize = 1;
};

bool IsOurKind(const CPageHead& head)
{
    return std::ranges::find(kOurKinds, head.nKind) != kOurKinds.end();
}

} // namespace

bool HasWholePages(const boost::filesystem::path& path)
{
    return CPages(path, "rb").AreWhole();
}

bool HasOurDescription(const boost::filesystem::path& path)
{
    const CPages pages(path, "rb");
    return std::ranges::all_of(kDescriptions, [&pages](uint64_t nPage) {
        CPageHead found;
        if (nPage >= pages.Count() || !pages.Read(nPage, found))
            return true;
        const bool fEmpty = found.nMagic == 0 && found.nKind == kUnused;
        const bool fOtherByteOrder = found.nMagic == SwapBytes(kMagic); // the library can read that
        return fEmpty || fOtherByteOrder || found == pages.OurDescription(nPage, found);
    });
}

bool HasOurPages(const boost::filesystem::path& path)
{
    const CPages pages(path, "rb");
    CPageHead head;
    for (uint64_t nPage = 0; nPage < pages.Count(); ++nPage)
        if (!pages.Read(nPage, head) || !IsOurKind(head))
            return false;
    return pages.Count() > 0;
}

bool MakeSalvageable(const boost::filesystem::path& path)
{
    const CPages pages(path, "rb+");
    CPageHead head;
    for (uint64_t nPage = 0; nPage < pages.Count(); ++nPage) {
        if (!pages.Read(nPage, head))
            return false;
        if (std::ranges::find(kDescriptions, nPage) != kDescriptions.end()) {
            head = pages.OurDescription(nPage, head);
            head.nFirstUnusedPage = 0;
            head.nLastPage = static_cast<uint32_t>(nPage == 0 ? pages.Count() - 1 : nPage);
        } else if (!IsOurKind(head)) {
            head.nKind = kUnused;
        }
        head.vLogPosition = kNoLog; // else the library would look for it in a log that is not there
        if (!pages.Write(nPage, head))
            return false;
    }
    return pages.Count() > 0;
}
