#include "wallet/database_pages.h"

#include "foundation/byte_order.h"
#include "foundation/files.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <span>

namespace {

// What each page begins with.
constexpr size_t kPageSizeAt = 20; // in the first page
constexpr size_t kKindAt = 25;
constexpr size_t kHeadSize = 26;
using PageHead = std::array<unsigned char, kHeadSize>;

// Unused, and the parts of a tree: inner nodes, leaves, long items and descriptions.
constexpr std::array<unsigned char, 5> kOurKinds = {0, 3, 5, 7, 9};

uint32_t PageSizeOf(const PageHead& first)
{
    constexpr uint32_t kMin = 512, kMax = 65'536, kUsual = 4096;
    const uint32_t nSize = ReadLittleEndian<uint32_t>(first.data() + kPageSizeAt);
    return std::has_single_bit(nSize) && nSize >= kMin && nSize <= kMax ? nSize : kUsual;
}

} // namespace

bool HasWholePages(const boost::filesystem::path& path)
{
    const FileHandle file(OpenFile(path, "rb"));
    PageHead first{};
    boost::system::error_code error;
    return file && std::fread(first.data(), first.size(), 1, file.get()) == 1 &&
           boost::filesystem::file_size(path, error) % PageSizeOf(first) == 0 && !error;
}

std::optional<std::vector<uint64_t>> FindForeignPages(const boost::filesystem::path& path)
{
    const FileHandle file(OpenFile(path, "rb"));
    if (!file)
        return std::nullopt;
    std::vector<uint64_t> vFound;
    PageHead head{};
    uint32_t nPageSize = 0;
    for (uint64_t nOffset = 0; std::fread(head.data(), head.size(), 1, file.get()) == 1; nOffset += nPageSize) {
        if (nOffset == 0)
            nPageSize = PageSizeOf(head);
        if (std::ranges::find(kOurKinds, head[kKindAt]) == kOurKinds.end())
            vFound.push_back(nOffset);
        if (std::fseek(file.get(), static_cast<long>(nOffset + nPageSize), SEEK_SET) != 0)
            return std::nullopt;
    }
    if (std::ferror(file.get()))
        return std::nullopt;
    return vFound;
}

bool MarkPagesUnused(const boost::filesystem::path& path, const std::vector<uint64_t>& vOffsets)
{
    const FileHandle file(OpenFile(path, "rb+"));
    return file &&
           std::ranges::all_of(vOffsets,
                               [&file](uint64_t nOffset) {
                                   return std::fseek(file.get(), static_cast<long>(nOffset + kKindAt), SEEK_SET) == 0 &&
                                          std::fputc(0, file.get()) == 0;
                               }) &&
           std::fflush(file.get()) == 0;
}
